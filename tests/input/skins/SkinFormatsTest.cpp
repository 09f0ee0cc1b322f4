/*
 * Checks the readers and writers of the skin formats: overlay configs, native Lua skins and Delta
 * packages, along with the bind names, PDF pictures and zip archives they need. The three readers
 * produce the same kind of record of pages and controls, so the tests compare pages across formats
 * by serializing them. Malformed input is part of nearly every group: a broken whole yields an
 * error message, while a broken field yields a default or a warning.
 */
#include <gmock/gmock.h>

#include "base/text/Json.h"
#include "input/skins/DeltaSkin.h"
#include "input/skins/NativeSkin.h"
#include "input/skins/OverlayConfig.h"
#include "input/skins/PdfImage.h"
#include "input/skins/SampleSkins.h"
#include "input/skins/SkinBinds.h"
#include "input/skins/SkinZip.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

std::string bindsOf(const std::vector<SkinControl>& controls) {
  return joinedBy(" ", controls, [](const SkinControl& control) { return control.spec; });
}

TEST(SkinBinds, NameButtonsHotkeysAndKeys) {
  // Empty parts are skipped, spaces and case do not matter, and a repeated button is kept. Hotkeys
  // are named before keys, whatever their order in the bind. A bind without a known part is a
  // decoration.
  for (const auto& [spec, described] :
       std::map<std::string, std::string>{{"left|up|hold_fast_forward", "GB LEFT + GB UP + fast_forward_hold"},
                                          {"| a ||B|a|", "GB A + GB B + GB A"},
                                          {"KEY:Space|retrok_a|overlay_previous", "overlay_prev + key space + key a"},
                                          {"key:|x|foo|nul", "decoration"}})
    EXPECT_EQ(describeBind(spec), described);
}

TEST(OverlayFiles, LinesOfAnotherShapeAreIgnoredAndTheLaterKeyWins) {
  // The value of b loses its quotes but keeps its inner equals sign. A key with a space and a line
  // without an equals sign are dropped. A # later in a line belongs to the value, which is why "1
  // # one" is no page count below.
  EXPECT_EQ(OverlayConfig::parseConfig("  # a = 1\rb=1\n\n b = \"x = y\" \r\nc d = 2\ne\nf = 1 # one"),
            (std::map<std::string, std::string>{{"b", "x = y"}, {"f", "1 # one"}}));
  for (const char* text : {"", "overlays = -1", "overlays=1 # one", "overlays = nan", "overlays = 1e999"})
    EXPECT_EQ(OverlayConfig::parse(text).message(), "no overlays") << text;
  // A fractional count is cut, not rounded.
  EXPECT_EQ(OverlayConfig::parse("overlays = 2.9")->pages.size(), 2u);
}

TEST(OverlayFiles, DescsTakeDefaultsFromTheirPageAndAreasBecomeSectors) {
  const auto skin = OverlayConfig::parse(R"(overlays = 1
    overlay0_name = Portrait
    overlay0_range_mod = 1.5
    overlay0_viewport = "0, x, 0.5, 0.25"
    overlay0_descs = 3
    overlay0_desc0 = "overlay_next, 0.25, inf, RADIAL, -0.1, 0x1"
    overlay0_desc0_reach_x = 2
    overlay0_desc0_reach_left = 3
    overlay0_desc0_next_target = 2
    overlay0_desc1 = a,1,1,rect,1
    overlay0_desc2 = ABXY_area,0.5,0.5,rect,0.2,0.2
    overlay0_desc2_overlay = pad.png
    overlay0_desc2_up = start)");
  ASSERT_TRUE(skin);
  // The second desc has five fields, one too few, and counts as missing without stopping the third
  // from being read.
  EXPECT_THAT(skin->warnings, ElementsAre("Portrait has no base image: desc coordinates read as normalized",
                                          "Portrait is missing desc 1"));
  const SkinPage& page = skin->pages[0];
  EXPECT_EQ(std::tuple(page.aspect, page.aspectFromCfg, page.orient), std::tuple(9.0 / 16, false, Orient::portrait));
  EXPECT_EQ(page.viewport, (Rect{0, 0, 0.5, 0.25}));
  // The area becomes a nul control and eight sectors, in which a, b, y and start alternate with
  // the pairs of neighbours. The sector for up has start because of the _up line. The picture
  // belongs to just one control, so it is not drawn again for the sectors.
  EXPECT_EQ(bindsOf(page.controls), "overlay_next nul a a|b b y|b y y|start start a|start");
  const SkinControl& first = page.controls[0];
  // The infinite y falls back to 0.5, the negative range loses its sign, and 0x1 is read as
  // hexadecimal.
  EXPECT_EQ(std::tuple(first.x, first.y, first.rangeX, first.rangeY, first.rangeMod),
            std::tuple(0.25, 0.5, 0.1, 1, 1.5));
  // The order is up, down, left, right. reach_x sets both sides to 2, then reach_left replaces the
  // left one with 3.
  EXPECT_THAT(first.reach, ElementsAre(1, 1, 3, 2));
  EXPECT_EQ(first.nextTarget, SkinControl::Target("2"));
  EXPECT_EQ(page.controls[1].imagePath + page.controls[2].imagePath, "pad.png");

  // Writing and reading again must lose nothing that the native form can express.
  const auto again = OverlayConfig::parse(OverlayConfig::toRetroArchConfig(*skin));
  EXPECT_EQ(NativeSkin::serialize(*again), NativeSkin::serialize(*skin));
  EXPECT_EQ(NativeSkin::serialize(*NativeSkin::parseNative(NativeSkin::serialize(*skin))),
            NativeSkin::serialize(*skin));
}

TEST(OverlayFiles, AreWrittenWithOnlyWhatDiffersFromTheUsual) {
  SkinRecord skin = newSkin("x");
  // The line break in the name has to become a space, or the rest of the name would be read as a
  // page count of its own.
  skin.pages[0].name = "two\noverlays = 9";
  // Sizes here are full widths and the file holds halves: 4 becomes 2, and half of 1e-7 vanishes
  // at six decimals.
  skin.pages[0].controls = {newControl("Key:Space| A", {1 / 3.0, -1}, 4, 1e-7)};
  EXPECT_EQ(OverlayConfig::toRetroArchConfig(skin), R"(overlays = 1

overlay0_name = "two overlays = 9"
overlay0_full_screen = true
overlay0_normalized = true
overlay0_viewport = "0,0,1,0.5"
overlay0_descs = 1
overlay0_desc0 = "retrok_space|A,0.333333,-1,rect,2,0"
)");
}

// The counts come from the file, so they are capped before pages are made from them.
TEST(OverlayFiles, CannotAskForEndlessPagesOrDescs) {
  const auto skin = OverlayConfig::parse("overlays = 1e9\noverlay0_descs = 1e12");
  EXPECT_EQ(skin->pages.size(), SkinRecord::MOST_PAGES);
  EXPECT_THAT(skin->warnings[0], HasSubstr("too many"));
}

TEST(NativeSkins, WhatIsNoDataOrHasNoPagesIsRefused) {
  for (const auto& [text, message] : std::map<std::string, std::string>{
           {"return {pages = {}}", "skin.lua has no pages"},
           {"return {pages = {{}, 5}}", "page 2 is not a table"},
           {"return {pages = os.exit()}", "skin.lua does not parse: skin:"},
           {"\x1bLua", "skin.lua does not parse: skin: skin.lua must be Lua source, not bytecode"}})
    EXPECT_THAT(NativeSkin::parseNative(text).message(), StartsWith(message));
}

TEST(NativeSkins, FieldsOfTheWrongKindTakeTheirDefaults) {
  const auto skin = NativeSkin::parseNative(R"(return {pages = {
    {name = "portrait", orient = "any", anchor = "middle", alphaMod = " 0.5 ", image = 7, controls = {
      {w = -0.2, x = "1e999", sector = 2.7, nextTarget = 2}, "no control", {sector = 9, bind = {}}}},
    {name = "Main Landscape", controls = 3}, {}}})");
  ASSERT_TRUE(skin);
  const SkinPage& page = skin->pages[0];
  // An explicit "any" outweighs the orientation that the name suggests; the second page, which has
  // no such field, takes landscape from its name.
  EXPECT_EQ(std::tuple(pageOrient(page), page.anchor, page.imagePath), std::tuple(std::nullopt, "", ""));
  ASSERT_EQ(bindsOf(page.controls), "nul nul");
  const SkinControl& first = page.controls[0];
  // The width of -0.2 becomes a half range of 0.1, the overflowing x becomes 0.5, and sector 2.7
  // is cut to 2. The opacity, given as text on the page, passes down to the control. A sector of 9
  // is out of range and becomes 0.
  EXPECT_EQ(std::tuple(first.rangeX, first.x, first.sector, first.alphaMod), std::tuple(0.1, 0.5, 2, 0.5));
  // A number stays a number here, whereas the overlay format gives a target of text.
  EXPECT_EQ(first.nextTarget, SkinControl::Target(2.0));
  EXPECT_EQ(page.controls[1].sector, 0);
  EXPECT_EQ(skin->pages[1].orient, Orient::landscape);
  EXPECT_EQ(skin->pages[2].name, "page3");
}

Result<SkinRecord> package(const std::string& representations, const DeltaSkin::Reading& reading = {}) {
  return DeltaSkin::parse(
      R"({"gameTypeIdentifier": "public.tevashi.game.GBC", "representations": )" + representations + "}", reading);
}
// Wraps the members in a single portrait representation. Without a usable page the access to the
// result fails, so it suits valid members only.
SkinPage packagePage(const std::string& members, const DeltaSkin::Reading& reading = {}) {
  return package(R"({"iphone": {"standard": {"portrait": {)" + members + "}}}}", reading)->pages.at(0);
}

TEST(DeltaPackages, OfAnotherKindAreRefused) {
  // Trailing commas are tolerated, but the comma and brace inside a string must not be mistaken
  // for one. A message that speaks of missing representations means that the identifier was
  // accepted.
  for (const auto& [text, message] : std::map<std::string, std::string>{
           {"{", "info.json does not parse: "},
           {"3", "info.json does not parse: "},
           {"{}", "old GBA4iOS skin, not supported: info.json has no gameTypeIdentifier"},
           {R"({"gameTypeIdentifier": "x.GBA4iOS.y"})", "old GBA4iOS skin, not supported"},
           {R"({"gameTypeIdentifier": "Public.tevashi.game.gb"})",
            "not a Delta skin: unknown gameTypeIdentifier Public"},
           {R"({"gameTypeIdentifier": "org.somebody.delta.game.gbc"})", "info.json has no representations"},
           {R"({"a": ["]", "\",}"], "b": [1, 2 , ], "gameTypeIdentifier": "x.delta.game.gb",})",
            "info.json has no representations"},
           {R"({"gameTypeIdentifier": "public.tevashi.game.gb"})", "info.json has no representations"}})
    EXPECT_THAT(DeltaSkin::parse(text, {}).message(), StartsWith(message));
  EXPECT_EQ(package(R"({"iphone": {"portrait": {}}})").message(), "info.json has no usable representation");
}

TEST(DeltaPackages, EachOrientationTakesTheFirstDeviceThatHasIt) {
  const auto skin = package(R"({"IPAD": {"splitView": {"portrait": {}, "landscape": {"translucent": true}}},
    "iphone": {"Landscape": {"mappingSize": {"width": "200", "height": 100},
                             "screens": [{"outputFrame": {"x": 50, "width": 100, "height": 50}}]}}})");
  // The iphone comes first although the file lists IPAD before it. It has no portrait, so that one
  // comes from IPAD, whose landscape is not used.
  EXPECT_THAT(skin->warnings, ElementsAre("portrait has no mappingSize; assuming 320x240"));
  // A page of 320 by 240 is 375 high at a width of 500, which leaves 625 of the 1000 for the game
  // picture.
  EXPECT_EQ(pageViewport(skin->pages[0], {0, 0, 500, 1000})->rect, (Rect{0, 0, 500, 625}));
  EXPECT_EQ(skin->pages[1].viewport, (Rect{0.25, 0, 0.5, 0.5}));
  EXPECT_EQ(skin->pages[1].alphaMod, 1);
}

TEST(DeltaPackages, TakeTheSmallestArtworkThatIsWideEnough) {
  const std::string all = R"("assets": {"small": "s", "normal": "./M", "large": "l", "resizable": "r"})";
  EXPECT_EQ(packagePage(all).imagePath, "l");
  // Only m is listed as present. "./M" matches it despite its case and prefix, and the result
  // takes the listed name behind the folder.
  EXPECT_EQ(packagePage(all, {"in/", {"m"}, 700}).imagePath, "in/m");
  const SkinPage mixed = packagePage(R"("assets": {"medium": "m", "resizable": "r.PDF"})");
  EXPECT_EQ(mixed.imagePath + mixed.pdfPath, "m");
  EXPECT_EQ(packagePage(R"("assets": {"small": "a.pdf", "large": "b.pdf"})").pdfPath, "b.pdf");
  // Absolute paths and paths that climb out of the package give no picture.
  for (const std::string path : {"/assets/touch/a.png", "x/../../y"})
    EXPECT_EQ(packagePage(R"("assets": {"large": ")" + path + "\"}").imagePath, "");
}

TEST(DeltaPackages, ItemsBecomeControlsThatReachAsFarAsTheirEdgesSay) {
  const std::string frame = R"("frame": {"width": 100, "height": 100})";
  const SkinPage page =
      packagePage(R"("mappingSize": {"width": 400, "height": 400}, "extendedEdges": {"left": 10, "top": 50},
    "items": [{"inputs": ["a", "L", "MENU"], "mask": "Circle", "extendedEdges": {"top": "none"}, )" +
                  frame + R"(},
      {"inputs": {"y": "a", "x": "b"}, )" +
                  frame + R"(}, {"inputs": "a", "frame": {"width": 0, "height": 9}}, 7,
      {"inputs": {"up": "analogStickUp", "LEFT": "left"}, )" +
                  frame + "}]");
  // The last item has two directions and becomes the eight outer cells of a three by three grid,
  // row by row; cells without a direction are nul. The item of zero width and the 7 are dropped.
  EXPECT_EQ(bindsOf(page.controls), "a|menu_toggle b|a left|up up up left nul left nul nul");
  EXPECT_EQ(page.controls[0].shape, SkinControl::Shape::radial);
  // Half the frame is 50 wide, so an edge of 10 gives (50 + 10) / 50 = 1.2. The item's own "none"
  // cancels the page's top edge.
  EXPECT_THAT(page.controls[0].reach, ElementsAre(1, 1, 1.2, 1));
  // A grid cell has a half size of 16.67: the top edge gives (16.67 + 50) / 16.67 = 4 and the left
  // one 1.6. The edges extend only cells on that side, so the middle cell of the top row gets just
  // the 4.
  EXPECT_THAT(page.controls[2].reach, ElementsAre(4, 1, testing::DoubleNear(1.6, 1e-9), 1));
  EXPECT_THAT(page.controls[3].reach, ElementsAre(4, 1, 1, 1));
  EXPECT_EQ(pressedAt(page, {0, 0, 400, 400}, {50, 50}), "a menu b a");
}

TEST(DeltaPackages, AreWrittenWithTheFirstPageOfEachOrientation) {
  SkinRecord skin = newSkin("mine");
  auto& controls = skin.pages[0].controls = {newControl("a|reset|toggle_fast_forward", {0.5, 0.5}, 0.2, 0.1),
                                             newControl("key:x", {}, 1, 1), newControl("nul", {}, 1, 1)};
  controls[0].reach[Button::left] = 1.2;
  controls[2].imagePath = "lamp.png";
  // Adding a page may move the existing ones, so the reference to the controls must not be used
  // after this.
  skin.pages.push_back({.name = "second", .aspect = 0.5, .orient = Orient::any});
  const auto built = DeltaSkin::build(skin);
  EXPECT_THAT(built->warnings, ElementsAre("per-button art is dropped: Delta keeps all art in one image"));
  // The middle of a 1080 by 1920 page is (540, 960); half of 216 by 192 off gives the corner (432,
  // 864). A left reach of 1.2 is 0.2 times 108, rounded to 22. Reset, the key and the decoration
  // do not appear among the items.
  EXPECT_EQ(
      Json::encode(built->info.table("representations"_n).table("iphone"_n).get("edgeToEdge"_n)),
      R"({"portrait":{"extendedEdges":{"bottom":0,"left":0,"right":0,"top":0},"items":[{"extendedEdges":{"left":22},)"
      R"("frame":{"height":192,"width":216,"x":432,"y":864},"inputs":["a","toggleFastForward"]}],)"
      R"("mappingSize":{"height":1920,"width":1080},"screens":[{"inputFrame":{"height":144,"width":160,"x":0,"y":0},)"
      R"("outputFrame":{"height":960,"width":1080,"x":0,"y":0}}],"translucent":false}})");
}

TEST(PdfImages, TheLargestJpegIsTakenWhole) {
  const std::string small = plainJpeg(8, 8), large = jpegWithThumbnail(32, 16);
  const auto found = [](const std::string& objects) {
    const std::string document = "%PDF-1.4\n" + objects;
    const auto raster = PdfImage::extract(document);
    return raster ? std::string(raster->data) : raster.message();
  };
  // Both objects claim 10000 pixels, so the claimed sizes cannot decide between them.
  const std::string jpeg = "/Filter /DCTDecode ";
  EXPECT_EQ(found(pdfImage(jpeg + "/Width 100 /Height 100", small) + pdfImage(jpeg + "/Width 200 /Height 50", large)),
            large);
  // "900 0 R" refers to another object and is not a width of 900, so the object with a readable
  // size wins.
  EXPECT_EQ(found(pdfImage(jpeg + "/Width 900 0 R /Height 900", large) +
                  pdfImage("/Filter[/DCTDecode]/Width 2/Height 2", small)),
            small);
  // Without image objects the bytes themselves are searched. The end of the thumbnail must not be
  // taken for the end of the large picture.
  EXPECT_EQ(found("no objects " + large + small), large);
  EXPECT_EQ(found(pdfImage("/Filter /FlateDecode", "x")), "no extractable image");
  EXPECT_EQ(PdfImage::extract(small).message(), "not a pdf");

  EXPECT_NEAR(PixelData::decode(large)->at(31, 15).blue, 200, 3);
  EXPECT_FALSE(PixelData::decode(large.substr(0, large.size() - 12)));
  std::string huge = small;
  // Behind the frame marker come two bytes of length and one of precision, then height and width
  // with two bytes each. Both become 16383, far more than the data holds.
  huge.replace(huge.find("\xFF\xC0") + 5, 4, "\x3F\xFF\x3F\xFF");
  EXPECT_THAT(PixelData::decode(huge).message(), HasSubstr("too many pixels"));
}

TEST(SkinZips, HaveTheStandardLayout) {
  EXPECT_EQ(SkinZip::encode({}), "PK\5\6" + std::string(18, 0));
  const std::string archive = SkinZip::encode({{"overlay.cfg", "abc"}});
  // 44 bytes for the local header with name and data (30 + 11 + 3), 57 for the directory entry (46
  // + 11) and 22 for the end record. The checksum of "abc" lies at offset 14, lowest byte first.
  EXPECT_EQ(archive.size(), 123u);
  EXPECT_EQ(archive.substr(14, 4), "\xC2\x41\x24\x35");
  EXPECT_EQ(archive.substr(44, 4), "PK\1\2");
}

}  // namespace
}  // namespace kirvane
