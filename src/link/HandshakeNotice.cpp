// What the player reads when two games differ.
#include <map>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/Utf8.h"
#include "link/Handshake.h"

namespace kirvane {

namespace {

constexpr size_t NOTICE_COLUMNS = 19, MODS_NAMED = 3, VERSIONS_NAMED = 2;

// Counts characters, not bytes, so a name is never cut inside a multi-byte character. The result
// is a view into the given text and lives no longer than it.
std::string_view firstCharacters(std::string_view text, size_t count) {
  size_t end = 0;
  for (; count > 0 && end < text.size(); count--) nextCharacter(text, end);
  return text.substr(0, end);
}

// A mod that both have in the same version appears in none of the lists.
struct ModDiff {
  struct Differing {
    ModEntry mine, theirs;
  };
  ModEntries onlyMine, onlyTheirs;
  std::vector<Differing> differing;
};

ModDiff modDiff(const Hello& local, const Hello& remote) {
  // Slot 0 is the local side, slot 1 the remote one. The map brings both lists into order by id,
  // and an id sent twice keeps its last entry.
  std::map<std::string, std::optional<ModEntry>[2]> byId;
  for (const ModEntry& mod : local.mods()) byId[mod.id][0] = mod;
  for (const ModEntry& mod : remote.mods()) byId[mod.id][1] = mod;
  ModDiff diff;
  for (const auto& [id, sides] : byId) {
    const auto& [mine, theirs] = sides;
    // An id is only in the map because one side named it, so when theirs is empty, mine is set.
    if (!theirs)
      diff.onlyMine.push_back(*mine);
    else if (!mine)
      diff.onlyTheirs.push_back(*theirs);
    else if (mine->version != theirs->version)
      diff.differing.push_back({*mine, *theirs});
  }
  return diff;
}

struct NoticeLines {
  std::vector<std::string> lines;

  // Breaks the text into lines of at most 19 characters. " you: v1.20.3-preview" has 21: the last
  // blank stands after the colon, so it becomes " you:" and "v1.20.3-preview". An empty text adds
  // nothing.
  void add(std::string_view text) {
    for (std::string_view line; (line = firstCharacters(text, NOTICE_COLUMNS)) != text;) {
      // Looks one character further than a line holds, so that a word ending exactly in column 19
      // stays whole. A blank at the very start is no place to break, as it would give an empty
      // line.
      const size_t blank = firstCharacters(text, NOTICE_COLUMNS + 1).rfind(' ');
      const bool atBlank = blank != text.npos && blank > 0;
      lines.emplace_back(atBlank ? text.substr(0, blank) : line);
      // The blank at the break goes too; after a hard cut there is none to drop.
      text.remove_prefix(lines.back().size() + atBlank);
    }
    if (!text.empty()) lines.emplace_back(text);
  }

  // Five mods give three names and "and 2 more.". With the id cut to 12 characters, the indent and
  // a version such as 1.2.3 fill the 19 columns exactly.
  void addMods(const std::string& heading, const ModEntries& mods) {
    if (mods.empty()) return;
    add(heading);
    for (size_t i = 0; i < std::min(mods.size(), MODS_NAMED); i++)
      add(formatText(" %s %s", upperCase(firstCharacters(mods[i].id, 12)), mods[i].version.value_or("?")));
    if (mods.size() > MODS_NAMED) add(formatText("and %d more.", mods.size() - MODS_NAMED));
  }

  void addDifferences(const ModDiff& diff, const std::string& peer) {
    add("Your games differ.");
    addMods(peer + " has:", diff.onlyTheirs);
    addMods("You have:", diff.onlyMine);
    for (size_t i = 0; i < std::min(diff.differing.size(), VERSIONS_NAMED); i++) {
      const auto& [mine, theirs] = diff.differing[i];
      add(formatText("%s %s vs %s", upperCase(firstCharacters(mine.id, 8)), mine.version.value_or("?"),
                     theirs.version.value_or("?")));
    }
    // The fingerprints can differ while the mod lists agree; the notice then still gives a cause.
    if (diff.onlyMine.empty() && diff.onlyTheirs.empty() && diff.differing.empty())
      lines.insert(lines.end(), {"The game data is", "not the same."});
  }
};

// Tests in the order of checkCompat(), so that the text fits the reason for the refusal. What is
// left at the end is a different major release.
std::vector<std::string> refusalLines(const Hello& local, const Hello& remote) {
  if (local.generation() != remote.generation())
    return {"The other game is", "from a different", "generation.", "These two games", "can't link."};
  if (!remote.hasProtocol())
    return {"The other game is", "an older version", "with no mods.", "Your mods can't", "link with it."};
  return {"The two games are", "different engine", "versions."};
}

}  // namespace

std::vector<std::string> Handshake::describe(const Hello& local, const Hello& remote, LinkVerdict verdict,
                                             std::string_view mode) {
  if (verdict == LinkVerdict::refused) return refusalLines(local, remote);
  const std::string peer = remote.name().value_or("THEY");
  NoticeLines notice;
  auto& lines = notice.lines;
  if (verdict == LinkVerdict::engineSkew) {
    lines = {"Your game versions", "differ:"};
    notice.add(formatText(" you: v%s", local.engineVersion().value_or("?")));
    notice.add(formatText(" %s: v%s", firstCharacters(peer, 8), remote.engineVersion().value_or("?")));
  } else {
    notice.addDifferences(modDiff(local, remote), peer);
  }
  // Any mode but battle gets the trade text. These closing lines go in without add(), so each must
  // fit the 19 columns as written.
  if (mode != Hello::BATTLE)
    lines.insert(lines.end(), {"Trading is limited", "to shared KIRVANE."});
  else if (verdict == LinkVerdict::engineSkew)
    lines.insert(lines.end(), {"Battle needs the", "same version on", "both games."});
  else
    lines.insert(lines.end(), {"Link battle needs", "the same mods."});
  return lines;
}

}  // namespace kirvane
