/*
 * Captures the present setup of mods as a record, compares and restores it, and carries it to and
 * from files. capture() and decode() both start from blankProfile() and fill its tables, while
 * export_() and import() wrap encode() and decode() with the file work. Whether a mod is on is
 * read through answerFor(), which puts an edition's own answer before the shared one. ModProfiles
 * works directly on the options table it is given, where the list, the active name and the seeded
 * flag live, and leaves saving to its caller.
 */
#include "mods/manager/ModProfile.h"

#include <algorithm>

#include "base/FreeName.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "mods/manifest/Switches.h"
#include "save/ModSwitches.h"
#include "save/Slots.h"

namespace kirvane {

namespace {

constexpr const char* PROFILE_FORMAT = "dvlmodlist";
constexpr Name PROFILE_SLOTS{"slots"}, PROFILE_BY_VERSION{"enabledByVersion"}, LIVE_BY_VERSION{"modsByVersion"};

// Builds a fresh table, so later changes to the source don't reach the profile. Keys that aren't
// texts are dropped, and each answer becomes a plain boolean.
Table flagCopy(const Table& answers) {
  Table copy = Table::make();
  for (const auto& [id, answer] : answers.entries())
    if (id.kind() == Kind::text) copy.set(id, answer.truthy());
  return copy;
}

// Only of the editions that there are, and that have an answer.
Table editionAnswers(const Table& byVersion) {
  Table copy = Table::make();
  for (const EditionRecord& edition : GameVersion::all())
    if (const Table answers = flagCopy(byVersion.table(edition.id)); !answers.empty()) copy.set(edition.id, answers);
  return copy;
}

// Puts all four tables in place, so that callers can fill them through the accessors. enabled is
// taken as it is and not copied, so both callers pass a new one.
ModProfile blankProfile(const Table& enabled, const Table& byVersion) {
  return ModProfile(Table::make({{"enabled"_n, enabled},
                                 {"options"_n, Table::make()},
                                 {PROFILE_SLOTS, Table::make()},
                                 {PROFILE_BY_VERSION, editionAnswers(byVersion)}}));
}

ModProfile profileNamed(const Table& profiles, const std::string& name) {
  for (const ModProfile& profile : recordsOf<ModProfile>(profiles))
    if (profile.name() == name) return profile;
  return {};
}

}  // namespace

Table plainOptionValues(const Table& values) {
  Table plain = Table::make();
  for (const auto& [key, value] : values.entries())
    if (!key.text().empty() &&
        (value.kind() == Kind::text || value.kind() == Kind::number || value.kind() == Kind::boolean))
      plain.set(key, value);
  return plain;
}

ModProfile ModProfile::capture(const std::vector<ModManifest>& mods, const Table& options) {
  const ModProfile profile = blankProfile(Table::make(), options.table(LIVE_BY_VERSION));
  for (const ModManifest& mod : mods) {
    // No edition is named here, because enabled holds the shared answers. Those of single editions
    // came in through blankProfile().
    profile.enabled().set(mod.id, isSwitchedOn(mod, options, ""));
    if (const Table values = options.table("modOptions"_n).table(mod.id); !values.absent())
      profile.options().set(mod.id, plainOptionValues(values));
  }
  for (const EditionRecord& edition : GameVersion::all())
    profile.table(PROFILE_SLOTS).set(edition.id, orAbsent(Slots(SaveScope::edition(edition.id)).active()));
  return profile;
}

Value ModProfile::answerFor(const std::string& mod, const std::string& edition) const {
  // An edition's own answer wins even when it is off: with own false and shared true, the mod is
  // off there. If both are absent the result is too, and wants() takes that for on.
  const Value own = table(PROFILE_BY_VERSION).table(edition).get(mod);
  return own.absent() ? enabled().get(mod) : own;
}

// Each edition's table is replaced whole, so a mod that the profile has no answer for loses the
// one it had in that edition.
void ModProfile::restoreVersions(Table options) const {
  if (options.absent()) return;
  for (const auto& [edition, answers] : editionAnswers(table(PROFILE_BY_VERSION)).entries())
    options.ensure(LIVE_BY_VERSION).set(edition, answers);
}

bool ModProfile::matches(const ModManifest& mod, const Table& options, const std::string& edition) const {
  // Compares outcomes and not stored answers, so an absent answer in the profile agrees with a mod
  // that is on.
  const auto agrees = [&](const std::string& id) { return isSwitchedOn(mod, options, id) == wants(mod.id, id); };
  // Neither has heard of one that was installed since.
  const bool isNew = answerFor(mod.id, edition).absent() && !ModSwitches(options).enabled(mod.id, edition);
  return (isNew || agrees(edition)) && std::ranges::all_of(GameVersion::all(), [&](const EditionRecord& other) {
           return table(PROFILE_BY_VERSION).table(other.id).get(mod.id).absent() || agrees(other.id);
         });
}

std::vector<ModProfile::SlotMove> ModProfile::slotMoves() const {
  std::vector<SlotMove> moves;
  for (const EditionRecord& edition : GameVersion::all()) {
    const std::string slot = table(PROFILE_SLOTS).get(edition.id).text();
    if (!slot.empty() && std::ranges::count(Slots(SaveScope::edition(edition.id)).list(), slot, &SlotListing::id))
      moves.push_back({edition.id, slot});
  }
  return moves;
}

std::vector<std::string> ModProfile::missingIds(const std::set<std::string>& installed,
                                                const std::string& edition) const {
  std::vector<std::string> ids;
  // wants() decides and not the shared flag, so a mod that this edition has off isn't reported as
  // missing.
  for (const auto& [id, on] : enabled().entries())
    if (wants(id.shown(), edition) && !installed.contains(id.shown())) ids.push_back(id.shown());
  std::ranges::sort(ids);
  return ids;
}

std::string ModProfile::encode() const {
  // Only these five fields go into the file. Whatever else the record holds stays behind.
  Table profile = make();
  for (const Name& key : {"name"_n, "enabled"_n, "options"_n, PROFILE_SLOTS, PROFILE_BY_VERSION})
    profile.set(key, get(key));
  return SaveSerializer::encode(make({{"format"_n, PROFILE_FORMAT}, {"formatVersion"_n, 1}, {"profile"_n, profile}}));
}

Result<ModProfile> ModProfile::decode(std::string_view text) {
  const Result<Table> file = SaveSerializer::decode(text);
  if (!file) return Failure{"BAD FILE"};
  if (!file->get("format"_n).is(PROFILE_FORMAT)) return Failure{"NOT A MODLIST"};
  const ModProfile given(file->get("profile"_n));
  if (given.name().empty()) return Failure{"BAD FILE"};
  // The profile is rebuilt from filtered copies and the parsed table isn't kept, so unknown
  // fields, nested option values and editions that don't exist fall away.
  ModProfile profile = blankProfile(flagCopy(given.enabled()), given.table(PROFILE_BY_VERSION));
  profile.name(given.name().substr(0, LONGEST_NAME));
  for (const auto& [id, values] : given.options().entries())
    if (id.kind() == Kind::text && values.kind() == Kind::table)
      profile.options().set(id, plainOptionValues(Table(values)));
  for (const EditionRecord& edition : GameVersion::all())
    profile.table(PROFILE_SLOTS).set(edition.id, orAbsent(given.table(PROFILE_SLOTS).get(edition.id).text()));
  return profile;
}

std::string ModProfile::fileFor(const std::string& name) {
  std::string file = upperCase(name);
  std::ranges::replace_if(
      file, [](char c) { return !isNamePart(c) && c != '-'; }, '_');
  // The brackets make a string of the slash and the file name first, as FOLDER and "/" are both
  // plain character pointers and can't be added.
  return FOLDER + ("/" + file) + EXTENSION;
}

Result<std::string> ModProfile::export_(Files& files) const {
  const std::string path = fileFor(name());
  Result<void> written = files.createFolder(FOLDER);
  // Runs only when the folder step succeeded. The first of the two to fail gives the failure that
  // is returned.
  if (written) written = files.write(path, encode());
  if (!written) return written.failure();
  return files.saveFolder() + "/" + path;
}

std::vector<std::string> ModProfile::files(FileStore& store) {
  std::vector<std::string> paths;
  for (const std::string& name : store.list(FOLDER))
    if (name.ends_with(EXTENSION)) paths.push_back(FOLDER + ("/" + name));
  return paths;
}

Result<ModProfile> ModProfile::import(const std::string& path, Table profiles, FileStore& files) {
  const Result<std::string> text = files.read(path);
  Result<ModProfile> profile = text ? decode(*text) : Failure{"EMPTY FILE"};
  if (!profile) return profile;
  // The stem has at most 8 characters, which leaves two for the number within LONGEST_NAME. If
  // "PROFILE 1" is taken, the stem "PROFILE " and 2 give "PROFILE 2". Number 1 stands for the
  // unchanged name.
  const std::string name = profile->name(), stem = name.substr(0, LONGEST_NAME - 2);
  profile->name(freeName([&](int number) { return number == 1 ? name : stem + std::to_string(number); },
                         [&](const std::string& one) { return !profileNamed(profiles, one).absent(); }));
  profiles.append(*profile);
  return profile;
}

ModProfile ModProfiles::find(const std::string& name) const {
  return profileNamed(list(), name);
}

std::optional<std::string> ModProfiles::active() const {
  const Value name = options_.get("activeProfile"_n);
  return name.kind() == Kind::text ? std::optional(name.text()) : std::nullopt;
}

void ModProfiles::activate(const std::optional<std::string>& name) {
  options_.set("activeProfile"_n, orAbsent(name));
}

void ModProfiles::store(const ModProfile& profile) {
  const ModProfile old = find(profile.name());
  old.absent() ? list().append(profile) : list().set(positionIn(list(), old), profile);
}

void ModProfiles::remove(const std::string& name) {
  // Searches again after each removal, so several profiles of one name all go.
  for (ModProfile profile; !(profile = find(name)).absent();) removeFrom(list(), profile);
}

ModProfile ModProfiles::ensureFirst(const std::vector<ModManifest>& mods) {
  if (options_.get("modProfilesSeeded"_n).truthy()) return {};
  // Set even when the list already has profiles, so a player who later deletes them all isn't
  // given a first one again.
  options_.set("modProfilesSeeded"_n, true);
  if (list().length() > 0) return {};
  ModProfile first = ModProfile::capture(mods, options_);
  first.name(ModProfile::FIRST_NAME);
  store(first);
  activate(first.name());
  return first;
}

}  // namespace kirvane
