#pragma once
#include "base/FileStore.h"
#include "core/GameVersion.h"
#include "mods/content/Registries.h"

namespace kirvane {

// One edition's generated modules, for all views of it. Each is decoded when it is first needed, within limits. One
// that is unsound rejects them all; so does a record that fails its schema.
class ViewedDataset {
 public:
  // Where the files lie, and which modules there are.
  struct Plan {
    std::string prefix;
    std::vector<std::string> modules;
    bool operator==(const Plan&) const = default;
  };
  static Result<std::string> prefixOf(const EditionRecord& edition, FileStore& files);  // fails unless it is imported
  static Result<Plan> planOf(const EditionRecord& edition, const std::string& prefix, FileStore& files);

  ViewedDataset(const EditionRecord& edition, FileStore& files, Plan plan)
      : edition_(edition), files_(files), plan_(std::move(plan)) {}

  const EditionRecord& edition() const { return edition_; }
  FileStore& files() const { return files_; }
  const Plan& plan() const { return plan_; }
  bool usable() const { return !unavailable_ && !invalid_; }
  void retire() { unavailable_ = true; }
  // It was rejected, and under this plan the file at fault is still the same.
  bool staysRejected(const Plan& plan) const;

  // Looks at the cache again, and reads every loaded module's file again: nobody may see one that is half replaced.
  bool ready();
  // Once it is ready. Null when that has rejected it. Whoever reads holds them, as a read may reject it too.
  std::shared_ptr<Registries> registries();
  // A record as it may be served: absent when there is none, or when it fails its schema.
  Value checked(const Registry& registry, const std::string& id);

 private:
  struct Rejection {
    std::string module;
    std::optional<std::string> bytes;
  };
  std::string moduleOf(const std::string& root) const;
  std::optional<std::string> bytesOf(const Plan& plan, const std::string& module) const;
  Table root(const std::string& key);
  void reject(const std::string& detail, const std::string& module = "", std::optional<std::string> bytes = {});
  void forget();

  const EditionRecord& edition_;
  FileStore& files_;
  Plan plan_;
  std::map<std::string, std::string> moduleCache_;  // the bytes that `data_` was made of
  Table data_ = Table::make();
  std::shared_ptr<Registries> registries_;
  std::optional<Rejection> invalid_;
  bool unavailable_ = false;
};

// What one module, and one record that is served, may come to.
struct DatasetLimits {
  static constexpr size_t MODULE_BYTES = 8 << 20, ALL_BYTES = 48 << 20, STRING_BYTES = 2 << 20;
  static constexpr size_t DEPTH = 64, VALUES = 500'000, ENTRIES = 250'000;
};

}  // namespace kirvane
