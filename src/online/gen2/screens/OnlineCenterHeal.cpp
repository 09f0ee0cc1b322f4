/*
 * Runs the nurse's talk: after a yes it asks the server to heal, and once that is done it plays
 * the jingle and reports. The farewell comes in each case, also after a no or a refusal.
 */
#include "online/gen2/screens/OnlineCenterHeal.h"

#include "audio/Music.h"
#include "core/Strings.h"
#include "ui/BuiltInScreens.h"

namespace kirvane::gen2::wire {

namespace {

// Nothing to see, until the jingle has ended.
class HealingJingle : public Panel {
 public:
  HealingJingle(Game& game, const Table& options) : Panel(game, options) {}
  void enter(const Values&) override { Music::playOnce(game().data(), Music::special(game().data(), "heal")); }
  void update(double) override {
    // If no one-shot is playing, the first update already ends the visit.
    if (!Music::oneShotPlaying()) tell("onDone"_n);
  }
  void draw() override {}
};

}  // namespace

Value OnlineCenterHeal::converse(Dialogue& then) {
  if (then.ask(Strings::get("Shall we care for\nyour KIRVANE?")) && Counter(face()).settle(then, CenterHeal{})) {
    then.visit(made<HealingJingle, Table>);
    Counter(face()).desk().report(then);
  }
  then.say(Strings::get("We hope to see you\nagain!"));
  return {};
}

}  // namespace kirvane::gen2::wire
