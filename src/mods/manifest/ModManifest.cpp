/*
 * Builds the table form of a manifest that has already been validated. It draws on two sources:
 * the typed fields, for what the reader has worked out, and a copy of the raw table, for the lists
 * that are shown as their author wrote them. The parsed specs stand beside those lists under keys
 * of their own, so a reader of the table can use either form.
 */
#include "mods/manifest/ModManifest.h"

#include "base/Merge.h"
#include "base/Tables.h"
#include "mods/manifest/Manifest.h"

namespace kirvane {

namespace {

Table specRecord(const DependencySpec& spec) {
  return Table::make({{"id"_n, spec.id},
                      {"range"_n, orAbsent(spec.range)},
                      {"github"_n, orAbsent(spec.github)},
                      {"games"_n, spec.games ? listFrom(*spec.games) : Table()},
                      {"game_version"_n, orAbsent(spec.gameVersion)}});
}

// The digests are a list here even if the manifest gave a single string, and the format is filled
// in even if it gave none.
Table importRecord(const ImportSpec& spec) {
  return Table::make({{"id"_n, spec.id},
                      {"name"_n, spec.name},
                      {"description"_n, orAbsent(spec.description)},
                      {"file"_n, spec.file},
                      {"md5"_n, listFrom(spec.md5)},
                      {"format"_n, spec.format},
                      {"size"_n, orAbsent(spec.size)},
                      {"max_size"_n, orAbsent(spec.maxSize)},
                      {"required"_n, spec.required}});
}

}  // namespace

Table ModManifest::record() const {
  // A deep copy, so that whoever changes the record leaves `raw` in the manifest as it is.
  const Table file = Merge::deepCopy(raw);
  // Gives each key a list of its own, so that adding to "dependencies" doesn't change the same
  // list under "raw". The copy is shallow: entries that are tables are still shared between the
  // two.
  const auto asWritten = [&](const Name& key) { return Merge::shallowCopy(file.table(key)); };
  // The same permissions as in the list, but as keys, so that one can be looked up without a
  // search.
  Table permissionSet = Table::make();
  for (const std::string& permission : permissions) permissionSet.set(Value(permission), true);
  // "conflicts" holds the merged entries of both keys, while "incompatible" keeps only its own, so
  // an entry of the latter appears under both.
  return Table::make({{"id"_n, id},
                      {"name"_n, name},
                      {"version"_n, version},
                      {"entry"_n, entry},
                      {"api"_n, api},
                      {"priority"_n, priority},
                      {"dependencies"_n, asWritten("dependencies"_n)},
                      {"optional_dependencies"_n, asWritten("optional_dependencies"_n)},
                      {"conflicts"_n, Manifest::conflictEntries(file)},
                      {"incompatible"_n, asWritten("incompatible"_n)},
                      {"dependencySpecs"_n, listFrom(dependencySpecs, specRecord)},
                      {"optionalSpecs"_n, listFrom(optionalSpecs, specRecord)},
                      {"conflictSpecs"_n, listFrom(conflictSpecs, specRecord)},
                      {"category"_n, category},
                      {"game_version"_n, orAbsent(gameVersion)},
                      {"description"_n, description},
                      {"github"_n, orAbsent(github)},
                      {"experimental"_n, experimental},
                      {"language"_n, language},
                      {"profile"_n, profile},
                      {"games"_n, listFrom(games)},
                      {"gen2compat"_n, gen2compat},
                      {"affects_link"_n, affectsLink},
                      {"permissions"_n, listFrom(permissions)},
                      {"permissionSet"_n, permissionSet},
                      {"log_url"_n, orAbsent(logUrl)},
                      {"options_schema"_n, orAbsent(optionsSchema)},
                      {"assets_transforms"_n, orAbsent(assetsTransforms)},
                      {"required_imports"_n, listFrom(requiredImports, importRecord)},
                      {"optional_imports"_n, listFrom(optionalImports, importRecord)},
                      {"force_enable_env"_n, orAbsent(forceEnableEnv)},
                      {"path"_n, path},
                      {"raw"_n, file}});
}

}  // namespace kirvane
