/*
 * Sends small skins of three formats through installing, listing, loading, drawing, exporting and
 * deleting, inside a temporary game folder. Entries are packed with SkinZip, installed through
 * SkinArchives and loaded by id through SkinLibrary; the result is then compared by what it
 * presses or shown in a TouchSkin. Files put straight into the skins folder stand for what a
 * player copies there by hand, past the checks of an install. Later steps of a test build on what
 * earlier ones left in that folder.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "base/Random.h"
#include "host/Process.h"
#include "input/skins/SampleSkins.h"
#include "input/skins/SkinArchives.h"
#include "input/skins/SkinFiles.h"
#include "input/skins/SkinLibrary.h"
#include "input/skins/SkinZip.h"
#include "input/skins/TouchSkin.h"
#include "support/TempFolder.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Entries = std::vector<SkinZip::Entry>;

// Lua turns the doubled backslash into a single one, so the path has to be normalised before it
// matches the entry img/back.png. The page and its second control name the same picture, which the
// caching and export tests rely on.
const std::string NATIVE = R"(return {name = "Mine", pages = {{name = "portrait", image = "./img\\back.png",
  viewport = {h = 0.5}, controls = {{bind = "a|b", x = 0.75, y = 0.75, w = 0.3, h = 0.2, shape = "radial", reachLeft = 1.5},
  {bind = "menu_toggle", x = 0.2, y = 0.6, w = 0.2, h = 0.1, image = "./img\\back.png"}}}}})";
// The first button is given in pixels of the 90 by 160 back.png, so 45,120 means 0.5,0.75 and
// cannot be placed without that picture. The second is normalised and needs no picture.
const std::string OVERLAY = R"(overlays = 1
  overlay0_name = portrait
  overlay0_overlay = back.png
  overlay0_viewport = 0,0,1,0.5
  overlay0_descs = 2
  overlay0_desc0 = start,45,120,rect,9,16
  overlay0_desc1 = left|up,0.2,0.6,radial,0.15,0.1
  overlay0_desc1_normalized = true)";
// The artwork is named ART.pdf while the archive holds in/art.pdf, so finding it must ignore case
// and the enclosing folder. The second item leaves out its x.
const std::string PACKAGE = R"({"gameTypeIdentifier": "com.quillendor.delta.game.gbc", "representations": {"iphone":
  {"standard": {"portrait": {"assets": {"resizable": "ART.pdf"}, "mappingSize": {"width": 90, "height": 160},
  "gameScreenFrame": {"width": 90, "height": 80}, "items": [{"inputs": ["select"], "frame": {"x": 60, "y": 90, "width": 25, "height": 20}},
  {"inputs": {"up": "up", "down": "down", "left": "left", "right": "right"}, "frame": {"y": 100, "width": 54, "height": 48}}]}}}}})";

// DCTDecode is the PDF filter for JPEG data, so the bytes passed in become the page's picture.
// Text or a cut JPEG gives a package whose artwork cannot be shown.
Entries packageWith(const std::string& jpeg) {
  return {{"in/info.json", PACKAGE}, {"in/art.pdf", "%PDF-1.4\n" + pdfImage("/Filter /DCTDecode", jpeg)}};
}
std::map<std::string, Entries> samples() {
  return {{"native.zip", {{"skin.lua", NATIVE}, {"img/back.png", plainPng(90, 160)}}},
          {"overlay.ZIP", {{"zz.cfg", ""}, {"pad.cfg", OVERLAY}, {"back.png", plainPng(90, 160)}}},
          {"package.deltaskin", packageWith(jpegWithThumbnail(90, 160))}};
}

class Skins : public testing::Test {
 protected:
  Skins() { TestWindow::open(); }
  // Gives the id on success and the error message on failure, so that one string comparison covers
  // both. The id can differ from the file name, so later calls should use the one returned.
  static std::string install(const std::string& name, const Entries& entries) {
    const auto installed = SkinArchives::installArchive(name, SkinZip::encode(entries));
    return installed ? installed->id : installed.message();
  }
  static std::string listed() {
    return joinedBy(" ", SkinLibrary::list(), [](const SkinListEntry& entry) { return entry.root; });
  }
  // Runs the system's unzip, so that exported archives are judged by a reader other than SkinZip.
  // Here -t checks the contents and -Z1 lists the names, one per line.
  std::string unzip(const std::string& option, const std::string& path) {
    const auto end = runProcess({"unzip", option, files.saves.pathOf(path)});
    EXPECT_EQ(end->status, 0) << end->output;
    return end->output;
  }
  TempGameFiles files;
};

// On a window of another shape than the page, so that a lost picture or aspect shows.
std::string pressMap(const SkinRecord& skin) {
  std::string map;
  // Samples 31 by 41 points, row by row. A point that presses nothing still adds its comma, so a
  // button that has merely moved changes the string too.
  for (double y = 3.3; y < 800; y += 19.7)
    for (double x = 3.3; x < 600; x += 19.7) map += pressedAt(skin.pages[0], {0, 0, 600, 800}, {x, y}) + ",";
  return map;
}

TEST_F(Skins, PressTheSameButtonsAfterAJourneyThroughEachFormat) {
  for (const auto& [name, entries] : samples()) {
    const auto original = SkinLibrary::select(install(name, entries));
    ASSERT_TRUE(original) << original.message();
    // Without this, two skins that press nothing would count as equal further down.
    EXPECT_THAT(pressMap(*original), testing::ContainsRegex("a b|start|select"));
    for (SkinFormat format : {SkinFormat::native, SkinFormat::retroarch, SkinFormat::delta}) {
      const auto written = SkinArchives::exportAs(format, *original);
      SCOPED_TRACE(written->path);
      EXPECT_THAT(written->missing, ElementsAre());
      unzip("-t", written->path);
      // Each export comes back under the same .zip name, so its format has to be recognised from
      // the contents.
      const auto back = SkinArchives::installArchive("again.zip", *files.saves.read(written->path));
      ASSERT_TRUE(back);
      const auto again = SkinLibrary::select(back->id);
      EXPECT_EQ(again->format, format);
      EXPECT_TRUE(again->pages[0].image);
      EXPECT_EQ(pressMap(*again), pressMap(*original));
    }
  }
  // A native export writes skin.lua and carries the original pad.cfg along, while a native skin
  // exported as an overlay leaves its skin.lua behind. The picture is packed once although a page
  // and a control both use it.
  EXPECT_EQ(unzip("-Z1", "skins/_export/overlay-export.zip"), "skin.lua\nback.png\npad.cfg\n");
  EXPECT_EQ(unzip("-Z1", "skins/_export/native-retroarch.zip"), "overlay.cfg\nimg/back.png\n");
}

TEST_F(Skins, OfThePlayerHideShippedOnesOnlyWhenTheyAreSkins) {
  // An archive without a skin file must not hide the bundled tidepool, the export folder is no
  // skin, and "...zip" would leave ".." as an id. In the folder that holds both kinds, skin.lua
  // wins over the .cfg.
  files.saves.put("skins/tidepool.zip", SkinZip::encode({{"a.png", "x"}}));
  files.saves.put("skins/_export/skin.lua", NATIVE);
  files.saves.put("skins/...zip", SkinZip::encode({{"skin.lua", NATIVE}}));
  files.saves.put("skins/both/overlay.cfg", OVERLAY);
  files.saves.put("skins/both/skin.lua", NATIVE);
  EXPECT_EQ(listed(), "skins/both assets/skins/tidepool");
  EXPECT_EQ(SkinLibrary::select("both")->name, "Mine");
  // Holding a .cfg is enough to be listed and to hide the bundled skin. The missing picture only
  // shows on loading, where the pixel coordinates cannot be converted without it.
  files.saves.put("skins/tidepool.zip", SkinZip::encode({{"layout.cfg", OVERLAY}}));
  EXPECT_EQ(listed(), "skins/both skins/_mounted/tidepool");
  EXPECT_EQ(SkinLibrary::select("tidepool").message(),
            "could not read back.png, which portrait measures its coordinates against");
  EXPECT_EQ(SkinLibrary::select("none").message(), "no skin none");
}

TEST_F(Skins, ThatAreRefusedLeaveTheEarlierOneAndNothingElse) {
  const Entries good = samples()["native.zip"];
  // Folders are dropped at either kind of slash, leading underscores go, and the space and
  // brackets become underscores. The plain name on the next line therefore leads to the same id,
  // which lets the refused archives aim at this installed skin.
  ASSERT_EQ(install("C:\\down/__My Skin (1).zip", good), "My_Skin__1_");
  // Ends in a proper JPEG end marker although most of the picture data may be gone, so looking for
  // the marker alone would accept it.
  const std::string name = "My Skin (1).zip", cutJpeg = plainJpeg(90, 160).substr(0, 640) + "\xFF\xD9";
  Entries crowd = good;
  // Empty entries add hardly any bytes, so it is their number that has to be limited.
  for (int number = 0; number < 10'000; number++) crowd.push_back({std::to_string(number), ""});
  const std::tuple<std::string, Entries, std::string> cases[] = {
      {"old.GBAskin", good, "old GBA4iOS skin, not supported"},
      {"skin.rar", good, "not a .zip or .deltaskin"},
      {"...zip", good, "not a .zip or .deltaskin"},
      {"..zip", good, "not a .zip or .deltaskin"},
      {"tidepool.zip", {{"a.png", "x"}}, "no skin.lua, .cfg or info.json inside tidepool.zip"},
      {name, {{"a.png", "x"}}, "no skin.lua, .cfg or info.json inside My_Skin__1_.zip"},
      {"crowd.zip", crowd, "crowd.zip holds too many files"},
      {name, packageWith("drawn with lines"), SkinArchives::PDF_ONLY_MESSAGE},
      {name, packageWith(cutJpeg), SkinArchives::PDF_ONLY_MESSAGE}};
  for (const auto& [given, entries, message] : cases) {
    EXPECT_EQ(install(given, entries), message);
    EXPECT_THAT(files.saves.list("skins"), ElementsAre("My_Skin__1_.zip"));
    EXPECT_EQ(SkinLibrary::select("My_Skin__1_")->name, "Mine");
  }
  // An archive that does hold a skin file is installed even if the skin cannot be read. The reason
  // is handed back as its fault, and the skin can still be found.
  const auto broken = SkinArchives::installArchive("broken.zip", SkinZip::encode({{"a.cfg", ""}}));
  EXPECT_EQ(broken->fault, "no overlays");
  EXPECT_TRUE(SkinLibrary::find("broken"));
}

// The artwork is a JPEG, and where the game goes it is as white as everywhere.
TEST_F(Skins, OfOpaqueArtworkLeaveTheGameFreeAndKeepTheirOnlyPageInAWideWindow) {
  const auto skin = SkinLibrary::select(install("package.deltaskin", samples()["package.deltaskin"]));
  ASSERT_TRUE(skin) << skin.message();
  TouchSkin shown;
  shown.setActive(std::make_shared<SkinRecord>(*skin));
  // At the page's own size, drawn pixels are page pixels. The game's frame is the upper 90 by 80,
  // so (45, 40) must stay transparent and (45, 120) must be painted.
  shown.setSurface({0, 0, 90, 160});
  const PixelData upright = TestWindow::draw([&] { EXPECT_TRUE(shown.draw(1)); });
  EXPECT_EQ(upright.at(45, 40).alpha, 0);
  EXPECT_GT(upright.at(45, 120).blue, 150);
  shown.setSurface({0, 0, 160, 90});
  EXPECT_EQ(shown.page()->name, "portrait");
  EXPECT_TRUE(shown.viewport({160, 90}));
}

TEST_F(Skins, SayWhichPageOrPictureCannotBeShown) {
  std::string both = PACKAGE;
  const std::string bare =
      R"("landscape": {"assets": {"resizable": "LINES.pdf"}, "mappingSize": {"width": 160, "height": 90}}, )";
  // The landscape page goes in before the portrait one, so merely taking the first page would show
  // the wrong one.
  both.insert(both.find("\"portrait\""), bare);
  Entries package = packageWith(plainJpeg(90, 160));
  package[0].data = both;
  package.push_back({"in/lines.pdf", "%PDF-1.4\ndrawn with lines"});
  const auto skin = SkinLibrary::select(install("package.deltaskin", package));
  ASSERT_TRUE(skin) << skin.message();
  EXPECT_THAT(skin->warnings, ElementsAre("its landscape page has no artwork that can be shown"));
  TouchSkin shown;
  shown.setActive(std::make_shared<SkinRecord>(*skin));
  // A wide window would choose landscape, but a page whose artwork is missing is passed over for
  // one that can be shown. It still stays in the record.
  shown.setSurface({0, 0, 160, 90});
  EXPECT_EQ(skin->pages.size(), 2u) << "the studio may give it some";
  EXPECT_EQ(shown.page()->name, "portrait");
  shown.setSurface({0, 0, 90, 160});
  EXPECT_EQ(shown.page()->name, "portrait");

  // Normalised coordinates need no picture, so one that lies outside the skin's folder costs a
  // warning and not the whole skin.
  files.saves.put("skins/outside/overlay.cfg",
                  "overlays = 1\noverlay0_overlay = ../img/pad.png\noverlay0_normalized = true");
  const auto outside = SkinLibrary::select("outside");
  ASSERT_TRUE(outside) << outside.message();
  EXPECT_THAT(outside->warnings, testing::Contains("some of its pictures are not there, such as ../img/pad.png"));
}

TEST_F(Skins, TakeNoOthersNameAndShowTheirNewPicturesWhenReplacedByHand) {
  const Entries wide{{"skin.lua", NATIVE}, {"img/back.png", plainPng(40, 10)}};
  install("mine.zip", samples()["native.zip"]);
  const auto before = SkinLibrary::select("mine");
  // Two loads share one picture object, even between a page and a control, which is why replaced
  // files need the check further down.
  EXPECT_EQ(SkinLibrary::select("mine")->pages[0].image, before->pages[0].controls[1].image);
  // The name is taken by a different skin, so this one becomes mine_2. Installing the same
  // contents again, even under the other extension, finds mine_2 and does not go on to mine_3.
  EXPECT_EQ(install("mine.zip", wide) + install("mine.zip", wide) + install("mine.deltaskin", wide),
            "mine_2mine_2mine_2");
  EXPECT_NE(SkinLibrary::select("mine")->pages[0].aspect, 4);
  // Written past the installer, so only loading can notice the change. The new picture is 40 by
  // 10, hence the aspect of 4; a picture kept from before would give the old one.
  files.saves.put("skins/mine.zip", SkinZip::encode(wide));
  EXPECT_EQ(SkinLibrary::select("mine")->pages[0].aspect, 4);
  EXPECT_TRUE(SkinArchives::remove("mine"));
  EXPECT_FALSE(Files::game().info("skins/_mounted/mine/skin.lua"));
}

TEST_F(Skins, ReachNoForeignFileAndPassNoneOn) {
  files.saves.put("secret.png", plainPng(2, 2));
  files.saves.put("assets/planted.png", plainPng(2, 2));
  // Creates the folder so that the links can be placed in it; the real contents follow below.
  files.saves.put("skins/nosy/skin.lua", "");
  std::filesystem::create_symlink("../../secret.png", files.saves.pathOf("skins/nosy/link.png"));
  std::filesystem::create_directory_symlink("../..", files.saves.pathOf("skins/nosy/up"));
  // Only the last path names a bundled picture. The others go through links, climb out of the
  // folder, are absolute, or name a file planted in an assets folder among the saves.
  const std::vector<std::string> paths{"link.png",
                                       "up/secret.png",
                                       "/secret.png",
                                       "../../secret.png",
                                       "/" + files.saves.pathOf("secret.png"),
                                       "/assets/../secret.png",
                                       "/assets/planted.png",
                                       "/assets/touch/a.png"};
  const auto control = [](const std::string& path) { return "{image = '" + path + "'}"; };
  files.saves.put("skins/nosy/skin.lua", "return {pages = {{controls = {" + joinedBy(",", paths, control) + "}}}}");
  auto skin = SkinLibrary::select("nosy");
  for (const SkinControl& each : skin->pages[0].controls) EXPECT_EQ(!!each.image, each.imagePath == paths.back());
  const auto written = SkinArchives::exportAs(SkinFormat::native, *skin);
  // Even the bundled picture, which did load, is reported as missing and not packed: a skin passes
  // on only pictures of its own.
  EXPECT_EQ(written->missing, paths);
  EXPECT_EQ(unzip("-Z1", written->path), "skin.lua\n");
  EXPECT_EQ(SkinArchives::saveTo(*skin, "copy")->missing, paths);
  EXPECT_THAT(files.saves.list("skins/copy"), ElementsAre("skin.lua"));
  for (const char* id : {"", ".", "..", "../x", "_export"})
    EXPECT_EQ(SkinArchives::saveTo(*skin, id).message(), "no skin id");
}

TEST_F(Skins, ThatWouldSwellAreRefusedOrCutDown) {
  const auto times = [](int count, const std::string& text) { return joinedBy("", std::vector(count, text)); };
  const auto native = [](const std::string& controls) { return "return {pages = {{controls = {" + controls + "}}}}"; };
  std::string spellings;
  // Forty spellings of one path, from big to thirty-nine times ./ before it. Read once per
  // spelling, the 8 MiB file would come to 320 MiB.
  for (int depth = 0; depth < 40; depth++) spellings += "{image = '" + times(depth, "./") + "big'},";
  files.saves.put("skins/heavy/skin.lua", native(spellings));
  files.saves.put("skins/heavy/big", std::string(8 << 20, 0));
  EXPECT_EQ(SkinLibrary::select("heavy").message(), "the pictures of heavy are too large");
  files.saves.put("skins/crowded/skin.lua", native(times(2000, "{},")));
  EXPECT_EQ(SkinLibrary::select("crowded").message(), "page 1 has too many controls");
  files.saves.put("skins/long/skin.cfg", "overlays = 1" + std::string(5 << 20, '\n'));
  EXPECT_EQ(SkinLibrary::select("long").message(), "the overlay file is too large");

  // From here on skins load, but cut down: neither a name of 36,000 letters nor 500 buttons
  // without a definition may swell the last warning, and 9,000 binds leave fewer than 100 keys.
  files.saves.put("skins/wordy/skin.cfg", "overlays = 1\noverlay0_descs = 500\noverlay0_name = " + times(9000, "name"));
  EXPECT_LT(SkinLibrary::select("wordy")->warnings.back().size(), 2000u);
  files.saves.put("skins/busy/skin.lua", native("{bind = '" + times(9000, "key:f1|") + "'}"));
  EXPECT_LT(SkinLibrary::select("busy")->pages[0].controls[0].keys.size(), 100u);
}

TEST_F(Skins, ThatShipAreCopiedBeforeTheyChangeAndNeverDeleted) {
  EXPECT_EQ(SkinArchives::remove("tidepool").message(), "bundled skins cannot be deleted");
  auto skin = SkinLibrary::select("tidepool");
  // Makes portrait.png a folder, so the copy cannot write its picture there and has to report just
  // that one.
  files.saves.put("skins/tidepool/portrait.png/in the way", "");
  EXPECT_EQ(SkinArchives::importImage(*skin, "..", "x").message(), "bad file name");
  EXPECT_THAT(SkinArchives::saveTo(*skin, "tidepool")->missing, ElementsAre("portrait.png"));
  EXPECT_TRUE(SkinArchives::remove("tidepool"));

  // With the player's copy gone, the id leads to the bundled skin again. Importing a picture
  // copies it first, so landscape.png turns up next to the new one.
  skin = SkinLibrary::select("tidepool");
  EXPECT_EQ(*SkinArchives::importImage(*skin, "../my art.png", plainPng(2, 2)), "img/.._my_art.png");
  EXPECT_THAT(SkinFiles::listImages("skins/tidepool"), testing::IsSupersetOf({"img/.._my_art.png", "landscape.png"}));
  EXPECT_TRUE(SkinArchives::remove("tidepool"));
  EXPECT_THAT(files.saves.list("skins"), ElementsAre());
}

TEST_F(Skins, ThatAreCutOrGarbledDoNoHarm) {
  // The fixed seed repeats the same damage on each run.
  Random random(10);
  const auto garbled = [&](std::string bytes) {
    const size_t at = random.below(static_cast<int>(bytes.size()));
    const char* const INSERTS[] = {"1e308", "-", "e-320", "\"", "{", "\xFF\xD9", "0"};
    // One time in four the bytes are cut, keeping at least one; otherwise a fragment is inserted.
    // The bytes must not be empty, as the position is drawn from their length.
    return random.below(4) == 0 ? bytes.substr(0, at + 1) : bytes.insert(at, INSERTS[random.below(std::size(INSERTS))]);
  };
  for (const auto& [name, entries] : samples()) {
    const std::string id = install(name, entries);
    for (int round = 0; round < 30; round++) {
      Entries changed = entries;
      if (std::string& data = changed[random.below(static_cast<int>(changed.size()))].data; !data.empty())
        data = garbled(data);
      const std::string archive = SkinZip::encode(changed);
      // Every fifth round damages the packed archive as well. In the others it stays well-formed,
      // so the damage inside reaches the readers of the skin.
      const auto installed = SkinArchives::installArchive(name, round % 5 ? archive : garbled(archive));
      EXPECT_TRUE(installed || !installed.message().empty());
      // After a refusal or a fault the undamaged skin is loaded instead, which must have survived
      // the attempt.
      auto skin = SkinLibrary::select(installed && installed->fault.empty() ? installed->id : id);
      ASSERT_TRUE(skin) << skin.message();
      TouchSkin shown;
      shown.setActive(std::make_shared<SkinRecord>(*skin));
      TestWindow::draw([&] { shown.draw(1); });
      pageViewport(skin->pages[0], {0, 0, 600, 800});
    }
  }
}

}  // namespace
}  // namespace kirvane
