/*
 * Builds the table that an older mod uses as a file object: its methods are closures over one
 * shared state, whose buffer is there only while the file is open. Reading, writing and asking for
 * lines open the file first where there is no buffer. Writing flushes straight away, while seeking
 * and flushing leave a closed file closed.
 */
#include "mods/legacy/HostFile.h"

#include "mods/legacy/FileBuffer.h"
#include "mods/services/Lend.h"

namespace kirvane {

namespace {

constexpr const char* CLOSED_MODE = "c";

struct HostFileState {
  // The mode asked for wins, then the one that the file was made with, then the fallback: on a
  // write, a file made with "a" reopens with "a", and one made with "c" gets "w". A failure leaves
  // the buffer as it was.
  Result<void> open(const std::string& asked, const char* otherwise) {
    auto opened = FileBuffer::open(stillLoaded(mod), path,
                                   !asked.empty()        ? asked
                                   : mode != CLOSED_MODE ? mode
                                                         : otherwise);
    if (!opened) return opened.failure();
    buffer = std::make_shared<FileBuffer>(std::move(*opened));
    return {};
  }

  Values read(const Value& count) {
    // Opened here, the buffer is for reading only, and a `write` fails for as long as this buffer
    // stays.
    if (!buffer && !open("r", "r")) return {Value(), 0};
    const std::string piece = buffer->read(count.kind() == Kind::number ? count : "a").text();
    return {piece, piece.size()};
  }

  Values write(const Value& data, const Value& size) {
    if (!buffer && !open("", "w")) return {false};
    const auto written = buffer->write(cutTo(data, size));
    return trueOrFalse(written ? buffer->flush() : written);
  }

  // Where the file can't be opened, an empty buffer ends the loop at its first step.
  Value lines() { return piecesOf(buffer || open("r", "r") ? buffer : std::make_shared<FileBuffer>()); }
  size_t size() { return buffer ? buffer->size() : stillLoaded(mod)->files.read(path).valueOr("").size(); }

  // Weak, as the mod's own tables can hold this file, and a strong pointer would then keep the
  // context alive in a circle.
  std::weak_ptr<LegacyContext> mod;
  Value path;
  std::string mode;
  std::shared_ptr<FileBuffer> buffer;  // none while it is closed
};

using HostFileMethod = Values (*)(HostFileState& file, const Values& given);
// Called with a colon, so given[0] is the file's table and the arguments begin at given[1].
constexpr std::pair<const char*, HostFileMethod> HOST_FILE_METHODS[] = {
    {"open", [](HostFileState& file, const Values& given) { return trueOrFalse(file.open(given[1].text(), "r")); }},
    {"isOpen", [](HostFileState& file, const Values&) { return Values{file.buffer != nullptr}; }},
    {"read", [](HostFileState& file, const Values& given) { return file.read(given[1]); }},
    {"write", [](HostFileState& file, const Values& given) { return file.write(given[1], given[2]); }},
    {"lines", [](HostFileState& file, const Values&) { return Values{file.lines()}; }},
    {"seek", [](HostFileState& file,
                const Values& given) { return Values{file.buffer && file.buffer->seek("set", given[1].finite())}; }},
    {"getPosition",
     [](HostFileState& file, const Values&) { return Values{file.buffer ? file.buffer->position() : 0}; }},
    {"getSize", [](HostFileState& file, const Values&) { return Values{file.size()}; }},
    {"flush", [](HostFileState& file,
                 const Values&) { return trueOrFalse(file.buffer ? file.buffer->flush() : Result<void>()); }},
    {"close",
     [](HostFileState& file, const Values&) {
       // The buffer is taken out first, so the file counts as closed even when the flush fails.
       return trueOrFalse(file.buffer ? std::exchange(file.buffer, {})->close() : Result<void>());
     }},
    {"getName", [](HostFileState& file, const Values&) { return Values{file.path}; }},
    {"getMode", [](HostFileState& file, const Values&) { return Values{file.mode}; }},
    {"setBufferMode", [](HostFileState&, const Values&) { return Values{true}; }},
};

}  // namespace

Table hostFile(const LegacyMod& mod, const Value& path, const std::string& mode) {
  const auto file = std::make_shared<HostFileState>(mod, path.text(), mode.empty() ? CLOSED_MODE : mode);
  if (file->mode != CLOSED_MODE) static_cast<void>(file->open(mode, "r"));  // `isOpen` tells
  Table face = Table::make();
  for (const auto& method : HOST_FILE_METHODS)
    face.set(Value(method.first),
             Function([file, run = method.second](const Values& given) { return run(*file, given); }));
  return face;
}

std::string cutTo(const Value& data, const Value& size) {
  // Without a size this is -1, which keeps everything: "hello" with 2 gives "he", with 0 nothing,
  // with 9 the whole.
  const int most = size.integer(-1);
  return most < 0 ? data.shown() : data.shown().substr(0, most);
}

}  // namespace kirvane
