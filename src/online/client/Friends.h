#pragma once
#include <memory>

#include "online/social/SocialLayer.h"

namespace kirvane::online {

class AuthoritativeClient;

// The session as its social layer asks it. Neither request waits for anything that is unsettled, and neither ends the
// session when it can't go out.
class Friends : public SocialAuthority {
 public:
  explicit Friends(AuthoritativeClient& client) : client_(client), layer_(std::make_shared<SocialLayer>(*this)) {}
  ~Friends() { layer_->authorityEnded(); }
  Friends(const Friends&) = delete;

  // Chat keeps it, and with it the block list, beyond the session.
  const std::shared_ptr<SocialLayer>& layer() const { return layer_; }

  bool isAdmitted() const override;
  std::optional<PlayerId> playerId() const override;
  bool requestSocialSnapshot() override;
  bool sendFriendRequest(const std::string& name) override;

 private:
  bool ask(const std::function<Table()>& build);

  AuthoritativeClient& client_;
  std::shared_ptr<SocialLayer> layer_;
};

}  // namespace kirvane::online
