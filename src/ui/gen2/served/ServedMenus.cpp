/*
 * These screens turn what the player picks into requests: each one passes its face() and the
 * choice to a handler in `authority`, and writes nothing to the party or the pack itself. The face
 * also carries what the opener allows. The party menu builds its rows from the intents found there
 * and reads them again when a move is picked, so both steps go by the same filter.
 */
#include "ui/gen2/served/ServedMenus.h"

#include <set>

#include "core/Strings.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

void ServedPartyMenu::choose(const Monster& member) {
  // Where the opener does not offer CHOOSE, a pick does what it does in the plain party menu.
  if (!authority::CHOOSE.isOffered(face())) return PartyMenu::choose(member);
  authority::CHOOSE(face(), index(), member);
}

Value ServedPartyMenu::kirvaneId() const {
  const Value ids = get(authority::KIRVANE_IDS);
  return ids.kind() == Kind::table ? Table(ids).get(index()) : Value();
}

authority::Intents ServedPartyMenu::intentsFor(std::string_view move) const {
  authority::Intents found(Table::make());
  // An empty `move` lets through every intent of the member under the cursor, which is how rowsFor
  // asks for them.
  for (const authority::Intent& intent : authority::Intents(get(authority::FIELD_INTENTS)))
    if (intent.kirvaneId().is(kirvaneId()) && (move.empty() || intent.move() == move)) found.append(intent);
  return found;
}

Table ServedPartyMenu::rowsFor(const Monster&) const {
  Table rows = Table::make();
  // Several intents may name the same move. The set lets only the first of them add a row, so two
  // for FLY still give one FLY row, in the order of the intents.
  std::set<std::string> moves;
  for (const authority::Intent& intent : intentsFor())
    if (const std::string move = intent.move(); moves.insert(move).second)
      rows.append(MemberAction::make(MemberAction::FIELD_MOVE, data().moveName(move), move));
  rows.append(MemberAction::make(MemberAction::STATS, Strings::get("STATS")));
  if (authority::REORDER.isOffered(face()))
    rows.append(MemberAction::make(MemberAction::SWITCH, Strings::get("SWITCH")));
  if (authority::HELD_ITEMS.isOffered(face()))
    rows.append(MemberAction::make(MemberAction::ITEM, Strings::get("ITEM")));
  return rows;
}

void ServedPartyMenu::reorder(int slot, int other) {
  authority::REORDER(face(), slot, other);
}

void ServedPartyMenu::useFieldMove(const std::string& move) {
  const authority::Intents intents = intentsFor(move);
  const authority::Intent first = intents.at(1);
  // FLY and the moves that share health are handed all the intents found, while any other move
  // goes by the first alone, with its refusal shown when it is not enabled.
  if (move == "FLY")
    authority::FIELD_FLY(face(), intents, kirvaneId(), party().at(index()));
  else if (sharesHealth(move))
    authority::FIELD_HEAL(face(), intents, kirvaneId());
  else if (first.enabled())
    authority::FIELD_ACTION(face(), first.id(), kirvaneId());
  else
    talk([first](Dialogue& then) { then.say(first.refusal(Strings::get("You can't use that\nhere."))); });
}

void ServedPartyMenu::changeHeldItem(const Monster& member) {
  authority::HELD_ITEMS(face(), index(), member);
}

std::vector<PackMenu::Action> ServedPackMenu::actionsFor(const std::string& item) const {
  std::vector<Action> actions;
  if (authority::CAN_USE(face(), item)) actions.push_back(Action::use);
  if (authority::CAN_TOSS(face(), item)) actions.push_back(Action::toss);
  actions.push_back(Action::quit);
  return actions;
}

void ServedPackMenu::use(Dialogue&, const std::string& item) {
  authority::USE(face(), item);
}

void ServedPackMenu::discard(Dialogue&, const std::string& item, int count) {
  authority::TOSS(face(), item, count);
}

// The pack closes first: whoever takes the request closes what lies below it.
void ServedHeldItemMenu::offerItems(Dialogue& then, const Monster& member) {
  std::string item;
  then.browse("Gen2PackMenu", Table::make({{"pickOnly"_n, true}}), [&](const Values& picked) {
    // `item` doubles as the verdict: it stays empty for something that can't be held, and the pack
    // then goes on asking.
    item = authority::CAN_GIVE(face(), picked[0].text()) ? picked[0].text() : "";
    if (item.empty()) then.say(Strings::get("This item can't be\nheld."));
    return item.empty();
  });
  // Leaving the pack without a fitting item ends here too, before any question about replacing
  // what is held.
  if (item.empty() || !mayReplace(then, member)) return;
  authority::CHANGE(face(), member.item() ? "swap" : "give", item);
}

void ServedHeldItemMenu::take(Dialogue& then, const Monster& member) {
  if (!member.item()) return HeldItemMenu::take(then, member);
  authority::CHANGE(face(), "take", {});
}

}  // namespace kirvane::gen2
