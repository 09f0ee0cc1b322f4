#pragma once
#include "core/GameVersion.h"
#include "launcher/tools/OverlayTool.h"
#include "save/GuardedFile.h"

namespace kirvane::launcher {

// One page for a save's player name, badges and caught marks. All else in the file stays as it is.
class SaveEditor : public OverlayTool {
 public:
  // Takes what it needs of the edition's dataset and lets go of it. Raises Error when the file holds no save.
  SaveEditor(GuardedFile file, const EditionRecord& edition, const Table& data, Action onClose);
  bool holdsQuitBack() override;

 private:
  // A `true` under a key of one of the save's tables.
  struct Mark {
    std::string key, label;
    Name block;
    std::optional<Name> inner;
    bool on = false, stored = false;
    int number = 0;  // under which a save may hold it instead
  };
  void paint() override;
  void back() override { leave(onClose_); }
  void stepSection(int direction) override { scroll_.take(direction * kit.m.h / 2); }
  bool grab(Point) override { return false; }
  bool asks() const override { return leaving_ != nullptr; }
  void drag(Point) override {}

  void listBadges(const Table& data);
  void listSpecies(const Table& data);
  Mark markOf(std::string key, std::string label, Name block, std::optional<Name> inner = {}) const;
  void paintName(kit::Column& column);
  void paintMarks(kit::Column& column, const char* caption, const char* stem, std::vector<Mark>& marks);
  void paintQuestion();
  void rename(std::string name);
  bool changed() const;
  Result<Table> edited() const;
  bool save();
  void leave(Action how);  // asks first when there is something to lose

  GuardedFile file_;
  const EditionRecord& edition_;
  Table save_;
  Action onClose_, leaving_;  // the second while the question is open
  std::string name_;
  std::vector<Mark> badges_, caught_;
  bool discarded_ = false;
  kit::Kit::Scroll scroll_;
};

}  // namespace kirvane::launcher
