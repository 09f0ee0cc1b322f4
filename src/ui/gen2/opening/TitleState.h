#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/TileSheet.h"

namespace kirvane::gen2 {

// The title, which moves as its record says. Options: title, onContinue for A or START, and onTimeout.
class TitleState : public Page {
 public:
  TitleState(Game& game, const Table& options) : Page(game, options) {}
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;

 private:
  Table record() const { return Table(get("title"_n)); }
  int number(const Name& field, int otherwise = 0) const;
  bool hasEntrance() const { return !record().table("entrance"_n).absent(); }
  int entranceFrames() const;

  // Each picture has a grey twin, for the modes without the cartridge's colours.
  void drawPicture(const Value& colored, const Value& grey, Point at, std::optional<Rect> part = {}) const;
  Color backdrop(const Name& field) const;
  void drawSurround(double width, double height, const Fit& picture) override;

  void drawClouds(double from, double to) const;
  void drawBird() const;
  void drawTrail() const;
  void drawRunnerAndGem() const;

  int frame_ = 0;
  bool over_ = false;
};

}  // namespace kirvane::gen2
