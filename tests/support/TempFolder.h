#pragma once
#include "host/Files.h"

namespace kirvane {

// The folder of the build that made this program. Raises while the game's package is not there.
const std::string& buildFolder();

// A fresh folder of the machine that goes, with all in it, when the test ends.
class TempFolder : public DiskFiles {
 public:
  TempFolder();
  ~TempFolder() override;
  TempFolder(const TempFolder&) = delete;
  std::string pathOf(const std::string& inside) const { return folder() + "/" + inside; }
  void put(const std::string& path, std::string_view bytes);  // with the folders on the way; raises
};

// Opens the game's files with a save folder of their own, and closes them when the test ends.
class TempGameFiles {
 public:
  explicit TempGameFiles(const std::string& package = buildFolder() + "/assets");
  ~TempGameFiles();
  TempFolder saves;
};

// Sets a variable of the environment, or takes it away, until the test ends.
class TempVariable {
 public:
  TempVariable(const char* name, const std::optional<std::string>& value);
  ~TempVariable();
  TempVariable(const TempVariable&) = delete;

 private:
  const char* name_;
  std::optional<std::string> before_;
};

}  // namespace kirvane
