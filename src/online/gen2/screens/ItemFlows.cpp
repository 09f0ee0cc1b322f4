/*
 * Turns choices in the pack and the party menu into requests to the server. packOptions and
 * heldItems hand out the callbacks, and those made by `asking` answer false once the session is
 * gone. A callback opens a dialogue over the menu through overMenu, lets the player pick a monster
 * or a move where one is needed, and ends in request, which sends nothing unless the session's
 * profile still has the view's revision. Items that act on the map go through map_.ask instead,
 * without a dialogue. Answers of true or false travel back up to decide whether the menu closes.
 */
#include "online/gen2/screens/ItemFlows.h"

#include "base/BoundTo.h"
#include "base/Tables.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/gen2/Item.h"
#include "online/gen2/client/FieldTexts.h"
#include "online/gen2/client/OperationRules.h"
#include "online/gen2/protocol/SharedItems.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"
#include "world/gen2/field/FieldMoves.h"

namespace kirvane::gen2::wire {

namespace {

// Their own breaks leave lines that are too long for the box.
std::string inBox(const char* text) {
  // The texts arrive as source strings and are looked up here, at the moment they are shown.
  std::string words = Strings::get(text);
  std::ranges::replace(words, '\n', ' ');
  return scrolledByHand(words);
}

// Goes through the whole item table, as a move doesn't tell which machines teach it. A machine of
// another kind that teaches the same move doesn't count.
bool isTaughtByHm(const Data& data, const std::string& move) {
  for (const auto& [id, record] : data.items().entries()) {
    const SharedItem* item = SharedItems::all().find(id.text());
    if (item && item->machineKind == "HM" && Item(record).teaches() == move) return true;
  }
  return false;
}

// A slot from 1, or 0 when the player backs out.
int pickMove(Dialogue& then, const Monster& monster, const Table& options = Table::make()) {
  const Table all = with(options, {{"mon"_n, monster}, {"readOnly"_n, true}});
  return then.visit("Gen2MoveDeleter", all)[0].integer(0);
}

int pickMoveToForget(Dialogue& then, const Monster& monster) {
  const auto canChoose = [monster, data = then.data()](const Values& slot) {
    return Values{!isTaughtByHm(data, monster.moves().idAt(slot[0].integer()))};
  };
  // The game comes back as the first argument and is looked up again rather than captured. If it
  // can't be found, no box is shown.
  const Function refuse = boundTo(then.game().face(), [](const Values& given) {
    if (Game* game = objectOf<Game>(given[0])) TextBox::show(*game, Strings::get("HM MOVES CANNOT BE\nFORGOTTEN."));
    return Values{};
  });
  return pickMove(then, monster, Table::make({{"canChoose"_n, Function(canChoose)}, {"onRefuse"_n, refuse}}));
}

}  // namespace

// In the order changed, impossible, busy. For items the last two read the same, while held items
// tell them apart.
const ItemFlows::Refusals ItemFlows::ITEM_REFUSALS{Strings::source("ONLINE ITEM STATE\nCHANGED. REOPEN PACK."),
                                                   Strings::source("ITEM CANNOT BE USED\nRIGHT NOW."),
                                                   Strings::source("ITEM CANNOT BE USED\nRIGHT NOW.")};
const ItemFlows::Refusals ItemFlows::HELD_ITEM_REFUSALS{
    Strings::source("ONLINE HELD ITEM STATE\nCHANGED. REOPEN MENU."),
    Strings::source("THAT HELD ITEM CANNOT\nBE CHANGED ONLINE."),
    Strings::source("HELD ITEM CANNOT BE\nCHANGED RIGHT NOW.")};

Table ItemFlows::packOptions() const {
  // Needs neither the session nor the view, so unlike its neighbours it isn't wrapped in `asking`
  // and still answers when the session has ended.
  const auto canToss = [](const std::string& id) {
    const SharedItem* item = SharedItems::all().find(id);
    return item && item->canDiscard();
  };
  return Table::make({{"save"_n, view_.save()},
                      {"readOnly"_n, true},
                      authority::CAN_USE.answeredBy(asking(&ItemFlows::canUse)),
                      authority::USE.answeredBy(asking(&ItemFlows::use)),
                      authority::CAN_TOSS.answeredBy(canToss),
                      authority::TOSS.answeredBy(asking(&ItemFlows::toss))});
}

std::pair<Name, Value> ItemFlows::heldItems() const {
  return authority::HELD_ITEMS.answeredBy(asking(&ItemFlows::changeHeldItem));
}

bool ItemFlows::overMenu(const std::function<bool(const ItemFlows&, Dialogue&)>& ask) const {
  const Table menu = game_.stack().top();
  // The dialogue gets its own copy of the flows, so it doesn't depend on the object whose callback
  // began it.
  Dialogue::run(game_, menu, view_.save(), [flows = *this, ask, menu](Dialogue& then) {
    const bool isAsked = ask(flows, then);
    StateStack& stack = then.game().stack();
    // Something else may lie on top by now, and a plain pop would close that instead of the menu.
    if (isAsked && stack.top().is(menu)) stack.pop();
  });
  return true;
}

// Taken from the view, so the target names the monster in the state the menus show, even if the
// session has a newer one.
OperationTarget ItemFlows::targetAt(int slot) const {
  const ProfileView::Identity identity = view_.identities().at(slot);
  return {identity.kirvaneId(), identity.runtimeRevision()};
}

bool ItemFlows::isCurrent(Dialogue& then, const Refusals& refusals) const {
  const auto session = session_.lock();
  const Profile* profile = session ? session->profile() : nullptr;
  // Without a session or a profile the answer is false and nothing is said. With the view at
  // revision 7 and the session at 8, the player is told to reopen the menu.
  if (profile && profile->revision != view_.revision()) then.say(inBox(refusals.changed));
  return profile && profile->revision == view_.revision();
}

bool ItemFlows::request(Dialogue& then, const Operation::What& what, const Refusals& refusals) const {
  // Past this line both the session and its profile are known to exist, which is why neither is
  // checked again below.
  if (!isCurrent(then, refusals)) return false;
  const auto session = session_.lock();
  if (session->change(what, view_.revision())) return true;
  // The operation was turned down. If the rules would allow it on this profile, the time was wrong
  // and the busy text is shown, otherwise the impossible one.
  then.say(inBox(possibleOperation(*session->profile(), nullptr, what) ? refusals.busy : refusals.impossible));
  return false;
}

// Null for an item that does nothing on the map, or not on this one.
const FieldIntent* ItemFlows::fieldIntent(const std::string& item) const {
  const auto* action = FieldMoves::byMeans(item);
  const FieldState* field = action ? map_.state() : nullptr;
  if (!field) return nullptr;
  // Intents that carry a kirvaneId belong to a monster and are passed over. The result points into
  // the map's state, so it mustn't be kept.
  const auto found = std::ranges::find_if(
      field->intents, [&](const FieldIntent& intent) { return !intent.kirvaneId && intent.action == action->id; });
  return found == field->intents.end() ? nullptr : &*found;
}

bool ItemFlows::canUse(const std::string& id) const {
  const SharedItem* item = SharedItems::all().find(id);
  // An intent counts even when it is disabled. The item can then still be chosen, and useOnMap
  // gives the reason.
  return fieldIntent(id) || (item && (item->fieldUse != SharedItem::Use::none || item->kirvaneItemKind()));
}

bool ItemFlows::use(const std::string& id) const {
  const SharedItem* item = SharedItems::all().find(id);
  // Comes before canUse, so that an item whose intent has vanished since the pack opened gets a
  // text from useOnMap instead of a silent false.
  if (FieldMoves::byMeans(id)) return useOnMap(id);
  if (!item || !canUse(id)) return false;
  return overMenu([item](const ItemFlows& flows, Dialogue& then) {
    // Checked before the party is shown, and again in request, since the profile may change while
    // the player chooses.
    if (!flows.isCurrent(then, ITEM_REFUSALS)) return false;
    const Table options = Table::make({{"prompt"_n, "useItem"}, {"readOnly"_n, true}, {"selectionOnly"_n, true}});
    bool isAsked = false;
    // The callback answers true while nothing has been sent, and isAsked keeps the last outcome
    // for overMenu.
    then.browse("Gen2PartyMenu", options,
                [&](const Values& picked) { return !(isAsked = flows.useOn(then, *item, picked[0].integer())); });
    return isAsked;
  });
}

bool ItemFlows::useOnMap(const std::string& item) const {
  const FieldIntent* intent = fieldIntent(item);
  if (intent && intent->enabled()) return map_.ask(*intent);
  // An intent that is present but disabled explains itself. A missing one means that the options
  // have changed since the pack was opened.
  TextBox::show(game_, intent ? scrolledByHand(refusalText(intent->reason))
                              : inBox(Strings::source("FIELD OPTIONS CHANGED.\nPLEASE REOPEN THE PACK.")));
  return false;
}

bool ItemFlows::useOn(Dialogue& then, const SharedItem& item, int slot) const {
  const Monster monster = view_.save().party().at(slot);
  if (monster.absent()) return false;
  if (item.fieldUse == SharedItem::Use::none) return change(then, item, monster, targetAt(slot));
  const int move = item.fieldUse == SharedItem::Use::onMove ? pickMove(then, monster) : 0;
  // A move of 0 stands both for backing out and for an item that needs no move, so the item's use
  // has to be looked at again.
  if (item.fieldUse == SharedItem::Use::onMove && !move) return false;
  return request(then, FieldItemUse{targetAt(slot), item.key, move}, ITEM_REFUSALS);
}

// A monster that knows four moves gives one up for another.
bool ItemFlows::change(Dialogue& then, const SharedItem& item, const Monster& monster,
                       const OperationTarget& target) const {
  const Data data = then.data();
  const auto kind = item.kirvaneItemKind();
  // A candy asks for a move to forget only if the level it brings would replace one.
  bool forgets = kind == KirvaneItemKind::rareCandy && candyWouldReplaceMove(game_.data(), monster);
  if (kind == KirvaneItemKind::machine) {
    const std::string move = Item::of(data, item.key).teaches().value_or("");
    const bool fits = !move.empty() && isListed(monster.speciesIn(game_.data()).machineMoves(), move);
    // One branch for two refusals: `fits` tells a monster that knows the move already from one
    // that can't learn it.
    if (!fits || monster.moves().has(move)) {
      then.say(inBox(fits ? Strings::source("THAT KIRVANE ALREADY\nKNOWS THE MOVE.")
                          : Strings::source("THAT KIRVANE IS NOT\nCOMPATIBLE.")));
      return false;
    }
    forgets = monster.moves().length() >= MoveList::MAX;
  }
  const int forgotten = forgets ? pickMoveToForget(then, monster) : 0;
  // With a free slot, 0 goes out as the forgotten move. If a move must go and the player backs
  // out, 0 means that nothing is sent.
  return (!forgets || forgotten) && request(then, KirvaneItemUse{target, item.key, forgotten}, ITEM_REFUSALS);
}

bool ItemFlows::changeHeldItem(int slot, const Monster&) const {
  if (view_.identities().at(slot).absent()) return false;
  return overMenu([slot](const ItemFlows& flows, Dialogue& then) {
    if (!flows.isCurrent(then, HELD_ITEM_REFUSALS)) return false;
    // Offers items that have a nativeId and of which the view's save holds at least one.
    const auto canGive = [save = flows.view_.save()](const std::string& id) {
      const SharedItem* item = SharedItems::all().find(id);
      return item && item->nativeId && save.inventory().get(Value(id)).number() > 0;
    };
    // Shared with the menu's callback, which fills it in while the menu is open. It is read after
    // the visit.
    const auto wanted = std::make_shared<std::optional<HeldItemChange>>();
    const auto choose = [wanted, target = flows.targetAt(slot)](const std::string& word, const Value& item) {
      using Action = HeldItemChange::Action;
      // A word other than "take" or "swap" counts as give.
      const Action action = word == "take" ? Action::take : word == "swap" ? Action::swap : Action::give;
      *wanted = HeldItemChange{.target = target, .action = action};
      if (item.truthy()) (*wanted)->incomingItemKey = item.text();
      return true;
    };
    then.visit("Gen2HeldItemMenu", Table::make({{"slot"_n, slot},
                                                {"readOnly"_n, true},
                                                authority::CAN_GIVE.answeredBy(canGive),
                                                authority::CHANGE.answeredBy(choose)}));
    // Backing out leaves `wanted` empty, so nothing is sent and the party menu stays.
    return *wanted && flows.request(then, **wanted, HELD_ITEM_REFUSALS);
  });
}

bool ItemFlows::toss(const std::string& item, int quantity) const {
  // There is nothing to pick here. The dialogue serves to show a refusal and to close the pack
  // after a request.
  return overMenu([item, quantity](const ItemFlows& flows, Dialogue& then) {
    return flows.request(then, ItemDiscard{item, quantity}, ITEM_REFUSALS);
  });
}

}  // namespace kirvane::gen2::wire
