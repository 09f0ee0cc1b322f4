/*
 * Turns entities that carry online data into label records and draws these over the heads in a
 * flat, a tilted or a projected view. collect builds the records once; the three drawing functions
 * then differ in how they find the bottom centre of a label, and share drawPlates for the rest.
 * For pipelines that draw the world themselves, offerTo packs the records and a ready drawing
 * function into their context.
 */
#include "display/OnlineNameplates.h"

#include "base/Merge.h"
#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "base/text/ShortLine.h"
#include "core/Cell.h"
#include "display/Tilt.h"
#include "host/graphics/Graphics.h"
#include "render/LazyShader.h"
#include "render/font/Font.h"

namespace kirvane {
namespace {

constexpr double PLATE_SHADOW = 1;
constexpr Color PLATE_SHADOW_COLOR{0, 0, 0, 0.82f};

// The font's pages are black, so they give only their shape.
Shader textTint() {
  // Colour comes from setColor alone and the page only scales the alpha: the shadow's 0.82 over a
  // page pixel of alpha 0.5 gives 0.41.
  static LazyShader tint(
      "vec4 effect(vec4 color, sampler2D image, vec2 at, vec2 screen) {"
      " return vec4(color.rgb, color.a * texture2D(image, at).a); }");
  return tint.get();
}

// The middle of the cell's bottom edge, with px and py as its top left corner: in cells of 16
// pixels, (32, 48) gives (40, 64).
Point footOf(const Table& entity) {
  return {entity.get("px"_n).finite() + Cell::PIXELS / 2, entity.get("py"_n).finite() + Cell::PIXELS};
}

// Nothing when it is no function, or fails.
Values answerOfMod(const Value& function, const Values& arguments) {
  try {
    return function.kind() == Kind::function ? ModCode::run(Function(function), arguments) : Values{};
  } catch (const std::exception&) {
    return {};
  }
}

std::optional<Point> pointIn(const Values& answer) {
  // NAN as the fallback makes a missing coordinate fail the same test as an infinite one.
  const Point point{answer[0].number(NAN), answer[1].number(NAN)};
  return std::isfinite(point.x) && std::isfinite(point.y) ? std::optional(point) : std::nullopt;
}

bool drawPlainPlate(const std::string& text, Point bottomCentre, const Rect& surface) {
  const double width = Font::width(text);
  const double x = std::floor(bottomCentre.x - width / 2),
               y = std::floor(bottomCentre.y - OnlineNameplates::TEXT_HEIGHT);
  // The shadow counts towards the right edge. A text 30 wide centred on x = 100 starts at 85 and
  // reaches 116 with its shadow, so a surface 115 wide leaves it out.
  if (x < 0 || y < 0 || x + width + PLATE_SHADOW > surface.width || y + OnlineNameplates::TEXT_HEIGHT > surface.height)
    return false;
  const Shader tint = textTint();
  Graphics::setShader(tint);
  Graphics::setColor(PLATE_SHADOW_COLOR);
  if (tint) Font::draw(text, x + PLATE_SHADOW, y + PLATE_SHADOW);
  // Without the shader the black pages stay black under any colour, so the text is drawn in plain
  // black and the shadow is skipped.
  Graphics::setColor(tint ? WHITE : BLACK);
  Font::draw(text, x, y);
  return true;
}

template <class Place>
int drawPlates(const OnlineNameplates::Plates& plates, const Rect& surface, const Table& options, Place place) {
  const Function own(options.get("renderer"_n));
  int drawn = 0;
  for (const Nameplate plate : plates) {
    const Graphics::Scope scope;
    // Set anew for each plate, so that a shader or blend mode left behind by a mod's renderer
    // doesn't reach the next one.
    Graphics::setShader({});
    Graphics::setBlend(Blend::alpha);
    const std::optional<Point> at = place(plate);
    if (!at) continue;
    // A renderer counts as having drawn unless it answers false outright, so one that returns
    // nothing is counted. The test for fitting whole belongs to the plain plate; a renderer gets
    // the surface's size and decides for itself.
    drawn += own.absent() ? drawPlainPlate(plate.label(), *at, surface)
                          : !own({plate, at->x, at->y, surface.width, surface.height})[0].isFalse();
  }
  return drawn;
}

double positiveOr(const Value& value, double otherwise) {
  return value.finite() > 0 ? value.number() : otherwise;
}

}  // namespace

std::optional<std::string> OnlineNameplates::compactName(const Value& name) {
  if (name.absent()) return std::nullopt;
  std::string text = name.shown();
  // Control characters become spaces before the spacing is squeezed, so a line break in a name
  // can't break the label.
  std::ranges::replace_if(text, isControl, ' ');
  text = singleSpaced(text, text.size());
  if (text.empty()) return std::nullopt;
  const std::vector<GlyphSpan> glyphs = Font::split(text);
  // Cuts by glyphs, not bytes, so no character is split. A name of 14 glyphs keeps its first 11
  // and gets a full stop, which makes 12 again; one of exactly 12 stays as it is.
  return glyphs.size() > MAX_GLYPHS ? text.substr(0, glyphs[MAX_GLYPHS - 1].from) + "." : text;
}

OnlineNameplates::Plates OnlineNameplates::collect(const Table& entities) {
  Plates plates(Table::make());
  for (const Table entity : ListOf<Table>(entities)) {
    const Value id = entity.get("onlinePlayerId"_n);
    if (id.absent()) continue;
    const Value mode = entity.get("onlineMode"_n);
    const auto name = compactName(entity.get("onlineName"_n));
    // An entity without a mode passes as one in the world; any other mode than "world" drops it.
    if (!name || !(mode.absent() || mode.is("world"))) continue;
    const Point foot = footOf(entity);
    plates.append(Table::make({{"entity"_n, entity},
                               {"playerId"_n, id},
                               {"text"_n, *name},
                               {"footX"_n, foot.x},
                               {"footY"_n, foot.y},
                               {"screenHeadLift"_n, SCREEN_HEAD_LIFT},
                               {"worldX"_n, foot.x},
                               {"worldY"_n, foot.y - Cell::PIXELS / 2},
                               {"worldHeight"_n, WORLD_HEAD_HEIGHT}}));
  }
  return plates;
}

int OnlineNameplates::drawFlat(const Plates& plates, Point camera, Size surface, const Table& options) {
  return drawPlates(plates, Rect::of(surface), options, [&](const Nameplate& plate) {
    const Point foot = footOf(plate.entity());
    // For a foot at y = 64 and a camera at 0 the label's bottom is at 42, and its 9 rows start at
    // 33.
    return Point{foot.x - camera.x, foot.y - camera.y - SCREEN_HEAD_LIFT};
  });
}

int OnlineNameplates::drawTilt(const Plates& plates, Point camera, Size surface, const Table& options) {
  return drawPlates(plates, Rect::of(surface), options, [&](const Nameplate& plate) {
    const Point foot = footOf(plate.entity());
    const Tilt::GroundPoint landed = Tilt::groundPoint({foot.x - camera.x, foot.y - camera.y}, surface);
    // The lift is taken off after the projection, so it stays 22 pixels however small the ground
    // is drawn there. A scale of 0 or less means no place, and the plate is skipped.
    return landed.scale > 0 ? std::optional(Point{landed.x, landed.y - SCREEN_HEAD_LIFT}) : std::nullopt;
  });
}

int OnlineNameplates::drawProjected(const Plates& plates, const Value& project, double scale, Size surface,
                                    const Table& options) {
  if (plates.length() == 0 || project.kind() != Kind::function) return 0;
  // When a canvas is the target, its size replaces the caller's, as the plates land on it.
  if (const Canvas target = Graphics::target()) surface = target.size();
  const double worldScale = positiveOr(scale, 1);
  // Letters grow with the world at half its scale but never shrink below their own size. A scale
  // of 4 gives 2, and a target of 640 by 360 is then laid out as 320 by 180; a scale of 1 would
  // give 0.5 and is raised to 1.
  const double drawScale =
      std::max(1.0, worldScale * positiveOr(options.get("labelScale"_n), 1.0 / PIPELINE_LABEL_DIVISOR));
  const Rect logical{0, 0, surface.width / drawScale, surface.height / drawScale};
  if (logical.empty()) return 0;
  const Graphics::Scope scope;
  Graphics::scale(drawScale, drawScale);
  return drawPlates(plates, logical, options, [&](const Nameplate& plate) {
    // A head given by headProject is used as it is. Otherwise the foot is projected and lifted in
    // target pixels, 22 * 4 = 88 at a scale of 4. Dividing by drawScale then undoes the scaling
    // set above.
    auto head = pointIn(answerOfMod(options.get("headProject"_n), {plate}));
    if (!head && (head = pointIn(Function(project)(argumentsOf(plate.foot())))))
      head->y -= SCREEN_HEAD_LIFT * worldScale;
    return head ? std::optional(Point{head->x / drawScale, head->y / drawScale}) : std::nullopt;
  });
}

Function OnlineNameplates::voxelHeadProjector(const Table& game, const Table& overworld) {
  const Value require = game.table("mods"_n).table("exports"_n).table(Value(VOXEL_MOD)).table("lib"_n).get("require"_n);
  const Function project(Table(answerOfMod(require, {"Voxel3D"})[0]).get("project"_n));
  if (project.absent()) return {};
  const Value groundAt = Table(answerOfMod(require, {"VoxelScene"})[0]).get("groundAt"_n);
  return Function([project, groundAt, map = overworld.get("map"_n)](const Values& given) {
    const Nameplate plate(given[0]);
    const auto cell = [&](const Name& field) { return std::floor(plate.entity().get(field).finite() / Cell::PIXELS); };
    const double ground = map.absent() ? 0 : answerOfMod(groundAt, {map, cell("px"_n), cell("py"_n)})[0].finite();
    const Point centre = plate.cellCentre();
    // Height is the middle argument here: ground at 16 and a head 18 above it ask for 34. A
    // missing or failing groundAt doesn't stop the projection.
    const auto head = pointIn(answerOfMod(project, {centre.x, ground + plate.worldHeight(), centre.y}));
    return head ? argumentsOf(*head) : Values{};
  });
}

void OnlineNameplates::offerTo(Table context, const Plates& plates, const Table& game, const Table& overworld,
                               Size surface) {
  // Captures by value, because the pipeline calls this after offerTo has returned.
  const auto draw = [=](const Values& given) -> Values {
    if (plates.length() == 0) return {0};
    // Works on a copy, so that the projector added below doesn't turn up in the pipeline's own
    // options.
    Table options = Merge::shallowCopy(Table(given[2]));
    if (options.get("headProject"_n).absent()) options.set("headProject"_n, voxelHeadProjector(game, overworld));
    return {drawProjected(plates, given[0], given[1].number(), surface, options)};
  };
  with(context, {{"nameplates"_n, plates}, {"drawNameplates"_n, Function(draw)}});
}

Table OnlineNameplates::face() {
  return Table::make({{"compactName"_n, plainFunction(+[](const Value& name) { return orAbsent(compactName(name)); })},
                      {"MAX_GLYPHS"_n, MAX_GLYPHS},
                      {"CARD_HEIGHT"_n, TEXT_HEIGHT},
                      {"PIPELINE_LABEL_DIVISOR"_n, PIPELINE_LABEL_DIVISOR},
                      {"SCREEN_HEAD_LIFT"_n, SCREEN_HEAD_LIFT},
                      {"WORLD_HEAD_HEIGHT"_n, WORLD_HEAD_HEIGHT}});
}

}  // namespace kirvane
