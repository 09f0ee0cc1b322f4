#pragma once
#include <set>

#include "base/Result.h"
#include "mods/content/FieldType.h"

namespace kirvane {

class Registry;

// What is wrong with a record that was taken, and whose it is.
struct ContentProblem {
  std::string owner, message;
};
using ContentProblems = std::vector<ContentProblem>;

// One registry as one generation has it: how writes add up, what they must look like, and where they land.
struct RegistrySpec {
  enum class Semantics {
    record,  // one value for each id; a patch replaces lists
    deep,    // to register is to patch, and lists grow
    compose  // each id collects a chain of contributions
  };
  enum class Verb { register_, override, patch, remove };

  std::string name = {};
  Semantics semantics = Semantics::record;
  std::string target = {};  // a dotted path in the dataset; empty when nothing is merged
  bool gated = false;       // it has a target in the other generation only, so writes are dropped and reported

  std::optional<FieldType> value = {};  // of every id
  schema::Members keys = {};            // or of these ids; any other is a mod's own data
  // A rule across members, for a whole value that fits its type. Gives what is wrong, or an empty text.
  std::string (*extra)(const std::string& id, const Value& value) = nullptr;

  // For ids that are not simply the keys of the target. `write` gives the records that it had to leave out.
  Value (*baseAt)(const Table& node, const std::string& id) = nullptr;
  std::vector<std::string> (*baseIds)(const Table& node) = nullptr;
  ContentProblems (*write)(Table node, const Registry& registry) = nullptr;

  std::set<std::string> reservedIds = {};  // keys of the target that are no records: neither read nor written
  std::string useInstead = {};             // for a deprecated registry

  // Fails with all findings in one line.
  Result<void> check(const std::string& id, const Value& written, Verb verb) const;
  std::vector<RecordReference> refsFor(const std::string& id, const Value& record) const;

  Value baseValue(const Table& node, const std::string& id) const;
  std::vector<std::string> idsIn(const Table& node) const;
};

// Those keys of a table that can be ids, in byte order.
std::vector<std::string> textKeys(const Table& table);

}  // namespace kirvane
