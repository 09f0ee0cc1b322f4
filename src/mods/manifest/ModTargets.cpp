/*
 * Answers which editions a mod is for, and whether a mod or one of its dependency entries concerns
 * a given target. The sets are built by `editionsWhere`, which walks `GameVersion::all()`, so they
 * hold no repeats and keep that list's order, whatever order the input had. Tokens pass through
 * `expand` and `normalize` into such sets, while questions about a manifest start from `versions`.
 * Nothing is kept between calls.
 */
#include "mods/manifest/ModTargets.h"

#include <algorithm>
#include <map>

#include "base/Record.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "base/text/NumberText.h"
#include "base/text/Semver.h"
#include "core/GameVersion.h"

namespace kirvane {

namespace {

template <class Test>
Editions editionsWhere(Test test) {
  Editions ids;
  for (const EditionRecord& edition : GameVersion::all())
    if (test(edition)) ids.push_back(edition.id);
  return ids;
}

bool listsEdition(const Editions& versions, const std::string& id) {
  return std::ranges::count(versions, id) > 0;
}

}  // namespace

// The empty range is taken before the version is read, so it lets even an unreadable version
// through.
bool versionWithin(std::string_view version, std::string_view range) {
  return range.empty() || Semver::satisfies(version, range).valueOr(false);
}

Editions ModTargets::generationVersions(int generation) {
  return editionsWhere([&](const EditionRecord& edition) { return edition.generation == generation; });
}

std::optional<Editions> ModTargets::expand(const Value& token) {
  const std::string word = lowerCase(trimmed(token.text()));
  // "Gen 2" has become "gen 2" by now, and its trimmed rest "2" picks the editions of generation
  // 2. A rest that is empty or not wholly digits leaves 0, and the word must then be "all" or an
  // edition's id.
  const std::string_view digits = word.starts_with("gen") ? trimmed(std::string_view(word).substr(3)) : "";
  const double generation = !digits.empty() && std::ranges::all_of(digits, isDigit) ? numeralValue(digits) : 0;
  Editions named = editionsWhere([&](const EditionRecord& edition) {
    return word == "all" || word == edition.id || generation == edition.generation;
  });
  return named.empty() ? std::nullopt : std::optional(std::move(named));
}

ModTargets::Normalized ModTargets::normalize(const Value& tokens) {
  Normalized result;
  for (const Value& token : ListOf<Value>(tokens)) {
    // Tokens that overlap, such as "gen1" beside "all", add nothing twice.
    if (const auto named = expand(token))
      result.versions = union_(result.versions, *named);
    else
      result.unknown.push_back(token.shown());
  }
  return result;
}

Editions ModTargets::union_(const Editions& a, const Editions& b) {
  return editionsWhere([&](const EditionRecord& one) { return listsEdition(a, one.id) || listsEdition(b, one.id); });
}

Editions ModTargets::legacy(bool gen2compat) {
  return union_(generationVersions(1), gen2compat ? generationVersions(2) : Editions());
}

bool ModTargets::covers(const Editions& versions, int generation) {
  return std::ranges::any_of(generationVersions(generation), [&](auto& id) { return listsEdition(versions, id); });
}

Editions ModTargets::versions(const ModManifest& manifest) {
  return manifest.games.empty() ? legacy(manifest.gen2compat) : manifest.games;
}

bool ModTargets::supports(const ModManifest& manifest, const ModTarget& target) {
  // A known edition is judged by itself, even if the mod covers other editions of the target's
  // generation.
  if (GameVersion::info(target.version)) return listsEdition(versions(manifest), target.version);
  return covers(versions(manifest), target.generation.value_or(GameVersion::active().generation));
}

bool ModTargets::specApplies(const DependencySpec& spec, const ModTarget& target) {
  // An absent or empty list limits nothing, and neither does a target with both halves unknown.
  // Otherwise one match is enough: the version itself, or some listed edition of the target's
  // generation.
  const Editions games = spec.games.value_or(Editions());
  if (!games.empty() && (!target.version.empty() || target.generation) && !listsEdition(games, target.version) &&
      !(target.generation && covers(games, *target.generation)))
    return false;
  return target.devEngine() || versionWithin(target.engine, spec.gameVersion);
}

std::string ModTargets::label(const ModManifest& manifest) {
  const Editions listed = versions(manifest);
  std::vector<std::string> names, generations;
  std::map<int, size_t> counts;
  for (const EditionRecord& edition : GameVersion::all()) {
    if (!listsEdition(listed, edition.id)) continue;
    names.push_back(edition.label);
    counts[edition.generation]++;
  }
  if (names.empty()) return "No game";
  for (const auto& [generation, count] : counts) {
    // One generation listed in part makes the whole label a row of names. With two of three
    // editions listed, 2 < 3 gives "Oxa/Orvo" rather than "Gen 1".
    if (count < generationVersions(generation).size()) return joinedBy("/", names);
    generations.push_back(std::to_string(generation));
  }
  return "Gen " + joinedBy("+", generations);
}

std::string ModTargets::chip(const ModManifest& manifest) {
  return upperCase(label(manifest));
}

std::string ModTargets::gameLabel(const std::string& version) {
  const EditionRecord* edition = GameVersion::info(version);
  return edition ? edition->label : version;
}

std::string ModTargets::detail(const ModManifest& manifest, const std::string& version) {
  return formatText("For %s, not %s", label(manifest), gameLabel(version));
}

}  // namespace kirvane
