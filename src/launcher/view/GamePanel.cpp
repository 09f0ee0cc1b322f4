/*
 * Draws the page of the chosen game and the dialog that manages its ROM. romModel turns the import
 * state into wording and a button, which the ROM card on the page and the dialog both use. Until
 * the ROM is ready the page shows that card; afterwards the cartridge, the online button and the
 * custom carts come first, and the card appears only if the model still has a state. Button
 * actions carry an edition's id back to the launcher, which then plays, imports or opens a list.
 */
#include "base/text/Join.h"
#include "host/system/Desktop.h"
#include "host/system/FilePicker.h"
#include "launcher/EditionLook.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// What there is to say about an edition's dump. Without a state there is nothing.
struct RomModel {
  // A ready edition leaves the state empty but still fills detail and label, because the manage
  // dialog shows them.
  std::string state, detail, label;
  bool enabled = true;
  // When set, the ROM card draws a bar in place of its button.
  std::optional<double> progress;
};

// The order decides when several traits hold: isNX wins over baseRomDiscovery, and that over
// mobile. The result is untranslated until romModel passes it through Strings::get.
const char* dropHint(const HostTraits& traits) {
  return traits.isNX               ? Strings::source("Copy the .gb/.gbc via MTP into imports/.")
         : traits.baseRomDiscovery ? Strings::source("Or copy the .gb/.gbc into baseroms/.")
         : traits.mobile           ? Strings::source("Copy the .gb/.gbc via USB.")
                                   : Strings::source("Or drop the .gb/.gbc file here.");
}

// The first case that applies wins, so the order is the priority: a running import, a failure, a
// ready ROM, other notices, a detected file, a scan, a needed re-import and last the plain
// invitation. A null edition is answered before anything reads it.
RomModel romModel(const Launcher& app, const EditionRecord* edition) {
  if (!edition)
    return {Strings::get("Not supported yet"), Strings::get("Support for this game is on the way."),
            Strings::get("Import unavailable"), false};
  const Roms& roms = app.roms;
  const RomImporter::Card& card = roms.card();
  const std::string import = Strings::get(app.traits.isNX ? "Scan again" : "Import ROM"),
                    none = Strings::get("No ROM imported");
  // The importer has one card for whichever edition it works on, so the edition is compared as
  // well; the others keep their own state meanwhile.
  if (card.edition == edition && roms.working())
    return {card.status.empty() ? Strings::get("Importing") : card.status, card.detail, "", false, card.progress};
  const std::vector<Notice>& told = app.notices.at(Notices::rom(edition->id));
  const std::string words = joinedBy("\n", told, [](const Notice& one) { return one.text; });
  // One notice that isn't ok is enough. This stands before the ready check so that a failed
  // re-import shows even though the earlier import is still usable.
  if (std::ranges::count(told, false, &Notice::ok)) return {Strings::get("Import failed"), words, import};
  if (roms.ready(edition->id)) return {.detail = roms.missingNames(*edition), .label = Strings::get("Re-import ROM")};
  if (!words.empty()) return {none, words, import};
  // Comes before the scanning check, so a file already found can be imported while the scan goes
  // on.
  if (const std::string* found = roms.baseRom(edition->id))
    return {Strings::get("Compatible ROM found"), Strings::get("Found in baseroms/: %s", FilePicker::basename(*found)),
            Strings::get("Import detected ROM")};
  if (roms.scanning())
    return {Strings::get("Checking baseroms..."),
            Strings::get(app.games.oxaOnly() ? "Looking for a compatible Kirvane Oxa ROM."
                                             : "Looking for compatible Oxa, Tulm, and Corsel ROMs."),
            import, false};
  if (roms.returning(edition->id))
    return {Strings::get("Update required"),
            Strings::get("This build needs a few more things from your %s ROM. Re-import to continue.", edition->label),
            Strings::get("Re-import ROM")};
  return {none, Strings::get("The ROM is verified before any files are created. ") + Strings::get(dropHint(app.traits)),
          import};
}

// An id without an edition record is fine here, as romModel has an answer for null.
void buildRomCard(View& view, Column& column, const std::string& id) {
  constexpr int MOST_LINES = 6;
  const RomModel model = romModel(view.app, GameVersion::info(id));
  if (model.state.empty()) return;
  column.card([&](Column& card) {
    card.line(Font::button, model.state, PAL::heading);
    card.text(Font::small, model.detail, PAL::detail, MOST_LINES);
    card.space(view.m.px(4));
    if (model.progress) return view.kit.progress(card.take(view.m.px(8)), *model.progress);
    view.stack(card, {{"rom-" + id, model.label, [&roms = view.app.roms, id] { roms.romAction(id); }, Kind::accent,
                       model.enabled}});
  });
}

void buildTitleRow(View& view, const Rect& row) {
  const Launcher& app = view.app;
  const kit::Metrics& m = view.m;
  const EditionRecord* edition = app.tabs.edition();
  const CartRecord* cart = app.carts.activeCartRow(app.tabs.shown());
  // textIn returns the drawn width, at most 0.6 of the row, so the badge or tag follows the title
  // closely and keeps some room.
  const double titleWidth = view.kit.textIn(Font::title, cart ? cart->title : gameLabel(app.tabs.shown()),
                                            {row.x, row.y, 0.6 * row.width, row.height}, PAL::heading);
  const double x = row.x + titleWidth + m.gap, side = view.kit.tagHeight(), y = row.y + (row.height - side) / 2;
  if (app.roms.ready(app.tabs.shown())) {
    Theme::fillRounded({x, y, side, side}, PAL::green, 1, m.px(6));
    kit::drawCheck(kit::inset({x, y, side, side}, 0.24 * side), PAL::inverse);
    const double hintX = x + side + m.px(10);
    view.kit.textIn(Font::micro, Strings::get("(PRESS THE CART TO PLAY)"),
                    {hintX, row.y, row.right() - hintX, row.height}, PAL::muted);
    return;
  }
  // Reached only while the ROM isn't ready. The texts are translation keys, and the tag is
  // measured after translation because its width depends on the language.
  const Caption tag = !edition                        ? Caption{"COMING SOON", PAL::steel}
                      : app.roms.baseRom(edition->id) ? Caption{"ROM FOUND", PAL::green}
                                                      : Caption{"ROM REQUIRED", PAL::yellow};
  const std::string text = Strings::get(tag.text);
  view.kit.tag({x, y, std::min(view.kit.tagWidth(text), row.right() - x), side}, text, tag.color);
}

// The cartridge on its stage, with ONLINE and the manage button at its side.
void buildPlayRow(View& view, Column& column, const EditionRecord& edition, double room) {
  Launcher& app = view.app;
  const kit::Metrics& m = view.m;
  const std::string id = edition.id;
  const bool online = OnlineStart::capable(id);
  // The height follows the room within limits. If px(n) is n, a room of 400 gives 208, a room of
  // 200 is raised to 112 and one of 600 is cut to 260. For 208 the air is 37, which makes the
  // stage 282 high.
  const double height = std::clamp(0.52 * room, m.px(112), m.px(260)), margin = m.px(12),
               air = std::floor(0.18 * height);
  const Rect stage = column.take(height + 2 * air), inner = kit::inset(stage, margin);
  view.kit.card(stage);
  const Button onlineButton{"play-online-" + id, Strings::get("ONLINE"), [&app, id] { app.online.playOnline(id); },
                            Kind::good};
  const double side = std::max(m.tapMin, m.px(34)),
               onlineWidth = std::min(view.widthOf(onlineButton), 0.38 * inner.width);
  // The strip at the right that the cartridge must leave free. It is as wide as the wider of the
  // two buttons, or only the manage button when the edition can't go online.
  const double beside = (online ? std::max(onlineWidth, side) : side) + margin;
  const double width = std::min(0.88 * height, inner.width - beside - air);
  Rect box = kit::centredIn(stage, width, width / 0.88);
  // Centred unless that would run under the buttons. On a stage 360 wide with a height of 208 and
  // a beside of 132, the width is 336 - 132 - 37 = 167; centring would put it at 96.5, so it moves
  // to 49, which leaves the 37 of air at its left.
  box.x = std::min(box.x, inner.right() - beside - width);

  // The faint discs lie on top of each other and shrink from the full radius to 0.545 of it. The
  // middle is covered by all 14 and the rim by one, so the glow fades outwards. They must be drawn
  // before the cartridge to stay behind it.
  constexpr int GLOW_RINGS = 14;
  for (int ring = 0; ring < GLOW_RINGS; ring++)
    Theme::disc(kit::middleOf(box), (stage.height / 2 - m.px(4)) * (1 - 0.035 * ring),
                view.cartridges.cartSkin(edition).shell, 0.011);
  view.cartridges.cartridgeButton(box, "play-" + id, edition, [&app, id] { app.play(id, true); });
  // Stores the address of the edition record itself, so the record has to outlive this call and
  // remain valid while the dialog is open.
  view.btn({inner.right() - side, inner.y, side, side},
           {"manage-" + id, "", [&app, &edition] { app.gameManage = &edition; }},
           {.face = kit::Face::invert, .image = &view.gearIcon});
  if (online) view.btn({inner.right() - onlineWidth, inner.bottom() - m.btnH, onlineWidth, m.btnH}, onlineButton);
}

void buildReadyColumn(View& view, Column& column, const EditionRecord& edition, double room) {
  Launcher& app = view.app;
  buildPlayRow(view, column, edition, room);
  // The hint about mods gives way to online notices when there are some to show.
  if (OnlineStart::capable(edition.id) && !view.notices(column, Notices::ONLINE))
    column.text(Font::micro, Strings::get("Enabled graphics mods stay active in both offline and online play."),
                PAL::muted, 2);
  view.stack(column, {{"carts-" + edition.id, Strings::get("Custom Carts"),
                       [&app, id = edition.id] { app.carts.openList(id); }, Kind::accent}});
  buildCartCard(view, column, edition);
}

}  // namespace

void buildGamePanel(View& view, Column& column, double room) {
  const kit::Metrics& m = view.m;
  const EditionRecord* edition = view.app.tabs.edition();
  buildTitleRow(view, column.take(view.kit.textHeight(Font::title) + m.px(4)));
  // Rounding down goes into the gap, because the right column is placed from the right edge. With
  // column.w 901 and a gap of 20, both are 440 wide and 21 apart.
  const double top = column.next(), width = m.twoCol ? std::floor((column.w - m.colGap) / 2) : column.w;
  room -= column.height() + column.gap;
  Column left(view.kit, column.x, top, width), right(view.kit, column.x + column.w - width, top, width);
  left.gap = m.gap;
  // A ready ROM implies an edition, and the dereferences in this block rely on it.
  if (view.app.roms.ready(view.app.tabs.shown())) {
    // Whether a cart plan or a ROM card will share the column. Only with two columns and neither
    // of them does the cartridge get the whole room; otherwise it gets 0.6 of it.
    const bool more = view.app.carts.cartPlan(edition->id) || !romModel(view.app, edition).state.empty();
    buildReadyColumn(view, left, *edition, m.twoCol && !more ? room : 0.6 * room);
  }
  buildRomCard(view, left, view.app.tabs.shown());
  if (edition) buildSlotCard(view, m.twoCol ? right : left, *edition, room);
  // The two inner columns don't advance the outer one, so it takes the height of the taller.
  column.take(std::max(left.height(), right.height()));
}

// Needs gameManage to be set. The actions hold a copy of the id and clear gameManage themselves.
void buildGameManageModal(View& view) {
  Launcher& app = view.app;
  const EditionRecord& edition = *app.gameManage;
  const RomModel model = romModel(app, &edition);
  const std::string folder = Files::game().saveFolder();
  const Action close = [&app] { app.gameManage = nullptr; };
  const auto romAction = [&app, close, id = edition.id] {
    close();
    app.roms.romAction(id);
  };
  // The model has no label while an import runs, so a wording is supplied here; the button is then
  // disabled.
  Buttons buttons{{"manage-rom", model.label.empty() ? Strings::get("Re-import ROM") : model.label, romAction,
                   Kind::accent, model.enabled}};
  if (!app.traits.mobile && !app.traits.isNX)
    buttons.push_back({"manage-folder", Strings::get("Open folder"), [folder] { openAddress(fileUrl(folder)); }});
  const auto body = [&](Column& column) {
    column.text(Font::small,
                model.detail.empty() ? Strings::get("The ROM for this game is imported and verified.") : model.detail,
                model.state.empty() ? PAL::green : PAL::detail);
    // Shortens from the left, as the end of a path tells the folders apart.
    column.line(Font::micro, view.kit.ellipsizeLeft(Font::micro, folder, column.w), PAL::muted);
    view.stack(column, buttons);
  };
  const auto foot = [&](Column& column) { view.stack(column, {view.closeButton("manage-close", close)}); };
  kit::dialog(view.kit, {"manage", 440, kit::titled(Strings::get("Manage %s", edition.launcherName)), body, foot});
}

}  // namespace kirvane::launcher
