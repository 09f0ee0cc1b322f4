/*
 * Puts the engine's semantic version functions into a table that mods can call. Arguments come as
 * Lua values and are read as text or as records; input that cannot be read gives nil, or false
 * with a message, where mods can test for it.
 */
#include "mods/sandbox/SemverFace.h"

#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "base/text/Semver.h"

namespace kirvane {

namespace {

// Given as text, or as the record that `parse` made.
std::optional<Semver> versionIn(const Value& given) {
  // A numeric `major` marks a record; anything else is parsed as text.
  const Table record(given);
  if (record.get("major"_n).kind() != Kind::number) return Semver::parse(given.text());
  return Semver{record.get("major"_n).number(), record.get("minor"_n).number(), record.get("patch"_n).number(),
                record.get("pre"_n).text()};
}

Value parseVersion(const std::string& text) {
  const auto version = Semver::parse(text);
  if (!version) return {};
  return Table::make({{"major"_n, version->major},
                      {"minor"_n, version->minor},
                      {"patch"_n, version->patch},
                      {"pre"_n, orAbsent(version->pre)}});
}

// Nil when either side is no version, so a mod must test the result before it compares it with 0.
Value compareVersions(const Value& a, const Value& b) {
  const auto left = versionIn(a), right = versionIn(b);
  return left && right ? Value(Semver::compare(*left, *right)) : Value();
}

Values validVersionRange(const Value& range) {
  // A number such as 1 is refused here rather than read as the text "1".
  if (!range.absent() && range.kind() != Kind::text) return {false, "range must be a string"};
  const auto valid = Semver::validRange(range.text());
  return valid ? Values{true} : Values{false, valid.message()};
}

Values versionSatisfies(const Value& version, const Value& range) {
  // The version is checked before the range, so the message names the first that is wrong. A plain
  // mismatch is false without a message. Unlike `compareVersions`, this reads the version as text
  // only.
  if (!Semver::parse(version.text())) return {false, formatText("unparsable version %q", version.shown())};
  if (Values valid = validVersionRange(range); !valid[0].truthy()) return valid;
  return {Semver::satisfies(version.text(), range.text()).valueOr(false)};
}

}  // namespace

Table semverFace() {
  return Table::make({{"parse"_n, plainFunction(parseVersion)},
                      {"compare"_n, plainFunction(compareVersions)},
                      {"satisfies"_n, plainFunction(versionSatisfies)},
                      {"validRange"_n, plainFunction(validVersionRange)}});
}

}  // namespace kirvane
