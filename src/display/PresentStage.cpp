/*
 * Collects a frame in a canvas of its own when a hook, a shader or a pipeline wants it, then puts
 * it on the target that was current at construction. The constructor decides, and `finish` does
 * nothing if no canvas was taken. In `finish` the pipelines come first, `render.output` gets their
 * result and may end the stage, and otherwise the shader step draws it.
 */
#include "display/PresentStage.h"

#include "base/Tables.h"
#include "display/CanvasHandle.h"
#include "display/Pipelines.h"
#include "display/ShaderFX.h"
#include "hooks/Runtime.h"

namespace kirvane {

bool takenOver(const Name& hook, const Values& arguments) {
  const Graphics::Scope scope;
  return Runtime::call(
             hook, [](const Values&) { return Values{false}; }, arguments)[0]
      .isTrue();
}

PresentStage::PresentStage(Surface& surface, const FrameRects& rects, int generation)
    : surface_(surface),
      rects_(rects),
      generation_(generation),
      hasSubscriber_(Runtime::wantsHook("render.output"_n) && takenOver("render.output_enabled"_n, {})) {
  // `target_` was read by its default initialiser before this switch, so it still names the
  // frame's destination.
  if (hasSubscriber_ || ShaderFX::active() || Pipelines::wantsPresent())
    Graphics::setTarget(surface_.fit(rects.window));
  else
    surface_.release();
}

void PresentStage::finish(const Placed& picture) {
  if (!surface_.canvas()) return;
  Graphics::setTarget(target_);
  if (rects_.cut) Graphics::clear(BLACK);  // round the view, a mod's viewport still shows an earlier picture
  const Table context = Table::make({{"width"_n, rects_.window.width},
                                     {"height"_n, rects_.window.height},
                                     {"scale"_n, rects_.letterbox.scale},
                                     {"dpi"_n, rects_.dpi.y},
                                     {"dpiX"_n, rects_.dpi.x},
                                     {"dpiY"_n, rects_.dpi.y}});
  const Value composed = Pipelines::present(surface_.handle(), context);
  if (hasSubscriber_ && takenOver("render.output"_n,
                                  {with(rects_.gameRecord(), {{"canvas"_n, composed}, {"generation"_n, generation_}})}))
    return;

  const Canvas processed = CanvasHandle::canvasOf(composed);
  // A pipeline may answer with no canvas, or with the very target, which can't be drawn onto
  // itself; then the unprocessed picture is shown.
  const bool drawable = processed && processed != Graphics::target();
  const Graphics::Scope scope;
  if (rects_.cut) Graphics::setScissor(rects_.view);
  ShaderFX::render(drawable ? processed : surface_.canvas(), picture, rects_);
}

}  // namespace kirvane
