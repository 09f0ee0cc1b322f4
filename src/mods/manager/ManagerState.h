#pragma once
#include "mods/manager/ModOptionsPage.h"
#include "mods/manager/ProfilesTab.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The mod manager inside the game. It loads and unloads nothing: what is switched here is stored at once, is shown as
// staged, and runs from the next boot. This class leads from page to page; ManagerPages.cpp has their rows, and
// ManagerPicture.cpp draws them. It takes no raw keys, so that the one that opens it also closes it.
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

  enum class Page { list, detail, options, permissions, errors, apply };
  enum class Tab { mods, profiles, errors };
  struct Place {
    Page page = Page::list;
    int cursor = 1, scroll = 0;  // the row from 1, and how many have gone off the top
  };
  const Place& place() const { return place_; }
  const ManagerRows& rows() const { return rows_; }
  const ManagerPrompts& prompts() const { return prompts_; }
  const ModOptionsPage& optionsPage() const { return optionsPage_; }

 private:
  static constexpr int TABS = 3, WINDOW_ROWS = 11, DETAIL_ROWS = 4, DESCRIPTION_LINES = 5, TEXT_COLUMNS = 16;
  static const ObjectClass& type();

  std::optional<Button> buttonPressed() const;
  void take(Button button);
  void sideways(int direction);
  void moveCursor(int direction);
  void goTo(Page page);
  void goBack();
  void refresh();
  int rowsInView() const { return place_.page == Page::detail ? DETAIL_ROWS : WINDOW_ROWS; }

  ManagerRows rowsForScreen();
  ManagerRows modRows();
  ManagerRows detailRows(const ListedMod& mod);
  ManagerRows errorRows(const ListedMod* mod) const;
  ManagerRows applyRows();
  void openOptions();

  void drawPage() const;
  void drawDetail(const ListedMod& mod) const;
  void drawPending() const;
  void drawWindow() const;
  void drawChoices(int firstRow) const;
  void drawFooter(std::vector<std::string> lines) const;

  ManagedMods mods_;
  ManagerPrompts prompts_;
  ModSwitching switching_{mods_, prompts_};
  ProfilesTab profiles_{mods_, prompts_, switching_};
  ModOptionsPage optionsPage_{mods_, prompts_};

  Place place_;
  std::vector<Place> backStack_;
  Tab tab_ = Tab::mods;
  std::string currentMod_;
  ManagerRows rows_;
  std::vector<std::string> description_;  // of the current mod, wrapped
  int descriptionScroll_ = 0;
};

}  // namespace kirvane
