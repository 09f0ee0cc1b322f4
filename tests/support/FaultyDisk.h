#pragma once
#include <gtest/gtest.h>

#include <set>
#include <utility>

#include "base/FileStore.h"

namespace kirvane {

// A disk that goes wrong from one of its changes on, or from one of its reads. A write that goes wrong leaves half of
// the bytes, unless it replaces files whole, as the real stores do.
class FaultyDisk : public MemoryStore {
 public:
  enum class Fault { powerCut, fullDisk, oneFailure, silentLoss, oneRead, fewReads, allReads };
  void failAt(int step, Fault fault) { stepsLeft_ = step, fault_ = fault; }
  // False when the fault never came, as there were fewer steps.
  bool mend() { return std::exchange(stepsLeft_, INT32_MAX) < 0; }

  // A look that fails finds nothing, as on a real disk.
  std::optional<FileInfo> info(const std::string& path) override {
    const auto there = unreadable.contains(path) ? std::nullopt : MemoryStore::info(path);
    return there && there->type == FileInfo::Type::file && failsNow(Step::read) ? std::nullopt : there;
  }
  bool isMissing(const std::string& path) override { return !failsNow(Step::read) && !MemoryStore::info(path); }
  std::vector<std::string> list(const std::string& path) override {
    return failsNow(Step::read) ? std::vector<std::string>() : MemoryStore::list(path);
  }
  using MemoryStore::read;
  Result<std::string> read(const std::string& path) override {
    const bool fails = failsNow(Step::read) || unreadable.contains(path);
    return fails ? Failure{"the disk fails"} : MemoryStore::read(path);
  }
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

  void put(const std::string& path, const std::string& text) {
    ASSERT_TRUE(createFolder(parentOf(path)) && MemoryStore::write(path, text));
  }
  std::string text(const std::string& path) { return read(path).valueOr("no file"); }

  bool replacesWhole = false;
  std::set<std::string> unreadable;

 private:
  enum class Step { change, read };
  bool failsNow(Step step = Step::change) {
    const bool strikesReads = fault_ == Fault::oneRead || fault_ == Fault::fewReads || fault_ == Fault::allReads;
    const bool once = fault_ == Fault::oneFailure || fault_ == Fault::oneRead;
    if (strikesReads != (step == Step::read)) return false;
    const int lasts = once ? 1 : fault_ == Fault::fewReads ? 5 : INT32_MAX;
    return --stepsLeft_ < 0 && stepsLeft_ >= -lasts;
  }
  int stepsLeft_ = INT32_MAX;
  Fault fault_ = Fault::powerCut;
};

}  // namespace kirvane
