#pragma once
#include "core/Game.h"
#include "kirvane/gen2/Save.h"
#include "online/gen2/protocol/Profile.h"

namespace kirvane::gen2::wire {

// The player's profile in the shape in which offline menus know a save. It is made anew for each menu and leads
// nowhere, so whoever is handed one may do with it what they like.
class ProfileView : public Record {
 public:
  using Record::Record;
  // Who a member of the party is to the server, and the state of it that this view shows.
  class Identity : public Record {
   public:
    using Record::Record;
    MonsterId kirvaneId() const { return static_cast<MonsterId>(get("kirvane_id"_n).number()); }
    int partySlot() const { return get("party_slot"_n).integer(-1); }  // from 0
    int64_t runtimeRevision() const { return static_cast<int64_t>(get("runtime_revision"_n).number()); }
  };
  Save save() const { return Save(get("save"_n)); }
  int64_t revision() const { return static_cast<int64_t>(get("revision"_n).number()); }
  ListOf<Identity> identities() const { return ListOf<Identity>(get("identities"_n)); }  // by party position

  // Of those in its storage boxes the server tells little, and of those that this generation can't use only where they
  // are.
  static MonsterId idOf(const Monster& monster) { return static_cast<MonsterId>(monster.get("kirvane_id"_n).number()); }
  static bool isUsable(const Monster& monster) { return !monster.get("unavailable"_n).truthy(); }
  ListOf<Monster> unusableInParty() const { return ListOf<Monster>(get("unusable"_n)); }
};

// Makes them. It keeps the cartridge's own species and moves, whose numbers mods don't change.
class ProfileViews {
 public:
  explicit ProfileViews(const Game& game);
  ProfileView of(const Profile& profile) const;  // raises Error for what the player's cartridge lacks

 private:
  Table game_, cartridge_;
};

}  // namespace kirvane::gen2::wire
