// The party of a game that a server owns. Options, all but the first only where the player may act:
//
//   selectionOnly, authorityChoose(slot, mon)   A only picks
//   authorityReorder(slot, slot)
//   authorityHeldItems(slot, mon)
//   authorityKirvaneIds                         the server's ids, by slot
//   authorityFieldIntents                       what the map allows now, each {intent_id, action, kirvane_id,
//                                               target_ref, enabled, refusal}
//   authorityFieldAction(intentId, kirvaneId)
//   authorityFieldFly(intents, kirvaneId, mon)
//   authorityFieldHeal(intents, kirvaneId)
#include <set>

#include "base/Lists.h"
#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "ui/gen2/party/PartyMenu.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

namespace {

// A server calls moves by their ids, but in small letters.
std::string moveOfIntent(const Table& intent) {
  return upperCase(intent.get("action"_n).text());
}

}  // namespace

Value PartyMenu::kirvaneId(int slot) const {
  return get("authorityKirvaneIds"_n).kind() == Kind::table ? Table(get("authorityKirvaneIds"_n)).get(slot) : Value();
}

ListOf<Table> PartyMenu::intentsFor(int slot, std::string_view move) const {
  ListOf<Table> found(Table::make());
  for (const Table& intent : recordsOf(Table(get("authorityFieldIntents"_n))))
    if (intent.get("kirvane_id"_n).is(kirvaneId(slot)) && (move.empty() || moveOfIntent(intent) == move))
      found.append(intent);
  return found;
}

Table PartyMenu::requestsInSubmenu() const {
  Table rows = Table::make();
  std::set<std::string> moves;
  for (const Table& intent : intentsFor(index(), ""))
    if (const std::string move = moveOfIntent(intent); moves.insert(move).second)
      rows.append(MemberAction::make(MemberAction::FIELD_MOVE, data().moveName(move), move));
  rows.append(MemberAction::make(MemberAction::STATS, Strings::get("STATS")));
  if (is("authorityReorder"_n)) rows.append(MemberAction::make(MemberAction::SWITCH, Strings::get("SWITCH")));
  if (is("authorityHeldItems"_n)) rows.append(MemberAction::make(MemberAction::ITEM, Strings::get("ITEM")));
  return rows;
}

void PartyMenu::requestFieldMove(const std::string& move) {
  const ListOf<Table> intents = intentsFor(index(), move);
  const Table first = intents.at(1);
  if (move == "FLY")
    tell("authorityFieldFly"_n, {intents, kirvaneId(index()), party().at(index())});
  else if (sharesHealth(move))
    tell("authorityFieldHeal"_n, {intents, kirvaneId(index())});
  else if (first.get("enabled"_n).truthy())
    tell("authorityFieldAction"_n, {first.get("intent_id"_n), kirvaneId(index())});
  else
    talk([refusal = first.get("refusal"_n).text(Strings::get("You can't use that\nhere."))](Dialogue& then) {
      then.say(refusal);
    });
}

}  // namespace kirvane::gen2
