/*
 * Lets the player deposit, withdraw, swap and release through the session. Each action shows a
 * list with chooseFrom(), taken from the session's roster, and ends in send(), which passes on
 * ids. Nothing here changes the roster itself. The session is looked up again at each of these
 * steps, and one that has ended in the meantime makes the step do nothing.
 */
#include "online/menus/OnlineBoxMenu.h"

#include "core/Data.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "online/menus/MenuAuthority.h"
#include "online/menus/RowList.h"
#include "online/wire/PlainText.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {

namespace {

using Mons = std::vector<ServerMon>;
using Chosen = std::function<void(ListMenu& list, const ServerMon& mon)>;

constexpr const char* NO_STORED = "There are no KIRVANE\nin shared storage.";

// The nickname if there is one, else the name of the species.
std::string nameOf(const Game& game, const ServerMon& mon) {
  return boxText(mon.nickname.value_or(Data(game.data()).speciesName(mon.species)));
}

// `where` points to a member of Roster, the party or the storage, so one function serves both
// lists. With nothing to choose from, the player gets the text instead of an empty list.
void chooseFrom(Game& game, const char* title, Mons Roster::*where, const char* noneOfThem, const Chosen& chosen) {
  const MenuAuthority* authority = MenuAuthority::of(game);
  if (!authority) return;
  // A copy, which the list keeps for as long as it is open. If the roster changes meanwhile, a row
  // still means the one that its label names.
  const Mons mons = authority->roster().*where;
  if (mons.empty()) return tell(game, Strings::get(noneOfThem));
  Labels labels;
  for (const ServerMon& mon : mons) labels.push_back(Strings::get("%s :L%d", nameOf(game, mon), mon.level));
  game.stack().push(rowList(
      game, title, labels, [mons, chosen](ListMenu& list, int row) { chosen(list, mons[row]); },
      Table::make({{"pageJump"_n, true}, {"keyRepeat"_n, true}})));
}

void send(Game& game, ListMenu& list, const char* action, MonsterId id, std::optional<MonsterId> partyId = {}) {
  MenuAuthority* authority = MenuAuthority::of(game);
  if (!authority) return;
  // What was sent closes the list. Otherwise the list stays open, and a message appears only if an
  // earlier transfer is the reason. Any other refusal is silent. Only swap gives a partyId.
  if (authority->sendPcTransfer(action, id, partyId)) return list.close();
  if (authority->transferIsUnsettled())
    tell(game, Strings::get("The shared PC is\nstill processing.\fRetry the same change\nfirst."));
}

void deposit(Game& game) {
  chooseFrom(game, Strings::source("PARTY (DEPOSIT)"), &Roster::party,
             Strings::source("There are no KIRVANE\nto deposit."),
             [&game](ListMenu& list, const ServerMon& mon) { send(game, list, "deposit", mon.kirvaneId); });
}

void withdraw(Game& game) {
  chooseFrom(game, Strings::source("PC (WITHDRAW)"), &Roster::storage, NO_STORED,
             [&game](ListMenu& list, const ServerMon& mon) { send(game, list, "withdraw", mon.kirvaneId); });
}

void swap(Game& game) {
  chooseFrom(game, Strings::source("PC (CHOOSE ONE)"), &Roster::storage, NO_STORED,
             [&game](ListMenu& list, const ServerMon& stored) {
               // The storage list is closed before the party list is pushed, so the two don't lie
               // on each other. Of the first choice only the id is kept: send() gets it as the
               // main id and the party member's as partyId.
               list.close();
               chooseFrom(game, Strings::source("PARTY (SWAP)"), &Roster::party,
                          Strings::source("There are no KIRVANE\nin your party."),
                          [&game, id = stored.kirvaneId](ListMenu& partyList, const ServerMon& member) {
                            send(game, partyList, "swap", id, member.kirvaneId);
                          });
             });
}

void release(Game& game) {
  chooseFrom(game, Strings::source("PC (RELEASE)"), &Roster::storage, NO_STORED,
             [&game](ListMenu& list, const ServerMon& mon) {
               // Called with the list's face, which boundTo puts in front, and then the answer. So
               // the handler finds its list through the first argument and needs no reference to
               // it. After a No nothing is sent and the list stays.
               const auto answered = [&game, id = mon.kirvaneId](const Values& given) {
                 if (given[1].truthy()) send(game, *objectOf<ListMenu>(given[0]), "release", id);
                 return Values{};
               };
               // The question starts on No, so that a hasty press releases nothing.
               TextBox::ask(game, Strings::get("Release %s\nfor good?", nameOf(game, mon)),
                            boundTo(list.face(), answered), Table::make({{"noSound"_n, true}, {"defaultNo"_n, true}}));
             });
}

}  // namespace

Table onlineBoxMenu(Game& game) {
  // Opening this without a session is an error of the caller. One that ends later is expected, and
  // the steps above allow for it.
  if (!MenuAuthority::of(game)) throw Error("online Kirvane PC requires an admitted authority");
  // Only the function is kept, so each list is made from the roster as it is when the row is
  // chosen.
  const auto row = [&game](const char* label, void (*open)(Game&)) {
    return MenuItem::make(Strings::get(label), action([&game, open] { open(game); }), true);
  };
  return Held<Menu>::make(
             game,
             Table::list({row(Strings::source("DEPOSIT"), deposit), row(Strings::source("WITHDRAW"), withdraw),
                          row(Strings::source("SWAP"), swap), row(Strings::source("RELEASE"), release),
                          MenuItem::make(Strings::get("CANCEL"))}),
             Table::make({{"tx"_n, 8}, {"ty"_n, 5}, {"tw"_n, 12}, {"noSound"_n, true}}))
      .face();
}

}  // namespace kirvane::online
