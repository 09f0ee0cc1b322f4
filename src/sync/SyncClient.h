#pragma once
#include "base/Result.h"
#include "sync/SyncSaves.h"
#include "sync/SyncState.h"

namespace kirvane {

struct SyncReply {
  enum class Status { pending, ok, error };
  Status status = Status::pending;
  int code = 0;  // of HTTP; 0 when the service has not answered
  Table data;    // also of an error, where the service told it in JSON
  std::string err;
  bool tooLarge = false;
};

// Speaks the sync service's protocol, through the fetch pool. Each request gives a handle at once: poll it once a
// frame, and release it. Main thread only.
class SyncClient {
 public:
  static constexpr size_t MAX_BLOB = 2 << 20, MAX_RESPONSE = 4 << 20;
  static constexpr double TIMEOUT = 25;
  using Handle = int;
  using Started = Result<Handle>;

  // Without a base address, and in a packaged run whatever is given, the sync origin.
  explicit SyncClient(std::string baseUrl = "");
  void setAuth(SyncAuth auth) { auth_ = std::move(auth); }
  bool isLinked() const { return !auth_.account.empty() && !auth_.deviceToken.empty(); }

  // A link code is eight digits, whatever stands between them.
  static std::optional<std::string> normalizeCode(std::string_view code);
  static std::optional<std::string> formatCode(std::string_view code);  // "1234-5678"

  Started create(const std::string& deviceLabel) const;
  Started link(const std::string& code1, const std::string& code2, const std::string& deviceLabel) const;
  Started unlink(const std::string& device) const;
  Started fetchState() const;
  Started putSave(const SyncSaveEntry& entry, std::optional<double> baseRev) const;
  Started getSave(const std::string& version, const std::string& id) const;
  Started putMods(const Table& manifest) const;
  Started getMods() const;
  Started shareMods(const Table& manifest) const;
  Started fetchShare(const std::string& code) const;

  SyncReply poll(Handle handle) const;
  void release(Handle handle) const;  // stops a request that still runs

 private:
  enum class Signed { yes, no };
  Started send(const char* method, const std::string& target, const Table& body = {}, Signed sign = Signed::yes) const;

  std::string baseUrl_;
  SyncAuth auth_;
};

}  // namespace kirvane
