// Presets over real frames, through the real bridge and the driver.
#include "display/ShaderFX.h"

#include "display/DisplayTest.h"
#include "display/Performance.h"
#include "display/Playfield.h"
#include "display/shaders/ShaderChain.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestHost.h"
#include "support/TestPresets.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

struct Shaded : DisplayTest {
  // Sensor overrides are shared by the whole program and would otherwise reach the next test.
  ~Shaded() override { Sensors::clearOverrides(); }
  // Converts and activates in one step, and fails the test if either goes wrong. The overrides are
  // the text of a Lua table.
  void choose(const char* slot, const std::string& title, const std::string& overrides = "{}") {
    ShaderPresetEntry entry = files.entry(title);
    must(ShaderFX::convertAndActivate(slot, entry, literal(overrides)));
  }
  // One pass with this much in its fragment stage.
  void write(const std::string& title, const std::string& source, const std::string& settings = "") {
    // The settings go below the shader's own line, so they can name scales, filters and textures
    // of pass 0.
    files.saves.put("shaders/" + title + ".slangp", "shaders = 1\nshader0 = " + title + ".slang\n" + settings);
    files.saves.put("shaders/" + title + ".slang", "#version 450\n#include \"common/quad.inc\"\n" + source);
  }

  TempPresets files;
  // Light green above dark green, and one red pixel.
  Frame greens{.ui = [] {
    paint({0, 0, 160, 72}, {0, 200 / 255.f, 0});
    paint({0, 72, 160, 72}, {0, 120 / 255.f, 0});
    paint({30, 20, 1, 1}, {1, 0, 0});
  }};
};

TEST_F(Shaded, APresetThatChangesNothingGivesTheVerySamePixels) {
  const Frame world{.window = {500, 450}, .world = greens.ui};  // whose edges cut through the world's pixels
  const auto inASkin = [&] {
    // The skin's viewport is global, so it is set only around this one picture and taken away
    // before returning.
    Playfield::setSkinViewport([](Size) { return Playfield::Cutout{{101, 53, 333, 301}}; });
    const PixelData picture = compose(world);
    Playfield::setSkinViewport({});
    return picture;
  };
  // The plain pictures must be taken before a preset is chosen, as they are what the shaded ones
  // are compared with.
  const PixelData ofInterface = compose(greens), ofWorld = compose(world), ofSkin = inASkin();
  choose("main", "plain");
  choose("secondary", "plain");
  const LogWatch log;
  EXPECT_TRUE(samePixels(compose(greens), ofInterface));
  EXPECT_TRUE(samePixels(compose(world), ofWorld));
  EXPECT_TRUE(samePixels(inASkin(), ofSkin));
  EXPECT_THAT(log.lines(), testing::IsEmpty()) << "a chain that fails leaves the plain picture too";
}

TEST_F(Shaded, ThreePassesGiveThePixelsWorkedOutByHand) {
  // The picture of 160 by 144 is drawn twice as large from x = 80, so it covers 80 to 399 and 0 to
  // 287. Its dark half starts at y = 72 * 2 = 144. Green is thus 200 / 4 = 50 above and 120 / 4 =
  // 30 below, and blue goes from 10 to 40 by the corner.
  choose("main", "dot");
  const PixelData picture = compose(greens);
  // Red is the stripes, green a half of a half, and blue the corner of the lookup texture.
  EXPECT_EQ(picture.at(81, 0), (Pixel{0, 50, 10}));
  EXPECT_EQ(picture.at(81, 1), (Pixel{255, 50, 10}));
  EXPECT_EQ(picture.at(84, 1), (Pixel{0, 50, 10}));
  EXPECT_EQ(picture.at(399, 143), (Pixel{255, 50, 20}));
  EXPECT_EQ(picture.at(82, 144), (Pixel{0, 30, 30}));
  EXPECT_EQ(picture.at(399, 287), (Pixel{255, 30, 40}));
  EXPECT_EQ(picture.at(79, 1), SEEN_BLACK) << "the bars stay as they are";

  // Activating again needs no new conversion, as parameters are set on the finished artifact.
  // UNKNOWN names no parameter of the preset and does no harm.
  must(ShaderFX::activate("main", files.entry("dot"), literal("{GAIN = 1, SHARE = 2.25, UNKNOWN = 3}")));
  EXPECT_EQ(compose(greens).at(81, 0), (Pixel{0, 50, 20}));
}

TEST_F(Shaded, WhatAuthorsCommonlyWriteComesThrough) {
  // The preset and the shader gather constructs that need rewriting or careful parsing: carriage
  // returns, trailing comments, a parameter without a step, a macro named like its member, arrays
  // as varyings, and a global whose initial value depends on a parameter.
  files.saves.put("shaders/habits.slangp", "shaders = 1\r\nshader0 = \"habits.slang\" // its only one\r\n");
  files.saves.put("shaders/habits.slang", R"(#version 450
    #pragma parameter HALF "Café \ half" .5f -1 1 // without a step
    layout(push_constant) uniform Push { vec4 SourceSize; uint FrameCount; float HALF; } params;
    layout(std140, set = 0, binding = 0) uniform UBO { mat4 MVP; } global;
    #define SourceSize params.SourceSize
    #pragma stage vertex
    layout(location = 0) in vec4 Position;
    layout(location = 1) in vec2 TexCoord;
    layout(location = 0) out vec2 my_TexCoord;
    layout(location = 1) out vec2 taps[2];
    layout(location = 3) out float Position_x;
    void main() {
      gl_Position = global.MVP * Position;
      gl_Position.xy *= 1.0;
      my_TexCoord = TexCoord.xy;
      taps = vec2[](TexCoord, SourceSize.zw);
      Position_x = Position.x;
    }
    #pragma stage fragment
    layout(location = 0) in vec2 coordinate;
    layout(location = 1) in vec2 taps[2];
    layout(location = 3) in float across;
    layout(location = 0) out vec4 FragColor;
    layout(set = 0, binding = 2) uniform sampler2D OriginalHistory3;
    struct Dot { vec3 color; float size; };
    const vec3 MASKS[3] = vec3[](vec3(1, 0, 0), vec3(0, 1, 0), vec3(0, 0, 1));
    float draw_color = params.HALF * 2.0;
    Dot effect(int place) { return Dot(MASKS[place % 3], round(draw_color)); }
    void main() {
      vec2 whole, part = modf(vec2(1.5, -2.25) * draw_color, whole);
      float weights[2] = float[](part.x, -part.y);
      FragColor = vec4(0.0, 0.0, 0.0, 1.0);
      for (uint tap = 0u; tap < 2u; tap++) FragColor.r += weights[tap] * float(params.FrameCount + 1u);
      Dot dot = effect(int(whole.x) + 3);
      FragColor.rgb += mix(vec3(0.0), dot.color * dot.size, greaterThan(vec3(fwidth(coordinate.x)), vec3(0.0)));
      if (across < 0.5) return;
      FragColor.b = texture(OriginalHistory3, taps[0] + taps[1] * 0.1).g;
    })");
  choose("main", "habits");
  const PixelData picture = compose(greens);
  // HALF is 0.5, so draw_color is 1. modf splits 1.5 and -2.25 into the parts 0.5 and -0.25, the
  // weights are 0.5 and 0.25, and at frame 0 red is 0.75 * 255 = 191. The whole part 1 plus 3 is
  // 4, and 4 % 3 picks the green mask. Column 239 is the last of the left half, which returns
  // before blue is set.
  EXPECT_EQ(picture.at(239, 0), (Pixel{191, 255, 0}));
  // One column on, across passes 0.5 and blue is read from the picture three frames back. It is
  // already the 120 of the dark half, so the history is filled from the very first frame.
  EXPECT_EQ(picture.at(240, 287), (Pixel{191, 255, 120}));
}

TEST_F(Shaded, TheFirstChainSeesTheNativePictureAndTheSecondWhatThatOneMade) {
  write("sizes", R"(layout(push_constant) uniform Push { vec4 OriginalSize; } params;
                    void main() { color = vec4(params.OriginalSize.xy / 510.0, texture(Source, at).r, 1.0); })",
        "scale_type0 = source\nscale_x0 = 2.5\nscale_type_y0 = absolute\nscale_y0 = 9.5");
  choose("secondary", "sizes");
  // Alone, the second slot gets the native picture and not the enlarged one: 160 / 510 * 255 = 80
  // and 144 / 510 * 255 = 72.
  EXPECT_EQ(compose(greens).at(200, 100), (Pixel{80, 72, 0}));
  choose("main", "sizes");
  // The main chain runs first although it was chosen last. Its output is 160 * 2.5 = 400 wide,
  // which the second shows as 400 / 2 = 200, and the second's blue is the 80 that the first wrote
  // as red.
  EXPECT_EQ(compose(greens).at(200, 100), (Pixel{200, 5, 80}));
}

// As the handhelds' presets are made: brightness goes through the alpha of the first pass, and the second one, as large
// as the screen, looks the colour up in a palette.
TEST_F(Shaded, DataInTheAlphaReachesTheNextPassAndTheScreenUnchanged) {
  PixelData palette(2, 1);
  palette.set(0, 0, {15, 56, 15});
  palette.set(1, 0, {155, 188, 15});
  files.saves.put("shaders/palette.png", palette.encodePng());
  files.saves.put("shaders/pocket.slangp", R"(shaders = 2
    shader0 = bright.slang
    scale_type0 = source
    shader1 = pocket.slang
    scale_type1 = viewport
    textures = COLOR_PALETTE
    COLOR_PALETTE = palette.png)");
  // The colour is white everywhere, so only the alpha carries the picture. Blending or
  // premultiplying between the passes would spoil it.
  write("bright", "void main() { color = vec4(1.0, 1.0, 1.0, texture(Source, at).g); }");
  files.saves.put("shaders/pocket.slang", R"(#version 450
    layout(push_constant) uniform Push { vec4 OutputSize; } params;
    layout(std140, set = 0, binding = 0) uniform UBO { mat4 MVP; } global;
    #pragma stage vertex
    layout(location = 0) in vec4 Position;
    layout(location = 1) in vec2 TexCoord;
    layout(location = 0) out vec2 at;
    layout(location = 1) flat out float limit;
    void main() {
      gl_Position = global.MVP * Position;
      at = TexCoord;
      limit = params.OutputSize.x > 200.0 ? 0.6 : 2.0;
    }
    #pragma stage fragment
    layout(location = 0) in vec2 at;
    layout(location = 1) flat in float limit;
    layout(location = 0) out vec4 color;
    layout(set = 0, binding = 2) uniform sampler2D Source;
    layout(set = 0, binding = 3) uniform sampler2D COLOR_PALETTE;
    void main() {
      vec3 shade = texture(COLOR_PALETTE, vec2(texture(Source, at).a > limit ? 0.75 : 0.25, 0.5)).rgb;
      color = vec4(shade, 0.0);
    })");
  choose("main", "pocket");
  // The picture is also taken through a capture, one more step at which the alpha of 0 from the
  // last pass could darken the colours.
  wrap("render.viewport", "function() return {capture = true} end");
  const LogWatch log;
  const PixelData picture = compose(greens);
  EXPECT_THAT(log.lines(), testing::IsEmpty());
  // Alpha is left out of the comparison, because the last pass writes 0 there.
  const auto shown = [&](int x, int y) {
    const Pixel pixel = picture.at(x, y);
    return std::tuple(pixel.red, pixel.green, pixel.blue);
  };
  // The output is 320 wide, so limit is 0.6. Light green is 200 / 255 = 0.78, above it, and reads
  // the palette at 0.75, the middle of its second pixel; dark green is 0.47 and reads the first.
  EXPECT_EQ(shown(240, 20), std::tuple(155, 188, 15));
  EXPECT_EQ(shown(240, 200), std::tuple(15, 56, 15));
}

TEST_F(Shaded, TheLastPassSaysHowToStretch) {
  write("half", "void main() { color = vec4(1.0, 1.0, step(0.5, at.x), 1.0); }",
        "scale_type0 = absolute\nscale0 = 2\nfilter_linear0 = true");
  choose("main", "half");
  // The pass makes two columns, blue 0 and 255, and x = 240 is the middle of the picture. Linear
  // filtering mixes them there to about 128, where nearest would give one or the other.
  EXPECT_NEAR(compose(greens).at(240, 100).blue, 128, 2);
}

TEST_F(Shaded, AChainThatFailsIsLoggedOnceAndLeavesThePlainPicture) {
  const PixelData plain = compose(greens);
  // Each of these converts without complaint and fails only once the chain is built or run for a
  // frame.
  const struct {
    std::string source, settings, complaint;
  } cases[] = {
      {"void main() { color = vec4(int(at.x * 9.0) << 2); }", "",
       "pass0: no PREC_HEADS variant validated (variant 1: "},
      {"void main() { color = vec4(1); }", "scale_type0 = viewport\nscale0 = 1e6", "has room for"},
      {"layout(binding = 3) uniform sampler2D PassFeedback0; void main() { color = texture(PassFeedback0, at); }", "",
       "no binding resolved for sampler PassFeedback0 (semantic=PassFeedback)"},
      {"layout(binding = 3) uniform sampler2D PassOutput0; void main() { color = texture(PassOutput0, at); }", "",
       "no binding resolved for sampler PassOutput0"},
      {"layout(binding = 3) uniform sampler2D LOST; void main() { color = texture(LOST, at); }",
       "textures = LOST\nLOST = /dev/zero", "no binding resolved for sampler LOST"},
      {"layout(push_constant) uniform P { vec4 PassOutputSize1; } p; void main() { color = p.PassOutputSize1; }", "",
       "PassOutputSize1 references pass1's output, not yet computed"}};
  for (const auto& [source, settings, complaint] : cases) {
    write("broken", source, settings);
    choose("main", "broken");
    const LogWatch log;
    EXPECT_TRUE(samePixels(compose(greens), plain));
    const std::vector<std::string> lines = log.lines();
    ASSERT_FALSE(lines.empty()) << complaint;
    EXPECT_THAT(lines.back(), HasSubstr(complaint));
    // The failure is remembered, so the next frame neither tries again nor logs again.
    compose(greens);
    EXPECT_EQ(log.lines(), lines);
  }
  const LogWatch log;
  compose({.window = {640, 576}});
  EXPECT_EQ(log.lines().size(), 1u) << "another size is another try";
  // Choosing another preset also ends the failed state. This window is exactly four times the
  // native picture, so there are no bars and (0, 0) already belongs to it.
  choose("main", "dot");
  EXPECT_EQ(compose({.window = {640, 576}}).at(0, 0).blue, 10);
}

TEST_F(Shaded, MotionCountsFromHowTheDeviceWasHeldAtTheActivation) {
  // The shader writes the reading times 10 / 255, so each colour value is ten times what the chain
  // passed on.
  write("sunlight_shimmer", R"(layout(push_constant) uniform Push { vec3 Accelerometer; } params;
                               void main() { color = vec4(params.Accelerometer * 10.0 / 255.0, 1.0); })");
  choose("main", "sunlight_shimmer");
  EXPECT_EQ(compose(greens).at(200, 100), SEEN_BLACK) << "without a sensor there is no gravity either";

  // This reading must be in place before the chain is made, since the chain measures later ones
  // from it.
  Sensors::setOverride(Sensors::Kind::accelerometer, {{1, 2, 3}});
  ShaderChain chain(*ShaderChain::load(files.entry("sunlight_shimmer")), "sunlight_shimmer.slangp", {});
  Sensors::setOverride(Sensors::Kind::accelerometer, {{2, 7, 6}});
  const auto seen = [&] {
    return TestWindow::draw([&] { Graphics::draw(chain.run(Image(PixelData(1, 1)), {1, 1})); }).at(0, 0);
  };
  // Along x, 2 - 1 = 1 gives 10. Along y, 7 - 2 = 5 is held at 3 and gives 30. The last is 9.8,
  // gravity, and not the difference of 3.
  EXPECT_EQ(seen(), (Pixel{10, 30, 98}));
  Sensors::setOverride(Sensors::Kind::gyroscope, {{0, 1000, 0}});
  chain.updateYawTwist(0.1);
  // A turn of 1000 over 0.1 would add 100, but the twist stops at 2, so red is (1 + 2) * 10.
  EXPECT_EQ(seen().red, 30) << "no twist is beyond 2";
  Sensors::setOverride(Sensors::Kind::gyroscope, {{0, 0, 0}});
  chain.updateYawTwist(1);
  // With the device still, the twist fades instead of staying: red 13 leaves about 0.3 of the 2.
  EXPECT_EQ(seen().red, 13);
}

TEST_F(Shaded, AFailedActivationLeavesTheSlotAsItWas) {
  choose("main", "lcd3x");
  // activate does not convert by itself, so a preset without an artifact is turned away.
  EXPECT_THAT(ShaderFX::activate("main", files.entry("dot")).message(), HasSubstr("convert this preset first"));
  // Choosing dot for the other slot writes the artifact that is then damaged by one letter.
  choose("secondary", "dot");
  std::string artifact = *files.saves.read("shaders/dot.quenvik-shaderfx.json");
  files.saves.put("shaders/dot.quenvik-shaderfx.json", artifact.replace(artifact.find("mirrored"), 1, "n"));
  EXPECT_THAT(ShaderFX::activate("main", files.entry("dot")).message(), HasSubstr("nirrored_repeat"));
  EXPECT_EQ(ShaderFX::activeEntry("main")->name, "lcd3x.slangp");
  EXPECT_EQ(ShaderFX::activeEntry("third"), nullptr);
}

TEST_F(Shaded, OptionsFillTheSlotsAndForgetOnlyWhatIsGoneOrRefused) {
  write("broken", "nonsense");
  Table options = literal("{shaderfx = 'gone.slangp', shaderfxSecondary = 'broken.slangp'}");
  // The answer tells whether the table was changed. Both names are removed, the one for a missing
  // file and the other for a refused shader, so the next start does not try them again.
  EXPECT_TRUE(ShaderFX::applyOptions(options));
  EXPECT_TRUE(options.empty() && !ShaderFX::active());
  EXPECT_EQ(timesLogged("broken.slangp (secondary) failed: conversion failed: "), 1);

  options = literal(
      "{shaderfx = '', shaderfxSecondary = 'dot.slangp', performance = 'high', shaderfxParams = {['dot.slangp'] = "
      "{GAIN = 1}}}");
  EXPECT_FALSE(ShaderFX::applyOptions(options));
  EXPECT_FALSE(ShaderFX::active("main"));
  // With the preset's own GAIN this green is 50, so 100 shows that shaderfxParams reached the
  // chain.
  EXPECT_EQ(compose(greens).at(81, 0).green, 100);
}

TEST_F(Shaded, AChosenPresetRaisesAPhonesOwnTierButNotThePlayers) {
  const TempHost phone({.system = "Android"});
  Table options = literal("{shaderfx = 'plain.slangp', performance = 'balanced'}");
  // The player asked for balanced, so the options stay untouched, and enforcing the limits of that
  // tier then switches the shader off.
  EXPECT_FALSE(ShaderFX::applyOptions(options));
  Performance::enforce(Performance::caps(options.get("performance"_n)));
  EXPECT_FALSE(ShaderFX::active());
  options.set("performance"_n, {});
  // With no tier chosen, the preset may set one: high is written into the options, and the answer
  // tells that they changed.
  EXPECT_TRUE(ShaderFX::applyOptions(options));
  EXPECT_EQ(spelled(options), spelled(literal("{shaderfx = 'plain.slangp', performance = 'high'}")));
}

}  // namespace
}  // namespace kirvane
