#include "online/gen2/screens/OnlineBoxMenu.h"

#include "audio/Sound.h"
#include "base/Numbers.h"
#include "core/Strings.h"
#include "kirvane/gen2/Boxes.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2::wire {

OnlineBoxMenu::OnlineBoxMenu(Game& game, const Table& options) : Page(game, Counter::withSave(options)) {}

ListOf<Monster> OnlineBoxMenu::monsters() const {
  if (box_ != PARTY) return Boxes::box(save(), box_);
  ListOf<Monster> all(Table::make());
  for (const Monster& member : save().party()) all.append(member);
  for (const Monster& other : counter().profile().unusableInParty()) all.append(other);
  return all;
}

void OnlineBoxMenu::update(double) {
  if (const int way = pressed(Button::right) - pressed(Button::left)) {
    box_ = flooredMod(box_ + way, BOXES + 1);
    return list_.moveTo(1, 0);
  }
  const ListOf<Monster> shown = monsters();
  const ScrollList::Press press = list_.steer(game().input(), shown.length());
  if (press == ScrollList::Press::none) return;
  beep();
  if (press == ScrollList::Press::row)
    talk([this, monster = shown.at(list_.index())](Dialogue& then) { offerActions(then, monster); });
  else
    tell("onClose"_n);
}

void OnlineBoxMenu::offerActions(Dialogue& then, const Monster& monster) {
  if (!ProfileView::isUsable(monster))
    return then.sayAfter("Sfx_Denied", Strings::get("This one can't be\nmoved from here."));
  using Action = void (OnlineBoxMenu::*)(Dialogue&, const Monster&);
  struct Row {
    const char* label;
    Action act;
  };
  static constexpr Row MEMBERS[] = {{Strings::source("DEPOSIT"), &OnlineBoxMenu::deposit},
                                    {Strings::source("STATS"), &OnlineBoxMenu::showSummary}};
  static constexpr Row STORED[] = {{Strings::source("WITHDRAW"), &OnlineBoxMenu::withdraw},
                                   {Strings::source("SWAP"), &OnlineBoxMenu::swap},
                                   {Strings::source("RELEASE"), &OnlineBoxMenu::release}};
  const std::span<const Row> rows = box_ == PARTY ? std::span<const Row>(MEMBERS) : STORED;
  std::vector<std::string> labels;
  for (const Row& row : rows) labels.push_back(Strings::get(row.label));
  labels.push_back(Strings::get("CANCEL"));
  const int height = 2 * static_cast<int>(labels.size()) + 2;
  const auto chosen = then.choose("", labels, {9, TileBox::ROWS - height, 11});
  if (chosen && *chosen <= std::ssize(rows)) (this->*rows[*chosen - 1].act)(then, monster);
}

void OnlineBoxMenu::showSummary(Dialogue& then, const Monster&) {
  const Table options = Table::make({{"party"_n, save().party()}, {"index"_n, list_.index()}});
  list_.moveTo(then.visit("Gen2SummaryMenu", options)[0].integer(list_.index()), monsters().length());
}

void OnlineBoxMenu::deposit(Dialogue& then, const Monster& member) {
  if (save().party().length() <= 1)
    return then.sayAfter("Sfx_Denied", Strings::get("You can't deposit\nthe last KIRVANE!"));
  transfer(then, member, {PcTransfer::Action::deposit, ProfileView::idOf(member), {}});
}

void OnlineBoxMenu::withdraw(Dialogue& then, const Monster& stored) {
  if (save().party().length() + counter().profile().unusableInParty().length() >= Party::MAX)
    return then.sayAfter("Sfx_Denied", Strings::get("You can't take\nany more KIRVANE."));
  transfer(then, stored, {PcTransfer::Action::withdraw, ProfileView::idOf(stored), {}});
}

void OnlineBoxMenu::swap(Dialogue& then, const Monster& stored) {
  const auto slot = then.pickMember("which");
  if (!slot) return;
  transfer(then, stored,
           {PcTransfer::Action::swap, ProfileView::idOf(stored), ProfileView::idOf(save().party().at(*slot))});
}

void OnlineBoxMenu::release(Dialogue& then, const Monster& stored) {
  if (then.askWarily(Strings::get("Release %s?\nIt won't be back.", Marks::name(stored))))
    transfer(then, stored, {PcTransfer::Action::release, ProfileView::idOf(stored), {}});
}

void OnlineBoxMenu::transfer(Dialogue& then, const Monster& whom, const PcTransfer& transfer) {
  const bool done = counter().settle(then, transfer);
  list_.keepWithin(monsters().length());
  if (!done) return;
  Sound::playCry(game().data(), whom.species());
  counter().desk().report(then);
}

void OnlineBoxMenu::draw() {
  const ListOf<Monster> shown = monsters();
  view_.draw(game().data(),
             {.title = box_ == PARTY ? Strings::get("PARTY") : Boxes::name(save(), box_),
              .monsters = shown,
              .capacity = box_ == PARTY ? Party::MAX : Boxes::MONS_PER_BOX,
              .inView = shown.at(list_.index()),
              .prompt = Strings::get("Choose a <KR><VN>."),
              .leafs = true,
              .focused = isOnTop()},
             list_);
}

}  // namespace kirvane::gen2::wire
