/*
 * Draws the Find page, a paged list of mods or carts from the added indexes, and the dialogs that
 * filter it, manage its indexes and show one entry. They read the shared Catalogue and hand
 * changes back to it through button actions. The dialogs hang on its fields: presses on the page
 * set filterPopup, indexManage and shownEntry, and the close buttons reset them. Drawing the list
 * also refills the enrichment's visibleEntries, and a card must cope with thumbnails and download
 * counts that are still pending.
 */
#include "host/system/Desktop.h"
#include "launcher/EditionLook.h"
#include "launcher/kit/Loader.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

constexpr const char* DASH = "  -  ";

// The note holds the reason when there is no caption, and the installed version when the entry is
// already there. It stays empty for an entry that can be installed afresh.
struct InstallState {
  std::string caption, note;  // without a caption it can't be installed
};

// Whether installing is possible is settled before an installed copy is looked up, so an entry
// that can't be installed gets the reason as its note and not a version. The installed version
// goes into isNewer first and the listed one second; where that yields false, the button reads
// Reinstall.
InstallState findActionFor(const Catalogue& find, const IndexEntry& entry) {
  if (!ModIndex::canInstall(entry)) return {"", Strings::get("Not installable from this index")};
  const std::string* installed = find.installedVersion(entry);
  if (!installed) return {Strings::get("Install")};
  return {Strings::get(ModUpdate::isNewer(*installed, ModIndex::displayVersion(entry)) ? "Update" : "Reinstall"),
          "Installed v" + *installed};
}

// Puts DASH before each part that isn't empty, the first one included, so the result can be
// appended straight to other text. The parts "author", "", "Maps" give "  -  author  -  Maps", and
// parts that are all empty give an empty string.
std::string dashed(std::initializer_list<std::string> parts) {
  std::string line;
  for (const std::string& part : parts)
    if (!part.empty()) line += DASH + part;
  return line;
}

// The result starts with its own dash, which is why callers join it to the version without a
// separator. Categories may be empty, so that is checked before the first one is read; further
// categories are not shown.
std::string authorAndKind(const IndexEntry& entry) {
  if (entry.cart) return dashed({entry.author, gameLabel(entry.base), entry.seal});
  return dashed({entry.author, entry.categories.empty() ? "" : entry.categories[0]});
}

// Null stats give an empty text, whereas a known total of 0 is still printed, in faint instead of
// green.
Caption downloadsSegment(const ReleaseStats* stats) {
  return {stats ? DASH + ModUpdate::downloadsShort(stats->total) : "", stats && stats->total ? PAL::green : PAL::faint};
}

// Tries three stages in order: the picture if it has arrived, a spinner on a card while it is
// pending, and otherwise a word for the kind of entry. The card is drawn only when there is no
// picture to cover the square.
void buildThumbnail(View& view, const Rect& square, const IndexEntry& entry) {
  Enrichment& enrichment = view.app.find.enrichment;
  if (kit::Picture* thumb = enrichment.thumbOf(entry.id)) return thumb->draw(square);
  view.kit.card(square, Card::hairline);
  if (enrichment.thumbPending(entry.id)) return view.kit.spinner(kit::middleOf(square), view.m.px(8), PAL::muted);
  view.kit.textIn(Font::caption, entry.cart ? "CART" : "MOD", square, PAL::faint, Align::centre);
}

// The control is registered before anything is drawn, because its touch state decides how the card
// looks. The listed reference points into visibleEntries, which is cleared for the next page, so
// it must not be kept after the call.
void buildEntryCard(View& view, const Rect& rect, const ListedEntry& listed) {
  Catalogue& find = view.app.find;
  kit::Kit& kit = view.kit;
  const kit::Metrics& m = view.m;
  const IndexEntry& entry = *listed;
  const kit::Kit::Touch touch = kit.control(rect, "find-row-" + entry.id);
  // The action captures a copy of the entry, so it doesn't depend on the list that the reference
  // points into.
  if (touch.acted()) view.queue("find-row-" + entry.id, [&find, listed] { find.shownEntry = listed; });
  kit.card(rect, touch.hot() ? Card::highlighted : Card::plain);
  if (touch.focused) kit.focusOutline(rect, Theme::cardRadius());
  const Rect inner = kit::inset(rect, m.px(8));
  buildThumbnail(view, {inner.x, inner.y, inner.height, inner.height}, entry);
  // Without an installed version the mark takes no width, and the text runs on to the right edge.
  const double markWidth = find.installedVersion(entry) ? m.px(36) : 0, x = inner.x + inner.height + m.gap;
  if (markWidth > 0)
    kit::drawCheck(kit::centredIn({inner.right() - markWidth, inner.y, markWidth, inner.height}, m.px(16), m.px(16)),
                   PAL::green);

  // Starts the text so that its two lines together are centred in the card. The sum counts no
  // space between them, so it holds only with the gap of 0 set below.
  Column text(kit, x, inner.y + (inner.height - kit.textHeight(Font::button) - kit.textHeight(Font::small)) / 2,
              inner.right() - markWidth - x);
  text.gap = 0;
  text.line(Font::button, titleOf(entry), PAL::heading);
  const std::string note = findActionFor(find, entry).note;
  const ReleaseStats* stats = find.enrichment.statsOf(entry);
  const std::string dates = stats ? ModUpdate::datesLine(stats->dates) : "";
  const Rgb color = note.empty() ? PAL::detail : PAL::green;
  // The last segment falls back to the summary only when there are neither dates nor downloads to
  // show. With a total above 0 but no dates, it ends after the author and kind.
  view.segLine(
      text.take(kit.textHeight(Font::small)), Font::micro,
      {{"v" + ModIndex::displayVersion(entry) + dashed({note}), color},
       find.enrichment.statsPending(entry.id) ? Caption{Strings::get("Checking..."), PAL::muted, true}
                                              : downloadsSegment(stats),
       {authorAndKind(entry) + dashed({!dates.empty() || (stats && stats->total) ? dates : entry.summary}), color}});
}

void buildFindKindRow(View& view, const Rect& line) {
  Catalogue& find = view.app.find;
  // textIn returns the width it has drawn, so the chips follow the translated label however long
  // it is.
  double x =
      line.x + view.m.px(10) +
      view.kit.textIn(Font::small, Strings::get("Browse:"), {line.x, line.y, line.width / 4, line.height}, PAL::muted);
  for (const bool carts : {false, true}) {
    const std::string key = carts ? "find-kind-carts" : "find-kind-mods",
                      label = Strings::get("%s (%d)", Strings::get(carts ? "Carts" : "Mods"), find.countOf(carts));
    // The label gets at most a quarter of the line and each chip a third. Together that is at most
    // 11/12, which leaves the rest for the gaps.
    const Rect chip{x, line.y, std::min(view.kit.buttonWidth(label), line.width / 3), line.height};
    if (view.kit.chip(chip, key, label, carts == find.findingCarts()))
      view.queue(key, [&find, carts] { find.setFindKind(carts); });
    x += chip.width + view.m.px(6);
  }
}

// The Filter button turns to accent while a filter is set, so a shortened list can be explained
// without opening the popup.
void buildFindToolbar(View& view, Column& column) {
  Launcher& app = view.app;
  const Buttons buttons{
      {"find-filter", Strings::get("Filter"), [&app] { app.find.filterPopup = true; },
       app.find.filter().empty() ? Kind::ghost : Kind::accent},
      {"find-sort", Strings::get("Sort"), [&app] { app.sort.popupForFind = true; }, Kind::ghost},
      {"find-indexes", Strings::get("Indexes"), [&app] { app.find.indexManage = true; }, Kind::ghost}};
  view.withButtons(
      column, [&](Column& left) { view.textField(left.take(view.m.tapMin), app.find.searchField()); }, buttons, 110);
}

// Returns the untranslated text, which the caller passes through Strings::get. Fetching is asked
// first, since a count of 0 says nothing about an index that is still loading.
const char* whyNoRows(const Catalogue& find) {
  if (find.fetching()) return Strings::source("Loading mod index...");
  const bool listsNone = find.countOf(find.findingCarts()) == 0;
  if (find.findingCarts())
    return Strings::source(listsNone ? "This index lists no carts yet." : "No carts match that search.");
  return Strings::source(listsNone ? "This index lists no mods yet." : "No mods match that search.");
}

}  // namespace

// Builds from top to bottom, and the order matters: the height left for rows is worked out from
// what the column has already taken. Without a source it stops after the invitation, and without
// rows after the box that says why.
void buildFindPanel(View& view, Column& column, double room) {
  constexpr int MIN_FIND_ROWS = 3, MOST_ROWS = 20;
  Catalogue& find = view.app.find;
  const kit::Metrics& m = view.m;
  column.gap = m.px(8);
  column.line(Font::title, Strings::get("Find"), PAL::heading);
  view.notices(column, Notices::FIND);
  if (find.sources().empty()) {
    const auto invitation = [](Column& text) {
      text.line(Font::button, Strings::get("No mod index added"), PAL::heading);
      text.text(
          Font::small,
          Strings::get("Add an index to browse mods. An index is a published list; paste its URL or its owner/repo."),
          PAL::detail);
    };
    column.card([&](Column& card) {
      view.withButtons(card, invitation,
                       {{"find-add", Strings::get("Add an index"), [&find] { find.indexManage = true; }, Kind::accent}},
                       240);
    });
    return;
  }
  buildFindKindRow(view, column.take(m.tapMin));
  buildFindToolbar(view, column);
  if (find.rowCount() == 0) return view.kit.emptyBox(column.take(m.px(110)), Strings::get(whyNoRows(find)));
  // Keeps back one line of tapMin and two gaps besides the rows. With a room of 700, 180 used, a
  // tapMin of 44 and a gap of 8, the rows get 460.
  const double height = m.px(64), forRows = room - column.height() - m.tapMin - 2 * column.gap;
  std::vector<ListedEntry>& visible = find.enrichment.visibleEntries;
  visible.clear();
  // Each entry is stored first and its card is drawn from the stored element, so afterwards
  // visible holds the entries of this page. The progress line below relies on that for its total.
  view.paged(column, "find", find.rowCount(),
             kit::Kit::rowsThatFit(forRows, height, column.gap, MIN_FIND_ROWS, MOST_ROWS),
             [&](int index) { buildEntryCard(view, column.take(height), visible.emplace_back(find.row(index))); });
  if (const size_t pending = find.enrichment.lookupsPending()) {
    const Rect line = column.take(view.kit.textHeight(Font::micro));
    kit::Loader::dot(view.kit, line.x, line.y + m.px(2), m.px(12));
    view.kit.text(Font::micro, Strings::get("Checking %d of %d on this page...", pending, visible.size()),
                  line.x + m.px(20), line.y, PAL::muted);
  }
}

void buildFilterModal(View& view) {
  Catalogue& find = view.app.find;
  const auto body = [&](Column& column) {
    Rect line;
    // Index 0 is the extra button for no filter, so the filters are read at index - 1 and the loop
    // runs up to and including their count.
    for (size_t index = 0; index <= find.filters().size(); index++) {
      // Two buttons share a line: an even index takes a new one and the odd index after it reuses
      // it. Four filters make five buttons on three lines.
      if (index % 2 == 0) line = column.take(view.m.btnH);
      const std::string filter = index ? find.filters()[index - 1] : "";
      // For carts a filter is the id of a base game and needs its label; a mod category is shown
      // as it stands.
      const std::string label = !index ? Strings::get("All") : find.findingCarts() ? gameLabel(filter) : filter;
      view.btn(kit::shareOf(line, index % 2, 2, view.m.px(8)),
               {"filterpop-" + (index ? filter : "all"), label, [&find, filter] { find.setFilter(filter); },
                filter == find.filter() ? Kind::primary : Kind::ghost});
    }
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("filterpop-close", [&find] { find.filterPopup = false; })});
  };
  kit::dialog(view.kit, {"filterpop", 440,
                         kit::titled(Strings::get(find.findingCarts() ? "Filter by base game" : "Filter by category")),
                         body, foot});
}

void buildIndexesModal(View& view) {
  Catalogue& find = view.app.find;
  const auto body = [&](Column& column) {
    view.notices(column, Notices::FIND);
    view.sideBySide(column, {{"idx-add", Strings::get("Add index"), [&find] { find.promptAddIndex(); }, Kind::accent},
                             {"idx-refresh", Strings::get("Refresh all"), [&find] { find.refreshFind(true); },
                              Kind::accent, !find.sources().empty()}});
    if (find.sources().empty())
      column.text(Font::small, Strings::get("No index added yet."), PAL::muted, 2, Align::centre);
    for (const IndexSource& source : find.sources()) {
      const auto name = [&](Column& text) { text.line(Font::small, sourceName(source), PAL::text); };
      // The action owns a copy of the feed, because removing an index changes the list that source
      // refers into.
      const Button remove{"idx-rm-" + source.feed, Strings::get("Remove"),
                          [&find, feed = source.feed] { find.removeIndex(feed); }, Kind::danger};
      column.card([&](Column& card) { view.withButtons(card, name, {remove}, 80); }, Card::row, 10);
    }
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("idx-close", [&find] { find.indexManage = false; })});
  };
  kit::dialog(view.kit, {"indexes", 520, kit::titled(Strings::get("Mod indexes")), body, foot});
}

// Needs shownEntry to be set, since it is dereferenced at once. The local copy of it also goes
// into the actions, which can then clear shownEntry and still use the entry.
void buildFindEntryModal(View& view) {
  constexpr size_t DAY = 10;
  Catalogue& find = view.app.find;
  const ListedEntry entry = find.shownEntry;
  const InstallState state = findActionFor(find, *entry);
  const ReleaseStats* stats = find.enrichment.statsOf(*entry);
  // Closes this dialog before the confirmation is asked for.
  const auto install = [&find, entry] {
    find.shownEntry = nullptr;
    find.confirmInstall(*entry);
  };
  Buttons more{{"findpop-det", Strings::get("Details"), [&find, entry] { find.showDetails(entry); }, Kind::accent}};
  if (isWebAddress(entry->repo))
    more.push_back({"findpop-src", Strings::get("Source"), [entry] { openAddress(entry->repo); }, Kind::accent});
  const auto body = [&](Column& column) {
    view.segLine(
        column.take(view.kit.textHeight(Font::small)), Font::small,
        {{"v" + ModIndex::displayVersion(*entry) + authorAndKind(*entry), PAL::detail}, downloadsSegment(stats)});
    if (stats) {
      // DAY is the length of a date such as 2024-05-01. A stamp like 2024-05-01T08:30 is cut to
      // that when its leading runs measure ten characters; otherwise it is shown whole.
      const std::string asOf =
          stats->asOf.empty()
              ? ""
              : Strings::get("counts approximate, as of %s",
                             leadingRuns(stats->asOf, '-').size() == DAY ? stats->asOf.substr(0, DAY) : stats->asOf);
      const std::string trend = ModUpdate::trendingLine(stats->recent, stats->windowDays);
      column.text(Font::micro, trend.empty() ? asOf : trend + dashed({asOf}), PAL::muted, 2);
    }
    if (entry->cart)
      column.text(Font::micro,
                  Strings::get("Pins %d mod(s) - install them from the cart's own page", entry->mods.size()),
                  PAL::muted);
    column.text(Font::small, state.note, PAL::green);
    // An entry that can't be installed keeps its button, disabled and with the reason as its
    // label.
    view.stack(column, {{"findpop-inst", state.caption.empty() ? state.note : state.caption, install, Kind::primary,
                         !state.caption.empty()}});
    view.sideBySide(column, more);
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("findpop-close", [&find] { find.shownEntry = nullptr; })});
  };
  kit::dialog(view.kit, {"findpop", 480, kit::titled(titleOf(*entry)), body, foot});
}

}  // namespace kirvane::launcher
