/*
 * Sets up a second-generation battle and keeps the state that its rules share. Nearly all of that
 * state lives in the face, a table that mods can read and write too, so the accessors look things
 * up there each time instead of holding copies. The constructor fills it in a fixed order:
 * options, parties, active monsters, clean stats, side records, and at last the event that
 * announces the battle. From then on the rules report through tell and emit, and takeEvents hands
 * over what has gathered.
 */
#include "battle/gen2/Battle.h"

#include "base/Method.h"
#include "base/Tables.h"
#include "battle/gen2/moves/Transformation.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/rules/Damage.h"
#include "battle/gen2/turn/Switching.h"
#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

Name partyKey(Camp camp) {
  return camp == Camp::player ? "party"_n : "enemyParty"_n;
}

Name indexKey(Camp camp) {
  return camp == Camp::player ? "playerIndex"_n : "enemyIndex"_n;
}

Table newSide(Camp camp) {
  return Table::make({{"index"_n, camp == Camp::player ? 1 : 2},
                      {"key"_n, wordOf(camp)},
                      {"battlers"_n, Table::make()},
                      {"screens"_n, Table::make()},
                      {"hazards"_n, Table::make()},
                      {"tokens"_n, Table::make()}});
}

// As the first generation's mods roll: rng(n) from 1 to n, rng(low, high) with both ends.
Function rangeRoller(const Dice& dice) {
  return Function([dice](const Values& given) {
    // Bounds from a mod are clamped before they are subtracted, which limits the span. They may
    // come in either order: rng(7, 3) gives low 3 and high 7, so 3 plus a draw below 5. A single
    // bound under 1 counts as 1.
    const auto bound = [&](int at) { return std::clamp(given[at].integer(1), -CountSlot::MOST, CountSlot::MOST); };
    if (given[1].absent()) return Values{dice.oneTo(std::max(bound(0), 1))};
    const int low = std::min(bound(0), bound(1)), high = std::max(bound(0), bound(1));
    return Values{low + dice.below(high - low + 1)};
  });
}

}  // namespace

Battle& Battle::of(const Value& face) {
  if (Battle* battle = objectOf<Battle>(face)) return *battle;
  throw Error("a battle was expected");
}

Battle::Battle(const BattleOptions& options) : Object(type()), dice_(options.dice) {
  // A wild monster takes precedence: when one is given, the trainer option is ignored and an empty
  // record is stored.
  const bool isWild = !options.wild.absent();
  // One function goes under two names. roller() reads rollerFn, so a mod that puts its own
  // function under random does not change what roller() gives.
  const Function random = functionOf(dice_);
  with(face(), {{"data"_n, orEmpty(options.data)},
                {"random"_n, random},
                {"rollerFn"_n, random},
                {"rng"_n, rangeRoller(dice_)},
                {"party"_n, orEmpty(options.party)},
                {"trainer"_n, isWild ? TrainerRecord() : options.trainer},
                {"save"_n, options.save},
                {"events"_n, Table::make()}});
  BattleFields facts = fields();
  facts.battleType().put(options.battleType);
  facts.inBattleTowerBattle().put(options.battleTower);
  facts.timeOfDay().put(options.timeOfDay);
  facts.wild().put(isWild);
  if (isWild) facts.roaming().put(orAbsent(options.roaming));
  facts.turn() = 0;
  facts.weatherTurns() = 0;
  facts.over().put(false);
  facts.amuletCoin().put(false);
  matchups_ = Matchups(typeChart().table("matchups"_n));

  // rosterOf reads the data, and trainer() the trainer, from the face, so both must be stored
  // before this line.
  face().set(partyKey(Camp::enemy), isWild ? Table::list({options.wild}) : rosterOf(trainer()));
  for (const Camp camp : BOTH_CAMPS) {
    // If nobody can fight, place 1 is taken all the same; with an empty party the active monster
    // is then absent, which the check before joinIn allows for.
    makeActive(camp, firstHealthy(party(camp)).value_or(1));
    facts.resetStages(camp);
    facts.spikes(camp).put(false);
    facts.screens(camp);
  }
  facts.clearParticipants();
  if (!player().absent()) Switching(*this).joinIn();
  clearAllVolatiles();  // first, since one that is still transformed has no stats of its own to refresh
  for (const Camp camp : BOTH_CAMPS)
    for (const Monster& monster : recordsOf<Monster>(party(camp))) Mon::refreshStats(monster, data());
  // Needs the active monsters, since each side record lists the one that stands there.
  syncSides();

  if (isGymLeader(trainer().trainerClass())) Happiness::changeParty(party(), Happiness::GYMBATTLE);
  // Comes last, so that whoever listens finds parties, stats and sides complete.
  Runtime::emit("battle.started"_n, payload({{"kind"_n, isWild ? "wild" : "trainer"},
                                             {"trainerId"_n, trainer().classId()},
                                             {"species"_n, orAbsent(enemy().species())},
                                             {"level"_n, enemy().get("level"_n)},
                                             {"battleType"_n, options.battleType},
                                             {"trainer"_n, trainer()}}));
}

// Lets a hook replace the trainer's party. The hook is given the class, the member and the
// trainer's own party, and the built-in answer is that third value unchanged.
Party Battle::rosterOf(const TrainerRecord& trainer) const {
  const Party own(orEmpty(trainer.party()));
  if (trainer.absent() || !Runtime::wantsHook("trainer.party"_n)) return own;
  const auto unchanged = [](const Values& given) { return Values{given[2]}; };
  const Party answer(Runtime::call("trainer.party"_n, unchanged, {trainer.classId(), trainer.memberId(), own})[0]);
  // Every row must be a record: with three rows of which one is plain text, recordsOf finds two,
  // and the trainer's own party is used. An empty answer is turned down as well.
  const bool usable = answer.length() > 0 && std::ssize(recordsOf(answer)) == answer.length();
  if (!usable) return own;
  // Rows that name only a species and a level get their HP here, in time for the choice of who comes first.
  for (const Monster& monster : answer) Mon::refreshStats(monster, data());
  return answer;
}

// Places count from 1, as in the tables. Eggs and fainted monsters are passed over.
std::optional<int> Battle::firstHealthy(const Party& party) {
  for (int index = 1; index <= party.length(); index++)
    if (canFight(party.at(index))) return index;
  return std::nullopt;
}

// Redrawing keeps the numbers below the limit equally likely: with limit 200 a drawn 230 is thrown
// away, not folded to 30. After 128 misses the remainder is taken after all, so dice that keep
// answering high cannot hang the battle. A limit of 0 or less ends in 0.
int Battle::rollBelow(int limit) const {
  constexpr int TRIES = 128;
  for (int tried = 0; tried < TRIES; tried++)
    if (const int drawn = dice_.byte(); drawn < limit) return drawn;
  return dice_.byte() % std::max(limit, 1);
}

Party Battle::party(Camp camp) const {
  return Party(face().get(partyKey(camp)));
}

int Battle::activeIndex(Camp camp) const {
  return face().get(indexKey(camp)).integer(1);
}

// Index and monster are written together, because bench goes by the index while sideOf goes by the
// monster.
void Battle::makeActive(Camp camp, int index) {
  with(face(), {{indexKey(camp), index}, {keyOf(camp), party(camp).at(index)}});
}

std::vector<int> Battle::bench(Camp camp) const {
  std::vector<int> places;
  const Party members = party(camp);
  for (int index = 1; index <= members.length(); index++)
    if (index != activeIndex(camp) && canFight(members.at(index))) places.push_back(index);
  return places;
}

// A side record is made once and then kept, so the screens, hazards and tokens on it outlast a
// switch; only the first battler is replaced. A record that has gone missing is made anew.
void Battle::syncSides() {
  Table sides = face().ensure("sides"_n);
  for (const Camp camp : BOTH_CAMPS) {
    const int index = camp == Camp::player ? 1 : 2;
    if (sides.table(index).absent()) sides.set(index, newSide(camp));
    sides.table(index).ensure("battlers"_n).set(1, active(camp));
  }
}

// sideOf takes whatever is not the player's active monster for the enemy's, so ask only about a
// monster that is on the field.
Table Battle::sideRecord(const Monster& monster) {
  syncSides();
  return face().table("sides"_n).table(sideOf(monster) == Camp::player ? 1 : 2);
}

std::string Battle::monName(const Monster& monster) {
  return monster.nickname().value_or(monster.name().value_or(monster.get("species"_n).text("?")));
}

// Of a move that is known twice, the entry with PP left: with the dry one it could neither attack nor struggle.
MoveEntry Battle::findMove(const Monster& monster, const std::string& move) {
  MoveEntry dry;
  for (const MoveEntry& entry : monster.moves()) {
    // An empty id matches nothing, not even an entry whose own id is empty.
    if (move.empty() || entry.id() != move) continue;
    if (entry.pp() > 0) return entry;
    if (dry.absent()) dry = entry;
  }
  return dry;
}

BattleMove Battle::moveDef(const std::string& move) const {
  return BattleMove(Data(data()).moves().get(Value(move)));
}

Table Battle::itemDef(const std::string& item) const {
  return Data(data()).items().table(Value(item));
}

Table Battle::typeList(const Monster& monster) const {
  const Table types = speciesDef(monster).types();
  return types.absent() ? orEmpty(monster.types()) : types;
}

bool Battle::hasType(const Monster& monster, std::string_view type) const {
  return isListed(typeList(monster), type);
}

bool Battle::isPhysical(const std::string& type) const {
  return Damage::isPhysical(type, typeChart().table("types"_n));
}

// The reduced chart is built at the first identified defender and kept for the rest of the battle,
// so later changes to the type chart do not reach it. The reference points into the battle and
// must not outlive it.
const Matchups& Battle::matchupsAgainst(const Monster& defender) {
  if (!Volatile::peek(defender).identified()) return matchups_;
  if (!identifiedMatchups_) identifiedMatchups_ = matchups_.without(Matchups(typeChart().table("foresightMatchups"_n)));
  return *identifiedMatchups_;
}

// Lists only moves that have power and a text id. Sorting makes the order independent of the
// table's own, and the list is kept, so moves added after the first call do not show up.
Table Battle::moveOrder() {
  if (!moveOrder_.absent()) return moveOrder_;
  std::vector<std::string> ids;
  for (const auto& [id, move] : Data(data()).moves().entries())
    if (id.kind() == Kind::text && BattleMove(move).hasPower()) ids.push_back(id.text());
  std::ranges::sort(ids);
  return moveOrder_ = listFrom(ids);
}

// A mod that takes the event over keeps it out of the queue, yet the caller still gets the record
// back and can write on it. An absent event is not queued either.
Table Battle::emit(Table event) {
  if (byMod("emit"_n, event)) return event;
  if (!event.absent()) face().ensure("events"_n).append(event);
  return event;
}

BattleEvent Battle::tell(const char* kind, Fields more) {
  return BattleEvent(emit(with(Table::make(more), {{"kind"_n, kind}})));
}

BattleEvent Battle::tell(const char* kind, const Monster& whom, Fields more) {
  return BattleEvent(emit(with(Table::make(more), {{"kind"_n, kind}, {"side"_n, wordOf(sideOf(whom))}})));
}

void Battle::shakeOff(Monster monster, const std::string& text) {
  monster.cure();
  tell(BattleEvent::MESSAGE, monster, {{"text"_n, text}, {"cured"_n, true}});
}

BattleEvents Battle::takeEvents() {
  const BattleEvents queued(face().ensure("events"_n));
  // A new table is put in place instead of emptying the old one, so events told later do not turn
  // up in the list just handed out.
  face().set("events"_n, Table::make());
  return queued;
}

void Battle::markMissed() {
  // The move's event may be queued already; the mark is written on that same record. With no move
  // event there is nothing to mark.
  if (const BattleEvent move(fields().moveEvent().raw()); !move.absent()) move.missed() = true;
}

void Battle::clearVolatile(Monster monster) {
  if (monster.absent()) return;
  // Undone while the volatile record is still on the monster; the next line removes that record.
  Transformation::undo(monster);
  monster.set(Volatile::FIELD, {});
}

void Battle::clearAllVolatiles() {
  for (const Camp camp : BOTH_CAMPS)
    for (const Monster& monster : party(camp)) clearVolatile(monster);
  // Reaches an active monster that its party list does not hold.
  for (const Camp camp : BOTH_CAMPS) clearVolatile(active(camp));
}

// May be called more than once: the last outcome stands, but battle.ended goes out only the first
// time. Other volatile state stays until clearAllVolatiles.
void Battle::endBattle(const std::string& outcome) {
  if (byMod("endBattle"_n, outcome)) return;
  fields().over() = true;
  fields().outcome() = outcome;
  for (const Camp camp : BOTH_CAMPS) Transformation::undo(active(camp));
  if (fields().endedEmitted()) return;
  // Set before the event goes out, so a listener that calls endBattle again does not set off a
  // second one.
  fields().endedEmitted() = true;
  Runtime::emit("battle.ended"_n, payload({{"result"_n, outcome}}));
}

Table Battle::payload(Fields more) const {
  return with(Table::make(more), {{"battle"_n, face()}});
}

Table Battle::rollingPayload(Fields more) const {
  return with(payload(more), {{"rng"_n, roller()}, {"random"_n, roller()}});
}

}  // namespace kirvane::gen2
