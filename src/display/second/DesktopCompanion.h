#pragma once
#include "display/second/CompanionWire.h"
#include "host/Event.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// All that a companion process does: it shows the frames of the game that started it, and tells that game of clicks.
class DesktopCompanion {
 public:
  static WindowOptions window();
  static int run(const CompanionConfig& config);  // opens the window; gives the status of the process

  DesktopCompanion(const CompanionConfig& config, double now);  // raises Error when it cannot call the game
  ~DesktopCompanion();  // tells the game that it closes, unless the game asked for that or is silent

  bool ended() const { return ended_; }
  void update(double now);
  void handle(const Event& event);
  void draw() const;

 private:
  void take(const EnetHost::Event& event);
  void show(const CompanionFrame& frame);
  Placement placement() const;
  bool point(const char* action, Point at);  // false, and nothing is sent, beside the picture
  void tell(const std::string& packet);

  CompanionWire wire_;
  Result<EnetHost> host_;
  EnetHost::Peer game_ = 0;
  double heardAt_;
  bool connected_ = false, commanded_ = false, ended_ = false, pressed_ = false;
  Image image_;
  bool covers_ = false;
  Color background_ = BLACK;
};

}  // namespace kirvane
