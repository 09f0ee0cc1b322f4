/*
 * Draws one frame in the playfield. drawContained sets the clip, the origin and the playfield, and
 * drawScene then picks a single way to fill it: the failure page, a screen with its own surround,
 * paper, or the world. Each way paints the edges first, lets the letterbox hook have its turn, and
 * draws the stack of screens last. The notice goes on top of them all.
 */
#include "app/gen2/Scene.h"

#include "app/gen2/Game2.h"
#include "base/Tables.h"
#include "display/Playfield.h"
#include "display/PresentStage.h"
#include "display/UIAnchor.h"
#include "hooks/Runtime.h"
#include "ui/gen2/Panel.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

namespace {

constexpr Color DARK_BACKDROP{0.07f, 0.05f, 0.02f}, BANNER{0.85f, 0.57f, 0.13f}, STATUS_TEXT{0.92f, 0.90f, 0.82f};

// Gives an empty table when the lowest visible screen is not to be rendered, so callers can ask it
// questions without a check of their own.
Table visibleBaseState(const StateStack& stack) {
  const Table base = stack.at(stack.visibleBase());
  return stack.renderVisible(base) ? base : Table();
}

Value answerTo(const Table& screen, const Name& query) {
  return ask(screen, query).value_or(Values{})[0];
}

bool hasSurround(const Table& screen) {
  return screen.look("drawWidescreen"_n).kind() == Kind::function;
}

// The page below a text box keeps its surround.
Table widescreenLayer(const StateStack& stack) {
  // The top screen is asked first. When it is a text box with no surround, the page at the visible
  // base gets its turn.
  for (const Table& screen : {stack.top(), visibleBaseState(stack)})
    if (stack.renderVisible(screen) && hasSurround(screen) && answerTo(screen, "drawsWidescreen"_n).truthy())
      return screen;
  return {};
}

void drawSurroundOf(const Table& screen, double width, double height) {
  const Graphics::Scope scope;
  ask(screen, "drawWidescreen"_n, {width, height});
}

}  // namespace

// The rects and the placard are held by reference and must outlive the scene. fit_ is computed
// from width_ and height_, which therefore have to stay declared before it.
Scene::Scene(Game2& game, const FrameRects& rects, std::optional<Placard>& placard)
    : game_(game),
      rects_(rects),
      placard_(placard),
      width_(rects.view.width),
      height_(rects.view.height),
      fit_(Fit::of(width_, height_)) {}

Value Scene::textboxPaper(Game2& game) {
  return answerTo(visibleBaseState(game.stack()), "paperColor"_n);
}

void Scene::drawContained() {
  // Leaves the playfield even when a screen raises an error while it draws. It is destroyed before
  // the graphics scope, so the two are undone in reverse order.
  struct Leave {
    ~Leave() { Playfield::leave(); }
  };
  const Graphics::Scope scope;
  if (rects_.cut) Graphics::setScissor(rects_.view);
  Graphics::translate(rects_.view.x, rects_.view.y);
  Playfield::enter(rects_.view);
  const Leave leave;
  drawScene();
  const Fit::Entered picture(fit_);
  game_.notice().draw();
}

void Scene::drawScene() {
  // Stays false on every way out but drawOverWorld, which sets it to true.
  game_.face().set("frameWorldActive"_n, false);
  World* world = game_.standingWorld();
  if (!world && !game_.inFillBoot()) return drawFailure();
  if (drawOverSurround()) return;
  // A hook that was asked just now may have ended the opening.
  if (!world || game_.inFillBoot() || flag(visibleBaseState(game_.stack()), "isOpaque"_n)) return drawOverPaper();
  drawOverWorld(*world);
}

bool Scene::drawOverSurround() {
  const Table layer = widescreenLayer(game_.stack());
  if (layer.absent()) return false;
  drawSurroundOf(layer, width_, height_);
  paintBattleSurround();
  letterbox(false);
  // A layer that is also the top screen has nothing over it, so the stack need not be drawn. With
  // a text box over a page, the page is the layer but not the top, and drawStack adds the box.
  // During the fill boot the layer must be the visible base as well.
  const bool allDrawn =
      layer.is(game_.stack().top()) && (!game_.inFillBoot() || layer.is(visibleBaseState(game_.stack())));
  if (!allDrawn) drawStack();
  return true;
}

void Scene::drawOverPaper() {
  const Table base = visibleBaseState(game_.stack());
  if (!game_.inFillBoot() && hasSurround(base))
    drawSurroundOf(base, width_, height_);
  else
    Page::fillSurround(width_, height_, WHITE);
  letterbox(false);
  drawStack();
}

void Scene::drawOverWorld(World& world) {
  game_.face().set("frameWorldActive"_n, true);
  letterbox(true);
  {
    // Keeps what the world does to the graphics state away from the screens that follow.
    const Graphics::Scope scope;
    world.draw();
  }
  // Not cut off at the picture's edges: a wipe covers all of the map.
  const Graphics::Scope scope;
  // Uses the world's own scale instead of fit_, so that the screens match the map they stand on.
  const Fit fit = Fit::of(width_, height_, world.fitScale());
  Graphics::translate(fit.x, fit.y);
  Graphics::scale(fit.scale, fit.scale);
  game_.stack().draw();
  game_.onlinePlay().drawOverMap();
}

void Scene::drawStack() const {
  const Fit::Entered picture(fit_);
  game_.stack().draw();
}

void Scene::paintBattleSurround() const {
  const StateStack& stack = game_.stack();
  // Goes from the top screen down. The first one that answers decides, and a mode other than black
  // ends the search with nothing painted.
  for (int at = stack.count(); at >= 1; at--) {
    const auto mode = ask(stack.at(at), "bgMode"_n);
    if (!mode) continue;
    if ((*mode)[0].is("black"))
      for (const Rect& bar : subtract({{0, 0, width_, height_}}, fit_.picture())) Graphics::fill(bar, BLACK);
    return;
  }
}

// Its record has places in the target, not in the playfield.
void Scene::letterbox(bool worldActive) const {
  if (!Runtime::wantsHook("render.letterbox"_n)) return;
  const Graphics::Scope scope;
  // Undoes the shift that drawContained made to the view's corner.
  Graphics::translate(-rects_.view.x, -rects_.view.y);
  takenOver("render.letterbox"_n, {with(rects_.fitRecord(), {{"worldActive"_n, worldActive}})});
}

// A screen that is there tells of it.
void Scene::drawFailure() const {
  Graphics::fill({0, 0, width_, height_}, DARK_BACKDROP);
  if (game_.stack().count() > 0) {
    letterbox(false);
    return drawStack();
  }
  // Made on the first failure frame and kept by the caller, so later frames use it again.
  if (!placard_) placard_.emplace();
  const Size page = rects_.view.size();
  const std::string status = game_.face().get("status"_n).text();
  placard_->drawCentred("KIRVANE ORVO", page, 0.38, BANNER);
  placard_->drawCentred(status.empty() ? "Failed to boot Gen 2 world." : status, page, 0.48, STATUS_TEXT);
}

}  // namespace kirvane::gen2
