/*
 * Lets tests look into the files that an import wrote for one edition. Text files are read on
 * request, while generated modules are decoded once and kept, and a dotted path leads from a
 * module down to a value. The fixture pairs this with the sources of the same edition, so that a
 * test can compare the two.
 */
#pragma once
#include <gtest/gtest.h>

#include "Source.h"
#include "base/text/DataText.h"
#include "base/text/Json.h"
#include "host/DiskFiles.h"
#include "support/Practice.h"

namespace kirvane::cartridge::gen2 {

// What an import made of one edition's cartridge.
class Imported {
 public:
  Imported(FileStore& home, const std::string& edition) : home_(home), edition_(edition) {}
  explicit Imported(const std::string& edition) : Imported(buildsCache(), edition) {}

  std::string file(const std::string& path) const { return home_.read(edition_ + "/" + path).valueOr(""); }
  Table module(const std::string& name) {
    // The lookup creates an absent table for a new name, which marks the module as not yet read.
    Table& read = modules_[name];
    if (read.absent()) read = *DataText::read(file("data/generated/" + name + ".lua"));
    return read;
  }
  // The value at a dotted path that begins with a module's name.
  Value at(std::string_view path) {
    Value value;
    for (bool first = true; !path.empty(); first = false) {
      const std::string key(path.substr(0, path.find('.')));
      path.remove_prefix(std::min(path.size(), key.size() + 1));
      value = first                  ? module(key)
              : std::isdigit(key[0]) ? Table(value).get(std::stoi(key))
                                     : Table(value).get(Value(key));
    }
    return value;
  }

 private:
  static FileStore& buildsCache() {
    static DiskFiles cache(practice::cacheFolder());
    return cache;
  }

  // Only a reference, so the store must outlive this object; the one from buildsCache() is static
  // for that reason.
  FileStore& home_;
  std::string edition_;
  std::map<std::string, Table> modules_;
};

class EachEdition : public testing::TestWithParam<const char*> {
 protected:
  const Sources sources{"tools/cartridge", GetParam()};
  Imported imported{GetParam()};
};

inline const auto SECOND_GENERATION = testing::Values("orvo", "nuvrin", "belmire");

}  // namespace kirvane::cartridge::gen2
