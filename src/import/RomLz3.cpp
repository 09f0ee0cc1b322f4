// The second generation's graphics format: commands that spell bytes out, repeat them, or copy what is there already.
#include "import/Rom.h"

namespace kirvane {

namespace {

// The order is the encoding: the top three bits of a head byte are the command's number. LZ_LONG
// is no command of its own, it only says that the real one sits in the next three bits.
enum Command { LZ_LITERAL, LZ_ITERATE, LZ_ALTERNATE, LZ_ZERO, LZ_REPEAT, LZ_FLIP, LZ_REVERSE, LZ_LONG };
constexpr uint8_t LZ_END = 0xFF;

uint8_t flipped(uint8_t byte) {
  int result = 0;
  for (int bit = 0; bit < 8; bit++) result = result << 1 | (byte >> bit & 1);
  return static_cast<uint8_t>(result);
}

class Decompressor {
 public:
  explicit Decompressor(ByteView stream) : stream_(stream) {}

  // The terminator has to be tested first, because 0xFF also carries the bits of LZ_LONG. A short
  // head such as 0x45 gives command 2 and length 6. The long pair 0xE5 0x10 gives command 1 and
  // length 256 + 16 + 1 = 273. Bytes after the terminator are not read, so the view may be longer
  // than the stream.
  Bytes run() {
    for (;;) {
      if (at_ == stream_.size()) throw Error("lz3 stream ended without a terminator");
      const uint8_t head = next();
      if (head == LZ_END) return std::move(output_);
      if (head >> 5 == LZ_LONG)
        execute(head >> 2 & 7, (head & 3) * 256 + next() + 1);
      else
        execute(head >> 5, (head & 31) + 1);
    }
  }

 private:
  uint8_t next() {
    if (at_ == stream_.size()) throw Error("lz3 stream ended unexpectedly");
    return stream_[at_++];
  }

  void execute(int command, int length) {
    switch (command) {
      case LZ_LITERAL:
        for (int i = 0; i < length; i++) output_.push_back(next());
        break;
      case LZ_ITERATE:
        output_.insert(output_.end(), length, next());
        break;
      case LZ_ALTERNATE: {
        const uint8_t pair[] = {next(), next()};
        for (int i = 0; i < length; i++) output_.push_back(pair[i % 2]);
        break;
      }
      case LZ_ZERO:
        output_.insert(output_.end(), length, 0);
        break;
      default:
        copy(command, length);
    }
  }

  // Byte by byte, since a copy may reach into what it makes itself.
  void copy(int command, int length) {
    const int offset = next();
    // From 0x80 on, one byte counts back from the end of the output: 0x80 is the last byte
    // written, 0x83 the fourth from the end. Below that, two bytes give a position from the start,
    // high byte first: 0x01 0x20 is 288.
    int from = offset >= 0x80 ? static_cast<int>(output_.size()) - 1 - (offset - 0x80) : offset * 256 + next();
    for (int i = 0; i < length; i++, from += command == LZ_REVERSE ? -1 : 1) {
      // The size is asked again for each byte since the output grows: a repeat from 0x80 of length
      // 5 writes the last byte five more times.
      if (from < 0 || from >= static_cast<int>(output_.size()))
        throw Error("lz3 stream copies from outside its output");
      const uint8_t byte = output_[from];
      output_.push_back(command == LZ_FLIP ? flipped(byte) : byte);
    }
  }

  ByteView stream_;
  size_t at_ = 0;
  Bytes output_;
};

}  // namespace

Bytes Rom::decompressLz3(ByteView stream) {
  return Decompressor(stream).run();
}

}  // namespace kirvane
