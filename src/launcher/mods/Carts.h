#pragma once
#include "carts/CartStore.h"
#include "launcher/ActionQueue.h"
#include "launcher/Picks.h"
#include "launcher/Questions.h"
#include "launcher/SaveSlots.h"
#include "launcher/mods/ModChanges.h"
#include "mods/loader/CartPlan.h"

namespace kirvane::launcher {

// Each edition may have one active cart, which brings its own mods and slots. Also the list of carts, and the form that
// makes one of the player's mods.
class Carts {
 public:
  struct Uses {
    const HostTraits& traits;
    const ProductGames& games;
    const Tabs& tabs;
    Notices& notices;
    Questions& questions;
    TextEntry& text;
    Pages& pages;
    Picks& picks;
    SaveSlots& slots;
    ModChanges& modChanges;
  };
  explicit Carts(Uses uses) : uses_(uses) {}

  const std::vector<InstalledCart>& ensureCarts(const std::string& edition);
  void refreshCarts();                        // of every edition; one that is gone is no longer the active one
  int revision() const { return revision_; }  // moves on when one may have been replaced
  std::string activeId(const std::string& edition) const;  // empty for the base game
  const CartRecord* activeCartRow(const std::string& edition) const;
  std::string slotScope(const std::string& edition) const;
  void selectCart(const std::string& edition, const std::string& id);
  void restoreActiveCarts(const Options& options);
  void storeActiveCarts(Options options) const;

  // What the active cart comes to, in the slot that would be played. None without one.
  const CartReport* ensurePlan(const std::string& edition);
  const CartReport* cartPlan(const std::string& edition) const;  // as it was last worked out
  static CartReport planFor(const std::string& id, bool broken);
  const SlotListing* sealSlot(const std::string& edition);
  ActionQueue::Target sealTarget(const std::string& edition);
  void breakCartSeal(const std::string& edition);

  void openList(const std::string& edition);
  void closeList();
  std::string listedEdition;  // while the list is open
  void chooseCart();
  void tellWhereToDrop();
  void importCart(const PickedFile::Held& file);
  // For every cart that comes in, so that none takes the place of another author's unasked. When the player wants that
  // to stay, the end isn't told.
  using InstallEnd = std::function<void(const Result<InstalledCart>&)>;
  void install(const std::string& text, InstallEnd end);
  void exportCart(const std::string& id);

  struct SaveForm {
    std::string edition;  // while it is open
    std::string text, author, error;
    std::vector<CartStore::Available> mods;
    Table modOptions;
    std::vector<CartStore::UnresolvedPin> unresolved;
    bool publishable = false;
  };
  static constexpr const char* NEW_VERSION = "1.0.0";
  static std::string idFromTitle(const std::string& title);
  const SaveForm& form() const { return form_; }
  void beginCartSave(const std::string& edition);
  void commitCartSave();
  void cancelCartSave();

 private:
  void tell(Notice notice) { uses_.notices.tell(Notices::CARTS, std::move(notice)); }
  Result<CartRecord> capture(const std::string& id, const std::string& title);
  Result<void> saveForm();

  Uses uses_;
  std::map<std::string, std::vector<InstalledCart>> carts_;
  std::map<std::string, std::string> activeCart_;
  std::optional<CartReport> plan_;
  int revision_ = 0, planAsOf_ = 0;
  SaveForm form_;
};

}  // namespace kirvane::launcher
