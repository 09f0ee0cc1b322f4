/*
 * Lists the mods of the scope on show, or the pins of its active cart, and switches, installs and
 * deletes them. The rows are a snapshot that ensureMods rebuilds once the change count or the
 * scope has moved, so code that writes must note a change. A toggle passes safe mode first, then
 * goes to the cart's own answers if there is a plan, and otherwise to LauncherMods. New installs
 * are queued for a dependency check, which updateResolver works through one report at a time.
 */
#include "launcher/mods/InstalledMods.h"

#include "base/text/Join.h"
#include "core/Strings.h"
#include "launcher/EditionLook.h"
#include "save/CartInPlay.h"

namespace kirvane::launcher {

// References and pointers to rows, such as those from row(), last only until the rows are listed
// again.
const std::vector<ModRow>& InstalledMods::ensureMods() {
  if (listedFor_ != std::pair(uses_.changes.count, uses_.tabs.scope())) refreshMods();
  return rows_;
}

void InstalledMods::prepare(ListOrder::Inputs order, bool arriving, double now, const Figures& figures) {
  ensureMods();
  // The listing's number goes up with each refresh, which lets the order tell new rows from old
  // ones. sortedRow reads rows_ through the indices kept here, so they fit only the listing they
  // were made for.
  order.list = listings_;
  order_.keep(order, arriving, now, rows_.size(), [&](size_t index) {
    const ModManifest& mod = rows_[index].manifest;
    return ListOrder::Item{mod.name, figures(mod.id)};
  });
}

const ModRow* InstalledMods::row(const std::string& id) const {
  const auto found = std::ranges::find_if(rows_, [&](const ModRow& one) { return one.manifest.id == id; });
  return found == rows_.end() ? nullptr : &*found;
}

// Reads the plan as last worked out and makes none itself, so the toggles call ensureMods first.
const CartReport* InstalledMods::modCartPlan() const {
  return uses_.carts.cartPlan(uses_.tabs.scope());
}

bool InstalledMods::bulkAllowed() {
  return !uses_.settings.safeModeEnabled() && !modCartPlan();
}

void InstalledMods::refreshMods() {
  // Done once per object, and before the listing, so that mods adopted here are already in it.
  if (!std::exchange(straysChecked_, true)) adoptStrays();
  const std::string scope = uses_.tabs.scope();
  const std::vector<LauncherModRow> listed = LauncherMods::list(scope);
  rows_.clear();
  for (const LauncherModRow& one : listed)
    if (one.targetsHere != false) rows_.push_back({one});
  // Tells "no mods at all" from "none for this game", which emptyHint words differently.
  othersOnly_ = rows_.empty() && !listed.empty();
  // Counted before a cart's pins take the place of the rows, because a new cart is made from the
  // player's mods and not from those pins. It is 0 when all editions are shown, as a cart is for
  // one edition.
  captureCount_ = scope.empty() ? 0 : std::ssize(rows_);
  // For the empty scope there is no active cart, so no plan, and the mods stay listed.
  if (const CartReport* plan = uses_.carts.ensurePlan(scope)) rows_ = cartPinRows(*plan, listed);
  profiles_ = LauncherMods::getProfiles();
  listedFor_ = {uses_.changes.count, scope};
  listings_++;
}

void InstalledMods::adoptStrays() {
  std::vector<std::string> imported, failed;
  for (const StrayRow& stray : LauncherMods::adoptStrays()) (stray.err.empty() ? imported : failed).push_back(stray.id);
  if (!imported.empty()) tell({true, "Imported from the game folder: " + joinedBy(", ", imported)});
  if (!failed.empty()) tell({false, "Found beside the game but could not import: " + joinedBy(", ", failed)});
}

// Gives one row for each pin, in the plan's order, including pins that are not installed.
// Installed mods that the cart doesn't pin get no row, which is how toggleCartMod recognises them.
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
      // Without an installed manifest the id has to serve as the name too.
      made.manifest.id = made.manifest.name = pin.id;
      made.manifest.version = pin.version;
      made.badge = "MOD";
      made.statusDetail = Strings::get("Pinned by this cart but not installed");
      continue;
    }
    // Assigns the base part only, so the cart flags set above are kept.
    static_cast<LauncherModRow&>(made) = *installed;
    // A pin answers for one edition, so the states per edition don't apply.
    made.enabledByVersion.clear();
    made.cartTogglable = pinTogglable(plan, pin);
    // The player's own answer counts only while the pin can be toggled. With a pin that is on and
    // a stored answer of off, the mod is off if togglable and on if not. Safe mode turns it off
    // either way.
    const auto answer = made.cartTogglable ? cartModEnabled(options, plan.id, pin.id) : std::nullopt;
    made.enabled = answer.value_or(pin.enabled) && !options.isSafeMode();
  }
  return rows;
}

// A success without text is told only when a failed notice is still showing, so that the old error
// doesn't outlive the fix. The change is noted even if the write failed, so the rows go back to
// what is stored.
void InstalledMods::changed(const Result<void>& written, std::string success) {
  const bool isNews = !written || !success.empty();
  if (isNews || !std::ranges::all_of(uses_.notices.at(Notices::MODS), &Notice::ok))
    tell(Notice::ofWrite(written, std::move(success)));
  uses_.changes.note();
}

bool InstalledMods::refusedBySafeMode() {
  const bool safe = uses_.settings.safeModeEnabled();
  if (safe) tell({false, "Safe mode is active. Turn it off in the Bug tab to change mods."});
  return safe;
}

// A yes runs the whole toggle again, so safe mode and the cart are checked anew, and it flips the
// state the mod has by then.
void InstalledMods::askExperimental(const std::string& id, const std::string& edition) {
  uses_.questions.ask({"Experimental mod",
                       {"This mod is marked experimental.", "It may be unfinished or unstable.", "Enable it anyway?"},
                       "Enable",
                       [this, id, edition] { toggleMod(id, edition, true); }});
}

void InstalledMods::toggleMod(const std::string& id, const std::string& edition, bool confirmed) {
  if (refusedBySafeMode()) return;
  ensureMods();
  if (const CartReport* plan = modCartPlan()) return toggleCartMod(*plan, id, confirmed);
  const ModRow* mod = row(id);
  // A mod without a row is taken as off, so it gets enabled. With an edition given, the row must
  // have an entry for it, as at() throws otherwise.
  const bool want = !mod || !(edition.empty() ? mod->enabled : mod->enabledByVersion.at(edition));
  if (want && mod && mod->manifest.experimental && !confirmed) return askExperimental(id, edition);
  changed(LauncherMods::setEnabled(id, want, edition.empty() ? uses_.tabs.scope() : edition));
}

void InstalledMods::toggleCartMod(const CartReport& plan, const std::string& id, bool confirmed) {
  const ModRow* mod = row(id);
  const auto refuse = [&](const std::string& why) { tell({false, why}); };
  if (!mod)
    return refuse(
        Strings::get("%s decides which mods run. A cart's mod set cannot be added to or taken from.", plan.title));
  if (mod->cartMissing) return refuse(Strings::get("%s pins %s, but it is not installed.", plan.title, id));
  if (!mod->cartTogglable)
    return refuse(Strings::get(
        "%s is sealed: its mods run exactly as pinned. Break the seal on the cart's own page to change that.",
        plan.title));
  // Asks only on the way to enabled; switching an experimental mod off needs no answer.
  if (!mod->enabled && mod->manifest.experimental && !confirmed) return askExperimental(id, uses_.tabs.scope());
  // The answer is stored under the cart's id and the pin stays as it is. cartPinRows reads the
  // answer back at the next listing.
  changed(changeOptions([&](Options options) { return setCartModEnabled(options, plan.id, id, !mod->enabled); }),
          Strings::get(mod->enabled ? "Switched %s off for %s." : "Switched %s on for %s.", mod->manifest.name,
                       plan.title));
}

void InstalledMods::setAllMods(bool want, bool confirmed) {
  if (refusedBySafeMode()) return;
  ensureMods();
  if (const CartReport* plan = modCartPlan())
    return tell(
        {false, Strings::get("%s decides which mods run. Switch its pins one at a time, or pick the base game above.",
                             plan->title)});
  const std::string scope = uses_.tabs.scope();
  std::vector<std::string> ids;
  bool experimental = false;
  for (const ModRow& mod : rows_) {
    const auto differs = [&](const auto& answer) { return answer.second != want; };
    // With all editions shown, a mod is passed over only if each edition already has the wanted
    // state. When enabling, one that is on for one edition and off for another is still included.
    if (scope.empty() ? std::ranges::none_of(mod.enabledByVersion, differs) : mod.enabled == want) continue;
    ids.push_back(mod.manifest.id);
    // Only mods about to be turned on count, so one that is already on raises no question.
    experimental |= want && mod.manifest.experimental;
  }
  if (ids.empty())
    tell({true, Strings::get(want ? "Every mod is already enabled." : "Every mod is already disabled.")});
  else if (experimental && !confirmed)
    uses_.questions.ask({"Experimental mods",
                         {"Some of these mods are marked experimental.", "They may be unfinished or unstable.",
                          "Enable everything anyway?"},
                         "Enable all",
                         [this] { setAllMods(true, true); }});
  else
    changed(LauncherMods::setAllEnabled(ids, want, scope),
            Strings::get(want ? "Enabled %d mods." : "Disabled %d mods.", ids.size()));
}

void InstalledMods::chooseMod() {
  uses_.traits.isNX ? rescanModsAction() : uses_.picks.choose({Picks::Kind::mod});
}

void InstalledMods::installMod(PickedFile& archive) {
  tell(install(archive));
}

// Returns its notice instead of telling it, so that rescanModsAction can sum up many archives in
// one. archive.taken records whether the file went in.
Notice InstalledMods::install(PickedFile& archive) {
  uses_.tabs.show("mods");
  const auto installed = LauncherMods::installZip(archive.path);
  archive.taken = static_cast<bool>(installed);
  if (!installed) return {false, archive.named(installed.message())};
  uses_.changes.note();
  // Queued, not checked now: the next archive may bring what this mod needs.
  checkLater(installed->id);
  return {true, "Installed " + installed->id};
}

void InstalledMods::rescanModsAction() {
  const std::string inbox = "imports/mods", folder = Files::game().saveFolder();
  // Made before it is listed, so the folder named in the hint is there on a first visit.
  static_cast<void>(Files::game().createFolder(inbox));
  const std::vector<std::string> archives = listFiles(inbox, {"zip"});
  if (archives.empty())
    return tell({true, Strings::get("Copy your .zip into:\n%s/imports/mods/\nDBI MTP → 1: SD Card/%simports/mods/",
                                    folder, mtpHintPath(folder))});
  std::string success, failure;
  int failures = 0;
  for (const std::string& path : archives) {
    // Each outcome overwrites the last of its kind, so only the latest success and the latest
    // failure keep their text.
    const Notice outcome = install(*PickedFile::at(path));
    (outcome.ok ? success : failure) = outcome.text;
    failures += !outcome.ok;
  }
  // With three archives of which one fails, this tells the last success, then "(1 failed: ...)".
  // The notice counts as failed only if nothing went in.
  tell(success.empty() ? Notice{false, failure}
       : failures == 0 ? Notice{true, success}
                       : Notice{true, Strings::get("%s\n(%d failed: %s)", success, failures, failure)});
}

void InstalledMods::deleteMod(const std::string& id) {
  tell(Notice::of(LauncherMods::uninstall(id), "Deleted " + id));
  // Closes the mod's action sheet. It comes after the last use of id, which would turn empty here
  // if a caller passed actionsOfMod itself.
  actionsOfMod.clear();
  uses_.changes.note();
}

// An id that isn't found leaves the resolver as it was, and so does a report without issues when
// onlyWithIssues is set.
void InstalledMods::checkDependencies(const std::string& id, bool onlyWithIssues) {
  for (const ModManifest& manifest : LauncherMods::discover())
    if (manifest.id == id)
      if (DependencyReport report = LauncherMods::checkDependencies(manifest); report.hasIssues() || !onlyWithIssues)
        resolver = {manifest, std::move(report), {}, uses_.changes.count};
}

void InstalledMods::updateResolver() {
  if (resolver && resolver->asOf != uses_.changes.count) {
    // Taken out before the new check, so the report closes if its mod is no longer installed.
    const Dependencies before = *std::exchange(resolver, std::nullopt);
    // Asks for the report even without issues, so an open one stays to show that all is settled.
    // The conflicts already disabled are carried over to it.
    checkDependencies(before.target.id);
    if (resolver) resolver->disabled = before.disabled;
  }
  // Stops at the first mod with issues. The others stay queued until that report is closed, and
  // those without issues pass silently.
  while (!resolver && !unchecked_.empty()) {
    checkDependencies(unchecked_.front(), true);
    unchecked_.pop_front();
  }
}

void InstalledMods::disableConflict(const std::string& id) {
  const Result<void> written = LauncherMods::setAllEnabled({id}, false, uses_.tabs.scope());
  // Recorded before changed() moves the count, after which updateResolver rebuilds the report and
  // carries this set over.
  if (written && resolver) resolver->disabled.insert(id);
  changed(written);
}

std::string InstalledMods::importButtonLabel() const {
  return Strings::get(uses_.traits.isNX ? "Scan again" : "Import mod .zip");
}

std::string InstalledMods::defaultHint() const {
  if (!uses_.traits.isNX)
    return Strings::get(uses_.traits.mobile ? "Or copy a mod .zip via USB." : "Or drop a mod .zip onto the window.");
  const std::string folder = Files::game().saveFolder();
  return Strings::get("Copy a .zip via MTP into %s/imports/mods/\nDBI MTP → 1: SD Card/%simports/mods/", folder,
                      mtpHintPath(folder));
}

std::string InstalledMods::emptyHint() const {
  // Uses the scope the rows were listed for, not the current tab, so the name fits what
  // othersOnly_ was worked out from.
  if (othersOnly_) return Strings::get("None of your mods is for %s.", gameLabel(listedFor_.second));
  if (uses_.traits.mobile) return "No mods installed - tap Import mod .zip to add one.";
  return Strings::get(uses_.traits.isNX ? "No mods installed - copy a .zip into imports/mods/ and tap Scan again."
                                        : "No mods installed - drop a mod .zip here to add one.");
}

}  // namespace kirvane::launcher
