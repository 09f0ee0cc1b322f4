#pragma once
#include "display/FrameRects.h"
#include "display/Surface.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// The last stage of a frame, for those who work on the finished picture: post-process pipelines, the hook
// "render.output" and shader presets. Without any of them the frame is composed straight into the window.
class PresentStage {
 public:
  // Makes the canvas the target when this frame needs it, and gives it back when not.
  PresentStage(Surface& surface, const FrameRects& rects, int generation);
  // Puts what was composed on screen. The picture is where the game lies in it.
  void finish(const Placed& picture);

 private:
  Surface& surface_;
  const FrameRects& rects_;
  Canvas target_ = Graphics::target();  // where the frame is due
  int generation_;
  bool hasSubscriber_;
};

// Asks a hook through which a mod takes a stage of the frame over. Only true counts, and what the mod leaves set in the
// drawing state is undone.
bool takenOver(const Name& hook, const Values& arguments);

}  // namespace kirvane
