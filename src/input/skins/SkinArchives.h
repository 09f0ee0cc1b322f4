#pragma once
#include "base/Result.h"
#include "input/skins/Skin.h"

namespace kirvane {

// How skins come into the player's folder and leave it.
class SkinArchives {
 public:
  static constexpr const char* PDF_ONLY_MESSAGE =
      "This skin uses PDF artwork with no extractable image. Ask the author for a PNG version.";

  // All but letters, digits, ".", "_" and "-" become "_".
  static std::string plainName(std::string name);

  struct Installed {
    std::string id;
    std::vector<std::string> warnings;
    std::string fault = {};  // why it can't be shown; it stays, and is listed as broken
  };
  // Under its name, or with a number behind it when another skin has that. One that is refused leaves nothing behind.
  static Result<Installed> installArchive(const std::string& name, std::string_view data);
  static Result<void> remove(const std::string& id);

  // `missing` has the pictures that can't be read, or lie outside the skin; they stop nothing.
  struct Written {
    std::string path;  // in the save folder
    std::vector<std::string> missing, warnings;
  };
  static Result<Written> exportAs(SkinFormat format, const SkinRecord& skin);
  // As a folder in our own format, where the skin lives from then on.
  static Result<Written> saveTo(SkinRecord& skin, const std::string& id);
  // Gives the path for the skin to name. A skin that doesn't live in its own folder yet is saved there first.
  static Result<std::string> importImage(SkinRecord& skin, const std::string& name, std::string_view data);
};

}  // namespace kirvane
