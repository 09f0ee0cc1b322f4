/*
 * Checks drawing by rendering small scenes and comparing the pixels. Most pictures are reduced to
 * rows of letters, one for each pixel, and blending and outlines are compared with a tolerance of
 * 1. `drawn` renders into a picture with a transparent background, while `TestWindow::frame` goes
 * through the window itself. Images, canvases, shaders and meshes need an open window, so the
 * helpers open it before they create anything. Several tests depend on draws being gathered and
 * sent later, which must not change what is seen.
 */
#include <gmock/gmock.h>

#include <numbers>

#include "base/Value.h"
#include "host/Window.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using Rows = std::vector<std::string>;
constexpr Pixel RED{255, 0, 0}, GREEN{0, 255, 0}, BLUE{0, 0, 255};

// One letter for each pixel.
Rows rowsOf(const PixelData& picture) {
  static const std::pair<Pixel, char> LETTERS[] = {
      {RED, 'r'}, {GREEN, 'g'}, {BLUE, 'b'}, {{255, 255, 255}, 'w'}, {{0, 0, 0}, 'k'}, {{0, 0, 0, 0}, '.'}};
  // Pixels start as '?', which remains for a colour without a letter, such as yellow.
  Rows rows(picture.height(), std::string(picture.width(), '?'));
  for (int y = 0; y < picture.height(); y++)
    for (int x = 0; x < picture.width(); x++)
      for (const auto& [pixel, letter] : LETTERS)
        if (picture.at(x, y) == pixel) rows[y][x] = letter;
  return rows;
}

Rows drawn(Size size, const TestWindow::Drawing& drawing) {
  return rowsOf(TestWindow::draw(drawing, size));
}

// "rg" over "bw".
Image fourColours() {
  // The window has to be open before an Image can be made. The lower right pixel keeps the white
  // that the picture was filled with.
  TestWindow::open();
  PixelData pixels(2, 2, {255, 255, 255});
  pixels.set(0, 0, RED);
  pixels.set(1, 0, GREEN);
  pixels.set(0, 1, BLUE);
  return Image(pixels);
}

// Turns a failed compilation into an exception, so a mistake in a test's shader shows its message
// at once.
Shader compiled(const std::string& effect, const std::string& place = "") {
  TestWindow::open();
  auto shader = Shader::compile(effect, place);
  if (!shader) throw Error(shader.message());
  return *shader;
}

std::string effectOf(const std::string& uniforms, const std::string& colour) {
  return uniforms + "\nvec4 effect(vec4 color, sampler2D image, vec2 at, vec2 screen) { return " + colour + "; }";
}

// Each case is drawn directly and through a SpriteBatch, and both must match. The second stretches
// the right column to double width. The third mirrors with a scale of -1, so the picture reaches
// from 2 back to 0. The last turns by a quarter around the centre at (1, 1), which brings blue to
// the top left. The shift by 1 comes from translate or from the batch's position.
TEST(Graphics, PlacesPicturesAloneAndInBatchesAlike) {
  const Image image = fourColours();
  const struct {
    Rect part;
    Placement at;
    Rows expected;
  } cases[] = {
      {{0, 0, 2, 2}, {0, 1}, {"....", ".rg.", ".bw."}},
      {{1, 0, 1, 2}, {0, 0, 2, 1}, {".gg.", ".ww.", "...."}},
      {{0, 0, 2, 2}, {2, 0, -1, 1}, {".gr.", ".wb.", "...."}},
      {{0, 0, 2, 2}, {1, 1, 1, 1, std::numbers::pi / 2, 1, 1}, {".br.", ".wg.", "...."}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(drawn({4, 3}, [&] { Graphics::translate(1, 0), Graphics::draw(image, c.part, c.at); }), c.expected);
    SpriteBatch batch(image);
    batch.add(c.part, c.at);
    EXPECT_EQ(drawn({4, 3}, [&] { Graphics::draw(batch, {1, 0}); }), c.expected);
  }
}

TEST(Graphics, ShowsTheWindowTheSameWayUpAtEverySize) {
  const Image image = fourColours();
  const auto drawing = [&] {
    Graphics::draw(image);
    // The edges are rounded to whole pixels: 1.6 becomes 2, and 0.4 and 1.4 become 0 and 1. Only
    // the last two pixels of the first row can turn red.
    Graphics::setScissor(Rect{1.6, 0.4, 5, 1});
    Graphics::setColor({1, 0, 0});
    Graphics::fill(Rect{0, 0, 500, 500});
  };
  EXPECT_EQ(rowsOf(TestWindow::frame({4, 3}, drawing)), (Rows{"rgrr", "bwkk", "kkkk"}));
  EXPECT_EQ(TestWindow::frame({400, 300}, [] { Graphics::fill(Rect{399, 299, 1, 1}); }).at(399, 299).red, 255);
}

// The drawn part is 4 wide but the picture only 2, so the last two pixels show what each mode
// makes of positions beyond the edge.
TEST(Graphics, WrapsBeyondAPicturesEdge) {
  Image image = fourColours();
  for (const auto& [wrap, expected] : {std::pair{Wrap::clamp, "rggg"},
                                       {Wrap::transparent, "rg.."},
                                       {Wrap::repeat, "rgrg"},
                                       {Wrap::mirroredRepeat, "rggr"}}) {
    image.setWrap(wrap);
    EXPECT_EQ(drawn({4, 1}, [&] { Graphics::draw(image, {0, 0, 4, 1}, {}); }), Rows{expected});
  }
}

// Red at 0.6 is drawn over opaque blue. Alpha blending gives 0.6 * 255 = 153 red and 0.4 * 255 =
// 102 blue. Premultiplied takes the red as already scaled and keeps 255. Multiply leaves no
// colour, since red and blue share no channel.
TEST(Graphics, Blends) {
  const std::pair<Blend, Pixel> cases[] = {
      {Blend::alpha, {153, 0, 102, 255}}, {Blend::premultiplied, {255, 0, 102, 255}},
      {Blend::replace, {255, 0, 0, 153}}, {Blend::replaceWithAlpha, {153, 0, 0, 153}},
      {Blend::add, {153, 0, 255, 255}},   {Blend::multiply, {0, 0, 0, 153}}};
  for (const auto& [blend, expected] : cases) {
    const auto drawing = [mode = blend] {
      Graphics::setBlend(mode);
      Graphics::setColor({1, 0, 0, 0.6f});
      Graphics::fill(Rect{0, 0, 1, 1});
    };
    EXPECT_TRUE(samePixels(TestWindow::draw(drawing, {1, 1}, {0, 0, 1}), PixelData(1, 1, expected), 1));
  }
}

TEST(Graphics, DrawsShapesAndEvenLines) {
  EXPECT_EQ(drawn({4, 4}, [] { Graphics::fill(ellipse({2, 2}, 2, 2)); }), (Rows{".ww.", "wwww", "wwww", ".ww."}));
  EXPECT_EQ(drawn({5, 4},
                  [] {
                    // A radius of 9 is larger than the shape allows and has to be limited, or the
                    // corners would overlap.
                    Graphics::fill(roundedRectangle({0, 0, 5, 4}, 9));
                  }),
            (Rows{".www.", "wwwww", "wwwww", ".www."}));
  EXPECT_EQ(drawn({4, 3},
                  [] {
                    // The point that occurs twice makes a segment of length 0, which has no
                    // direction and must not spoil the corner.
                    Graphics::line({{0, 0.5}, {2.5, 0.5}, {2.5, 0.5}, {2.5, 3}});
                  }),
            (Rows{"www.", "..w.", "..w."}));
  const PixelData frame = TestWindow::draw(
      [] {
        // Half-transparent white reveals overlaps: where two sides of the outline were drawn over
        // each other at a corner, the pixel would be brighter than 128.
        Graphics::setColor({1, 1, 1, 0.5});
        Graphics::setLineWidth(2);
        Graphics::outline(Rect{1, 1, 4, 4});
      },
      {6, 6});
  PixelData expected(6, 6, {128, 128, 128, 128});
  // Cuts out the transparent middle. A line of width 2 around the rectangle from 1 to 5 covers 0
  // to 6 and leaves 2 to 4 empty.
  expected.paste(PixelData(2, 2), 2, 2, 0, 0, 2, 2);
  EXPECT_TRUE(samePixels(frame, expected, 1));
}

// Changes of colour and position must not split a batch, and neither must setting a uniform to the
// value it already has. All 500 draws therefore go out in a single call.
TEST(Graphics, GathersNeighbouringDrawsIntoOneOrder) {
  const Image image = fourColours();
  Shader shader = compiled(effectOf("uniform float level;", "color * level"));
  Graphics::present();
  TestWindow::draw([&] {
    Graphics::setShader(shader);
    for (int index = 0; index < 500; index++) {
      const Graphics::Scope scope;
      shader.set("level", 1);
      Graphics::setColor({index / 500.0f, 1, 1});
      Graphics::translate(index, 0);
      Graphics::draw(image);
    }
  });
  EXPECT_EQ(Graphics::drawCalls(), 1);
}

// Draws may be sent late, but each has to show its image and uniforms as they were at the call.
// The first keeps red although blue is pasted over it next, and the second survives the release of
// the image. The temporary image in the third is gone once its statement ends.
TEST(Graphics, GatheredDrawsShowThingsAsTheyWereAtTheCall) {
  Image image = fourColours();
  Shader shader = compiled(effectOf("uniform vec3 paint;", "vec4(paint, 1.0)"));
  const auto drawing = [&] {
    Graphics::draw(image, {0, 0, 1, 1}, {});
    image.paste(PixelData(1, 1, BLUE), 0, 0);
    Graphics::draw(image, {0, 0, 1, 1}, {1, 0});
    image.release();
    Graphics::draw(fourColours(), {1, 1, 1, 1}, {2, 0});
    Graphics::setShader(shader);
    shader.set("paint", {0, 1, 0});
    Graphics::fill(Rect{3, 0, 1, 1});
    shader.set("paint", {1, 0, 0});
    Graphics::fill(Rect{4, 0, 1, 1});
  };
  EXPECT_EQ(drawn({5, 1}, drawing), Rows{"rbwgr"});
}

// Leaving the scope has to restore the colour and target from before it, even after a reset and
// many pushes without a pop. A pop inside cannot remove the scope's own level, and the push made
// before it is still there to be popped afterwards.
TEST(Graphics, AScopeOutlastsWhateverHappensInside) {
  TestWindow::open();
  Graphics::setColor(BLACK);
  Graphics::push();
  {
    const Graphics::Scope scope;
    EXPECT_THROW(Graphics::pop(), Error);
    Graphics::reset();
    Graphics::setTarget(Canvas(1, 1));
    // Ends only because the stack has a limit and push raises an Error when it is reached.
    EXPECT_THROW(for (;;) Graphics::push(), Error);
  }
  EXPECT_EQ(Graphics::color(), BLACK);
  EXPECT_EQ(Graphics::target(), Canvas());
  Graphics::pop();
  EXPECT_THROW(Graphics::pop(), Error);
}

TEST(Graphics, RefusesWhatCannotBeDrawn) {
  TestWindow::open();
  EXPECT_THROW(Canvas(0, 4), Error);
  EXPECT_THROW(Canvas(Graphics::largestSide() + 1, 4), Error);
  EXPECT_THROW(Graphics::draw(Image()), Error);
  EXPECT_THROW(Graphics::draw(Mesh()), Error);
  // A mesh needs positions, and one that has only colours can't be placed.
  EXPECT_THROW(Mesh({{"VertexColor", 4}}, Mesh::Form::fan), Error);
  // The copy shares the canvas's picture. Drawing it into the original would read and write the
  // same picture, and releasing one takes it from both, as the read at the end shows.
  Canvas canvas(2, 2), copy = canvas;
  EXPECT_THROW(canvas.paste(PixelData(2, 2), 1, 0), Error);
  const SpriteBatch batch(canvas);
  Graphics::setTarget(canvas);
  EXPECT_THROW(Graphics::draw(copy), Error);
  canvas.release();
  // The released canvas is still set as the target, so there is nothing to draw into until reset
  // goes back to the default.
  EXPECT_THROW(Graphics::fill(Rect{0, 0, 1, 1}), Error);
  Graphics::reset();
  EXPECT_THROW(Graphics::draw(batch), Error);
  EXPECT_THROW(copy.read(), Error);
}

// Closing the window takes the images and shaders with it. Opening a new one does not revive them:
// the old image is false, and setting a uniform reports failure. Drawing with the lost shader
// still works and looks as if none were set.
TEST(Graphics, LosesPicturesAndShadersWithTheWindow) {
  const Image image = fourColours();
  Shader shader = compiled(effectOf("uniform float level;", "color * level"));
  Graphics::draw(image);
  Window::close();
  EXPECT_THROW(Graphics::clear(BLACK), Error);
  EXPECT_FALSE(Shader::compile(""));
  const Image later = fourColours();
  EXPECT_FALSE(image);
  EXPECT_FALSE(shader.set("level", 1));
  EXPECT_EQ(drawn({2, 2}, [&] { Graphics::setShader(shader), Graphics::draw(later); }), (Rows{"rg", "bw"}));
}

TEST(Shaders, TellTheLineOfAMistake) {
  TestWindow::open();
  EXPECT_THAT(Shader::compile(effectOf("\n", "nowhere")).message(), testing::ContainsRegex("effect: 0:3.*nowhere"));
  EXPECT_THAT(Shader::compile("float lonely;").message(), testing::HasSubstr("effect"));
}

// A value must fit in kind and count: the pair needs exactly 2 * 2 numbers, so 3 and 6 are
// refused. With valid values the lookup is at 0.25 + 1 * 0.5 = 0.75 across and 0.25 down, the
// green pixel. The image is a temporary, so the shader has to keep it until the draw.
TEST(Shaders, TakeOnlyValuesThatFitTheirUniforms) {
  Shader shader = compiled(effectOf("uniform mediump vec2 pair[2]; uniform int column; uniform sampler2D other;",
                                    "texture2D(other, pair[1] + vec2(float(column) * 0.5, 0.0))"));
  EXPECT_FALSE(shader.set("missing", 1));
  EXPECT_FALSE(shader.set("pair", {1, 2, 3}));
  EXPECT_FALSE(shader.set("pair", {1, 2, 3, 4, 5, 6}));
  EXPECT_FALSE(shader.set("other", 1));
  EXPECT_FALSE(shader.set("column", fourColours()));
  EXPECT_TRUE(shader.set("pair", {0, 0, 0.25, 0.25}) && shader.set("column", 1) && shader.set("other", fourColours()));
  EXPECT_EQ(drawn({1, 1}, [&] { Graphics::setShader(shader), Graphics::fill(Rect{0, 0, 1, 1}); }), Rows{"g"});
}

// Pixel centres lie at 0.5, 1.5 and so on, and step turns 1.5 and above into 1. The first pixel is
// therefore black, red grows to the right and green downwards, and both together are yellow, shown
// as '?'. Picture and window must agree, although OpenGL counts rows from the bottom.
TEST(Shaders, CountPixelsFromTheTopLeft) {
  const Shader shader = compiled(effectOf("", "vec4(step(1.0, screen), 0.0, 1.0)"));
  const auto drawing = [&] { Graphics::setShader(shader), Graphics::fill(Rect{0, 0, 2, 3}); };
  EXPECT_EQ(drawn({2, 3}, drawing), (Rows{"kr", "g?", "g?"}));
  EXPECT_EQ(rowsOf(TestWindow::frame({2, 3}, drawing)), (Rows{"kr", "g?", "g?"}));
}

TEST(Meshes, HandTheirOwnFieldsToAShader) {
  const Shader shader = compiled(effectOf("varying float blue;", "vec4(0.0, 0.0, blue, 1.0) * color"), R"(
    attribute float Blue;
    varying float blue;
    vec4 place(mat4 projection, vec4 position) { blue = Blue; return projection * position; })");
  Mesh mesh({{"VertexPosition", 2}, {"Blue", 1}}, Mesh::Form::strip);
  // Each vertex takes three numbers, two for the position and one for Blue, so twelve make the
  // four corners. Two numbers do not fill a vertex and are refused.
  mesh.setVertices(std::vector<float>{0, 0, 1, 2, 0, 1, 0, 1, 1, 2, 1, 1});
  EXPECT_THROW(mesh.setVertices(std::vector<float>{0, 0}), Error);
  const auto drawing = [&] {
    // Without the shader the extra field is ignored and the mesh is white, since it brings no
    // colours of its own. With the shader, Blue = 1 reaches the pixels through the varying.
    Graphics::draw(mesh);
    Graphics::setShader(shader);
    Graphics::draw(mesh, {1, 1});
  };
  EXPECT_EQ(drawn({3, 2}, drawing), (Rows{"ww.", ".bb"}));
}

}  // namespace
}  // namespace kirvane
