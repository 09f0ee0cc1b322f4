/*
 * Runs cartridges as buttons that can be turned: a short press acts as a click, a drag spins the
 * shell, and hovering makes it swell and wobble. For a frame, cartridgeButton calls follow for the
 * drag and settle for the animation, then useShader, and lets CartridgeShape draw. Motion is kept
 * under the skin's key, so it lasts between frames and a different cart has its own. prepare must
 * have run for the label to appear; without it the shell stays bare.
 */
#include "launcher/view/Cartridges.h"

#include <numbers>

#include "base/text/Ascii.h"
#include "launcher/EditionLook.h"
#include "launcher/view/CartridgeShape.h"
#include "launcher/view/View.h"

namespace kirvane::launcher {

namespace {

// The effect tells these apart at 0.5 and 1.5, so another finish needs a branch of its own there.
constexpr float FINISH_NONE = 0, FINISH_SPARKLE = 1, FINISH_HOLO = 2;
constexpr double JUICE_SECONDS = 0.4;

// What lies farther from the look point is drawn larger, so the shell seems pressed in under it.
constexpr const char* HOVER_PLACE = R"(
uniform vec2 mouse_screen_pos;
uniform vec2 screen_size;
uniform float screen_scale;
vec4 place(mat4 transform_projection, vec4 vertex_position) {
  float m = length(vertex_position.xy - 0.5 * screen_size) / length(screen_size);
  vec2 o = (vertex_position.xy - mouse_screen_pos) / screen_scale;
  float nearer = 0.2 * (-0.03 - 0.3 * max(0.0, 0.3 - m)) * dot(o, o) / (2.0 - m);
  return transform_projection * vertex_position + vec4(0.0, 0.0, 0.0, nearer);
})";

// Glitter puts one speck in each cell, at a spot and phase fixed by hash. The eight neighbouring
// cells are searched too, or a speck near a border would be cut off there. The 16th power keeps a
// speck dark for much of its cycle, so it flashes briefly.
constexpr const char* FINISH_EFFECT = R"(
uniform float finish;
uniform float finish_time;
uniform float finish_spin;
uniform float glitter_cell;
float hash(vec2 p) { return fract(sin(dot(p, vec2(41.7321, 289.113))) * 43758.5453); }
float glitter(vec2 at) {
  float brightest = 0.0;
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++) {
      vec2 cell = floor(at) + vec2(float(x), float(y));
      float twinkle = pow(0.5 + 0.5 * sin(2.6 * finish_time + hash(cell + 71.0) * 6.2831 + 3.0 * finish_spin), 16.0);
      float away = distance(at, cell + vec2(hash(cell), hash(cell + 17.0)));
      brightest = max(brightest, (1.0 - smoothstep(0.0, 0.13, away)) * twinkle);
    }
  return brightest;
}
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 screen_coords) {
  vec4 texel = texture2D(image, uv) * color;
  if (finish > 1.5) {
    float band = 0.9 * uv.x + 0.6 * uv.y + 0.55 * finish_spin + 0.06 * finish_time;
    vec3 hue = 0.5 + 0.5 * cos(6.2831 * (band + vec3(0.0, 0.33, 0.67)));
    vec3 sheen = hue * (0.55 + 0.45 * (0.5 + 0.5 * sin(62.0 * (uv.x - uv.y) + 0.9 * finish_time)));
    float light = dot(texel.rgb, vec3(0.299, 0.587, 0.114));
    texel.rgb = mix(texel.rgb, texel.rgb * (0.65 + sheen), 0.3 * (0.35 + 0.65 * light)) + sheen * 0.05 * texel.a;
  } else if (finish > 0.5) {
    texel.rgb += 0.7 * texel.a * glitter(screen_coords / glitter_cell);
  }
  return texel;
})";

// Takes "#" and six hex digits and refuses other text before std::stoi could throw on it.
// "#FF8000" gives 255, 128 and 0.
std::optional<Rgb> shellColor(const std::string& text) {
  if (text.size() != 7 || text[0] != '#' || !std::ranges::all_of(text.substr(1), isHexDigit)) return std::nullopt;
  const auto component = [&](int at) { return static_cast<uint8_t>(std::stoi(text.substr(at, 2), nullptr, 16)); };
  return Rgb{component(1), component(3), component(5)};
}

// A slow circle, which each cartridge runs at a rate of its own.
Point idleLook(const Rect& box, const std::string& key, double time) {
  // Bytes are weighted by their place, so that the same letters in another order give another
  // number: "ab" makes 293, "ba" 292. The rate ends up between 1.56 and 2.56 radians a second.
  double animId = 0;
  for (size_t at = 0; at < key.size(); at++) animId += static_cast<unsigned char>(key[at]) * (at + 1.0);
  const double angle = time * (1.56 + std::fmod(animId / 1.14212, 1)) + animId / 1.35122;
  return {box.x + (0.5 + 0.1 * std::cos(angle)) * box.width, box.y + (0.5 + 0.1 * std::sin(angle)) * box.height};
}

// Gives 0 at the middle and -1 or 1 at the edges and beyond. In a box 200 wide that starts at 100,
// a point at 250 gives 0.5. The box must not be empty.
Point offCentre(const Rect& box, Point point) {
  return {std::clamp(2 * (point.x - box.x) / box.width - 1, -1.0, 1.0),
          std::clamp(2 * (point.y - box.y) / box.height - 1, -1.0, 1.0)};
}

}  // namespace

// The prefix keeps a cart from sharing label and motion with an edition of the same id. A shell
// colour that can't be read falls back on the edition's, and a cart's finish text may name both
// finishes at once.
Cartridges::CartSkin Cartridges::cartSkin(const EditionRecord& edition) const {
  const CartRecord* cart = view_.app.carts.activeCartRow(edition.id);
  if (!cart) return {edition.id, cartColor(edition.id), edition.id == "belmire", edition.id == "belmire"};
  const auto has = [&](const char* finish) { return cart->finish.find(finish) != std::string::npos; };
  return {"cart:" + cart->id, shellColor(cart->shell).value_or(cartColor(edition.id)), has("sparkle"), has("holo")};
}

// A new revision drops the cached labels, since a cart's art may change under the same id. The
// entry is made before the picture is loaded, so one that fails stays empty and isn't tried again
// in every frame.
void Cartridges::prepare(const EditionRecord& edition) {
  const Carts& carts = view_.app.carts;
  if (std::exchange(labelsOfRevision_, carts.revision()) != carts.revision()) labels_.clear();
  const auto [label, isNew] = labels_.try_emplace(cartSkin(edition).key);
  if (!isNew) return;
  if (const CartRecord* cart = carts.activeCartRow(edition.id))
    label->second = kit::Picture::decodeForeign(CartStore().labelArt(cart->id).valueOr({}).png);
  else
    label->second = kit::Picture::load("assets/labels/" + edition.id + ".png");
}

// True only in the frame in which a press ends as a click: released, not dragged, and with nothing
// shielding the kit. Once past the slop, dragged stays set, so returning to the start doesn't turn
// a drag back into a click.
bool Cartridges::follow(Motion& motion, bool clicked) {
  constexpr double CART_DRAG_SLOP = 8, STEEPEST = 1.2;
  const kit::FrameInput& input = view_.kit.input;
  if (clicked) {
    motion.heldAt = motion.lastDrag = input.pointer;
    motion.dragged = false;
  }
  if (!motion.heldAt) return false;
  motion.dragged |= std::hypot(input.pointer.x - motion.heldAt->x, input.pointer.y - motion.heldAt->y) > CART_DRAG_SLOP;
  if (!input.down) {
    motion.heldAt.reset();
    return !motion.dragged && !view_.kit.shielded();
  }
  if (!motion.dragged) return false;
  // lastDrag still holds the place of the press when the slop is first passed, so no movement is
  // lost: a first step of 10 to the right turns by 0.18.
  const Point last = std::exchange(motion.lastDrag, input.pointer);
  motion.spin += 0.018 * (input.pointer.x - last.x);
  motion.pitchDrag = std::clamp(motion.pitchDrag + 0.01 * (input.pointer.y - last.y), -STEEPEST, STEEPEST);
  return false;
}

void Cartridges::settle(Motion& motion, bool hot) {
  constexpr double TURN = 2 * std::numbers::pi;
  // The cap keeps the easing stable after a pause: a step above 0.25 would carry the spin past its
  // rest.
  const double time = view_.kit.input.time, dt = std::clamp(time - std::exchange(motion.lastTime, time), 0.0, 0.08);
  if (!motion.heldAt) {
    // Eases to the nearest whole turn rather than to zero. A spin of 10 is 1.59 turns, so it runs
    // on to 12.57 instead of unwinding.
    motion.spin += (std::round(motion.spin / TURN) * TURN - motion.spin) * 4 * dt;
    motion.pitchDrag -= motion.pitchDrag * 4 * dt;
  }
  if (!std::exchange(motion.wasHot, hot) && hot) {
    motion.juiceStart = time;
    motion.juiceTurn = std::fmod(time * 1000, 2) < 1 ? 0.012 : -0.012;
    motion.visScale = 0.988;
  }
  const double since = time - motion.juiceStart, left = std::max(0.0, 1 - since / JUICE_SECONDS);
  // The swing fades with the cube of the time left: after 0.2 seconds its reach is down from 0.02
  // to 0.0025.
  const double target = (hot ? 1.05 : 1) + 0.02 * std::sin(50.8 * since) * left * left * left;
  motion.visScale = target + (motion.visScale - target) * std::exp(-60 * dt);
}

bool Cartridges::useShader(const Rect& box, Point look, const Motion& motion) {
  constexpr double GLITTER_CELL = 19, LONGEST_TIME = 3600;
  // A failed compile is kept as an empty shader, so it isn't repeated in each frame.
  if (!shader_) shader_ = Shader::compile(FINISH_EFFECT, HOVER_PLACE).valueOr({});
  const auto set = [&](const char* name, auto... numbers) {
    return shader_->set(name, {static_cast<float>(numbers)...});
  };
  // One refused value gives up the shader, and the caller then leans the shell by hand. Time wraps
  // after an hour, as a large float would lose the small steps; finish is left for the caller to
  // set.
  const bool accepted =
      *shader_ && set("mouse_screen_pos", look.x, look.y) && set("screen_size", view_.m.W, view_.m.H) &&
      set("screen_scale", std::max(1.0, 0.4 * std::min(box.width, box.height))) &&
      set("finish_time", std::fmod(view_.kit.input.time, LONGEST_TIME)) && set("finish_spin", motion.spin) &&
      set("glitter_cell", GLITTER_CELL * Theme::scale() * Theme::density());
  if (accepted) Graphics::setShader(*shader_);
  return accepted;
}

void Cartridges::cartridgeButton(const Rect& box, const std::string& key, const EditionRecord& edition,
                                 const Action& action) {
  kit::Kit& kit = view_.kit;
  const CartSkin skin = cartSkin(edition);
  Motion& motion = motions_[skin.key];
  const kit::Kit::Touch touch =
      action ? kit.control(box, key) : kit::Kit::Touch{.hovered = kit.hover(box), .clicked = kit.press(box)};
  view_.pointer.markNoDrag(box);
  // follow has to be asked first, because it updates heldAt. While the pointer holds the
  // cartridge, touch.activated is ignored, so that a drag can't set off the action.
  if (follow(motion, touch.clicked) || (touch.activated && !motion.heldAt)) view_.queue(key, action);
  settle(motion, touch.hot());
  // Comes after settle, so the animation of a cartridge out of sight keeps running.
  if (!Theme::shows(box)) return;
  if (touch.focused) kit.focusOutline(kit::inset(box, -view_.m.px(12)), Theme::cardRadius());

  const double since = kit.input.time - motion.juiceStart, left = std::max(0.0, 1 - since / JUICE_SECONDS);
  CartridgeShape::Pose pose{kit::middleOf(box),
                            box.width,
                            box.height,
                            -0.42 + motion.spin,
                            0.14 + motion.pitchDrag,
                            2 * motion.juiceTurn * std::sin(40.8 * since) * left * left,
                            motion.visScale};
  if (motion.heldAt) {
    const Point lean = offCentre(box, kit.input.pointer);
    pose.centre = {pose.centre.x + 0.025 * box.width * lean.x, pose.centre.y + 0.018 * box.height * lean.y};
    pose.scale *= 0.965;
  }
  const Point look = touch.hovered   ? kit.input.pointer
                     : touch.focused ? kit::middleOf(box)
                                     : idleLook(box, skin.key, kit.input.time);
  const Graphics::Scope scope;
  const bool shaded = useShader(box, look, motion);
  // Without the shader, which would press the shell in at the look point, the pose itself tilts a
  // little.
  if (!shaded) pose.yaw += 0.08 * offCentre(box, look).x, pose.pitch += 0.05 * offCentre(box, look).y;
  const CartridgeShape shape(pose, skin.shell);
  // finish is changed between the two draws, so the shell can sparkle while the label is holo. A
  // label without holo keeps the shell's finish.
  if (shaded) shader_->set("finish", skin.sparkle ? FINISH_SPARKLE : FINISH_NONE);
  shape.drawBody();
  const auto label = labels_.find(skin.key);
  if (label == labels_.end() || !label->second || !shape.showsFront()) return;
  if (shaded && skin.holo) shader_->set("finish", FINISH_HOLO);
  shape.drawLabel(labelMesh_, label->second.sized(shape.labelPixels()));
}

}  // namespace kirvane::launcher
