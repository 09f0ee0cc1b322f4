#pragma once
#include "launcher/Picks.h"
#include "launcher/mods/ListOrder.h"
#include "mods/installed/LauncherMods.h"
#include "mods/loader/CartPlan.h"

namespace kirvane::launcher {

struct ModRow : LauncherModRow {
  bool cartPin = false;  // it stands for a pin of the active cart, which answers for one edition only
  bool cartTogglable = false, cartMissing = false;
};

// What the mods panel lists, and switches: the mods of one edition or of all, or the pins of that edition's cart.
class InstalledMods {
 public:
  explicit InstalledMods(Launcher& launcher) : launcher_(launcher) {}

  const std::string& scope() const { return scope_; }  // an edition; empty for all games
  void setModScope(const std::string& edition);
  void forget() { changes_++; }  // it is listed anew before it is next used
  int changes() const { return changes_; }
  void prepare();  // for the panel, while it shows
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

  // The resolver shows while there is a report.
  struct Dependencies {
    ModManifest target;
    DependencyReport report;
    std::set<std::string> disabled;  // the conflicts that have been settled in it
  };
  std::optional<Dependencies> resolver;
  void checkDependencies(const ModManifest& manifest, bool onlyWithIssues);
  void disableConflict(const std::string& id);

  // Profiles.cpp
  const LauncherMods::Profiles& profiles() const { return profiles_; }
  void switchProfile(const std::string& name);
  void nextProfile();
  void beginSaveProfile();
  void beginRenameProfile(const std::string& name);
  void duplicateProfile(const std::string& name);
  void deleteProfile(const std::string& name);

  Notice notice;
  bool scopePopup = false, headerActionsPopup = false, profilesPopup = false;
  std::string actionsOfMod, actionsOfProfile;  // while that sheet is open

 private:
  void refreshMods();
  void adoptStrays();
  std::vector<ModRow> cartPinRows(const CartReport& plan, const std::vector<LauncherModRow>& listed) const;
  void toggleCartMod(const CartReport& plan, const std::string& id, bool confirmed);
  bool refusedBySafeMode();
  void askExperimental(const std::string& id, const std::string& edition);
  void changed(const Result<void>& written, std::string success = "");
  void rescanModsAction();

  Launcher& launcher_;
  std::string scope_;
  std::vector<ModRow> rows_;
  LauncherMods::Profiles profiles_;
  ListOrder order_;
  int captureCount_ = 0, changes_ = 0, listedAsOf_ = -1;
  bool straysChecked_ = false;
};

}  // namespace kirvane::launcher
