#include "host/HeldKeys.h"

#include <SDL_syswm.h>

namespace kirvane {

void HeldKeys::note([[maybe_unused]] const SDL_SysWMmsg& message) {
#ifdef SDL_VIDEO_DRIVER_X11
  if (message.subsystem != SDL_SYSWM_X11) return;
  const XEvent& event = message.msg.x11.event;
  repeats_ = event.type == KeyPress && held_[event.xkey.keycode];
  if (event.type == KeyRelease) held_.reset(event.xkey.keycode);
  // It follows the focus, and each time that the pointer comes.
  if (event.type == KeymapNotify)
    for (size_t key = 0; key < held_.size(); key++) held_[key] = event.xkeymap.key_vector[key / 8] >> key % 8 & 1;
#endif
}

}  // namespace kirvane
