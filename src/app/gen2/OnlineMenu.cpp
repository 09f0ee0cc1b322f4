/*
 * Answers the rows of START in an online game, where the server's profile takes the place of the
 * local save. A row opens a screen filled from a view of that profile, and what the player picks
 * there comes back through callbacks to be checked against the session's present state before a
 * request is sent. A menu can stand open while the server changes things, so field actions are
 * looked up again by id and party orders compared by revision. A choice that no longer holds ends
 * in a text box and a false answer, not in a change made locally.
 */
#include "app/gen2/OnlineMenu.h"

#include <set>

#include "app/gen2/Game2.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "core/gen2/FlyPoints.h"
#include "online/gen2/client/FieldTexts.h"
#include "online/gen2/screens/ItemFlows.h"
#include "systems/gen2/wild/Nests.h"
#include "ui/Screens.h"
#include "ui/gen2/system/StartMenu.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"
#include "world/gen2/World.h"
#include "world/gen2/field/FieldMoves.h"

namespace kirvane::gen2 {

namespace {

// As a server refers to it: it has two neighbours the other way round.
std::string placeRef(const FlyPoint& point) {
  // flyRows looks up the targets of intents by this exact text, so both sides have to spell it
  // alike. Apart from the two named here, a point goes by its own flag: flag 5 gives "flypoint:5".
  const std::string_view spawn = point.spawn;
  const int number = spawn == "SPAWN_TESSOCH" ? 59 : spawn == "SPAWN_OSTMERE" ? 60 : point.flag;
  return "flypoint:" + std::to_string(number);
}

// The same form as the targets of healing intents, which heal compares as text: id 7 gives
// "kirvane:7".
std::string monsterRef(wire::MonsterId id) {
  return "kirvane:" + std::to_string(id);
}

}  // namespace

OnlineMenu::OnlineMenu(Game2& game, const std::shared_ptr<wire::Requests2>& session)
    : game_(game), session_(session), profiles_(game) {}

// The false answer lets a callback show the reason and turn the choice down in one return.
bool OnlineMenu::refuse(const std::string& text) const {
  TextBox::show(game_, scrolledByHand(text));
  return false;
}

// Each call makes a new view, so two calls may differ in revision. A session not yet admitted, one
// without a profile and a profile that can't be read all give nothing, and only the last is
// logged.
std::optional<wire::ProfileView> OnlineMenu::profile() const try {
  const wire::Profile* profile = session_->isAdmitted() ? session_->profile() : nullptr;
  return profile ? std::optional(profiles_.of(*profile)) : std::nullopt;
} catch (const Error& failure) {
  Logger::warn("the online profile can't be shown: %s", failure.what());
  return std::nullopt;
}

Table OnlineMenu::startOptions() const {
  const auto view = profile();
  return Table::make({{"onlineProfileReady"_n, view.has_value()}, {"save"_n, view ? view->save() : game_.save()}});
}

// True means that the row has been dealt with, even if nothing opened. False hands it back to
// Game2::openStartMenuItem.
bool OnlineMenu::open(const std::string& row) {
  // Saving is swallowed here. Otherwise the row would fall through to the local save menu.
  if (openProfileRow(row) || row == "save") return true;
  const Table known = StartMenu::rowOf(row);
  if (!known.get("online"_n).truthy()) return false;
  // Before admission an online row is taken without effect, as its screen would have no session to
  // work with.
  if (!session_->isAdmitted()) return true;
  if (row == "teleport")
    askForTeleport();
  else
    Screens::push(game_, known.get("screen"_n).text());
  return true;
}

bool OnlineMenu::openProfileRow(const std::string& row) {
  static const std::set<std::string> ROWS{"voskdex", "kirvane", "pack", "dozirive", "status"};
  if (!ROWS.contains(row)) return false;
  const auto view = profile();
  if (!view) {
    // The answer of refuse is dropped on purpose. The row did belong here, and false would open
    // the local screen in its place.
    refuse(Strings::get("ONLINE PROFILE IS\nNOT AVAILABLE."));
    return true;
  }
  const Table options = Table::make({{"save"_n, view->save()}, {"onClose"_n, game_.popping(1)}});
  if (row == "voskdex")
    Screens::push(game_, "Gen2VoskdexMenu", {options});
  else if (row == "kirvane")
    openParty(*view);
  else if (row == "pack")
    openPack(*view);
  else if (row == "dozirive")  // nobody can be called
    Screens::push(game_, "Gen2Dozirive",
                  {with(options, {{"currentLandmark"_n, orAbsent(Context(game_).currentLandmark())},
                                  {"onCall"_n, Function([](const Values&) { return Values{false}; })}})});
  else
    Screens::push(game_, "Gen2TrainerCard", {with(options, {{"limitedPlayTime"_n, true}})});
  return true;
}

void OnlineMenu::openPack(const wire::ProfileView& view) {
  // The pack's callbacks hold the menu weakly, so an open screen does not keep it alive. Once it
  // is gone, there is no field state and asking answers false.
  const wire::ItemFlows::OnMap map{.state = [menu = weak_from_this()]() -> const wire::FieldState* {
                                     const auto live = menu.lock();
                                     return live ? live->session_->fieldHere() : nullptr;
                                   },
                                   .ask =
                                       [menu = weak_from_this()](const wire::FieldIntent& intent) {
                                         const auto live = menu.lock();
                                         // No monster goes along, so act accepts only intents that
                                         // name none.
                                         return live && live->act(intent.intentId, {});
                                       }};
  const wire::ItemFlows flows(game_, session_, view, map);
  Screens::push(game_, "Gen2PackMenu", {with(flows.packOptions(), {{"onClose"_n, game_.popping(1)}})});
}

void OnlineMenu::openParty(const wire::ProfileView& view) {
  // The ids follow the order of the view's identities, the same order that reorder starts from.
  Table ids = Table::make();
  for (const auto& member : view.identities()) ids.append(member.kirvaneId());
  const wire::ItemFlows flows(game_, session_, view, {});
  // The screen is read only, so changes go out through the callbacks below. Those for reordering,
  // flying and healing carry the view that is shown, which ties a slot number to the party that
  // the player saw.
  Screens::push(game_, "Gen2PartyMenu",
                {Table::make({{"save"_n, view.save()},
                              {"party"_n, view.save().party()},
                              {"prompt"_n, "choose"},
                              {"submenu"_n, true},
                              {"readOnly"_n, true},
                              {"onCancel"_n, game_.popping(1)},
                              {authority::KIRVANE_IDS, ids},
                              {authority::FIELD_INTENTS, fieldIntents()},
                              flows.heldItems(),
                              authority::REORDER.answeredBy(asking(&OnlineMenu::reorder, view)),
                              authority::FIELD_ACTION.answeredBy(asking(&OnlineMenu::act)),
                              authority::FIELD_FLY.answeredBy(asking(&OnlineMenu::pickWhereToFly, view)),
                              authority::FIELD_HEAL.answeredBy(asking(&OnlineMenu::pickWhomToHeal, view))})});
}

authority::Intents OnlineMenu::fieldIntents() const {
  const wire::FieldState* state = session_->fieldHere();
  if (!state) return {};
  authority::Intents rows(Table::make());
  // Disabled intents are listed too, with the text of their refusal, so the screen can say why. A
  // missing monster or target becomes false, since a row has a place for each.
  for (const wire::FieldIntent& intent : state->intents)
    rows.append(authority::Intent::make(
        intent.intentId, FieldMoves::of(intent.action).word, intent.kirvaneId ? Value(*intent.kirvaneId) : Value(false),
        intent.targetRef ? Value(*intent.targetRef) : Value(false),
        intent.enabled() ? std::nullopt : std::optional(wire::refusalText(intent.reason))));
  return rows;
}

// What comes of it is told over the map, so nothing stays open.
bool OnlineMenu::act(const std::string& intentId, const Value& kirvane) {
  // Anything but a number means that no monster was named.
  const auto whose =
      kirvane.kind() == Kind::number ? std::optional(static_cast<wire::MonsterId>(kirvane.number())) : std::nullopt;
  const wire::FieldState* state = session_->fieldHere();
  const wire::FieldIntent* intent = state ? state->intent(intentId) : nullptr;
  // The intent is looked up again, because the server may have withdrawn it since the menu opened.
  // Two empty owners match, while an empty one and a number do not. Sending stands last, so
  // nothing goes out unless all the other checks hold.
  if (!intent || !intent->enabled() || intent->kirvaneId != whose || !session_->sendFieldIntent(intentId))
    return refuse(Strings::get("FIELD OPTIONS CHANGED.\nPLEASE REOPEN THE MENU."));
  game_.stack().clear();
  return true;
}

bool OnlineMenu::reorder(const wire::ProfileView& shown, int slot, int other) {
  const auto view = profile();
  wire::PartyReorder wanted;
  // If the profile has changed since it was shown, the order stays empty. The range check below
  // then fails for any slot, so both cases share one message.
  if (view && view->revision() == shown.revision())
    for (const auto& member : view->identities()) wanted.partyOrder.push_back(member.kirvaneId());
  const int count = wanted.partyOrder.size();
  if (std::min(slot, other) < 1 || std::max(slot, other) > count)
    return refuse(Strings::get("PARTY ORDER CHANGED.\nPLEASE REOPEN THE MENU."));
  // Slots count from 1 and the list from 0. Swapping slots 1 and 3 of ids 5, 6, 7 sends 7, 6, 5.
  std::swap(wanted.partyOrder[slot - 1], wanted.partyOrder[other - 1]);
  // The revision goes along with the order, so it is tied to the party that it was made from. The
  // local save is not touched.
  if (!session_->change(wanted, shown.revision())) return refuse(Strings::get("PARTY CANNOT BE\nREORDERED RIGHT NOW."));
  game_.stack().pop();
  return true;
}

// Those of the region that the player is in. The second has none before its plateau is known.
Table OnlineMenu::flyRows(const authority::Intents& intents) const {
  std::map<std::string, std::string> open;  // the ids of intents, by where they lead
  // If two enabled intents lead to the same place, the later one stays.
  for (const authority::Intent& intent : intents)
    if (intent.enabled()) open[intent.target()] = intent.id();
  const World* world = game_.standingWorld();
  // Standing in this region is not enough, its plateau must be open as well. Otherwise the points
  // before AMBREL_FLYPOINT are the ones listed.
  const bool isInAmbrel = world && Nests::regionOf(world->landmark()) == Nests::Region::ambrel &&
                          open.contains("flypoint:" + std::to_string(PLATEAU_FLYPOINT_FLAG));
  Table rows = Table::make();
  int place = 0;
  for (const FlyPoint& point : FLYPOINTS) {
    const auto intent = open.find(placeRef(point));
    // The place goes up for closed points too, since it tells the region by position in FLYPOINTS.
    // The row's spawn is the server's reference and not the point's own name, and pickWhereToFly
    // finds the choice by it.
    if ((++place >= AMBREL_FLYPOINT) == isInAmbrel && intent != open.end())
      rows.append(
          Table::make({{"landmark"_n, point.landmark}, {"spawn"_n, intent->first}, {"intentId"_n, intent->second}}));
  }
  return rows;
}

bool OnlineMenu::pickWhereToFly(const wire::ProfileView& shown, const authority::Intents& intents, const Value& kirvane,
                                const Monster& flyer) {
  const Table rows = flyRows(intents);
  if (rows.length() == 0) return refuse(Strings::get("NO FLY DESTINATION\nIS AVAILABLE HERE."));
  // The rows are captured as they were shown, so the pick is matched to what the player saw.
  // Whether its intent still holds is then for act to decide.
  const auto fly = [rows, kirvane](OnlineMenu& menu, const Value& picked) {
    for (const Table& row : recordsOf(rows))
      if (row.get("spawn"_n).is(picked)) return menu.act(row.get("intentId"_n).text(), kirvane);
    return menu.refuse(Strings::get("FLY DESTINATION CHANGED.\nPLEASE TRY AGAIN."));
  };
  Screens::push(game_, "Gen2Dozirive",
                {Table::make({{"save"_n, shown.save()},
                              {"currentLandmark"_n, orAbsent(Context(game_).currentLandmark())},
                              {"fly"_n, rows},
                              {"flyMon"_n, flyer},
                              {"onClose"_n, game_.popping(1)},
                              {"onFly"_n, authority::answering<Value>(asking(fly))}})});
  return true;
}

bool OnlineMenu::pickWhomToHeal(const wire::ProfileView& shown, const authority::Intents& intents,
                                const Value& kirvane) {
  // The slot is read against the captured view, so a party reordered meanwhile cannot turn the
  // choice into another monster.
  const auto choose = [shown, intents, kirvane](OnlineMenu& menu, int slot, const Monster&) {
    const auto member = shown.identities().at(slot);
    return menu.heal(intents, kirvane, member.absent() ? "" : monsterRef(member.kirvaneId()));
  };
  Screens::push(game_, "Gen2PartyMenu",
                {Table::make({{"save"_n, shown.save()},
                              {"party"_n, shown.save().party()},
                              {"prompt"_n, "useItem"},
                              {"readOnly"_n, true},
                              {"selectionOnly"_n, true},
                              {"onCancel"_n, game_.popping(1)},
                              authority::CHOOSE.answeredBy(asking(choose))})});
  return true;
}

bool OnlineMenu::heal(const authority::Intents& intents, const Value& kirvane, const std::string& target) {
  for (const authority::Intent& intent : intents) {
    // The first intent for the target decides, and later ones for it are not looked at. If it is
    // disabled, its own refusal is shown, with a general text to fall back on.
    if (intent.target() != target) continue;
    if (intent.enabled()) return act(intent.id(), kirvane);
    return refuse(intent.refusal(Strings::get("THAT MOVE HAS NO EFFECT.")));
  }
  // Reached when no intent names the target at all.
  return refuse(Strings::get("THAT KIRVANE CANNOT\nRECEIVE HP."));
}

void OnlineMenu::askForTeleport() {
  // The answer is false in every case, also when the request was accepted. The order of the
  // conditions matters: a "no" sends nothing, and the text appears only when a request was made
  // and turned down.
  const auto choose = [](OnlineMenu& menu, bool yes) {
    return yes && !menu.session_->requestHomeRecovery() &&
           menu.refuse(Strings::get("TELEPORT IS BUSY.\fPLEASE TRY AGAIN."));
  };
  TextBox::ask(game_, Strings::get("RETURN TO FERNWICK\nTOWN?"), authority::answering<bool>(asking(choose)),
               Table::make({{"defaultNo"_n, true}}));
}

}  // namespace kirvane::gen2
