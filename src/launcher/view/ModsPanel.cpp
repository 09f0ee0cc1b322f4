/*
 * Draws the list of installed mods with everything above it: the title bar, the choice of game and
 * profile, and notes about carts. buildModsPanel stacks these on one Column from top to bottom, so
 * each part takes its space after the one before. The chosen game comes from app.tabs.scope(),
 * where an empty text means all games, and both the chips and the scope sheet change it through
 * limitTo. Chips, switches and mod cards queue their changes under their own key instead of making
 * them while the list is being drawn. The status and update captions also serve the dialog for a
 * single mod.
 */
#include "launcher/EditionLook.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// An empty edition stands for all games. key exists because that empty text would make a poor
// control key; it holds "all" there and the edition's id otherwise.
struct ScopeOption {
  std::string edition, key, label;
};

// The current scope is listed even when its ROM is not ready, so there is an option to mark as
// selected. The list holds at least "All games".
std::vector<ScopeOption> modScopeOptions(const Launcher& app) {
  std::vector<ScopeOption> options{{"", "all", Strings::get("All games")}};
  for (const EditionRecord* edition : app.games.order())
    if (app.roms.ready(edition->id) || edition->id == app.tabs.scope())
      options.push_back({edition->id, edition->id, edition->label});
  return options;
}

void buildModsBar(View& view, Column& column) {
  InstalledMods& mods = view.app.mods;
  const bool bulk = mods.bulkAllowed();
  const Button import{"mods-import", mods.importButtonLabel(), [&mods] { mods.chooseMod(); }, Kind::accent};
  const Button more{"mods-more-actions", Strings::get("More..."), [&mods] { mods.headerActionsPopup = true; }};
  const Button sort{"mods-sort", Strings::get("Sort"), [&app = view.app] { app.sort.popupForFind = false; }};
  const auto check = [&](const char* label) {
    return Button{"mods-check-updates", Strings::get(label), [&app = view.app] { app.releases.syncModUpdateInfo(); }};
  };
  // A copy with the same key and action; only the label is shorter.
  Button shortImport = import;
  shortImport.label = Strings::get("Import");
  // The first that fits.
  const Buttons tiers[] = {
      {sort,
       check("Check for updates"),
       {"mods-enable-all", Strings::get("Enable all"), [&mods] { mods.setAllMods(true); }, Kind::good, bulk},
       {"mods-disable-all", Strings::get("Disable all"), [&mods] { mods.setAllMods(false); }, Kind::warn, bulk},
       import},
      {more, sort, check("Updates"), import},
      {more, sort, shortImport}};
  const std::string title = Strings::get("Mods");
  const double titleWidth = view.kit.textWidth(Font::title, title) + 1;
  // A set of buttons fits when the title, one gap and the buttons together are no wider than the
  // column.
  const auto fits = [&](const Buttons& tier) { return titleWidth + view.m.gap + view.widthOf(tier) <= column.w; };
  // The search leaves out the last set and falls back on it untested. If the three need 700, 480
  // and 320, a column of 500 gets the second and a column of 300 the third.
  const Buttons& chosen = *std::find_if(std::begin(tiers), std::end(tiers) - 1, fits);
  // With no mods installed there is nothing to sort, check or switch, so Import stands alone. The
  // title's width is measured in scaled pixels and divided by the scale because withButtons takes
  // unscaled ones, like the fixed widths passed elsewhere.
  view.withButtons(
      column, [&](Column& text) { text.line(Font::title, title, PAL::heading); },
      mods.rows().empty() ? Buttons{import} : chosen, titleWidth / view.m.s);
}

// Lays the line out from both ends: the gear and the profile button from the right, the label and
// the game chips from the left in what remains.
void buildModScopeRow(View& view, Column& column) {
  InstalledMods& mods = view.app.mods;
  kit::Kit& kit = view.kit;
  const kit::Metrics& m = view.m;
  const Rect line = column.take(m.tapMin);
  const std::string active = mods.profiles().active.empty() ? Strings::get("none") : mods.profiles().active;
  const std::string profile = line.width >= m.px(500) ? Strings::get("Profile: %s", active) : active;
  // A long profile name may take at most 28 percent of the line, so that the chips keep some room.
  const double gap = m.px(6), profileWidth = std::min(kit.buttonWidth(profile, Font::micro), 0.28 * line.width);
  // The gear is a square as high as the line, with 4 px before it. On a line from 0 to 600 and 44
  // high, at scale 1, a button that wants 200 is cut to 168 and starts at 600 - 44 - 4 - 168 =
  // 384.
  const double profileX = line.right() - line.height - m.px(4) - profileWidth;
  double x =
      line.x + m.px(10) +
      kit.textIn(Font::small, Strings::get("Show for:"), {line.x, line.y, 0.25 * line.width, line.height}, PAL::muted);

  const std::vector<ScopeOption> options = modScopeOptions(view.app);
  const auto widthOf = [&](const ScopeOption& option) { return std::max(kit.buttonWidth(option.label), m.tapMin); };
  // Each chip counts with the gap after it, so the last one keeps its distance from the profile
  // button.
  double needed = 0;
  for (const ScopeOption& option : options) needed += widthOf(option) + gap;
  // Either all chips are shown or only the selected one. If they start at 80 and the profile at
  // 384, three chips of 90 with gaps of 6 end at 368 and fit; a fourth would end at 464, and a
  // single chip replaces them.
  const bool allFit = x + needed <= profileX;
  for (const ScopeOption& option : options) {
    const bool selected = option.edition == view.app.tabs.scope();
    // With "All games" as the sole option there is nothing to choose, so no chip appears.
    if (options.size() < 2 || !(allFit || selected)) continue;
    // The lone chip has one fixed key, mod-scope-menu, so it stays the same control when the
    // selection changes.
    const std::string key = "mod-scope-" + (allFit ? option.key : "menu");
    const Rect chip{x, line.y, std::min(widthOf(option), profileX - gap - x), line.height};
    // A chip in the full set picks its game directly; the lone chip opens the scope sheet, where
    // the other games can be reached.
    if (kit.chip(chip, key, option.label, selected))
      view.queue(key, [&app = view.app, allFit, edition = option.edition] {
        allFit ? app.tabs.limitTo(edition) : static_cast<void>(app.mods.scopePopup = true);
      });
    x += chip.width + gap;
  }
  view.btn({profileX, line.y, profileWidth, line.height},
           {"mod-scope-profile", profile, [&mods] { mods.nextProfile(); }},
           {.font = Font::micro, .face = kit::Face::invert});
  view.btn({line.right() - line.height, line.y, line.height, line.height},
           {"mod-profile-gear", "", [&mods] { mods.profilesPopup = true; }},
           {.face = kit::Face::invert, .image = &view.gearIcon});
}

void buildModCartRow(Column& column, const CartReport& plan) {
  // Any seal other than these two counts as strict, so a further kind of seal would get the strict
  // wording until it is added here.
  const bool strict = plan.seal != PinnedMods::SEALED_PLUS && plan.seal != PinnedMods::OPEN;
  // The sentence is chosen untranslated; Strings::get at the end translates whichever it was and
  // puts in the cart's title.
  const char* text =
      strict ? Strings::source(
                   "%s is sealed: these are its mods, and they run exactly as pinned. Break the seal on the cart's own "
                   "page to change that.")
      : plan.sealed()
          ? Strings::source("%s pins these mods. You may switch any of them on or off, but not add or remove any.")
          : Strings::source("%s pins these mods. Anything it ships switched off is yours to switch on.");
  column.text(Font::small, Strings::get(text, plan.title), strict ? PAL::yellow : PAL::blue);
}

// The button needs at least one mod to capture. The hint asks for a game first, and only once one
// is picked does it say whether a mod still has to be enabled.
void buildSaveCartRow(View& view, Column& column) {
  Launcher& app = view.app;
  const std::string edition = app.tabs.scope();
  const Button save{"mods-save-cart", Strings::get("Save as cart"),
                    [&app, edition] { app.carts.beginCartSave(edition); }, Kind::accent, app.mods.captureCount() > 0};
  const std::string hint = edition.empty() ? Strings::get("Pick one game above to save its enabled mods as a cart.")
                           : save.enabled
                               ? Strings::get("Freeze the mods enabled for %s into a cart.", gameLabel(edition))
                               : Strings::get("Enable a mod for this game first.");
  view.withButtons(column, [&](Column& text) { text.text(Font::small, hint, PAL::muted, 2); }, {save});
}

// A square switch in an edition's colour, with its mark while it is off.
bool modGameCheckbox(View& view, const Rect& target, const std::string& key, const EditionRecord& edition,
                     bool checked) {
  const bool enabled = !view.app.settings.safeModeEnabled();
  // In safe mode the switch is not registered as a control at all. The default Touch stands in, so
  // it shows no hover or focus and reports no press.
  const kit::Kit::Touch touch = enabled ? view.kit.control(target, key) : kit::Kit::Touch{};
  // The visible box is 26 px and centred, while the whole target takes the press.
  const Rect box = kit::centredIn(target, view.m.px(26), view.m.px(26));
  const Rgb color = enabled ? cartColor(edition.id) : PAL::steel;
  // The fill is full when on, a quarter under the pointer when off, and otherwise absent, leaving
  // the outline and the mark.
  Theme::fillRounded(box, color, checked ? 1 : touch.hovered ? 0.25 : 0);
  if (checked) {
    kit::drawCheck(kit::inset(box, 0.27 * box.width), PAL::inverse);
  } else {
    Theme::strokeRounded(box, color, 0.7, std::round(view.m.s));
    view.kit.textIn(Font::caption, editionMark(edition), box, color, Align::centre);
  }
  if (touch.focused) view.kit.focusOutline(box);
  return touch.acted();
}

// True when a switch of it has been pressed.
bool buildSwitchLine(View& view, const Rect& line, const ModRow& row) {
  InstalledMods& mods = view.app.mods;
  const std::string& id = row.manifest.id;
  const bool sealed = row.cartPin && !row.cartTogglable;
  // A pinned mod has one switch, in the look of the current tab's game; the others have one for
  // each game.
  const std::vector editions = row.cartPin ? std::vector{&view.app.tabs.game()} : view.app.games.order();
  const double boxes = editions.size() * line.height;
  const std::string label = Strings::get(!row.cartPin ? "Enable for:" : sealed ? "Pinned, sealed:" : "In this cart:");
  // The label gets only what the square boxes leave over, and below 48 px it is dropped rather
  // than squeezed. Five games at 44 take 220 of a 292 line and leave 72, so a label of 60 is kept
  // whole.
  const double labelWidth = std::min(view.kit.textWidth(Font::micro, label), line.width - boxes);
  const bool labelled = labelWidth >= view.m.px(48);
  if (labelled)
    view.kit.textIn(Font::micro, label, {line.x, line.y, labelWidth, line.height}, sealed ? PAL::yellow : PAL::muted);
  // The first box starts 6 px after the label, but no further right than lets the last box end
  // inside the line. In the example above that is 66, and the boxes end at 286.
  Rect box{line.x + (labelled ? std::min(labelWidth + view.m.px(6), line.width - boxes) : 0), line.y, line.height,
           line.height};
  bool switched = false;
  for (const EditionRecord* edition : editions) {
    // A pinned mod passes an empty version to toggleMod and has "cart" in its key in place of an
    // edition.
    const std::string version = row.cartPin ? "" : edition->id,
                      key = "mod-toggle-" + id + "-" + (row.cartPin ? "cart" : version);
    // at() throws for an unknown key, so enabledByVersion must hold an entry for each edition that
    // games.order() returns.
    if (modGameCheckbox(view, box, key, *edition, row.cartPin ? row.enabled : row.enabledByVersion.at(version))) {
      // Queued with copies of the id and version, because row is still in use for the rest of the
      // drawing.
      view.queue(key, [&mods, id, version] { mods.toggleMod(id, version); });
      switched = true;
    }
    box.x += box.width;
  }
  return switched;
}

// Draws one card within a rectangle whose height the caller has fixed. A wide card has its
// switches on the right, centred in height; a narrow one has them along the bottom, across the
// full inner width.
void buildModRow(View& view, const Rect& rect, const ModRow& row, bool wide) {
  kit::Kit& kit = view.kit;
  const kit::Metrics& m = view.m;
  const std::string key = "mod-row-" + row.manifest.id;
  const Rect inner{rect.x + m.px(14), rect.y + m.px(10), rect.width - 2 * m.px(14), rect.height - 2 * m.px(10)};
  // One tapMin for each switch plus room for the label. A pinned mod has a single switch but
  // longer label texts, hence 96 instead of 72.
  const double switchesWidth = !wide         ? inner.width
                               : row.cartPin ? m.tapMin + m.px(96)
                                             : view.app.games.order().size() * m.tapMin + m.px(72);
  const Rect switches{inner.right() - switchesWidth,
                      wide ? inner.y + (inner.height - m.tapMin) / 2 : inner.bottom() - m.tapMin, switchesWidth,
                      m.tapMin};
  // The part of the card that is not taken by switches: left of them when wide, above them when
  // narrow.
  const Rect own{rect.x, rect.y, wide ? switches.x - rect.x : rect.width, wide ? rect.height : switches.y - rect.y};
  const kit::Kit::Touch touch = kit.control(rect, key, own);
  // A pinned mod has one answer; any other looks enabled as soon as one game has it switched on.
  const bool on = row.cartPin
                      ? row.enabled
                      : std::ranges::any_of(row.enabledByVersion, [](const auto& answer) { return answer.second; });
  kit.card(rect, on ? touch.hot() ? Card::highlighted : Card::plain : touch.hot() ? Card::mutedHot : Card::muted);
  if (touch.focused) kit.focusOutline(rect, Theme::cardRadius());

  Column text(kit, inner.x, inner.y, wide ? inner.width - switchesWidth - m.gap : inner.width);
  text.gap = m.px(2);
  std::vector<Caption> tags{{row.badge, row.manifest.experimental ? PAL::yellow : PAL::muted}};
  if (!row.targets.empty()) tags.push_back({row.targets, row.targetsHere == false ? PAL::steel : PAL::blue});
  if (row.cartPin) tags.push_back({Strings::get("PINNED"), row.cartTogglable ? PAL::blue : PAL::yellow});
  view.tagged(text.take(kit.textHeight(Font::button)), {row.manifest.name, on ? PAL::heading : PAL::muted}, tags);
  view.segLine(text.take(kit.textHeight(Font::small)), Font::micro,
               {modStatusLine(row), modUpdateLine(view.app, row.manifest)});
  // Either branch takes a single line, the download counts or the description, which keeps to the
  // fixed height of the card.
  if (const ModReleases::Info* info = view.app.releases.info(row.manifest.id); info && info->stats.total) {
    const std::string dates = ModUpdate::datesLine(info->stats.dates);
    view.segLine(text.take(kit.textHeight(Font::small)), Font::small,
                 {{ModUpdate::downloadsLine(info->stats.total), PAL::green},
                  {dates.empty() ? "" : "  -  " + dates, PAL::detail}});
  } else {
    text.line(Font::small, row.manifest.description, on ? PAL::detail : PAL::muted);
  }
  // The switches must come first in this condition. They are drawn by the call itself, so in the
  // other order they would appear only while the card was being pressed. A press on a switch also
  // keeps the sheet from opening.
  if (!buildSwitchLine(view, switches, row) && touch.acted())
    view.queue(key, [&app = view.app, id = row.manifest.id] {
      app.mods.actionsOfMod = id;
      // Its sheet tells of its own failures only.
      if (!std::ranges::all_of(app.notices.at(Notices::MODS), &Notice::ok)) app.notices.end(Notices::MODS);
    });
}

}  // namespace

// A mod its cart asks for but that is not there reads "Not installed" whatever its status says.
// Labels are picked in English and translated below, and an empty version shows as "?", giving for
// instance "v1.2.0   Ready".
Caption modStatusLine(const ModRow& row) {
  using Status = LauncherModRow::Status;
  const Caption status = row.cartMissing                     ? Caption{"Not installed", PAL::red}
                         : row.status == Status::ok          ? Caption{"Ready", PAL::green}
                         : row.status == Status::safeMode    ? Caption{"Safe mode", PAL::yellow}
                         : row.status == Status::needsImport ? Caption{"Import required", PAL::yellow}
                         : row.status == Status::conflict    ? Caption{"Conflict", PAL::red}
                         : row.status == Status::otherGame   ? Caption{"Not for this game", PAL::muted}
                                                             : Caption{"Incompatible", PAL::yellow};
  return {"v" + (row.manifest.version.empty() ? "?" : row.manifest.version) + "   " + Strings::get(status.text),
          status.color};
}

Caption modUpdateLine(const Launcher& app, const ModManifest& mod) {
  const std::string space = "   ";
  const ModReleases::Info* info = app.releases.info(mod.id);
  // A running check is reported ahead of an earlier failure, and a failure ahead of any verdict.
  if (app.releases.pending(mod.id)) return {Strings::get("Checking..."), PAL::muted, true};
  if (info && info->failed) return {space + Strings::get("check failed"), PAL::red};
  const ModUpdate::Status status = app.releases.statusOf(mod);
  // best is read only for this verdict. Anything that is neither available nor current ends in an
  // empty caption.
  if (status.verdict == status.available)
    return {space + Strings::get("v%s available", status.best->version), PAL::yellow};
  return {status.verdict == status.current ? space + Strings::get("up to date") : "", PAL::muted};
}

void buildModsPanel(View& view, Column& column, double) {
  InstalledMods& mods = view.app.mods;
  kit::Kit& kit = view.kit;
  const kit::Metrics& m = view.m;
  column.gap = m.px(8);
  buildModsBar(view, column);
  // In safe mode the warning takes the place of notices and hint alike. Otherwise view.notices
  // draws what there is and returns whether there was any, and the default hint fills in when
  // there was none.
  if (view.app.settings.safeModeEnabled())
    column.text(Font::small,
                "Safe mode is on. All mods are disabled. Turn it off in the Bug tab to change mod toggles.",
                PAL::yellow);
  else if (!view.notices(column, Notices::MODS))
    column.text(Font::small, mods.defaultHint(), PAL::muted);
  buildModScopeRow(view, column);
  if (const CartReport* plan = mods.modCartPlan()) buildModCartRow(column, *plan);
  buildSaveCartRow(view, column);
  const std::vector<ModRow>& rows = mods.rows();
  // Returning here also spares the sums below an empty list, whose height would come out as minus
  // one gap.
  if (rows.empty()) return kit.emptyBox(column.take(m.px(110)), mods.emptyHint());

  const bool wide = column.w >= m.px(600);
  // All cards are equally high, which is what lets indexAt turn a position into an index. The 24
  // px cover the insets of 10 above and below and the two gaps of 2 between the three lines of
  // text. Change it together with buildModRow.
  const double height =
      2 * m.px(12) + kit.textHeight(Font::button) + 2 * kit.textHeight(Font::small) + (wide ? 0 : m.tapMin);
  const double stride = height + column.gap;
  // Takes the height of the full list, drawn or not, so the scrolling length stays right. 50 cards
  // of 80 with a gap of 8 have a stride of 88 and take 4400 - 8 = 4392.
  const Rect list = column.take(rows.size() * stride - column.gap);
  // Only the rows that show, and some on either side for the ring to move on to.
  const auto indexAt = [&](double y, int beyond) {
    // With the list at 200, a stride of 88 and a view from 1080 to 1520, the ends fall on 10 and
    // 15; two before and three after give the cards 8 to 17. The clamp comes before the cast,
    // since a negative number does not convert to an unsigned index.
    return static_cast<size_t>(std::clamp<double>(std::floor((y - list.y) / stride) + beyond, 0, rows.size()));
  };
  // When the view ends above the list, the end is taken from the top of the list, so the first
  // three cards are still built. The index counts in sorted order, so sortedRow has to cover as
  // many rows as rows() returns.
  for (size_t index = indexAt(Theme::clip().y, -2); index < indexAt(std::max(list.y, Theme::clip().bottom()), 3);
       index++)
    buildModRow(view, {list.x, list.y + index * stride, list.width, height}, mods.sortedRow(index), wide);
}

// Offers the same options as the chips, for lines too narrow to show them all. One press both
// closes the sheet and sets the scope, and the current scope is the highlighted button.
void buildModScopeModal(View& view) {
  InstalledMods& mods = view.app.mods;
  Buttons buttons;
  for (const ScopeOption& option : modScopeOptions(view.app)) {
    const auto choose = [&app = view.app, edition = option.edition] {
      app.mods.scopePopup = false;
      app.tabs.limitTo(edition);
    };
    buttons.push_back({"scopepop-" + option.key, option.label, choose,
                       option.edition == view.app.tabs.scope() ? Kind::primary : Kind::ghost});
  }
  view.sheet("scopepop", Strings::get("Show for"), buttons, [&mods] { mods.scopePopup = false; });
}

// Needs popupForFind to hold a value. Its flag selects the set of sort orders and which current
// choice is highlighted; resetting it, not setting it to false, is what closes the sheet.
void buildSortModal(View& view) {
  SortChoice& sort = view.app.sort;
  Buttons buttons;
  for (const auto& [key, label] : SortChoice::sortDefs(*sort.popupForFind))
    buttons.push_back({std::string("sortpop-") + key, Strings::get(label),
                       [&sort, chosen = key] { sort.choose(chosen); },
                       sort.currentSort(*sort.popupForFind) == key ? Kind::primary : Kind::ghost});
  view.sheet("sortpop", Strings::get("Sort by"), buttons, [&sort] { sort.popupForFind.reset(); });
}

}  // namespace kirvane::launcher
