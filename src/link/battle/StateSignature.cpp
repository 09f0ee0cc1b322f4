/*
 * Condenses the state after a turn into short texts that two machines can exchange and compare.
 * of() describes both sides, keeps the plain health text as the value and digests three longer
 * descriptions; message() and received() carry these over the link. against() then names the
 * components that differ. Both machines have to build the texts alike, so field order and format
 * are part of the protocol.
 */
#include "link/battle/StateSignature.h"

#include "base/Tables.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "battle/records/LinkSide.h"
#include "link/Fingerprint.h"
#include "link/Wire.h"

namespace kirvane {

namespace {

constexpr BattleStat STAGES[] = {BattleStat::attack, BattleStat::defense,  BattleStat::special,
                                 BattleStat::speed,  BattleStat::accuracy, BattleStat::evasion};
// The order is that of the digested text, so moving, adding or removing a name changes the digest.
constexpr Name VOLATILE[] = {"bideDamage"_n,    "bideTurns"_n,    "boundTurns"_n,    "chargeReady"_n, "charging"_n,
                             "confusedTurns"_n, "disabledSlot"_n, "disabledTurns"_n, "flinched"_n,    "focusEnergy"_n,
                             "invulnerable"_n,  "leechSeeded"_n,  "lightScreen"_n,   "mist"_n,        "mustRecharge"_n,
                             "rageMove"_n,      "reflect"_n,      "skipMove"_n,      "sleepTurns"_n,  "substituteHP"_n,
                             "thrashMove"_n,    "thrashTurns"_n,  "toxicCounter"_n,  "trapDamage"_n,  "trapMove"_n,
                             "trappingTurns"_n};

// Species A with 12 HP and no status gives "A:12:nil".
std::string healthStr(const Monster& monster) {
  return formatText("%s:%d:%s", monster.species(), monster.hp(), monster.status().value_or("nil"));
}

}  // namespace

// Health, then the six stages, then the PP of each move, as in "A:12:nil:0,0,0,0,0,0:B=35" for a
// single move B.
std::string StateSignature::activeStr(const Battler& battler) {
  const auto stageStr = [&](BattleStat stat) { return std::to_string(battler.stages()[stat]); };
  const auto ppStr = [](const MoveSlot& move) { return formatText("%s=%d", move.id(), move.pp()); };
  return healthStr(battler.mon()) + ':' + joinedBy(",", STAGES, stageStr) + ':' +
         joinedBy(",", battler.mon().moves(), ppStr);
}

// The rules read absent, false and 0 alike, and the two machines may well hold different ones of them.
std::string StateSignature::volStr(const Battler& battler) {
  std::vector<std::string> fields;
  for (const Name& field : VOLATILE) {
    const Value value = battler.get(field);
    if (!value.truthy() || value.is(0)) continue;
    // A table counts by its id alone. With `flinched` and `mist` true and `bideTurns` 0, the text
    // is "flinched=T,mist=T".
    const std::string scalar = value.kind() == Kind::table ? Table(value).get("id"_n).text("?")
                               : value.isTrue()            ? "T"
                                                           : value.shown();
    fields.push_back(formatText("%s=%s", field.text(), scalar));
  }
  return joinedBy(",", fields);
}

std::string StateSignature::benchStr(const Party& party) {
  return joinedBy("|", party, healthStr);
}

StateSignature StateSignature::of(const Lineup& battle) {
  // The sides come in the link's order and not near before far; otherwise each machine would begin
  // with its own player and equal states would differ.
  const auto both = [&](auto describe) { return joinedBy("|", LinkSide(battle).sidesInOrder(), describe); };
  const std::string value = both([&](bool near) { return healthStr(battle.battler(near).mon()); }),
                    actives = both([&](bool near) { return activeStr(battle.battler(near)); }),
                    passing = both([&](bool near) { return volStr(battle.battler(near)); }),
                    bench =
                        both([&](bool near) { return benchStr(near ? battle.playerParty() : battle.enemyParty()); });
  // As much of the value as arrives.
  return {Wire::str(value), {{Fingerprint::digest(actives), Fingerprint::digest(passing), Fingerprint::digest(bench)}}};
}

StateSignature StateSignature::received(const LinkMessage& hash) {
  StateSignature read{Wire::str(hash.get("value"_n))};
  // Without a table of parts they remain unset, and against() falls back on the value alone. A
  // single part that is missing stays empty within the array.
  if (const Table sent = hash.table("parts"_n); !sent.absent()) {
    read.parts.emplace();
    for (size_t i = 0; i < PARTS.size(); i++) (*read.parts)[i] = Wire::str(sent.get(PARTS[i]));
  }
  return read;
}

LinkMessage StateSignature::message(int turn) const {
  LinkMessage hash = LinkMessage::make("hash", {{"turn"_n, turn}, {"value"_n, orAbsent(value)}});
  // The table is created only when there are parts to put in it.
  for (size_t i = 0; parts && i < PARTS.size(); i++) hash.ensure("parts"_n).set(PARTS[i], orAbsent((*parts)[i]));
  return hash;
}

// Without a value on both sides there is nothing to compare, and no mismatch is found. Parts go
// first because they tell where the split is. If `volatile` and `bench` differ, the result is a
// harmless entry followed by a fatal one, and the value isn't looked at.
std::vector<StateSignature::Mismatch> StateSignature::against(const StateSignature& remote) const {
  std::vector<Mismatch> found;
  if (!value || !remote.value) return found;
  for (size_t i = 0; parts && remote.parts && i < PARTS.size(); i++) {
    const auto &own = (*parts)[i], &other = (*remote.parts)[i];
    if (own == other) continue;
    const std::string component = PARTS[i].text();
    found.push_back({component, own.value_or("nil"), other.value_or("nil"), component != "volatile"});
    if (found.back().fatal) return found;
  }
  if (value != remote.value) found.push_back({"state", *value, *remote.value, true});
  return found;
}

}  // namespace kirvane
