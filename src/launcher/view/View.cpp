/*
 * Paints one frame of the launcher and opens the on-screen keyboard for text fields. draw() turns
 * input into the kit's frame, then lays the page, the modals, the loader and the fade over one
 * another; the cursor and the toast come after the kit's frame has ended. drawPage() measures
 * header and footer to choose between two ways of scrolling, and drawPanel() picks the panel by
 * the name of the shown tab.
 */
#include "display/GameViewport.h"
#include "host/graphics/Smooth.h"
#include "launcher/kit/Loader.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

View::View(Launcher& launcher)
    : app(launcher),
      logo(kit::Picture::load("assets/logo/logo.png")),
      footerMark(kit::Picture::load("assets/logo/mark.png").invert()),
      gearIcon(kit::Picture::load("assets/launcher/gear.png")),
      modsIcon(kit::Picture::load("assets/launcher/mods.png")),
      findIcon(kit::Picture::load("assets/launcher/find.png")),
      bugIcon(kit::Picture::load("assets/launcher/bug.png")) {}

// Does nothing until an edition is chosen and its ROM is ready.
void View::prepare() {
  if (const EditionRecord* edition = app.tabs.edition(); edition && app.roms.ready(edition->id))
    cartridges.prepare(*edition);
}

void View::detach() {
  pointer.handle(event::FocusChanged{false}, app.pulse);
  kit.clearCaches();
}

void View::draw() {
  GameViewport::reset();
  kit.beginFrame(pointer.take(app.pulse, app.controls.padCursor()));
  Theme::field();
  const auto drawAll = [&] {
    // Set before the page is drawn, because its controls are handled as they are drawn and must
    // know of a modal that comes after them.
    kit.blockClicks = modalUp(app);
    drawPage();
    buildModals(*this);
  };
  const Waits::Held wait = app.waits.shown();
  // During a wait or a fade, the page and the modals are still painted but take no input. The
  // loader is drawn outside of this, so its cancel button works.
  wait || app.faded() > 0 ? kit.inertly(drawAll) : drawAll();
  if (wait) drawLoader(*wait);
  if (app.faded() > 0) Theme::fill({0, 0, m.W, m.H}, PAL::bg, app.faded());
  kit.endFrame();
  drawPadCursor();
  drawToast();
}

// The panel scrolls between header and footer. In a window too short for that, all three scroll as one page.
void View::drawPage() {
  const auto at = [&](double top) { return Column(kit, m.contentX, top, m.contentW); };
  const auto header = [&](Column& column) { buildHeader(*this, column); };
  const auto footer = [&](Column& column) { buildFooter(*this, column); };
  const double headerHeight = at(0).measure(header) + m.gap, footerHeight = at(0).measure(footer);
  // With a height of 720, a header of 80 with its gap, a footer of 40 and a gap of 10, the room is
  // 590, enough for the 470 of one column at scale 1. At a height of 500 it is 370, and the whole
  // page scrolls.
  const double room = m.h - headerHeight - footerHeight - m.gap, least = m.px(m.twoCol ? 340 : 470);
  const auto drawAt = [&](double top, const Column::Content& part) {
    Column column = at(top);
    part(column);
  };
  // Kept for each tab, so that a tab comes back where it was left.
  kit::Kit::Scroll& scroll = tabScroll_[app.tabs.shown()];
  if (room >= least) {
    drawAt(m.top, header);
    kit.scrolled({m.contentX, m.top + headerHeight, m.contentW + kit.scrollGutter(), room}, scroll,
                 [&](double top) { return drawPanel(top, room); });
    return drawAt(m.top + m.h - footerHeight, footer);
  }
  kit.scrolled(m.frame(), scroll, [&](double top) {
    drawAt(top, header);
    // `room` is the lower bound that keeps the footer at the bottom edge when the panel is short:
    // the parts then add up to exactly m.h.
    const double panelEnd = headerHeight + std::max(room, drawPanel(top + headerHeight, least)) + m.gap;
    drawAt(top + panelEnd, footer);
    return panelEnd + footerHeight;
  });
}

// Returns the height really used, which the scrolling needs. An unknown tab name shows the game
// panel.
double View::drawPanel(double top, double height) {
  Column column(kit, m.contentX, top, m.contentW);
  column.gap = m.gap;
  const std::string& tab = app.tabs.shown();
  (tab == "mods"    ? buildModsPanel
   : tab == "find"  ? buildFindPanel
   : tab == "skins" ? buildSkinsPanel
   : tab == "bug"   ? buildBugPanel
                    : buildGamePanel)(*this, column, height);
  return column.height();
}

void View::drawLoader(const Wait& wait) {
  const std::string title = wait.title.empty() ? Strings::get("Working") : wait.title;
  if (kit::Loader::overlay(kit, {title, wait.detail, wait.progress, wait.cancel != nullptr}))
    queue("loader-cancel", wait.cancel, true);
}

void View::drawPadCursor() {
  auto tip = app.controls.padCursor();
  if (!tip || kit.keyboard.active()) return;
  if (app.traits.isNX) tip = {std::round(tip->x), std::round(tip->y)};  // or it would shimmer
  const auto arrow = [&](double shift) {
    std::array<Point, 7> corners{{{0, 0}, {18, 15}, {10, 15}, {14, 22}, {10, 24}, {6, 16.5}, {0, 22}}};
    for (Point& corner : corners) corner = {tip->x + corner.x + shift, tip->y + corner.y + shift};
    return corners;
  };
  // The arrow is concave at corners 2 and 5, so it is filled as three convex pieces that share the
  // tip.
  const auto fill = [](const std::array<Point, 7>& c, const Color& color) {
    Graphics::setColor(color);
    Graphics::fill(std::vector{c[0], c[1], c[2]});
    Graphics::fill(std::vector{c[0], c[2], c[3], c[4], c[5]});
    Graphics::fill(std::vector{c[0], c[5], c[6]});
    Graphics::setColor(WHITE);
  };
  fill(arrow(2), {0, 0, 0, 0.45f});
  fill(arrow(0), WHITE);
  Smooth::line(arrow(0), 1.5, BLACK, 1 / Theme::density(), true);
}

void View::drawToast() {
  constexpr double GONE_AT = 2.2, FADING = 0.5;
  const std::string& text = app.controls.toast;
  // Full until 1.7 after its start, half at 1.95, gone at 2.2.
  const double alpha = std::min(1.0, (app.controls.toastAt + GONE_AT - app.pulse) / FADING);
  if (text.empty() || alpha <= 0) return;
  const Rect box =
      kit::centredIn({m.x, m.top + m.px(16), m.w, m.px(34)}, kit.textWidth(Font::strong, text) + m.px(36), m.px(34));
  Theme::fillRounded(box, PAL::surface, alpha);
  Theme::strokeRounded(box, PAL::rail[1], alpha);
  kit.textIn(Font::strong, text, box, PAL::heading, Align::centre, alpha);
}

void View::openKeyboard(const TextField& field) {
  // The field is captured by value, as the keyboard stays open long after this call. The new text
  // is set by a queued action, and not at all when the entry is cancelled.
  const auto onDone = [this, field](const std::string& text, bool confirmed) {
    if (confirmed) app.actions.queueAction("vk-done", [field, text] { field.set(text); });
  };
  kit.keyboard.open({*field.text, field.title.empty() ? Strings::get("Enter Text") : field.title, onDone});
}

// The focused field goes first. Without one, the find tab offers its search field, unless a modal
// covers it.
void View::openKeyboardForShownField() {
  if (app.waits.any()) return;
  if (const auto& field = app.text.focused())
    openKeyboard(*field);
  else if (app.tabs.shown() == "find" && !modalUp(app))
    openKeyboard(app.find.searchField());
}

}  // namespace kirvane::launcher
