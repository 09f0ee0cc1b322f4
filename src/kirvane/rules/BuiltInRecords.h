#pragma once
#include "base/Value.h"

namespace kirvane {

// The engine's own records of one registry, in the order in which they are registered. Each registry has one such set,
// so a handler is the same Function wherever it is copied to.
class BuiltInRecords {
 public:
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

 private:
  std::vector<std::pair<std::string, Table>> inOrder_;
  Table byId_ = Table::make();
};

}  // namespace kirvane
