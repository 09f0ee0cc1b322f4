/*
 * Runs the party list, both as a menu of its own and as a picker for other pages. Its state lies
 * in the face: `index` is the cursor, `submenu` the open rows of a member, and `switchFrom` the
 * slot waiting to be swapped. An open submenu takes the input; otherwise the list does, and a pick
 * there finishes a swap, opens the submenu or goes to onChoose. Rows are made by rowsFor or for
 * battle, pass through a hook, and are carried out by perform.
 */
#include "ui/gen2/party/PartyMenu.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "hooks/RecordCall.h"
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

constexpr Name PARTY_CURSOR{"partyMenuCursor"};

std::string promptText(const Table& face, const Value& prompt) {
  // A prompt that is no key of PROMPTS is used as the text itself, so callers may pass either.
  return Strings::get(Table(face.look("PROMPTS"_n)).get(prompt).text(prompt.text()));
}

}  // namespace

bool PartyMenu::sharesHealth(std::string_view move) {
  return move == "VUZEDARURE" || move == "MILK_DRINK";
}

MemberAction MemberAction::make(const char* id, const std::string& label, const Value& move) {
  return MemberAction(Table::make({{"id"_n, id}, {"label"_n, label}, {"move"_n, move}}));
}

std::string MemberAction::label() const {
  return labelText(get("label"_n));
}

const ObjectClass& PartyMenu::type() {
  // Each thread builds its own class object once. The check below keeps later calls from filling
  // it in again.
  static thread_local const ObjectClass shown({}, &Page::type());
  if (shown.methods().get("PROMPTS"_n).absent())
    with(shown.methods(), {{"isOpaque"_n, true},
                           {"PROMPTS"_n, Table::make({{"choose"_n, Strings::source("Choose a KIRVANE.")},
                                                      {"which"_n, Strings::source("Which KIRVANE?")},
                                                      {"useItem"_n, Strings::source("Use on which <KR><VN>?")},
                                                      {"teach"_n, Strings::source("Teach which <KR><VN>?")},
                                                      {"give"_n, Strings::source("To which KIRVANE?")},
                                                      {"moveTo"_n, Strings::source("Move <KR><VN> where?")}})}});
  return shown;
}

PartyMenu::PartyMenu(Game& game, const Table& options)
    : Page(game, options, type()), fieldSubmenu_(options.get("submenu"_n).truthy()) {
  // A caller's party comes first; without one, the page shows the save's.
  if (party().absent()) set("party"_n, save().block("party"_n));
  // The remembered row may lie beyond this party, and the cursor then starts at 1.
  const int remembered = game.face().get(PARTY_CURSOR).integer(1);
  with(face(), {{"prompt"_n, promptText(face(), options.get("prompt"_n).text("choose"))},
                {"index"_n, party().at(remembered).absent() ? 1 : remembered},
                {"submenu"_n, {}},
                {"clock"_n, 0}});
}

int PartyMenu::index() const {
  // One row more than the party has is allowed, for cancel.
  return std::clamp(get("index"_n).integer(1), 1, party().length() + 1);
}

int PartyMenu::actionIndex() const {
  return wrapped(rowNumber(submenu().get("index"_n), 1), actions().length());
}

std::string PartyMenu::bottomMessage() const {
  return is("switchFrom"_n) ? promptText(face(), "moveTo") : labelText(get("prompt"_n));
}

void PartyMenu::update(double) {
  set("clock"_n, get("clock"_n).number() + 1);
  submenu().absent() ? steerList() : steerSubmenu();
}

void PartyMenu::steerList() {
  const bool switching = is("switchFrom"_n);
  if (const int way = pressed(Button::down) - pressed(Button::up))
    return set("index"_n, wrapped(index() + way, party().length() + !switching));
  if (!pressedAOrB()) return;
  beep();
  const Monster member = party().at(index());
  // The cancel row is not remembered, so the next opening starts on a member.
  if (!member.absent()) game().face().set(PARTY_CURSOR, index());
  if (switching)
    finishSwitch();
  else if (pressed(Button::a) && !member.absent())
    pick(member);
  else
    tell("onCancel"_n);
}

void PartyMenu::pick(const Monster& member) {
  // `selectionOnly` wins over both kinds of submenu, and the pick goes straight to onChoose.
  const bool hasRows = !is("selectionOnly"_n) && (fieldSubmenu_ || is("battleSubmenu"_n));
  hasRows ? openSubmenu(member) : choose(member);
}

void PartyMenu::choose(const Monster& member) {
  tell("onChoose"_n, {index(), member});
}

void PartyMenu::finishSwitch() {
  // Both slots are read before `switchFrom` is cleared. Clearing it comes before the checks, so B
  // or a second press on the same member simply ends the swap.
  const int from = get("switchFrom"_n).integer(), to = index();
  set("switchFrom"_n, {});
  if (pressed(Button::a) && from != to && !party().at(from).absent() && !party().at(to).absent()) reorder(from, to);
}

void PartyMenu::reorder(int slot, int other) {
  // Kept aside because the next line overwrites its slot.
  const Monster first = party().at(slot);
  party().set(slot, party().at(other));
  party().set(other, first);
  // Letters go by slot, so they must move with their holders. A party other than the save's leaves
  // them alone.
  if (party().is(save().party())) Mail::swapSlots(save(), slot, other);
  play("Sfx_Swap");
}

Table PartyMenu::rowsFor(const Monster& member) const {
  Table rows = Table::make();
  const FieldActions* field = fieldActionsOf(game());
  // An egg gets no move rows. Without a world to ask, just the moves that share HP are listed,
  // since this page carries those out itself.
  for (int slot = 1; !member.isEgg() && slot <= member.moves().length(); slot++)
    if (const std::string move = member.moves().idAt(slot); sharesHealth(move) || (field && field->isFieldMove(move)))
      rows.append(MemberAction::make(MemberAction::FIELD_MOVE, data().moveName(move), move));
  rows.append(MemberAction::make(MemberAction::STATS, Strings::get("STATS")));
  rows.append(MemberAction::make(MemberAction::SWITCH, Strings::get("SWITCH")));
  // A member with mail gets MAIL in place of ITEM. An egg without mail has neither, which leaves
  // it STATS and SWITCH.
  if (Mail::monHoldsMail(member))
    rows.append(MemberAction::make(MemberAction::MAIL, Strings::get("MAIL")));
  else if (!member.isEgg())
    rows.append(MemberAction::make(MemberAction::ITEM, Strings::get("ITEM")));
  return rows;
}

void PartyMenu::openSubmenu(const Monster& member) {
  const bool inBattle = is("battleSubmenu"_n);
  // In battle the row labelled SWITCH sends the member out through onChoose; it doesn't start a
  // swap of slots.
  Table rows = inBattle ? Table::list({MemberAction::make(MemberAction::SEND_OUT, Strings::get("SWITCH")),
                                       MemberAction::make(MemberAction::STATS, Strings::get("STATS"))})
                        : rowsFor(member);
  rows.append(MemberAction::make(MemberAction::CANCEL, Strings::get("CANCEL")));
  const Table circumstances = Table::make({{"battle"_n, inBattle}, {"overworld"_n, context().world()}});
  // The hook gets the finished list, CANCEL included, and its answer is what the submenu shows.
  rows = hookedList("ui.party.submenu"_n, "the vanilla list", {game().face(), rows, member, circumstances}, 1);
  set("submenu"_n, Table::make({{"items"_n, rows}, {"index"_n, 1}}));
}

void PartyMenu::steerSubmenu() {
  if (const int way = pressed(Button::down) - pressed(Button::up))
    return submenu().set("index"_n, wrapped(actionIndex() + way, actions().length()));
  if (!pressedAOrB()) return;
  beep();
  // Action and member are read before the submenu is cleared, since the action comes out of it.
  // Clearing it first also lets perform start a swap or another page with the list in charge
  // again.
  const MemberAction action = actions().at(actionIndex());
  const Monster member = party().at(index());
  set("submenu"_n, {});
  if (pressed(Button::a) && !member.absent()) perform(action, member);
}

void PartyMenu::perform(const MemberAction& action, const Monster& member) {
  const std::string id = action.id();
  const int slot = index();
  // A row's own onSelect comes before the ids. The rows made here carry none, so it serves rows
  // that come from the hook.
  if (action.onSelect().truthy()) {
    callField(action, "onSelect"_n, {member, game().face()}, "party row", action.label());
  } else if (id == MemberAction::SEND_OUT) {
    tell("onChoose"_n, {slot, member});
  } else if (id == MemberAction::SWITCH) {
    // A lone member has nobody to change places with.
    if (party().length() > 1) set("switchFrom"_n, slot);
  } else if (id == MemberAction::FIELD_MOVE) {
    useFieldMove(action.move());
  } else if (id == MemberAction::STATS) {
    // The summary may end on another member, and the cursor follows it there. Without an answer it
    // stays on this slot.
    talk([this, slot](Dialogue& then) {
      const Table options = Table::make({{"party"_n, party()}, {"index"_n, slot}});
      set("index"_n, then.visit("Gen2SummaryMenu", options)[0].integer(slot));
    });
  } else if (id == MemberAction::ITEM) {
    changeHeldItem(member);
  } else if (id == MemberAction::MAIL) {
    talk([slot](Dialogue& then) { then.visit("Gen2MailMenu", Table::make({{"slot"_n, slot}})); });
  }
}

void PartyMenu::changeHeldItem(const Monster&) {
  talk([slot = index()](Dialogue& then) { then.visit("Gen2HeldItemMenu", Table::make({{"slot"_n, slot}})); });
}

void PartyMenu::useFieldMove(const std::string& move) {
  // Sharing HP happens here, with or without a world. Other moves go to the world's field actions,
  // and nothing happens where there are none.
  if (sharesHealth(move))
    talk([this](Dialogue& then) { shareHealth(then, party().at(index())); });
  else if (FieldActions* field = fieldActionsOf(game()))
    field->useMove(move, index());
}

// The user gives a fifth of all its HP.
void PartyMenu::shareHealth(Dialogue& then, Monster user) {
  // Whole numbers round down, but at least 1 is given: 48 max HP makes 9, and 4 makes 1.
  const int share = std::max(1, user.maxHp() / 5);
  // The user must keep at least 1 HP, so with a share of 9 it needs 10.
  if (user.hp() <= share) return then.say(Strings::get("Not enough HP!"));
  then.browse("Gen2PartyMenu", Table::make({{"party"_n, party()}, {"prompt"_n, "useItem"}}), [&](const Values& picked) {
    Monster target = party().at(picked[0].integer());
    // The user itself, a fainted member and one at full HP are turned down, and the list stays
    // open for another pick.
    if (target.is(user) || target.isFainted() || target.hp() >= target.maxHp()) {
      then.say(Strings::get("It won't have any\neffect."));
      return true;
    }
    // The user pays the whole share even if less is needed: with a share of 9, a target at 30 of
    // 35 gains 5 and the user still loses 9.
    const int gained = std::min(share, target.maxHp() - target.hp());
    user.hp(user.hp() - share);
    target.hp(target.hp() + gained);
    then.sayAfter("Sfx_HealHp", Strings::get("%s\nrecovered %d HP!", Marks::name(target), gained));
    // One gift closes the list, so the share is paid once for each use.
    return false;
  });
}

}  // namespace kirvane::gen2
