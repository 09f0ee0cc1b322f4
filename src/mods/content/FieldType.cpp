/*
 * Judges a written value against a tree of rules and gathers the record ids it names. A FieldType
 * is a shared handle on one immutable Rule, and composite rules hold further FieldTypes, so a walk
 * goes down value and rules together and extends the path as it goes. Checking adds a line to one
 * shared list for whatever is wrong, while collecting adds references along the same tree. The
 * functions in `schema` are the way to build these rules, whose classes stay private to this file.
 */
#include "mods/content/FieldType.h"

#include <algorithm>
#include <cmath>

#include "base/Merge.h"
#include "base/Object.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/Join.h"

namespace kirvane {

bool isPlainTable(const Value& value) {
  return value.kind() == Kind::table && !Object::of(value);
}

// The contract between rules: `examine` returns false when the value as a whole doesn't fit and
// leaves the wording to `check`; it returns true when the outer shape fits, even if it has added
// findings about what is inside. A rule that did both would report one fault twice.
class FieldType::Rule {
 public:
  using Findings = std::vector<std::string>;
  using References = std::vector<RecordReference>;
  // Rules that go down into members or rows build a new Place without `top`, so it falls back to
  // false there. Optional and union rules hand their Place on as it is, so a record wrapped in
  // them still counts as the top.
  struct Place {
    std::string path;
    Mode mode;
    bool top = false;  // the whole of what is written
  };

  explicit Rule(std::string desc) : desc(std::move(desc)) {}
  virtual ~Rule() = default;
  static const Rule& of(const FieldType& type) { return *type.rule_; }

  // The deletion marker is settled here, before `examine`, so it fits any type in a patch, even a
  // required member, and is a mismatch in a full value. Go through `check` for nested values, or
  // the marker reaches a rule that doesn't expect it.
  void check(const Value& value, const Place& place, Findings& found) const {
    const bool fits = value.is(Merge::DELETE()) ? place.mode == Mode::patch : examine(value, place, found);
    if (!fits) found.push_back(mismatch(place.path, desc, value));
  }
  // A trial run: the findings go to a list of its own and are dropped, so a failed try leaves
  // nothing in the caller's.
  bool passes(const Value& value, const Place& place) const {
    Findings found;
    check(value, place, found);
    return found.empty();
  }
  // False when the value as a whole is of another type; what is wrong inside it is added to `found`.
  virtual bool examine(const Value& value, const Place& place, Findings& found) const = 0;
  // Rules that name no records keep this default; a rule that contains others has to pass the call
  // on, or the references below it are lost.
  virtual void collect(const Value&, const std::string& /*path*/, References&) const {}
  virtual bool optional() const { return false; }

  // Fixed at construction, since outer rules build their own from it: a list of `integer 0..255`
  // reads "list of integer 0..255".
  const std::string desc;

 protected:
  static std::string mismatch(const std::string& path, const std::string& expected, const Value& value) {
    return formatText("%s: expected %s, got %s", path, expected, quoted(value));
  }

 private:
  // Text is put in quotes so that a finding tells the text "5" from the number 5.
  static std::string quoted(const Value& value) {
    if (value.kind() == Kind::table) return isPlainTable(value) ? "table" : "userdata";
    return value.kind() == Kind::text ? formatText("%q", value) : value.shown();
  }
};

const std::string& FieldType::desc() const {
  return rule_->desc;
}

std::vector<std::string> FieldType::check(const Value& value, const std::string& path, Mode mode) const {
  Rule::Findings found;
  rule_->check(value, {path, mode, true}, found);
  return found;
}

std::vector<RecordReference> FieldType::references(const Value& value, const std::string& path) const {
  Rule::References found;
  rule_->collect(value, path, found);
  return found;
}

namespace schema {

namespace {

using Rule = FieldType::Rule;
using Mode = FieldType::Mode;

// `Made` is named by the caller and the arguments go to its constructor; the result is held as a
// const Rule from then on.
template <class Made, class... Arguments>
FieldType typeOf(Arguments&&... arguments) {
  return FieldType(std::make_shared<Made>(std::forward<Arguments>(arguments)...));
}

class LeafRule : public Rule {
 public:
  LeafRule(std::string desc, std::function<bool(const Value&)> accepts)
      : Rule(std::move(desc)), accepts_(std::move(accepts)) {}
  bool examine(const Value& value, const Place&, Findings&) const override { return accepts_(value); }

 private:
  std::function<bool(const Value&)> accepts_;
};

// Asks only for text that isn't empty. Whether the registry has the id is left to
// Registries::crossValidate, which gets it through `collect`.
class IdRule : public Rule {
 public:
  // The base is built before `registry_`, so the description is made while the string is still
  // intact. The other rules here rely on the same order when they move their arguments into
  // members.
  explicit IdRule(std::string registry) : Rule(registry + " id"), registry_(std::move(registry)) {}
  bool examine(const Value& value, const Place&, Findings&) const override { return !value.text().empty(); }
  void collect(const Value& value, const std::string& path, References& found) const override {
    if (value.kind() == Kind::text) found.push_back({registry_, value.text(), path});
  }

 private:
  std::string registry_;
};

// Judges and describes just as the inner rule does; what differs is `optional`, which RecordRule
// asks when a member is absent and when it marks a name with "?". It calls the inner `examine`,
// not `check`, because its own `check` has dealt with the marker and will word a mismatch.
class OptionalRule : public Rule {
 public:
  explicit OptionalRule(FieldType inner) : Rule(inner.desc()), inner_(std::move(inner)) {}
  bool examine(const Value& value, const Place& place, Findings& found) const override {
    return of(inner_).examine(value, place, found);
  }
  void collect(const Value& value, const std::string& path, References& found) const override {
    of(inner_).collect(value, path, found);
  }
  bool optional() const override { return true; }

 private:
  FieldType inner_;
};

class ListRule : public Rule {
 public:
  explicit ListRule(FieldType row) : Rule("list of " + row.desc()), row_(std::move(row)) {}

  bool examine(const Value& value, const Place& place, Findings& found) const override {
    if (!isPlainTable(value)) return false;
    if (!Merge::isWrapper(value)) {
      // A bare list is taken in a patch as well as in a full value, and an empty one passes.
      checkRows(Table(value), place.path, found);
      return true;
    }
    // Either end may be left out. One that is given has to be an empty table or an array, and a
    // fault in it is reported under the end's own path, such as "moves.__append[2]" for its second
    // row.
    for (const Name& end : {"__prepend"_n, "__append"_n}) {
      const Value given = Table(value).get(end);
      const Table rows(given);
      const std::string path = place.path + "." + end.text();
      if (isPlainTable(rows) && (rows.empty() || Merge::isArray(rows)))
        checkRows(rows, path, found);
      else if (!given.absent())
        found.push_back(mismatch(path, desc, given));
    }
    return true;
  }

  void collect(const Value& value, const std::string& path, References& found) const override {
    eachRow(Table(value), path, [&](const Value& row, const std::string& at) { of(row_).collect(row, at, found); });
  }

 private:
  // Counts from 1 and stops at the first absent index, so paths read as the mod wrote them:
  // "types[1]" is the first row.
  template <class Visit>
  static void eachRow(const Table& rows, const std::string& path, Visit visit) {
    Value row;
    for (int index = 1; !(row = rows.get(index)).absent(); index++)
      visit(row, path + "[" + std::to_string(index) + "]");
  }

  // Rows are judged in full mode whatever the mode of the list, so a record in a row needs its
  // required members and the deletion marker can't stand as a row.
  void checkRows(const Table& rows, const std::string& path, Findings& found) const {
    eachRow(rows, path, [&](const Value& row, const std::string& at) { of(row_).check(row, {at, Mode::full}, found); });
  }

  FieldType row_;
};

class MapRule : public Rule {
 public:
  MapRule(FieldType key, FieldType value)
      : Rule(formatText("map of %s -> %s", key.desc(), value.desc())), key_(std::move(key)), value_(std::move(value)) {}

  // Keys and values are treated differently. A key is tried in full mode and yields one line at
  // most, while a value keeps the mode of the map, so a patch may give the marker for an entry.
  // Both are reported under the same path, the key's with "key" before the expected type.
  bool examine(const Value& value, const Place& place, Findings& found) const override {
    if (!isPlainTable(value)) return false;
    for (const auto& [key, entry] : Table(value).entries()) {
      const std::string path = place.path + "." + key.shown();
      if (!of(key_).passes(key, {path, Mode::full})) found.push_back(mismatch(path, "key " + key_.desc(), key));
      of(value_).check(entry, {path, place.mode}, found);
    }
    return true;
  }

  void collect(const Value& value, const std::string& path, References& found) const override {
    for (const auto& [key, entry] : Table(value).entries()) of(value_).collect(entry, path + "." + key.shown(), found);
  }

 private:
  FieldType key_, value_;
};

// Takes the first alternative that passes without a finding. When none does, what each found is
// dropped and the reader gets one mismatch that names them all, such as "expected string | table".
class UnionRule : public Rule {
 public:
  explicit UnionRule(std::vector<FieldType> alternatives)
      : Rule(joinedBy(" | ", alternatives, [](const FieldType& type) { return type.desc(); })),
        alternatives_(std::move(alternatives)) {}

  bool examine(const Value& value, const Place& place, Findings&) const override { return firstFor(value, place); }
  // Patch mode keeps a missing required member from ruling an alternative out, so its references
  // are still found. If no alternative passes, none are collected.
  void collect(const Value& value, const std::string& path, References& found) const override {
    if (const Rule* rule = firstFor(value, {path, Mode::patch})) rule->collect(value, path, found);
  }

 private:
  // Order counts: where two alternatives accept a value, the earlier one also decides which
  // references are collected. The pointer is into a rule that `alternatives_` keeps alive.
  const Rule* firstFor(const Value& value, const Place& place) const {
    for (const FieldType& type : alternatives_)
      if (of(type).passes(value, place)) return &of(type);
    return nullptr;
  }

  std::vector<FieldType> alternatives_;
};

// Checks listed members by their own types, then decides by form, mode and depth what becomes of
// the unlisted ones.
class RecordRule : public Rule {
 public:
  enum class Form { fields, rec, strict, partial };
  RecordRule(Members members, Form form) : Rule(describe(members, form)), members_(std::move(members)), form_(form) {}

  bool examine(const Value& value, const Place& place, Findings& found) const override {
    if (!isPlainTable(value)) return false;
    const Table record(value);
    // Goes by the listed names, not by what was written, so that absent members are noticed. Only
    // full mode reports them, and only when the member isn't optional.
    for (const auto& [name, type] : members_) {
      if (const Value member = record.get(Value(name)); !member.absent())
        of(type).check(member, {place.path + "." + name, place.mode}, found);
      else if (place.mode == Mode::full && !of(type).optional())
        found.push_back(formatText("%s.%s: missing required field (%s)", place.path, name, type.desc()));
    }
    // `strict` is closed at any depth and `rec` only below the top. Of the open cases, a top-level
    // `rec` and a patch of `fields` still report near misses; `fields` in full mode and `partial`
    // report nothing unlisted.
    const bool closed = form_ == Form::strict || (form_ == Form::rec && !place.top);
    if (closed || form_ == Form::rec || (form_ == Form::fields && place.mode == Mode::patch))
      refuseUnlisted(record, place.path, closed, found);
    return true;
  }

  // Visits listed members only, and passes on an absent value for those not given, so a `collect`
  // has to cope with one.
  void collect(const Value& value, const std::string& path, References& found) const override {
    for (const auto& [name, type] : members_) of(type).collect(Table(value).get(Value(name)), path + "." + name, found);
  }

 private:
  // Static and given the parameter, because it runs before `members_` exists. A partial record
  // with `hp` and an optional `name` reads "{hp, name?, ...}".
  static std::string describe(const Members& members, Form form) {
    if (form == Form::fields) return "record table";
    const auto named = [](const auto& member) { return member.first + (of(member.second).optional() ? "?" : ""); };
    return "{" + joinedBy(", ", members, named) + (form == Form::partial ? ", ...}" : "}");
  }

  // Brings spellings together for comparison: "max_hp" and "maxHP" both become "maxhp".
  static std::string normalised(std::string name) {
    std::erase(name, '_');
    return lowerCase(name);
  }

  std::string hintFor(const Value& key) const {
    const std::string written = normalised(key.text());
    for (const auto& member : members_)
      if (normalised(member.first) == written) return formatText(" (did you mean %q?)", member.first);
    return "";
  }

  // All of them when the record is closed, else only the near misses.
  void refuseUnlisted(const Table& record, const std::string& path, bool closed, Findings& found) const {
    // The hint is worked out for closed records too, so that a refusal can also suggest the listed
    // spelling.
    for (const auto& entry : sortedEntries(record)) {
      if (members_.contains(entry.first.text())) continue;
      if (const std::string hint = hintFor(entry.first); closed || !hint.empty())
        found.push_back(formatText("%s.%s: unknown field%s", path, entry.first, hint));
    }
  }

  Members members_;
  Form form_;
};

}  // namespace

FieldType leaf(std::string desc, std::function<bool(const Value&)> accepts) {
  return typeOf<LeafRule>(std::move(desc), std::move(accepts));
}

FieldType ofKind(Kind kind) {
  return leaf(kindName(kind), [kind](const Value& value) { return value.kind() == kind; });
}

FieldType integer(int min, std::optional<int> max) {
  return leaf(max ? formatText("integer %d..%d", min, *max) : formatText("integer >= %d", min),
              [min, max](const Value& value) {
                // NAN as the fallback makes the tests below fail, since it equals nothing, not
                // even its own floor. With 0..255, 255 passes, 255.5 fails against its floor of
                // 255, and 256 fails the upper bound.
                const double number = value.finite(NAN);
                return number == std::floor(number) && number >= min && (!max || number <= *max);
              });
}

// Both ends are included. As NAN compares false with any bound, a value that yields the fallback
// is refused.
FieldType numRange(double min, double max) {
  return leaf(formatText("number %s..%s", min, max),
              [min, max](const Value& value) { return value.number(NAN) >= min && value.number(NAN) <= max; });
}

FieldType oneOf(std::vector<std::string> values) {
  // Has to be built before the lambda takes `values` by move.
  const std::string desc =
      "one of " + joinedBy(" | ", values, [](const std::string& text) { return '"' + text + '"'; });
  return leaf(desc, [values = std::move(values)](const Value& value) {
    return std::ranges::find(values, value.text()) != values.end();
  });
}

FieldType id(std::string registry) {
  return typeOf<IdRule>(std::move(registry));
}

FieldType opt(FieldType inner) {
  return typeOf<OptionalRule>(std::move(inner));
}

FieldType list(FieldType inner) {
  return typeOf<ListRule>(std::move(inner));
}

FieldType map(FieldType key, FieldType value) {
  return typeOf<MapRule>(std::move(key), std::move(value));
}

FieldType anyOf(std::vector<FieldType> alternatives) {
  return typeOf<UnionRule>(std::move(alternatives));
}

FieldType fields(Members members) {
  return typeOf<RecordRule>(std::move(members), RecordRule::Form::fields);
}

FieldType rec(Members members) {
  return typeOf<RecordRule>(std::move(members), RecordRule::Form::rec);
}

FieldType strictRec(Members members) {
  return typeOf<RecordRule>(std::move(members), RecordRule::Form::strict);
}

FieldType partial(Members members) {
  return typeOf<RecordRule>(std::move(members), RecordRule::Form::partial);
}

// `common` is a copy, so one shared set can serve many records. Plain `insert` would keep the
// common member where both list a name; insert_or_assign lets `own` replace it, for instance to
// make it optional.
Members operator+(Members common, const Members& own) {
  for (const auto& [name, type] : own) common.insert_or_assign(name, type);
  return common;
}

}  // namespace schema

}  // namespace kirvane
