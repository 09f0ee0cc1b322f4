/*
 * Tests the vannor functions that mods get for graphics, fonts, images, sound and events, by
 * running Lua and looking at the effect outside of it. Drawings are read back as pixels, sounds as
 * mixed samples, and pushed events from the host's queue. The fixture makes assets come from the
 * test's disk and leaves g, two and green as Lua globals, which the sources in the tests rely on.
 */
#include "ModSession.h"
#include "base/Arguments.h"
#include "base/text/Format.h"
#include "core/Assets.h"
#include "host/DiskFiles.h"
#include "host/Event.h"
#include "host/sound/Sound.h"
#include "input/EventCalls.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

// NOTHING is fully transparent, so it marks places that were not drawn on, which black would not.
constexpr Pixel RED{255, 0, 0}, GREEN{0, 255, 0}, BLUE{0, 0, 255}, NOTHING{0, 0, 0, 0};

struct VannorTest : ModServicesTest {
  // The picture is red on the left and green on the right, so that a flip or a wrong part of it
  // shows. green selects its right pixel.
  VannorTest() {
    TestWindow::open();
    Assets::readFrom(&disk);
    PixelData two(2, 1, RED);
    two.set(1, 0, GREEN);
    disk.put("mods/demo/two.png", two.encodePng());
    session.run("g = vannor.graphics two = g.newImage('mods/demo/two.png') green = {x = 1, y = 0, w = 1, h = 1}");
  }
  // This runs before the base class is torn down, so the assets let go of the disk while it still
  // exists.
  ~VannorTest() override { Assets::readFrom(nullptr); }
};

TEST_F(VannorTest, DrawsWhatItIsTold) {
  // Each source is drawn on a strip of 4 by 1 pixels. A scale of -2 from x = 4 spreads red over 3
  // and 2 and green over 1 and 0, hence green, green, red, red. The scissor leaves pixels 1 and 2,
  // and the rectangle covers 0 and 1, so just pixel 1 turns red. In the last row the function
  // hands back b, r, g, which makes green of red and blue of green.
  const std::pair<const char*, std::vector<Pixel>> cases[] = {
      {"g.draw(two, 1, 0)", {NOTHING, RED, GREEN, NOTHING}},
      {"g.draw(two, 4, 0, 0, -2, 1)", {GREEN, GREEN, RED, RED}},
      {"g.push() g.translate(3, 0) g.draw(two, green) g.pop() g.draw(two, green)", {GREEN, NOTHING, NOTHING, GREEN}},
      {"g.clear(0, 0, 1) g.setScissor(1, 0, 2, 1) g.setColor({1, 0, 0}) g.rectangle('fill', 0, 0, 2, 1)",
       {BLUE, RED, BLUE, BLUE}},
      {"g.setColor(0, 1, 0) g.polygon('fill', {2, -1, 9, -1, 2, 9})", {NOTHING, NOTHING, GREEN, GREEN}},
      {"local b = g.newSpriteBatch(two) b:add(green, 0, 0) b:add(green, 2, 0) g.draw(b, 1)",
       {NOTHING, GREEN, NOTHING, GREEN}},
      {"g.draw(g.newMesh({{'VertexPosition', 2}, {'VertexColor', 3}}, {{0,0, 0,0,1}, {2,0, 0,0,1}, {2,1, 0,0,1}, {0,1, "
       "0,0,1}}))",
       {BLUE, BLUE, NOTHING, NOTHING}},
      {"local s = g.newShader('uniform vec3 tint; vec4 effect(vec4 c, sampler2D i, vec2 t, vec2 s) { return vec4(tint, "
       "1.0); }') "
       "assert(s:set('tint', {0, 0, 1})) g.setShader(s) g.draw(two) g.setShader() g.draw(two, 2)",
       {BLUE, BLUE, RED, GREEN}},
      {"local s = g.newShader('uniform sampler2D other; vec4 effect(vec4 c, sampler2D i, vec2 t, vec2 s) { return "
       "texture2D(other, 1.0 - t); }') "
       "assert(s:set('other', two)) g.setShader(s) g.draw(two) g.setShader()",
       {GREEN, RED, NOTHING, NOTHING}},
      {"local before, c = g.getTarget(), g.newCanvas(2, 1) g.setTarget(c) g.draw(two) g.setTarget(before) "
       "local pixels = g.readCanvas(c) pixels:mapPixels(function(x, y, r, gr, b) return b, r, gr end) g.draw(c) "
       "g.draw(g.newImage(pixels), 2)",
       {RED, GREEN, GREEN, BLUE}},
  };
  for (const auto& [source, row] : cases) {
    // What a row sets doesn't carry over to the next: the mesh comes out blue although an earlier
    // row has set the colour to green.
    const PixelData drawn = TestWindow::draw([&] { EXPECT_EQ(session.run(source), ""); }, {4, 1});
    EXPECT_THAT(drawn.pixels(), testing::ElementsAreArray(row)) << source;
  }
}

TEST_F(VannorTest, PrintsWithAFontOfTheMod) {
  disk.put("mods/demo/font.ttf", *readMachineFile(TEST_FONTS "/DejaVuSansMono.ttf"));
  const PixelData drawn = TestWindow::draw(
      [&] {
        // The width is that of three letters, so the five characters of HH HH need two lines.
        EXPECT_EQ(session.run("local f = g.newFont('mods/demo/font.ttf', 12, 'mono') g.print(f, 'HH', 0, 0) "
                              "return #f:wrap('HH HH', f:getWidth('HHH'))"),
                  "2");
      },
      {16, 16});
  // Counts pixels that are entirely white, so pale edges of letters don't help to pass.
  EXPECT_GT(std::ranges::count(drawn.pixels(), Pixel{255, 255, 255}), 20);
}

TEST_F(VannorTest, RefusesWrongThingsAndFilesOfTheMachine) {
  // AT_CALLER says that the error points at the mod's own line. The row with getWidth calls a
  // method of pixel data on an image, so the object exists but is of another kind.
  session.expect({
      {"g.draw({})", AT_CALLER + "a picture is needed"},
      {"g.setTarget(two)", AT_CALLER + "a canvas is needed"},
      {"g.print(two, 'x')", AT_CALLER + "a font is needed"},
      {"g.setBlend('burn')", AT_CALLER + "unknown blend: burn"},
      {"g.newImage('/etc/passwd')", AT_CALLER + "no file: /etc/passwd"},
      {"vannor.image.newPixelData(1, 1):setPixel(1, 0, 1, 1, 1)", AT_CALLER + "pixel position is outside the image"},
      {"vannor.image.newPixelData(1, 1).getWidth(two)", "raised this object is gone or of another kind"},
      {"getmetatable(two)", AT_CALLER + "mods may inspect metatables only on Lua tables"},
  });
}

TEST_F(VannorTest, PlaysSoundsOfLevelsAndOfFiles) {
  // Opened by hand, the output yields samples when mix is called, so the test doesn't depend on a
  // sound device or on time.
  ASSERT_TRUE(SoundOutput::openByHand());
  // At 44100 samples a second, 4410 last the 0.1 seconds that getDuration is expected to answer.
  SoundData hum(4410, 1);
  std::ranges::fill(hum.samples(), 9000);
  disk.put("mods/demo/hum.wav", hum.wav());
  session.run("levels = {} for i = 1, 4410 do levels[i] = 0.3 end");
  for (const std::string made : {"newClip(levels)", "newClip('mods/demo/hum.wav')", "newStream('mods/demo/hum.wav')"}) {
    EXPECT_EQ(session.run("sound = vannor.audio." + made + " return sound:play(), sound:getDuration()"), "true | 0.1");
    // 2000 is less than half of the 4410, so the last mixed sample still lies within the sound. It
    // would be silent if the sound hadn't started.
    EXPECT_GT(SoundOutput::mix(2000).samples().back(), 2000) << made;
    EXPECT_EQ(session.run("sound:stop() return sound:isPlaying()"), "false");
  }
  SoundOutput::close();
}

TEST_F(VannorTest, OnlyInputCanBePushed) {
  while (nextEvent()) continue;
  // One of five pushes is taken. The others aren't input, lack a proper joystick or have no name
  // at all.
  session.expect(
      {{"local push = vannor.event.push return push('mousepressed', 3, 0/0, 2), push('filedropped', '/etc/passwd'), "
        "push('focus', false), push('gamepadpressed', {}, 'a'), push()",
        "true | false | false | false | false"}});
  const auto call = callFor(*nextEvent());
  // The 0/0 given as a position isn't a number, and it arrives as 0.
  EXPECT_EQ(formatText("%s %s %s %s", argumentsOf(call->name.text(), call->arguments)), "mousepressed 3 0 2");
  EXPECT_FALSE(nextEvent());
  // The same event is accepted with a real joystick object, so it was the empty table that made
  // the push above fail.
  EXPECT_TRUE(inputEventFor("gamepadpressed", callFor(event::GamepadPressed{Joystick(nullptr), "a"})->arguments));
  // A mod learns the name of a dropped file, but not the folder it came from.
  EXPECT_EQ(callFor(event::FileDropped{"/home/somebody/dump.gb"})->arguments[0].text(), "dump.gb");
}

}  // namespace
}  // namespace kirvane
