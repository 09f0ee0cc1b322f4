/*
 * Lets the player pick a monster in the party or a box and withdraw, deposit, move, inspect or
 * release it. `update` steers the list and opens a dialogue for the chosen row, `offerActions`
 * asks what to do, and `perform` leads to `carry` or `release`, which change the save. A move
 * takes two steps: `perform` only notes the spot in `lifted_`, and a later press in `update` puts
 * the monster down or gives up. Subclasses replace the lists, the actions and `perform`.
 */
#include "ui/gen2/pc/BoxMenu.h"

#include "audio/Sound.h"
#include "base/Numbers.h"
#include "core/Strings.h"
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

BoxMenu::BoxMenu(Game& game, const Table& options, Action mode, int box)
    : Page(game, options), mode_(mode), box_(box) {}

// Starts out as a withdrawal that shows the party. A deposit keeps that view, while any other mode
// opens the current box, clamped in case the save's number is out of range. An unknown mode stays
// a withdrawal.
BoxMenu::BoxMenu(Game& game, const Table& options) : BoxMenu(game, options, Action::withdraw, PARTY) {
  if (get("mode"_n).is("deposit"))
    mode_ = Action::deposit;
  else
    box_ = std::clamp(Boxes::current(save()), 1, Boxes::NUM_BOXES);
  if (get("mode"_n).is("move")) mode_ = Action::move;
}

void BoxMenu::update(double) {
  if (const int way = pressed(Button::right) - pressed(Button::left); way && mode_ == Action::move) {
    // The party counts as place 0, hence one more than there are boxes. LEFT from the party gives
    // -1, which comes round to the last box. This works with a monster lifted too, which is how it
    // reaches another box.
    box_ = flooredMod(box_ + way, boxes() + 1);
    return list_.moveTo(1, 0);
  }
  const ScrollList::Press press = list_.steer(game().input(), monstersOf(box_).length());
  if (press == ScrollList::Press::none) return;
  beep();
  if (lifted_) {
    // `lifted_` is emptied before anything else, so the move is over whether it succeeds or not. A
    // puts the monster into the box in view, whatever row the cursor is on. Otherwise the view
    // goes back to where it was lifted.
    const Spot from = *std::exchange(lifted_, std::nullopt);
    if (pressed(Button::a)) return talk([this, from](Dialogue& then) { carry(then, from, box_); });
    box_ = from.box;
    list_.moveTo(from.slot, monstersOf(box_).length());
  } else if (press == ScrollList::Press::row) {
    talk([this](Dialogue& then) { offerActions(then, {box_, list_.index()}); });
  } else {
    tell("onClose"_n);
  }
}

std::vector<BoxMenu::Action> BoxMenu::actionsFor(const Monster&, int) const {
  return {mode_, Action::stats, Action::release};
}

void BoxMenu::offerActions(Dialogue& then, Spot spot) {
  // Indexed by the value of Action, so both must keep the same order. BoxAction has another order,
  // and its numbers don't fit here.
  static constexpr const char* LABELS[] = {Strings::source("WITHDRAW"), Strings::source("DEPOSIT"),
                                           Strings::source("MOVE"),     Strings::source("STATS"),
                                           Strings::source("RELEASE"),  Strings::source("SWAP")};
  const std::vector<Action> actions = actionsFor(monstersOf(spot.box).at(spot.slot), spot.box);
  if (actions.empty()) return then.sayAfter("Sfx_Denied", Strings::get("This one can't be\nmoved from here."));
  std::vector<std::string> labels;
  for (const Action action : actions) labels.push_back(Strings::get(LABELS[static_cast<int>(action)]));
  labels.push_back(Strings::get("CANCEL"));
  // Two tiles for each label and two for the border: three actions and CANCEL make 10.
  const int height = 2 * static_cast<int>(labels.size()) + 2;
  const auto row = then.choose("", labels, {9, TileBox::ROWS - height, 11});
  // Rows count from 1 and CANCEL comes behind the actions, so with three of them row 4 ends here.
  if (!row || *row > std::ssize(actions)) return;
  if (actions[*row - 1] != Action::stats) return perform(then, actions[*row - 1], spot);
  const Table shown = spot.box == PARTY ? save().party() : monstersOf(spot.box);
  const Values seen = then.visit("Gen2SummaryMenu", Table::make({{"party"_n, shown}, {"index"_n, spot.slot}}));
  // The summary may have been leafed through, and the cursor follows to the monster it closed on.
  // Without an answer it stays on this slot.
  list_.moveTo(seen[0].integer(spot.slot), monstersOf(spot.box).length());
}

void BoxMenu::perform(Dialogue& then, Action action, Spot spot) {
  if (action == Action::move)
    lifted_ = spot;
  else if (action == Action::release)
    release(then, spot);
  else
    carry(then, spot, action == Action::withdraw ? PARTY : Boxes::current(save()));
}

// Box 0 is the party, so the two ends decide which call is due. Party to party has none and is
// turned down first. If the call fails, its message is shown and the cursor stays.
void BoxMenu::carry(Dialogue& then, Spot from, int to) {
  if (from.box == PARTY && to == PARTY) return then.say(Strings::get("It's already there."));
  const Result<Monster> moved = from.box == PARTY ? Boxes::deposit(save(), from.slot, to)
                                : to == PARTY     ? Boxes::withdraw(save(), from.box, from.slot)
                                                  : Boxes::move(save(), from.box, from.slot, to);
  if (!moved) return then.sayAfter("Sfx_Denied", moved.message());
  if (!moved->isEgg()) Sound::playCry(game().data(), moved->species());
  // When the destination is in view, the cursor goes to its last monster. After a plain deposit or
  // withdrawal the source is in view, and the cursor is left alone.
  if (box_ == to) list_.moveTo(monstersOf(to).length(), monstersOf(to).length());
  then.say(to == PARTY ? Strings::get("Got %s!", Marks::name(*moved))
                       : Strings::get("Stored %s\nin %s.", Marks::name(*moved), Boxes::name(save(), to)));
}

bool BoxMenu::asksToRelease(Dialogue& then, const Monster& monster) {
  return then.askWarily(Strings::get("Release %s?\nIt won't be back.", Marks::name(monster)));
}

void BoxMenu::release(Dialogue& then, Spot spot) {
  // Fetched before the release, as the cry and the farewell still need its species and name
  // afterwards.
  const Monster monster = monstersOf(spot.box).at(spot.slot);
  const auto refuse = [&](const char* text) { then.sayAfter("Sfx_Denied", Strings::get(text)); };
  if (monster.isEgg()) return refuse(Strings::source("No releasing EGGS!"));
  // Only the party has to keep a healthy member. A box may be emptied.
  if (spot.box == PARTY && save().party().healthyCount(spot.slot) == 0)
    return refuse(Strings::source("It's your last\nKIRVANE!"));
  if (Mail::monHoldsMail(monster)) return refuse(Strings::source("Remove MAIL."));

  // The player is asked only once nothing stands against it.
  if (!asksToRelease(then, monster)) return;
  if (!(spot.box == PARTY ? Boxes::releaseFromParty(save(), spot.slot) : Boxes::release(save(), spot.box, spot.slot)))
    return;
  Sound::playCry(game().data(), monster.species());
  const std::string name = Marks::name(monster);
  then.say(Strings::get("%s was\nreleased.\fBye, %s!", name, name));
}

// While a monster is lifted, it stays in view whichever box is leafed to, read from the spot where
// it still lies, and the list loses its focus.
void BoxMenu::draw() {
  const ListOf<Monster> monsters = monstersOf(box_);
  view_.draw(game().data(),
             {.title = box_ == PARTY ? Strings::get("PARTY") : Boxes::name(save(), box_),
              .monsters = monsters,
              .capacity = box_ == PARTY ? Party::MAX : Boxes::MONS_PER_BOX,
              .inView = lifted_ ? monstersOf(lifted_->box).at(lifted_->slot) : monsters.at(list_.index()),
              .prompt = lifted_ ? Strings::get("Which BOX?") : Strings::get("Choose a <KR><VN>."),
              .leafs = mode_ == Action::move,
              .focused = !lifted_ && isOnTop()},
             list_);
}

}  // namespace kirvane::gen2
