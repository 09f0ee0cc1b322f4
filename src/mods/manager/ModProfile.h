#pragma once
#include <map>
#include <set>

#include "base/Record.h"
#include "host/Files.h"
#include "mods/manifest/ModManifest.h"

namespace kirvane {

// A whole setup of mods under a name: which are on, their option values, and each edition's slot. The options keep a
// list of them, and players pass them on as files.
class ModProfile : public Record {
 public:
  using Record::Record;
  static constexpr const char *FIRST_NAME = "PROFILE 1", *FOLDER = "profiles", *EXTENSION = ".dvlmodlist";
  static constexpr size_t LONGEST_NAME = 10;  // of those that are typed in the game, or imported

  using Answers = std::map<std::string, bool>;                                            // by mod id
  static ModProfile capture(const std::vector<ModManifest>& mods, const Table& options);  // unnamed

  std::string name() const { return get("name"_n).text(); }
  void name(const std::string& name) { set("name"_n, name); }
  Table enabled() const { return table("enabled"_n); }  // what editions without an answer of their own share
  // A mod that it leaves out counts as on.
  bool wants(const std::string& mod, const std::string& edition) const { return !answerFor(mod, edition).isFalse(); }
  Table options() const { return table("options"_n); }

  // The editions that it has no answers for keep theirs, and aren't compared but for the given one.
  void restoreVersions(Table options) const;
  bool matches(const ModManifest& mod, const Table& options, const std::string& edition) const;
  struct SlotMove {
    std::string edition, slot;
  };
  std::vector<SlotMove> slotMoves() const;  // only to slots that are there
  std::vector<std::string> missingIds(const std::set<std::string>& installed, const std::string& edition) const;

  std::string encode() const;
  static Result<ModProfile> decode(std::string_view text);  // keeps only what is well formed
  static std::string fileFor(const std::string& name);
  Result<std::string> export_(Files& files = Files::game()) const;  // gives the path on the machine
  static std::vector<std::string> files(FileStore& store = Files::game());
  // Appends it to the list, under a numbered name when its own is taken.
  static Result<ModProfile> import(const std::string& path, Table profiles, FileStore& files = Files::game());

 private:
  Value answerFor(const std::string& mod, const std::string& edition) const;
};

// The profiles of an options table. Whoever changes them writes the options.
class ModProfiles {
 public:
  explicit ModProfiles(Table options) : options_(std::move(options)) {}

  ListOf<ModProfile> list() const { return ListOf<ModProfile>(Table(options_).ensure("modProfiles"_n)); }
  ModProfile find(const std::string& name) const;  // the first of that name, or absent
  std::optional<std::string> active() const;       // nothing for a setup that follows none
  void activate(const std::optional<std::string>& name);
  void store(const ModProfile& profile);  // in the place of the one of its name, or else last
  void remove(const std::string& name);
  // Once for each installation, keeps the present setup as the first profile. Absent when it hasn't done so now.
  ModProfile ensureFirst(const std::vector<ModManifest>& mods);

 private:
  Table options_;
};

// Of a mod's option values, those that can be stored: texts, numbers and booleans, under keys that are texts.
Table plainOptionValues(const Table& values);

}  // namespace kirvane
