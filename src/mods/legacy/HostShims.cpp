/*
 * Answers an older mod's calls to the filesystem, system and event services without handing it the
 * real ones. File calls go to the mod's own `files`; some system calls ask or use the real
 * machine, and calls that would reach too far, such as mounting or quitting, are answered with
 * false. Each service is a list of rows with a name, a function and often some advice, from which
 * `hostShims` builds the tables that `LegacyCompat` puts into the sandbox.
 */
#include "mods/legacy/HostShims.h"

#include "base/Tables.h"
#include "host/Environment.h"
#include "host/net/Addresses.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"
#include "host/system/Power.h"
#include "input/EventCalls.h"
#include "mods/imports/ModCache.h"
#include "mods/legacy/FileBuffer.h"
#include "mods/legacy/HostFile.h"
#include "mods/services/Lend.h"
#include "mods/vannor/FileData.h"

namespace kirvane {

namespace {

constexpr const char
    *READ_ADVICE = "reads now come from mod:read and mod.storage",
    *WRITE_ADVICE = "writes are rerouted to this mod's private compat storage; migrate to mod.storage",
    *ROOT_ADVICE =
        "paths are virtual now; everything under the returned root lands in this mod's private compat storage",
    *MOUNT_ADVICE = "mounting is refused; ship the files inside your mod and use mod:read",
    *QUIT_ADVICE = "a mod cannot close the game out from under the player; the call does nothing";

std::string couldNotOpen(const Value& path) {
  return "could not open " + path.shown();
}

// (path, size) or (kind, path, size)
Values readWhole(const LegacyMod& mod, const Values& given) {
  // Used as an index: ("a.txt", 10) has its path at 0 and its size at 1, ("string", "a.txt", 10)
  // at 1 and 2. A text in second place tells the forms apart.
  const size_t path = given[1].kind() == Kind::text;
  const auto bytes = mod->files.read(given[path]);
  if (!bytes) return nothingBecause(bytes.message());
  const std::string text = cutTo(*bytes, given[path + 1]);
  return {text, text.size()};
}

Values writeWhole(const LegacyMod& mod, const Values& given) {
  return trueOrFalse(mod->files.write(given[0], cutTo(given[1], given[2])));
}

Values appendTo(const LegacyMod& mod, const Values& given) {
  // Reads everything and writes it back longer. A file that can't be read counts as empty, so a
  // first append creates it.
  return trueOrFalse(mod->files.write(given[0], mod->files.read(given[0]).valueOr("") + cutTo(given[1], given[2])));
}

Values linesOfFile(const LegacyMod& mod, const Values& given) {
  // A loop calls what this returns, so a failed open is handed to `orRefuse` and doesn't come back
  // as values, as it does in `readWhole`.
  auto buffer = orRefuse(FileBuffer::open(mod, given[0], "r"));
  return {piecesOf(std::make_shared<FileBuffer>(std::move(buffer)))};
}

// (path, type, record to fill), the last two in any order
Values infoOfPath(const LegacyMod& mod, const Values& given) {
  const Table found = fileRecord(mod->files.info(given[0]));
  // A text in second place is a filter: asking for "directory" at the path of a file gives nil,
  // just as a path with nothing there does.
  if (found.absent() || (given[1].kind() == Kind::text && !given[1].is(found.get("type"_n)))) return {Value()};
  Table filled(given[given[1].kind() == Kind::table ? 1 : 2]);
  if (filled.absent()) return {found};
  // The caller's own table is filled and returned, so one record can serve for many paths. All
  // three fields are set each time, so that none is left over from the path before.
  for (const Name& field : {"type"_n, "size"_n, "modtime"_n}) filled.set(field, found.get(field));
  return {filled};
}

Values namesInFolder(const LegacyMod& mod, const Values& given) {
  return {listFrom(mod->files.list(given[0]))};
}

// Gives a plain function for each type, to fit a row of the list. A path with nothing there is
// false for either type.
template <FileInfo::Type TYPE>
Values isOfType(const LegacyMod& mod, const Values& given) {
  const auto found = mod->files.info(given[0]);
  return {found && found->type == TYPE};
}

template <int64_t FileInfo::*FIELD>
Values infoField(const LegacyMod& mod, const Values& given) {
  const auto found = mod->files.info(given[0]);
  // The unary star binds first, so this is the field of the info that `found` holds. A path with
  // nothing there gives a reason instead of a 0.
  return found ? Values{*found.*FIELD} : nothingBecause(couldNotOpen(given[0]));
}

// Several calls for different directories share this one answer, so that a path built on any of
// them stays within the mod's files.
Values theVirtualRoot(const LegacyMod& mod, const Values&) {
  return {mod->files.virtualRoot()};
}

// (path) or (contents, name)
Values newFileData(const LegacyMod& mod, const Values& given) {
  // A second argument means that the contents are given: no file is read, so no advice is noted.
  if (!given[1].absent()) return {HostHandle<FileData>::make({given[0].text(), given[1].text()})};
  mod->note("vannor.filesystem.newFileData", READ_ADVICE);
  const auto bytes = mod->files.read(given[0]);
  return bytes ? Values{HostHandle<FileData>::make({*bytes, given[0].text()})} : nothingBecause(couldNotOpen(given[0]));
}

// These are called with a dot, so the arguments begin at given[0], unlike those of the methods in
// `hostFile`.
constexpr StandIn FILESYSTEM_STAND_INS[] = {
    {"read", readWhole, READ_ADVICE},
    {"write", writeWhole, WRITE_ADVICE},
    {"append", appendTo, WRITE_ADVICE},
    {"lines", linesOfFile, READ_ADVICE},
    {"load", [](const LegacyMod& mod, const Values& given) { return mod->compileFile(given[0]); },
     "the chunk is compiled into this mod's sandbox; prefer require or mod:read plus load"},
    {"getInfo", infoOfPath},
    {"listDirectory", namesInFolder, "use mod.assets:list"},
    {"createDirectory",
     [](const LegacyMod& mod, const Values& given) { return trueOrFalse(mod->files.createFolder(given[0])); }},
    {"remove", [](const LegacyMod& mod, const Values& given) { return trueOrFalse(mod->files.remove(given[0])); }},
    {"exists", [](const LegacyMod& mod, const Values& given) { return Values{mod->files.info(given[0]).has_value()}; }},
    {"isFile", isOfType<FileInfo::Type::file>},
    {"isDirectory", isOfType<FileInfo::Type::folder>},
    {"getSize", infoField<&FileInfo::size>},
    {"getModificationTime", infoField<&FileInfo::modified>},
    {"getSaveDirectory", theVirtualRoot, ROOT_ADVICE},
    {"getWorkingDirectory", theVirtualRoot, ROOT_ADVICE},
    {"getUserDirectory", theVirtualRoot, ROOT_ADVICE},
    {"getApplicationDataDirectory", theVirtualRoot, ROOT_ADVICE},
    {"getSourceBaseDirectory", theVirtualRoot, ROOT_ADVICE},
    {"getRealDirectory", theVirtualRoot},
    {"getIdentity", [](const LegacyMod& mod, const Values&) { return Values{mod->modId}; }},
    {"setIdentity", answers<false>, "a mod cannot repoint the save directory; the call does nothing"},
    {"getRequirePath", answersEmptyText},
    {"getNativeRequirePath", answersEmptyText},
    {"setRequirePath", answers<false>},
    {"setNativeRequirePath", answers<false>},
    {"mount", answers<false>, MOUNT_ADVICE},
    {"unmount", answers<false>, MOUNT_ADVICE, "mount"},
    {"newFile",
     [](const LegacyMod& mod, const Values& given) { return Values{hostFile(mod, given[0], given[1].text())}; }},
    {"newFileData", newFileData},
    {"isPackaged", [](const LegacyMod&, const Values&) { return Values{Addresses::current().packaged}; }},
    {"getSymbolicLinks", answers<false>},
    {"setSymbolicLinks", answers<false>},
    {"init", answers<false>},
    {"setSource", answers<false>},
};

// (seconds)
Values vibrateDevice(const LegacyMod&, const Values& given) {
  constexpr double USUAL_SECONDS = 0.5;
  if (!nativeHost().vibrate) return {false};
  // Half a second where no number is given, and a negative one becomes 0.
  nativeHost().vibrate(std::max(0.0, given[0].finite(USUAL_SECONDS)));
  return {true};
}

constexpr StandIn SYSTEM_STAND_INS[] = {
    {"getOperatingSystem", [](const LegacyMod&, const Values&) { return Values{Platform::detect().os}; }},
    {"getPowerInfo",
     [](const LegacyMod&, const Values&) {
       const PowerInfo power = PowerInfo::now();
       return argumentsOf(power.state, power.percent, power.seconds);
     }},
    {"getProcessorCount", [](const LegacyMod&, const Values&) { return Values{processorCount()}; }},
    {"getClipboard", answersEmptyText, "clipboard access stays sandboxed; the call returns an empty string"},
    {"setClipboard", answers<false>, "clipboard access stays sandboxed; the call does nothing"},
    {"openUrl", answers<false>, "launching a URL stays sandboxed; the call does nothing"},
    {"vibrate", vibrateDevice},
};

Values pushInput(const LegacyMod& mod, const Values& given) {
  if (given[0].is("quit")) mod->note("vannor.event.quit", QUIT_ADVICE);
  // Leaves out the name, so ("keypressed", "a") passes on {"a"}. For an empty list it adds 0, as
  // begin() + 1 would lie beyond the end.
  const auto event = inputEventFor(given[0].text(), Values(given.begin() + !given.empty(), given.end()));
  if (event) pushEvent(*event);
  return {event.has_value()};
}

constexpr StandIn EVENT_STAND_INS[] = {{"quit", answers<false>, QUIT_ADVICE}, {"push", pushInput}};

}  // namespace

Table hostShims(const LegacyMod& mod) {
  const std::string files = "vannor.filesystem.";
  return Table::make(
      {{"filesystem"_n, notingTheRest(standIns(mod, files, FILESYSTEM_STAND_INS), mod, files,
                                      "there is no compat stand-in for it; use mod.storage or mod:read")},
       {"system"_n, standIns(mod, "vannor.system.", SYSTEM_STAND_INS)},
       {"event"_n, standIns(mod, "vannor.event.", EVENT_STAND_INS)}});
}

}  // namespace kirvane
