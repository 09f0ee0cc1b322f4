#include "ui/field/storage/BoxLists.h"

#include "audio/Sound.h"
#include "base/Fields.h"
#include "base/Lists.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Stats.h"
#include "ui/Screens.h"
#include "ui/field/SaveFailure.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

Table silently(std::initializer_list<std::pair<Name, Value>> options = {}) {
  return with(Table::make(options), {{"noSound"_n, true}});
}

Table monsterRows(const Table& data, const ListOf<Monster>& monsters) {
  Table rows = Table::make();
  for (const Monster& monster : monsters)
    rows.append(
        ListMenuItem::make(Strings::get("%s :L%d", monster.displayName(data), monster.level()), {}, rows.length() + 1));
  return rows;
}

Table boxRows(const Boxes& boxes) {
  Table rows = Table::make();
  for (int number = 1; number <= Boxes::COUNT; number++)
    rows.append(ListMenuItem::make(Strings::get("%sBOX %2d", number == boxes.current() ? "*" : " ", number),
                                   formatText("%d/%d", boxes.box(number).length(), Boxes::CAPACITY), number));
  return rows;
}

// The cartridge's line takes its values from the game's buffers, ours has a place for each.
std::string bufferedLine(const Table& data, const char* label, const char* wording, const Values& values) {
  const Value line = data.table("text"_n).get(Value(label));
  return line.kind() == Kind::text ? line.text() : Strings::get(wording, values);
}

}  // namespace

StoredMonsterList::StoredMonsterList(Game& game, const std::string& title, const char* kind,
                                     const ListOf<Monster>& monsters)
    : ListMenu(game, title, monsterRows(game.data(), monsters), silently({{"kind"_n, kind}})), monsters_(monsters) {
  set("onChoose"_n, boundTo(*this, &StoredMonsterList::rowChosen));
}

Save StoredMonsterList::save() const {
  return Save(game().save());
}

std::string StoredMonsterList::chosenName() const {
  return chosen().displayName(game().data());
}

// By the cursor: what the rows hold goes stale with a release.
void StoredMonsterList::rowChosen() {
  set("chosen"_n, monsters_.at(index()));
  if (!chosen().absent()) choose();
}

void StoredMonsterList::offer(const std::string& verb) {
  const Table rows =
      Table::list({MenuItem::make(verb, boundTo(*this, &StoredMonsterList::act)),
                   MenuItem::make(Strings::get("STATS"), boundTo(*this, &StoredMonsterList::showStats), true),
                   MenuItem::make(Strings::get("CANCEL"))});
  const Table options = silently();
  TileBox{9, 10, 11, 8}.writeTo(options);
  game().stack().push(Menu::make(game(), rows, options));
}

void StoredMonsterList::showStats() {
  Screens::push(game(), "SummaryMenu", {chosen()});
}

void StoredMonsterList::announce() const {
  game().face().set("stringBuffer"_n, chosenName());
  Sound::playCry(game().data(), chosen().species());
}

BoxWithdrawList::BoxWithdrawList(Game& game)
    : StoredMonsterList(game, Strings::get("BOX %d (WITHDRAW)", Boxes(game.save()).current()), "pc_box_withdraw",
                        Boxes(game.save()).active()) {}

void BoxWithdrawList::choose() {
  offer(Strings::get("WITHDRAW"));
}

void BoxWithdrawList::act() {
  if (save().party().full()) return footer(Strings::get("The party is full!"));
  if (!removeFrom(save().boxes().active(), chosen())) return;
  Stats::ensure(chosen().speciesIn(game().data()), chosen());
  save().party().add(chosen());
  announce();
  close();
  TextBox::show(
      game(), bufferedLine(game().data(), "_BoxLeftText", "%s is\ntaken out.\vGot %s.", {chosenName(), chosenName()}));
}

BoxDepositList::BoxDepositList(Game& game)
    : StoredMonsterList(game, Strings::source("PARTY (DEPOSIT)"), "pc_box_deposit", Save(game.save()).party()) {}

void BoxDepositList::choose() {
  if (!PartyMenu::refuseUnavailable(game(), chosen())) offer(Strings::get("DEPOSIT"));
}

void BoxDepositList::act() {
  const Boxes boxes = save().boxes();
  if (save().party().length() <= 1) return footer(Strings::get("You need at least\none KIRVANE!"));
  if (boxes.active().length() >= Boxes::CAPACITY) return footer(Strings::get("BOX %d is full!", boxes.current()));
  if (!removeFrom(save().party(), chosen())) return;
  boxes.active().append(chosen());
  BramblitFollower::modifyHappiness(save(), BramblitFollower::Reason::deposited, chosen());
  const std::string number = std::to_string(boxes.current());
  game().face().set("boxNumString"_n, number);
  announce();
  close();
  TextBox::show(game(),
                bufferedLine(game().data(), "_BoxEnteredText", "%s was\nstored in Box %s.", {chosenName(), number}));
}

BoxReleaseList::BoxReleaseList(Game& game)
    : StoredMonsterList(game, Strings::get("BOX %d (RELEASE)", Boxes(game.save()).current()), "pc_box_release",
                        Boxes(game.save()).active()) {}

void BoxReleaseList::choose() {
  const Table data = game().data();
  if (BramblitFollower::isStarterBramblit(save(), chosen())) {
    announce();
    TextBox::show(game(), bufferedLine(data, "_WontBeReleasedText", "%s looks\nunhappy about it!", {chosenName()}));
    return;
  }
  game().face().set("stringBuffer"_n, chosenName());
  TextBox::ask(game(),
               bufferedLine(data, "_ReleaseForGoodText", "Once released,\n%s is\ngone forever. OK?", {chosenName()}),
               boundTo(*this, &BoxReleaseList::answered), silently({{"defaultNo"_n, true}}));
}

void BoxReleaseList::answered(bool yes) {
  if (yes) act();
}

void BoxReleaseList::act() {
  if (!removeFrom(save().boxes().active(), chosen())) return;
  announce();
  TextBox::show(game(), bufferedLine(game().data(), "_ReleasedText", "%s was\nreleased outside.\fBye %s!",
                                     {chosenName(), chosenName()}));
  removeCurrent();
}

BoxChangeList::BoxChangeList(Game& game)
    : ListMenu(game, Strings::source("CHANGE BOX"), boxRows(Boxes(game.save())),
               silently({{"kind"_n, "pc_box_change"}})) {
  set("onChoose"_n, boundTo(*this, &BoxChangeList::rowChosen));
}

void BoxChangeList::rowChosen(const ListMenuItem& row) {
  number_ = row.value().integer(1);
  TextBox::ask(game(), Strings::get("When you change a\nKIRVANE BOX, data\nwill be saved. OK?"),
               boundTo(*this, &BoxChangeList::answered), silently());
}

// The new box stays the active one when the save fails.
void BoxChangeList::answered(bool yes) {
  if (!yes) return;
  Boxes(game().save()).current(number_);
  const bool saved = game().writeSave();
  close();
  if (saved)
    Sound::play(game().data(), "Save");
  else
    tellSaveFailed(game());
}

}  // namespace kirvane
