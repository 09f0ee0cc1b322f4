/*
 * Serves reads, writes and seeks from a copy of the file in memory, all at one shared position.
 * `open` fills the copy, reads go through `take`, which moves the position, and `write` changes
 * the copy and marks it dirty. The mod's files see the change when `flush` or the first `close`
 * writes the whole copy back.
 */
#include "mods/legacy/FileBuffer.h"

#include <algorithm>

#include "base/Tables.h"
#include "mods/services/Lend.h"
#include "mods/services/Storage.h"

namespace kirvane {

Result<FileBuffer> FileBuffer::open(const LegacyMod& mod, const Value& path, std::string_view mode) {
  // The first letter other than b decides, so "rb" and "r" are alike, and an empty mode is handled
  // as reading.
  const std::string_view manner = mode.substr(std::min(mode.find_first_not_of('b'), mode.size()), 1);
  FileBuffer buffer;
  buffer.mod_ = mod;
  buffer.path_ = path.kind() == Kind::text ? path : Value();
  buffer.writable_ = mode.find_first_of("wa+") != mode.npos;
  if (manner == "w") return buffer;
  auto found = mod->files.read(path);
  if (!found && !buffer.writable_) return Failure{"could not open " + path.shown()};
  if (found) buffer.bytes_ = std::move(*found);
  if (manner == "a") buffer.position_ = buffer.size();
  return buffer;
}

std::string FileBuffer::take(size_t count) {
  const std::string piece = bytes_.substr(std::min(position_, size()), count);
  position_ += piece.size();
  return piece;
}

Value FileBuffer::readNumber() {
  constexpr std::string_view DIGITS = "0123456789";
  // Looks ahead with `at` and leaves the position alone until a digit is found: in " -12.5e3x"
  // eight characters are taken, and x is next.
  size_t at = position_;
  const auto skip = [&](std::string_view any, size_t most = SIZE_MAX) {
    const size_t from = at;
    while (at < size() && at - from < most && any.find(bytes_[at]) != any.npos) at++;
    return at > from;
  };
  skip(" \t\n\v\f\r");
  skip("-", 1);
  if (!skip(DIGITS)) return {};
  skip(".", 1);
  skip(DIGITS);
  skip("eE", 1);
  skip("+-", 1);
  skip(DIGITS);
  return orAbsent(Value(take(at - position_)).numeric());
}

Value FileBuffer::read(const Value& format) {
  std::string kind = format.text(format.absent() ? "l" : "");
  if (kind.starts_with('*')) kind.erase(0, 1);
  // Comes before the check for the end: there, "a" gives an empty text where the other formats
  // give nil.
  if (kind == "a") return take(SIZE_MAX);
  if (position_ >= size()) return {};
  if (format.kind() == Kind::number) return take(static_cast<size_t>(std::clamp<double>(format.finite(), 0, size())));
  if (kind == "n") return readNumber();
  if (kind != "l" && kind != "L") return {};
  // With "ab\ncd" from 0, the break is at 2 and three characters are taken; from 3 no break is
  // found, and `take` stops at the end.
  std::string line = take(std::min(bytes_.find('\n', position_), size()) - position_ + 1);
  if (kind == "l" && line.ends_with('\n')) line.pop_back();
  return line;
}

Result<void> FileBuffer::write(std::string_view bytes) {
  if (!writable_) return Failure{"file is not open for writing"};
  // A seek costs nothing, and the gap that it leaves could take all memory.
  if (position_ + bytes.size() > Storage::MAX_BYTES) return Failure{"file is too large"};
  if (size() < position_) bytes_.resize(position_);
  bytes_.replace(position_, bytes.size(), bytes);
  position_ += bytes.size();
  dirty_ = true;
  return {};
}

Result<size_t> FileBuffer::seek(std::string_view whence, double offset) {
  constexpr double FURTHEST = 1LL << 52;
  if (whence != "set" && whence != "cur" && whence != "end") return Failure{"bad seek base"};
  const size_t base = whence == "set" ? 0 : whence == "cur" ? position_ : size();
  // With a size of 10, "end" and -3 give 7, and "end" and -20 give 0. Up to 2^52 a double holds
  // each whole number exactly.
  return position_ = static_cast<size_t>(std::clamp(base + offset, 0.0, FURTHEST));
}

Result<void> FileBuffer::flush() {
  if (!dirty_) return {};
  auto written = stillLoaded(mod_)->files.write(path_, bytes_);
  // After a failed write the copy stays dirty, so that the next flush tries again.
  dirty_ = !written;
  return written;
}

Result<void> FileBuffer::close() {
  return std::exchange(closed_, true) ? Result<void>() : flush();
}

Function piecesOf(std::shared_ptr<FileBuffer> buffer, const Value& format) {
  return Function([buffer = std::move(buffer), format](const Values&) { return Values{buffer->read(format)}; });
}

}  // namespace kirvane
