/*
 * Runs the party list with its submenu, the reordering and the rising HP bar. Each update serves
 * one state: a running fill comes first and blocks the buttons, then an open submenu, then the
 * list. Pending work such as `swapFrom` or `vuzedarureFrom` is kept in the page's table and
 * changes what the next pick in chooseMember() means. A submenu row goes to FieldMoves before the
 * menu tries its own actions. Several methods ask a mod's replacement first.
 */
#include "ui/field/party/PartyMenu.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/RecordCall.h"
#include "hooks/Runtime.h"
#include "inventory/Owner.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Save.h"
#include "map/Overworld.h"
#include "ui/Screens.h"
#include "ui/field/party/FieldMoves.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr Name SAVED_INDEX = "partyMenuSavedIndex"_n;  // of the game
constexpr Name GRID_HOOK = "ui.party.grid_navigation"_n;
// A full change of frames takes 10, 32 or 64 steps, and 320 is a multiple of each, so the return
// to 0 makes no icon jump.
constexpr int BLINK_CYCLE = 320;  // every pace of the icons fits into it
constexpr double FILL_STEPS = 96;

// Two members to a row. Up and down wrap, and pass over the empty half of the last row.
int gridIndex(int position, int count, Button direction) {
  // Positions count from 1, rows and columns from 0: position 4 is row 1, column 1.
  const int row = (position - 1) / 2, column = (position - 1) % 2;
  if (direction == Button::left || direction == Button::right) {
    const int beside = row * 2 + (1 - column) + 1;
    return beside <= count ? beside : position;
  }
  const int rows = (count + 1) / 2, step = direction == Button::up ? -1 : 1;
  // With five members, down from 4 tries the empty place 6, then wraps to 2. The last offset comes
  // back to the starting row, so a valid position finds at least itself.
  for (int offset = 1; offset <= rows; offset++) {
    const int candidate = (wrapped(row + 1 + step * offset, rows) - 1) * 2 + column + 1;
    if (candidate <= count) return candidate;
  }
  return position;
}

}  // namespace

// Looks the label up in the current language, so callers pass the source text.
PartyAction PartyAction::make(const char* label, const char* action) {
  return PartyAction(Table::make({{"label"_n, Strings::get(label)}, {"action"_n, action}}));
}

std::string PartyAction::label() const {
  return labelText(get("label"_n));
}

PartyMenu::Fill PartyMenu::Fill::make(const Monster& member, double from, const Value& onDone) {
  return Fill(Table::make({{"mon"_n, member}, {"from"_n, from}, {"shown"_n, from}, {"onDone"_n, onDone}}));
}

// Moves by a 96th of the maximum HP: with 48 that is half a point, and 20 to 44 takes 48 steps.
// The goal is the member's present HP, so it must be raised before the fill starts. A start above
// the goal ends at the first step.
bool PartyMenu::Fill::advance() {
  const double target = member().hp();
  set("shown"_n, std::min(target, shown() + std::max(1, member().maxHp()) / FILL_STEPS));
  return shown() >= target;
}

PartyMenu::PartyMenu(Game& game, const Table& options) : Page(game, {}, type()) {
  copy(options, {"party"_n, "battle"_n, "onSwitch"_n, "onCancel"_n, "pickOnly"_n, "itemUse"_n, "keepOpen"_n, "tmhm"_n,
                 "evoStone"_n, "forceSwitch"_n});
  // A battle's own party is used unless the caller gave one.
  if (!is("party"_n)) set("party"_n, options.table("battle"_n).table("playerParty"_n));
  const int saved = game.face().get(SAVED_INDEX).integer(1);
  // The party may have shrunk since the position was saved: 6 becomes 4 in a party of four. The
  // inner max() keeps the bounds in order for an empty party, which std::clamp requires.
  with(face(), {{"index"_n, std::clamp(saved, 1, std::max(1, party().length()))}, {"subIndex"_n, 1}, {"blink"_n, 0}});
}

// `done` serves both ends: it gets the member and the menu after a choice, and no values after a
// cancel.
void PartyMenu::pickOne(Game& game, const Function& done) {
  Screens::push(game, "PartyMenu", {Table::make({{"pickOnly"_n, true}, {"onSwitch"_n, done}, {"onCancel"_n, done}})});
}

// Read anew at each call, so a change to the party shows at once.
Party PartyMenu::party() const {
  return is("party"_n) ? Party(get("party"_n)) : Save(game().save()).party();
}

int PartyMenu::index() const {
  return rowNumber(get("index"_n), 1);
}

int PartyMenu::subIndex() const {
  return rowNumber(get("subIndex"_n), 1);
}

Table PartyMenu::overworld() const {
  return game().face().table("overworld"_n);
}

void PartyMenu::update(double) {
  set("blink"_n, (rowNumber(get("blink"_n), 0) + 1) % BLINK_CYCLE);
  if (Fill rising = fill(); !rising.absent()) {
    if (!rising.advance()) return;
    set("heal"_n, {});
    // Called after `heal` is cleared; the other way round, a new fill begun by the callback would
    // be wiped out.
    call(rising.onDone());
    return;
  }
  if (pressedAOrB()) beep();
  is("submenu"_n) ? steerSubmenu() : steerList();
}

// A mod's method decides first. Otherwise the hook is asked, in battles alone and if something
// listens to it; its default is the plain list.
bool PartyMenu::gridNavigation() const {
  if (const auto answer = byMod<bool>("gridNavigation"_n)) return *answer;
  if (!is("battle"_n) || !Runtime::wantsHook(GRID_HOOK)) return false;
  return Runtime::call(GRID_HOOK, [](const Values&) { return Values{false}; }, {face()})[0].isTrue();
}

std::optional<int> PartyMenu::cursorTarget() const {
  const bool grid = gridNavigation();
  const int count = party().length();
  // gridIndex() needs at least one member. In the plain list left and right do nothing, and up
  // from the first member goes to the last.
  if (grid && count > 0)
    for (const Button direction : {Button::left, Button::right, Button::up, Button::down})
      if (pressed(direction)) return gridIndex(index(), count, direction);
  if (pressed(Button::up)) return wrapped(index() - 1, count);
  if (pressed(Button::down)) return wrapped(index() + 1, count);
  return std::nullopt;
}

void PartyMenu::steerList() {
  if (const std::optional<int> target = cursorTarget()) {
    set("index"_n, *target);
    // Kept with the game, so that the next party menu opens on the same member.
    game().face().set(SAVED_INDEX, *target);
  } else if (pressed(Button::b)) {
    // In an empty party there is no member at the cursor, and A does nothing.
    cancel();
  } else if (const Monster member = party().at(index()); pressed(Button::a) && !member.absent()) {
    chooseMember(member);
  }
}

void PartyMenu::cancel() {
  leave();
  call(get("onCancel"_n));
}

// The order decides what a pick means: a refused member stops everything, then a waiting giver or
// a waiting swap is served, and after that comes the caller's choice or the submenu.
void PartyMenu::chooseMember(const Monster& member) {
  if (refuses(member)) return;
  if (const Monster giver = party().at(get("vuzedarureFrom"_n).integer()); !giver.absent()) {
    set("vuzedarureFrom"_n, {});
    // The giver was cleared beforehand, so this pick ends the sharing even if no health can be
    // given. The FieldMoves here stands for the receiver.
    return FieldMoves(game(), *this, member).receiveHealthFrom(giver);
  }
  if (is("swapFrom"_n)) return reorder();
  // Outside a battle a callback is enough to pick at once. In a battle it also takes `forceSwitch`
  // or `pickOnly`; without them the submenu opens and offers SWITCH.
  const bool picks = is("onSwitch"_n) && (is("forceSwitch"_n) || is("pickOnly"_n) || !is("battle"_n));
  if (!picks) return openSubmenu(member);
  if (!is("keepOpen"_n)) leave();
  // The menu goes along because with `keepOpen` it is still on the stack, and the callback may
  // want to animate or close it.
  call(get("onSwitch"_n), {member, face()});
}

void PartyMenu::reorder() {
  const int from = get("swapFrom"_n).integer();
  set("swapFrom"_n, {});
  // Picking the same member again drops the swap without a sound.
  if (from == index()) return;
  const Owner::Answer answer = Owner::of(game()).reorder(party(), from, index());
  if (answer == Owner::Answer::busy) TextBox::show(game(), Strings::get(BUSY));
  if (answer == Owner::Answer::done) Sound::play(game().data(), "Swap");
}

// Applies if following is disabled and the member is the starter; either alone refuses nothing. It
// shows the message itself.
bool PartyMenu::refuseUnavailable(Game& game, const Monster& member) {
  if (!BramblitFollower::isFollowingDisabled(game.face().table("overworld"_n)) ||
      !BramblitFollower::isStarterBramblit(game.save(), member))
    return false;
  TextBox::show(game, romText(game.data(), "_FastAsleepFollowerText", "There isn't any\nresponse..."));
  return true;
}

// A refusal also drops a swap that was begun.
bool PartyMenu::refuses(const Monster& member) {
  if (!refuseUnavailable(game(), member)) return false;
  set("swapFrom"_n, {});
  return true;
}

void PartyMenu::refuseBadge() {
  if (byMod("refuseBadge"_n)) return;
  TextBox::show(game(), romText(game().data(), "_BadgeNeededText", "No! A new BADGE\nis required."));
}

// A battle with a callback gets SWITCH, STATS and CANCEL. Otherwise STATS and SWITCH come last,
// after the field moves if there is an overworld and no battle.
Table PartyMenu::actionsFor(const Monster& member) const {
  const PartyAction stats = PartyAction::make(Strings::source("STATS"), PartyAction::STATS);
  if (is("battle"_n) && is("onSwitch"_n))
    return Table::list({PartyAction::make(Strings::source("SWITCH"), PartyAction::BATTLE_SWITCH), stats,
                        PartyAction::make(Strings::source("CANCEL"), PartyAction::CANCEL)});
  Table rows =
      is("battle"_n) || !Overworld::entered(game()) ? Table::make() : FieldMoves::rowsOf(game().data(), member);
  rows.append(stats);
  // The label is the same as in a battle but the action isn't: this one starts a reordering, the
  // other sends the member out.
  rows.append(PartyAction::make(Strings::source("SWITCH"), PartyAction::SWITCH));
  return rows;
}

void PartyMenu::openSubmenu(const Monster& member) {
  Table entries = actionsFor(member);
  // Online the party is the server's, and what a mod's row did to it would not last.
  if (!game().online()) {
    const Table context = Table::make({{"battle"_n, get("battle"_n)}, {"overworld"_n, overworld()}});
    entries = hookedList("ui.party.submenu"_n, "the vanilla list", {game().face(), entries, member, context}, 1);
  }
  // The cursor starts at the top, since lists differ in length between members.
  with(face(), {{"submenu"_n, true}, {"subItems"_n, entries}, {"subIndex"_n, 1}});
}

void PartyMenu::steerSubmenu() {
  if (pressed(Button::up)) return set("subIndex"_n, wrapped(subIndex() - 1, subItems().length()));
  if (pressed(Button::down)) return set("subIndex"_n, wrapped(subIndex() + 1, subItems().length()));
  if (!pressedAOrB()) return;
  const Monster member = party().at(index());
  // The member can be absent if the party changed while the submenu was open.
  if (pressed(Button::b) || member.absent()) return closeSubmenu();
  if (!refuses(member)) perform(subItems().at(subIndex()), member);
}

// CANCEL leaves the whole menu, not just the submenu. Field moves come next, and what they handle
// is not touched again, so they decide themselves whether the submenu closes.
void PartyMenu::perform(const PartyAction& entry, const Monster& member) {
  const std::optional<std::string> action = entry.action();
  if (action == PartyAction::CANCEL) return cancel();
  if (FieldMoves(game(), *this, member).perform(entry)) return;
  if (action == PartyAction::BATTLE_SWITCH) {
    // The menu goes before the callback, which here gets the member alone.
    leave();
    call(get("onSwitch"_n), {member});
    return;
  }
  if (action == PartyAction::STATS) {
    Screens::push(game(), "SummaryMenu", {member});
  } else if (action == PartyAction::SWITCH) {
    set("swapFrom"_n, index());
  } else if (!action) {
    // A row without an action is a mod's and brings its own `onSelect`.
    callField(entry, "onSelect"_n, {member, game().face()}, "party row", entry.label());
  }
  closeSubmenu();
}

// Without stats there is no maximum to pace the bar by, so the callback comes at once. A start
// that isn't a finite number becomes the present HP, and one below 0 becomes 0.
void PartyMenu::animateTo(const Monster& member, const Value& fromHP, const Value& onDone) {
  if (byMod("animateTo"_n, member, fromHP, onDone)) return;
  if (member.stats().absent())
    call(onDone);
  else
    set("heal"_n, Fill::make(member, std::max(0.0, fromHP.finite(member.hp())), onDone));
}

void PartyMenu::close() {
  if (byMod("close"_n)) return;
  // Does nothing while another state lies on top, so that one isn't popped by mistake.
  if (game().stack().top().is(face())) game().stack().pop();
}

std::string PartyMenu::bottomMessage() const {
  if (const auto message = byMod<std::string>("bottomMessage"_n)) return *message;
  const Table data = game().data();
  // Tested first because a swap can be pending in a battle too, and its question matters more than
  // "Bring out which".
  if (is("swapFrom"_n)) return romText(data, "_PartyWhereToText", "Move KIRVANE\nwhere?");
  if (is("tmhm"_n)) return romText(data, "_PartyWhoLearnsText", "Use TM on which\nKIRVANE?");
  if (is("vuzedarureFrom"_n) || is("itemUse"_n))
    return romText(data, "_PartyWhoGetsItText", "Use item on which\nKIRVANE?");
  if (is("battle"_n)) return romText(data, "_PartyWhoFightsText", "Bring out which\nKIRVANE?");
  return romText(data, "_PartyPickOneText", "Choose a KIRVANE.");
}

}  // namespace kirvane
