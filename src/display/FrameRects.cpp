/*
 * Works out where the view, the letterbox and the interface lie in a frame, and trades these
 * places with mods as tables. The constructor computes them from the metrics, the record functions
 * write them out under the names that mods use, and adopt() takes changed ones back. Places are
 * computed in framebuffer pixels and kept in units beside them, so whoever changes one must change
 * the other.
 */
#include "display/FrameRects.h"

#include "base/Tables.h"
#include "display/DisplayOptions.h"

namespace kirvane {

FrameRects::FrameRects(const DisplayMetrics& metrics, Size surface, int fit, int uiScale, bool uiFill)
    : DisplayMetrics(metrics) {
  const Rect room = Rect::of(pixels);
  view = inUnits({origin.x, origin.y, room.width, room.height});
  // Before the first centred(), which subtracts it.
  lifted = lift(pixels.height, surface.height * fit);
  letterbox = centred(surface, fit);

  // Rect holds doubles, so this may be a fraction: 1920x1080 for 160x144 gives 7.5. An interface
  // scale above that is brought down to it, even when filling is not asked for.
  const double filling = std::min(room.height / surface.height, room.width / surface.width);
  const bool fills = (uiFill && !FaithfulRes::scaleCap()) || uiScale > filling;
  ui = centred(surface, fills ? filling : uiScale);
  // The lift was measured for the letterbox, and a larger interface could leave the view at the
  // top. In 1080x2400 with a lift of 768, an interface of scale 6.75 is 972 high and would start
  // at 714 - 768 = -54; it starts at 0 instead. Its place in units has to follow.
  ui.pixels.y = std::max(ui.pixels.y, origin.y);
  ui.rect = inUnits(ui.pixels);
}

Placed FrameRects::centred(Size source, double scale) const {
  const double width = source.width * scale, height = source.height * scale;
  // The corner falls on a whole pixel, and an odd pixel left over goes to the right or the bottom.
  // A source larger than the view gets a corner outside it.
  const Rect at{origin.x + std::floor((pixels.width - width) / 2 + HAIR),
                origin.y + std::floor((pixels.height - height) / 2 + HAIR) - lifted, width, height};
  return {source, scale, at, inUnits(at), {scale / dpi.x, scale / dpi.y}};
}

Table FrameRects::fitRecord() const {
  return Table::make({{"ww"_n, window.width},
                      {"wh"_n, window.height},
                      {"pw"_n, pixels.width},
                      {"ph"_n, pixels.height},
                      {"ox"_n, letterbox.rect.x},
                      {"oy"_n, letterbox.rect.y},
                      {"vpw"_n, letterbox.rect.width},
                      {"vph"_n, letterbox.rect.height},
                      {"scale"_n, letterbox.scale},
                      {"dpiX"_n, dpi.x},
                      {"dpiY"_n, dpi.y},
                      {"uiw"_n, ui.source.width},
                      {"uih"_n, ui.source.height},
                      {"Sx"_n, letterbox.unitsPerPixel.x},
                      {"Sy"_n, letterbox.unitsPerPixel.y}});
}

Table FrameRects::record() const {
  // Adds the view and the interface's place, which adopt() reads back under these same names.
  return with(fitRecord(), {{"Sp"_n, letterbox.scale},
                            {"vx"_n, origin.x},
                            {"vy"_n, origin.y},
                            {"cut"_n, cut},
                            {"lift"_n, lifted},
                            {"vux"_n, view.x},
                            {"vuy"_n, view.y},
                            {"vuw"_n, view.width},
                            {"vuh"_n, view.height},
                            {"Up"_n, ui.scale},
                            {"Ux"_n, ui.unitsPerPixel.x},
                            {"Uy"_n, ui.unitsPerPixel.y},
                            {"uox"_n, ui.rect.x},
                            {"uoy"_n, ui.rect.y},
                            {"uvpw"_n, ui.rect.width},
                            {"uvph"_n, ui.rect.height}});
}

Table FrameRects::gameRecord() const {
  return Table::make({{"width"_n, window.width},
                      {"height"_n, window.height},
                      {"gameX"_n, letterbox.rect.x},
                      {"gameY"_n, letterbox.rect.y},
                      {"gameWidth"_n, letterbox.rect.width},
                      {"gameHeight"_n, letterbox.rect.height},
                      {"scale"_n, letterbox.scale},
                      {"dpiX"_n, dpi.x},
                      {"dpiY"_n, dpi.y}});
}

Table FrameRects::withView(const Table& record) const {
  return with(record,
              {{"viewX"_n, view.x}, {"viewY"_n, view.y}, {"viewWidth"_n, view.width}, {"viewHeight"_n, view.height}});
}

void FrameRects::adopt(const Table& record) {
  const auto point = [&](const Name& x, const Name& y) {
    // A missing number becomes NaN. A NaN factor fails both comparisons in `sensible`, so that
    // place stays as it was.
    return Point{record.get(x).number(NAN), record.get(y).number(NAN)};
  };
  const auto place = [&](Placed& placed, Point at, Point scale) {
    const auto sensible = [](double factor) { return factor >= SMALLEST_SCALE && factor <= LARGEST_SCALE; };
    // The size follows from the source and the factors; a width or height in the record is not
    // read.
    const Rect rect{at.x, at.y, placed.source.width * scale.x, placed.source.height * scale.y};
    // The limits hold for pixels, not units: a factor of 2 at 1.5 pixels to the unit is tested as
    // 3. A picture wholly outside the view is refused.
    if (!sensible(scale.x * dpi.x) || !sensible(scale.y * dpi.y) || clipToView(rect).empty()) return;
    const Rect covered{rect.x * dpi.x, rect.y * dpi.y, rect.width * dpi.x, rect.height * dpi.y};
    placed = {placed.source, scale.x * dpi.x, covered, rect, scale};
  };
  const Point corner = point("vux"_n, "vuy"_n), size = point("vuw"_n, "vuh"_n);
  const Rect inWindow = intersection({corner.x, corner.y, size.x, size.y}, Rect::of(window));
  // The view goes first, because both places are then checked against the new one.
  if (!inWindow.empty()) view = inWindow;
  place(letterbox, point("ox"_n, "oy"_n), point("Sx"_n, "Sy"_n));
  place(ui, point("uox"_n, "uoy"_n), point("Ux"_n, "Uy"_n));
}

Table FrameGeometry::record() const {
  // After a mod's own composition the view is left out, and the rest of the record is the same.
  return composedByMod ? rects.gameRecord() : rects.withView(rects.gameRecord());
}

}  // namespace kirvane
