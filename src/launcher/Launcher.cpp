/*
 * Runs the launcher from its first frame until a game takes over. A full update moves the subjects
 * on in a fixed order and closes with prepareShown, which loads what draw will paint. A game
 * starts through play, either at once or by way of a fade that a later update completes by calling
 * play again. That leads to handOff, after which handle and update return at once; an overlay tool
 * parks the launcher in a similar way, but resumeAfterOverlay can undo that.
 */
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
  tabs.show(openingTab(options));
  // A phone may have restarted the game while its picker was open, so a copy just picked is looked
  // for before another ROM.
  if (traits.mobile && !arrivals.receiveRom(true)) arrivals.receiveRom(false);
  if (traits.isNX) roms.tellOfInbox(tabs.game().id);
  if (host.packaged && Platform::networkValidated()) check = Check::ofGame();
  if (check) check->start();
  controls.resume();
  prepareShown();
}

Launcher::~Launcher() = default;

// The shell's wish comes before the environment variable, and that before the last game played.
// The last one alone is tested for a ready ROM: if "orvo" was played but its ROM is not ready, the
// tab is "oxa".
std::string Launcher::openingTab(const Options& options) const {
  if (games.oxaOnly()) return "oxa";
  if (!host.pendingTab.empty()) return host.pendingTab;
  if (const auto asked = environment("OSTREVAN_LAUNCHER_TAB"); asked && !asked->empty()) return *asked;
  const std::string last = options.get(LAST_VERSION).text();
  return roms.ready(last) ? last : "oxa";
}

std::vector<Settings::Tool> Launcher::toolsOf(const LauncherHost& host) {
  std::vector<Settings::Tool> tools;
  if (host.onEditTouchControls) tools.push_back({"TOUCH CONTROLS", "Edit", host.onEditTouchControls});
  if (const auto& open = host.onOpenSkinStudio)
    tools.push_back({"SKIN STUDIO", "Open", [open](const EditionRecord& edition) { open(edition, ""); }});
  return tools;
}

void Launcher::handle(const Event& event) {
  // Input during the fade is dropped, so it can't change which game is about to start.
  if (handedOff_ || launchFade_) return;
  view_->pointer.handle(event, pulse);
  if (const auto* dropped = std::get_if<event::FileDropped>(&event)) return arrivals.drop(dropped->path);
  if (const auto* focus = std::get_if<event::FocusChanged>(&event); focus && focus->focused) {
    if (sync.engine()) sync.engine()->noteResumed();
    picks.consume();
    // Another window may have changed them.
    slots.forgetAll();
    carts.refreshCarts();
  }
  controls.handle(event);
}

void Launcher::update(double seconds) {
  if (handedOff_ || online.update()) return;
  pulse += seconds;
  if (launchFade_) {
    // Cleared before play is called, so that a refusal there leaves the launcher usable again. At
    // 60 frames a second the 0.24 seconds are reached in the 15th update.
    if ((launchFade_->elapsed += seconds) >= LAUNCH_FADE) play(std::exchange(launchFade_, std::nullopt)->edition);
    return;
  }
  controls.updatePadCursor(seconds);
  actions.runActions();
  // An action just run may have started a game or opened a tool; the subjects below then stay
  // still.
  if (handedOff_ || parked_) return;
  if (check) checkState = check->state();
  find.update(pulse);
  releases.update();
  sync.update(seconds);
  installs.update();
  settings.update();
  fill.update();
  if (resolverShows(*this)) installs.pumpDepPulls();
  roms.update();
  capture_->update(seconds);
  picks.update(seconds);
  skins.pumpSkinFetch();
  arrivals.update();
  if (!arrivals.pending()) mods.updateResolver();
  prepareShown();
}

// Reads what the next draw shows, since no draw reads a file.
void Launcher::prepareShown() {
  const std::string& tab = tabs.shown();
  // The exchange stores the new tab and yields the old one, so this runs once per change of tab.
  if (std::exchange(preparedTab_, tab) != tab) {
    if (text.focused() && text.focused()->onPage) text.blur();
    if (tab == "skins") skins.shelf.reload();
  }
  settings.safeModeEnabled();
  if (const EditionRecord* edition = tabs.edition()) {
    slots.ensureSlots(carts.slotScope(edition->id));
    carts.ensurePlan(edition->id);
  }
  if (tab == "mods")
    mods.prepare({.key = sort.currentSort(false), .stats = releases.revision()}, releases.pending(), pulse,
                 [this](const std::string& id) {
                   const ModReleases::Info* info = releases.info(id);
                   return info ? &info->stats : nullptr;
                 });
  if (tab == "find") find.prepare(pulse);
  if (text.focused() && text.focused()->onPage && modalUp(*this)) text.blur();
  view_->prepare();
}

void Launcher::draw() {
  capture_->around([&] { view_->draw(); });
}

// With a fade this runs twice. The tests are made again at its end, as a ROM or a cart's plan may
// have changed meanwhile.
void Launcher::play(const std::string& id, bool fade) {
  const EditionRecord* edition = GameVersion::info(id);
  if (waits.any() || !roms.ready(id) || handedOff_) return;
  // Without its mods it would be the plain game on the cart's saves.
  if (const CartReport* plan = carts.ensurePlan(id); plan && plan->refused)
    return static_cast<void>(longText = {"cart-refused", Strings::get("This cart will not start"), plan->message});
  // A fade already running is kept, with its edition and its elapsed time.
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
  // prepareShown reloads the shelf on a change of tab alone, and the tool may have changed skins
  // while the tab stayed.
  skins.shelf.reload();
  prepareShown();
}

// An opened report without a message adds no notice, while a failure without one gets a standard
// text.
void Launcher::reportIssue() {
  const IssueReport::Attempt attempt = IssueReport::open();
  const bool opened = attempt.outcome == IssueReport::Outcome::opened;
  notices.tell(Notices::BUG,
               {opened, opened || !attempt.message.empty() ? attempt.message : "Could not open the issue report."});
}

void Launcher::showPatchNotes() {
  const PatchNotes notes = PatchNotes::body(check.get());
  const std::string body = ModUpdate::cleanBody(notes.text);
  longText = {"patch-notes-modal", Strings::get("Patch notes") + (notes.version.empty() ? "" : "  v" + notes.version),
              body.empty() ? Strings::get("(No patch notes.)") : body};
}

}  // namespace kirvane::launcher
