#pragma once
#include "online/wire/Forms.h"

namespace kirvane::online {

// The duel that the player has asked somebody for, with the style as each generation has it. It lapses by itself when
// the server's last word on it is missing, and that word may still come.
template <class Style>
class OwnChallenge {
 public:
  void begin(PlayerId target, Style style) {
    end();
    target_ = target;
    style_ = std::move(style);
    secondsLeft_ = UNTIL_SENT;
  }
  void sent(const std::string& id, int milliseconds) {
    id_ = id;
    secondsLeft_ = milliseconds / 1000.0;
  }
  void elapse(double seconds) { secondsLeft_ -= seconds; }
  void end() { *this = {}; }

  bool isOpen() const { return secondsLeft_ > 0; }
  PlayerId target() const { return target_; }  // 0 for none
  // Whether the server means this one. What it hasn't passed on has no id.
  bool isMeant(const std::optional<std::string>& id) const { return target_ && (!id || id_.value_or(*id) == id); }
  // Two who ask each other for the same duel have agreed on it. The one with the lower id says so.
  bool isAgreedBy(PlayerId self, PlayerId challenger, Style style) const {
    return isOpen() && target_ == challenger && style_ == style && self < challenger;
  }

 private:
  static constexpr double UNTIL_SENT = 30;
  PlayerId target_ = 0;
  Style style_{};
  std::optional<std::string> id_;
  double secondsLeft_ = 0;
};

}  // namespace kirvane::online
