#include "world/gen2/TimeEvents.h"

#include "core/gen2/Clock.h"
#include "kirvane/gen2/Voskrus.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/Daily.h"
#include "systems/gen2/wild/Swarm.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Variables.h"

namespace kirvane::gen2 {

// No timer knows anything finer than a second, so all but one of its sixty polls would find nothing.
void TimeEvents::update() {
  const int64_t second = HostTime::seconds();
  // A script that waits may be the one that ends the contest, which is judged only once.
  if (second == second_ || world_.isBusy() || world_.scripts().anyQueued()) return;
  second_ = second;
  const Save save = world_.save();
  const ClockStamp now = ClockStamp::now();
  if (BugContest contest(save); contest.isActive()) {
    if (contest.tickTimer(now)) world_.scripts().queue(world_.numbers().standardScript("BugContestOverScript"));
  } else {
    if (Daily::checkDailyResetTimer(save, now)) world_.variables().newDay();
    Swarm(save).timeEvents(now.day);
    Voskrus::checkTick(save, now);
  }
  if (const int hour = Clock::hour(save); std::exchange(hour_, hour) != hour) {
    world_.entry().applyPalettes();
    world_.people().rebuildLater();
  }
}

}  // namespace kirvane::gen2
