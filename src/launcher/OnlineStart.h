#pragma once
#include <set>

#include "launcher/Roms.h"

namespace kirvane::launcher {

// ONLINE: the login happens outside the game, which never holds a credential here. On Windows a program beside ours
// takes over; on Android the shell around us does, and tells how it went through files in the save folder.
class OnlineStart {
 public:
  struct Uses {
    const HostTraits& traits;
    Notices& notices;
    const Waits& waits;
    const Roms& roms;
    std::function<void(const std::string& edition)> play;
    Action handOff;
  };
  explicit OnlineStart(Uses uses) : uses_(std::move(uses)) {}
  static bool capable(const std::string& edition) { return edition == "oxa" || edition == "orvo"; }

  bool playOnline(const std::string& edition);  // true when a login or a restart has begun
  bool update();                                // true when the launcher is to do nothing else in this frame

 private:
  void tell(Notice notice);
  bool refuse(std::string why);
  bool admits(const std::string& edition, const char* whenInvalid);
  bool scheduleFreshAndroidOnline(const std::string& edition);
  std::optional<std::string> marker(const char* name) const;
  bool clear(const char* marker);
  bool consumeFreshOnlineRequest();
  bool consumeOnlineError();
  bool consumeOnlineReady();

  Uses uses_;
  std::set<std::string> passedOver_;  // markers that mean nothing until the next login
};

}  // namespace kirvane::launcher
