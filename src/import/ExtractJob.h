#pragma once
#include <memory>
#include <optional>

#include "core/GameVersion.h"
#include "import/Extraction.h"

namespace kirvane {

// An extraction that goes on beside the frames. It makes a new cache and offers it; putting that in the old one's place
// is its owner's (`CacheSwap::settle`). Dropping it stops it at its next report.
class ExtractJob {
 public:
  // On a thread of its own. Where there is none to be had, or with OSTREVAN_NO_THREAD=1, in slices of each `poll`.
  static std::unique_ptr<ExtractJob> start(const EditionRecord& edition, std::string rom, const std::string& romSha1);
  virtual ~ExtractJob() = default;
  // Once a frame: passes on how far it has come and, in the end, gives how it went.
  virtual std::optional<Result<void>> poll(const ReportProgress& report) = 0;
  const std::string& place() const { return place_; }  // once it has failed: what it was at, for the log

 protected:
  std::string place_;
};

// The stages report thousands of times. This lets twenty reports a second through, and every new caption.
class ProgressLimit {
 public:
  bool passes(const std::string& caption, double now);

 private:
  std::optional<std::string> caption_;
  double passedAt_ = 0;
};

}  // namespace kirvane
