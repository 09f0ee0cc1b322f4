/*
 * Offers a monster's moves as rows of the party menu and carries out the one that is picked.
 * perform() sorts by the row's action: with an online session the request goes to the server,
 * otherwise the move is checked here and handed to the overworld's field actions. Sharing health
 * takes two picks: perform() notes the giver in the menu, and the menu calls receiveHealthFrom()
 * on a second object, made for the receiver. The menus are closed either directly or by a callback
 * that the overworld gets.
 */
#include "ui/field/party/FieldMoves.h"

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/NameBuffer.h"
#include "core/OnlineSession.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "display/transitions/Transition.h"
#include "kirvane/ItemEffects.h"
#include "kirvane/Save.h"
#include "kirvane/rules/MoveDef.h"
#include "map/FieldActions.h"
#include "map/Overworld.h"
#include "ui/Screens.h"
#include "ui/field/StartMenu.h"
#include "ui/field/party/SharedHealth.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// TELEPORT and DIG share one action, so that name alone doesn't tell which was picked; rowsOf()
// adds the move to such rows.
constexpr std::pair<const char*, const char*> FIELD_MOVE_ACTIONS[] = {
    {"FLY", "fly"},           {"FLASH", "flash"},           {"CUT", "cut"},         {"SURF", "surf"},
    {"STRENGTH", "strength"}, {"VUZEDARURE", "vuzedarure"}, {"TELEPORT", "escape"}, {"DIG", "escape"}};

constexpr const char* NO_BADGE = "_BadgeNeededText";

bool isFieldMove(const std::string& action) {
  return std::ranges::any_of(FIELD_MOVE_ACTIONS, [&](const auto& row) { return action == row.second; });
}

// Takes and returns Values so that it can be called directly and also be bound as a callback; the
// first value is the party menu's table in both cases.
Values leaveMenus(const Values& given) {
  const Table menu(given[0]);
  ask(menu, "close"_n);
  if (Game* game = objectOf<Game>(menu.get("game"_n))) StartMenu::closeIn(*game);
  return {};
}

}  // namespace

Table FieldMoves::rowsOf(const Table& data, const Monster& member) {
  Table rows = Table::make();
  for (const MoveSlot& slot : member.moves()) {
    for (const auto& [move, action] : FIELD_MOVE_ACTIONS) {
      if (slot.id() != move) continue;
      // A row for DIG carries the action "escape" and the move "DIG"; one for CUT has just the
      // action "cut", as nothing more is needed to carry it out.
      const bool escapes = std::string_view(action) == "escape";
      rows.append(with(PartyAction::make(move, action), {{"label"_n, Strings::get(MoveDef::nameIn(data, move))},
                                                         {"move"_n, escapes ? Value(move) : Value()}}));
    }
  }
  return rows;
}

// `overworld_` is null when no overworld has been entered. hasBadgeFor(), flash(), surf(), cut()
// and strength() use it unchecked, so their callers have to check first.
FieldMoves::FieldMoves(Game& game, PartyMenu& menu, Monster member)
    : game_(game), menu_(menu), member_(std::move(member)), overworld_(Overworld::entered(game)) {}

// True means that the row was a field move's, even if the move was refused or had no overworld to
// act on; PartyMenu::perform() then does nothing more with it. A row without an action matches no
// branch and gives false.
bool FieldMoves::perform(const PartyAction& row) {
  const std::string action = row.action().value_or("");
  if (action == "vuzedarure") {
    // This comes before the online branch because there is no receiver yet to send. The menu
    // remembers the giver's position, and its next pick ends in receiveHealthFrom().
    menu_.face().set("vuzedarureFrom"_n, menu_.index());
    menu_.closeSubmenu();
  } else if (OnlineRequests* server = isFieldMove(action) ? OnlineRequests::of(game_) : nullptr) {
    request(*server, action, row.get("move"_n).text());
  } else if (action == "fly") {
    fly();
  } else if (action == "escape") {
    escape(row.get("move"_n).is("TELEPORT"));
  } else if (action == "flash") {
    if (overworld_) flash();
  } else if (action == "surf") {
    if (overworld_) surf();
  } else if (action == "cut") {
    if (overworld_) cut();
  } else if (action == "strength") {
    if (overworld_) strength();
  } else {
    return false;
  }
  return true;
}

// What stands in the way the server knows as well, and its answer tells.
void FieldMoves::request(OnlineRequests& server, const std::string& action, const std::string& move) {
  if (action == "fly") {
    // The answer comes after this object is gone, since the menu makes it for one call. So the
    // member is captured by value, and the session and the member's position are looked up when
    // the map has been chosen.
    askWhereToFly([member = member_](Game& game, const std::string& mapId) {
      OnlineRequests* session = OnlineRequests::of(game);
      if (session && !session->sendFieldMove("fly", positionIn(Save(game.save()).party(), member), mapId))
        TextBox::show(game, Strings::get("The FLY route is busy.\fPlease try again."));
    });
  } else if (action != "escape") {
    // These actions are sent without waiting for a result, so the menus close at once.
    leaveMenus({menu_.face()});
    // Sent under the move's own name, "teleport" or "dig", since "escape" would not tell them
    // apart. The menus close if the request went out; otherwise they stay beneath the message.
    server.sendFieldAction(action);
  } else if (server.sendFieldMove(lowerCase(move), menu_.index())) {
    leaveMenus({menu_.face()});
  } else {
    TextBox::show(game_, Strings::get("The field move is busy.\fPlease try again."));
  }
}

// Shows the refusal itself, so that a caller has nothing to do on false but return.
bool FieldMoves::hasBadgeFor(const char* move) const {
  if (overworld_->field().partyKnows(move)) return true;
  menu_.refuseBadge();
  return false;
}

// The member's name takes the place of `{RAM:wNameBuffer}` in the text. The menus stay open unless
// `onDone` closes them.
void FieldMoves::refuse(const char* label, std::string_view wording, const Value& onDone) const {
  TextBox::show(game_, withNameBuffer(romText(game_.data(), label, wording), member_.displayName(game_.data())),
                onDone);
}

// For moves that the overworld carries out: the menus stay until it calls this. Binding the menu's
// table makes it the first value that leaveMenus() reads.
Function FieldMoves::backToMap() const {
  return boundTo(menu_.face(), leaveMenus);
}

// Without an overworld both checks are skipped and the map still opens; choosing a place then
// closes the START menu and flies nowhere.
void FieldMoves::fly() {
  if (overworld_ && !hasBadgeFor("FLY")) return;
  if (overworld_ && !overworld_->map().isOutside(game_.data()))
    return refuse("_NoSkyText", "{RAM:wNameBuffer} can't\nFLY here.");
  askWhereToFly([](Game& game, const std::string& mapId) {
    if (Overworld* overworld = Overworld::entered(game)) overworld->field().flyTo(mapId);
  });
}

void FieldMoves::askWhereToFly(const std::function<void(Game&, const std::string& mapId)>& fly) const {
  // Bound to the game and not to the party menu, which is closed by the time a place is chosen.
  // `fly` is copied into the callback, as the reference doesn't outlast this call.
  const Function onFly = boundTo(game_.face(), [fly](const Values& given) {
    if (Game* game = objectOf<Game>(given[0])) {
      StartMenu::closeIn(*game);
      fly(*game, given[1].text());
    }
    return Values{};
  });
  // Has to come before the push: PartyMenu::close() pops the menu only while it is on top. The
  // START menu stays until a place is chosen.
  menu_.close();
  Screens::push(game_, "TownMap", {Table::make({{"fly"_n, true}, {"onFly"_n, onFly}})});
}

void FieldMoves::flash() {
  if (hasBadgeFor("FLASH")) overworld_->field().useFlashFieldMove(backToMap());
}

void FieldMoves::strength() {
  if (hasBadgeFor("STRENGTH")) overworld_->field().useStrengthFieldMove(member_, backToMap());
}

void FieldMoves::surf() {
  using enum FieldActions::SurfVerdict;
  constexpr const char* WORDING = Strings::source("No SURFing here!");
  FieldActions& field = overworld_->field();
  // The verdict comes first and nothing is closed yet. Going onto the water and getting off it
  // both close the menus through the callback; the refusals leave them open, except for `noPlace`.
  switch (field.useSurfFieldMove()) {
    case ok:
      return field.trySurf(overworld_->player().facingCell(), backToMap());
    case dismount:
      return field.stopSurfing(backToMap());
    case noBadge:
      return refuse(NO_BADGE, WORDING);
    case forcedBike:
      return refuse("_StayInSaddleText", WORDING);
    case current:
      return refuse("_TooSwiftText", WORDING);
    case noWater:
      return refuse("_NoWaterText", WORDING);
    case noPlace:
      return refuse("_NoShoreText", WORDING, boundTo(menu_.face(), [](const Values& given) {
                      // Runs after the text. The menus go first, so that the flash is pushed over
                      // what lies beneath them.
                      leaveMenus(given);
                      if (Game* game = objectOf<Game>(Table(given[0]).get("game"_n)))
                        game->stack().push(Transition::whiteFlash(*game, std::nullopt, {}));
                      return Values{};
                    }));
  }
}

void FieldMoves::cut() {
  using enum FieldActions::CutVerdict;
  if (const auto verdict = overworld_->field().useCutFieldMove(); verdict != ok)
    return refuse(verdict == noBadge ? NO_BADGE : "_NothingToCutText", "Nothing to CUT!");
  // tryCut() gets no callback, so the menus must be closed before it starts.
  leaveMenus({menu_.face()});
  overworld_->field().tryCut(overworld_->player().facingCell());
}

// TELEPORT needs a map that is outside, DIG one that can be escaped from; past its own check each
// goes the same way out. Without an overworld the menus just close.
void FieldMoves::escape(bool teleports) {
  const Table data = game_.data();
  if (overworld_ && teleports && !overworld_->map().isOutside(data))
    return refuse("_NoTeleportText", "{RAM:wNameBuffer} can't\nuse TELEPORT now.");
  if (overworld_ && !teleports && !overworld_->map().canBeEscaped(data)) {
    TextBox::show(game_, ItemEffects::notTime(data, game_.save()));
    return;
  }
  leaveMenus({menu_.face()});
  if (overworld_) overworld_->field().beginTeleportOut();
}

// Here `member_` is the receiver and `user` the giver. Online the same condition is tested before
// anything is sent, so a pair that can't share gets its message without a request. Offline the
// overworld carries it out if there is one, otherwise the health is moved directly.
void FieldMoves::receiveHealthFrom(const Monster& user) {
  if (OnlineRequests* server = OnlineRequests::of(game_)) {
    if (!canShareHealth(user, member_))
      TextBox::show(game_, Strings::get(NO_HEALTH_TO_SHARE));
    else if (!server->sendVuzedarure(positionIn(menu_.party(), user), menu_.index()))
      TextBox::show(game_, Strings::get(PartyMenu::BUSY));
    return;
  }
  overworld_ ? overworld_->field().useVuzedarureFieldMove(user, member_) : shareHealth(game_, user, member_);
}

}  // namespace kirvane
