/*
 * Runs an import beside the game, on a thread or in slices within `poll`. Both ways call the same
 * `extract`, which checks the names, waits for its turn, fills a draft of the cache and offers it
 * with a marker. Reports are the only points where it can be interrupted: on the thread a report
 * throws once the job is dropped, in slices it hands control back to `poll`. Exceptions inside the
 * extraction become a Failure, and `place_` then tells where it stood.
 */
#include "import/ExtractJob.h"

#include <atomic>
#include <system_error>

#include "base/Fiber.h"
#include "base/Logger.h"
#include "host/Channel.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/Thread.h"
#include "import/CacheContract.h"
#include "import/CacheSwap.h"
#include "import/KnownNames.h"
#include "import/RomExtractor.h"
#include "import/RomManifest.h"
#include "import/gen2/RomExtractorGen2.h"

namespace kirvane {

namespace {

constexpr double SECONDS_BETWEEN_REPORTS = 1.0 / 20;
// Looked at between reports only, so a long step can take more than these 8 milliseconds.
constexpr double SLICE_SECONDS = 0.008;
constexpr double LONGEST_WAIT_SECONDS = 300;  // for another window, which may have been stopped in the middle

// What an extraction works on.
struct ImportTask {
  // Holds copies, because the job goes on after the call that started it has returned.
  EditionRecord edition;
  std::string rom, romSha1;
  std::string markerBefore;  // of the cache that is there
};

std::unique_ptr<Extractor> extractorFor(const EditionRecord& edition, Extraction extraction) {
  if (edition.generation == 2) return std::make_unique<gen2::RomExtractorGen2>(std::move(extraction));
  return std::make_unique<RomExtractor>(std::move(extraction));
}

// The manifest is read here, because its records belong to the heap of the thread that runs this.
Result<void> extract(ImportTask task, ReportProgress report, std::string& place) {
  const EditionRecord& edition = task.edition;
  // Set before anything can fail. Once there is an extractor, a failure replaces it with the stage
  // and table reached.
  place = edition.manifest + ", for the dump " + task.romSha1;
  std::unique_ptr<Extractor> extractor;
  try {
    const std::string marker = CacheContract::markerFor(edition, task.romSha1);
    const Table manifest = RomManifest::decode(edition, task.romSha1);
    const std::string known = Files::game().read(KnownNames::fileOf(edition)).valueOr("");
    auto missing = KnownNames::missingIn(manifest, known), repeated = KnownNames::repeatedIn(manifest);
    // Sent under a caption of its own, so that `ProgressLimit` lets it through; names are reported
    // but do not stop the import.
    if (!missing.empty() || !repeated.empty())
      report({.total = 1, .stage = "Names", .missingNames = std::move(missing), .repeatedNames = std::move(repeated)});
    // The report inside the wait keeps the job responsive: it can be dropped or paused here as in
    // any stage. After 300 seconds the answer is false and the waiting is over.
    const CacheSwap swap(edition, [&, until = monotonicSeconds() + LONGEST_WAIT_SECONDS] {
      report({.total = 1, .stage = "Preparing private game data"});
      sleepSeconds(0.005);
      return monotonicSeconds() < until;
    });
    // What the other window has imported meanwhile is taken as it is.
    if (task.markerBefore != marker && CacheSwap::settle(edition) &&
        CacheContract::readMarker(edition).valueOr("") == marker)
      return {};
    // Also reached when the cache bore this very marker at the start: asking for the same import
    // again makes a new cache.
    const CacheFs cache(swap.draft().cachePrefix);
    // The dump and `report` are moved away here and must not be used below.
    extractor = extractorFor(edition, {std::move(task.rom), manifest, cache, std::move(report), task.romSha1});
    extractor->run();
    const auto offered = swap.offer(marker);
    return offered ? offered : Failure{"could not finish the private cache: " + offered.message()};
  } catch (const std::exception& failure) {
    if (extractor) place = extractor->place();
    return Failure{failure.what()};
  }
}

class ExtractThread : public ExtractJob {
 public:
  // The thread writes `place_` without a lock, so the owner may read it only after `poll` has
  // given the result.
  explicit ExtractThread(const ImportTask& task)
      : thread_("import", [this, task]() mutable {
          const auto tell = [this](const ImportProgress& progress) { forward(progress); };
          result_.push(extract(std::move(task), tell, place_));
        }) {}
  // The next report sees the flag and throws, which ends the extraction. Only then can the members
  // that the thread uses go.
  ~ExtractThread() override { dropped_ = true; }

  std::optional<Result<void>> poll(const ReportProgress& report) override {
    // Asked first, so that no report is left behind once the result is there.
    const bool ended = !thread_.running();
    while (const auto progress = progress_.pop()) report(*progress);
    if (!ended) return std::nullopt;
    // `extract` turns its own exceptions into a result, so a thread that ended without one failed
    // outside of it.
    if (auto result = result_.pop()) return result;
    return Failure{thread_.failure().value_or("the import ended without a result")};
  }

 private:
  // Runs on the import's thread. The flag is tested before the limit, so that even a report that
  // would be held back can stop the import.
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

// Runs the import in a fiber on the caller's thread. The fiber keeps `this`, so the object must
// stay where it was made.
class SlicedExtraction : public ExtractJob {
 public:
  explicit SlicedExtraction(ImportTask task)
      : run_([this, task = std::move(task)]() mutable {
          const auto tell = [this](const ImportProgress& progress) {
            progress_ = progress;
            Fiber::wait();
          };
          result_ = extract(std::move(task), tell, place_);
        }) {}

  // Resumes at least once per call, so the import advances however slow the frames are. Each
  // resume runs to the next report or to the end.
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

std::unique_ptr<ExtractJob> ExtractJob::start(const EditionRecord& edition, std::string rom,
                                              const std::string& romSha1) {
  ImportTask task{edition, std::move(rom), romSha1, CacheContract::readMarker(edition).valueOr("")};
  try {
    // The task is passed as a copy, dump included, so that it is still whole for the slices if the
    // thread cannot be started.
    if (!environmentSwitch("OSTREVAN_NO_THREAD")) return std::make_unique<ExtractThread>(task);
  } catch (const std::system_error& failure) {
    Logger::warn("importing without a thread: %s", failure.what());
  }
  return std::make_unique<SlicedExtraction>(std::move(task));
}

// After "Maps" passed at 1.00 seconds, "Maps" at 1.03 is held back and at 1.06 passes; another
// caption passes at once. A refusal leaves the time alone, so a steady stream cannot put off the
// next report. The first call passes, as no caption is stored yet.
bool ProgressLimit::passes(const std::string& caption, double now) {
  if (caption == caption_ && now - passedAt_ < SECONDS_BETWEEN_REPORTS) return false;
  caption_ = caption;
  passedAt_ = now;
  return true;
}

}  // namespace kirvane
