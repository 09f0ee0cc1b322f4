/*
 * Runs the moves whose result is a lasting mark or count on the field, a side or a monster, rather
 * than damage to the target. A handler checks what forbids the effect, leaves through fail, refuse
 * or noEffectOn if something does, and otherwise writes the state and says its line. The state is
 * read by later moves and turns, so a handler here is one half of a rule whose other half lies
 * elsewhere, as lockOn's mark is taken up in MoveUse::reachesTarget. Accuracy is rolled by Spite,
 * Foresight and Leech Seed alone. The table at the end makes the handlers known to the registry.
 */
#include "battle/gen2/moves/Handlers.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "core/Strings.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

void splash(const HandledMove& use) {
  use.battle.say(Strings::get("But nothing\nhappened."));
}

template <int which>
void startWeather(const HandledMove& use) {
  const Effects::Weather& weather = Effects::WEATHER[which];
  const BattleFields facts = use.battle.fields();
  // Only a sandstorm refuses to start over itself. Rain or sun used again sets its turns back to
  // the full count.
  if (weather.id == weathers::SANDSTORM && facts.weather().is(weather.id)) return use.battle.fail();
  facts.weather() = weather.id;
  facts.weatherTurns() = Effects::WEATHER_TURNS;
  use.battle.tell(BattleEvent::WEATHER, {{"weather"_n, weather.id}, {"text"_n, weather.startText}});
}

void perishSong(const HandledMove& use) {
  // It fails only if both are counting already. If one is, that one keeps its count and the other
  // starts afresh, so the two may run out on different turns.
  if (use.own().perish().present() && use.theirs().perish().present()) return use.battle.fail();
  for (const Volatile& state : {use.own(), use.theirs()})
    if (!state.perish().present()) state.perish() = Effects::PERISH_TURNS;
  use.battle.say(Strings::get("Both KIRVANE will\nfaint in 3 turns!"));
}

// The target's own entry for the move that it used last; absent unless it could use that again.
MoveEntry repeatableMove(const HandledMove& use) {
  const MoveEntry entry = Battle::findMove(use.target, use.theirs().lastMove().value());
  // Both callers that take the id treat an empty one as failure, so a move out of PP, STRUGGLE and
  // a move that the target does not have end the same way.
  return entry.pp() > 0 && entry.id() != knownMoves::STRUGGLE ? entry : MoveEntry();
}

void encore(const HandledMove& use) {
  const std::string last = repeatableMove(use).id();
  // A running encore is not replaced or lengthened.
  if (isAmong(last, {"", "ENCORE", "MIRROR_MOVE"}) || use.theirs().encore().present()) return use.battle.fail();
  use.theirs().encore() = last;
  // The count is from 3 to 6.
  use.theirs().encoreTurns() = 3 + use.battle.dice().below(4);
  use.battle.sayOf(use.target, " got an ENCORE!");
}

void disable(const HandledMove& use) {
  const std::string last = repeatableMove(use).id();
  // One move at a time can be disabled, so a second Disable fails until the first has gone.
  if (last.empty() || use.theirs().disabled().present()) return use.battle.fail();
  use.theirs().disabled() = last;
  use.theirs().disabledTurns() = Effects::disableTurns(use.battle.dice());
  use.battle.sayOf(use.target, "'s " + Data(use.battle.data()).moveName(last) + " was disabled!");
}

void spite(const HandledMove& use) {
  const std::string name = Battle::monName(use.target);
  // A miss and a target without a repeatable move both end as an absent entry, and so share one
  // message.
  MoveEntry entry = use.hits() ? repeatableMove(use) : MoveEntry();
  if (entry.absent()) return use.battle.refuse("It didn't affect " + name + "!");
  // The loss is 2 to 5 but never more than is left: a roll of 5 against 3 PP takes 3, and the
  // message tells 3.
  const int loss = std::min(2 + use.battle.dice().below(4), entry.pp());
  entry.pp(entry.pp() - loss);
  use.battle.say(formatText("%s's %s was reduced by %d!", name, Data(use.battle.data()).moveName(entry.id()), loss));
}

void lockOn(const HandledMove& use) {
  if (use.theirs().substitute().positive()) return use.battle.noEffectOn(use.target);
  // The mark is set on the target, not on the one who aims; reachesTarget() takes it from there at
  // the next move against that target that is not protected against.
  use.theirs().lockOn() = true;
  use.battle.sayOf(use.user, " took aim!");
}

void foresight(const HandledMove& use) {
  // The accuracy is rolled first, so dice may be drawn even when the target is already identified.
  if (!use.hits() || use.theirs().vanished() || use.theirs().identified()) return use.battle.fail();
  use.theirs().identified() = true;
  use.battle.sayOf(use.user, " identified " + Battle::monName(use.target) + "!");
}

void spikes(const HandledMove& use) {
  // Spikes belong to the side and not to the monster standing there, and one layer is the limit.
  MarkSlot lying = use.battle.fields().spikes(use.battle.sideOf(use.target));
  if (lying) return use.battle.fail();
  lying = true;
  use.battle.say("Spikes were scattered all around!");
}

// Protect and Endure differ only in the mark and the line. They share protectCount, so alternating
// between them does not start the row of uses again. The slots are handed over by value but write
// through to the monster's state.
void brace(const HandledMove& use, MarkSlot mark, const char* tail) {
  CountSlot running = use.own().protectCount();
  // There is nothing left to brace against if the other side moved first this turn.
  const bool tooLate = use.battle.fields().firstMover().is(wordOf(opposite(use.camp())));
  if (tooLate || use.own().substitute().positive() || !Effects::protectSucceeds(running.value(), use.battle.dice())) {
    // A failed attempt ends the row, so the next one is judged from a count of 0.
    running = 0;
    return use.battle.fail();
  }
  running.add(1);
  mark = true;
  use.battle.sayOf(use.user, tail);
}

void protect(const HandledMove& use) {
  brace(use, use.own().protect(), " protected itself!");
}

void endure(const HandledMove& use) {
  brace(use, use.own().endure(), " braced itself!");
}

void raiseScreen(const HandledMove& use, CountSlot (SideScreens::*screen)() const, const std::string& line) {
  // The member pointer chooses which of the side's counters to use. One still running is neither
  // renewed nor lengthened.
  CountSlot turns = (use.battle.fields().screens(use.camp()).*screen)();
  if (turns.positive()) return use.battle.fail();
  turns = SideScreens::TURNS;
  use.battle.say(line);
}

void lightScreen(const HandledMove& use) {
  raiseScreen(use, &SideScreens::lightScreen, Strings::get("%s's SPCL.DEF rose!", Battle::monName(use.user)));
}

void reflect(const HandledMove& use) {
  raiseScreen(use, &SideScreens::reflect, Strings::get("%s's DEFENSE rose!", Battle::monName(use.user)));
}

void safeguard(const HandledMove& use) {
  raiseScreen(use, &SideScreens::safeguard, Battle::monName(use.user) + "'s covered by a veil!");
}

void tradeSpeedForMight(const HandledMove& use) {
  const StatStages stages = use.battle.stagesOf(use.user);
  // The smaller of the two is at the top only when both are. With ATTACK at the top and DEFENSE
  // below it the move still goes on, and still costs SPEED.
  if (std::min(stages.of(battleStats::ATTACK), stages.of(battleStats::DEFENSE)) == StatStages::MOST)
    return use.battle.refuse(Battle::monName(use.user) + "'s ATTACK won't rise anymore!");
  Hits hits(use.battle);
  hits.changeStage(use.user, battleStats::SPEED, -1);
  hits.changeStage(use.user, battleStats::ATTACK, 1);
  hits.changeStage(use.user, battleStats::DEFENSE, 1);
}

void curse(const HandledMove& use) {
  // The user's type chooses between two quite different moves; without GHOST the target is left
  // alone.
  if (!use.battle.hasType(use.user, "GHOST")) return tradeSpeedForMight(use);
  const Volatile target = use.theirs();
  if (target.vanished() || target.substitute().positive() || target.cursed()) return use.battle.fail();
  target.cursed() = true;
  // The cost is half of the maximum HP, not of what is left, and is paid only once the curse has
  // been set.
  Hits(use.battle).hurt(use.user, Effects::part(use.user.maxHp(), 2));
  use.battle.sayOf(use.user, " cut its own HP and put a CURSE on " + Battle::monName(use.target) + "!");
}

void leechSeed(const HandledMove& use) {
  // The roll comes before the type check, so a miss against a GRASS target is told as evaded and
  // not as having no effect.
  const bool hits = use.hits();
  if (hits && use.battle.hasType(use.target, "GRASS")) return use.battle.noEffectOn(use.target);
  if (!hits || use.theirs().substitute().positive() || use.theirs().leechSeed())
    return use.battle.refuse(Battle::monName(use.target) + " evaded the attack!");
  use.theirs().leechSeed() = true;
  use.battle.sayOf(use.target, " was seeded!");
}

void meanLook(const HandledMove& use) {
  if (use.theirs().vanished() || use.own().trapsTarget()) return use.battle.fail();
  // Unlike the seed or the curse, this mark is kept on the user, the one who does the trapping.
  use.own().trapsTarget() = true;
  use.battle.sayOf(use.target, " can't escape now!");
}

// The numbers given to startWeather are positions in Effects::WEATHER, so reordering that array
// would change which weather these moves start.
constexpr EffectHandler STATE_HANDLERS[] = {{"EFFECT_SPLASH", splash},
                                            {"EFFECT_RAIN_DANCE", startWeather<0>},
                                            {"EFFECT_SUNNY_DAY", startWeather<1>},
                                            {"EFFECT_SANDSTORM", startWeather<2>},
                                            {"EFFECT_PERISH_SONG", perishSong},
                                            {"EFFECT_ENCORE", encore},
                                            {"EFFECT_DISABLE", disable},
                                            {"EFFECT_SPITE", spite},
                                            {"EFFECT_LOCK_ON", lockOn},
                                            {"EFFECT_FORESIGHT", foresight},
                                            {"EFFECT_SPIKES", spikes},
                                            {"EFFECT_PROTECT", protect},
                                            {"EFFECT_ENDURE", endure},
                                            {"EFFECT_LIGHT_SCREEN", lightScreen},
                                            {"EFFECT_REFLECT", reflect},
                                            {"EFFECT_SAFEGUARD", safeguard},
                                            {"EFFECT_CURSE", curse},
                                            {"EFFECT_LEECH_SEED", leechSeed},
                                            {"EFFECT_MEAN_LOOK", meanLook}};

}  // namespace

// The span points into a constant array that lasts as long as the program, so the caller may keep
// it.
std::span<const EffectHandler> stateHandlers() {
  return STATE_HANDLERS;
}

}  // namespace kirvane::gen2
