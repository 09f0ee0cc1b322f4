/*
 * Runs the pack: it filters the bag by the open pocket, steers the list, and offers what can be
 * done with the chosen item. The pocket's rows are worked out afresh in update and in draw, so a
 * use or a toss needs no refresh. Pocket and row are written back to the remembered table as they
 * change, and turnTo reads them when a pocket opens. While moving_ holds a row, the list serves to
 * pick that item's new place, and choosing and turning pockets are off.
 */
#include "ui/gen2/pack/PackMenu.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Item.h"
#include "kirvane/gen2/ItemEffects.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/TileSheet.h"
#include "ui/gen2/party/HeldItemMenu.h"

namespace kirvane::gen2 {

namespace {

// An index into POCKETS, counted from 0, so it must change with the order there.
constexpr int MACHINE_POCKET = 3;
// Indexed by the value of Action, so both must keep the same order.
constexpr const char* ACTION_LABELS[] = {Strings::source("USE"), Strings::source("GIVE"), Strings::source("TOSS"),
                                         Strings::source("SEL"), Strings::source("QUIT")};
// The art's palettes.
constexpr int GROUND_COLORS = 1, LEFT_HEADER_COLORS = 2, RIGHT_HEADER_COLORS = 3, CURSOR_COLORS = 4, NAME_COLORS = 5,
              PICTURE_COLORS = 6;

}  // namespace

PackMenu::PackMenu(Game& game, const Table& options) : Page(game, options) {
  turnTo(remembered().get("pocket"_n).integer());
}

// Another's pack, such as that of the catching lesson, always opens at its beginning.
Table PackMenu::remembered() const {
  // The running game's own save shares a table on the game's face, which outlasts this page.
  // Another save gets one on the page's face.
  return save().is(game().save()) ? game().face().ensure("packCursor"_n) : face().ensure("cursors"_n);
}

// What a mod has put into a pocket of its own lies in the first.
std::vector<std::string> PackMenu::items() const {
  Bag bag(save(), game().data());
  std::vector<std::string> ids;
  for (const Value& id : bag.order()) {
    const auto found = std::ranges::find(POCKETS, bag.pocketOf(id.text()));
    if ((found == POCKETS.end() ? 0 : found - POCKETS.begin()) == pocket_) ids.push_back(id.text());
  }
  // Machines go by their number instead of the bag's order, which is why update lets nothing be
  // moved in this pocket.
  if (pocket_ == MACHINE_POCKET)
    std::ranges::stable_sort(ids, {},
                             [&](const std::string& id) { return Item::of(data(), id).get("tmNumber"_n).integer(); });
  return ids;
}

void PackMenu::turnTo(int pocket) {
  // Wraps both ways among the four pockets: -1 becomes 3, and 4 becomes 0.
  pocket_ = flooredMod(pocket, static_cast<int>(POCKETS.size()));
  remembered().set("pocket"_n, pocket_);
  // A new list drops the scroll position of the pocket that was left.
  list_ = ScrollList(ROWS);
  const int count = items().size();
  // The pocket may have shrunk since the row was remembered. The closing row also falls back to
  // the last item: with 5 items, a remembered 6 becomes 5.
  list_.moveTo(std::min(count, remembered().get(Value(POCKETS[pocket_])).integer(1)), count);
}

void PackMenu::update(double) {
  // Left and right together cancel out. Turning is barred during a move because moving_ is a row
  // of the open pocket.
  if (const int way = pressed(Button::right) - pressed(Button::left); way && !moving_) {
    play("Sfx_Menu");
    return turnTo(pocket_ + way);
  }
  const std::vector<std::string> held = items();
  const ScrollList::Press press = list_.steer(game().input(), held.size());
  // Rows count from 1, and the one after the last item closes the pack. There the face gets an
  // empty `item`, and held must not be indexed.
  const bool onItem = list_.index() <= std::ssize(held);
  remembered().set(Value(POCKETS[pocket_]), list_.index());
  with(face(), {{"pocket"_n, POCKETS[pocket_]}, {"item"_n, onItem ? held[list_.index() - 1] : Value()}});
  if (moving_) {
    // A and SELECT set the item down, and B gives up, which finishMoving tells apart.
    if (pressedAOrB() || pressed(Button::select)) finishMoving(held);
  } else if (press == ScrollList::Press::cancel) {
    beep();
    tell("onClose"_n);
  } else if (press == ScrollList::Press::row) {
    beep();
    const std::string item = held[list_.index() - 1];
    if (is("pickOnly"_n))
      tell("onChoose"_n, {item});
    else
      talk([this, item](Dialogue& then) { offerActions(then, item); });
  } else if (pressed(Button::select) && onItem && pocket_ != MACHINE_POCKET && mayArrange()) {
    moving_ = list_.index();
  }
}

void PackMenu::finishMoving(const std::vector<std::string>& items) {
  // Clearing moving_ first ends the move on every way out. The row is checked again because the
  // pocket may have shrunk since SELECT was pressed.
  const int from = std::exchange(moving_, 0), count = items.size();
  if (pressed(Button::b) || from > count) return;
  // Setting down on the closing row means the last place: with 5 items, row 6 becomes 5.
  if (Bag(save(), game().data()).move(items[from - 1], POCKETS[pocket_], std::min(list_.index(), count)))
    play("Sfx_Swap");
}

// In battle there is just use or quit. Elsewhere an item can be used if it has a field use,
// teaches a move or acts on a member, and one that can't be tossed can't be given either. Quit
// comes last.
std::vector<PackMenu::Action> PackMenu::actionsFor(const std::string& id) const {
  const Item item = Item::of(data(), id);
  if (is("battle"_n)) return {Action::use, Action::quit};
  std::vector<Action> actions;
  if (item.fieldMenu() != Item::NO_USE || item.teaches() || ItemEffects::partyAction(id, game().data()))
    actions.push_back(Action::use);
  if (item.canToss()) actions.insert(actions.end(), {Action::give, Action::toss});
  if (item.canSelect()) actions.push_back(Action::select);
  actions.push_back(Action::quit);
  return actions;
}

void PackMenu::offerActions(Dialogue& then, const std::string& item) {
  const std::vector<Action> actions = actionsFor(item);
  std::vector<std::string> labels;
  for (const Action action : actions) labels.push_back(Strings::get(ACTION_LABELS[static_cast<int>(action)]));
  // Two tiles for each label and two for the frame: 5 actions make 12. Taking that from the
  // dialogue box's top makes the menu end where the box begins.
  const int height = 2 * actions.size() + 2;
  const auto row = then.choose("", labels, {.tx = 13, .ty = Chrome::DIALOGUE.ty - height, .tw = 7});
  // Leaving the menu without a choice counts as quit. Rows count from 1, and actions from 0.
  const Action chosen = row ? actions[*row - 1] : Action::quit;

  if (chosen == Action::use) use(then, item);
  if (chosen == Action::toss) toss(then, item);
  if (chosen == Action::select) {
    save().set(REGISTERED_ITEM, item);
    then.sayAfter("Sfx_HealAilment", Strings::get("Registered the\n%s.", data().itemName(item)));
  }
  if (chosen != Action::give) return;
  if (save().party().length() == 0) return then.say(Strings::get("You don't have a\n#MON!"));
  // The party list stays open while this answers true, so a member that can't take the item leads
  // to another pick.
  then.browse("Gen2PartyMenu", Table::make({{"prompt"_n, "give"}}),
              [&](const Values& picked) { return !HeldItemMenu::give(then, picked[0].integer(), item); });
}

// On the map the world gets the first chance, and an item it takes care of ends here. What remains
// is told to onChoose if it is meant for a member or has no field use of its own, such as a
// machine that actionsFor let through. Other field items are refused as ill timed.
void PackMenu::use(Dialogue& then, const std::string& id) {
  const Item item = Item::of(data(), id);
  if (is("battle"_n)) {
    if (item.battleMenu() == Item::NO_USE) return then.say(notTheTimeText());
  } else {
    if (FieldActions* field = fieldActionsOf(game()); field && field->useItem(id)) return;
    if (item.fieldMenu() != Item::ON_PARTY && item.fieldMenu() != Item::NO_USE) return then.say(notTheTimeText());
  }
  tell("onChoose"_n, {id});
}

void PackMenu::toss(Dialogue& then, const std::string& item) {
  const int has = Bag(save(), game().data()).count(item);
  const auto count =
      then.howMany(Strings::get("Throw away how\nmany?"), game().online() ? std::min(has, Bag::STACK) : has);
  // Nothing leaves the bag unless a number was given and the question was then answered with yes.
  if (count && then.askWarily(Strings::get("Throw away %d\n%s?", *count, data().itemName(item))))
    discard(then, item, *count);
}

void PackMenu::discard(Dialogue& then, const std::string& item, int count) {
  Bag(save(), game().data()).remove(item, count);
  then.say(Strings::get("Threw away\n%s.", data().itemName(item)));
}

ShadePalette PackMenu::palette(int number) const {
  const Table art = game().data().table("gen2MenuGfx"_n).table("pack"_n);
  // Data without palettes of her own falls back to the common ones.
  const bool hers = save().isFemale() && art.get("palettesFemale"_n).truthy();
  return Chrome::palette(art.table(hers ? "palettesFemale"_n : "palettes"_n).get(number));
}

void PackMenu::drawPocket() const {
  const Table art = game().data().table("gen2MenuGfx"_n).table("pack"_n);
  const TileSheet tiles(art.get("menu"_n));
  const int header = art.get("headerFirstTile"_n).integer();
  // The palette is held by a local object, so the drawing must happen inside this call, while that
  // object lives.
  const auto colored = [&](int number, const auto& draw) {
    const Chrome::Colors colors(palette(number));
    draw();
  };
  colored(GROUND_COLORS, [&] { tiles.fill(art.get("backgroundTile"_n).integer(), {0, 1, 5, 11}); });
  colored(LEFT_HEADER_COLORS, [&] { tiles.drawRun(header, {0, 0, 10, 1}); });
  // The header is one run of 20 tiles in two palettes, and its right half starts ten tiles on.
  colored(RIGHT_HEADER_COLORS, [&] { tiles.drawRun(header + 10, {10, 0, 10, 1}); });
  // Names are looked up by the pocket's number from 1, but pictures by its key in POCKETS.
  colored(NAME_COLORS, [&] { tiles.drawMap(art.table("pocketName"_n).table(pocket_ + 1), {0, 7, 5, 3}); });
  colored(PICTURE_COLORS, [&] {
    TileSheet(art.get("pack"_n))
        .drawRun(art.table("pocketPicture"_n).get(Value(POCKETS[pocket_])).integer(), {0, 3, 5, 3});
  });
}

void PackMenu::draw() {
  const Bag bag(save(), game().data());
  const std::vector<std::string> held = items();
  std::vector<ListRow> rows;
  for (const std::string& item : held) {
    rows.push_back(ItemList::counted(data(), item, bag.count(item)));
    // The mark takes the place of a count, so a registered item that shows a count keeps it.
    if (save().get(REGISTERED_ITEM).is(item) && rows.back().detail.empty()) rows.back().detail = Strings::get("SEL");
  }

  Chrome::clear();
  drawPocket();
  constexpr double ROW_STEP = 2.5;                        // a count that stands below its item keeps off the next one
  const double left = pocket_ == MACHINE_POCKET ? 7 : 5;  // only machines have numbers before their names
  list_.draw(rows, {left, 2, TileBox::COLUMNS - left, isOnTop(), ROW_STEP, true, moving_, palette(CURSOR_COLORS)});
  // The question takes the dialogue box, so the description is left out during a move.
  if (moving_) return Chrome::dialogue(Strings::get("Where should this\nbe moved to?"));
  ItemList::describe(data(), list_.index() <= std::ssize(held) ? held[list_.index() - 1] : "");
}

}  // namespace kirvane::gen2
