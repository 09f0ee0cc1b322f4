#pragma once
#include "base/Record.h"

namespace kirvane {

// A mod as a manifest or a save's meta names it.
class ModStamp : public Record {
 public:
  using Record::Record;
  std::string id() const { return get("id"_n).text(); }
  std::string version() const { return get("version"_n).text(); }
};

// The stamp of a save, its `meta`: which build wrote it, when, and with which mods and cart.
class SaveMeta : public Record {
 public:
  using Record::Record;
  static constexpr Name UNFINISHED_MIGRATIONS{"unfinishedMigrations"};
  // The SHA-1 of the backup from which this game went on when its file was damaged. What the file held may still be on
  // another device.
  static constexpr Name RESUMED_FROM{"resumedFrom"};

  // Stamped now. `mods` are the loaded mods' manifests; without them, and without the moment at which this session of
  // play began, those of the previous stamp stay.
  static SaveMeta build(const Table& mods, const Table& previous, const Value& sessionStart = {});

  double format() const { return get("format"_n).numeric().value_or(1); }
  ListOf<ModStamp> mods() const { return ListOf<ModStamp>(get("mods"_n)); }
  std::optional<std::string> versionOf(const std::string& mod) const;
};

// How the mods that run differ from those that a save was written with. Each list is sorted by id.
class ModsDiff : public Record {
 public:
  using Record::Record;
  static ModsDiff of(const Table& save, const Table& activeMods);

  ListOf<Value> added() const { return ListOf<Value>(get("added"_n)); }
  ListOf<Value> removed() const { return ListOf<Value>(get("removed"_n)); }
  ListOf<Table> changed() const { return ListOf<Table>(get("changed"_n)); }  // id, from, to
  bool nothingDiffers() const { return added().length() + removed().length() + changed().length() == 0; }
  std::optional<std::string> notice(const Table& meta) const;  // one line for the player
};

}  // namespace kirvane
