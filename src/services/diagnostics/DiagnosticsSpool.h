#pragma once
#include "base/FileStore.h"
#include "services/diagnostics/DiagnosticsContract.h"

namespace kirvane {

enum class ReportStatus { queued, sending, sent, failed };

// The few reports that wait to be sent, or were a moment ago, in a file that outlasts the run.
class DiagnosticsSpool {
 public:
  struct Entry {
    DiagnosticsReport payload;
    int64_t created = 0;
    ReportStatus status = ReportStatus::queued;  // the file keeps only whether it was sent
    int attempts = 0;                            // of this run
    int64_t nextAt = 0;
  };

  DiagnosticsSpool(FileStore& files, int64_t now);  // a file with any fault in it counts as empty

  // Its id, or that of the same failure a short while ago. Nothing when there is no room or it is not valid.
  std::optional<std::string> add(const DiagnosticsReport& report, int64_t now);
  void prune(int64_t now);
  void write() const;

  std::vector<Entry>& entries() { return entries_; }  // oldest first
  Entry* find(const std::string& reportId);

 private:
  bool load(int64_t now);
  FileStore& files_;
  std::vector<Entry> entries_;
};

}  // namespace kirvane
