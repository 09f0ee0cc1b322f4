#pragma once
#include "systems/gen2/phone/Phone.h"

namespace kirvane::gen2 {

// Every call that reaches the player is one script: two rings, who it is, the caller's own script, and the hang-up.
struct PhoneRing {
  static std::string callerId(const PhoneContacts::CallerName& caller);
  // Tells mods of the call, so ask only for one that will ring. Set the machine's `curPhoneCaller` before it runs.
  static Table script(const CallDescriptor& call, const PhoneContacts::CallerName& caller);
};

}  // namespace kirvane::gen2
