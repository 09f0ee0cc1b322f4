#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace kirvane {

// Makes a ZIP archive whose entries are stored as they are. It has no dates: the same entries give the same bytes.
class SkinZip {
 public:
  struct Entry {
    std::string name, data;
  };
  static std::string encode(const std::vector<Entry>& entries);
  // How many entries an archive says it has; whoever looks for one of them compares it with all.
  static int countOf(std::string_view archive);
};

}  // namespace kirvane
