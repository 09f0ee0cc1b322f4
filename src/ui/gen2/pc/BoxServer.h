#pragma once
#include "base/Record.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

class Dialogue;

enum class BoxAction { deposit, withdraw, swap, release, move, stats };

// A server that keeps the party and the boxes which a BoxMenu shows. What it needs for that lies in the screen's face.
class BoxServer {
 public:
  virtual int boxes() const = 0;
  virtual ListOf<Monster> party(const Table& screen) const = 0;
  virtual std::vector<BoxAction> actionsFor(const Monster& monster, bool isMember) const = 0;
  // Asks for it, awaits the answer and shows what came of it.
  virtual void perform(Dialogue& then, const Table& screen, BoxAction action, const Monster& monster) const = 0;

 protected:
  ~BoxServer() = default;
};

}  // namespace kirvane::gen2
