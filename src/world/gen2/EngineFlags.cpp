/*
 * Reads and writes engine flags given by name or number. Many are not stored as flags but follow
 * from other state, such as badges, the day care, the bug contest or a swarm, so get() and set()
 * try these in the same order before they fall back to the save's own flags. A new special case
 * needs a branch in both.
 */
#include "world/gen2/EngineFlags.h"

#include "base/Logger.h"
#include "host/Files.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Breeding.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/Daily.h"
#include "systems/gen2/wild/Swarm.h"

namespace kirvane::gen2 {

namespace {

constexpr int NO_ENGINE_FLAG = -1;

}  // namespace

EngineFlags::EngineFlags(World& world) : world_(world) {
  const Result<FlagNames> read = FlagNames::read(Files::game());
  // Without the names the world still runs: flags given by number work, and those given by name
  // come out as NO_ENGINE_FLAG.
  if (!read) Logger::warn("gen2 world: flags have no names: %s", read.message());
  names_ = read.valueOr({});
}

int EngineFlags::numberOf(const Value& flag) const {
  return flag.kind() == Kind::text ? names_.engineFlag(flag.text()).value_or(NO_ENGINE_FLAG)
                                   : flag.integer(NO_ENGINE_FLAG);
}

std::optional<EngineFlags::Badge> EngineFlags::badgeOf(int number) const {
  for (const bool ambrel : {false, true})
    for (const char* id : ambrel ? Badges::AMBREL_BADGE_ORDER : Badges::NEVRA_BADGE_ORDER)
      if (names_.engineFlag(std::string("ENGINE_") + id) == number) return Badge{ambrel, id};
  return std::nullopt;
}

bool EngineFlags::get(const Value& flag) const {
  const int number = numberOf(flag);
  const Save save = world_.save();
  if (const auto badge = badgeOf(number)) return Badges::has(save, badge->ambrel, badge->id);
  if (const auto atDayCare = Breeding::engineFlag(save, number)) return *atDayCare;
  if (number == BugContest::ENGINE_BUG_CONTEST_TIMER) return BugContest(save).isActive();
  // A name that is not known gives an empty optional, which equals no number, not even
  // NO_ENGINE_FLAG.
  if (number == names_.engineFlag("ENGINE_SWARM")) return Swarm(save).active();
  if (number == names_.engineFlag("ENGINE_PLAYER_IS_FEMALE")) return save.isFemale();
  return save.engineFlag(number);
}

void EngineFlags::set(const Value& flag, bool on) {
  const int number = numberOf(flag);
  if (number == NO_ENGINE_FLAG) return;
  Save save = world_.save();
  if (const auto badge = badgeOf(number)) {
    // Switching a badge off stores an absent value rather than false.
    save.player().ensure(badge->ambrel ? "ambrelBadges"_n : "badges"_n).set(Value(badge->id), on ? true : Value());
  } else if (Breeding::engineFlag(save, number)) {
    // Who is boarding follows from the guests themselves.
    if (number == Breeding::ENGINE_DAY_CARE_MAN_HAS_EGG) Breeding::dayCare(save).hasEgg(on);
  } else if (number == BugContest::ENGINE_BUG_CONTEST_TIMER) {
    // Acts only on a change, so setting the flag twice does not start a running contest again.
    if (BugContest contest(save); contest.isActive() != on) on ? contest.start() : contest.stop();
  } else if (number == names_.engineFlag("ENGINE_SWARM")) {
    Daily::ensureFlags(save).set("swarm"_n, on ? true : Value());
  } else {
    save.engineFlag(number, on);
  }
}

}  // namespace kirvane::gen2
