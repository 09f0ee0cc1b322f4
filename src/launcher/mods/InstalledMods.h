#pragma once
#include "launcher/Questions.h"
#include "launcher/mods/Carts.h"
#include "launcher/mods/ListOrder.h"
#include "launcher/settings/Settings.h"
#include "mods/installed/LauncherMods.h"

namespace kirvane::launcher {

struct ModRow : LauncherModRow {
  bool cartPin = false;  // it stands for a pin of the active cart, which answers for one edition only
  bool cartTogglable = false, cartMissing = false;
};

// What the mods panel lists, and switches: the mods of one edition or of all, or the pins of that edition's cart.
class InstalledMods {
 public:
  struct Uses {
    const HostTraits& traits;
    Tabs& tabs;
    Notices& notices;
    Questions& questions;
    TextEntry& text;
    Picks& picks;
    Settings& settings;
    Carts& carts;
    ModChanges& changes;
  };
  explicit InstalledMods(Uses uses) : uses_(uses) {}

  // For the panel, while it shows: the figures are those of each mod's releases.
  using Figures = std::function<const ReleaseStats*(const std::string& id)>;
  void prepare(ListOrder::Inputs order, bool arriving, double now, const Figures& figures);
  const std::vector<ModRow>& ensureMods();
  const std::vector<ModRow>& rows() const { return rows_; }  // as they were last listed
  const ModRow& sortedRow(size_t index) const { return rows_[order_.indices()[index]]; }
  const ModRow* row(const std::string& id) const;
  const CartReport* modCartPlan() const;
  int captureCount() const { return captureCount_; }  // how many a new cart would pin
  bool bulkAllowed();

  void toggleMod(const std::string& id, const std::string& edition = "", bool confirmed = false);
  void setAllMods(bool want, bool confirmed = false);
  void chooseMod();
  void installMod(PickedFile& archive);
  void deleteMod(const std::string& id);
  std::string importButtonLabel() const;
  std::string defaultHint() const;
  std::string emptyHint() const;

  // The resolver shows while there is a report, which follows what is installed.
  struct Dependencies {
    ModManifest target;
    DependencyReport report;
    std::set<std::string> disabled;  // the conflicts that have been settled in it
    int asOf = 0;
  };
  std::optional<Dependencies> resolver;
  void checkDependencies(const std::string& id, bool onlyWithIssues = false);
  // One that has just been installed is checked once nothing more comes in, as that may bring what it needs.
  void checkLater(const std::string& id) { unchecked_.push_back(id); }
  void updateResolver();
  void disableConflict(const std::string& id);

  // Profiles.cpp
  const LauncherMods::Profiles& profiles() const { return profiles_; }
  void switchProfile(const std::string& name);
  void nextProfile();
  void beginSaveProfile();
  void beginRenameProfile(const std::string& name);
  void duplicateProfile(const std::string& name);
  void deleteProfile(const std::string& name);

  bool scopePopup = false, headerActionsPopup = false, profilesPopup = false;
  std::string actionsOfMod, actionsOfProfile;  // while that sheet is open

 private:
  void tell(Notice notice) { uses_.notices.tell(Notices::MODS, std::move(notice)); }
  Notice install(PickedFile& archive);
  void refreshMods();
  void adoptStrays();
  std::vector<ModRow> cartPinRows(const CartReport& plan, const std::vector<LauncherModRow>& listed) const;
  void toggleCartMod(const CartReport& plan, const std::string& id, bool confirmed);
  bool refusedBySafeMode();
  void askExperimental(const std::string& id, const std::string& edition);
  void changed(const Result<void>& written, std::string success = "");
  void rescanModsAction();

  Uses uses_;
  std::vector<ModRow> rows_;
  LauncherMods::Profiles profiles_;
  ListOrder order_;
  std::deque<std::string> unchecked_;
  int captureCount_ = 0, listings_ = 0;
  bool othersOnly_ = false;                        // there are mods, but none is for the game that is shown
  std::pair<int, std::string> listedFor_{-1, ""};  // so many changes, and this scope
  bool straysChecked_ = false;
};

}  // namespace kirvane::launcher
