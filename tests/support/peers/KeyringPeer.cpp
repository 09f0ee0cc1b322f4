/*
 * Starts a private session bus with an unlocked keyring as a detached shell script in a temporary
 * folder. The constructor returns once the script has put the bus address into a file there, and
 * the destructor removes that file, which ends the script's waiting loop and with it the keyring.
 */
#include "support/peers/KeyringPeer.h"

#include <unistd.h>

#include "host/Process.h"
#include "support/TestHost.h"

namespace kirvane {

// The session lasts while its address lies there and the test, $0, runs. The keyring ends with it.
constexpr const char* KEYRING_SESSION = R"(
printf password | gnome-keyring-daemon --foreground --unlock --components=secrets & keyring=$!
until dbus-send --print-reply --dest=org.freedesktop.DBus / org.freedesktop.DBus.GetNameOwner \
  string:org.freedesktop.secrets; do kill -0 $keyring || exit; sleep 0.02; done
printf %s "$DBUS_SESSION_BUS_ADDRESS" >new; mv new address
while [ -e address ] && kill -0 "$0"; do sleep 0.05; done
kill $keyring)";

KeyringPeer::KeyringPeer() {
  const std::string home = home_.folder();
  must(startDetached({"env", "-i", "-C", home, "PATH=/usr/bin:/bin", "HOME=" + home, "XDG_RUNTIME_DIR=" + home,
                      "dbus-run-session", "--", "sh", "-c", KEYRING_SESSION, std::to_string(::getpid())}));
  // The script writes the address under another name and then renames it, so what is read here is
  // either nothing or whole.
  if (!eventually([&] { return !(address_ = home_.read("address").valueOr("")).empty(); }))
    throw std::runtime_error("the keyring has not started; ./check installs it");
}

KeyringPeer::~KeyringPeer() {
  static_cast<void>(home_.remove("address"));
}

}  // namespace kirvane
