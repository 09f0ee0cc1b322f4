#pragma once
#include <deque>

#include "systems/gen2/phone/Phone.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The calls that reach the player on the map. One that comes at a bad moment waits.
class Calls {
 public:
  explicit Calls(World& world);
  const PhoneContacts& contacts() const { return contacts_; }

  void onMapLoad();
  void askForSpecialCall();                                            // before a step is counted
  void askForRandomCall();                                             // and after
  void ring(const CallDescriptor& call) { waiting_.push_back(call); }  // as soon as the player is free
  bool anyWaiting() const;                                             // that could ring here
  bool startWaiting();
  void ringOnce();  // for a script that rings by itself
  void scriptEnded();

 private:
  Phone phone() const { return Phone(contacts_, world_.save()); }
  PhoneContext here() const;
  bool start(CallDescriptor call);

  World& world_;
  PhoneContacts contacts_;
  bool specialCallDue_ = false, rung_ = false;
  std::deque<CallDescriptor> waiting_;
  CallDescriptor current_;
};

}  // namespace kirvane::gen2
