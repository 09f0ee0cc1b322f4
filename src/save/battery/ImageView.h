#pragma once
#include <cstdint>
#include <span>
#include <string>

#include "save/battery/Layout.h"

namespace kirvane::battery {

// Some bytes of an image, which outlives the view. It is the only way to them: whatever would reach beyond it raises.
class ImageView {
 public:
  explicit ImageView(std::string& image) : bytes_(image) {}
  ImageView operator[](Field field) const;
  size_t size() const { return bytes_.size(); }

  // All its bytes as one number, the highest first. What does not fit is cut off.
  int number() const;
  void put(int number) const;
  int bcd() const;  // two decimal digits to a byte; a nibble above 9 counts as what it is
  void putBcd(int number) const;
  bool flag(size_t number) const;  // from the lowest bit of the first byte
  void putFlag(size_t number, bool on) const;
  void putBytes(std::span<const uint8_t> bytes) const;  // from its start
  int checksum() const;

 private:
  explicit ImageView(std::span<char> bytes) : bytes_(bytes) {}
  std::span<char> bytes_;
};

}  // namespace kirvane::battery
