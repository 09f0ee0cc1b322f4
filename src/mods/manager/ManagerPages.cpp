// The rows of the manager's pages.
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "mods/manager/ManagerState.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

namespace {

ManagerRows permissionRows(const ModManifest& manifest) {
  // Permissions outside this table are shown as the manifest spells them, marked "?" instead of
  // "!".
  static const std::map<std::string, const char*> GRAVE{{"engine_internals", "PATCHES ENGINE CODE"},
                                                        {"network", "USES THE NETWORK"},
                                                        {"filesystem", "READS/WRITES FILES"}};
  ManagerRows rows;
  for (const std::string& permission : manifest.permissions) {
    const auto grave = GRAVE.find(permission);
    const char* glyph = grave == GRAVE.end() ? "?" : "!";
    // The exchange leaves an empty glyph behind, so only the first line of a wrapped text is
    // marked. "PATCHES ENGINE CODE" has 19 characters for 15 columns: its first line gets the "!"
    // and what follows gets none.
    for (std::string& line : wrapToColumns(grave == GRAVE.end() ? permission : grave->second, ManagerRow::COLUMNS))
      rows.push_back({.label = std::move(line), .glyph = std::exchange(glyph, "")});
  }
  if (rows.empty()) rows.push_back({Strings::get("DATA & API ONLY")});
  return rows;
}

}  // namespace

ManagerRows ManagerState::rowsForScreen() {
  // Null when the current id is not in the list. The detail and permission pages then have no
  // rows, while the error page still lists the general errors.
  const ListedMod* mod = mods_.find(currentMod_);
  switch (place_.page) {
    case Page::list:
      return tab_ == Tab::mods ? modRows() : tab_ == Tab::profiles ? profiles_.rows() : errorRows(nullptr);
    case Page::detail:
      return mod ? detailRows(*mod) : ManagerRows{};
    case Page::permissions:
      return mod ? permissionRows(mod->manifest) : ManagerRows{};
    case Page::errors:
      return errorRows(mod);
    case Page::apply:
      return applyRows();
    case Page::options:
      // The options page keeps and draws its own rows, so rows_ is empty while it is open.
      break;
  }
  return {};
}

// The map puts the categories in order of name, and within each one the mods keep the order of the
// list.
ManagerRows ManagerState::modRows() {
  std::map<std::string, ManagerRows> categories;
  for (const ListedMod& mod : mods_.all()) {
    // The id is captured by value, since the next refresh destroys the ListedMod that `mod` refers
    // to.
    const auto open = [this, id = mod.id()] {
      currentMod_ = id;
      goTo(Page::detail);
    };
    categories[mod.manifest.category].push_back(
        {mod.name(), open, [this, id = mod.id()] { switching_.toggle(id); }, {}, mod.glyph()});
  }
  // Indexing alone creates the entry: a heading without members, which gives a page with nothing
  // to focus.
  if (categories.empty()) categories[Strings::get("NO MODS INSTALLED")];
  ManagerRows rows;
  for (const auto& [category, members] : categories) {
    rows.push_back({.label = category, .header = true});
    rows.insert(rows.end(), members.begin(), members.end());
  }
  return rows;
}

ManagerRows ManagerState::detailRows(const ListedMod& mod) {
  const ModManifest& manifest = mod.manifest;
  const auto toggle = [this] { switching_.toggle(currentMod_); };
  const auto leadingTo = [this](const char* label, Page page) {
    return ManagerRow{Strings::get(label), [this, page] { goTo(page); }};
  };
  const bool safe = Runtime::safeMode;
  ManagerRows rows{safe ? ManagerRow{"SAFE MODE ACTIVE"} : ManagerRow{mod.enabled ? "DISABLE" : "ENABLE", toggle}};
  if (!safe && !mods_.schemaFor(mod.id()).absent())
    rows.push_back({Strings::get("OPTIONS.."), [this] { openOptions(); }});
  if (!manifest.permissions.empty()) rows.push_back(leadingTo("PERMISSIONS..", Page::permissions));
  // Offered only with a loader, as force() has no other way to store the override.
  if (!safe && !mod.supported && mods_.canForce())
    rows.push_back({Strings::get(mod.forced ? "DON'T TRY HERE" : "TRY HERE ANYWAY"),
                    [this, on = !mod.forced] { switching_.setOverride(currentMod_, on); }});
  rows.push_back({"FOR " + ModTargets::chip(manifest)});
  if (!manifest.github.empty()) rows.push_back({"GH " + manifest.github});
  if (manifest.experimental) rows.push_back({"EXPERIMENTAL"});
  if (!mod.failure.empty()) rows.push_back(leadingTo("VIEW ERROR..", Page::errors));
  rows.push_back({Strings::get("BACK"), [this] { goBack(); }});
  // Replaces onSelect on every row, so SELECT toggles the mod wherever the cursor stands.
  for (ManagerRow& row : rows) row.onSelect = toggle;
  return rows;
}

void ManagerState::openOptions() {
  if (prompts_.refusedInSafeMode() || switching_.refusedInCart()) return;
  const Table schema = mods_.schemaFor(currentMod_);
  if (schema.absent()) return prompts_.notify("NO OPTIONS");
  // Opened before the page changes, because draw() hands over to optionsPage_ as soon as the place
  // says so.
  optionsPage_.open(currentMod_, schema);
  goTo(Page::options);
}

ManagerRows ManagerState::errorRows(const ListedMod* mod) const {
  ManagerRows rows;
  const auto add = [&](const std::string& text) {
    for (std::string& line : wrapToColumns(text, ManagerRow::COLUMNS)) rows.push_back({std::move(line)});
  };
  if (mod && !mod->failure.empty()) add("FAILED: " + mod->failure);
  // These are all the errors known, not just those of `mod`, whose own failure comes first.
  for (const Value& error : ListOf<Value>(mods_.errors())) add(error.shown());
  if (rows.empty()) add("NO ERRORS");
  return rows;
}

ManagerRows ManagerState::applyRows() {
  const auto restart = [this] {
    // Asked warily, so pressing A twice in a row ends on NO and does not restart.
    prompts_.askWarily({"WHAT YOU HAVE NOT SAVED IS LOST.", "RESTART NOW?"}, [this] { game().restartWithMods(); });
  };
  return {{Strings::get("APPLY & RESTART"), restart},
          {Strings::get("DISCARD CHANGES"), [this] { switching_.discard(); }},
          {Strings::get("BACK"), [this] { goBack(); }}};
}

}  // namespace kirvane
