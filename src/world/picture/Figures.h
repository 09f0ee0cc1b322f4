#pragma once
#include <functional>
#include <map>

#include "map/Entity.h"
#include "map/Map.h"
#include "render/SpriteRenderer.h"
#include "world/picture/FieldEffects.h"

namespace kirvane {

class Renderer;
class TileRenderer;

// A map that is in view in this frame.
struct Area {
  Map map;
  Point camera;                        // in its own pixels
  Table npcs;                          // of a neighbour
  TileRenderer* tiles = nullptr;       // null when its picture is missing
  std::optional<ShadePalette> colors;  // none when it is drawn in its final ones
};

// Someone or something in view in this frame.
struct Figure {
  Entity entity;
  const Area* area = nullptr;
  const SpriteRenderer* sprite = nullptr;
  Appearance look;
  Point foot;  // on the flat world canvas
};

// All that stands on the maps: people and things from the back to the front, with the grass over their feet, the shadow
// of a hop, emotion bubbles, the field animations and the lights of the healing machine.
class Figures {
 public:
  // In the order of drawing. The first area is the player's, where other players may be as well.
  std::vector<Figure> gather(const Table& data, const Table& overworld, const ListOf<Entity>& otherPlayers,
                             const std::vector<Area>& areas, Size view);
  // Inside the world pass: flat, or upright where the ground is tilted.
  static void draw(Renderer& renderer, const Table& data, const Table& overworld, const std::vector<Figure>& figures,
                   Size view, const std::function<void()>& drawAbove);
  void clear() { sprites_.clear(); }

 private:
  const SpriteRenderer* spriteOf(const Table& data, Entity entity, const std::string& spriteId);
  // By sprite id and entity id; none where the sheet is missing.
  std::map<std::pair<std::string, std::string>, std::optional<Held<SpriteRenderer>>> sprites_;
};

}  // namespace kirvane
