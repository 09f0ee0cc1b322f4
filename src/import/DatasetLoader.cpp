/*
 * Loads the modules of the active edition into one record and takes them out again. Each module is
 * read as data from the fixture folder, the active cache or the working directory, in that order
 * of choice; a required one that fails raises, an optional one is left empty with a warning.
 * Defaults are filled in next, and then the keys present are noted under `_pristineKeys`.
 * Unloading compares against that list to find what was added later, so it has to run before the
 * next load.
 */
#include "import/DatasetLoader.h"

#include "base/Logger.h"
#include "core/Data.h"
#include "host/DiskFiles.h"
#include "host/Environment.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "import/DatasetHydration.h"

namespace kirvane {

namespace {

// The save editor loads every edition this way, so these are the first generation's modules for all.
constexpr int MODULES_OF = 1;

// Modules that a second-generation cache may lack. `requiredModule` puts an empty table in their
// place, so that those who read them find a table.
bool onlyInFirstGeneration(const std::string& module) {
  return module == "text_pointers" || module == "trainer_headers" || module == "field";
}

// A variable that is set but empty counts as not set.
std::optional<std::string> fixtureFolder() {
  const auto folder = environment("OSTREVAN_DATA_DIR");
  return folder == "" ? std::nullopt : folder;
}

Result<Table> parse(const DataSource& source, const std::string& name) {
  if (source.status != DataSource::Status::ok) return Failure{source.message};
  return DataText::read(source.text, name);
}

Result<Table> readFromDisk(DiskFiles folder, const std::string& path, const std::string& name) {
  return parse(DataText::readFile(folder, path, DataTextLimits().maxBytes, name), name);
}

// A fixture folder replaces the cache entirely: a module missing there is not looked for
// elsewhere.
Result<Table> readModule(const std::string& module) {
  if (const auto folder = fixtureFolder())
    return readFromDisk(DiskFiles(*folder), module + ".lua", "@" + *folder + "/" + module + ".lua");
  const std::string path = modulePath(module);
  const DataSource cached = CacheFs::readActiveLimited(path);
  // Only `unavailable` leads to the working directory. Other failures of the cache are reported as
  // they are, so that a bad cache is not hidden behind files that lie there.
  if (cached.status == DataSource::Status::unavailable) return readFromDisk(DiskFiles("."), path, "@" + path);
  return parse(cached, "@" + GameVersion::active().cachePrefix + path);
}

Table requiredModule(const std::string& module) {
  const auto read = readModule(module);
  if (read) return *read;
  if (GameVersion::active().generation == 2 && onlyInFirstGeneration(module)) return Table::make();
  // With a fixture folder the cache had no part in the failure, so the error is raised here and
  // the cache keeps its standing.
  if (const auto folder = fixtureFolder())
    throw Error(
        formatText("missing data module '%s/%s.lua' (OSTREVAN_DATA_DIR).\n(%s)", *folder, module, read.message()));
  // Does not return: it raises Error, which is why no value follows.
  CacheContract::failFor(module, read.message());
}

// Makes a lookup callable as a method: the first value given is the record itself, so the
// arguments proper start at `given[1]`. `Data` is wrapped around the record anew at each call.
Function dataMethod(Values (*run)(const Data& data, const Values& given)) {
  return Function([run](const Values& given) { return run(Data(Table(given[0])), given); });
}

Table methodsForMods() {
  return Table::make({
      {"textEntry"_n, dataMethod([](const Data& data, const Values& given) {
         return Values{data.textEntry(given[1].text(), given[2].text())};
       })},
      {"trainerHeader"_n, dataMethod([](const Data& data, const Values& given) {
         return Values{data.trainerHeader(given[1].text(), given[2].integer())};
       })},
      {"resolveText"_n, dataMethod([](const Data& data, const Values& given) {
         const Data::MapText text = data.resolveText(given[1].text(), given[2].text());
         // Gives two values: the line, or an empty value where there is none, and whether a script
         // is needed.
         return Values{text.line ? Value(*text.line) : Value(), Value(text.needsScript)};
       })},
  });
}

}  // namespace

// The methods sit behind `__index`, which is asked only for keys that the record lacks, so they do
// not show up among its entries.
void DatasetLoader::load(Table data) {
  data.meta(Table::make({{"__index"_n, methodsForMods()}}));
  for (const std::string& module : CacheContract::semanticModules(MODULES_OF))
    data.set(Value(module), requiredModule(module));
  for (const std::string& module : CacheContract::optionalSemanticModules(MODULES_OF)) {
    const auto read = readModule(module);
    data.set(Value(module), read.valueOr({}));
    if (!read) Logger::warn("optional data module '%s' missing (feature disabled)", module);
  }
  // Has to come before the keys are noted; otherwise the defaults would count as additions of mods
  // and be removed by `unloadGenerated`.
  DatasetHydration::seedDefaults(data, GameVersion::active());

  Table pristine = Table::make();
  // Put into the record before its entries are listed, so the list names its own key too.
  // Unloading thus leaves it in place while it is being consulted.
  data.set("_pristineKeys"_n, pristine);
  for (const auto& entry : data.entries()) pristine.set(entry.first, true);
  const Data loaded(data);
  Logger::info("generated data loaded (%d maps, %d species, %d moves)", loaded.maps().entries().size(),
               loaded.species().entries().size(), loaded.moves().entries().size());
}

// Additions go first, as only the list can tell them from the rest; then the list itself and the
// modules. A record that was never loaded has no list, and the first step is skipped.
void DatasetLoader::unloadGenerated(Table data) {
  if (const Table pristine = data.table("_pristineKeys"_n); !pristine.absent())
    for (const auto& entry : data.entries())
      if (!pristine.get(entry.first).truthy()) data.set(entry.first, {});
  data.set("_pristineKeys"_n, {});
  for (const auto& modules :
       {CacheContract::semanticModules(MODULES_OF), CacheContract::optionalSemanticModules(MODULES_OF)})
    for (const std::string& module : modules) data.set(Value(module), {});
}

// Loading over a full record would note the additions of mods as pristine, and no later unload
// would remove them.
void DatasetLoader::reloadGenerated(const Table& data) {
  unloadGenerated(data);
  load(data);
}

}  // namespace kirvane
