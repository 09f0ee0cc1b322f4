#pragma once
#include <list>

#include "ui/widgets/Sequence.h"

namespace kirvane::gen2 {

// The sequences that play on the map, and those of their waits that the world's steps end.
class Scenes {
 public:
  explicit Scenes(kirvane::Game& game) : game_(game) {}
  ~Scenes() { endAll(); }

  void play(Sequence::Body scene);
  bool playing() const { return !shared_->scenes.empty(); }
  void waitUntil(Sequence& then, std::function<bool()> over);
  void update();
  void endAll();  // for good

 private:
  struct Wait {
    std::function<bool()> over;
    Function done;
  };
  // A scene that ends the world goes on to its next wait, and so may outlast this object.
  struct Shared {
    std::list<std::shared_ptr<Sequence>> scenes;
    bool ended = false;
  };
  kirvane::Game& game_;
  std::shared_ptr<Shared> shared_ = std::make_shared<Shared>();
  std::vector<Wait> waits_;
};

}  // namespace kirvane::gen2
