#pragma once
#include "host/Event.h"
#include "launcher/ActionQueue.h"
#include "launcher/Arrivals.h"
#include "launcher/Controls.h"
#include "launcher/OnlineStart.h"
#include "launcher/SyncDialog.h"
#include "launcher/mods/ModReleases.h"
#include "services/update/Check.h"

namespace kirvane::launcher {

class View;
class CaptureRun;

// What the shell does for the launcher. A tool whose hook is absent is not offered.
struct LauncherHost {
  using Id = const std::string&;
  std::function<void(const EditionRecord& edition, Id cart)> onComplete;
  std::function<void(const EditionRecord& edition, Id slot)> onEditSave;
  std::function<void(const EditionRecord& edition)> onEditTouchControls;
  std::function<void(const EditionRecord& edition, Id skin)> onOpenSkinStudio;
  bool forceImport = false, packaged = false;
  std::string pendingTab;  // an edition that a shortcut has asked for
};

// The first screen. It orders the frame and owns a class for each subject, with that subject's state and actions; the
// view paints them anew in each frame, and queues actions. Plain C++ throughout: no mod reaches it.
//
// What each subject is made with is all that it can reach.
class Launcher {
 public:
  static constexpr double LAUNCH_FADE = 0.24;
  explicit Launcher(LauncherHost given);
  ~Launcher();

  void handle(const Event& event);
  void update(double seconds);
  void draw();
  void prepareOverlayHandoff();  // a tool gets the window
  void resumeAfterOverlay();

  void play(const std::string& edition, bool fade = false);
  double faded() const { return launchFade_ ? std::min(1.0, launchFade_->elapsed / LAUNCH_FADE) : 0; }
  void handOff();  // from here on it does nothing
  void reportIssue();
  void showPatchNotes();
  View& view() { return *view_; }

  const LauncherHost host;
  const HostTraits traits = HostTraits::detect();
  const ProductGames games;
  double pulse = 0;  // the sum of the frames' seconds, which is its only clock
  Tabs tabs{games};
  Pages pages;
  Notices notices;
  Questions questions;
  std::optional<LongText> longText;
  Waits waits;
  ActionQueue actions{pulse, notices, waits};
  TextEntry text{traits.mobile};
  ModChanges modChanges;
  SortChoice sort;

  Picks picks{{traits, waits}};
  Roms roms{{traits, games, tabs, notices, waits, picks}, host.forceImport};
  SaveSlots slots{{notices, text, pages}};
  OnlineStart online{{traits, notices, waits, roms, [this](auto& edition) { play(edition); }, [this] { handOff(); }}};
  Settings settings{{tabs, notices, text, pages, modChanges}, toolsOf(host)};
  Carts carts{{traits, games, tabs, notices, questions, text, pages, picks, slots, modChanges}};
  BatterySaves battery{{traits, games, tabs, notices, questions, picks, roms, slots, carts, pages}};
  InstalledMods mods{{traits, tabs, notices, questions, text, picks, settings, carts, modChanges}};
  ModImports imports{{traits, notices, questions, picks, mods, modChanges}};
  Installs installs{{notices, waits, carts, mods, modChanges}};
  ModReleases releases{{notices, questions, waits, pages, mods, installs}};
  CartFill fill{{tabs, notices, questions, waits, carts, installs, [this](auto& id) { return find.listedMod(id); }}};
  Catalogue find{{tabs, notices, questions, waits, text, pages, longText, installs, fill, modChanges, sort}};
  Skins skins{{traits, tabs, notices, text, picks}};
  SyncDialog sync{{traits, notices, text, slots, modChanges, find}};
  Arrivals arrivals{{tabs, notices, waits, picks, roms, battery, carts, mods, imports, skins}};
  Controls controls{*this};

  bool gamePopup = false;
  const EditionRecord* gameManage = nullptr;
  std::unique_ptr<Check> check;  // for a newer release; only a packaged game looks
  Check::State checkState{Check::Status::idle};

 private:
  struct LaunchFade {
    std::string edition;
    double elapsed = 0;
  };
  static std::vector<Settings::Tool> toolsOf(const LauncherHost& host);
  std::string openingTab(const Options& options) const;
  void prepareShown();

  std::string preparedTab_;
  std::optional<LaunchFade> launchFade_;
  bool handedOff_ = false, parked_ = false;
  std::unique_ptr<View> view_;
  std::unique_ptr<CaptureRun> capture_;
};

}  // namespace kirvane::launcher
