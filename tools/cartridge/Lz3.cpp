/*
 * Compresses bytes in one greedy pass. At each place it weighs runs, alternating pairs and copies
 * of earlier bytes, and takes what saves most; bytes that nothing pays for wait as literals until
 * the next command or the end. Places already passed are kept in chains by a hash of their three
 * bytes, which is how earlier copies are found. A place is remembered after its own search, so the
 * chains hold nothing but earlier starts.
 */
#include "Lz3.h"

#include <algorithm>

namespace kirvane::cartridge {
namespace {

class Lz3Compressor {
 public:
  explicit Lz3Compressor(const Bytes& plain) : plain_(plain), size_(plain.size()), earlier_(plain.size()) {}

  Bytes run() {
    for (int at = 0; at < size_;) {
      const Step step = bestAt(at);
      // One that saves a single byte would lose it to the literals that it cuts in two.
      const bool pays = step.saving() > (literals_ < at ? 1 : 0);
      if (pays) {
        putLiterals(at);
        put(step.command, step.length);
        packed_.insert(packed_.end(), step.operands.begin(), step.operands.begin() + step.operandCount);
        literals_ = at + step.length;
      }
      // Bytes inside a command are remembered too, so that a later copy can start in the middle of
      // it.
      for (const int end = at + (pays ? step.length : 1); at < end; at++) remember(at);
    }
    putLiterals(size_);
    packed_.push_back(END);
    return packed_;
  }

 private:
  enum Command { LITERAL, ITERATE, ALTERNATE, ZERO, REPEAT, FLIP, REVERSE, LONG };
  static constexpr int END = 0xFF, LONGEST_SHORT = 32, LONGEST = 1024, NEAR = 128, FARTHEST_START = 0x7FFF;
  static constexpr int BUCKETS = 1024, CANDIDATES = 6;

  struct Step {
    Command command = LITERAL;
    int length = 0;
    int operandCount = 0;
    std::array<int, 2> operands{};
    // Ten zeros need one command byte and no operand, which saves 9. An empty step saves -1 and so
    // never pays.
    int saving() const { return length - operandCount - (length > LONGEST_SHORT ? 2 : 1); }
  };

  // Turns the order of the bits round by swapping halves, then pairs, then neighbours: 0x01
  // becomes 0x10, 0x40 and at last 0x80.
  static int flipped(int byte) {
    byte = (byte & 0xF0) >> 4 | (byte & 0x0F) << 4;
    byte = (byte & 0xCC) >> 2 | (byte & 0x33) << 2;
    return (byte & 0xAA) >> 1 | (byte & 0x55) << 1;
  }
  // Different bytes may share a bucket. That costs time but no correctness, because `copy`
  // compares the bytes themselves.
  static int bucket(int first, int second, int third) { return (first * 961 + second * 31 + third) % BUCKETS; }

  void remember(int at) {
    // A far start is stored in 15 bits, as the top bit marks a near one. The two bytes of margin
    // are for REVERSE, which begins at the third byte.
    if (at + 2 >= size_ || at + 2 > FARTHEST_START) return;
    earlier_[at] = std::exchange(latest_[bucket(plain_[at], plain_[at + 1], plain_[at + 2])], at);
  }

  // For how many bytes from `at` on the guess is right.
  template <class Guess>
  int agreeing(int at, Guess guess) const {
    int length = 0;
    while (length < LONGEST && at + length < size_ && plain_[at + length] == guess(length)) length++;
    return length;
  }

  Step copy(Command command, int at, int from) const {
    const int length = agreeing(at, [&](int n) -> int {
      // A reversed copy walks towards the beginning of the data; -1 equals no byte and ends it
      // there. The others may run on past `at`, into bytes that the copy itself has just made.
      if (command == REVERSE) return n <= from ? plain_[from - n] : -1;
      return command == FLIP ? flipped(plain_[from + n]) : plain_[from + n];
    });
    // Distances 1 to 128 become 0x80 to 0xFF in one byte. A far start goes high byte first, and
    // that byte stays below 0x80.
    if (at - from <= NEAR) return {command, length, 1, {NEAR + at - from - 1}};
    return {command, length, 2, {from >> 8, from & 0xFF}};
  }

  Step bestAt(int at) const {
    Step best;
    if (at + 2 >= size_) return best;
    // On a tie the earlier offer stays, so a run wins over a copy that saves as much.
    const auto offer = [&](const Step& step) { best = step.saving() > best.saving() ? step : best; };
    const int a = plain_[at], b = plain_[at + 1], c = plain_[at + 2];
    offer({a == 0 ? ZERO : ITERATE, agreeing(at, [&](int) { return a; }), a != 0, {a}});
    offer({ALTERNATE, agreeing(at, [&](int n) { return n % 2 ? b : a; }), 2, {a, b}});
    // To make 1 2 3 backwards, one looks for 3 2 1 and starts reading at its last byte, hence the
    // turned bucket here and the `start + 2` below.
    for (auto [command, known] : {std::pair(REPEAT, bucket(a, b, c)), std::pair(REVERSE, bucket(c, b, a)),
                                  std::pair(FLIP, bucket(flipped(a), flipped(b), flipped(c)))}) {
      for (int start = latest_[known], tried = 0; start >= 0 && tried < CANDIDATES; start = earlier_[start], tried++) {
        const int from = command == REVERSE ? start + 2 : start;
        if (from < at) offer(copy(command, at, from));
      }
    }
    return best;
  }

  void put(Command command, int length) {
    // Ten bits hold the length less one. 300 zeros give 299 = 0x12B, so the bytes are 0xED and
    // 0x2B. As no command is numbered 7, no first byte can equal END.
    if (length > LONGEST_SHORT) packed_.push_back(LONG << 5 | command << 2 | (length - 1) >> 8);
    packed_.push_back(length > LONGEST_SHORT ? (length - 1) & 0xFF : command << 5 | (length - 1));
  }

  void putLiterals(int end) {
    while (literals_ < end) {
      const int length = std::min(end - literals_, LONGEST);
      put(LITERAL, length);
      packed_.insert(packed_.end(), plain_.begin() + literals_, plain_.begin() + literals_ + length);
      literals_ += length;
    }
  }

  const Bytes& plain_;
  const int size_;
  Bytes packed_;
  int literals_ = 0;  // where the bytes begin that no command has made yet
  // Chains of the places at which three bytes of one bucket stand, the latest first.
  std::vector<int> latest_ = std::vector<int>(BUCKETS, -1), earlier_;
};

}  // namespace

Bytes compressLz3(const Bytes& plain) {
  return Lz3Compressor(plain).run();
}

}  // namespace kirvane::cartridge
