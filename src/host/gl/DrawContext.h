#pragma once
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "host/gl/VertexBuffer.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// Everything that Graphics::push keeps.
struct DrawState {
  Canvas target;
  Transform transform;
  std::optional<Rect> scissor;
  Color color;
  Blend blend = Blend::alpha;
  Shader shader;
  double lineWidth = 1;
};

// What draws must share to reach the graphics card as one order.
struct DrawSettings {
  std::shared_ptr<Texture> target, picture;  // none: the window, plain colour
  std::shared_ptr<ShaderProgram> program;    // none: the plain one
  Blend blend = Blend::alpha;
  std::optional<Rect> scissor;
};

// The open window's connection to the graphics card. It gathers draws and sets the card's whole state for each order,
// so that no other code needs to put back what it has bound.
class DrawContext {
 public:
  // For the OpenGL context that is current. The failure tells the player what the graphics card lacks.
  static Result<void> open();
  static void close();
  static bool isOpen();
  static DrawContext& current();  // raises without a window
  // Each window's context has a number of its own, never 0; what was made in another one is lost.
  unsigned number() const { return number_; }
  static bool isCurrent(unsigned number);

  int largestSide() const { return largestSide_; }
  bool hasBorders() const { return hasBorders_; }

  // Later corners are drawn with these settings.
  void begin(const std::shared_ptr<Texture>& target, const std::shared_ptr<Texture>& picture,
             const std::shared_ptr<ShaderProgram>& program);
  // Three for each triangle, in the target's units.
  void add(std::span<const Corner> corners);
  void flush();
  // For whoever is about to change one of them.
  void flushIfUsing(const Texture& texture);
  void flushIfUsing(const ShaderProgram& program);
  // At once, with the settings of `begin`.
  void draw(VertexBuffer& vertices, const Transform& transform);
  void clear(const std::shared_ptr<Texture>& target, const Color& color);
  PixelData read(const std::shared_ptr<Texture>& target);

  DrawState state;
  std::vector<DrawState> kept;
  size_t keptFloor = 0;  // what lies below belongs to a Scope
  int drawCalls = 0;

 private:
  struct Surface;
  DrawContext();
  Surface bind(const std::shared_ptr<Texture>& target);
  void submit(VertexBuffer& vertices, const Transform& transform, const Color& tint);

  unsigned number_;
  int largestSide_ = 0;
  bool hasBorders_;
  std::shared_ptr<ShaderProgram> plainProgram_;
  std::shared_ptr<Texture> white_;
  std::shared_ptr<Texture> unseenWindow_;
  DrawSettings settings_;
  VertexBuffer gathered_;
};

void clearFramebuffer(const Color& color);

}  // namespace kirvane
