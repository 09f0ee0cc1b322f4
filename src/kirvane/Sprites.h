#pragma once
#include <optional>
#include <string>

#include "base/Value.h"

namespace kirvane {

enum class Side { front, back };

struct SpritePath {
  std::optional<std::string> path;
  bool trueColor = false;  // drawn in its own colours, not through a palette of four shades
  bool operator==(const SpritePath&) const = default;
};

struct PlayerPicOptions {
  std::string kind = "battle";  // or "intro", "trainer_card", "hof", "diploma"
  bool demo = false;            // the old man shows how to catch
  bool tobrinDemo = false;      // the professor does
  Table battle;
};

// Which picture to draw of a monster or of the player. The dataset is frozen once mods have loaded, so whoever changes
// a look during play answers "kirvane.sprite", "player.sprite" or "kirvane.icon": every screen must ask here.
struct Sprites {
  // `kind` tells mods who asks: "battle", "summary", "dex", "evolution", "hof", "trade", "title", "tobrin", "credits"
  // or "overworld". `form` is a picture of that monster's own, which takes the place of its species'.
  static SpritePath path(const Table& data, const std::string& species, Side side, const std::string& kind = "battle",
                         const Table& mon = {}, const std::optional<std::string>& form = {});

  static SpritePath playerPath(const Table& data, Side side, const PlayerPicOptions& options = {});
  // For a path that the caller has found itself. The hook's context may lack any field, or be absent.
  static SpritePath playerPic(const std::optional<std::string>& path, Table context = {});

  // None hides the icon. `name` is the class of icons that the party menu has picked.
  static std::optional<std::string> iconPath(const Table& data, const Table& mon,
                                             const std::optional<std::string>& vanillaPath, const Value& name = {});
};

}  // namespace kirvane
