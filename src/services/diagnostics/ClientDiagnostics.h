#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "services/diagnostics/DiagnosticsSpool.h"

namespace kirvane {

// What an online client went through lately. Each client owns one.
class DiagnosticsTrail {
 public:
  const std::optional<std::string>& reportId() const { return reportId_; }  // of its one report

 private:
  friend class ClientDiagnostics;
  struct Event {
    std::string kind;
    int64_t at;
    std::optional<std::string> zone;
  };
  std::deque<Event> events_;
  std::optional<std::string> reportId_;
};

// Turns the failure of an online client into one anonymous report, and delivers it in the background, in this run or a
// later one. Without a diagnostics endpoint it makes none. Main thread only.
class ClientDiagnostics {
 public:
  static ClientDiagnostics& shared();  // over the save folder, by the real clock
  ClientDiagnostics(FileStore& files, std::function<int64_t()> now);
  ~ClientDiagnostics();

  // What is none of the contract's kinds is ignored, and a zone of another form is left out.
  void observe(DiagnosticsTrail& client, const std::string& kind, const std::optional<std::string>& zone = {}) const;

  struct Failed {
    std::string game;   // the edition's id
    std::string state;  // the client's: "idle", "admitting", "admitted" or "handoff"
    std::string error;  // only sorted into a reason; nothing of it is kept
    DiagnosticsReport::Context context;
    std::string fallbackReason;
  };
  // The id of the client's report, which is the same at every call. Nothing when none could be queued.
  std::optional<std::string> failure(DiagnosticsTrail& client, const Failed& failed);
  ReportStatus status(const std::optional<std::string>& reportId);  // one that is not known has failed

  void update();    // once a frame; it never waits
  void shutdown();  // stops the upload, whose report stays for the next run

 private:
  struct Upload;
  DiagnosticsSpool& spool();
  void startUpload(DiagnosticsSpool::Entry& entry);
  void collectUpload();

  FileStore& files_;
  std::function<int64_t()> now_;
  const std::string endpoint_, build_;
  std::optional<DiagnosticsSpool> spool_;
  std::unique_ptr<Upload> upload_;
  std::set<std::string> delivered_;  // the spool forgets them, while a screen may still ask
};

}  // namespace kirvane
