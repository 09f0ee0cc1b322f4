#pragma once
#include "mods/legacy/LegacyContext.h"

namespace kirvane {

// A file that an older mod has open: all of it in memory, read once, and written whole when it is flushed.
class FileBuffer {
 public:
  static Result<FileBuffer> open(const LegacyMod& mod, const Value& path, std::string_view mode);

  Value read(const Value& format);  // a count, or "*l", "*L", "*a" or "*n"; nil at the end
  Result<void> write(std::string_view bytes);
  Result<size_t> seek(std::string_view whence, double offset);
  Result<void> flush();
  Result<void> close();
  size_t position() const { return position_; }
  size_t size() const { return bytes_.size(); }

 private:
  std::string take(size_t count);
  Value readNumber();

  std::weak_ptr<LegacyContext> mod_;
  Value path_;
  std::string bytes_;
  size_t position_ = 0;  // may lie beyond the end
  bool writable_ = false, dirty_ = false, closed_ = false;
};

// Each call gives the next piece in this format.
Function piecesOf(std::shared_ptr<FileBuffer> buffer, const Value& format = {});

}  // namespace kirvane
