/*
 * Builds small pictures, PDF image objects and simulated presses for the skin tests. The JPEG
 * helpers build on each other: the one with a thumbnail wraps one plain JPEG inside another, which
 * gives readers a file with two beginnings and two ends.
 */
#pragma once
#include <turbojpeg.h>

#include "base/text/Join.h"
#include "host/graphics/PixelData.h"
#include "input/skins/SkinGeometry.h"

namespace kirvane {

inline std::string plainPng(int width, int height, Pixel color = {200, 40, 40}) {
  return PixelData(width, height, color).encodePng();
}

inline std::string plainJpeg(int width, int height) {
  const PixelData picture(width, height, {40, 80, 200});
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  // With a null buffer and size 0, the library allocates the output itself. It must go back
  // through tjFree, after the bytes have been copied into the string.
  const tjhandle writer = tjInitCompress();
  tjCompress2(writer, reinterpret_cast<const unsigned char*>(picture.pixels().data()), width, 0, height, TJPF_RGBA,
              &bytes, &size, TJSAMP_444, 95, 0);
  const std::string jpeg(reinterpret_cast<char*>(bytes), size);
  tjFree(bytes);
  tjDestroy(writer);
  return jpeg;
}

// As cameras write it: a whole small JPEG lies in a segment of the large one.
inline std::string jpegWithThumbnail(int width, int height) {
  const std::string thumbnail = plainJpeg(4, 4);
  // The segment length counts its own two bytes and is written high byte first. The segment goes
  // in at offset 2, right behind the two-byte start marker.
  const size_t length = thumbnail.size() + 2;
  return plainJpeg(width, height)
      .insert(2, "\xFF\xE1" + std::string{char(length / 256), char(length % 256)} + thumbnail);
}

// Adds no /Length, so a reader has to find the end of the data by itself.
inline std::string pdfImage(const std::string& entries, const std::string& data) {
  return "1 0 obj <</Subtype /Image " + entries + ">> stream\r\n" + data + "\nendstream endobj\n" +
         std::string(1300, ' ');
}

// What a finger that lands there presses, such as "left up".
inline std::string pressedAt(const SkinPage& page, const Rect& surface, Point point) {
  std::vector<std::string> names;
  for (const SkinControl& control : page.controls) {
    // Tested as for a new finger, so the wider range of a held control does not count.
    if (!hits(page, control, surface, point, false)) continue;
    for (Button button : control.buttons) names.push_back(buttonName(button));
    names.insert(names.end(), control.hotkeys.begin(), control.hotkeys.end());
  }
  return joinedBy(" ", names);
}

}  // namespace kirvane
