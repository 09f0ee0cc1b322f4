#pragma once
#include "online/gen2/profile/ProfileView.h"
#include "online/gen2/screens/ServiceDesk.h"

namespace kirvane::gen2::wire {

// What the screens of the server's counters have in common, as a view of such a screen's face. Their options: authority
// (a ServiceDesk), `profile` as it was when the counter opened, refreshProfile() for a newer one, and onClose.
class Counter : public Record {
 public:
  using Record::Record;
  // Shows the profile's save in place of the game's.
  static Table withSave(const Table& options);

  ProfileView profile() const { return ProfileView(get("profile"_n)); }
  const ServiceDesk& desk() const { return ServiceDesk::of(*this); }
  // Asks for a change of what the player sees, and shows the profile as it has become. True when it was done.
  bool settle(Dialogue& then, const Operation::What& what) const;

 private:
  void refresh() const;
};

}  // namespace kirvane::gen2::wire
