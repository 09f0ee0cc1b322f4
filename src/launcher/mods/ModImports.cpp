/*
 * Takes a file that the player has picked, dropped or copied to the inbox, checks it against what
 * a mod declares, and stores it where that mod looks for it. These ways meet in consider(), which
 * may first ask about a large file and then stores it in one piece or in chunks. A file that was
 * copied straight to its destination comes in through finishDirectRequiredImport() instead, with a
 * marker that gives its size and digest. Both ways end in conclude(), while refusals are worded by
 * reject(). Mods are passed by id and looked up anew, since a question may lie between two steps.
 */
#include "launcher/mods/ModImports.h"

#include <charconv>

#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "host/system/FilePicker.h"
#include "mods/imports/StreamMD5.h"
#include "save/PersistenceRoot.h"

namespace kirvane::launcher {

namespace {

using Form = RequiredImports::Form;

// A file of the machine, or else of the game's.
class ImportSource {
 public:
  // The folder is what stands before the name, with a dot added, so that a bare file name gives
  // "." and not an empty folder.
  explicit ImportSource(const std::string& path)
      : name_(FilePicker::basename(path)), folder_(path.substr(0, path.size() - name_.size()) + "."), path_(path) {
    // A path that could be the game's but has nothing there is looked for on the machine.
    onMachine_ = !staysInside(path) || !Files::game().info(path);
  }
  // A folder has no size here, so consider() refuses it just as it does a missing file.
  std::optional<int64_t> size() {
    const auto info = onMachine_ ? folder_.info(name_) : Files::game().info(path_);
    return info && info->type == FileInfo::Type::file ? std::optional(info->size) : std::nullopt;
  }
  Result<std::string> read(size_t most, size_t from = 0) {
    return onMachine_ ? folder_.read(name_, most, from) : Files::game().read(path_, most, from);
  }

 private:
  // Declared before folder_, whose initializer needs its length.
  std::string name_;
  DiskFiles folder_;
  std::string path_;
  bool onMachine_;
};

// Hashes the very chunks it writes, so the digest tells of the copy without reading it again. A
// source of 10 MiB takes three reads, of 4, 4 and 2 MiB.
Result<std::string> copyAndHash(ImportSource& source, int64_t size, FileStore& home, const std::string& to) {
  constexpr size_t CHUNK = 4 << 20;
  const auto failed = [](const std::string& why) { return Failure{"could not copy import: " + why}; };
  if (const auto made = home.createFolder(parentOf(to)); !made) return failed(made.message());
  const auto writer = home.openWrite(to);
  if (!writer) return failed(writer.message());
  StreamMD5 digest;
  int64_t total = 0;
  while (total < size) {
    const auto chunk = source.read(CHUNK, total);
    // A failed read and an early end both just leave the loop. The comparison of total with size
    // below makes a failure of either.
    if (!chunk || chunk->empty()) break;
    if (const auto written = (*writer)->write(*chunk); !written) return failed(written.message());
    digest.update(*chunk);
    total += std::ssize(*chunk);
  }
  if (const auto closed = (*writer)->close(); !closed) return failed(closed.message());
  if (total != size) return Failure{formatText("source read ended early (expected %d bytes, copied %d)", size, total)};
  return digest.final();
}

// For a file too large to hold. It is copied aside, and takes the old one's place only once it is known to be right.
Result<std::string> streamRequiredImport(const RequiredImports& imports, const ImportSpec& spec, ImportSource& source,
                                         int64_t size) {
  DiskFiles home(persistenceFolder());
  const std::string aside = imports.path(spec) + ".incoming";
  Result<std::string> digest = copyAndHash(source, size, home, aside);
  // The copy is byte for byte, so the size of the source is also the size that will be stored.
  const auto wrongSize = RequiredImports::sizeError(spec, size, Form::stored);
  if (digest && wrongSize) digest = Failure{*wrongSize};
  // With any other digest the old file keeps its place, and acceptStoredDigest() is left to give
  // the answer.
  if (digest && std::ranges::count(spec.md5, *digest)) {
    // Flushed before the rename, and renamed only if that went well, so that the final name does
    // not come to stand for bytes still unwritten.
    Result<void> placed = home.flush(aside);
    if (placed) placed = home.rename(aside, imports.path(spec));
    if (!placed) digest = Failure{"could not copy import: " + placed.message()};
  }
  // Reached after success and failure alike. After a rename nothing is left under this name, so
  // the result does not matter.
  static_cast<void>(home.remove(aside));
  return digest ? imports.acceptStoredDigest(spec.id, *digest) : digest;
}

struct CompletionMarker {
  std::string destination, digest;
  int64_t bytes = 0;
};

// Expects "v1", the destination, 32 hex digits and a decimal size, each on its own line. Any run
// of line breaks parts two lines, so CRLF and blank lines do no harm, and whatever follows the
// fourth line is ignored.
std::optional<CompletionMarker> parseMarker(const std::string& text) {
  std::vector<std::string> lines;
  for (size_t at = 0; (at = text.find_first_not_of("\r\n", at)) != text.npos; at += lines.back().size())
    lines.push_back(text.substr(at, text.find_first_of("\r\n", at) - at));
  if (lines.size() < 4 || lines[0] != "v1" || lines[2].size() != 32) return std::nullopt;
  if (!std::ranges::all_of(lines[2], isHexDigit) || !std::ranges::all_of(lines[3], isDigit)) return std::nullopt;
  CompletionMarker marker{lines[1], lowerCase(lines[2])};
  // A number too large for int64_t leaves bytes at 0, which acceptCopied() then compares with the
  // real size.
  std::from_chars(lines[3].data(), lines[3].data() + lines[3].size(), marker.bytes);
  return marker;
}

Result<std::string> acceptCopied(const RequiredImports& imports, const ImportSpec& spec,
                                 const CompletionMarker& marker) {
  const auto copied = Files::game().info(marker.destination);
  if (!copied) return Failure{"The completed dependency file was not found."};
  const auto wrongSize =
      copied->size != marker.bytes
          ? formatText("Dependency copy size changed after completion (expected %d bytes, found %d).", marker.bytes,
                       copied->size)
          : RequiredImports::sizeError(spec, copied->size, Form::stored);
  const Result<std::string> accepted =
      wrongSize ? Failure{*wrongSize} : imports.acceptStoredDigest(spec.id, marker.digest);
  // The file already lies at its final path, so a refused one has to be deleted, together with its
  // receipt, or it would stay there as if it had been accepted.
  if (!accepted)
    for (const std::string& path : {marker.destination, imports.receiptPath(spec)}) discardFile(path);
  return accepted;
}

}  // namespace

// Gives a copy, which outlasts any new listing of the rows. ensureMods() comes first so that the
// row is sought in a list that is up to date.
std::optional<ModManifest> ModImports::manifestOf(Id mod) {
  uses_.mods.ensureMods();
  const ModRow* row = uses_.mods.row(mod);
  return row ? std::optional(row->manifest) : std::nullopt;
}

void ModImports::reject(Id mod, Id import, const std::string& why) {
  // With its dialog closed, the panel's line is the only one there is.
  if (shownMod != mod) return tell({false, why});
  const auto manifest = manifestOf(mod);
  // An empty manifest stands in for a mod that is gone. No spec is found in it then, and the
  // message falls back on the import's id.
  const RequiredImports imports(manifest.value_or(ModManifest{}));
  const ImportSpec* spec = imports.spec(import);
  uses_.notices.tell(Notices::imports(mod),
                     {false, Strings::get("%s rejected: %s", spec && !spec->name.empty() ? spec->name : import, why)});
}

void ModImports::tellOf(Id mod, Id import, const Result<void>& outcome) {
  if (!outcome) reject(mod, import, outcome.message());
}

Result<void> ModImports::conclude(const ModManifest& manifest, Id import, const Result<std::string>& stored) {
  // Noted before the outcome is looked at, because a failed import may have deleted files too, as
  // acceptCopied() does.
  uses_.changes.note();
  if (!stored) return stored.failure();
  // An earlier refusal for this mod would otherwise still show beside the success.
  uses_.notices.end(Notices::imports(manifest.id));
  tell({true, "Imported " + import + " for " + manifest.name + "."});
  return {};
}

void ModImports::chooseRequiredImport(Id mod, Id import) {
  const auto manifest = manifestOf(mod);
  if (!manifest) return;
  const RequiredImports imports(*manifest);
  const ImportSpec* spec = imports.spec(import);
  if (!spec) return;
  const HostTraits& traits = uses_.traits;
  if (traits.isNX) return scanInbox(*manifest, *spec);
  // Other mobile systems go on with an older shell, and the pick carries the flag. Only iOS is
  // turned away.
  const bool olderShell = traits.mobile && !Picks::pickerHasKind("required_import");
  if (olderShell && traits.ios())
    return reject(mod, import, "This app build cannot pick required mod files yet. Update the app and try again.");
  // A direct pick carries the destination, and its end is reported to
  // finishDirectRequiredImport(). The n64 format is left out, as consider() also gives such files
  // to importData() whole, whatever their size.
  const bool direct = traits.mobile && !olderShell && spec->format != "n64";
  uses_.picks.choose({Picks::Kind::requiredImport, mod, import, direct ? imports.path(*spec) : "", olderShell});
}

void ModImports::scanInbox(const ModManifest& manifest, const ImportSpec& spec) {
  const std::string inbox = "imports/baseroms";
  // Made even when there is nothing to find, so that the player has a folder to copy into.
  static_cast<void>(Files::game().createFolder(inbox));
  Result<void> outcome = Failure{"No matching file in imports/baseroms/. Copy it there over MTP, then try again."};
  // Stops at the first file that is taken or asked about, since consider() reports success for
  // both. If all are refused the last reason is told, and with an empty folder the message above
  // stands.
  for (const std::string& path : listFiles(inbox, {}))
    if ((outcome = consider(manifest.id, spec.id, PickedFile::at(path)))) break;
  tellOf(manifest.id, spec.id, outcome);
}

void ModImports::importRequiredSource(Id mod, Id import, const PickedFile::Held& file) {
  tellOf(mod, import, consider(mod, import, file));
}

void ModImports::importDropped(const PickedFile::Held& file, bool confirmed) {
  const std::string mod = shownMod;
  const auto manifest = manifestOf(mod);
  if (!manifest) return;
  const RequiredImports imports(*manifest);
  std::string last;
  Result<void> outcome;
  // A question counts as success and ends the round. Its YES starts the whole round again with
  // confirmed set, so a large file that the first import then refuses is still tried for the
  // second. A mod that declares no imports leaves outcome a success, and nothing is said.
  for (const ImportSpec& spec : imports.specs())
    if ((outcome = consider(mod, last = spec.id, file, confirmed, [this, file] { importDropped(file, true); }))) return;
  if (!outcome) reject(mod, last, file->named(outcome.message()));
}

Result<void> ModImports::consider(Id mod, Id import, const PickedFile::Held& file, bool confirmed, Action goOn) {
  const auto manifest = manifestOf(mod);
  const RequiredImports imports(manifest.value_or(ModManifest{}));
  const ImportSpec* spec = imports.spec(import);
  if (!spec) return Failure{"Import declaration was not found."};
  ImportSource source(file->path);
  const auto size = source.size();
  if (!size) return Failure{"Could not read the selected file."};
  // Checked before the question, so that nobody is asked to make room for a file that cannot fit.
  if (const auto wrong = RequiredImports::sizeError(*spec, *size, Form::source)) return Failure{*wrong};
  const bool large = *size > RequiredImports::LARGE_WARN_BYTES;
  if (large && !confirmed) {
    // The ids are references, but the capture copies the strings, so they are still there when the
    // answer comes.
    if (!goOn) goOn = [this, mod, import, file] { tellOf(mod, import, consider(mod, import, file, true)); };
    uses_.questions.ask(
        {Strings::get("Large import"),
         {Strings::get("This is a large import (%s).", RequiredImports::sizeLabel(*size)),
          Strings::get("Please ensure you have enough space on your"), Strings::get("device before doing this.")},
         Strings::get("I understand"),
         goOn});
    // Means only that the question is asked. Nothing is stored yet, and conclude() has not run.
    return {};
  }
  const auto readWhole = [&]() -> Result<std::string> {
    auto bytes = source.read(*size);
    return bytes ? imports.importData(import, std::move(*bytes)) : Failure{"Could not read the selected file."};
  };
  // A file of exactly LARGE_WARN_BYTES is not large: it is read whole, and without a question.
  const auto stored =
      large && spec->format != "n64" ? streamRequiredImport(imports, *spec, source, *size) : readWhole();
  // Written after a refusal too, so when one file is tried for several imports the last attempt
  // counts.
  file->taken = static_cast<bool>(stored);
  return conclude(*manifest, import, stored);
}

void ModImports::finishDirectRequiredImport(const std::string& text, Id mod, Id import) {
  const auto marker = parseMarker(text);
  if (!marker) return tell({false, "The completed dependency marker was malformed."});
  for (const ModManifest& manifest : LauncherMods::discover()) {
    const RequiredImports imports(manifest);
    // Without ids the destination alone decides, and the first import that is stored there gets
    // the file. With them, mod and import must agree as well, so a marker left from another
    // request is not credited to this one.
    for (const ImportSpec& spec : imports.specs())
      if (imports.path(spec) == marker->destination && (mod.empty() || (manifest.id == mod && spec.id == import)))
        return tellOf(manifest.id, spec.id, conclude(manifest, spec.id, acceptCopied(imports, spec, *marker)));
  }
  tell({false, mod.empty() ? "The completed dependency did not match an installed mod request."
                           : "The completed dependency did not match the pending import request."});
}

void ModImports::removeRequiredImport(Id mod, Id import) {
  const auto manifest = manifestOf(mod);
  if (!manifest) return;
  const Result<void> removed = RequiredImports(*manifest).remove(import);
  // Also after a failure, so that the list shows what is really there.
  uses_.changes.note();
  if (!removed) return reject(mod, import, removed.message());
  uses_.notices.end(Notices::imports(mod));
  tell({true, "Deleted " + import + "."});
}

}  // namespace kirvane::launcher
