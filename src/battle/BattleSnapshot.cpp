/*
 * Copies what the player can see and choose in a battle into new tables, and condenses the same
 * moment into one string that can be compared later. The constructor notes which screen is on top
 * of the stack, and the prompt and the message both depend on it: what lies above the battle
 * decides whether the battle's own text and menus count. The record is put together from small
 * builders, one for each list. The battle itself is only read.
 */
#include "battle/BattleSnapshot.h"

#include <algorithm>

#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/flow/BallThrows.h"
#include "battle/flow/BattleRules.h"
#include "battle/queue/BattleTyping.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "kirvane/ItemEffects.h"
#include "kirvane/rules/TypeChart.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// An absent Kirvane gives an absent table, so an empty side shows up as a missing entry. One
// without stats reports its current HP as its maximum: 18 HP gives a maxHp of 18.
Table monsterCopy(const Table& data, const Monster& mon, bool active) {
  if (mon.absent()) return {};
  return Table::make({{"species"_n, mon.species()},
                      {"name"_n, mon.displayName(data)},
                      {"level"_n, mon.level()},
                      {"hp"_n, mon.hp()},
                      {"maxHp"_n, mon.stats().absent() ? mon.hp() : mon.maxHp()},
                      {"status"_n, orAbsent(mon.status())},
                      {"active"_n, active}});
}

// What can be told of a move before it is used.
void addPreview(Table copy, const BattleState& battle, const MoveDef& move) {
  const std::string effect = move.effect();
  const EffectRecord record = battle.rules().effectRecord(effect);
  const Battler enemy = battle.enemy();
  // The damage of these three does not scale with type, so only a full immunity is worth telling.
  const bool onlyImmunityCounts =
      effect == "SPECIAL_DAMAGE_EFFECT" || effect == "SUPER_FANG_EFFECT" || effect == "OHKO_EFFECT";
  // An effect that chooses its own damage gets neither effectiveness nor displayPower, since the
  // usual formula would mislead.
  const bool byFormula = !onlyImmunityCounts && !record.has(EffectRecord::CHOOSE_DAMAGE);

  // Moves without power get no effectiveness, and neither does COUNTER in spite of any power it
  // has.
  if (move.power() > 0 && move.id() != "COUNTER") {
    const int multiplier = TypeChart::effectiveness(move.type(), enemy.curTypes());
    // A multiplier of 0 stays 0; a doubled or halved one is told as neutral.
    if (onlyImmunityCounts) copy.set("effectiveness"_n, multiplier == 0 ? 0 : TypeChart::NEUTRAL);
    if (byFormula) with(copy, {{"effectiveness"_n, multiplier}, {"displayPower"_n, move.power()}});
  }
  // A move that never misses is told as 100 even against an invulnerable enemy, as that test comes
  // first. Otherwise invulnerability gives 0. A move whose effect has a gate, or one without power
  // or accuracy check, gets no hitChance at all rather than a guess.
  if (record.neverMiss())
    copy.set("hitChance"_n, 100);
  else if (!record.has(EffectRecord::GATE) && (move.power() > 0 || record.accuracyChecked()))
    copy.set("hitChance"_n,
             enemy.invulnerable() ? 0 : Damage::accuracyChance(battle.ruleset(), move, battle.player(), enemy));
}

// The balls and medicines of the bag with their counts, by id.
std::vector<std::pair<std::string, int>> battleItemsOf(const Save& save) {
  std::vector<std::pair<std::string, int>> items;
  for (const auto& [key, count] : save.inventory().entries())
    if (const std::string id = key.text(); ItemEffects::isBall(id) || ItemEffects::isBattleMedicine(id))
      items.emplace_back(id, count.integer());
  // Sorted by id so that the signature of an unchanged bag does not depend on the order of its
  // entries.
  std::ranges::sort(items);
  return items;
}

}  // namespace

// Keeps a reference to the battle, which must outlive the snapshot. The top screen is read once,
// so a new moment needs a new snapshot.
BattleSnapshot::BattleSnapshot(const BattleState& battle) : battle_(battle), top_(battle.game().stack().top()) {}

// Entries that do not apply stay absent, such as safariBalls outside a safari.
Table BattleSnapshot::record() const {
  const Variant variant = battle_.variant();
  return Table::make({{"kind"_n, battle_.battleKind()},
                      {"catchable"_n, battle_.balls().isCatchable()},
                      {"prompt"_n, prompt()},
                      {"message"_n, message()},
                      {"turn"_n, battle_.tally().turnCount()},
                      {"player"_n, monsterCopy(battle_.data(), battle_.player().mon(), true)},
                      {"enemy"_n, monsterCopy(battle_.data(), battle_.enemy().mon(), true)},
                      {"party"_n, party()},
                      {"moves"_n, moves()},
                      {"items"_n, items()},
                      {"safariBalls"_n, variant.isSafari() ? Value(variant.safari().balls()) : Value()},
                      {"mimicMoves"_n, mimicMoves()},
                      {"mimicIndex"_n, battle_.cursors().mimicIndexIfAny()}});
}

// Meant for comparing, not for reading back. Each value is closed by a bar, so 1 and 23 give
// "1|23|" while 12 and 3 give "12|3|".
std::string BattleSnapshot::signature() const {
  std::string joined;
  const auto add = [&](const Values& values) {
    for (const Value& value : values) joined += value.shown() + "|";
  };
  const auto addAll = [&](const Table& list) {
    // List items end in a line break and the list in a bar, so two neighbouring lists cannot run
    // into each other.
    for (const Value each : ListOf<Value>(list)) joined += each.shown() + "\n";
    joined += "|";
  };
  const auto addMonster = [&](const Monster& mon) { add({mon, mon.hp(), orAbsent(mon.status())}); };

  const QueueState queue = battle_.queueState();
  const Variant variant = battle_.variant();
  // The cursors belong here as well: a choice made for one menu position may not hold for the
  // next.
  add({queue, top_, battle_.course().phase(), battle_.tally().turnCount(), queue.rows().length(), queue.current(),
       battle_.textWindow().msgWaiting(), battle_.textWindow().msgPrompt(), battle_.cursors().menuIndex(),
       battle_.cursors().mimicIndexIfAny(), variant.safari().balls(), variant.ghost(), variant.noCatch()});
  addAll(message());
  for (const Battler& battler : battle_.lineup().both()) {
    addMonster(battler.mon());
    // Types can change during a battle, and the effectiveness told for each move rests on them.
    addAll(battler.curTypes());
  }
  for (const Monster& mon : recordsOf<Monster>(battle_.save().party())) addMonster(mon);
  // Counts are included, so using up one ball is enough to change the result.
  for (const auto& [id, count] : battleItemsOf(battle_.save())) add({id, count});
  return joined;
}

// Goes by battleKind, which puts the variant first: a demo is stored as a wild battle but is still
// locked here.
bool BattleSnapshot::isControllable() const {
  const std::string kind = battle_.battleKind();
  return kind != BattleKind::DEMO && kind != BattleKind::LINK;
}

// Names the one kind of input that fits now, or "locked". Control is tested first, then a screen
// above the battle, and only then the battle's phase, as a phase says nothing while another screen
// takes the input.
const char* BattleSnapshot::prompt() const {
  if (!isControllable()) return "locked";
  if (!top_.is(battle_.face())) {
    // A box that is still typing, or that asks for a choice, cannot simply be advanced.
    if (const auto* box = objectOf<TextBox>(top_); box && !flag(top_, "choice"_n) && (box->waiting() || box->done()))
      return "advance";
    // Only a party menu opened by this very battle counts, and only when a switch is forced; one
    // opened freely is locked.
    const bool isOwnParty = top_.get("screenId"_n).is("PartyMenu") && top_.get("battle"_n).is(battle_.face());
    return isOwnParty && flag(top_, "forceSwitch"_n) ? "party" : "locked";
  }
  const std::string phase = battle_.course().phase();
  const TextWindow window = battle_.textWindow();
  // Both are needed: a row being played, and a window that waits for a press.
  if (phase == BattlePhase::MESSAGES && !battle_.queueState().current().absent() &&
      (window.msgWaiting() || window.msgPrompt()))
    return "advance";
  if (phase == BattlePhase::MENU) return battle_.battleKind() == BattleKind::SAFARI ? "safari" : "menu";
  if (phase == BattlePhase::MIMIC_SELECT) return "mimic";
  return phase == BattlePhase::MOVE_SELECT ? "moves" : "locked";
}

// A text box on top speaks for itself. Under any other screen the battle's text is not told, even
// if some is left.
Table BattleSnapshot::message() const {
  if (const auto* box = objectOf<TextBox>(top_)) return box->visibleText();
  return top_.is(battle_.face()) ? battle_.typing().visibleText() : Table();
}

Table BattleSnapshot::party() const {
  Table copies = Table::make();
  for (const Monster& mon : recordsOf<Monster>(battle_.save().party()))
    copies.append(
        with(monsterCopy(battle_.data(), mon, mon.is(battle_.player().mon())), {{"slot"_n, copies.length() + 1}}));
  return copies;
}

Table BattleSnapshot::moves() const {
  Table copies = Table::make();
  const Battler player = battle_.player();
  for (const MoveSlot& known : recordsOf<MoveSlot>(player.curMoves())) {
    const int slot = copies.length() + 1;
    // A move unknown to the data still gets its row, with its current PP as the base for maxPp, so
    // that the slots after it keep their numbers.
    const MoveDef move = MoveDef::in(battle_.data(), known.id());
    const Table copy = Table::make({{"slot"_n, slot},
                                    {"id"_n, known.id()},
                                    {"name"_n, MoveDef::nameIn(battle_.data(), known.id())},
                                    {"pp"_n, known.pp()},
                                    {"maxPp"_n, known.fullPp(move.absent() ? known.pp() : move.pp())},
                                    {"disabled"_n, player.disabledSlot() == slot}});
    // Appended before it is complete; what is set on the copy below still reaches the list.
    copies.append(copy);
    if (move.absent()) continue;
    with(copy, {{"type"_n, move.type()}, {"power"_n, move.power()}, {"accuracy"_n, move.accuracy()}});
    // The preview reads the enemy's types, so it needs an enemy.
    if (!battle_.enemy().absent()) addPreview(copy, battle_, move);
  }
  return copies;
}

Table BattleSnapshot::items() const {
  const Data data(battle_.data());
  auto held = battleItemsOf(battle_.save());
  // Sorted by the name on display. The sort is stable, so items of the same name stay in the order
  // of their ids.
  std::ranges::stable_sort(held, {}, [&](const auto& item) { return data.itemName(item.first); });
  Table copies = Table::make();
  for (const auto& [id, count] : held) {
    if (count <= 0) continue;
    const bool isBall = ItemEffects::isBall(id);
    // A chance is worked out only for a ball that could catch this enemy, and is absent otherwise.
    // Medicines are the items that need a target.
    const auto chance = isBall && battle_.balls().isCatchable() ? battle_.rules().catchChance(id) : std::nullopt;
    copies.append(Table::make({{"id"_n, id},
                               {"name"_n, data.itemName(id)},
                               {"count"_n, count},
                               {"ball"_n, isBall},
                               {"needsTarget"_n, !isBall},
                               {"catchChance"_n, orAbsent(chance)}}));
  }
  return copies;
}

// The index counts the rows on offer, while the slot is the row's own: a second row for slot 4 has
// index 2 and slot 4.
Table BattleSnapshot::mimicMoves() const {
  Table copies = Table::make();
  for (const Cursors::CopyRow& row : recordsOf<Cursors::CopyRow>(battle_.cursors().mimicMoves()))
    copies.append(Table::make({{"index"_n, copies.length() + 1},
                               {"slot"_n, row.slot()},
                               {"id"_n, row.id()},
                               {"name"_n, MoveDef::nameIn(battle_.data(), row.id())}}));
  return copies;
}

}  // namespace kirvane
