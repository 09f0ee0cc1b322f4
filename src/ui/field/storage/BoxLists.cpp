/*
 * Builds the four lists of the monster storage and carries out what is chosen in them.
 * Withdrawing, depositing and releasing share StoredMonsterList, which finds the chosen monster
 * and hands it to an `About` function inside a dialogue. Each of these functions asks first,
 * checks the limits, takes the monster out of its old place, and only then puts it elsewhere or
 * says goodbye. BoxChangeList instead switches the active box and writes the save. The public
 * functions at the end return the face of a list for the caller to push.
 */
#include "ui/field/storage/BoxLists.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Save.h"
#include "kirvane/Stats.h"
#include "ui/field/Saving.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/widgets/Dialogue.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

namespace {

Table silentList(const char* kind) {
  return Table::make({{"kind"_n, kind}, {"noSound"_n, true}});
}

// A row's value is its place counted from 1, since length() is read before the row is appended.
Table monsterRows(const Table& data, const ListOf<Monster>& monsters) {
  Table rows = Table::make();
  for (const Monster& monster : monsters)
    rows.append(
        ListMenuItem::make(Strings::get("%s :L%d", monster.displayName(data), monster.level()), {}, rows.length() + 1));
  return rows;
}

// Monsters of the party or of the active box.
class StoredMonsterList : public ListMenu {
 public:
  using About = void (*)(Dialogue& then, StoredMonsterList& list, Monster chosen);
  StoredMonsterList(Game& game, const std::string& title, const char* kind, const ListOf<Monster>& monsters,
                    About about)
      : ListMenu(game, title, monsterRows(game.data(), monsters), silentList(kind)),
        monsters_(monsters),
        about_(about) {
    set("onChoose"_n, boundTo(*this, &StoredMonsterList::choose));
  }

 private:
  void choose() {
    // The monster is looked up by the cursor's index and not by the row's value, so rows and
    // monsters have to stay in the same order. An index without a monster does nothing.
    const Monster chosen = monsters_.at(index());
    if (!chosen.absent())
      Dialogue::run(game(), face(), [this, chosen](Dialogue& then) { about_(then, *this, chosen); });
  }

  ListOf<Monster> monsters_;
  About about_;
};

// About a monster, whose name is the first value. The cartridge's line takes them from the game's buffers, ours has a
// place for each.
std::string lineAbout(const Dialogue& then, const char* label, const char* wording, const Values& values) {
  // `values` must not be empty. Only its first value reaches a buffer here; a dataset line that
  // needs another one relies on the caller to set it, as deposit() does with the box number. The
  // dataset's line is returned unfilled, while the fallback wording is filled in at once.
  then.game().face().set("stringBuffer"_n, values.front());
  const Value line = then.game().data().table("text"_n).get(Value(label));
  return line.kind() == Kind::text ? line.text() : Strings::get(wording, values);
}

// Beside STATS and CANCEL.
bool picks(Dialogue& then, const std::string& verb, const Monster& monster) {
  enum { VERB = 1, STATS };
  // Captures the game itself, not the dialogue. The choices count from 1, so the result is true
  // for the verb alone, and CANCEL gives false.
  const auto showStats = [&game = then.game(), monster] { Screens::push(game, "SummaryMenu", {monster}); };
  return then.choose("", {verb, Strings::get("STATS"), Strings::get("CANCEL")},
                     {.tx = 9, .ty = 10, .tw = 11, .asides = {{STATS, showStats}}}) == VERB;
}

void withdraw(Dialogue& then, StoredMonsterList& list, Monster monster) {
  if (!picks(then, Strings::get("WITHDRAW"), monster)) return;
  const Table data = then.game().data();
  const Save save(then.game().save());
  // Refused in the list's footer, with the list left open and the monster still in its box.
  if (save.party().full()) return list.footer(Strings::get("The party is full!"));
  // Taking it out comes first, and a failure ends the whole thing. Otherwise a monster that is no
  // longer in the box could be added to the party as a second copy.
  if (!removeFrom(save.boxes().active(), monster)) return;
  Stats::ensure(monster.speciesIn(data), monster);
  save.party().add(monster);
  Sound::playCry(data, monster.species());
  list.close();
  const std::string name = monster.displayName(data);
  then.say(lineAbout(then, "_BoxLeftText", "%s is\ntaken out.\vGot %s.", {name, name}));
}

void deposit(Dialogue& then, StoredMonsterList& list, Monster monster) {
  // The refusal is tested first, so an unavailable monster doesn't even get the choice of DEPOSIT
  // and STATS.
  if (PartyMenu::refuseUnavailable(then.game(), monster) || !picks(then, Strings::get("DEPOSIT"), monster)) return;
  Game& game = then.game();
  const Table data = game.data();
  const Save save(game.save());
  const Boxes boxes = save.boxes();
  // The same two limits that offerDeposit() tests before it opens the list, tested again right
  // before anything moves.
  if (save.party().length() <= 1) return list.footer(Strings::get("You need at least\none KIRVANE!"));
  if (boxes.active().length() >= Boxes::CAPACITY) return list.footer(Strings::get("BOX %d is full!", boxes.current()));
  if (!removeFrom(save.party(), monster)) return;
  boxes.active().append(monster);
  BramblitFollower::modifyHappiness(save, BramblitFollower::Reason::deposited, monster);
  Sound::playCry(data, monster.species());
  list.close();
  const std::string number = std::to_string(boxes.current());
  // The second value of the line, for a dataset text that reads it from this buffer. It has to be
  // set before the line is said.
  game.face().set("boxNumString"_n, number);
  then.say(lineAbout(then, "_BoxEnteredText", "%s was\nstored in Box %s.", {monster.displayName(data), number}));
}

void release(Dialogue& then, StoredMonsterList& list, Monster monster) {
  const Game& game = then.game();
  const Table data = game.data();
  const std::string name = monster.displayName(data);
  // The starter cries and stays: this returns before the question is asked and before anything is
  // removed.
  if (BramblitFollower::isStarterBramblit(game.save(), monster)) {
    Sound::playCry(data, monster.species());
    return then.say(lineAbout(then, "_WontBeReleasedText", "%s looks\nunhappy about it!", {name}));
  }
  if (!then.askWarily(lineAbout(then, "_ReleaseForGoodText", "Once released,\n%s is\ngone forever. OK?", {name})))
    return;
  if (!removeFrom(Boxes(game.save()).active(), monster)) return;
  Sound::playCry(data, monster.species());
  // Unlike the other two, this list stays open, so the row has to go along with the monster. If
  // one went without the other, index() would point at the wrong monster from here on.
  list.removeCurrent();
  then.say(lineAbout(then, "_ReleasedText", "%s was\nreleased outside.\fBye %s!", {name, name}));
}

Table listOfBox(Game& game, const char* title, const char* kind, StoredMonsterList::About about) {
  const Boxes boxes(game.save());
  return Held<StoredMonsterList>::make(game, Strings::get(title, boxes.current()), kind, boxes.active(), about).face();
}

class BoxChangeList : public ListMenu {
 public:
  explicit BoxChangeList(Game& game)
      : ListMenu(game, Strings::source("CHANGE BOX"), rowsOf(Boxes(game.save())), silentList("pc_box_change")) {
    set("onChoose"_n, boundTo(*this, &BoxChangeList::choose));
  }

 private:
  // The active box gets a star and the others a space, which keeps the names aligned: "*BOX  3"
  // above " BOX  4". The number is also the row's value, which choose() reads.
  static Table rowsOf(const Boxes& boxes) {
    Table rows = Table::make();
    for (int number = 1; number <= Boxes::COUNT; number++)
      rows.append(ListMenuItem::make(Strings::get("%sBOX %2d", number == boxes.current() ? "*" : " ", number),
                                     formatText("%d/%d", boxes.box(number).length(), Boxes::CAPACITY), number));
    return rows;
  }

  void choose(const ListMenuItem& row) {
    Dialogue::run(game(), face(), [this, number = row.value().integer(1)](Dialogue& then) { change(then, number); });
  }

  // The new box stays the active one when the save fails.
  void change(Dialogue& then, int number) {
    // Both questions come before any change, so a no to either leaves the active box and the save
    // as they were.
    if (!then.ask(Strings::get("When you change a\nKIRVANE BOX, data\nwill be saved. OK?")) ||
        !mayReplaceSavedGame(then.sequence()))
      return;
    // Set before writeSave(), so that the written save already has the new box as its active one.
    Boxes(game().save()).current(number);
    const bool saved = game().writeSave();
    close();
    saved ? then.play("Save") : tellSaveFailed(game());
  }
};

}  // namespace

Table withdrawList(Game& game) {
  return listOfBox(game, Strings::source("BOX %d (WITHDRAW)"), "pc_box_withdraw", withdraw);
}

Table depositList(Game& game) {
  return Held<StoredMonsterList>::make(game, Strings::source("PARTY (DEPOSIT)"), "pc_box_deposit",
                                       Save(game.save()).party(), deposit)
      .face();
}

Table releaseList(Game& game) {
  return listOfBox(game, Strings::source("BOX %d (RELEASE)"), "pc_box_release", release);
}

Table boxChangeList(Game& game) {
  return Held<BoxChangeList>::make(game).face();
}

}  // namespace kirvane
