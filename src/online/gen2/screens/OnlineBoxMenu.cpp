/*
 * Shows the server's storage through the ordinary box menu and turns each chosen action into one
 * PcTransfer. perform first refuses what the party's size forbids, then settles the transfer
 * through Counter, which also refreshes the lists.
 */
#include "online/gen2/screens/OnlineBoxMenu.h"

#include "audio/Sound.h"
#include "core/Strings.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2::wire {

ListOf<Monster> OnlineBoxMenu::party() const {
  // A new list, so that appending the unusable ones leaves the save's party as it is.
  ListOf<Monster> all(Table::make());
  for (const Monster& member : save().party()) all.append(member);
  for (const Monster& other : Counter(face()).profile().unusableInParty()) all.append(other);
  return all;
}

// Of those in storage the server tells too little for a summary.
std::vector<BoxMenu::Action> OnlineBoxMenu::actionsFor(const Monster& monster, int box) const {
  if (!ProfileView::isUsable(monster)) return {};
  if (box == PARTY) return {Action::deposit, Action::stats};
  return {Action::withdraw, Action::swap, Action::release};
}

void OnlineBoxMenu::perform(Dialogue& then, Action action, Spot spot) {
  // Fetched before the transfer, after which the spot may hold another monster.
  const Monster monster = monstersOf(spot.box).at(spot.slot);
  const auto refuse = [&](const char* text) { then.sayAfter("Sfx_Denied", Strings::get(text)); };
  PcTransfer wanted{.kirvaneId = ProfileView::idOf(monster)};
  if (action == Action::deposit) {
    // Counts usable members alone, so the last of them stays even beside unusable ones.
    // Withdrawing counts both kinds. Deposit sets no action and relies on PcTransfer's default.
    if (save().party().length() <= 1) return refuse(Strings::source("You can't deposit\nthe last KIRVANE!"));
  } else if (action == Action::withdraw) {
    wanted.action = PcTransfer::Action::withdraw;
    if (party().length() >= Party::MAX) return refuse(Strings::source("You can't take\nany more KIRVANE."));
  } else if (action == Action::release) {
    wanted.action = PcTransfer::Action::release;
    if (!asksToRelease(then, monster)) return;
  } else {
    wanted.action = PcTransfer::Action::swap;
    const auto member = then.pickMember("which");
    if (!member) return;
    wanted.partyKirvaneId = ProfileView::idOf(save().party().at(*member));
  }
  const Counter counter(face());
  if (!counter.settle(then, wanted)) return;
  Sound::playCry(game().data(), monster.species());
  counter.desk().report(then);
}

}  // namespace kirvane::gen2::wire
