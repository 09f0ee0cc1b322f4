#pragma once
#include <deque>
#include <functional>

#include "display/second/CompanionWire.h"

namespace kirvane {

// The game's side of a companion window. A process has one window, so the companion is this program once more, which
// calls back over the loopback address. The link is served only inside these calls: left alone for five seconds, the
// companion closes.
class DesktopScreen {
 public:
  using Starter = std::function<bool(const CompanionConfig&)>;
  using Timer = std::function<double()>;
  DesktopScreen();
  DesktopScreen(Starter start, Timer now) : start_(std::move(start)), now_(std::move(now)) {}

  void setEnabled(bool on);  // off and on again is the only way to bring back a window that the player has closed
  bool available();
  bool push(const PixelData& pixels, uint32_t background, const std::string& mode);
  std::optional<std::string> pollTouch();

 private:
  struct Link {
    EnetHost host;
    CompanionWire wire;
    std::optional<EnetHost::Peer> companion;  // once it has said hello
    std::deque<std::string> touches;
  };
  void open();
  void pump();
  bool take(const EnetHost::Event& event);  // false when that ends the link
  void tearDown();

  Starter start_;
  Timer now_;
  bool enabled_ = false, blocked_ = false;
  std::optional<Link> link_;
  double retryAt_ = 0, heartbeatAt_ = 0;
};

}  // namespace kirvane
