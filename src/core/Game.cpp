#include "core/Game.h"

#include "core/OnlineSession.h"

namespace kirvane {

OnlineSession* Game::online() const {
  return online_ && online_->isAdmitted() ? online_ : nullptr;
}

}  // namespace kirvane
