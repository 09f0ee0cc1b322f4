#pragma once
#include <algorithm>

#include "base/FileStore.h"
#include "save/GuardedFile.h"
#include "save/Playthrough.h"

namespace kirvane {

// The files of one key of a mod's storage, as a table or as bytes. They are the three of a GuardedFile, but a write
// that fails leaves the old value in force, and nothing is logged: the mod is told.
class StoredValue {
 public:
  enum class Holds { table, bytes };
  static const char* ending(Holds holds) { return holds == Holds::table ? ".lua" : ".bin"; }

  StoredValue(FileStore& files, const std::string& path, Holds holds)
      : files_(files), copies_(files, path + ending(holds)), holds_(holds) {}
  bool exists() const {  // as far as can be seen
    return std::ranges::any_of(copies_.copies(), [&](const auto& path) { return files_.info(path).has_value(); });
  }
  Result<void> remove() const { return copies_.remove(); }

  Value read() const;  // absent when no copy is good. One that stands in for the main file takes its place
  std::optional<Refusal> write(const std::string& body) const;

 private:
  Value valueOf(const Result<std::string>& body) const;
  bool has(const std::string& path, const std::string& body) const;
  std::optional<Refusal> put(const std::string& path, const std::string& body, const char* verb,
                             const char* copy) const;
  void finish(const std::string& body) const;

  FileStore& files_;
  GuardedFile copies_;
  Holds holds_;
};

}  // namespace kirvane
