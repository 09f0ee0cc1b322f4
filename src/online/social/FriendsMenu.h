#pragma once

namespace kirvane::online {

// The screen "FriendsMenu" of either generation: who is a friend, and who of them is online. It changes nothing. Its
// option onCancel() runs once it has been left. To be called at a boot.
void provideFriendsMenu();

}  // namespace kirvane::online
