#include "ui/gen2/served/ServedMenus.h"

#include <set>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

namespace {

// A server calls moves by their ids, but in small letters.
std::string moveOfIntent(const Table& intent) {
  return upperCase(intent.get("action"_n).text());
}

}  // namespace

void ServedPartyMenu::choose(const Monster& member) {
  is("authorityChoose"_n) ? (void)tell("authorityChoose"_n, {index(), member}) : PartyMenu::choose(member);
}

Value ServedPartyMenu::kirvaneId() const {
  const Value ids = get("authorityKirvaneIds"_n);
  return ids.kind() == Kind::table ? Table(ids).get(index()) : Value();
}

ListOf<Table> ServedPartyMenu::intentsFor(std::string_view move) const {
  ListOf<Table> found(Table::make());
  for (const Table& intent : recordsOf(Table(get("authorityFieldIntents"_n))))
    if (intent.get("kirvane_id"_n).is(kirvaneId()) && (move.empty() || moveOfIntent(intent) == move))
      found.append(intent);
  return found;
}

Table ServedPartyMenu::rowsFor(const Monster&) const {
  Table rows = Table::make();
  std::set<std::string> moves;
  for (const Table& intent : intentsFor())
    if (const std::string move = moveOfIntent(intent); moves.insert(move).second)
      rows.append(MemberAction::make(MemberAction::FIELD_MOVE, data().moveName(move), move));
  rows.append(MemberAction::make(MemberAction::STATS, Strings::get("STATS")));
  if (is("authorityReorder"_n)) rows.append(MemberAction::make(MemberAction::SWITCH, Strings::get("SWITCH")));
  if (is("authorityHeldItems"_n)) rows.append(MemberAction::make(MemberAction::ITEM, Strings::get("ITEM")));
  return rows;
}

void ServedPartyMenu::reorder(int slot, int other) {
  tell("authorityReorder"_n, {slot, other});
}

void ServedPartyMenu::useFieldMove(const std::string& move) {
  const ListOf<Table> intents = intentsFor(move);
  const Table first = intents.at(1);
  if (move == "FLY")
    tell("authorityFieldFly"_n, {intents, kirvaneId(), party().at(index())});
  else if (sharesHealth(move))
    tell("authorityFieldHeal"_n, {intents, kirvaneId()});
  else if (first.get("enabled"_n).truthy())
    tell("authorityFieldAction"_n, {first.get("intent_id"_n), kirvaneId()});
  else
    talk([refusal = first.get("refusal"_n).text(Strings::get("You can't use that\nhere."))](Dialogue& then) {
      then.say(refusal);
    });
}

void ServedPartyMenu::changeHeldItem(const Monster& member) {
  tell("authorityHeldItems"_n, {index(), member});
}

std::vector<PackMenu::Action> ServedPackMenu::actionsFor(const std::string& item) const {
  std::vector<Action> actions;
  if (tell("authorityCanUse"_n, {item})[0].truthy()) actions.push_back(Action::use);
  if (tell("authorityCanToss"_n, {item})[0].truthy()) actions.push_back(Action::toss);
  actions.push_back(Action::quit);
  return actions;
}

void ServedPackMenu::use(Dialogue&, const std::string& item) {
  tell("authorityUse"_n, {item});
}

void ServedPackMenu::discard(Dialogue&, const std::string& item, int count) {
  tell("authorityToss"_n, {item, count});
}

// The pack closes first: whoever takes the request closes what lies below it.
void ServedHeldItemMenu::offerItems(Dialogue& then, const Monster& member) {
  std::string item;
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}), [&](const Values& picked) {
    item = tell("authorityCanGive"_n, {picked[0]})[0].truthy() ? picked[0].text() : "";
    if (item.empty()) then.say(Strings::get("This item can't be\nheld."));
    return item.empty();
  });
  if (item.empty() || !mayReplace(then, member)) return;
  tell("authorityChange"_n, {member.item() ? "swap" : "give", item});
}

void ServedHeldItemMenu::take(Dialogue& then, const Monster& member) {
  member.item() ? (void)tell("authorityChange"_n, {"take"}) : HeldItemMenu::take(then, member);
}

}  // namespace kirvane::gen2
