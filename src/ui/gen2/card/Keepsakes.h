#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// A page that is only looked at, until A or B calls `onDone`.
class Keepsake : public Page {
 public:
  void update(double) override;

 protected:
  using Page::Page;
};

// For a full catalogue. Options: save, onDone.
class Diploma : public Keepsake {
 public:
  Diploma(Game& game, const Table& options) : Keepsake(game, options) {}
  void draw() override;
};

// A monster's portrait. Options: mon, onDone.
class PhotoStudio : public Keepsake {
 public:
  PhotoStudio(Game& game, const Table& options);
  void draw() override;

 private:
  Monster sitter() const { return Monster(get("mon"_n)); }
  MonPicture picture_;
};

}  // namespace kirvane::gen2
