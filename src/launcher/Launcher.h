#pragma once
#include "host/Event.h"
#include "launcher/ActionQueue.h"
#include "launcher/BatterySaves.h"
#include "launcher/Controls.h"
#include "launcher/HostTraits.h"
#include "launcher/OnlineStart.h"
#include "launcher/Picks.h"
#include "launcher/ProductGames.h"
#include "launcher/Roms.h"
#include "launcher/SaveSlots.h"
#include "launcher/SyncDialog.h"
#include "launcher/TextEntry.h"
#include "launcher/find/Catalogue.h"
#include "launcher/mods/CartFill.h"
#include "launcher/mods/Carts.h"
#include "launcher/mods/InstalledMods.h"
#include "launcher/mods/Installs.h"
#include "launcher/mods/ModImports.h"
#include "launcher/mods/ModReleases.h"
#include "launcher/settings/Settings.h"
#include "launcher/skins/Skins.h"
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

  // An edition's id, or that of a panel.
  const std::string& tab() const { return tab_; }
  std::vector<std::string> tabs() const;
  void switchTab(std::string id);
  const EditionRecord* shownEdition() const { return GameVersion::info(tab_); }
  const EditionRecord& currentGame() const;  // on another tab, the one that was shown last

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
  ActionQueue actions{pulse};
  TextEntry text{traits.mobile};
  std::map<std::string, int> pages;  // by list, from 1
  std::optional<Busy> busy;
  std::optional<LongText> longText;

  Roms roms{*this, host.forceImport};
  Picks picks{*this};
  SaveSlots slots{*this};
  BatterySaves battery{*this};
  OnlineStart online{*this};
  Settings settings{*this};
  Carts carts{*this};
  InstalledMods mods{*this};
  ModImports imports{*this};
  SortChoice sort;
  ModReleases releases{*this};
  Installs installs{*this};
  CartFill fill{*this};
  Catalogue find{*this};
  Skins skins{*this};
  SyncDialog sync{*this};
  Controls controls{*this};

  std::optional<Confirmation> confirmation;  // it may hold a picked file, and so goes before `picks`
  bool gamePopup = false;
  const EditionRecord* gameManage = nullptr;
  Notice issueNotice;
  std::unique_ptr<Check> check;  // for a newer release; only a packaged game looks
  Check::State checkState{Check::Status::idle};

 private:
  struct LaunchFade {
    std::string edition;
    double elapsed = 0;
  };
  std::string openingTab(const Options& options) const;
  void filedropped(const std::string& path);
  void prepareShown();

  std::string tab_;
  std::optional<LaunchFade> launchFade_;
  bool handedOff_ = false, parked_ = false;
  std::unique_ptr<View> view_;
  std::unique_ptr<CaptureRun> capture_;
};

}  // namespace kirvane::launcher
