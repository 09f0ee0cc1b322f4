#include "launcher/Launcher.h"

#include "core/Strings.h"
#include "host/Environment.h"
#include "host/system/Platform.h"
#include "launcher/CaptureRun.h"
#include "launcher/view/View.h"
#include "services/diagnostics/IssueReport.h"
#include "services/update/PatchNotes.h"

namespace kirvane::launcher {

namespace {

constexpr Name LAST_VERSION{"lastVersion"};

}  // namespace

Launcher::Launcher(LauncherHost given)
    : host(std::move(given)), view_(std::make_unique<View>(*this)), capture_(std::make_unique<CaptureRun>(*this)) {
  const Options options = OptionsFile().load();
  if (!games.oxaOnly()) carts.restoreActiveCarts(options);
  switchTab(openingTab(options));
  if (traits.mobile && !roms.consumeExplicitPickedRom() && !roms.allReady()) roms.consumePendingRom();
  if (traits.isNX) roms.setNxInboxNotice(currentGame().id);
  if (host.packaged && Platform::networkValidated()) check = Check::ofGame();
  if (check) check->start();
  controls.resume();
  prepareShown();
}

Launcher::~Launcher() = default;

std::string Launcher::openingTab(const Options& options) const {
  if (games.oxaOnly()) return "oxa";
  if (!host.pendingTab.empty()) return host.pendingTab;
  if (const auto asked = environment("OSTREVAN_LAUNCHER_TAB"); asked && !asked->empty()) return *asked;
  const std::string last = options.get(LAST_VERSION).text();
  return roms.ready(last) ? last : "oxa";
}

std::vector<std::string> Launcher::tabs() const {
  std::vector<std::string> ids;
  for (const EditionRecord* edition : games.order()) ids.push_back(edition->id);
  ids.insert(ids.end(), {"mods", "find", "skins", "bug"});
  if (games.oxaOnly()) std::erase(ids, "skins");
  return ids;
}

void Launcher::switchTab(std::string id) {
  const bool offered = std::ranges::count(tabs(), id) > 0;
  tab_ = !offered && (games.oxaOnly() || GameVersion::info(id)) ? games.order()[0]->id : std::move(id);
  if (text.focused() && text.focused()->onPage) text.blur();
  if (shownEdition()) mods.setModScope(tab_);
  if (tab_ == "skins") skins.shelf.reload();
}

const EditionRecord& Launcher::currentGame() const {
  return games.productVersion(shownEdition() ? tab_ : mods.scope());
}

void Launcher::handle(const Event& event) {
  if (handedOff_ || launchFade_) return;
  view_->pointer.handle(event, pulse);
  if (const auto* dropped = std::get_if<event::FileDropped>(&event)) return filedropped(dropped->path);
  if (const auto* focus = std::get_if<event::FocusChanged>(&event); focus && focus->focused) {
    if (sync.engine()) sync.engine()->noteResumed();
    picks.consume();
  }
  controls.handle(event);
}

void Launcher::filedropped(const std::string& path) {
  if (roms.working() || busy) return;
  if (hasExtension(path, {"deltaskin"}) || (tab_ == "skins" && hasExtension(path, {"zip", "cfg"})))
    return picks.deliver({Picks::Kind::skin}, PickedFile::at(path));
  if (hasExtension(path, {"zip"})) return picks.deliver({Picks::Kind::mod}, PickedFile::at(path));
  if (hasExtension(path, {"sav"})) return battery.importSave(battery.savedropTarget(), PickedFile::at(path));
  roms.startDropped(path);
}

void Launcher::update(double seconds) {
  if (handedOff_ || online.update()) return;
  pulse += seconds;
  if (launchFade_) {
    if ((launchFade_->elapsed += seconds) >= LAUNCH_FADE) play(std::exchange(launchFade_, std::nullopt)->edition);
    return;
  }
  controls.updatePadCursor(seconds);
  actions.runActions();
  if (handedOff_ || parked_) return;
  if (check) checkState = check->state();
  find.update();
  releases.update();
  sync.update(seconds);
  installs.update();
  fill.update();
  if (resolverShows(*this)) installs.pumpDepPulls();
  roms.update();
  capture_->update(seconds);
  picks.update(seconds);
  skins.pumpSkinFetch();
  prepareShown();
}

// Reads what the next draw shows, since no draw reads a file.
void Launcher::prepareShown() {
  settings.safeModeEnabled();
  if (const EditionRecord* edition = shownEdition()) {
    slots.ensureSlots(carts.slotScope(edition->id));
    carts.ensurePlan(edition->id);
  }
  if (tab_ == "mods") mods.prepare();
  if (tab_ == "find") find.prepare();
  if (text.focused() && text.focused()->onPage && modalUp(*this)) text.blur();
  view_->prepare();
}

void Launcher::draw() {
  capture_->around([&] { view_->draw(); });
}

void Launcher::play(const std::string& id, bool fade) {
  const EditionRecord* edition = GameVersion::info(id);
  if (roms.working() || !roms.ready(id) || handedOff_) return;
  // Without its mods it would be the plain game on the cart's saves.
  if (const CartReport* plan = carts.ensurePlan(id); plan && plan->refused)
    return static_cast<void>(longText = {"cart-refused", Strings::get("This cart will not start"), plan->message});
  if (fade) return static_cast<void>(launchFade_ = launchFade_.value_or(LaunchFade{id}));
  Options options = OptionsFile().load();
  options.set(LAST_VERSION, id);
  carts.storeActiveCarts(options);
  static_cast<void>(OptionsFile().save(options));  // a failure loses no more than the memory of this choice
  handOff();
  // A copy, since the shell may end this launcher before the call is back.
  if (const auto onComplete = host.onComplete) onComplete(*edition, carts.activeId(id));
}

void Launcher::handOff() {
  handedOff_ = true;
  prepareOverlayHandoff();
}

void Launcher::prepareOverlayHandoff() {
  parked_ = true;
  text.blur();
  controls.park();
  view_->detach();
}

void Launcher::resumeAfterOverlay() {
  parked_ = false;
  controls.resume();
  slots.forgetAll();
  skins.shelf.reload();
  prepareShown();
}

void Launcher::reportIssue() {
  const IssueReport::Attempt attempt = IssueReport::open();
  const bool opened = attempt.outcome == IssueReport::Outcome::opened;
  issueNotice = {opened, opened || !attempt.message.empty() ? attempt.message : "Could not open the issue report."};
}

void Launcher::showPatchNotes() {
  const PatchNotes notes = PatchNotes::body(check.get());
  const std::string body = ModUpdate::cleanBody(notes.text);
  longText = {"patch-notes-modal", Strings::get("Patch notes") + (notes.version.empty() ? "" : "  v" + notes.version),
              body.empty() ? Strings::get("(No patch notes.)") : body};
}

}  // namespace kirvane::launcher
