#pragma once
#include <functional>
#include <string>
#include <vector>

#include "base/FileStore.h"
#include "host/graphics/Image.h"

namespace kirvane {

// A loaded mod, as far as its pictures are concerned.
struct ModFolder {
  std::string id;
  std::string path;  // its folder among the game's files
};

// The one door to the files of the cache, which mods may shadow with their own, and the one place that tells whoever
// keeps something made of them, a picture or a sound, when they change and when the session ends. Main thread only.
class Assets {
 public:
  static bool exists(const std::string& path);  // exactly this path, a file or a folder
  // Where a picture is loaded from: a mod's overrides folder, then art that a mod derived, then the path itself. Only
  // paths below "assets/generated/" can be shadowed.
  static std::string resolve(const std::string& path);

  // One shared picture for each resolved path. It asks every mod's folders each time, so what draws in every frame
  // keeps its pictures and registers to drop them. Raises Error when there is no such picture.
  static Image image(const std::string& path);
  static PixelData imageData(const std::string& path);  // read anew each time; raises likewise
  // For whoever can do without: none, and a line in the log, instead of a raise.
  static Image optionalImage(const std::string& path);
  // Likewise, but from exactly this path, which no mod shadows, and not shared.
  static Image unshadowedImage(const std::string& path);

  // Whoever keeps something made of replaceable files registers once, for good. A hook that raises stops no other.
  struct CacheHooks {
    std::function<void()> invalidate;  // the files may be others now: forget, but free nothing that may still be held
    std::function<void()> release;     // the session ends: free what is on the graphics card
    std::function<void()> otherStore;  // `readFrom`: even the files that no mod can shadow are others
  };
  static void registerCache(CacheHooks hooks);
  static void invalidate();
  static void releaseSession();
  // Counts both, for whoever does not live long enough to register.
  static unsigned revision();

  // Gives the loaded mods in the order of their loading, and is asked anew at each look-up: the last one wins. None
  // takes the mods off the search path. Either way everything is invalidated.
  using LoadedMods = std::function<std::vector<ModFolder>()>;
  static void installLoader(LoadedMods loaded = {});

  // The game's files, unless another store stands in for them; null brings them back.
  static FileStore& files();
  static void readFrom(FileStore* files);
};

}  // namespace kirvane
