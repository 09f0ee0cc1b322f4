#pragma once
#include <gtest/gtest.h>

#include <set>
#include <utility>

#include "base/FileStore.h"

namespace kirvane {

// A disk that goes wrong from one of its changes on. A write that goes wrong leaves half of the bytes,
// unless it replaces files whole, as the real stores do.
class FaultyDisk : public MemoryStore {
 public:
  enum class Fault { powerCut, fullDisk, oneFailure, silentLoss };
  void failAt(int step, Fault fault) { stepsLeft_ = step, fault_ = fault; }
  // False when the fault never came, as there were fewer steps.
  bool mend() { return std::exchange(stepsLeft_, INT32_MAX) < 0; }

  Result<void> write(const std::string& path, std::string_view bytes) override {
    if (!failsNow()) return MemoryStore::write(path, bytes);
    if (fault_ == Fault::silentLoss) return {};
    if (!replacesWhole && (fault_ != Fault::powerCut || stepsLeft_ == -1))
      (void)MemoryStore::write(path, bytes.substr(0, bytes.size() / 2));
    return Failure{"the disk fails"};
  }
  Result<void> remove(const std::string& path) override {
    const bool fails = failsNow() && (fault_ == Fault::powerCut || fault_ == Fault::oneFailure);
    return fails ? Failure{"the disk fails"} : MemoryStore::remove(path);
  }

  Result<std::string> read(const std::string& path) override {
    return unreadable.contains(path) ? Failure{"the disk fails"} : MemoryStore::read(path);
  }

  void put(const std::string& path, const std::string& text) {
    ASSERT_TRUE(createFolder(parentOf(path)) && MemoryStore::write(path, text));
  }
  std::string text(const std::string& path) { return read(path).valueOr("no file"); }

  bool replacesWhole = false;
  std::set<std::string> unreadable;

 private:
  bool failsNow() { return --stepsLeft_ == -1 || (stepsLeft_ < 0 && fault_ != Fault::oneFailure); }
  int stepsLeft_ = INT32_MAX;
  Fault fault_ = Fault::powerCut;
};

}  // namespace kirvane
