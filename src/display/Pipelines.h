#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

class Game;

// Display modes that belong to mods: the records of the dataset's `render_pipelines`. One may draw the world in our
// place, and any may work on the world's picture or the finished frame. Each has a ladder of levels, of which 0 is off.
// A pipeline whose callback raises is retired until the options are next applied. Canvases travel as CanvasHandle.
class Pipelines {
 public:
  struct Entry {
    std::string id;
    Table def;
  };
  static void install(const Table& data);  // absent at the end of a session
  static void reset();
  static std::vector<Entry> list();  // by falling priority, then by id
  static Table get(const std::string& id);

  static std::vector<std::string> levelLabels(const std::string& id);
  static int maxLevel(const std::string& id);
  static int level(const std::string& id);
  static std::string levelLabel(const std::string& id, std::optional<int> shown = std::nullopt);
  // A world pipeline that goes on switches the tilt and every other one off. Both give the new level.
  static int setLevel(const std::string& id, int wanted);
  static int cycle(const std::string& id, int direction = 1);
  static void syncOptions(Table options);
  static void applyOptions(const Table& options);  // after the tilt's

  static void update(double realSeconds);
  static void invalidate();  // when the window's size has changed
  static bool eligible(const std::string& id);

  // The overworld's half: when a pipeline owns the world, what `drawWorld` gives goes through `worldPresent` to
  // Renderer::setWorldOverride. Absent means that the ordinary world is drawn in this frame.
  static std::optional<Entry> worldPipeline();
  static Value drawWorld(const std::string& id, const Table& context);
  static Value worldPresent(const Value& canvas, const Table& context);

  static bool wantsPresent();
  static Value present(const Value& canvas, const Table& context);

  static bool canToggle(const std::string& id, const Table& top, const Table& overworld);
  // The pipeline that took the key and went one level up.
  static std::optional<std::string> hotkey(const std::string& key, const Table& top, const Table& overworld);
  static Table rows(const Game& game);  // a list of option rows, which stand after the tilt's
};

}  // namespace kirvane
