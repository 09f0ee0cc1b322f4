/*
 * Turns the JSON of a manifest into a ModManifest, or into the message of its first fault.
 * `decode` parses the text and hands it to `validate`, which runs a ManifestReader over the table.
 * The reader's constructor does all the work, one subject after the other, and later subjects rely
 * on fields that earlier ones have filled. A `demand` that doesn't hold throws, and `validate`
 * turns that into a Failure, so a half-read manifest doesn't get out.
 */
#include "mods/manifest/Manifest.h"

#include <algorithm>
#include <cmath>

#include "base/Logger.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"
#include "base/text/Json.h"
#include "base/text/Semver.h"
#include "base/text/Utf8.h"
#include "host/net/Addresses.h"
#include "mods/manifest/Demand.h"
#include "mods/manifest/ModTargets.h"
#include "mods/manifest/SafePath.h"

namespace kirvane {

namespace {

constexpr double LARGEST_IMPORT = 2147483648.0;

// The second key is read whenever the first is not truthy, so it also replaces a first one that
// was written as false.
Value eitherOf(const Table& record, const Name& first, const Name& second) {
  return record.get(record.get(first).truthy() ? first : second);
}

std::string scrubbed(std::string_view text) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  std::string kept;
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    // A replacement character that took up a single byte stands for a broken one and is dropped. A
    // real U+FFFD is three bytes long in UTF-8 and stays.
    if (nextCharacter(text, at) != REPLACEMENT_CHARACTER || at > start + 1) kept += text.substr(start, at - start);
  }
  return kept;
}

// An absent list reads as an empty one; any other value that is no table is a fault.
ListOf<Value> manifestList(const Table& raw, const Name& key) {
  demand(raw.get(key).absent() || raw.get(key).kind() == Kind::table, "manifest arrays must be tables");
  return ListOf<Value>(raw.get(key));
}

Result<void> rangeVerdict(const Value& range) {
  if (range.absent()) return {};
  if (range.kind() != Kind::text) return Failure{"range must be a string"};
  return Semver::validRange(range.text());
}

// "id@range#repository" in the form of the other kind of entry.
Table spelledOut(const std::string& entry, const char* field) {
  // The repository is cut off first, so an "@" behind the "#" is not taken for a range.
  // "base@>=1.2#owner/repo" gives the id "base", the range ">=1.2" and the repository
  // "owner/repo".
  const size_t hash = entry.find('#');
  const std::string wanted = entry.substr(0, hash);
  const size_t at = wanted.find('@');
  // Without an "@" the whole text is the id. An "@" at the very end is refused: in "base@" it
  // stands at 4, which is the size 5 less 1.
  demand(Manifest::isId(wanted.substr(0, at)) && at != wanted.size() - 1, "malformed %s entry %q", field, wanted);
  return Table::make({{"id"_n, wanted.substr(0, at)},
                      {"range"_n, at == wanted.npos ? Value() : Value(wanted.substr(at + 1))},
                      {"github"_n, hash == entry.npos ? Value() : Value(entry.substr(hash + 1))}});
}

std::optional<Editions> dependencyGames(const Value& games, const char* field) {
  if (games.absent()) return std::nullopt;
  demand(games.kind() == Kind::text || games.kind() == Kind::table, "dependency games must be a string or table");
  const auto [versions, unknown] = ModTargets::normalize(games.kind() == Kind::text ? Table::list({games}) : games);
  // Unknown games are refused here under every api, unlike those of the mod itself, which
  // `vocabularyFault` may let pass.
  demand(unknown.empty(), "unknown game in %s: %s", field, joinedBy(", ", unknown));
  return versions;
}

DependencySpec dependencySpec(const Value& written, const char* field, const Table& sources) {
  const std::string text = written.text();
  demand(!text.empty() || written.kind() == Kind::table, "%s entries must be non-empty strings or tables", field);
  // Both ways of writing an entry become one table here, so the checks below serve strings and
  // tables alike.
  const Table entry = text.empty() ? Table(written) : spelledOut(text, field);
  const Value id = entry.get("id"_n), range = eitherOf(entry, "range"_n, "version"_n);
  const Value engine = entry.get("game_version"_n), repository = eitherOf(entry, "github"_n, "repo"_n);
  demand(id.truthy(), "malformed %s entry", field);
  const std::string shown = text.empty() ? id.shown() : text.substr(0, text.find('#'));
  const Result<void> ofMod = rangeVerdict(range), ofEngine = rangeVerdict(engine);
  demand(bool(ofMod), "malformed %s range in %q: %s", field, shown, ofMod.message());
  demand(bool(ofEngine), "malformed %s game_version range in %q: %s", field, shown, ofEngine.message());
  // A repository in the entry itself goes before the one that `dependency_sources` has for this
  // id. One that can't be parsed is no fault here: it is left empty.
  return {.id = id.shown(),
          .range = range.text(),
          .github = Manifest::parseGithub(repository.truthy() ? repository : sources.get(id)).valueOr(""),
          .games = dependencyGames(eitherOf(entry, "games"_n, "game"_n), field),
          .gameVersion = engine.text()};
}

std::vector<DependencySpec> dependencySpecs(const Table& entries, const char* field, const Table& sources = {}) {
  std::vector<DependencySpec> specs;
  for (const Value& entry : ListOf<Value>(entries)) specs.push_back(dependencySpec(entry, field, sources));
  return specs;
}

std::vector<std::string> importDigests(const Value& md5, const char* field) {
  const ListOf<Value> written(md5.kind() == Kind::text ? Table::list({md5}) : md5);
  demand(written.length() > 0, "%s md5 must be a hash or non-empty array", field);
  std::vector<std::string> digests;
  for (const Value& one : written) {
    // Lowered before the check, so capitals are accepted, and the same digest in two spellings is
    // kept once.
    const std::string digest = lowerCase(one.text());
    demand(isLowercaseHex(digest, 32), "%s md5 values must be 32 hex characters", field);
    if (!std::ranges::count(digests, digest)) digests.push_back(digest);
  }
  return digests;
}

std::optional<int64_t> importSize(const Table& entry, const Name& key, const char* field) {
  if (entry.get(key).absent()) return std::nullopt;
  const double size = entry.get(key).finite();
  demand(size > 0 && size == std::floor(size), "%s %s must be a positive integer", field, key.text());
  // The limit itself still passes: 2147483648 is accepted, 2147483649 is not.
  demand(size <= LARGEST_IMPORT, "%s %s exceeds the 2 GiB hard limit", field, key.text());
  return static_cast<int64_t>(size);
}

std::vector<ImportSpec> importSpecs(const Table& raw, const Name& key, bool required) {
  const char* field = key.text();
  std::vector<ImportSpec> specs;
  for (const Value& written : manifestList(raw, key)) {
    const Table entry(written);
    demand(!entry.absent(), "%s entries must be objects", field);
    ImportSpec spec;
    spec.required = required;
    spec.id = entry.get("id"_n).text();
    demand(Manifest::isId(spec.id), "%s id must contain only letters, numbers, _ or -", field);
    // Ids and file names are compared within this list only; `readImports` compares the two lists
    // with each other.
    demand(!std::ranges::count(specs, spec.id, &ImportSpec::id), "duplicate %s id: %s", field, spec.id);

    demand(!entry.get("file"_n).text().empty(), "%s file is required", field);
    spec.file = SafePath::require(entry.get("file"_n), std::string(field) + " file");
    // A path that is otherwise acceptable still fails if it has a folder in it.
    demand(spec.file.find('/') == spec.file.npos, "%s file must be a filename inside baseroms", field);
    demand(!spec.file.starts_with('.'), "%s file must not use a hidden metadata filename", field);
    demand(!std::ranges::count(specs, spec.file, &ImportSpec::file), "duplicate %s file: %s", field, spec.file);

    spec.md5 = importDigests(entry.get("md5"_n), field);
    if (entry.get("format"_n).truthy()) spec.format = entry.get("format"_n).text();
    demand(spec.format == "raw" || spec.format == "n64", "%s format must be raw or n64", field);

    // A missing name falls back to the id, and a missing description to `hint`, which may be
    // absent as well.
    const Value name = eitherOf(entry, "name"_n, "id"_n), description = eitherOf(entry, "description"_n, "hint"_n);
    demand(!name.text().empty(), "%s name must be a non-empty string", field);
    demand(description.absent() || !description.text().empty(), "%s description must be a non-empty string", field);
    spec.name = scrubbed(name.text());
    spec.description = scrubbed(description.text());

    spec.size = importSize(entry, "size"_n, field);
    spec.maxSize = importSize(entry, "max_size"_n, field);
    // Compared only if both are given: a size of 1024 with a max_size of 512 is refused, as no
    // file could meet both.
    demand(!spec.size || !spec.maxSize || *spec.size <= *spec.maxSize, "%s size must not exceed max_size", field);
    specs.push_back(std::move(spec));
  }
  return specs;
}

// Reads one subject after the other, in the order in which faults are reported.
class ManifestReader {
 public:
  // The order of the calls matters beyond the order of faults. `vocabularyFault` logs the id and
  // asks `strict`, so the identity and the level come before anything that may call it, and
  // `readGames` needs the profile that `readLevel` sets.
  ManifestReader(const Table& raw, const std::string& path) : raw_(raw) {
    manifest.raw = raw;
    manifest.path = path;
    readIdentity();
    readLevel();
    readRights();
    readGames();
    // The shape of both conflict lists is checked here, ahead of the imports, but their entries
    // are parsed only after the dependencies.
    const Table conflicts = Manifest::conflictEntries(checkedConflicts());
    readImports();
    const Table sources = raw_.table("dependency_sources"_n);
    const Table needed = manifestList(raw_, "dependencies"_n), followed = manifestList(raw_, "optional_dependencies"_n);
    manifest.dependencySpecs = dependencySpecs(needed, "dependencies", sources);
    manifest.optionalSpecs = dependencySpecs(followed, "optional_dependencies", sources);
    manifest.conflictSpecs = dependencySpecs(conflicts, "conflicts");
    manifest.optionsSchema = optionalFile("options_schema"_n);
    manifest.assetsTransforms = optionalFile("assets_transforms"_n);
    manifest.forceEnableEnv = optionalName("force_enable_env"_n);
  }

  ModManifest manifest;

 private:
  void readIdentity() {
    // Cleaned before the checks below, so a name that consists of nothing but broken bytes counts
    // as missing. The table is written to as well, since `manifest.raw` is to show the same texts.
    for (const Name& key : {"name"_n, "version"_n, "description"_n, "category"_n})
      if (raw_.get(key).kind() == Kind::text) raw_.set(key, scrubbed(raw_.get(key).text()));
    manifest.id = raw_.get("id"_n).text();
    demand(Manifest::isId(manifest.id), "manifest id must contain only letters, numbers, _ or -");
    for (const Name& key : {"name"_n, "version"_n, "entry"_n})
      demand(!raw_.get(key).text().empty(), "manifest %s is required", key.text());
    manifest.name = raw_.get("name"_n).text();
    manifest.version = raw_.get("version"_n).text();
    manifest.entry = SafePath::require(raw_.get("entry"_n), "manifest entry");
    manifest.category = raw_.get("category"_n).text(manifest.category);
    manifest.description = raw_.get("description"_n).text();
    const double priority = raw_.get("priority"_n).numeric().value_or(0);
    // NaN can't be ordered against other numbers, so it counts as the default, 0.
    manifest.priority = std::isnan(priority) ? 0 : priority;
  }

  void readLevel() {
    const Value api = raw_.get("api"_n);
    demand(api.absent() || api.numeric(), "manifest api must be a number");
    const double level = api.numeric().value_or(1);
    // An absent api counts as 1. The floor test refuses 1.5 but would let infinity through, hence
    // the test for a finite number. What passes can be cast to int without loss once the next line
    // has bounded it.
    demand(level >= 1 && std::isfinite(level) && level == std::floor(level), "manifest api must be a positive integer");
    demand(level <= Version::MOD_API, "requires mod API %d; this engine provides %d", level, Version::MOD_API);
    manifest.api = static_cast<int>(level);

    const Value profile = raw_.get("profile"_n);
    // An absent profile matches none and isn't truthy, so the default of the field stays.
    if (isAmong(Manifest::PROFILES, profile))
      manifest.profile = profile.text();
    else if (profile.truthy())
      vocabularyFault(formatText("unknown profile %q", profile.shown()));
  }

  void readRights() {
    // Only known permissions get into the manifest. Where an unknown one is merely logged, the mod
    // goes on without it.
    for (const Value& permission : manifestList(raw_, "permissions"_n)) {
      if (isAmong(Manifest::PERMISSIONS, permission))
        manifest.permissions.push_back(permission.text());
      else
        vocabularyFault(formatText("unknown permission %q", permission.shown()));
    }
    const Value range = raw_.get("game_version"_n), logUrl = raw_.get("log_url"_n);
    const Result<void> verdict = rangeVerdict(range);
    demand(bool(verdict), "malformed game_version %q: %s", range.shown(), verdict.message());
    manifest.gameVersion = range.text();

    const Result<std::string> github = Manifest::parseGithub(raw_.get("github"_n));
    if (!github) throw Error(github.message());
    manifest.github = *github;

    // Where the manifest isn't strict, a log_url is dropped silently, even a malformed one.
    // Otherwise the permissions read above decide whether it may have one.
    if (!manifest.strict() || logUrl.absent()) return;
    demand(manifest.permits("network"), "log_url requires the network permission");
    demand(logUrl.text().starts_with("https://"), "log_url must be an https:// URL");
    manifest.logUrl = logUrl.text();
  }

  void readGames() {
    manifest.experimental = flag("experimental"_n);
    manifest.language = flag("language"_n);
    const bool alsoSecond = flag("gen2compat"_n);
    const Value games = raw_.get("games"_n), affectsLink = raw_.get("affects_link"_n);
    demand(games.absent() || games.kind() == Kind::table, "games must be an array");
    const auto [versions, unknown] = ModTargets::normalize(games);
    for (const std::string& token : unknown) vocabularyFault(formatText("unknown game %q", token));
    // A list that is there but has no known game in it is a fault of its own. If that is only
    // logged, the mod is treated like one without a list and gets the legacy games.
    if (!games.absent() && versions.empty()) vocabularyFault("games names no game this engine knows");
    manifest.games = versions.empty() ? ModTargets::legacy(false) : versions;
    if (alsoSecond) manifest.games = ModTargets::union_(manifest.games, ModTargets::generationVersions(2));
    // Derived from the final list and not from the flag, so a mod that lists the second
    // generation's games itself can have it too.
    manifest.gen2compat = ModTargets::covers(manifest.games, 2);
    // A written boolean decides. Otherwise an "overhaul" that is no language mod affects the link,
    // while a "content" mod doesn't.
    manifest.affectsLink = affectsLink.kind() == Kind::boolean ? affectsLink.isTrue()
                                                               : manifest.profile != "content" && !manifest.language;
  }

  const Table& checkedConflicts() const {
    // Called only for its check; the lists that it returns are not used.
    for (const Name& key : {"conflicts"_n, "incompatible"_n}) manifestList(raw_, key);
    return raw_;
  }

  void readImports() {
    manifest.requiredImports = importSpecs(raw_, "required_imports"_n, true);
    manifest.optionalImports = importSpecs(raw_, "optional_imports"_n, false);
    const auto& required = manifest.requiredImports;
    // Each list has been checked for repeats in itself, so only pairs across the two are left.
    for (const ImportSpec& spec : manifest.optionalImports) {
      demand(!std::ranges::count(required, spec.id, &ImportSpec::id), "duplicate import id: %s", spec.id);
      demand(!std::ranges::count(required, spec.file, &ImportSpec::file), "duplicate import file: %s", spec.file);
    }
  }

  bool flag(const Name& key) const {
    const Value value = raw_.get(key);
    // Only a real boolean will do: the string "true" is refused, and an absent flag is false.
    demand(value.absent() || value.kind() == Kind::boolean, "%s must be a boolean", key.text());
    return value.isTrue();
  }

  std::string optionalName(const Name& key) const {
    const Value value = raw_.get(key);
    // Absent is fine and gives an empty string, but a value that is written must be a text that
    // isn't empty.
    demand(value.absent() || !value.text().empty(), "%s must be a file path", key.text());
    return value.text();
  }

  std::string optionalFile(const Name& key) const {
    const std::string name = optionalName(key);
    return name.empty() ? name : SafePath::require(name, key.text());
  }

  // For words that this engine doesn't know. When it returns instead of throwing, the caller has
  // to go on without the word.
  void vocabularyFault(const std::string& fault) const {
    if (manifest.strict()) throw Error(fault);
    Logger::warn("[%s] %s", manifest.id, fault);
  }

  Table raw_;
};

}  // namespace

Result<ModManifest> Manifest::validate(const Value& raw, const std::string& path) {
  if (raw.kind() != Kind::table) return Failure{"manifest must be an object"};
  // The reader throws from its constructor at the first fault, and `unlessRefused` makes a Failure
  // of that.
  return unlessRefused([&] { return ManifestReader(Table(raw), path).manifest; });
}

Result<ModManifest> Manifest::decode(std::string_view json, const std::string& path) {
  const Result<Value> raw = Json::decode(json);
  return raw ? validate(*raw, path) : raw.failure();
}

bool Manifest::isId(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](char c) { return isNamePart(c) || c == '-'; });
}

bool Manifest::isRepository(std::string_view text) {
  const size_t slash = text.find('/');
  // Without a slash `find` gives npos, which fails the second test. An empty text fails it too, as
  // its size less 1 wraps around to npos itself.
  return slash > 0 && slash < text.size() - 1 && std::ranges::count(text, '/') == 1 &&
         std::ranges::all_of(text, [](char c) { return isNamePart(c) || c == '-' || c == '.' || c == '/'; });
}

Result<std::string> Manifest::parseGithub(const Value& value) {
  if (!value.absent() && value.kind() != Kind::text) return Failure{"github must be a string"};
  const std::string written = value.text(), host = Addresses::current().githubWeb;
  std::string_view repository = trimmed(written);
  if (repository.empty()) return std::string();
  // Only a full address may end in a slash. That slash goes before ".git" is looked for, so
  // "owner/repo.git/" behind the host still gives "owner/repo", while a bare "owner/repo/" is
  // refused for its second slash.
  for (const std::string& site : {"http://" + host + "/", "https://" + host + "/"}) {
    if (!repository.starts_with(site)) continue;
    repository.remove_prefix(site.size());
    if (repository.ends_with('/')) repository.remove_suffix(1);
    break;
  }
  if (repository.ends_with(".git")) repository.remove_suffix(4);
  if (!isRepository(repository)) return Failure{"github must be owner/repo or a " + host + " URL"};
  return std::string(repository);
}

Table Manifest::conflictEntries(const Table& raw) {
  Table merged = Table::make();
  // Only equal texts are merged: "base" and "base@>=2" both stay, and tables are appended without
  // comparison.
  for (const Name& key : {"conflicts"_n, "incompatible"_n})
    for (const Value& entry : ListOf<Value>(raw.get(key)))
      if (entry.kind() != Kind::text || !isListed(merged, entry)) merged.append(entry);
  return merged;
}

}  // namespace kirvane
