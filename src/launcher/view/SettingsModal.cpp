/*
 * Draws the settings dialog and the troubleshooting panel. The dialog pages through the rows that
 * Settings supplies, and each row's controls queue an edit, a run or a step by row index. All rows
 * on a page have one height, worked out before paging, so the page size holds for every page. The
 * troubleshooting panel switches safe mode and opens the bug report.
 */
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// A row with a step gets an arrow at each end and its value between them. The others get the value
// and one button, which edits text if the row has setText and otherwise runs the row's action.
void buildSettingControls(View& view, const Rect& place, size_t index) {
  Settings& settings = view.app.settings;
  const SettingsRow& row = settings.rows()[index];
  const kit::Metrics& m = view.m;
  // Keys count from 1, so index 0 gives set-1, while the actions pass the index itself.
  const std::string key = formatText("set-%d", index + 1);
  if (!row.step) {
    const Button button =
        row.setText
            ? Button{key + "-edit", Strings::get("Edit"), [&settings, index] { settings.edit(index); }, Kind::accent}
            : Button{key + "-act", row.actionLabel, [&settings, index] { settings.run(index); },
                     row.danger ? Kind::danger : Kind::ghost};
    // The button is at least 72 wide, so short labels line up from row to row, but it never
    // exceeds the place it was given.
    const double width = std::min(place.width, std::max(view.widthOf(button), m.px(72)));
    view.kit.textIn(Font::strong, settings.valueOf(row), {place.x, place.y, place.width - width - m.gap, place.height},
                    PAL::heading, Align::right);
    return view.btn({place.right() - width, place.y, width, place.height}, button);
  }
  // The width of the controls in buildSettingsModal is built from this same expression, so change
  // both together.
  const double side = std::max(m.tapMin, m.px(34));
  for (const int direction : {-1, 1}) {
    const auto arrow = [&](const Rect& box, Rgb ink) {
      kit::drawChevron(kit::centredIn(box, m.px(11), m.px(11)), direction, ink);
    };
    view.btn({direction < 0 ? place.x : place.right() - side, place.y, side, place.height},
             {key + (direction < 0 ? "-prev" : "-next"), "",
              [&settings, index, direction] { settings.step(index, direction); }},
             {.drawFn = arrow});
  }
  view.kit.textIn(Font::strong, settings.valueOf(row),
                  kit::centredIn(place, place.width - 2 * side - m.px(8), place.height), PAL::heading, Align::centre);
}

}  // namespace

void buildSettingsModal(View& view) {
  constexpr int MOST_ROWS = 24;
  Settings& settings = view.app.settings;
  kit::Kit& kit = view.kit;
  const kit::Metrics& m = view.m;
  const std::vector<SettingsRow>& rows = settings.rows();
  const auto head = [&](Column& column) {
    view.withButtons(column, kit::titled(Strings::get("Settings")),
                     {view.closeButton("settings-close", [&settings] { settings.close(); })}, 60);
    // Notices take the place of the hint below.
    if (view.notices(column, Notices::SETTINGS)) return;
    column.text(Font::micro, Strings::get("Saved to your options file; the game applies these on its next start."),
                PAL::muted, 2);
  };
  const auto body = [&](Column& column) {
    const double margin = m.px(4), indent = m.px(12), controls = 2 * std::max(m.tapMin, m.px(34)) + m.px(140);
    // The label starts one indent from the left and stops one indent short of the controls; the
    // margin is the inset at the right edge.
    const double beside = column.w - controls - 2 * indent - margin;
    // One label that is too long puts every row's label above its controls, because paging needs
    // equal heights. Captions have no controls and do not count.
    const bool stacked = std::ranges::any_of(rows, [&](const SettingsRow& row) {
      return !row.isCaption() && kit.textWidth(Font::small, row.label) > beside;
    });
    // With a margin of 4 and a tapMin of 44, a row is 52 high with its label beside the controls.
    // Stacking adds the label's text height and another 4.
    const double labelHeight = stacked ? kit.textHeight(Font::small) + margin : 0,
                 height = labelHeight + m.tapMin + 2 * margin;
    // The head is measured because its notices change its height. The tapMin is kept for the
    // pager.
    const double room = std::min(m.px(720), 0.95 * m.h) - column.measure(head) - m.tapMin - m.px(60);
    // The gap must equal the one given to rowsThatFit below, or the rows would not fill the room
    // as counted.
    column.gap = margin;
    view.paged(column, "settings", std::ssize(rows), kit::Kit::rowsThatFit(room, height, margin, 1, MOST_ROWS),
               [&](int index) {
                 const Rect line = column.take(height), inner = kit::inset(line, margin);
                 // A caption takes a full row but is drawn in the bottom 28 of it, close to the
                 // rows it heads.
                 if (rows[index].isCaption())
                   return kit.caption({line.x, line.bottom() - m.px(28), line.width, m.px(28)}, rows[index].label);
                 kit.card(line, Card::row);
                 kit.textIn(Font::small, rows[index].label,
                            {line.x + indent, inner.y, stacked ? line.width - 2 * indent : beside,
                             stacked ? labelHeight : inner.height},
                            PAL::text);
                 const double width = stacked ? inner.width : controls;
                 // In a stacked row labelHeight moves the controls below the label; otherwise it
                 // is 0 and they share the line.
                 buildSettingControls(view, {inner.right() - width, inner.y + labelHeight, width, m.tapMin}, index);
               });
  };
  kit::dialog(kit, {"settings", 640, head, body});
}

// Only the column is used; the panel has no paged list, so the room it is offered does not matter.
void buildBugPanel(View& view, Column& column, double) {
  Launcher& app = view.app;
  const kit::Metrics& m = view.m;
  const bool safe = app.settings.safeModeEnabled();
  column.line(Font::title, Strings::get("Troubleshooting"), PAL::heading);
  view.notices(column, Notices::BUG);
  column.card([&](Column& card) {
    const double side = std::max(m.tapMin, m.px(52));
    // The text is laid out at the card's next free position without taking space. Its height then
    // decides how much the card gives up, so the toggle can be centred on the same line.
    Column text(view.kit, card.x, card.next(), card.w - side - m.gap);
    text.gap = m.px(2);
    text.line(Font::button, Strings::get("Safe mode"), PAL::heading);
    text.text(Font::small,
              Strings::get(safe ? "All mods are disabled and their toggles are locked until safe mode is turned off."
                                : "Temporarily disable every mod while you reproduce a bug."),
              PAL::detail);
    const Rect line = card.take(std::max(text.height(), m.tapMin));
    if (view.kit.toggle({line.right() - side, line.y, side, line.height}, "bug-safe-mode", safe))
      view.queue("bug-safe-mode", [&app] {
        // Both steps are one queued action, with the lookups stopped before the mode changes.
        app.releases.stopLookups();
        app.settings.toggleSafeMode();
      });
  });
  const auto report = [&](Column& text) {
    text.line(Font::button, Strings::get("Something not working?"), PAL::heading);
    text.text(Font::small, Strings::get("Open the Quenvik bug report form. No login required."), PAL::detail);
  };
  column.card([&](Column& card) {
    view.withButtons(card, report,
                     {{"bug-report", Strings::get("Report a bug"), [&app] { app.reportIssue(); }, Kind::accent}}, 220);
  });
}

}  // namespace kirvane::launcher
