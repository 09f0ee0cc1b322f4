#include "ui/gen2/pc/BoxMenu.h"

#include "audio/Sound.h"
#include "base/Numbers.h"
#include "core/Strings.h"
#include "inventory/gen2/Holding.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

BoxMenu::BoxMenu(Game& game, const Table& options, const BoxServer* server)
    : Page(game, options),
      server_(server),
      mode_(server || get("mode"_n).is("move") ? BoxAction::move
            : get("mode"_n).is("deposit")      ? BoxAction::deposit
                                               : BoxAction::withdraw),
      box_(server || mode_ == BoxAction::deposit ? PARTY : std::clamp(Boxes::current(save()), 1, Boxes::NUM_BOXES)) {}

ListOf<Monster> BoxMenu::monstersOf(int box) const {
  if (box != PARTY) return Boxes::box(save(), box);
  return server_ ? server_->party(face()) : save().party();
}

void BoxMenu::update(double) {
  if (const int way = pressed(Button::right) - pressed(Button::left); way && mode_ == BoxAction::move) {
    box_ = flooredMod(box_ + way, (server_ ? server_->boxes() : Boxes::NUM_BOXES) + 1);
    return list_.moveTo(1, 0);
  }
  const ScrollList::Press press = list_.steer(game().input(), monstersOf(box_).length());
  if (press == ScrollList::Press::none) return;
  beep();
  if (lifted_) {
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

void BoxMenu::offerActions(Dialogue& then, Spot spot) {
  static constexpr const char* LABELS[] = {Strings::source("DEPOSIT"), Strings::source("WITHDRAW"),
                                           Strings::source("SWAP"),    Strings::source("RELEASE"),
                                           Strings::source("MOVE"),    Strings::source("STATS")};
  const Monster monster = monstersOf(spot.box).at(spot.slot);
  const std::vector<BoxAction> actions = server_ ? server_->actionsFor(monster, spot.box == PARTY)
                                                 : std::vector{mode_, BoxAction::stats, BoxAction::release};
  if (actions.empty()) return then.sayAfter("Sfx_Denied", Strings::get("This one can't be\nmoved from here."));
  std::vector<std::string> labels;
  for (const BoxAction action : actions) labels.push_back(Strings::get(LABELS[static_cast<int>(action)]));
  labels.push_back(Strings::get("CANCEL"));
  const int height = 2 * static_cast<int>(labels.size()) + 2;
  const auto row = then.choose("", labels, {9, TileBox::ROWS - height, 11});
  if (!row || *row > std::ssize(actions)) return;
  const BoxAction chosen = actions[*row - 1];
  if (chosen == BoxAction::stats) {
    const Table shown = spot.box == PARTY ? save().party() : monstersOf(spot.box);
    const Values seen = then.visit("Gen2SummaryMenu", Table::make({{"party"_n, shown}, {"index"_n, spot.slot}}));
    list_.moveTo(seen[0].integer(spot.slot), monstersOf(spot.box).length());
  } else if (chosen == BoxAction::move) {
    lifted_ = spot;
  } else if (server_) {
    server_->perform(then, face(), chosen, monster);
  } else if (chosen == BoxAction::release) {
    release(then, spot);
  } else {
    carry(then, spot, chosen == BoxAction::withdraw ? PARTY : Boxes::current(save()));
  }
}

void BoxMenu::carry(Dialogue& then, Spot from, int to) {
  if (from.box == PARTY && to == PARTY) return then.say(Strings::get("It's already there."));
  const Result<Monster> moved = from.box == PARTY ? Boxes::deposit(save(), from.slot, to)
                                : to == PARTY     ? Boxes::withdraw(save(), from.box, from.slot)
                                                  : Boxes::move(save(), from.box, from.slot, to);
  if (!moved) return then.sayAfter("Sfx_Denied", moved.message());
  if (!moved->isEgg()) Sound::playCry(game().data(), moved->species());
  if (box_ == to) list_.moveTo(monstersOf(to).length(), monstersOf(to).length());
  then.say(to == PARTY ? Strings::get("Got %s!", Marks::name(*moved))
                       : Strings::get("Stored %s\nin %s.", Marks::name(*moved), Boxes::name(save(), to)));
}

void BoxMenu::release(Dialogue& then, Spot spot) {
  const Monster monster = monstersOf(spot.box).at(spot.slot);
  const auto refuse = [&](const char* text) { then.sayAfter("Sfx_Denied", Strings::get(text)); };
  if (monster.isEgg()) return refuse(Strings::source("No releasing EGGS!"));
  if (spot.box == PARTY && save().party().healthyCount(spot.slot) == 0)
    return refuse(Strings::source("It's your last\nKIRVANE!"));
  if (Mail::monHoldsMail(monster)) return refuse(Strings::source("Remove MAIL."));

  const std::string name = Marks::name(monster);
  if (!then.askWarily(Strings::get("Release %s?\nIt won't be back.", name))) return;
  const Result<std::string> kept = Holding::keep(save(), game().data(), monster);
  if (!kept) return then.sayAfter("Sfx_Denied", kept.message());
  if (!(spot.box == PARTY ? Boxes::releaseFromParty(save(), spot.slot) : Boxes::release(save(), spot.box, spot.slot)))
    return;
  Sound::playCry(game().data(), monster.species());
  then.say(*kept);
  then.say(Strings::get("%s was\nreleased.\fBye, %s!", name, name));
}

void BoxMenu::draw() {
  const ListOf<Monster> monsters = monstersOf(box_);
  view_.draw(game().data(),
             {.title = box_ == PARTY ? Strings::get("PARTY") : Boxes::name(save(), box_),
              .monsters = monsters,
              .capacity = box_ == PARTY ? Party::MAX : Boxes::MONS_PER_BOX,
              .inView = lifted_ ? monstersOf(lifted_->box).at(lifted_->slot) : monsters.at(list_.index()),
              .prompt = lifted_ ? Strings::get("Which BOX?") : Strings::get("Choose a <KR><VN>."),
              .leafs = mode_ == BoxAction::move,
              .focused = !lifted_ && isOnTop()},
             list_);
}

}  // namespace kirvane::gen2
