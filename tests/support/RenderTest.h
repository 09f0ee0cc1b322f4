// Small pictures and files for tests that draw.
#pragma once
#include "base/text/DataText.h"
#include "base/text/Format.h"
#include "core/Assets.h"
#include "core/GameVersion.h"
#include "render/color/Palette.h"
#include "render/color/PaletteFX.h"
#include "render/tiles/TileRenderer.h"
#include "save/CacheFs.h"
#include "support/TestWindow.h"

namespace kirvane {

constexpr Pixel CLEAR{0, 0, 0, 0};

constexpr Pixel pixelOf(Rgb color) {
  return {color.red, color.green, color.blue};
}

constexpr Pixel gray(int shade) {
  return pixelOf(PaletteFX::GRAYS[shade]);
}

inline Table record(const std::string& fields) {
  const auto read = DataText::read("return {" + fields + "}");
  if (!read) throw std::runtime_error(read.message());
  return *read;
}

inline PixelData painted(int width, int height, const std::function<Pixel(int, int)>& pixel) {
  PixelData picture(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) picture.set(x, y, pixel(x, y));
  return picture;
}

// A palette that tells where it came from: its mark is the green of all its colours, and blue counts the shades.
inline std::string marked(int mark) {
  return formatText("{{9,%d,0},{9,%d,1},{9,%d,2},{9,%d,3}}", mark, mark, mark, mark);
}
constexpr Pixel markedPixel(int mark, int shade) {
  return {9, static_cast<uint8_t>(mark), static_cast<uint8_t>(shade)};
}
inline int markOf(const std::optional<ShadePalette>& colors) {
  return colors ? (*colors)[0].green : -1;
}
// Eight of them, marked from this one on.
inline std::string markedGroups(int first) {
  std::string list;
  for (int group = 0; group < 8; ++group) list += marked(first + group) + ",";
  return "{" + list + "}";
}

// The game's files are those in `files`, and every setting is as at the start.
class RenderTest : public testing::Test {
 protected:
  RenderTest() {
    TestWindow::open();
    reset(&files);
  }
  ~RenderTest() override { reset(nullptr); }
  void put(const std::string& path, std::string_view bytes) { ASSERT_TRUE(CacheFs("", files).write(path, bytes)); }
  void put(const std::string& path, const PixelData& picture) { put(path, picture.encodePng()); }
  void ship(const std::string& table, const std::string& fields) {
    put("data/" + table + ".lua", "return {" + fields + "}");
  }
  MemoryStore files;

 private:
  static void reset(FileStore* store) {
    Assets::releaseSession();
    Assets::installLoader();
    Assets::readFrom(store);
    Palette::invalidate();
    GameVersion::set("oxa");
    PaletteFX::applyOptions({});
    TileRenderer::applyOptions({});
  }
};

}  // namespace kirvane
