/*
 * Keeps one table of editions for the whole process and a pointer to the active one. Lookups walk
 * the table in order and hand out pointers into it, which stay valid because nothing adds or
 * removes a record. The table starts without any dumps, so no hash matches until readRevisions has
 * succeeded.
 */
#include "core/GameVersion.h"

#include <atomic>
#include <sstream>

namespace kirvane {

namespace {

// The first record is the active one at start and the one that set falls back to, so its place
// matters. Records that stop after the save suffix are of generation 1 with engine "gen1".
std::vector<EditionRecord>& records() {
  static std::vector<EditionRecord> editions{
      {"oxa", "Oxa", "Kirvane Oxa", "Oxa", "tools/rom_manifest.json", "oxa/", ""},
      {"tulm", "Tulm", "Kirvane Tulm", "Tulm", "tools/rom_manifest_tulm.json", "tulm/", "_tulm"},
      {"corsel", "Corsel", "Kirvane Corsel", "Corsel", "tools/rom_manifest_corsel.json", "corsel/", "_corsel"},
      {"orvo", "Orvo", "Kirvane Orvo", "Orvo", "tools/rom_manifest_orvo.json", "orvo/", "_orvo", 2, "ozn"},
      {"nuvrin", "Nuvrin", "Kirvane Nuvrin", "Nuvrin", "tools/rom_manifest_nuvrin.json", "nuvrin/", "_nuvrin", 2,
       "ozn"},
      {"belmire",
       "Belmire",
       "Kirvane Belmire",
       "Belmire (Beta)",
       "tools/rom_manifest_belmire.json",
       "belmire/",
       "_belmire",
       2,
       "belmire",
       {
           "luckyNumberBoxes",  // the lucky-number draw searches every storage box, not only the first nine
           "surfOntoNpc",       // nobody surfs onto a character
           "reflectOverflow",   // attack and defence above 255 are quartered until both fit a byte, not just once
       }}};
  return editions;
}

// On the console, workers ask for it with every generated file that they read.
std::atomic<const EditionRecord*>& current() {
  static std::atomic<const EditionRecord*> edition = &records()[0];
  return edition;
}

// Capital digits are refused, because accepts compares hashes as plain text.
bool isSha1(std::string_view text) {
  return text.size() == 40 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

}  // namespace

bool EditionRecord::accepts(std::string_view sha1) const {
  return std::any_of(revisions.begin(), revisions.end(), [&](const Revision& one) { return one.sha1 == sha1; });
}

std::string EditionRecord::revisionLabel(std::string_view sha1) const {
  for (const Revision& revision : revisions)
    if (revision.sha1 == sha1) return revision.label;
  return "";
}

const std::vector<EditionRecord>& GameVersion::all() {
  return records();
}

const EditionRecord* GameVersion::info(std::string_view id) {
  for (const EditionRecord& edition : records())
    if (edition.id == id) return &edition;
  return nullptr;
}

const EditionRecord* GameVersion::forSha1(std::string_view sha1) {
  // At most one edition can match, since readRevisions refuses a hash that is listed twice, even
  // under two editions.
  for (const EditionRecord& edition : records())
    if (edition.accepts(sha1)) return &edition;
  return nullptr;
}

const EditionRecord& GameVersion::active() {
  return *current();
}

const EditionRecord& GameVersion::set(std::string_view id) {
  const EditionRecord* edition = info(id);
  current() = edition ? edition : &records()[0];
  return *current();
}

Result<void> GameVersion::readRevisions(FileStore& package) {
  auto text = package.read(REVISIONS_FILE);
  if (!text) return text.failure();
  // Everything is gathered here first, so a bad line leaves the records as they were.
  std::map<std::string, std::vector<Revision>> found;
  std::set<std::string> seen;
  std::istringstream lines(*text);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    Revision revision;
    std::string id;
    // Skips blank lines and those that begin with #.
    if (!(words >> revision.sha1) || revision.sha1[0] == '#') continue;
    words >> id >> std::ws;
    // The label is the rest of the line and may hold spaces. Stopping at '\r' drops what a Windows
    // line ending leaves behind.
    std::getline(words, revision.label, '\r');
    const bool isRight = isSha1(revision.sha1) && info(id);
    // A hash is entered in `seen` only when its line is right, so `isRight` also tells which of
    // the two messages fits.
    if (!isRight || !seen.insert(revision.sha1).second)
      return Failure{REVISIONS_FILE + std::string(isRight ? " has a dump twice: " : " has a wrong line: ") + line};
    found[id].push_back(revision);
  }
  // This replaces the old lists. An edition without a line gets an empty one and accepts nothing,
  // which is no failure.
  for (EditionRecord& edition : records()) edition.revisions = found[edition.id];
  return {};
}

}  // namespace kirvane
