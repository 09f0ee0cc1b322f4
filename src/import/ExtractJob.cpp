#include "import/ExtractJob.h"

#include <atomic>
#include <system_error>

#include "base/Fiber.h"
#include "base/Logger.h"
#include "host/Channel.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/Sha1.h"
#include "host/Thread.h"
#include "import/CacheLayout.h"
#include "import/RomExtractor.h"
#include "import/RomManifest.h"
#include "import/gen2/RomExtractorGen2.h"

namespace kirvane {

namespace {

constexpr double SECONDS_BETWEEN_REPORTS = 1.0 / 20;
constexpr double SLICE_SECONDS = 0.008;

// The marker must not reach the disk before the files that it vouches for.
Result<void> flushCache(const EditionRecord& edition) {
  DiskFiles home(CacheFs::root().value_or(Files::game().saveFolder()));
  for (const char* tree : GENERATED_TREES)
    if (auto flushed = home.flush(edition.cachePrefix + tree); !flushed)
      return Failure{"could not write " + flushed.message()};
  return {};
}

// The manifest is read here, because its records belong to the heap of the thread that runs this.
Result<void> extract(const EditionRecord& edition, std::string rom, ReportProgress report) {
  try {
    Extraction extraction{std::move(rom), RomManifest::decode(edition), CacheFs(edition.cachePrefix),
                          std::move(report)};
    if (edition.generation == 2) {
      extraction.romSha1 = sha1(extraction.rom);
      gen2::RomExtractorGen2(std::move(extraction)).run();
    } else {
      RomExtractor(std::move(extraction)).run();
    }
    return flushCache(edition);
  } catch (const std::exception& failure) {
    return Failure{failure.what()};
  }
}

class ExtractThread : public ExtractJob {
 public:
  ExtractThread(const EditionRecord& edition, const std::string& rom)
      : thread_("import", [this, &edition, bytes = rom]() mutable {
          result_.push(
              extract(edition, std::move(bytes), [this](const ImportProgress& progress) { forward(progress); }));
        }) {}
  ~ExtractThread() override { dropped_ = true; }

  std::optional<Result<void>> poll(const ReportProgress& report) override {
    // Asked first, so that no report is left behind once the result is there.
    const bool ended = !thread_.running();
    while (const auto progress = progress_.pop()) report(*progress);
    if (!ended) return std::nullopt;
    if (auto result = result_.pop()) return result;
    return Failure{thread_.failure().value_or("the import ended without a result")};
  }

 private:
  void forward(const ImportProgress& progress) {
    if (dropped_) throw Error("the import was given up");
    if (limit_.passes(progress.stage, monotonicSeconds())) progress_.push(progress);
  }

  ProgressLimit limit_;
  Channel<ImportProgress> progress_;
  Channel<Result<void>> result_;
  std::atomic<bool> dropped_ = false;
  Thread thread_;  // last: it uses the others until it has ended
};

class SlicedExtraction : public ExtractJob {
 public:
  SlicedExtraction(const EditionRecord& edition, std::string rom)
      : run_([this, &edition, bytes = std::move(rom)]() mutable {
          result_ = extract(edition, std::move(bytes), [this](const ImportProgress& progress) {
            progress_ = progress;
            Fiber::wait();
          });
        }) {}

  std::optional<Result<void>> poll(const ReportProgress& report) override {
    const double until = monotonicSeconds() + SLICE_SECONDS;
    do {
      run_.resume();
      if (!result_) report(progress_);
    } while (!result_ && monotonicSeconds() < until);
    if (result_) collectAllGarbage();  // the records of the import lie in the heap that the game will use
    return result_;
  }

 private:
  ImportProgress progress_;
  std::optional<Result<void>> result_;
  Fiber run_;
};

}  // namespace

std::unique_ptr<ExtractJob> ExtractJob::start(const EditionRecord& edition, std::string rom) {
  try {
    if (!environmentSwitch("OSTREVAN_NO_THREAD")) return std::make_unique<ExtractThread>(edition, rom);
  } catch (const std::system_error& failure) {
    Logger::warn("importing without a thread: %s", failure.what());
  }
  return std::make_unique<SlicedExtraction>(edition, std::move(rom));
}

bool ProgressLimit::passes(const std::string& caption, double now) {
  if (caption == caption_ && now - passedAt_ < SECONDS_BETWEEN_REPORTS) return false;
  caption_ = caption;
  passedAt_ = now;
  return true;
}

}  // namespace kirvane
