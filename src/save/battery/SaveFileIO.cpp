/*
 * Carries battery files between the outside and the save slots. An import reads at most one
 * image's worth from its source, settles the question of length, converts, and only then makes,
 * fills and selects a slot, so a refused file leaves the slots as they were. An export checks the
 * edition and the slot's file, loads the progress, encodes it and writes it under a free name.
 * SaveConvert does the conversion both ways, and SaveState gives access to the slots and files.
 */
#include "save/battery/SaveFileIO.h"

#include <filesystem>

#include "base/FreeName.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "core/GameVersion.h"
#include "host/Files.h"
#include "save/PersistenceRoot.h"
#include "save/Playthrough.h"
#include "save/ProgressFile.h"
#include "save/SaveMeta.h"
#include "save/Slots.h"
#include "save/battery/Layout.h"
#include "save/battery/SaveConvert.h"

namespace kirvane {

namespace {

using battery::SAVE_SIZE;
using battery::SaveConvert;

// No more of a file is read than an image holds: it may be a film.
struct BatteryFile {
  // At most SAVE_SIZE bytes, while size tells the length of the whole file; importToSlot compares
  // the two worlds by size alone.
  std::string head;
  int64_t size;
};

struct ReadWording {
  const char *notOpened, *notRead;
};
constexpr ReadWording PICKED_WORDING{"could not read the save file: ", "could not read the save file: "},
    DROPPED_WORDING{"could not open the dropped file: ", "could not read the dropped file: "};

Result<BatteryFile> readHead(FileStore& files, const std::string& name, const ReadWording& wording) {
  const auto there = files.info(name);
  // A pipe or a device might never answer.
  if (!there || there->type != FileInfo::Type::file)
    return Failure{wording.notOpened + name + (there ? " is not a file" : " was not found")};
  const auto head = files.read(name, SAVE_SIZE);
  if (!head) return Failure{wording.notRead + head.message()};
  // The file claims to have content but gave none. A file of size 0 passes and is judged by its
  // length later.
  if (head->empty() && there->size > 0) return Failure{"the save file was empty"};
  // A head that came out short is the whole file, so its own length counts, even if the file's
  // info says otherwise. Only a full head needs the info to tell whether more follows.
  return BatteryFile{*head, head->size() < SAVE_SIZE ? std::ssize(*head) : there->size};
}

Result<BatteryFile> readHeadOnMachine(const std::filesystem::path& path, const ReadWording& wording) {
  if (path.empty()) return Failure{"no save file was provided"};
  // A bare file name has no parent, so it is looked up in the current folder.
  DiskFiles folder(path.has_parent_path() ? path.parent_path() : ".");
  return readHead(folder, path.filename(), wording);
}

struct SourceReader {
  Result<BatteryFile> operator()(const SaveFileIO::Picked& picked) const {
    const auto onMachine = readHeadOnMachine(picked.path, PICKED_WORDING);
    // The machine goes first. Its failure is kept when the path is empty or the game's files do
    // not know it either, so the message is about the path that was picked.
    if (onMachine || picked.path.empty() || !Files::game().info(picked.path)) return onMachine;
    return readHead(Files::game(), picked.path, PICKED_WORDING);
  }
  Result<BatteryFile> operator()(const SaveFileIO::Dropped& dropped) const {
    return readHeadOnMachine(dropped.path, DROPPED_WORDING);
  }
  Result<BatteryFile> operator()(const SaveFileIO::Bytes& bytes) const {
    return BatteryFile{bytes.content.substr(0, SAVE_SIZE), std::ssize(bytes.content)};
  }
};

// Gives a reference to the argument or to the active version's id, not a copy, so the caller's
// string must last as long as the result is used.
const std::string& orActive(const std::string& edition) {
  return edition.empty() ? GameVersion::active().id : edition;
}

}  // namespace

Result<SaveFileIO::Imported> SaveFileIO::importToSlot(const Source& source, const std::string& edition, bool force) {
  auto file = std::visit(SourceReader(), source);
  if (!file) return file.failure();
  // A file of another length may still hold good main data. If the checksum cannot be told, the
  // length is the complaint; if it is wrong, that is. If it is right, the player is asked first,
  // and a second call with force goes on.
  if (file->size != SAVE_SIZE) {
    const auto valid = battery::GenSave::mainChecksumValid(file->head);
    if (!valid)
      return Failure{formatText("A save file must be %d bytes (32 KB); this one is %d.", SAVE_SIZE, file->size)};
    if (!*valid) return Failure{SaveConvert::BAD_CHECKSUM};
    if (!force) return Imported{.needsConfirm = true, .size = file->size};
    // A longer file was already cut by the reader, so this only fills up a shorter one with zero
    // bytes.
    file->head.resize(SAVE_SIZE);
  }
  const std::string& id = orActive(edition);
  auto save = SaveConvert::importSav(file->head, id);
  if (!save) return save.failure();
  save->set("version"_n, id);
  save->set("meta"_n, SaveMeta::build(Table::make(), save->stamp()));
  Playthrough(*save, state_).begin();

  Slots slots(SaveScope::edition(id), state_);
  const auto slot = slots.create();
  if (!slot) return Failure{"this game has no save slots to import into"};
  if (const auto written = slots.fill(*slot, *save); !written)
    return Failure{"could not write the imported save: " + written.message()};
  // Comes after the write, so that a save that could not be written is never selected here.
  if (const auto selected = slots.select(*slot); !selected) return selected.failure();
  return Imported{.slot = *slot, .size = file->size};
}

Result<SaveFileIO::Exported> SaveFileIO::exportActiveSlot(const std::string& edition) {
  const std::string& id = orActive(edition);
  if (const auto supported = SaveConvert::canExport(id); !supported) return supported.failure();
  const Slots slots(SaveScope::edition(id), state_);
  // Asked before the load: if the slot's file reports something unread, its message becomes the
  // failure and nothing is exported.
  if (const auto file = slots.fileInUse())
    if (const auto newest = file->read().unread) return Failure{"could not write the export: " + *newest};
  const auto loaded = ProgressFile(state_).load(id);
  if (!loaded) return Failure{"this game has no save to export yet"};
  const auto encoded = SaveConvert::exportSav(loaded->save, id);
  if (!encoded) return encoded.failure();

  const std::string slot = slots.active().value_or("save");
  // With the edition "abc" and the slot "s1" this asks for exports/abc/dravelin-abc-s1.sav. The
  // name may be taken, so from here on only the path that comes back counts.
  const auto written =
      writeBeside(state_.files(), formatText("exports/%s/dravelin-%s-%s.sav", id, id, slot), encoded->image);
  if (!written) return Failure{"could not write the export: " + written.message()};

  const std::string root = persistenceFolder();
  const std::string behind = joinedBy(", ", encoded->stayedBehind);
  return Exported{root.empty() ? *written : root + "/" + *written, *written,
                  behind.empty() ? "" : "Not in the exported save: " + behind + "."};
}

}  // namespace kirvane
