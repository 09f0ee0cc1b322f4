#pragma once
#include "mods/manager/ModOptionsPage.h"
#include "mods/manager/ProfilesTab.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The mod manager inside the game. It loads and unloads nothing: what is switched here is stored at once, is shown as
// staged, and runs from the next boot. This class leads from page to page; ManagerPages.cpp tells what is on them, and
// ManagerPicture.cpp draws them. It takes no raw keys, so that the one that opens it also closes it. And it takes no
// press that a mod makes: which mods run, and with what options, is the player's alone to say.
class ManagerState : public Widget {
 public:
  static constexpr const char* ID = "ManagerState";
  static void provide();  // as the built-in screen of that id

  explicit ManagerState(Game& game);
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override { return pageColors(game); }

  enum class Page { list, detail, about, options, permissions, errors, apply };
  enum class Tab { mods, profiles, errors };
  struct Place {
    Page page = Page::list;
    int cursor = 1, scroll = 0;  // the row from 1, and how many have gone off the top
  };
  const Place& place() const { return place_; }
  const ManagerRows& rows() const { return shown_.rows; }
  const ManagerPrompts& prompts() const { return prompts_; }
  const ModOptionsPage& optionsPage() const { return optionsPage_; }

 private:
  static constexpr int TABS = 3, ROWS = 5, HINTS = 2;
  struct Content {
    std::string title;
    std::vector<std::string> hints;
    ManagerRows rows;
  };
  static const ObjectClass& type();

  void take(Button button);
  void sideways(int direction);
  void moveCursor(int direction);
  void goTo(Page page);
  void goBack();
  void refresh();
  bool isText() const;  // which scrolls without a cursor

  Content content();
  Content tabContent();
  ManagerRows modRows();
  ManagerRows detailRows(const ListedMod& mod);
  ManagerRows errorRows(const ListedMod* mod) const;
  ManagerRows applyRows();
  void openOptions();

  void drawPage() const;

  ManagedMods mods_;
  ManagerPrompts prompts_;
  ModSwitching switching_{mods_, prompts_};
  ProfilesTab profiles_{mods_, prompts_, switching_};
  ModOptionsPage optionsPage_{mods_, prompts_};

  Place place_;
  std::vector<Place> backStack_;
  Tab tab_ = Tab::mods;
  std::string currentMod_;
  Content shown_;
};

}  // namespace kirvane
