#include "online/chat/Chat.h"

#include "base/Logger.h"
#include "core/Game.h"
#include "display/headset/OpenXR.h"
#include "host/Window.h"
#include "input/touch/TouchControls.h"

namespace kirvane::online {

void Chat::open(ChatCredentials credentials, std::shared_ptr<SocialLayer> social) {
  close();
  social_ = std::move(social);
  client_.emplace(std::move(credentials), social_);
  window_.emplace(*client_, social_);
}

void Chat::close() {
  if (!isOpen()) return;
  headset().cancelChat(game_);  // or a trigger that is let go later would touch what is gone
  window_.reset();
  client_.reset();
  social_.reset();
}

void Chat::update() {
  if (!isOpen()) return;
  if (!client_->started() && social_->ensureLoaded() && !client_->start()) {
    Logger::warn("Quenvik chat unavailable: %s", client_->statusDetail());
    return close();
  }
  client_->update();
  window_->update();
}

void Chat::draw() {
  if (!isOpen()) return;
  const TouchControls* pad = TouchControls::of(game_);
  const bool hasPad = pad && pad->active() && pad->enabled();
  window_->draw({Window::size(), hasPad ? ChatArea::Kind::touch : ChatArea::Kind::desktop});
}

void Chat::drawOnPanel(Size size) {
  if (isOpen()) window_->draw({size, ChatArea::Kind::headset});
}

}  // namespace kirvane::online
