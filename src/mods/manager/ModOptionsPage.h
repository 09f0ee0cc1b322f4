#pragma once
#include "mods/manager/ManagedMods.h"
#include "mods/manager/ManagerPrompts.h"

namespace kirvane {

// One entry of a mod's schema of options, as the mod wrote it.
class ModOptionRow : public Record {
 public:
  using Record::Record;
  enum class Type { toggle, choice, number, text };

  std::string key() const { return get("key"_n).text(); }
  std::optional<Type> type() const;  // nothing for an entry that is malformed
  std::string label() const;
  Value standard() const { return get("default"_n); }
  Table choices() const { return table("choices"_n); }  // each a label and a value
  double step() const { return get("step"_n).finite(1); }
  double most(double otherwise) const { return get("max"_n).finite(otherwise); }
  double clamped(double value) const;
  int maxLen() const { return get("maxLen"_n).integer(7); }
  Value condition() const { return get("visible_if"_n); }
};

// The manager's editor of one mod's options, which it makes from the mod's schema. Each change is stored at once.
class ModOptionsPage {
 public:
  ModOptionsPage(ManagedMods& mods, ManagerPrompts& prompts) : mods_(mods), prompts_(prompts) {}

  void open(const std::string& mod, const Table& schema);
  void take(Button button);
  void draw(const Game& game) const;

  Table rows() const;  // as OptionRows draws them; RESET DEFAULTS is the last
  int cursor() const { return cursor_; }

 private:
  void build();
  bool visible(const ModOptionRow& row) const;
  Value current(const ModOptionRow& row) const;
  int choiceOf(const ModOptionRow& row) const;
  std::string shown(const ModOptionRow& row) const;
  void step(const ModOptionRow& row, int direction);
  bool edit(const ModOptionRow& row);  // false for a row that has no editor of its own
  void store(const ModOptionRow& row, const Value& value);
  void reset();
  void focus(int row);
  int count() const { return shown_.size() + 1; }

  ManagedMods& mods_;
  ManagerPrompts& prompts_;
  std::string mod_;
  ListOf<Value> schema_;
  std::vector<ModOptionRow> entries_, shown_;  // the well formed ones, and those of them whose condition holds
  int cursor_ = 1, scroll_ = 0;
};

}  // namespace kirvane
