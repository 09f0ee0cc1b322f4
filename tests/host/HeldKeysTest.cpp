/*
 * Passes hand-made X11 events to one HeldKeys in turn and expects a press to count as a repeat
 * while its key is still down, until a release ends that.
 */
#include "host/HeldKeys.h"

#include <gtest/gtest.h>

#include <SDL_syswm.h>

namespace kirvane {
namespace {

#ifdef SDL_VIDEO_DRIVER_X11
TEST(HeldKeys, AreNoPressesUntilTheyAreLetGo) {
  constexpr unsigned HELD = 52, OTHER = 53;
  HeldKeys keys;
  const auto note = [&](int type, unsigned key) {
    SDL_SysWMmsg message{};
    message.subsystem = SDL_SYSWM_X11;
    message.msg.x11.event.type = type;
    // A keymap has one bit per key code: key 52 is bit 4 of byte 6.
    if (type == KeymapNotify)
      message.msg.x11.event.xkeymap.key_vector[key / 8] = static_cast<char>(1 << key % 8);
    else
      message.msg.x11.event.xkey.keycode = key;
    keys.note(message);
    return keys.repeats();
  };
  EXPECT_FALSE(note(KeyPress, HELD));
  EXPECT_FALSE(note(KeymapNotify, HELD));
  EXPECT_TRUE(note(KeyPress, HELD));
  EXPECT_FALSE(note(KeyPress, OTHER));
  EXPECT_TRUE(note(KeyPress, HELD));
  EXPECT_FALSE(note(KeyRelease, HELD));
  EXPECT_FALSE(note(KeyPress, HELD));
}
#endif

}  // namespace
}  // namespace kirvane
