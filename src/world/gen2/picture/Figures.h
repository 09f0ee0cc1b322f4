#pragma once
#include <map>

#include "render/SpriteRenderer.h"
#include "world/gen2/World.h"
#include "world/gen2/picture/Ground.h"

namespace kirvane::gen2 {

// One map as a frame shows it.
struct Area {
  Map map;
  Point camera;              // its pixel at the top left corner of the view
  Ground* ground = nullptr;  // none when its tiles are missing
};

// Draws who and what stands on the maps, with all that belongs to each: shadow, grass, rod and bubble.
class Figures {
 public:
  explicit Figures(World& world) : world_(world) {}

  // The first area is the player's. Leaves each figure its `sprite`, for mods.
  void gather(const std::vector<Area>& areas, const MapColors& colors, Size view, int64_t frame);
  void drawOnTheGround() const;
  void drawStanding(const std::optional<Size>& tiltedView) const;  // in a tilted one, where their feet land
  Table groups() const;                                            // for Gen2PipelineActors
  void clear();

 private:
  struct Figure {
    Npc npc;
    Area area;
    const SpriteRenderer* sprite;
    Point foot;  // in the view
  };
  SpriteRenderer* spriteOf(Npc npc);
  Pose poseOf(const Npc& npc) const;
  void drawBody(const Figure& figure) const;
  void drawAngler(const Figure& figure, Point at, Pose pose) const;
  void drawGrass(const Figure& figure) const;
  void drawFieldShow(const Figure& player) const;
  void drawBubble(const Figure& figure) const;
  void drawHealMachine(const Figure& player) const;
  Table art() const;
  Value fishingSheet() const;

  World& world_;
  std::optional<MapColors> colors_;
  std::array<ObjectPalette, 8> palettes_{};
  int64_t frame_ = 0;
  std::vector<Figure> figures_;
  Figure player_{};  // only its place, which it has also while it is hidden
  std::map<std::string, std::optional<Held<SpriteRenderer>>> sprites_;  // by who it is and what they wear
};

}  // namespace kirvane::gen2
