/*
 * Copies a value into a tree that belongs to no script heap, and builds it anew on the other side.
 * `of` walks the value depth first, and a refusal at any level is thrown up to it and comes back
 * as a `Refused`. `value` makes the reverse trip and gives nil where no content was set.
 */
#include "mods/services/PlainData.h"

#include <algorithm>

#include "base/Object.h"
#include "base/text/Format.h"

namespace kirvane {

namespace {

// A host object counts as a handle whatever kind it reports, so even one of kind table is refused,
// not copied.
Kind kindAsCarried(const Value& value) {
  return Object::of(value) ? Kind::handle : value.kind();
}

// Coroutines are the only handles that mods can make.
const char* carriedTypeName(const Value& value) {
  return value.kind() == Kind::handle ? "thread" : kindName(kindAsCarried(value));
}

bool isCode(const Value& value) {
  return kindAsCarried(value) == Kind::function || kindAsCarried(value) == Kind::handle;
}
bool isKey(const Value& value) {
  return value.kind() == Kind::text || value.kind() == Kind::number;
}

}  // namespace

struct PlainData::Copy {
  Code code;
  std::vector<Table> path = {};
  PlainData copied(const Value& value);
};

std::variant<PlainData, PlainData::Refused> PlainData::of(const Value& value, Code code) try {
  return Copy{code}.copied(value);
} catch (const Refused& refused) {
  return refused;
}

PlainData PlainData::Copy::copied(const Value& value) {
  PlainData copy;
  const Kind kind = kindAsCarried(value);
  // Comes before the `code` setting is looked at, so a bare function is refused even under
  // `leftOut`.
  if (isCode(value)) throw Refused{formatText("a job cannot carry a %s, only plain data", carriedTypeName(value))};
  if (kind == Kind::boolean) copy.content_ = value.truthy();
  if (kind == Kind::number) copy.content_ = value.number();
  if (kind == Kind::text) copy.content_ = value.text();
  if (kind != Kind::table) return copy;

  // Sixteen tables inside one another pass and the seventeenth is refused.
  if (path.size() == MAX_DEPTH) throw Refused{"a job's data is nested too deeply", true};
  // `path` holds just the tables still open above this one: t.self = t is a cycle, while one table
  // under two keys is copied twice.
  if (std::ranges::any_of(path, [&](const Table& outer) { return outer.is(value); }))
    throw Refused{"a job cannot carry a cycle"};
  Fields& fields = copy.content_.emplace<Fields>();
  for (const auto& [key, member] : path.emplace_back(value).entries()) {
    if (code == Code::leftOut && (!isKey(key) || isCode(member))) continue;
    // With `refused`, {[true] = 1} ends here with `shapeOnly` set, while a function as a member
    // fails in `copied` without it.
    if (!isKey(key)) throw Refused{formatText("a job cannot carry a %s key", carriedTypeName(key)), true};
    fields.emplace_back(copied(key), copied(member));
  }
  path.pop_back();
  return copy;
}

Value PlainData::value() const {
  if (const auto* truth = std::get_if<bool>(&content_)) return *truth;
  if (const auto* number = std::get_if<double>(&content_)) return *number;
  if (const auto* text = std::get_if<std::string>(&content_)) return *text;
  const auto* fields = std::get_if<Fields>(&content_);
  if (!fields) return {};
  Table table = Table::make();
  for (const auto& [key, member] : *fields) table.set(key.value(), member.value());
  return table;
}

}  // namespace kirvane
