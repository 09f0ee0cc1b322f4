#pragma once
#include "host/Geometry.h"
#include "world/gen2/World.h"
#include "world/gen2/field/FieldMoves.h"

namespace kirvane::gen2 {

class MapColors;

// What is seen and heard of a field action. It changes nothing, so it also shows one that a server has carried out.
class FieldShow {
 public:
  explicit FieldShow(World& world) : world_(world) {}

  // `effect` runs at the moment at which the picture expects the change: as the sapling falls, behind the flash.
  void play(Sequence& then, FieldMoves::Id id, const Monster& user = {}, const std::function<void()>& effect = {});
  // The two halves of a flight. The player is out of sight between them.
  void takeOff(Sequence& then, const Monster& flyer);
  void land(Sequence& then, const Monster& flyer);

  // The player holds out the rod for as long as this lasts.
  class Rod {
   public:
    explicit Rod(World& world);
    ~Rod();
    Rod(const Rod&) = delete;

   private:
    World& world_;
    bool before_;
  };

  void draw(Point playerFoot, const MapColors& colors) const;

  enum class Speck { leaf, shard, drop, petal };

 private:
  struct Shown {
    Speck speck;
    Point at;  // from the player's feet
    bool turned;
  };
  using Path = Point (*)(int number, int frame);  // from the middle of a cell
  void scatter(Sequence& then, Speck speck, int count, int frames, bool ahead, Path path);
  void glide(Sequence& then, const Monster& flyer, bool upwards);

  World& world_;
  std::vector<Shown> specks_;
  Monster flyer_;
  Point flyerAt_;
  int wings_ = 0;
};

}  // namespace kirvane::gen2
