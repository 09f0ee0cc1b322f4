#pragma once
#include <functional>
#include <optional>

#include "base/Value.h"

namespace kirvane {

// The engine's own records of one registry, in the order in which they are registered. Each registry has one such set,
// so a handler is the same Function wherever it is copied to.
class BuiltInRecords {
 public:
  explicit BuiltInRecords(const char* kind = "record") : kind_(kind) {}  // what the log calls one of them
  void add(const std::string& id, const Table& record) {
    byId_.set(Value(id), record);
    inOrder_.emplace_back(id, record);
  }
  const std::vector<std::pair<std::string, Table>>& inOrder() const { return inOrder_; }
  const Table& byId() const { return byId_; }
  // Where the dataset has merged records, they alone count: a mod may have removed one of ours.
  Table find(const Table& merged, std::string_view id) const {
    return (merged.absent() ? byId_ : merged).table(Value(id));
  }
  // Ours stands in where there is no merged one, so a mod cannot take it away.
  Table findOrOurs(const Table& merged, std::string_view id) const;

  // Calls a function of a record, which a mod may have written. Where that has failed, or its answer won't do, the same
  // function of our record of that id serves. Nothing when the record has none.
  using Review = std::function<bool(const Values& answer)>;  // of a mod's function, also when it has failed: of nothing
  std::optional<Values> call(const Table& record, std::string_view id, const Name& field, const Values& arguments,
                             const Review& willDo = {}) const;

 private:
  const char* kind_;
  std::vector<std::pair<std::string, Table>> inOrder_;
  Table byId_ = Table::make();
};

}  // namespace kirvane
