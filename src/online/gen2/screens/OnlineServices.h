#pragma once
#include "online/gen2/profile/ProfileView.h"
#include "online/gen2/screens/ServiceHost.h"

namespace kirvane::gen2::wire {

// At the boot of an online game: makes this folder's screens known by their ids.
void provideOnlineServices();

// Pushes the screen for what the server has opened: storage, a shop, a nurse, a lift or the first monster. Gives its
// face; that of the last answers `authorityClosed` and `isAuthorityCommitted`. It may have boxes and other screens
// above it, until it is done and calls `onClose`, with the id of the floor that was chosen in a lift. Raises Error when
// it can't be shown.
Table openService(Game& game, const ProfileViews& views, const Interaction& interaction,
                  std::weak_ptr<ServiceHost> host, const Function& onClose);

}  // namespace kirvane::gen2::wire
