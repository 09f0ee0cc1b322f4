/*
 * Paints a full-screen sheet for each kind of mail from one motif of 8 by 8 and four colours. The
 * sheet is made in greys and cached under its index; the design's colours are applied only when it
 * is drawn. The index is the one Mail::indexOf gives, so the designs have to keep the order of the
 * mail items, and at() throws for an index outside the list.
 */
#include "ui/gen2/mail/Stationery.h"

#include "kirvane/gen2/Mail.h"
#include "render/PictureCache.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

namespace {

constexpr int MOTIF_SIDE = 8;

struct Design {
  ShadePalette colors;
  std::array<std::string_view, MOTIF_SIDE> motif;  // in the four shades . : + #
};

// clang-format off
constexpr std::array<Design, Mail::ITEMS.size()> DESIGNS{{
    {{{{247, 255, 230}, {181, 222, 140}, {66, 148, 66}, {16, 58, 25}}},  // a frond
     {"....+...", "..+:+:+.", "...+++..", ".+::+::+", "..+++++.", "...:+:..", "....+...", "...+...."}},
    {{{{239, 251, 255}, {156, 214, 247}, {58, 132, 214}, {16, 41, 99}}},  // a wave
     {"........", "..+++...", ".+:::+..", "+::++...", ":::+...+", "::::+++:", "::::::::", "........"}},
    {{{{255, 251, 230}, {255, 206, 107}, {222, 74, 58}, {82, 25, 16}}},  // a kite
     {"....+...", "...++:..", "..+++::.", "..:::++.", "...::+..", "....+...", ".+.#....", "+.#....."}},
    {{{{255, 255, 247}, {132, 173, 230}, {222, 82, 74}, {33, 33, 58}}},  // the stripes of the post
     {"...++++.", "..++++..", ".++++...", "++++....", "...::::.", "..::::..", ".::::...", "::::...."}},
    {{{{247, 239, 255}, {197, 173, 230}, {115, 82, 165}, {41, 25, 74}}},  // a moth
     {"..#.#...", "++.#.++.", "+:+#+:+.", "+::#::+.", ".++#++..", ".+:#:+..", ".++.++..", "........"}},
    {{{{247, 247, 239}, {206, 181, 148}, {115, 123, 140}, {33, 33, 41}}},  // rails
     {".::..::.", "++++++++", ".::..::.", ".::..::.", ".::..::.", "++++++++", ".::..::.", "........"}},
    {{{{247, 239, 214}, {214, 189, 140}, {140, 99, 58}, {58, 33, 16}}},  // a carved eye
     {"...+....", "..+++...", ".+:::+..", "+::#::+.", ".+:::+..", "..+++...", "..+.+...", "........"}},
    {{{{255, 251, 222}, {255, 214, 90}, {206, 132, 25}, {82, 49, 8}}},  // a comb
     {"...++...", ".++::++.", "+::.:::+", "+:.::::+", "+::::::+", "+::::::+", ".++::++.", "...++..."}},
    {{{{251, 255, 255}, {197, 230, 247}, {107, 165, 214}, {33, 66, 115}}},  // a flake
     {"...+....", ".+.+.+..", "..:+:...", "+++.+++.", "..:+:...", ".+.+.+..", "...+....", "........"}},
    {{{{255, 247, 247}, {247, 181, 197}, {197, 66, 115}, {74, 16, 49}}},  // two notes
     {"...+++++", "...+:::+", "...+...+", "...+...+", ".+++.+++", "++++++++", ".++..++.", "........"}},
}};
// clang-format on

class Sketch {
 public:
  Sketch() { block(Chrome::SCREEN.pixels(), 0); }
  void block(const Rect& area, int shade) {
    const uint8_t grey = Chrome::DEFAULT_BOX_PALETTE[shade].red;
    for (int y = area.y; y < area.bottom(); y++)
      for (int x = area.x; x < area.right(); x++) pixels.set(x, y, {grey, grey, grey});
  }
  // A character's position in the string below is its shade, so . is 0 and # is 3. At scale 3 each
  // cell becomes a block of 3 by 3 pixels, and the motif is 24 wide.
  void motif(const Design& design, double x, double y, double scale) {
    for (int row = 0; row < MOTIF_SIDE; row++)
      for (int column = 0; column < MOTIF_SIDE; column++)
        block({x + column * scale, y + row * scale, scale, scale},
              std::string_view(".:+#").find(design.motif[row][column]));
  }

  PixelData pixels{160, 144};
};

Image sheetOfPaper(const Design& design) {
  Sketch sketch;
  // The motif covers the whole sheet first, and the blocks after it hide all but a border 8 pixels
  // wide. Shade 2, then shade 0 one pixel further in, leaves a thin line as a frame.
  for (int y = 0; y < 144; y += MOTIF_SIDE)
    for (int x = 0; x < 160; x += MOTIF_SIDE) sketch.motif(design, x, y, 1);
  sketch.block({8, 8, 144, 128}, 0);
  sketch.block({10, 10, 140, 124}, 2);
  sketch.block({11, 11, 138, 122}, 0);
  // The large motif spans 68 to 92, centred on 80, half the sheet's width. The smaller two are 16
  // wide with their middles at 48 and 112, 32 to either side.
  sketch.motif(design, 68, 20, 3);
  for (const double x : {40, 104}) sketch.motif(design, x, 26, 2);
  // Ruled lines just under the text that MailRead prints at rows 7 and 9, which end at pixels 64
  // and 80.
  for (const double y : {65, 81}) sketch.block({16, y, 128, 1}, 1);
  return Image(sketch.pixels);
}

}  // namespace

ShadePalette Stationery::colors(int index) {
  return DESIGNS.at(index).colors;
}

void Stationery::draw(int index) {
  static PictureCache sheets;
  // This has to stay in scope until the grey sheet has been drawn, as it is what colours it.
  const Chrome::Colors colored(colors(index));
  Graphics::draw(sheets.get(std::to_string(index), [index] { return sheetOfPaper(DESIGNS.at(index)); }));
}

}  // namespace kirvane::gen2
