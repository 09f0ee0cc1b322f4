/*
 * Holds phone calls back until the map can start them, and tidies up afterwards. A special call is
 * only noted as due and is looked up again when it starts; others wait in a queue, oldest first.
 * start() makes a call the current one and runs its script, and scriptEnded() closes it.
 */
#include "world/gen2/Calls.h"

#include "core/Game.h"
#include "systems/gen2/phone/PhoneRing.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"

namespace kirvane::gen2 {

Calls::Calls(World& world) : world_(world), contacts_(world.game().data()) {}

PhoneContext Calls::here() const {
  const Map map = world_.map();
  PhoneContext context = PhoneContext::of(world_.save(), map.def());
  context.standingOnEntrance = Permissions::isEntrance(map.cellCollision(world_.player().cell()));
  return context;
}

void Calls::onMapLoad() {
  phone().onMapLoad(here());
}

void Calls::askForSpecialCall() {
  specialCallDue_ = !phone().checkSpecialCall(here()).absent();
}

void Calls::askForRandomCall() {
  // No random call is drawn while another is waiting.
  if (specialCallDue_ || !waiting_.empty()) return;
  if (const CallDescriptor call = phone().tryRandomCall(here()); !call.absent()) ring(call);
}

bool Calls::anyWaiting() const {
  return specialCallDue_ || (!waiting_.empty() && world_.map().def().phoneService());
}

// The story's call stays in the save, and the player may have gone indoors since it was due.
bool Calls::startWaiting() {
  // The note is cleared even if the second lookup finds nothing, and the queue then gets its turn.
  if (std::exchange(specialCallDue_, false) && start(phone().checkSpecialCall(here()))) return true;
  if (!anyWaiting()) return false;
  const CallDescriptor call = waiting_.front();
  waiting_.pop_front();
  return start(call);
}

bool Calls::start(CallDescriptor call) {
  if (call.absent()) return false;
  Scripts& scripts = world_.scripts();
  const Value key = call.scriptKey();
  call.ranScript(key.kind() == Kind::table || (!key.absent() && !scripts.state().scripts().table(key).absent()));
  scripts.state().curPhoneCaller(call.contact());
  current_ = call;
  rung_ = true;
  return scripts.start(PhoneRing::script(call, contacts_.contactName(call.contact())));
}

void Calls::ringOnce() {
  rung_ = true;
  world_.routines().run("RingTwice_StartCall");
}

// A script that has failed has not taken the caller's box down.
void Calls::scriptEnded() {
  // Set by start() and by ringOnce(), so the delay also begins anew after a script that rang by
  // itself and has no current call.
  if (std::exchange(rung_, false)) world_.routines().run("InitCallReceiveDelay");
  if (!current_.absent()) phone().endCall(std::exchange(current_, {}), here());
}

}  // namespace kirvane::gen2
