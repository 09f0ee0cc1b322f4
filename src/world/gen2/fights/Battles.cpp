/*
 * Runs battles as scenes on the map and settles what follows from them. Wild, trainer and tower
 * battles go through fight, which has show put up the screens and then deals with roamers, defeat,
 * the contest and shopping by the outcome. The catching lesson calls show directly, so none of
 * that follows from it. fight also leaves a note in aftermath_, which startWaiting later takes and
 * acts on if nobody in the party is standing.
 */
#include "world/gen2/fights/Battles.h"

#include "audio/Music.h"
#include "base/Logger.h"
#include "base/Merge.h"
#include "battle/gen2/BattleMusic.h"
#include "battle/gen2/screen/BattleSetting.h"
#include "core/gen2/Clock.h"
#include "map/gen2/Context.h"
#include "save/gen2/MomShopping.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/CatchTutorial.h"
#include "systems/gen2/wild/Roamers.h"
#include "world/gen2/Calls.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/ScriptBoxes.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Variables.h"
#include "world/gen2/Warps.h"
#include "world/gen2/fights/Encounters.h"

namespace kirvane::gen2 {

namespace {

// Whatever ends the lesson, the player has their name and their text speed back.
class Lesson {
 public:
  // Members are built in the order of their declaration, so save_ and options_ must stay declared
  // ahead of bracket_, whose begin uses both.
  explicit Lesson(const Context& context)
      : game_(context.game()),
        save_(context.save()),
        options_(context.options()),
        bracket_(CatchTutorial::begin(save_, options_)) {}
  ~Lesson() {
    CatchTutorial::finish(save_, options_, bracket_);
    // A hotkey may have stored the options with the lesson's speed among them.
    if (OptionsBlock::loadOptions().textSpeed() != options_.textSpeed()) game_.writeOptions();
  }
  Lesson(const Lesson&) = delete;

 private:
  Game& game_;
  Save save_;
  OptionsBlock options_;
  CatchTutorial::Bracket bracket_;
};

// Scripts don't learn of an escape by either side: both outcomes become a draw, and the others
// pass unchanged.
std::string outcomeForScripts(const std::string& outcome) {
  return isAmong(outcome, {battleOutcome::RUN, battleOutcome::FLED}) ? battleOutcome::DRAW : outcome;
}

}  // namespace

std::string Battles::fight(Sequence& then, BattleOptions foe) {
  const Save save = world_.save();
  foe.party = save.party();
  const std::string outcome = show(then, foe);
  if (!foe.wild.absent()) afterWild(foe, outcome);

  // In these battles a defeat has no whiteout, and a party left without anybody standing is healed
  // later instead.
  const bool mayLose = foe.battleTower || foe.battleType.is(Battle::BATTLETYPE_CANLOSE);
  // Noted whatever the outcome, since a battle can also be won with the last one down.
  // startWaiting looks at the party before it acts on this.
  aftermath_ = mayLose ? Aftermath::healing : Aftermath::whiteout;
  if (outcome == battleOutcome::LOSE && !mayLose)
    world_.warps().whiteout(then);
  else if (const BugContest contest(save); contest.isActive() && contest.isOver())
    world_.scripts().queue(world_.numbers().standardScript("BugContestOutOfBallsScript"));
  // An absent wild monster marks a trainer battle. Only a win there, outside the tower, gives her
  // the occasion.
  if (outcome == battleOutcome::WIN && foe.wild.absent() && !foe.battleTower) letMotherShop();
  return outcome;
}

bool Battles::meet(const std::optional<BattleOptions>& foe) {
  if (!foe) return false;
  // The scene keeps its own copy of the foe, because it may run after the caller's has gone.
  world_.play([this, foe](Sequence& then) {
    fight(then, *foe);
    world_.reloadMap(true);
  });
  return true;
}

std::string Battles::show(Sequence& then, const BattleOptions& given) {
  constexpr int LEVELS_OF_A_STRONGER_FOE = 3;
  // Its destructor takes the mark off again however the method is left, an exception included.
  struct Marked {
    World& world;
    ~Marked() { world.battleActive(false); }
  } marked{world_};
  world_.battleActive(true);
  world_.boxes().clear();

  // The caller's options are copied, and what the caller put in for data, save or time of day is
  // overwritten.
  BattleOptions options = given;
  options.data = world_.game().data();
  options.save = world_.save();
  options.timeOfDay = daytimeWord(Clock::daytime(options.save));
  const auto battle = Held<Battle>::make(options);
  const MapDef map = world_.map().def();
  const bool lesson = options.battleType.is(CatchTutorial::BATTLETYPE_TUTORIAL);
  // The song starts before the wipe, so it already plays during the transition.
  playSong(battle->trainer());
  world_.visit(
      then, WipeSetting::SCREEN_ID,
      Table::make({{"trainer"_n, !battle->wild()},
                   {"cave"_n, map.isCave()},
                   {"stronger"_n, battle->enemy().level() >= battle->player().level() + LEVELS_OF_A_STRONGER_FOE}}),
      {"onDone"_n});
  const Values ended =
      world_.visit(then, BattleSetting::SCREEN_ID,
                   Table::make({{"battle"_n, battle.face()},
                                {"contest"_n, battle->wild() && !lesson && BugContest(options.save).isActive()},
                                {"tutorial"_n, lesson},
                                {"map"_n, map},
                                {"backupMap"_n, world_.data().maps().get(Value(world_.warps().backupMap()))}}),
                   {"onDone"_n});
  world_.effects().fadeIn(MapEffects::Tint::white);
  world_.encounters().calmDown();
  // If the screen ends without naming an outcome, it counts as a draw.
  return ended[0].text(battleOutcome::DRAW);
}

void Battles::playSong(const TrainerRecord& trainer) const {
  BattleMusic::Occasion occasion{.trainerClass = trainer.trainerClass(),
                                 .member = trainer.get("memberId"_n).text(),
                                 .landmark = world_.landmark(),
                                 .daytime = world_.timeOfDay()};
  const Table itsClass = world_.data().trainers().table("classes"_n).table(Value(occasion.trainerClass));
  // The ids of the whole class go along in their listed order, beside the id of the one who is
  // fought.
  for (const Table& member : ListOf<Table>(itsClass.get("trainers"_n)))
    occasion.members.push_back(member.get("id"_n).text());
  Music::stop();
  Music::play(world_.game().data(), BattleMusic::battleSong(occasion), true, {.reason = "battle"});
}

void Battles::afterWild(const BattleOptions& foe, const std::string& outcome) const {
  Roamers roamers(world_.save(), world_.game().data());
  if (foe.roaming)
    roamers.endBattle(*foe.roaming, outcome, foe.wild.hp(), world_.map().id());
  else
    roamers.afterWildBattle(world_.map().id());
}

void Battles::letMotherShop() const {
  const auto bought = MomShopping::tryBuy(world_.save(), world_.game().data(), world_.map().def().phoneService());
  // No purchase, no call.
  if (!bought) return;
  Table rows = Table::make();
  // One row of text for each page, and together the rows become the script of her incoming call in
  // place of a stored one.
  for (const char* page : MomShopping::pages(*bought)) rows.append(scriptRow("rawtext", {{"text"_n, page}}));
  CallDescriptor call = Phone(world_.calls().contacts(), world_.save())
                            .loadCallerScript(PhoneContacts::PHONECONTACT_MOM, Phone::Direction::incoming);
  call.scriptKey(rows);
  world_.calls().ring(call);
}

bool Battles::startWaiting() {
  // Taken and reset in one go, so a second call finds nothing, even if the first had no reason to
  // act.
  const Aftermath due = std::exchange(aftermath_, Aftermath::none);
  const Party party = world_.save().party();
  // An empty party also has no healthy members, so it is ruled out separately.
  if (due == Aftermath::none || party.length() == 0 || party.healthyCount() > 0) return false;
  // Healing happens on the spot and gives false, because no scene has been started.
  if (due == Aftermath::healing) return healParty(world_.save()), false;
  world_.play([this](Sequence& then) { world_.warps().whiteout(then); });
  return true;
}

// Scripts may name a class in their own way, so it is turned into its id first. The rival's name
// comes from the save.
Table Battles::lookupTrainer(const Value& trainerClass, const Value& member) const {
  const std::string classId = world_.numbers().trainerClass(trainerClass).get("id"_n).text();
  return TrainerRecord::of(world_.game().data(), classId, member, world_.save().rival().get("name"_n).text());
}

Monster Battles::wildOf(const Table& wild, int battleType) const {
  // A missing level falls back to the default one.
  const WildPick pick{world_.numbers().species(wild.get("species"_n)), wild.get("level"_n).integer(Mon::DEFAULT_LEVEL)};
  return world_.encounters().make(pick, battleType);
}

void Battles::startBattle(const Table& trainer, const Table& wild, const Function& done) {
  const int type = world_.variables().takeBattleType();
  BattleOptions foe{.battleType = type};
  if (trainer.absent()) {
    foe.wild = wildOf(wild, type);
  } else {
    // A script may fight the one it has loaded again, and a battle uses the record up.
    foe.trainer = TrainerRecord(Merge::deepCopy(trainer));
    const VmState state = world_.scripts().state();
    // The script's state holds the keys of the winning and losing texts, and the words themselves
    // are looked up here.
    foe.trainer.texts(state.texts().get(state.winText()).text(), state.texts().get(state.lossText()).text());
  }
  // done is still called, with a draw, so that the script waiting for it can go on.
  if (foe.wild.absent() && foe.trainer.party().length() == 0) {
    Logger::warn("gen2 world: a script has begun a battle against nobody");
    return void(done({battleOutcome::DRAW}));
  }
  const auto scene = [this, foe](Sequence& then) -> Values {
    // A party with nobody able to fight gets no battle: it whites out at once, and the script is
    // told of a loss.
    if (Battle::firstHealthy(world_.save().party())) return {outcomeForScripts(fight(then, foe))};
    world_.warps().whiteout(then);
    return {battleOutcome::LOSE};
  };
  world_.play(done, scene, {battleOutcome::DRAW});
}

void Battles::catchTutorial(const Table& wild, const Function& done) {
  const BattleOptions foe{.party = Party(Table::make()),
                          .wild = wildOf(wild, CatchTutorial::BATTLETYPE_TUTORIAL),
                          .battleType = CatchTutorial::BATTLETYPE_TUTORIAL};
  if (foe.wild.absent()) return void(done({}));
  world_.play(done, [this, foe](Sequence& then) {
    // Must live until show has returned, as its destructor puts the player's settings back.
    const Lesson lesson{Context(world_.game())};
    show(then, foe);
    return Values{};
  });
}

// On false, done has not been called and won't be, so the caller has to carry on by itself.
bool Battles::startTowerBattle(const Table& opponent, const Function& done) {
  const TrainerRecord trainer(opponent);
  if (trainer.party().length() == 0 || !Battle::firstHealthy(world_.save().party())) return false;
  const auto scene = [this, trainer](Sequence& then) -> Values {
    const std::string outcome = fight(then, {.trainer = trainer, .battleTower = true});
    // Unlike meet, this scene doesn't reload the map, so it asks for the map's music itself.
    world_.playMapMusic();
    return {outcome};
  };
  world_.play(done, scene, {battleOutcome::DRAW});
  return true;
}

}  // namespace kirvane::gen2
