#pragma once
#include <map>

#include "input/skins/SkinArchives.h"
#include "input/skins/TouchSkin.h"

namespace kirvane::launcher {

// A skin that is being changed. Nothing of it reaches the disk before `save`, not even a picture. Places are fractions
// of the page.
class SkinDraft {
 public:
  static constexpr double SMALLEST_SIDE = 0.02;
  SkinDraft(SkinRecord skin, bool isNew);
  static std::string freeId();  // for a new one

  const SkinRecord& skin() const { return *skin_; }
  const SkinPage& page() const { return skin_->pages[shown.pageIndex() - 1]; }
  double pageAspect() const;  // of the window that suits the page
  void turnPage(int direction);
  bool unsaved() const { return unsaved_; }

  // What is selected: a control, the game's rectangle, or nothing. A pad area is selected whole.
  void select(const SkinControl* control);
  void selectGame();  // a page without one is given one
  const SkinControl* control() const { return control_ ? &page().controls[*control_] : nullptr; }
  bool gameSelected() const { return game_; }
  bool areaSelected() const { return selection().size() > 1; }
  std::optional<Rect> bounds() const;
  void setBounds(Rect bounds);
  void grow(double across, double down);  // by these factors, about its middle

  void addControl();
  void bind(const std::string& spec);
  void removeControl();
  // For the selected control, else for the page.
  Result<void> takePicture(const std::string& name, std::string bytes);
  Result<void> detectGame();
  Result<SkinArchives::Written> save();

  TouchSkin shown;

 private:
  SkinPage& changedPage();
  std::vector<size_t> selection() const;

  std::shared_ptr<SkinRecord> skin_;
  std::optional<size_t> control_;
  bool game_ = false, unsaved_, isNew_;
  std::map<std::string, std::string> dropped_;  // pictures, by the path that they will have
};

}  // namespace kirvane::launcher
