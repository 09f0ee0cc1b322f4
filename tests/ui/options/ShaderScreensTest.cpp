/*
 * Runs the shader list, its parameter page and the preset download against real files and a local
 * HTTP peer. A preset in the list has to be converted before it can be chosen, and the chosen one
 * is stored in the options and activated for its slot. The download asks the peer for an archive,
 * unpacks it among the presets and remembers its ETag once that has worked. Presets on disk and
 * the active chain outlive a game, so the fixture removes both after each test.
 */
#include "display/ShaderFX.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestHost.h"
#include "support/TestPresets.h"
#include "support/WidgetTest.h"
#include "support/peers/HttpPeer.h"
#include "ui/Screens.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {
namespace {

struct ShaderScreens : WidgetTest {
  ~ShaderScreens() override {
    ShaderFX::deactivate();
    std::filesystem::remove_all(*PresetLibrary::presetDir());
  }
  void put(const std::string& path, std::string_view bytes) {
    must(Files::game().createFolder(parentOf(path)));
    must(Files::game().write(path, bytes));
  }
  // The entries' names already start with shaders/, so they serve as paths as they are.
  void copyPresetsIn() {
    for (const ZipEntry& file : testPresets("shaders/")) put(file.name, file.bytes);
  }
  ListMenu& list() { return *objectOf<ListMenu>(top()); }
  // Marks the current row with > and puts the right-hand text, if there is one, after an equals
  // sign.
  std::string rows() {
    std::string all;
    for (const ListMenuItem& row : list().items())
      all += (row.is(list().current()) ? ">" : "") + row.label() + (row.right() ? "=" + *row.right() : "") + "|";
    return all;
  }
  // A request that carries an ETag gets 304 without a body. The archive is captured by value
  // because the handler is called long after this function has returned.
  void serve(const std::string& archive) {
    peer.answer("/all.zip", [archive](const HttpPeer::Request& request) {
      return request.headers.contains("if-none-match") ? HttpPeer::Reply{304}
                                                       : HttpPeer::Reply{200, archive, {{"ETag", "\"1\""}}};
    });
  }
  // Gives what the last row says afterwards.
  std::string download() {
    list().set("index"_n, list().items().length());
    press("A");
    const auto said = [&] { return list().items().at(list().items().length()).right().value_or(""); };
    // Each try presses "." to let the game run on, then looks at the row again; a text that starts
    // with dots means that the download is still under way.
    EXPECT_TRUE(eventually([&] { return press("."), !said().starts_with("..."); }));
    return said();
  }

  // Has to be declared before addresses, whose initializer asks it for its URL.
  HttpPeer peer;
  TempAddresses addresses{{.shaderArchive = peer.url("/all.zip")}};
};

TEST_F(ShaderScreens, ConvertChooseAndSwitchOff) {
  copyPresetsIn();
  put("shaders/broken.slangp", "shaders = 1");
  // The first A fails on broken, s does nothing there, and two steps down lead to lcd3x, which the
  // second A converts. A row with neither FAILED nor CONVERT is ready to be chosen.
  Screens::push(game, "ShaderFXScreen", {"secondary"});
  press("dAsddA");
  EXPECT_EQ(rows(), "OFF|broken=FAILED|dot=CONVERT|>lcd3x|passes=CONVERT|plain=CONVERT|DOWNLOAD SHADERS|");
  EXPECT_TRUE(game.optionsWritten == 0 && !ShaderFX::active()) << "converting is not choosing";
  const PixelData picker = frame();
  press("s");
  EXPECT_TRUE(looksLike(sheetOf({picker, frame()}), "ui/shader-screens"));

  // B leaves the parameter page and A, now on a converted preset, chooses it and closes the list.
  press("BA");
  EXPECT_TRUE(top().absent() && ShaderFX::active("secondary") && !ShaderFX::active("main"));
  EXPECT_EQ(game.options().get("shaderfxSecondary"_n).text(), "lcd3x.slangp");
  Screens::push(game, "ShaderFXScreen", {"secondary"});
  EXPECT_EQ(list().current().label(), "lcd3x");
  press("uuuA");
  EXPECT_TRUE(game.options().get("shaderfxSecondary"_n).absent() && !ShaderFX::active() && game.optionsWritten == 2);
}

TEST_F(ShaderScreens, StepStopWrapAndResetParameters) {
  copyPresetsIn();
  Screens::push(game, "ShaderFXScreen");
  // The first A converts lcd3x, the second chooses it, so its chain is running while the
  // parameters change.
  press("ddAA");
  Screens::push(game, "ShaderFXScreen");
  press("s");
  // Each entry goes on from the one before. A and r both add a step, but at the upper end r stops
  // while A goes round: seven steps of 0.1 take 0.3 to 1.0, r stays there, and A gives 0.0. Three
  // steps of 0.125 down give -0.375. s resets the current row alone, and S with the first answer
  // resets nothing.
  for (const auto& [buttons, shown] : std::initializer_list<std::pair<const char*, const char*>>{
           {"", ">Gaps=0.3|Warmth=0.0|"},
           {"AAAAAAA", ">Gaps=1.0|Warmth=0.0|"},
           {"r", ">Gaps=1.0|Warmth=0.0|"},
           {"A", ">Gaps=0.0|Warmth=0.0|"},
           {"ldlll", "Gaps=0.0|>Warmth=-0.375|"},
           {"us", ">Gaps=0.3|Warmth=-0.375|"},
           {"rSA....................", ">Gaps=0.4|Warmth=-0.375|"}}) {
    press(buttons);
    EXPECT_EQ(rows(), shown) << buttons;
  }
  EXPECT_EQ(frame({320, 288}).at(319, 1).red, 159) << "the running chain has the value";
  const int written = game.optionsWritten;
  press("SuA....................");
  EXPECT_EQ(spelled(game.options().get("shaderfxParams"_n)),
            spelled(literal("{['lcd3x.slangp'] = {GAPS = 0.3, WARMTH = 0}}")));
  // Resetting both parameters is a single write.
  EXPECT_EQ(game.optionsWritten, written + 1);

  // The page reads the converted file each time it opens, so a damaged one leaves it empty with
  // one line in the log.
  put("shaders/lcd3x.quenvik-shaderfx.json", "{");
  press("Bs");
  EXPECT_TRUE(rows().empty() && timesLogged("ShaderFXParamsScreen: lcd3x.slangp: no cached artifact") == 1);
}

TEST_F(ShaderScreens, ADownloadCountsOnlyOnceItIsInstalledWhole) {
  const std::string archive = zipOf(testPresets("handheld/"));
  put("shaders/own.slangp", "");
  Screens::push(game, "ShaderFXScreen");
  // The peer has no answer for the archive yet.
  EXPECT_EQ(download(), "FAILED");
  serve(archive.substr(0, archive.size() / 2));
  EXPECT_EQ(download(), "FAILED");
  EXPECT_EQ(timesLogged("install failed: could not open the downloaded archive"), 1);

  serve(archive);
  // A file stands where the archive needs a folder, so unpacking fails although the download was
  // complete.
  put("shaders/handheld/sources", "in the way");
  EXPECT_EQ(download(), "FAILED");
  must(Files::game().remove("shaders/handheld/sources"));

  press("A");
  game.stack().pop();  // too early
  ASSERT_TRUE(eventually([] { return !Fetch::busy(); }));
  Screens::push(game, "ShaderFXScreen");
  // An empty text means that it was installed. Had one of the failed or abandoned attempts kept
  // its ETag, the peer would have answered 304 and nothing would have been unpacked.
  EXPECT_EQ(download(), "");
  // The player's own preset survives the installation.
  EXPECT_EQ(rows(), "OFF|dot=CONVERT|lcd3x=CONVERT|own=CONVERT|passes=CONVERT|>DOWNLOAD SHADERS|");
  EXPECT_FALSE(Files::game().info("shaderfx_buildbot.zip"));
  EXPECT_EQ(download(), "UP TO DATE");
}

TEST_F(ShaderScreens, WithoutAnAddressTheDownloadFailsAndSaysWhy) {
  // Replaces the addresses that the fixture has set, so the request fails before it reaches the
  // peer.
  Addresses::use({});
  Screens::push(game, "ShaderFXScreen");
  EXPECT_EQ(download(), "FAILED");
  EXPECT_THAT(Logger::history().back(), testing::HasSubstr("buildbot download failed: missing url"));
}

}  // namespace
}  // namespace kirvane
