/*
 * Holds what one game needs from boot to end, and relies on the order of its members: they are
 * built from the top down and destroyed from the bottom up.
 */
#pragma once
#include <memory>

#include "app/FrameDriver.h"
#include "app/GameEvents.h"
#include "app/Mode.h"
#include "app/Sessions.h"
#include "app/aids/Autopilot.h"
#include "carts/CartSession.h"

namespace kirvane {

class Shell;

// One game from its boot to its end, played by a person, a frame driver or the autopilot.
class GameMode : public Mode {
 public:
  GameMode(Shell& shell, const EditionRecord& edition, const std::string& cartId);

  const char* kind() const override { return "game"; }
  bool isGame() const override { return true; }
  void update(double seconds) override;
  void draw() override;
  void handle(const Event& event) override { events_.deliver(event); }
  bool beginHeadsetFrame() override;
  void submitHeadsetFrame() override;

 private:
  struct EndSession {
    void operator()(GameOwner* game) const;
  };
  bool isDriven() const { return driver_ || autopilot_; }
  void drive();

  Shell& shell_;
  MountedSession session_;
  CartSession cart_;
  // Declared after the session and the cart, so the game ends while both still exist, and before
  // `events_`, which is built on a reference to it.
  std::unique_ptr<GameOwner, EndSession> game_;
  GameEvents events_;
  std::optional<FrameDriver> driver_;
  std::optional<Autopilot> autopilot_;
};

}  // namespace kirvane
