#pragma once
#include "base/Result.h"
#include "input/skins/Skin.h"

namespace kirvane {

struct SkinListEntry {
  std::string id;
  std::string root;  // its folder, or where its archive is mounted
  SkinSource source = SkinSource::user;
  std::string archive;  // empty for a folder
};

// The skins that there are: the player's, as folders or archives, and those that ship with the game.
class SkinLibrary {
 public:
  static constexpr const char *BUNDLED_ROOT = "assets/skins", *USER_ROOT = "skins", *EXPORT_ROOT = "skins/_export";

  // It names one folder of a root, and none of ours, which begin with "_".
  static bool isId(const std::string& id);
  static std::optional<std::string> archiveId(const std::string& name);  // of "NAME.zip" and "NAME.deltaskin"

  // Looks afresh each time; by id. One of the player's hides a shipped one of its id.
  static std::vector<SkinListEntry> list();
  static std::optional<SkinListEntry> find(const std::string& id);
  static Result<SkinRecord> load(const std::string& root, const std::string& id);
  static Result<SkinRecord> select(const std::string& id);  // finds and loads it
  static bool holdsSkin(const std::string& root);
  static bool applyImageAspect(SkinPage& page);  // unless its file has stated one

  // Where the archive's files appear. It stays open until it is unmounted, which must come before it is changed.
  static std::optional<std::string> mount(const std::string& archive, const std::string& id);
  static void unmount(const std::string& id);
};

}  // namespace kirvane
