/*
 * Draws the frame around the launcher's pages: the header with wordmark and tabs, the footer with
 * update button and patch notes, and the dialog for choosing a game. Tab presses go to app.tabs,
 * and what it reports as shown decides which tab is drawn active. Settings, sync and the game
 * popup are opened on their own and leave the shown page as it is.
 */
#include "core/Version.h"
#include "host/system/Desktop.h"
#include "launcher/EditionLook.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// Draws two arrows from one set of formulas, with way as the direction: the upper points right,
// the lower left. In a box 20 wide the head is 6, so the first runs from 0 over its neck at 14 to
// 20, and the second from 20 over 6 to 0.
void drawSyncGlyph(const Rect& button, Rgb ink) {
  const Rect box = kit::inset(button, 0.27 * button.width);
  const double head = 0.3 * box.width, width = std::max(1.0, 0.11 * box.width);
  for (const int way : {1, -1}) {
    const double y = box.y + box.height * (way > 0 ? 0.08 : 0.5);
    const double tail = way > 0 ? box.x : box.right(), tip = tail + way * box.width, neck = tip - way * head;
    Theme::line({{tail, y}, {neck, y}}, ink, width);
    Theme::polygon({{neck, y - 0.75 * head}, {tip, y}, {neck, y + 0.75 * head}}, ink);
  }
}

// A handheld on its side, above the tab's tag.
void drawSkinGlyph(const Rect& button, Rgb ink) {
  // The glyph is laid out on a grid 42 units wide and scales with the button. The shell spans 7 to
  // 35 across and ends at 24, which leaves the lower part to the tag.
  const double unit = button.width / 42;
  const Rect shell{button.x + 7 * unit, button.y + 8 * unit, 28 * unit, 16 * unit};
  Theme::strokeRounded(shell, ink, 1, std::max(1.0, 1.5 * unit), 4 * unit);
  Theme::fill(kit::centredIn(shell, 10 * unit, 8 * unit), ink);
  for (const double side : {-9, 9})
    Theme::disc({kit::middleOf(shell).x + side * unit, kit::middleOf(shell).y}, 1.8 * unit, ink);
}

void buildWordmarkRow(View& view, const Rect& row) {
  const kit::Metrics& m = view.m;
  const double cluster = 2 * m.chip + m.px(6), top = row.y + (row.height - m.chip) / 2;
  // As much is kept free on the left as on the right, unless that would leave too little for the wordmark.
  const double between = row.width - 2 * (cluster + m.gap), wanted = m.logoH * view.logo.aspect();
  // With 128 free and a wanted width of 240, the limit of 144 is missed, so the wordmark moves to
  // the left at chip height. On isNX it stays centred in any case, because the version badge takes
  // the left corner.
  if (between >= 0.6 * wanted || view.app.traits.isNX)
    view.logo.draw(kit::centredIn(row, std::min(between, m.px(320)), m.logoH));
  else
    view.logo.draw({row.x, top, std::min(row.width - cluster - m.gap, m.chip * view.logo.aspect()), m.chip});
  if (view.app.traits.isNX) {
    const std::string version = std::string("v") + Version::ENGINE;
    const Rect badge{row.x, top, std::max(m.chip, view.kit.buttonWidth(version)), m.chip};
    view.kit.card(badge, Card::badge);
    view.kit.textIn(Font::strong, version, badge, PAL::yellow, Align::centre);
  }
  // The gear comes first: the ring starts on the first control, and that must not be the one that exits.
  view.btn({row.right() - cluster, top, m.chip, m.chip}, {"gear", "", [&app = view.app] { app.settings.open(); }},
           {.face = kit::Face::invert, .image = &view.gearIcon});
  view.btn({row.right() - m.chip, top, m.chip, m.chip}, {"quit", "", [] { pushEvent(event::Quit{}); }},
           {.face = kit::Face::invert,
            .drawFn = [](const Rect& box, Rgb ink) { kit::drawCross(kit::inset(box, 0.35 * box.width), ink); }});
}

void buildGameDropdown(View& view, const Rect& rect) {
  Launcher& app = view.app;
  const EditionRecord& edition = app.tabs.game();
  const bool active = app.tabs.shown() == edition.id;
  const auto caret = [&m = view.m](const Rect& box, Rgb ink) {
    const Point at{box.right() - m.px(17), box.y + box.height / 2};
    Theme::polygon({{at.x - 6 * m.s, at.y - 3 * m.s}, {at.x + 6 * m.s, at.y - 3 * m.s}, {at.x, at.y + 4.5 * m.s}}, ink,
                   0.9);
  };
  // The first press brings the game's page to the front, and a press while it is shown opens the
  // chooser. The cast gives both branches the type void, which the conditional needs.
  const auto action = [&app, active, id = edition.id] {
    active ? static_cast<void>(app.gamePopup = true) : app.tabs.show(id);
  };
  view.btn(rect, {"tab-game", "", action},
           {.face = kit::Face::tab,
            .active = active,
            .color = cartColor(edition.id),
            .letter = editionMark(edition),
            .drawFn = caret});
}

void buildTabRow(View& view, Column& column) {
  Launcher& app = view.app;
  const kit::Metrics& m = view.m;
  // A width of 0 marks a line on which nothing has been placed yet.
  Rect at = column.take(m.chip);
  at.width = 0;
  // Moves at to the next place and wraps when that would pass the right edge. With column.w 300,
  // chips of 44 and gaps of 6, the dropdown takes 68, the next four end at 268, and the last would
  // end at 318 and so starts a new line. An element that is first on its line never wraps, however
  // wide it is.
  const auto place = [&](double width) {
    if (at.width > 0) at.x += at.width + m.px(6);
    if (at.width > 0 && at.x + width > column.x + column.w) at = column.take(m.chip);
    at.width = width;
    return at;
  };
  const auto tab = [&](const std::string& id, kit::ButtonLook look) {
    look.face = kit::Face::tab;
    look.active = app.tabs.shown() == id;
    view.btn(place(m.chip), {"tab-" + id, "", [&app, id] { app.tabs.show(id); }}, look);
  };
  // Marks whatever was placed last, so it has to be called right after its tab.
  const auto markAsBeta = [&] {
    view.betaTag({at.x + m.px(2), at.bottom() - m.px(16), at.width - 2 * m.px(2), m.px(14)});
  };
  buildGameDropdown(view, place(m.chip + m.px(24)));
  tab("mods", {.image = &view.modsIcon});
  tab("find", {.image = &view.findIcon});
  tab("skins", {.drawFn = drawSkinGlyph});
  markAsBeta();
  // Not built with tab(), because sync opens over the page and has its own open state instead of
  // an id in app.tabs.
  view.btn(place(m.chip), {"tab-sync", "", [&app] { app.sync.open(); }},
           {.face = kit::Face::tab, .active = app.sync.isOpen(), .drawFn = drawSyncGlyph});
  markAsBeta();
  // Must be taken before the next tab is placed, since that moves at. A busy engine hides the red
  // dot of a stopped sync.
  const Point corner{at.right() - m.px(8), at.y + m.px(8)};
  if (app.sync.engine() && app.sync.engine()->busy())
    view.kit.spinner(corner, m.px(4), PAL::blue);
  else if (app.sync.hasStopped())
    Theme::disc(corner, m.px(5), PAL::red);
  tab("bug", {.image = &view.bugIcon});
}

// Needs app.check to be set, which the footer makes sure of. While a check runs the button has no
// action, so a second one can't be started from it.
Button updateControl(Launcher& app) {
  Check& check = *app.check;
  if (app.checkState.status == Check::Status::checking)
    return {"updater", Strings::get("Checking..."), {}, Kind::ghost};
  if (app.checkState.status != Check::Status::needsFull)
    return {"updater", Strings::get("Check for updates"), [&check] { check.start(true); }, Kind::ghost};
  // Without an offer of its own the check falls back to the release page, so the button always has
  // an address to open.
  const Check::Offer offer = check.fullUpdateAction().value_or(Check::Offer{"Open releases", check.releaseUrl()});
  return {"updater", Strings::get(offer.label), [url = offer.url] { openAddress(url); }, Kind::warn};
}

}  // namespace

void buildHeader(View& view, Column& column) {
  const kit::Metrics& m = view.m;
  Theme::versionRail({m.x, column.take(m.railH).y, m.w, m.railH});
  buildWordmarkRow(view, column.take(m.logoH + m.px(4)));
  buildTabRow(view, column);
  column.space(m.px(4));
  column.rule();
}

void buildFooter(View& view, Column& column) {
  const kit::Metrics& m = view.m;
  column.gap = m.px(6);
  column.rule();
  Buttons buttons{
      {"patch-notes", Strings::get("Patch notes"), [&app = view.app] { app.showPatchNotes(); }, Kind::ghost}};
  // Inserted in front, so the update button is the one that stays beside the mark when the line is
  // short.
  if (view.app.check) buttons.insert(buttons.begin(), updateControl(view.app));
  const double gap = m.px(10), markWidth = std::min(m.px(130), m.px(22) * view.footerMark.aspect());
  // Capped so that even a long label fits on the first line next to the mark.
  const auto widthOf = [&](const Button& button) {
    return std::min(view.kit.buttonWidth(button.label, Font::micro), column.w - markWidth - gap);
  };
  // The mark and as many as fit beside it, as one centred group; the rest below.
  for (size_t first = 0, end = 0; first < buttons.size(); first = end) {
    // The first button of a line is taken without a test, so each pass makes progress and the loop
    // ends. With column.w 320, a mark of 100, gaps of 10 and buttons of 130 and 90, the line
    // reaches 240; the second would make it 340 and goes below.
    double width = (first == 0 ? markWidth + gap : 0) + widthOf(buttons[end++]);
    while (end < buttons.size() && width + gap + widthOf(buttons[end]) <= column.w)
      width += gap + widthOf(buttons[end++]);
    Rect at = kit::centredIn(column.take(m.tapMin), width, m.tapMin);
    if (first == 0) {
      view.footerMark.draw({at.x, at.y + (at.height - m.px(22)) / 2, markWidth, m.px(22)}, {1, 1, 1, 0.85f});
      at.x += markWidth + gap;
    }
    // The step uses the width that the body has just set for the button drawn.
    for (size_t index = first; index < end; index++, at.x += at.width + gap) {
      at.width = widthOf(buttons[index]);
      view.btn(at, buttons[index], {.font = Font::micro, .glow = buttons[index].kind == Kind::warn});
    }
  }
  column.space(m.px(8));
}

void buildGameModal(View& view) {
  Launcher& app = view.app;
  const kit::Metrics& m = view.m;
  const auto& editions = app.games.order();
  // One row more than there are editions is counted, plus px(120) for the rest of the dialog. With
  // three editions and a btnH of 44 that is 4 * 52 + 120 = 328, so an m.h of 320 gives two
  // columns.
  const int count = std::ssize(editions), columns = (count + 1) * (m.btnH + m.px(8)) + m.px(120) > m.h ? 2 : 1;
  const auto body = [&](Column& column) {
    Rect line;
    for (int index = 0; index < count; index++) {
      if (index % columns == 0) line = column.take(m.btnH);
      const EditionRecord& edition = *editions[index];
      // Closes the popup before it switches, and holds a copy of the id for when it is pressed.
      const auto choose = [&app, id = edition.id] {
        app.gamePopup = false;
        app.tabs.show(id);
      };
      view.btn(kit::shareOf(line, index % columns, columns, m.px(8)),
               {"gamepop-" + edition.id, Strings::get(edition.label), choose},
               {.font = Font::button,
                .face = kit::Face::tab,
                .active = app.tabs.shown() == edition.id,
                .color = cartColor(edition.id),
                .letter = editionMark(edition)});
    }
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("gamepop-close", [&app] { app.gamePopup = false; })});
  };
  kit::dialog(view.kit,
              {"gamepop", columns == 1 ? 360.0 : 440.0, kit::titled(Strings::get("Choose game")), body, foot});
}

}  // namespace kirvane::launcher
