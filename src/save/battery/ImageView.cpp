/*
 * Reads and writes numbers, decimal digits, bits and sums in a stretch of bytes. Narrower views
 * come from the index operator, whose bounds check also guards the flags and `putBytes`.
 */
#include "save/battery/ImageView.h"

#include <algorithm>

#include "base/text/Format.h"

namespace kirvane::battery {

ImageView ImageView::operator[](Field field) const {
  // Compared by subtraction, since `at + size` could wrap around.
  if (field.at > size() || field.size > size() - field.at)
    throw Error(formatText("%d bytes at %d lie outside a field of %d", field.size, field.at, size()));
  return ImageView(bytes_.subspan(field.at, field.size));
}

int ImageView::number() const {
  int number = 0;
  for (const uint8_t byte : bytes_) number = number << 8 | byte;
  return number;
}

void ImageView::put(int number) const {
  // Filled from the last byte backwards: 0x1234 becomes 12 34, and in one byte 34.
  for (size_t at = size(); at-- > 0; number >>= 8) bytes_[at] = static_cast<char>(number);
}

int ImageView::bcd() const {
  int number = 0;
  for (const uint8_t byte : bytes_) number = number * 100 + byte / 16 * 10 + byte % 16;
  return number;
}

void ImageView::putBcd(int number) const {
  // Two digits a byte, from the end: 1234 becomes 0x12 0x34.
  for (size_t at = size(); at-- > 0; number /= 100) bytes_[at] = static_cast<char>(number / 10 % 10 * 16 + number % 10);
}

bool ImageView::flag(size_t number) const {
  // Flag 10 is bit 2 of byte 1.
  return (*this)[{number / 8}].number() >> number % 8 & 1;
}

void ImageView::putFlag(size_t number, bool on) const {
  const ImageView byte = (*this)[{number / 8}];
  const int mask = 1 << number % 8;
  byte.put(on ? byte.number() | mask : byte.number() & ~mask);
}

void ImageView::putBytes(std::span<const uint8_t> bytes) const {
  std::ranges::copy(bytes, (*this)[{0, bytes.size()}].bytes_.begin());
}

int ImageView::checksum() const {
  uint8_t sum = 0;
  // The sum wraps at 256: FF and 02 add up to 1, which gives 0xFE.
  for (const uint8_t byte : bytes_) sum += byte;
  return 0xFF - sum;
}

}  // namespace kirvane::battery
