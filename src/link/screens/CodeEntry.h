#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// A code or an address, entered with the arrows: up and down turn one slot through an alphabet.
class CodeEntry {
 public:
  static constexpr std::string_view CHARSET = "23456789ABCDEFGHJKMNPQRSTUVWXYZ";  // none that looks like another
  static constexpr size_t LENGTH = 6;

  explicit CodeEntry(std::string_view charset = CHARSET, size_t length = LENGTH)
      : charset_(charset), chars_(length, charset.front()) {}
  // What the text or the alphabet lacks becomes a space, or without one the first character.
  static CodeEntry fromText(std::string_view text, std::string_view charset = CHARSET, size_t length = LENGTH) {
    CodeEntry entry(charset, length);
    const char blank = charset.find(' ') == charset.npos ? charset.front() : ' ';
    for (size_t i = 0; i < length; i++)
      entry.chars_[i] = i < text.size() && charset.find(text[i]) != charset.npos ? text[i] : blank;
    return entry;
  }

  void up() { turn(1); }
  void down() { turn(charset_.size() - 1); }
  void left() { pos_ -= pos_ > 1; }
  void right() { pos_ += pos_ < chars_.size(); }

  size_t pos() const { return pos_; }  // slots count from 1
  char charAt(size_t slot) const { return chars_.at(slot - 1); }
  const std::string& text() const { return chars_; }

 private:
  void turn(size_t by) { chars_[pos_ - 1] = charset_[(charset_.find(charAt(pos_)) + by) % charset_.size()]; }

  std::string charset_, chars_;
  size_t pos_ = 1;
};

}  // namespace kirvane
