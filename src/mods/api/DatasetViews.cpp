/*
 * Serves mods read-only views of imported datasets. open finds the edition's cache, plans it and
 * keeps one ViewedDataset per edition, which it reuses while that stays usable and the plan is the
 * same. The functions of a view share ownership of their dataset and ask it for its state on each
 * call, so retiring it silences views that mods still hold. Records leave only as plain copies
 * made by plainDataCopy, and asset paths only after viewAssetPath has checked them.
 */
#include "mods/api/DatasetViews.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "mods/api/ViewedDataset.h"
#include "mods/content/Schemas.h"

namespace kirvane {

namespace {

using Viewed = std::shared_ptr<ViewedDataset>;

// Absent for what has behaviour or goes beyond the limits, as a table inside itself does.
Value plainDataCopy(const Value& value, size_t depth, size_t& values) {
  // One counter runs through the whole record, and keys count too: a table with a = 1 and b = 2
  // comes to 5 values, itself included.
  if (++values > DatasetLimits::VALUES) return {};
  if (value.kind() == Kind::text) return value.text().size() > DatasetLimits::STRING_BYTES ? Value() : value;
  if (value.kind() == Kind::boolean || value.kind() == Kind::number) return value;
  const Table table(value);
  // A metatable can carry behaviour, so a table with one is refused. Functions and other kinds
  // that are no table end here as well.
  if (table.absent() || !table.meta().absent() || depth > DatasetLimits::DEPTH) return {};
  const auto entries = table.entries();
  if (entries.size() > DatasetLimits::ENTRIES) return {};
  Table copy = Table::make();
  for (const auto& [key, member] : entries) {
    const Value plainKey = plainDataCopy(key, depth + 1, values);
    const Value plainMember = plainKey.absent() ? plainKey : plainDataCopy(member, depth + 1, values);
    // One refused key or member refuses the whole record, so a mod never gets a copy with parts
    // left out.
    if (plainMember.absent()) return {};
    copy.set(plainKey, plainMember);
  }
  return copy;
}

Value served(ViewedDataset& dataset, const Registry& registry, const std::string& id) {
  // The count starts anew for each record; a long walk doesn't use up the limit.
  size_t values = 0;
  return id.empty() ? Value() : plainDataCopy(dataset.checked(registry, id), 1, values);
}

std::shared_ptr<Registries> readyRegistries(ViewedDataset& dataset) {
  return dataset.ready() ? dataset.registries() : nullptr;
}

Value servedNow(ViewedDataset& dataset, const std::string& name, const Value& id) {
  const auto registries = readyRegistries(dataset);
  return registries ? served(dataset, (*registries)[name], id.text()) : Value();
}

// The cache is looked at once for the whole walk. One record that fails its schema leaves none to walk.
Function viewWalk(const Viewed& dataset, const std::string& name) {
  const auto registries = readyRegistries(*dataset);
  std::vector<std::string> ids = registries ? (*registries)[name].ids() : std::vector<std::string>();
  // Every record is checked before the first is handed out, so a bad one shows itself here and not
  // halfway through the mod's loop.
  std::erase_if(ids, [&](const std::string& id) { return dataset->checked((*registries)[name], id).absent(); });
  // Sorted by id, so the order of a walk doesn't depend on that of the registry.
  std::ranges::sort(ids);
  return Function([=, at = size_t{0}](const Values&) mutable {
    // Usability is asked again at each step: a walk that a mod has kept ends early once its
    // dataset is no longer usable.
    for (; dataset->usable() && at < ids.size(); at++)
      if (const Value record = served(*dataset, (*registries)[name], ids[at]); !record.absent())
        return Values{ids[at++], record};
    return Values{Value()};
  });
}

Table viewReader(const Viewed& dataset, const std::string& name) {
  return Table::make(
      {{"get"_n, Function([=](const Values& given) { return Values{servedNow(*dataset, name, given[1])}; })},
       {"has"_n, Function([=](const Values& given) { return Values{!servedNow(*dataset, name, given[1]).absent()}; })},
       {"each"_n, Function([=](const Values&) { return Values{viewWalk(dataset, name)}; })}});
}

Value viewAssetPath(ViewedDataset& dataset, const Value& given) {
  // A dataset that isn't ready gives an absent answer, even for a path that would otherwise raise
  // an error.
  if (!dataset.ready()) return {};
  const std::string path = given.text();
  if (path.empty()) throw Error("dataset asset path is required");
  if (path.starts_with('/') || std::ranges::any_of(path, [](char c) { return c == '\\' || isControl(c); }))
    throw Error("dataset asset path must be a generated relative path");
  if (!path.starts_with("assets/generated/")) throw Error("dataset assets are limited to assets/generated/");
  // The added slash lets a step at the very end match too: "assets/generated/.." becomes
  // "assets/generated/../" and is refused, while a name such as "a..b" passes.
  for (const char* step : {"/./", "/../"})
    if ((path + "/").find(step) != path.npos) throw Error("dataset asset path may not traverse directories");
  return dataset.plan().prefix + path;
}

Value viewAssetInfo(ViewedDataset& dataset, const Value& given) {
  const Value path = viewAssetPath(dataset, given);
  const auto info = path.absent() ? std::nullopt : dataset.files().info(path.text());
  // Only files are described; a folder gets the same absent answer as a missing path.
  if (!info || info->type != FileInfo::Type::file) return {};
  return Table::make({{"type"_n, "file"}, {"size"_n, info->size}});
}

Table viewOf(const Viewed& dataset) {
  const EditionRecord& edition = dataset->edition();
  Table content = Table::make();
  for (const auto& [name, spec] : Schemas::registries(edition.generation)) content.set(name, viewReader(dataset, name));
  // Former names point to the readers made just above, so this loop has to come second.
  for (const auto& [name, canonical] : Schemas::ALIASES) content.set(Value(name), content.get(Value(canonical)));
  const auto onAssets = [&](Value (*answer)(ViewedDataset&, const Value&)) {
    return Function([=](const Values& given) { return Values{answer(*dataset, given[1])}; });
  };
  return Table::make(
      {{"version"_n, edition.id},
       {"generation"_n, edition.generation},
       {"content"_n, content},
       {"assets"_n, Table::make({{"path"_n, onAssets(viewAssetPath)}, {"info"_n, onAssets(viewAssetInfo)}})}});
}

}  // namespace

DatasetViews::~DatasetViews() {
  // Views may outlive this object through their shared pointers, so letting go of the datasets
  // wouldn't be enough. An entry can be null, as open makes it before it knows whether there is a
  // cache.
  for (const auto& [id, dataset] : editions_)
    if (dataset) dataset->retire();
}

Values DatasetViews::open(const Value& version) {
  const EditionRecord* edition = GameVersion::info(version.text());
  if (!edition) return {Value(), "unknown_version"};
  Viewed& dataset = editions_[edition->id];
  const auto replaceBy = [&](Viewed next) {
    if (dataset) dataset->retire();
    dataset = std::move(next);
  };

  const Result<std::string> prefix = ViewedDataset::prefixOf(*edition, files_);
  // With no import left, the dataset held so far is retired, and older views fall silent with it.
  if (!prefix) return replaceBy(nullptr), Values{Value(), "not_imported"};
  const auto plan = ViewedDataset::planOf(*edition, *prefix, files_);
  if (!plan) Logger::warn("dataset %s cache rejected: %s", edition->id, plan.message());
  // Here the held dataset is left in place. One that stays rejected under this plan isn't built
  // again, which spares reading the same bad cache at each call.
  if (!plan || (dataset && dataset->staysRejected(*plan))) return {Value(), "invalid_cache"};
  // A changed plan means a changed cache, so the old dataset is retired and its views don't go on
  // beside the new one.
  if (!dataset || !dataset->usable() || dataset->plan() != *plan)
    replaceBy(std::make_shared<ViewedDataset>(*edition, files_, *plan));
  return {viewOf(dataset)};
}

}  // namespace kirvane
