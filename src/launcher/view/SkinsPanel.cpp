/*
 * Draws the skins panel from top to bottom: title with import button, notices, a row for adding a
 * skin by link, and a card for the skin in use. The presses queue calls on Skins and its shelf,
 * and the panel reads their state afresh each time it is built. A button for My Skins appears only
 * when the host can open it.
 */
#include "launcher/kit/Loader.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

void skinLinkRow(View& view, Column& column) {
  Skins& skins = view.app.skins;
  const Rect line = column.take(view.m.btnH);
  // During a download the progress bar takes over the whole row at the same height, so what lies
  // below does not move and a second link cannot be added here.
  if (const std::string* name = skins.downloading())
    return kit::Loader::bar(view.kit, line, Strings::get("Downloading %s...", *name));
  const Button add{"skins-url-add", Strings::get("Add"), [&skins] { skins.addSkinFromUrl(); }, Kind::accent};
  const double width = view.widthOf(add);
  view.textField({line.x, line.y, line.width - width - column.gap, line.height}, skins.urlField());
  view.btn({line.right() - width, line.y, width, line.height}, add);
}

void currentSkinCard(View& view, Column& card) {
  SkinShelf& shelf = view.app.skins.shelf;
  // This is a copy, so the export action still names the skin that was shown when the button was
  // drawn. An empty id means no skin is enabled, and then the card has no buttons.
  const std::string id = shelf.activeSkin();
  const auto words = [&](Column& text) {
    text.line(Font::caption, Strings::get("CURRENT SKIN"), PAL::muted);
    text.line(Font::button, id.empty() ? Strings::get("No skin enabled") : id, id.empty() ? PAL::muted : PAL::green);
  };
  if (id.empty()) return words(card);
  view.withButtons(card, words,
                   {{"skins-export-current", Strings::get("Export current"),
                     [&shelf, id] { shelf.exportSkin(id, SkinFormat::native); }},
                    {"skins-off", Strings::get("Turn skins off"), [&shelf] { shelf.disableSkins(); }, Kind::danger}});
}

}  // namespace

void buildSkinsPanel(View& view, Column& column, double) {
  constexpr double WIDEST_IMPORT_BUTTON = 0.46;
  Launcher& app = view.app;
  const Button import{"skins-import", app.skins.importButtonLabel(), [&app] { app.skins.chooseSkin(); }, Kind::accent};
  const Rect head = column.take(view.m.btnH);
  // A long label may take at most 46% of the row, 138 of 300, so that the title keeps its room.
  const double width = std::min(view.widthOf(import), head.width * WIDEST_IMPORT_BUTTON);
  view.kit.textIn(Font::title, Strings::get("Skins"), {head.x, head.y, head.width - width, head.height}, PAL::heading);
  view.btn({head.right() - width, head.y, width, head.height}, import);
  view.notices(column, Notices::SKINS);
  skinLinkRow(view, column);
  column.card([&](Column& card) { currentSkinCard(view, card); });
  if (app.host.onOpenSkinStudio) {
    // The game and the active skin are read when the action runs, not when the button is drawn.
    const auto open = [&app] { app.host.onOpenSkinStudio(app.tabs.game(), app.skins.shelf.activeSkin()); };
    view.stack(column, {{"skins-my-skins", Strings::get("My Skins"), open, Kind::accent}});
  }
  column.text(Font::small,
              Strings::get("Import from a file or link, then manage, edit and export individual skins in My Skins."),
              PAL::muted, 3);
}

}  // namespace kirvane::launcher
