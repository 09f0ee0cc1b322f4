#pragma once
#include <string>
#include <vector>

namespace kirvane {

// Makes a ZIP archive whose entries are stored as they are. It has no dates: the same entries give the same bytes.
class SkinZip {
 public:
  struct Entry {
    std::string name, data;
  };
  static std::string encode(const std::vector<Entry>& entries);
};

}  // namespace kirvane
