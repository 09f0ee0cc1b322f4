#include "launcher/mods/InstalledMods.h"

#include "base/text/Join.h"
#include "core/Strings.h"
#include "launcher/Launcher.h"
#include "save/CartInPlay.h"

namespace kirvane::launcher {

void InstalledMods::setModScope(const std::string& edition) {
  scope_ = GameVersion::info(edition) ? edition : "";
  forget();
}

const std::vector<ModRow>& InstalledMods::ensureMods() {
  if (listedAsOf_ != changes_) refreshMods();
  return rows_;
}

void InstalledMods::prepare() {
  ensureMods();
  const ModReleases& releases = launcher_.releases;
  order_.keep({listedAsOf_, launcher_.sort.currentSort(false), releases.revision()}, releases.pending(),
              launcher_.pulse, rows_.size(), [&](size_t index) {
                const ModReleases::Info* info = releases.info(rows_[index].manifest.id);
                return ListOrder::Item{rows_[index].manifest.name, info ? &info->stats : nullptr};
              });
}

const ModRow* InstalledMods::row(const std::string& id) const {
  const auto found = std::ranges::find_if(rows_, [&](const ModRow& one) { return one.manifest.id == id; });
  return found == rows_.end() ? nullptr : &*found;
}

const CartReport* InstalledMods::modCartPlan() const {
  return launcher_.carts.cartPlan(scope_);
}

bool InstalledMods::bulkAllowed() {
  return !launcher_.settings.safeModeEnabled() && !modCartPlan();
}

void InstalledMods::refreshMods() {
  if (!std::exchange(straysChecked_, true)) adoptStrays();
  const std::vector<LauncherModRow> listed = LauncherMods::list(scope_);
  rows_.clear();
  for (const LauncherModRow& one : listed)
    if (one.targetsHere != false) rows_.push_back({one});
  captureCount_ = scope_.empty() ? 0 : std::ssize(rows_);
  if (const CartReport* plan = launcher_.carts.ensurePlan(scope_)) rows_ = cartPinRows(*plan, listed);
  profiles_ = LauncherMods::getProfiles();
  listedAsOf_ = changes_;
  if (!row(launcher_.releases.versionsOfMod)) launcher_.releases.versionsOfMod.clear();
  if (!row(actionsOfMod)) actionsOfMod.clear();
  if (!row(launcher_.imports.shownMod)) launcher_.imports.shownMod.clear();
}

void InstalledMods::adoptStrays() {
  std::vector<std::string> imported, failed;
  for (const StrayRow& stray : LauncherMods::adoptStrays()) (stray.err.empty() ? imported : failed).push_back(stray.id);
  if (!imported.empty()) notice = {true, "Imported from the game folder: " + joinedBy(", ", imported)};
  if (!failed.empty()) notice = {false, "Found beside the game but could not import: " + joinedBy(", ", failed)};
}

std::vector<ModRow> InstalledMods::cartPinRows(const CartReport& plan,
                                               const std::vector<LauncherModRow>& listed) const {
  const Options options = OptionsFile().load();
  std::vector<ModRow> rows;
  for (const CartPin& pin : plan.pins) {
    const auto installed = std::ranges::find_if(listed, [&](const auto& one) { return one.manifest.id == pin.id; });
    ModRow& made = rows.emplace_back();
    made.cartPin = true;
    made.cartMissing = installed == listed.end();
    if (made.cartMissing) {
      made.manifest.id = made.manifest.name = pin.id;
      made.manifest.version = pin.version;
      made.badge = "MOD";
      made.statusDetail = Strings::get("Pinned by this cart but not installed");
      continue;
    }
    static_cast<LauncherModRow&>(made) = *installed;
    made.enabledByVersion.clear();
    made.cartTogglable = pinTogglable(plan, pin);
    const auto answer = made.cartTogglable ? cartModEnabled(options, plan.id, pin.id) : std::nullopt;
    made.enabled = answer.value_or(pin.enabled) && !options.isSafeMode();
  }
  return rows;
}

void InstalledMods::changed(const Result<void>& written, std::string success) {
  if (!written || !success.empty() || !notice.ok)
    notice = written ? Notice{true, std::move(success)} : unsavedNotice(written);
  forget();
}

bool InstalledMods::refusedBySafeMode() {
  const bool safe = launcher_.settings.safeModeEnabled();
  if (safe) notice = {false, "Safe mode is active. Turn it off in the Bug tab to change mods."};
  return safe;
}

void InstalledMods::askExperimental(const std::string& id, const std::string& edition) {
  launcher_.confirmation = {
      "Experimental mod",
      {"This mod is marked experimental.", "It may be unfinished or unstable.", "Enable it anyway?"},
      "Enable",
      [this, id, edition] { toggleMod(id, edition, true); }};
}

void InstalledMods::toggleMod(const std::string& id, const std::string& edition, bool confirmed) {
  if (refusedBySafeMode()) return;
  ensureMods();
  if (const CartReport* plan = modCartPlan()) return toggleCartMod(*plan, id, confirmed);
  const ModRow* mod = row(id);
  const bool want = !mod || !(edition.empty() ? mod->enabled : mod->enabledByVersion.at(edition));
  if (want && mod && mod->manifest.experimental && !confirmed) return askExperimental(id, edition);
  changed(LauncherMods::setEnabled(id, want, edition.empty() ? scope_ : edition));
}

void InstalledMods::toggleCartMod(const CartReport& plan, const std::string& id, bool confirmed) {
  const ModRow* mod = row(id);
  if (!mod)
    notice = {false, Strings::get("%s decides which mods run. A cart's mod set cannot be added to or taken from.",
                                  plan.title)};
  else if (mod->cartMissing)
    notice = {false, Strings::get("%s pins %s, but it is not installed.", plan.title, id)};
  else if (!mod->cartTogglable)
    notice = {false,
              Strings::get(
                  "%s is sealed: its mods run exactly as pinned. Break the seal on the cart's own page to change that.",
                  plan.title)};
  else if (!mod->enabled && mod->manifest.experimental && !confirmed)
    askExperimental(id, scope_);
  else
    changed(changeOptions([&](Options options) { return setCartModEnabled(options, plan.id, id, !mod->enabled); }),
            Strings::get(mod->enabled ? "Switched %s off for %s." : "Switched %s on for %s.", mod->manifest.name,
                         plan.title));
}

void InstalledMods::setAllMods(bool want, bool confirmed) {
  if (refusedBySafeMode()) return;
  ensureMods();
  if (const CartReport* plan = modCartPlan()) {
    notice = {false,
              Strings::get("%s decides which mods run. Switch its pins one at a time, or pick the base game above.",
                           plan->title)};
    return;
  }
  std::vector<std::string> ids;
  bool experimental = false;
  for (const ModRow& mod : rows_) {
    const auto differs = [&](const auto& answer) { return answer.second != want; };
    if (scope_.empty() ? std::ranges::none_of(mod.enabledByVersion, differs) : mod.enabled == want) continue;
    ids.push_back(mod.manifest.id);
    experimental |= want && mod.manifest.experimental;
  }
  if (ids.empty())
    notice = {true, Strings::get(want ? "Every mod is already enabled." : "Every mod is already disabled.")};
  else if (experimental && !confirmed)
    launcher_.confirmation = {"Experimental mods",
                              {"Some of these mods are marked experimental.", "They may be unfinished or unstable.",
                               "Enable everything anyway?"},
                              "Enable all",
                              [this] { setAllMods(true, true); }};
  else
    changed(LauncherMods::setAllEnabled(ids, want, scope_),
            Strings::get(want ? "Enabled %d mods." : "Disabled %d mods.", ids.size()));
}

void InstalledMods::chooseMod() {
  if (launcher_.roms.working()) return;
  launcher_.traits.isNX ? rescanModsAction() : launcher_.picks.choose({Picks::Kind::mod});
}

void InstalledMods::installMod(PickedFile& archive) {
  if (launcher_.roms.working()) return;
  launcher_.switchTab("mods");
  const auto installed = LauncherMods::installZip(archive.path);
  archive.taken = static_cast<bool>(installed);
  notice = {archive.taken, installed ? "Installed " + installed->id : installed.message()};
  if (!installed) return;
  forget();
  checkDependencies(*installed, true);
}

void InstalledMods::rescanModsAction() {
  const std::string inbox = "imports/mods", folder = Files::game().saveFolder();
  static_cast<void>(Files::game().createFolder(inbox));
  notice = {true, Strings::get("Copy your .zip into:\n%s/imports/mods/\nDBI MTP → 1: SD Card/%simports/mods/", folder,
                               mtpHintPath(folder))};
  std::string success, failure;
  int failures = 0;
  for (const std::string& path : listFiles(inbox, {"zip"})) {
    installMod(*PickedFile::at(path));
    (notice.ok ? success : failure) = notice.text;
    failures += !notice.ok;
  }
  if (!success.empty() && failures > 0)
    notice = {true, Strings::get("%s\n(%d failed: %s)", success, failures, failure)};
}

void InstalledMods::deleteMod(const std::string& id) {
  if (launcher_.roms.working()) return;
  notice = Notice::of(LauncherMods::uninstall(id), "Deleted " + id);
  actionsOfMod.clear();
  forget();
}

void InstalledMods::checkDependencies(const ModManifest& manifest, bool onlyWithIssues) {
  DependencyReport report = LauncherMods::checkDependencies(manifest);
  if (report.hasIssues() || !onlyWithIssues) resolver = {manifest, std::move(report)};
}

void InstalledMods::disableConflict(const std::string& id) {
  const Result<void> written = LauncherMods::setAllEnabled({id}, false, scope_);
  if (written && resolver) resolver->disabled.insert(id);
  changed(written);
}

std::string InstalledMods::importButtonLabel() const {
  return Strings::get(launcher_.traits.isNX ? "Scan again" : "Import mod .zip");
}

std::string InstalledMods::defaultHint() const {
  if (!launcher_.traits.isNX)
    return Strings::get(launcher_.traits.mobile ? "Or copy a mod .zip via USB."
                                                : "Or drop a mod .zip onto the window.");
  const std::string folder = Files::game().saveFolder();
  return Strings::get("Copy a .zip via MTP into %s/imports/mods/\nDBI MTP → 1: SD Card/%simports/mods/", folder,
                      mtpHintPath(folder));
}

std::string InstalledMods::emptyHint() const {
  if (launcher_.traits.mobile) return "No mods installed - tap Import mod .zip to add one.";
  return Strings::get(launcher_.traits.isNX ? "No mods installed - copy a .zip into imports/mods/ and tap Scan again."
                                            : "No mods installed - drop a mod .zip here to add one.");
}

}  // namespace kirvane::launcher
