#pragma once
#include <variant>

#include "mods/services/StoredValue.h"

namespace kirvane {

// A mod's `storage`: tables and bytes under keys, kept for one playthrough of one edition. Each operation takes the
// game whose save says which, and tells a failure as nil or false, a code and a message.
class Storage : public std::enable_shared_from_this<Storage> {
 public:
  static constexpr size_t MAX_BYTES = 512 * 1024 * 1024;
  explicit Storage(std::string modId);  // raises for an id that can't name a folder
  static std::string folderOf(const std::string& edition, const std::string& playthrough);  // of all mods
  static Result<void> copyAll(FileStore& files, const std::string& from, const std::string& to);
  Table face();

  Values context(const Table& game);
  Values selected(const Table& game);  // at the title screen: all of these for the selected slot, without the game
  Values write(const Table& game, const Value& key, const Value& value);
  Values read(const Table& game, const Value& key) { return fetch(game, key, Holds::table); }
  Values writeBytes(const Table& game, const Value& key, const Value& bytes);
  Values readBytes(const Table& game, const Value& key) { return fetch(game, key, Holds::bytes); }
  Values list(const Table& game, const Value& prefix);
  Values remove(const Table& game, const Value& key);

 private:
  using Holds = StoredValue::Holds;
  std::variant<std::string, Refusal> folderFor(const Table& game) const;
  std::variant<std::string, Refusal> pathFor(const Table& game, const Value& key) const;
  Values fetch(const Table& game, const Value& key, Holds holds) const;

  std::string modId_;
};

}  // namespace kirvane
