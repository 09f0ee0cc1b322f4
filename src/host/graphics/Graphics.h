#pragma once
#include <optional>
#include <string_view>

#include "host/graphics/Image.h"
#include "host/graphics/Mesh.h"
#include "host/graphics/Shader.h"
#include "host/graphics/SpriteBatch.h"
#include "host/graphics/TrueTypeFont.h"

namespace kirvane {

class DrawContext;

// Parts from 0 to 1.
struct Color {
  float red = 1, green = 1, blue = 1, alpha = 1;
  bool operator==(const Color&) const = default;
};
constexpr Color WHITE{1, 1, 1, 1}, BLACK{0, 0, 0, 1}, TRANSPARENT{0, 0, 0, 0};

// What becomes of the colour that a draw meets on the target.
enum class Blend {
  alpha,             // covered by the new colour as far as its alpha says
  premultiplied,     // the same, for new colours that are multiplied by their alpha already
  replace,           // replaced, alpha included
  replaceWithAlpha,  // replaced, alpha included, by the new colour multiplied by its alpha
  add,
  multiply,
};

// Draws pictures, shapes and text into the window or a canvas, in the order of the calls. What is set here holds for
// all later draws. Positions and sizes are in the target's own units, from its top left corner. Only the main thread
// draws; while no window is open, every call raises Error.
class Graphics {
 public:
  static bool ready();       // a window is open
  static int largestSide();  // of a picture or canvas, in pixels

  static void setTarget(const Canvas& canvas);  // none stands for the window
  static Canvas target();
  static void setTransform(const Transform& transform);
  static Transform transform();
  static void translate(double right, double down);
  static void scale(double scaleX, double scaleY);
  static void rotate(double radians);
  // Keeps later draws inside a rectangle, which the transform doesn't touch. Its edges go to the nearest pixel.
  static void setScissor(const std::optional<Rect>& rect);
  static std::optional<Rect> scissor();
  static void setColor(const Color& color);  // pictures are multiplied by it
  static Color color();
  static void setBlend(Blend blend);
  static Blend blend();
  static void setShader(const Shader& shader);
  static Shader shader();
  static void setLineWidth(double width);
  static double lineWidth();

  // All of the above at once: `push` keeps it, `pop` brings back what was kept last, `reset` is how a frame starts.
  static void push();
  static void pop();
  static void reset();
  // Keeps it for a scope, and brings it back whatever was raised, pushed or popped meanwhile. Use it around mod code.
  class Scope {
   public:
    Scope();
    ~Scope();
    Scope(const Scope&) = delete;

   private:
    size_t floor_;
    unsigned context_;
  };

  static void clear(const Color& color);  // the whole target, whatever the scissor
  static void draw(const Image& image, const Placement& at = {});
  static void draw(const Image& image, const Rect& part, const Placement& at);
  static void draw(const SpriteBatch& batch, const Placement& at = {});
  static void draw(const Mesh& mesh, const Placement& at = {});
  static void print(const TrueTypeFont& font, std::string_view text, double x, double y);
  static void fill(const Rect& rect);
  static void fill(const Rect& rect, const Color& color);  // the colour that is set stays
  static void fill(const std::vector<Point>& corners);     // of a convex shape
  static void outline(const std::vector<Point>& corners);  // closed; the line lies half inside, half outside
  static void outline(const Rect& rect);
  static void line(const std::vector<Point>& points);

  // Hands what was drawn so far to the graphics card. Everything here does so when it must.
  static void flush();
  // Shows the finished frame, and waits for the display when vertical sync is on.
  static void present();
  // What the window will show, for screenshots: before `present`.
  static PixelData readWindow();
  // How many orders the graphics card got in this frame. Neighbouring draws with the same picture and settings are one.
  static int drawCalls();

 private:
  static DrawContext& begin(const Image& image);
  static void fillTriangles(std::span<const Point> corners);
};

}  // namespace kirvane
