/*
 * Finds, decodes and shares pictures, and lets loaded mods put theirs in place of the generated
 * ones. `image` resolves a path to the file that wins and caches under that resolved path. A new
 * loader or another file store goes through `invalidate`, which empties the cache and raises the
 * revision before it runs the registered hooks, so a hook that asks for a picture again gets a
 * fresh one.
 */
#include "core/Assets.h"

#include <unordered_map>

#include "base/Logger.h"
#include "host/Files.h"

namespace kirvane {
namespace {

constexpr std::string_view GENERATED = "assets/generated/";

using Hooks = std::vector<std::function<void()>>;

struct State {
  std::unordered_map<std::string, Image> images;
  Hooks invalidateHooks, releaseHooks, storeHooks;
  Assets::LoadedMods loaded;
  FileStore* files = nullptr;
  unsigned revision = 0;
};

// Made at first use, so a cache may register even while statics are still being set up.
State& state() {
  static State all;
  return all;
}

void runAll(const Hooks& hooks) {
  // A hook may bring a cache to life that registers in turn.
  for (const auto& hook : Hooks(hooks)) {
    try {
      hook();
    } catch (const std::exception& error) {
      Logger::debug("assets: a cache could not be emptied: %s", error.what());
    }
  }
}

PixelData readPicture(const std::string& path) {
  const auto bytes = Assets::files().read(path);
  auto pixels = bytes ? PixelData::decode(*bytes) : bytes.failure();
  if (!pixels) throw Error(formatText("could not load image %s: %s", path, pixels.message()));
  return std::move(*pixels);
}

}  // namespace

bool Assets::exists(const std::string& path) {
  return files().info(path).has_value();
}

// With mods a and b loaded in that order, "assets/generated/battle/x.png" is sought as
// battle/x.png in b's overrides, then a's, then in the derived art of b, then of a. So an override
// of any mod beats derived art of a later one.
std::string Assets::resolve(const std::string& path) {
  if (!state().loaded || !path.starts_with(GENERATED)) return path;
  const std::string rest = path.substr(GENERATED.size());
  const std::vector<ModFolder> mods = state().loaded();
  for (auto mod = mods.rbegin(); mod != mods.rend(); ++mod)
    if (std::string own = mod->path + "/overrides/" + rest; exists(own)) return own;
  for (auto mod = mods.rbegin(); mod != mods.rend(); ++mod)
    if (std::string derived = "save/mod-derived/" + mod->id + "/" + rest; exists(derived)) return derived;
  return path;
}

Image Assets::image(const std::string& path) {
  const std::string resolved = resolve(path);
  auto& images = state().images;
  // An empty picture does not count as known and is read again.
  if (const auto known = images.find(resolved); known != images.end() && known->second) return known->second;
  const Image loaded(readPicture(resolved));
  return images[resolved] = loaded;
}

PixelData Assets::imageData(const std::string& path) {
  return readPicture(resolve(path));
}

Image Assets::unshadowedImage(const std::string& path) {
  try {
    return Image(readPicture(path));
  } catch (const std::exception& error) {
    Logger::debug("%s", error.what());
    return {};
  }
}

void Assets::registerCache(CacheHooks hooks) {
  // Empty hooks are not stored, so `runAll` meets none.
  if (hooks.invalidate) state().invalidateHooks.push_back(std::move(hooks.invalidate));
  if (hooks.release) state().releaseHooks.push_back(std::move(hooks.release));
  if (hooks.otherStore) state().storeHooks.push_back(std::move(hooks.otherStore));
}

void Assets::invalidate() {
  state().images.clear();
  ++state().revision;
  runAll(state().invalidateHooks);
}

void Assets::releaseSession() {
  // Comes before the clearing, after which the pictures could no longer be reached from here.
  for (auto& [path, image] : state().images)
    if (image) image.release();
  state().images.clear();
  ++state().revision;
  runAll(state().releaseHooks);
}

unsigned Assets::revision() {
  return state().revision;
}

void Assets::installLoader(LoadedMods loaded) {
  state().loaded = std::move(loaded);
  invalidate();
}

FileStore& Assets::files() {
  return state().files ? *state().files : Files::game();
}

void Assets::readFrom(FileStore* files) {
  // Switched before the hooks run, so one that reloads at once reads from the new store.
  state().files = files;
  runAll(state().storeHooks);
  invalidate();
}

Image Assets::optionalImage(const std::string& path) {
  try {
    return image(path);
  } catch (const std::exception& error) {
    Logger::debug("%s", error.what());
    return {};
  }
}

}  // namespace kirvane
