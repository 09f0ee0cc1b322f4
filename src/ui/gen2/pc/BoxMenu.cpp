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

BoxMenu::BoxMenu(Game& game, const Table& options)
    : Page(game, options),
      mode_(get("mode"_n).is("deposit") ? Mode::deposit
            : get("mode"_n).is("move")  ? Mode::move
                                        : Mode::withdraw),
      box_(mode_ == Mode::deposit ? PARTY : std::clamp(Boxes::current(save()), 1, Boxes::NUM_BOXES)) {}

ListOf<Monster> BoxMenu::monstersOf(int box) const {
  return box == PARTY ? save().party() : Boxes::box(save(), box);
}

void BoxMenu::update(double) {
  if (const int way = pressed(Button::right) - pressed(Button::left); way && mode_ == Mode::move) {
    box_ = flooredMod(box_ + way, Boxes::NUM_BOXES + 1);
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
  enum { CARRY = 1, STATS, RELEASE };
  static constexpr const char* VERBS[] = {Strings::source("WITHDRAW"), Strings::source("DEPOSIT"),
                                          Strings::source("MOVE")};
  const auto row = then.choose("",
                               {Strings::get(VERBS[static_cast<int>(mode_)]), Strings::get("STATS"),
                                Strings::get("RELEASE"), Strings::get("CANCEL")},
                               {9, 8, 11});
  if (row == CARRY && mode_ == Mode::move)
    lifted_ = spot;
  else if (row == CARRY)
    carry(then, spot, spot.box == PARTY ? Boxes::current(save()) : PARTY);
  if (row == RELEASE) release(then, spot);
  if (row != STATS) return;
  const Table options = Table::make({{"party"_n, monstersOf(spot.box)}, {"index"_n, spot.slot}});
  list_.moveTo(then.visit("Gen2SummaryMenu", options)[0].integer(spot.slot), monstersOf(spot.box).length());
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
              .leafs = mode_ == Mode::move,
              .focused = !lifted_ && isOnTop()},
             list_);
}

}  // namespace kirvane::gen2
