#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

// An id that a record names, and where: "kirvane.PECKIT.types[1]".
struct RecordReference {
  std::string registry, ref, path;
};

// What a value that a mod writes must look like. Types are put together from those in `schema` below. They hold
// nothing of the heap and never change, so all loaders share them.
class FieldType {
 public:
  enum class Mode { full, patch };  // a patch may leave members out, and unset them
  class Rule;
  explicit FieldType(std::shared_ptr<const Rule> rule) : rule_(std::move(rule)) {}

  const std::string& desc() const;  // as findings quote it
  // A line for each thing that is wrong with a whole value. Runs no mod code.
  std::vector<std::string> check(const Value& value, const std::string& path, Mode mode) const;
  std::vector<RecordReference> references(const Value& value, const std::string& path) const;

 private:
  std::shared_ptr<const Rule> rule_;
};

// Pictures and other objects are tables too, but have no members to judge or merge.
bool isPlainTable(const Value& value);

namespace schema {

using Members = std::map<std::string, FieldType>;

FieldType leaf(std::string desc, std::function<bool(const Value&)> accepts);
FieldType ofKind(Kind kind);

inline const FieldType str = ofKind(Kind::text), num = ofKind(Kind::number), boolean = ofKind(Kind::boolean),
                       fn = ofKind(Kind::function);
inline const FieldType any = leaf("any value", [](const Value&) { return true; });
inline const FieldType path = leaf("file path", [](const Value& value) { return !value.text().empty(); });

FieldType integer(int min, std::optional<int> max = {});
inline const FieldType byte = integer(0, 255);
FieldType numRange(double min, double max);
FieldType oneOf(std::vector<std::string> values);
// Whether the id exists is asked only when all mods have run, so that one may name what a later one adds.
FieldType id(std::string registry);

FieldType opt(FieldType inner);   // for a member that may be absent
FieldType list(FieldType inner);  // or rows under __append and __prepend; a row is whole even in a patch
FieldType map(FieldType key, FieldType value);
FieldType anyOf(std::vector<FieldType> alternatives);

// Records differ in what they do with a member that they don't list. A near miss is one that differs from a listed one
// only in case and underscores.
FieldType fields(Members members);     // keeps it, but for a near miss in a patch
FieldType rec(Members members);        // as a whole value keeps it, but for a near miss; further inside refuses it
FieldType strictRec(Members members);  // refuses it
FieldType partial(Members members);    // keeps it

// For records that have much in common. The second's member stands where both list one.
Members operator+(Members common, const Members& own);

}  // namespace schema

}  // namespace kirvane
