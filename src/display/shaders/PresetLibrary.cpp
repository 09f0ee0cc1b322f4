/*
 * Lists the shader presets in the player's folder, and fetches and installs the public collection
 * there. downloadPresets puts the archive and its tag into the save folder; once that is done,
 * installDownloaded unpacks the archive and moves the tag on. The installed tag thus stands for a
 * folder that was filled completely, and without it the next download starts with no tag.
 */
#include "display/shaders/PresetLibrary.h"

#include <algorithm>

#include "display/shaders/PresetArchive.h"
#include "host/FileSource.h"
#include "host/Files.h"
#include "host/net/Addresses.h"
#include "save/PersistenceRoot.h"

namespace kirvane {
namespace {

constexpr std::string_view PRESET_ENDING = ".slangp";
constexpr const char *SHADERS_FOLDER = "shaders", *ARCHIVE_FILE = "shaderfx_buildbot.zip";
// A download keeps its tag in the second file. Only a whole install makes that the one that the next download names.
constexpr const char *INSTALLED_TAG = "shaderfx_buildbot.etag", *DOWNLOADED_TAG = "shaderfx_buildbot.etag.new";

std::optional<DiskFiles> libraryRoot() {
  if (!Files::game().isOpen()) return std::nullopt;
  return DiskFiles(persistenceFolder());
}

std::string withoutEnding(const std::string& path) {
  return path.ends_with(PRESET_ENDING) ? path.substr(0, path.size() - PRESET_ENDING.size()) : path;
}

void gatherPresets(DiskFiles& root, const std::string& folder, std::vector<ShaderPresetEntry>& found) {
  for (const std::string& name : root.list(folder)) {
    ShaderPresetEntry entry{name, folder + "/" + name, root.folder() + "/" + folder + "/" + name};
    const auto info = root.info(entry.relPath);
    if (info && info->type == FileInfo::Type::folder) gatherPresets(root, entry.relPath, found);
    if (!info || info->type != FileInfo::Type::file || !name.ends_with(PRESET_ENDING)) continue;
    // A preset counts as converted when the artifact beside it can be read: "lcd3x.slangp" looks
    // for "lcd3x.quenvik-shaderfx.json".
    entry.converted = static_cast<bool>(readMachineFile(entry.artifactPath(), 0));
    found.push_back(std::move(entry));
  }
}

// Without the one, the other goes too: a tag that is lost only costs another download.
void copyTag(const char* from, const char* to) {
  DiskFiles saves(Files::game().saveFolder());
  const auto tag = saves.read(from);
  if (!tag || !saves.write(to, *tag)) (void)saves.remove(to);
}

}  // namespace

std::string ShaderPresetEntry::title() const {
  return withoutEnding(name);
}

std::string ShaderPresetEntry::artifactPath() const {
  return withoutEnding(fullPath) + ".quenvik-shaderfx.json";
}

std::optional<std::string> PresetLibrary::presetDir() {
  const auto root = libraryRoot();
  return root ? std::optional(root->folder() + "/" + SHADERS_FOLDER) : std::nullopt;
}

std::vector<ShaderPresetEntry> PresetLibrary::list() {
  std::vector<ShaderPresetEntry> entries;
  auto root = libraryRoot();
  if (root && root->createFolder(SHADERS_FOLDER)) gatherPresets(*root, SHADERS_FOLDER, entries);
  // Presets of the same name in different folders keep the order in which they were found, and
  // findEntry gives the first of them.
  std::ranges::stable_sort(entries, {}, &ShaderPresetEntry::name);
  return entries;
}

std::optional<ShaderPresetEntry> PresetLibrary::findEntry(const std::string& name) {
  const auto entries = list();
  const auto found = std::ranges::find(entries, name, &ShaderPresetEntry::name);
  return found == entries.end() ? std::nullopt : std::optional(*found);
}

Fetch::Id PresetLibrary::downloadPresets() {
  if (Files::game().isOpen()) {
    // With a tag still there, an unchanged archive might not be sent again and the folder would
    // stay empty. copyTag finds nothing to copy then and removes the other tag as well.
    if (list().empty()) (void)Files::game().remove(INSTALLED_TAG);  // the player has thrown them away
    copyTag(INSTALLED_TAG, DOWNLOADED_TAG);
  }
  return Fetch::download(Addresses::current().shaderArchive, ARCHIVE_FILE, {.etagRel = DOWNLOADED_TAG});
}

Result<int> PresetLibrary::installDownloaded() {
  const auto root = libraryRoot();
  const auto archive = FileSource::open(Files::game().saveFolder() + "/" + ARCHIVE_FILE);
  if (!root || !archive) return Failure{"could not open the downloaded archive"};
  (void)Files::game().remove(INSTALLED_TAG);  // the folder is about to hold neither the old archive nor the new
  // presetDir has a value here, since it depends on the same root that was checked above.
  DiskFiles shaders(*presetDir());
  const Result<int> copied = copyKeptPresets(**archive, shaders);
  // Only after a full copy. If it fails, both tags end up gone, so the next download asks for the
  // archive anew.
  if (copied) copyTag(DOWNLOADED_TAG, INSTALLED_TAG);
  // The archive goes whether or not the copy worked; a second try needs another download.
  for (const char* used : {ARCHIVE_FILE, DOWNLOADED_TAG}) (void)Files::game().remove(used);
  return copied;
}

}  // namespace kirvane
