#pragma once
#include "SourceFile.h"

namespace bridge {

struct Parameter {
  std::string id, description;
  double initial, minimum, maximum, step;
};

// A ".slang" file with all that it includes, parted into its two stages.
struct SlangSource {
  explicit SlangSource(const Path& path);

  std::string vertex, fragment;
  std::optional<std::string> name;  // by which later passes read this one's output
  std::string format;
  std::vector<Parameter> parameters;

 private:
  void read(const Path& path, SourceReader& reader);
  bool takePragma(std::string_view line);
  void addParameter(std::string_view line);
  void append(std::string_view line);
  bool inVertex_ = true, inFragment_ = true;
};

}  // namespace bridge
