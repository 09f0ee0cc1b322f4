#include "kirvane/Sprites.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "hooks/Runtime.h"
#include "host/Files.h"

namespace kirvane {

namespace {

constexpr Name SPECIES_HOOK = "kirvane.sprite"_n, PLAYER_HOOK = "player.sprite"_n, ICON_HOOK = "kirvane.icon"_n;

const char* sideName(Side side) {
  return side == Side::back ? "back" : "front";
}

std::optional<std::string> pathIn(const Value& value) {
  std::string path = value.text();
  return path.empty() ? std::nullopt : std::optional(std::move(path));
}

// Mods answer with the path, and change `trueColor` in the context.
SpritePath askMods(const Name& hook, std::optional<std::string> path, const Table& context) {
  if (path && Runtime::wantsHook(hook))
    path = pathIn(Runtime::call(hook, Runtime::unchanged, {*path, context})[0]).value_or(*path);
  return {std::move(path), context.get("trueColor"_n).truthy()};
}

std::optional<std::string> ownPlayerPath(const Table& data, Side side, const PlayerPicOptions& options) {
  const auto picture = [&](const Name& key) { return pathIn(FieldDefaults::fieldValue(data, "playerPics"_n, key)); };
  if (side == Side::front) return picture("front"_n);
  if (!options.tobrinDemo) return picture(options.demo ? "demoBack"_n : "back"_n);
  // Only one edition has the professor's back, and only in newer caches.
  const std::optional<std::string> professor = picture("tobrinBack"_n);
  return professor && !Files::game().info(*professor) ? picture("demoBack"_n) : professor;
}

}  // namespace

SpritePath Sprites::path(const Table& data, const std::string& species, Side side, const std::string& kind,
                         const Table& mon, const std::optional<std::string>& form) {
  const Table record = Data(data).species().table(Value(species));
  if (record.absent()) return {};
  const Table context = Table::make({{"species"_n, species},
                                     {"side"_n, sideName(side)},
                                     {"kind"_n, kind},
                                     {"mon"_n, mon},
                                     {"trueColor"_n, record.get("trueColor"_n).truthy()},
                                     {"data"_n, data}});
  const Value own = record.get(side == Side::back ? "spriteBack"_n : "spriteFront"_n);
  return askMods(SPECIES_HOOK, form ? form : pathIn(own), context);
}

SpritePath Sprites::playerPath(const Table& data, Side side, const PlayerPicOptions& options) {
  return playerPic(ownPlayerPath(data, side, options), Table::make({{"side"_n, sideName(side)},
                                                                    {"kind"_n, options.kind},
                                                                    {"demo"_n, options.demo},
                                                                    {"tobrinDemo"_n, options.tobrinDemo},
                                                                    {"battle"_n, options.battle},
                                                                    {"trueColor"_n, false},
                                                                    {"data"_n, data}}));
}

SpritePath Sprites::playerPic(const std::optional<std::string>& path, Table context) {
  if (context.absent()) context = Table::make();
  with(context, {{"side"_n, sideName(context.get("side"_n).is("back") ? Side::back : Side::front)},
                 {"kind"_n, context.get("kind"_n).text("battle")},
                 {"demo"_n, context.get("demo"_n).truthy()},
                 {"tobrinDemo"_n, context.get("tobrinDemo"_n).truthy()}});
  return askMods(PLAYER_HOOK, path, context);
}

std::optional<std::string> Sprites::iconPath(const Table& data, const Table& mon,
                                             const std::optional<std::string>& vanillaPath, const Value& name) {
  if (!Runtime::wantsHook(ICON_HOOK)) return vanillaPath;
  const Table context = Table::make(
      {{"species"_n, mon.get("species"_n)}, {"mon"_n, mon}, {"name"_n, name}, {"data"_n, data}, {"kind"_n, "icon"}});
  const Value answer = Runtime::call(ICON_HOOK, Runtime::unchanged, {vanillaPath ? *vanillaPath : Value(), context})[0];
  if (!answer.truthy()) return std::nullopt;
  const std::optional<std::string> own = pathIn(answer);
  return own ? own : vanillaPath;
}

}  // namespace kirvane
