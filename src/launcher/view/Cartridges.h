#pragma once
#include <map>

#include "core/GameVersion.h"
#include "launcher/Action.h"
#include "launcher/kit/Picture.h"

namespace kirvane::launcher {

class View;

// The control that plays: a cartridge in perspective, in the colour and with the label of its edition or cart. It tips
// towards the pointer, and a drag spins it.
class Cartridges {
 public:
  explicit Cartridges(View& view) : view_(view) {}
  void prepare(const EditionRecord& edition);  // reads its label
  // Without an action it can only be turned.
  void cartridgeButton(const Rect& box, const std::string& key, const EditionRecord& edition, const Action& action);

  struct CartSkin {
    std::string key;
    kit::Rgb shell;
    bool sparkle = false, holo = false;
  };
  CartSkin cartSkin(const EditionRecord& edition) const;

 private:
  struct Motion {
    double spin = 0, pitchDrag = 0, lastTime = 0, visScale = 1;
    double juiceStart = -1, juiceTurn = 0;
    std::optional<Point> heldAt;
    Point lastDrag;
    bool dragged = false, wasHot = false;
  };
  bool follow(Motion& motion, bool clicked);  // true when it is let go without a drag
  void settle(Motion& motion, bool hot);
  bool useShader(const Rect& box, Point look, const Motion& motion);

  View& view_;
  std::map<std::string, Motion> motions_;
  std::map<std::string, kit::Picture> labels_;
  int labelsOfRevision_ = 0;
  Mesh labelMesh_;
  std::optional<Shader> shader_;  // once it has been tried
};

}  // namespace kirvane::launcher
