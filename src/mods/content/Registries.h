#pragma once
#include "mods/content/Registry.h"

namespace kirvane {

// One Registry of each name over one dataset: a loader's, or those of a view of another edition.
class Registries {
 public:
  // Gives what the dataset has under a top-level key, so that a view can read its modules when they are first needed.
  using Roots = std::function<Table(const std::string& key)>;
  Registries(int generation, const Roots& roots);
  Registries(int generation, const Table& data);

  int generation() const { return generation_; }
  Registry& operator[](const std::string& name);  // also by a former name; raises for an unknown one
  std::map<std::string, Registry>& byName() { return registries_; }

  void rollback(const std::string& owner);
  void keepWhatIsLent(const std::string& owner);  // once its entry has ended well: others may have written there since
  void freeze();

  std::map<std::string, std::string, std::less<>> owners() const;  // of all records that mods have written, by id

  // Ids that mods' records name and nobody has, and ids that a mod removed while the dataset's records still name them.
  ContentProblems crossValidate() const;

 private:
  void findDangling(const Registry& registry, ContentProblems& problems) const;
  void findOrphaned(const Registry& registry, ContentProblems& problems) const;

  int generation_;
  std::map<std::string, Registry> registries_;
};

}  // namespace kirvane
