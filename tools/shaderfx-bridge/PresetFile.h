#pragma once
#include <map>

#include "SourceFile.h"

namespace bridge {

// The assignments of a ".slangp" file, laid over those of the files that it refers to.
class PresetFile {
 public:
  explicit PresetFile(const Path& path);

  std::optional<std::string> text(const std::string& key) const;
  std::optional<double> number(const std::string& key) const;  // refuses what is there but is no number
  bool flag(const std::string& key) const;
  Path path(const std::string& key) const;  // from the folder of the file that assigns it; refuses a missing one
  std::vector<std::string> names(const std::string& key) const;  // parted by semicolons

 private:
  struct Assigned {
    std::string value;
    Path in;
  };
  void read(const Path& path, SourceReader& reader);
  std::map<std::string, Assigned> values_;
};

}  // namespace bridge
