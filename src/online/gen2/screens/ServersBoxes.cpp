/*
 * Tells the box screens how much storage there is, who is in the party and what may be done with a
 * monster, all from the server's profile. perform first refuses what can't work and asks the
 * player where needed, then sends a single PcTransfer through the Counter and waits for its
 * outcome. It moves no monster itself.
 */
#include "online/gen2/screens/ServersBoxes.h"

#include "audio/Sound.h"
#include "core/Strings.h"
#include "online/gen2/screens/Counter.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2::wire {

namespace {

class ServersBoxes : public BoxServer {
  // Storage has the slots after the party's, and the division counts full boxes only.
  int boxes() const override { return (Profile::LAST_SLOT - Profile::LAST_PARTY_SLOT) / Save::MONS_PER_BOX; }

  // Those who can't come along are last.
  ListOf<Monster> party(const Table& screen) const override {
    const ProfileView profile = Counter(screen).profile();
    ListOf<Monster> all(Table::make());
    for (const Monster& member : profile.save().party()) all.append(member);
    for (const Monster& other : profile.unusableInParty()) all.append(other);
    return all;
  }

  // Of those in storage the server tells too little for a summary.
  std::vector<BoxAction> actionsFor(const Monster& monster, bool isMember) const override {
    if (!ProfileView::isUsable(monster)) return {};
    if (isMember) return {BoxAction::deposit, BoxAction::stats};
    return {BoxAction::withdraw, BoxAction::swap, BoxAction::release};
  }

  void perform(Dialogue& then, const Table& screen, BoxAction action, const Monster& monster) const override {
    const auto refuse = [&](const char* text) { then.sayAfter("Sfx_Denied", Strings::get(text)); };
    // The deposit branch sets no action, so it relies on deposit being the one that PcTransfer
    // starts with.
    PcTransfer wanted{.kirvaneId = ProfileView::idOf(monster)};
    if (action == BoxAction::deposit) {
      if (then.save().party().length() <= 1) return refuse(Strings::source("You can't deposit\nthe last KIRVANE!"));
    } else if (action == BoxAction::withdraw) {
      wanted.action = PcTransfer::Action::withdraw;
      // Those who can't come along take up places too: with 4 usable and 2 others, party counts 6
      // against Party::MAX.
      if (party(screen).length() >= Party::MAX) return refuse(Strings::source("You can't take\nany more KIRVANE."));
    } else if (action == BoxAction::release) {
      wanted.action = PcTransfer::Action::release;
      if (!then.askWarily(Strings::get("Release %s?\nIt won't be back.", Marks::name(monster)))) return;
    } else {
      wanted.action = PcTransfer::Action::swap;
      // The player picks a place in the party, but the request names monsters by id, so the place
      // is looked up below. Without a pick nothing has been sent yet.
      const auto member = then.pickMember("which");
      if (!member) return;
      wanted.partyKirvaneId = ProfileView::idOf(then.save().party().at(*member));
    }
    const Counter counter(screen);
    // settle has dealt with a failure in the talk, so the cry and the notice belong to a transfer
    // that was done.
    if (!counter.settle(then, wanted)) return;
    Sound::playCry(then.game().data(), monster.species());
    counter.desk().report(then);
  }
};

}  // namespace

const BoxServer& serversBoxes() {
  static const ServersBoxes boxes;
  return boxes;
}

}  // namespace kirvane::gen2::wire
