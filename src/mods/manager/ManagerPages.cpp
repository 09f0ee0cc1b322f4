// The rows of the manager's pages.
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "mods/manager/ManagerState.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListPage.h"

namespace kirvane {

namespace {

const std::vector<std::string> READING{"UP/DOWN:SCROLL", "B:BACK"};

std::string status(const ListedMod& mod) {
  std::string line = mod.enabled ? "ENABLED" : "DISABLED";
  if (mod.otherGame())
    line += " (NOT THIS GAME)";
  else if (mod.state == ModState::blockedDependency)
    line += " (LEFT OUT)";
  else if (!mod.failure.empty())
    line += " (FAILED)";
  return mod.staged() ? line + " (ON RESTART)" : line;
}

ManagerRows linesOf(const std::vector<std::string>& texts) {
  ManagerRows rows;
  for (const std::string& text : texts)
    for (std::string& line : wrapToColumns(text, ListPage::ROW_COLUMNS)) rows.push_back({std::move(line)});
  return rows;
}

ManagerRows permissionRows(const ModManifest& manifest) {
  constexpr int COLUMNS = ListPage::ROW_COLUMNS - 2;  // the mark has the others
  struct Words {
    const char *mark, *text;
  };
  static const std::map<std::string, Words> SAID{
      {"engine_internals", {"!", Strings::source("CHANGES THE GAME ITSELF")}},
      {"network", {"!", Strings::source("USES THE NETWORK")}},
      {"filesystem", {"!", Strings::source("READS AND WRITES FILES")}},
      {"steps", {"", Strings::source("READS YOUR STEP COUNTER")}},
      {"background", {"", Strings::source("WORKS BESIDE THE GAME")}}};
  ManagerRows rows;
  for (const std::string& permission : manifest.permissions) {
    auto [mark, text] = SAID.at(permission);
    for (std::string& line : wrapToColumns(Strings::get(text), COLUMNS))
      rows.push_back({.label = std::move(line), .mark = std::exchange(mark, "")});
  }
  if (rows.empty()) rows.push_back({Strings::get("NOTHING SPECIAL")});
  return rows;
}

// The loader's reasons go to the log and to mods, too, and call what a mod depends on by its id.
std::string withNames(std::string reason, const ModManifest& manifest, const ManagedMods& mods) {
  for (const DependencySpec& needed : manifest.dependencySpecs) {
    const size_t at = reason.find(" " + needed.id), end = at + 1 + needed.id.size();
    if (at != reason.npos && (end == reason.size() || reason[end] == ' ' || reason[end] == ','))
      reason.replace(at + 1, needed.id.size(), mods.nameOf(needed.id));
  }
  return reason;
}

ManagerRows aboutRows(const ListedMod& mod, const ManagedMods& mods) {
  const ModManifest& manifest = mod.manifest;
  std::vector<std::string> texts;
  if (!mod.failure.empty()) texts.push_back("FAILED: " + withNames(mod.failure, manifest, mods));
  if (!mod.skipReason.empty()) texts.push_back("SKIPPED: " + withNames(mod.skipReason, manifest, mods));
  texts.insert(texts.end(), {manifest.description, "VERSION " + manifest.version,
                             manifest.category + " / " + manifest.profile, "FOR " + ModTargets::chip(manifest)});
  if (!manifest.github.empty()) texts.push_back("GH " + manifest.github);
  if (manifest.experimental) texts.push_back("EXPERIMENTAL");
  std::erase(texts, "");
  return linesOf(texts);
}

}  // namespace

ManagerState::Content ManagerState::content() {
  if (place_.page == Page::list) return tabContent();
  if (place_.page == Page::apply) return {"PENDING CHANGES", {"A:CHOOSE", "B:BACK"}, applyRows()};
  const ListedMod* mod = mods_.find(currentMod_);
  if (!mod) return {};
  switch (place_.page) {
    case Page::detail: {
      auto hints = wrapToColumns(status(*mod), ListPage::COLUMNS);
      hints.push_back("A:CHOOSE B:BACK");
      return {mod->name(), std::move(hints), detailRows(*mod)};
    }
    case Page::about:
      return {mod->name(), READING, aboutRows(*mod, mods_)};
    case Page::permissions:
      return {"PERMISSIONS",
              {Strings::get("ITS MAKER'S WORD,"), Strings::get("NOT CHECKED")},
              permissionRows(mod->manifest)};
    case Page::errors:
      return {"ERRORS", READING, errorRows(mod)};
    default:
      return {};
  }
}

ManagerState::Content ManagerState::tabContent() {
  if (tab_ == Tab::mods) return {"MODS", {"A:OPEN SEL:TOGGLE", "START:APPLY"}, modRows()};
  if (tab_ == Tab::profiles) return {"PROFILES", {"A:USE SEL:RENAME", "START:DELETE"}, profiles_.rows()};
  return {"ERRORS", READING, errorRows(nullptr)};
}

ManagerRows ManagerState::modRows() {
  std::map<std::string, ManagerRows> categories;
  for (const ListedMod& mod : mods_.all()) {
    const auto open = [this, id = mod.id()] {
      currentMod_ = id;
      goTo(Page::detail);
    };
    categories[mod.manifest.category].push_back(
        {mod.name(), open, [this, id = mod.id()] { switching_.toggle(id); }, {}, mod.mark()});
  }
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
  ManagerRows rows{safe ? ManagerRow{"SAFE MODE ACTIVE"} : ManagerRow{mod.enabled ? "DISABLE" : "ENABLE", toggle},
                   leadingTo("ABOUT..", Page::about)};
  if (!safe && !mods_.schemaFor(mod.id()).absent())
    rows.push_back({Strings::get("OPTIONS.."), [this] { openOptions(); }});
  if (!manifest.permissions.empty()) rows.push_back(leadingTo("PERMISSIONS..", Page::permissions));
  if (!safe && !mod.supported && mods_.canForce())
    rows.push_back({Strings::get(mod.forced ? "DON'T TRY HERE" : "TRY HERE ANYWAY"),
                    [this, on = !mod.forced] { switching_.setOverride(currentMod_, on); }});
  if (!mod.failure.empty()) rows.push_back(leadingTo("VIEW ERROR..", Page::errors));
  rows.push_back({Strings::get("BACK"), [this] { goBack(); }});
  for (ManagerRow& row : rows) row.onSelect = toggle;
  return rows;
}

void ManagerState::openOptions() {
  if (prompts_.refusedInSafeMode() || switching_.refusedInCart()) return;
  const Table schema = mods_.schemaFor(currentMod_);
  if (schema.absent()) return prompts_.notify("NO OPTIONS");
  optionsPage_.open(currentMod_, schema);
  goTo(Page::options);
}

ManagerRows ManagerState::errorRows(const ListedMod* mod) const {
  std::vector<std::string> texts;
  if (mod && !mod->failure.empty()) texts.push_back("FAILED: " + mod->failure);
  for (const Value& error : ListOf<Value>(mods_.errors())) texts.push_back(error.shown());
  if (texts.empty()) texts.push_back("NO ERRORS");
  return linesOf(texts);
}

ManagerRows ManagerState::applyRows() {
  const auto restart = [this] {
    prompts_.askWarily({"WHAT YOU HAVE NOT SAVED IS LOST.", "RESTART NOW?"}, [this] { game().restartWithMods(); });
  };
  ManagerRows rows{{Strings::get("APPLY & RESTART"), restart},
                   {Strings::get("DISCARD CHANGES"), [this] { switching_.discard(); }}};
  const auto staged = mods_.staged();
  for (const ListedMod* mod : staged) rows.push_back({.label = mod->name(), .mark = mod->enabled ? "ON" : "OFF"});
  if (staged.empty()) rows.push_back({Strings::get("NO CHANGES")});
  rows.push_back({Strings::get("BACK"), [this] { goBack(); }});
  return rows;
}

}  // namespace kirvane
