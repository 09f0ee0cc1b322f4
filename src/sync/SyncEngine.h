#pragma once
#include <deque>

#include "host/Clock.h"
#include "sync/SyncClient.h"
#include "sync/SyncMods.h"
#include "sync/SyncStorage.h"

namespace kirvane {

// Two saves of one playthrough of which neither may replace the other, until the player says which is to stay.
struct SyncConflict {
  std::string key() const { return ours.key(); }
  bool overlaps() const { return ours.meta.overlaps(theirs.meta); }
  static const char* reason(bool overlaps);  // for the player, to be translated

  SyncSaveEntry ours, theirs;
  std::optional<double> rev;  // of theirs
};

struct SyncDevice {
  std::string id, label;
  std::optional<double> createdAt;
  bool current = false;
};

// Keeps this device's saves and those of the player's account in step. A pass reads the service's state, plans, and
// then exchanges one save at a time; there is never more than one request. Whichever mode has the window updates it
// once a frame. An operation that is refused changes nothing. Main thread only.
class SyncEngine {
 public:
  static constexpr double UPLOAD_DEBOUNCE = 5, AUTO_INTERVAL = 300, RESUME_MIN_GAP = 60;
  static constexpr int MAX_STEPS_PER_UPDATE = 8;

  enum class Phase { idle, checking, uploading, downloading, conflict, error, applying };
  enum class Choice { local, remote, both };
  struct Codes {
    std::string code1, code2;
  };

  static SyncEngine* shared();  // the process's; none without a sync origin, or when it could not be built
  static void forgetShared();
  explicit SyncEngine(SyncStorage storage, SyncClient client = SyncClient(),
                      std::function<int64_t()> now = wallClockSeconds);
  SyncEngine(const SyncEngine&) = delete;

  const SyncState& state() const { return state_; }
  Phase phase() const { return phase_; }
  const std::string& status() const { return status_; }  // one line for the player
  const std::optional<std::string>& error() const { return error_; }
  const std::vector<SyncConflict>& conflicts() const { return conflicts_; }
  const std::optional<Codes>& codes() const { return codes_; }  // for the next device, once this one made the account
  const std::vector<SyncDevice>& devices() const { return devices_; }
  bool linked() const { return state_.linked(auth_); }
  bool runsByItself() const { return state_.enabled && linked(); }
  bool busy() const { return exchanging() || applyingMods(); }
  std::string defaultStatus() const { return linked() ? "Ready" : "Not set up"; }

  // SyncEngine.cpp
  void update(double seconds);
  void noteSaveWritten();
  void noteResumed();
  // No download replaces this save while it is being played. Empty texts when none is.
  void protectPlaythrough(const std::string& version, const std::string& playthroughId);
  void cancel();

  // SyncAccount.cpp
  Result<void> createAccount(const std::string& label);
  Result<void> linkDevice(const std::string& code1, const std::string& code2, const std::string& label);
  Result<void> unlink();
  Result<void> unlinkDevice(const std::string& deviceId);
  void setEnabled(bool enabled);

  // SyncPass.cpp
  Result<void> syncNow();
  // The answer holds for the two saves that the conflict shows. Where one has changed since, the player is asked anew.
  Result<void> resolveConflict(const std::string& key, Choice choice);

  // SyncSharing.cpp. A list that is fetched becomes the plan, and nothing changes until that is applied.
  using ModProgress = std::function<void(int done, int total, const std::string& label, bool finished)>;
  Result<void> uploadMods(bool includeOptions);  // as the account's own list
  Result<void> fetchModPlan();
  Result<void> shareMods(bool includeOptions);
  Result<void> fetchShare(const std::string& code);  // needs no account
  const std::optional<std::string>& shareCode() const { return shareCode_; }
  const std::optional<SyncModPlan>& modPlan() const { return modPlan_; }
  std::vector<std::string> modOptionsAsk() const;  // the mods whose options await the player's answer
  bool answerModOptions(bool importThem);
  // One step in each update from now on. That of an install waits for its download. `progress` is kept until the
  // end or a `cancel`, also when another mode takes the window.
  Result<void> applyModPlan(ModProgress progress = {});
  bool applyingMods() const { return modApply_ != nullptr; }

 private:
  using OnAnswer = std::function<void(const Table& data)>;
  using OnRefusal = std::function<bool(const SyncReply& reply)>;  // true when it has dealt with it
  struct Pending {
    SyncClient::Handle handle;
    OnAnswer onAnswer;
    OnRefusal onRefusal;
  };
  struct ModApplication {
    std::vector<SyncModStep> steps;
    ModProgress progress;
    int done = 0;
    std::vector<std::string> failures;
  };

  static inline const Failure BUSY{"sync is busy"}, NOT_LINKED{"this device is not linked"};

  bool exchanging() const { return pending_ || !queue_.empty(); }
  void show(Phase phase, std::string status);
  void begin(std::string status);
  Result<void> request(const SyncClient::Started& started, OnAnswer onAnswer, OnRefusal onRefusal = {});
  void settleRequest();
  void startDuePass();
  void runQueue();
  void dropWork();
  void fail(const std::string& message);
  void persist();

  bool takeAccount(const Table& answer, const std::string& label);
  void forgetLocal();

  void planFrom(const Table& remote);
  void planSave(const std::string& key, const SyncSaveEntry* ours, const Table& row);
  void queueUpload(const std::string& key, std::optional<double> baseRev, bool isCompared = false);
  void queueComparison(const std::string& key, std::optional<double> leastRev = {});
  void compare(const SyncSaveEntry& theirs, std::optional<double> rev);
  void noteExchanged(const SyncSaveEntry& save, std::optional<double> rev);
  bool passOver(const SyncReply& reply);
  void passOver(const std::string& why);
  void finishWhenDone();

  Result<void> readyForAccountRequest() const;
  void takeModPlan(const Table& answer);
  void stepModApply();
  void planWithNewIndexes();

  SyncStorage storage_;
  SyncSaveStore saves_;
  SyncClient client_;
  std::function<int64_t()> now_;
  SyncState state_;
  SyncAuth auth_;
  bool authStored_ = true;

  Phase phase_ = Phase::idle;
  std::string status_;
  std::optional<std::string> error_;
  std::vector<SyncConflict> conflicts_;
  std::optional<Codes> codes_;
  std::vector<SyncDevice> devices_;

  double clock_ = 0, autoAt_ = AUTO_INTERVAL;  // in the time of frames
  std::optional<double> uploadAt_;
  std::optional<Pending> pending_;
  std::deque<std::function<void()>> queue_;
  std::optional<std::string> passedOver_;  // why the first save that this pass had to leave out was
  std::string protectedKey_;

  std::optional<std::string> shareCode_;
  std::optional<SyncModPlan> modPlan_;
  std::shared_ptr<ModApplication> modApply_;
};

}  // namespace kirvane
