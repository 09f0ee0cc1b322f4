/*
 * Shows the installed skins as a list and hands over to the bench while a draft is open. Two
 * optional members steer it: `draft_` chooses between list and bench, and `question_` lays a
 * dialog over either. Questions are kept as data, with an action for each answer, so methods that
 * need a decision fill in `question_` and return, and the chosen action carries on from there.
 * `shelf_` holds the rows and does the installing, using, exporting and deleting.
 */
#include "launcher/tools/SkinStudio.h"

#include "core/Strings.h"
#include "input/skins/SkinLibrary.h"

namespace kirvane::launcher {

namespace {

struct FormatChoice {
  SkinFormat format;
  const char *key, *label;
};
// Serves the export question and the summaries alike. summaryOf uses what it finds here without a
// check, so a format that a listed skin can have needs its entry.
const FormatChoice FORMAT_CHOICES[] = {
    {SkinFormat::native, "export-native", Strings::source("Native skin")},
    {SkinFormat::retroarch, "export-retroarch", Strings::source("RetroArch overlay")},
    {SkinFormat::delta, "export-delta", Strings::source("Delta skin")}};

std::string summaryOf(const SkinRow& row) {
  if (!row.skin) return row.error;
  const SkinRecord& skin = *row.skin;
  // Counts what can be pressed on the first page, leaving out decorations, while the page count
  // covers the whole skin.
  const auto pressable = std::ranges::count(skin.pages[0].controls, false, &SkinControl::decorative);
  return Strings::get(std::ranges::find(FORMAT_CHOICES, skin.format, &FormatChoice::format)->label) + " · " +
         Strings::get(skin.pages.size() == 1 ? "%d page" : "%d pages", skin.pages.size()) + " · " +
         Strings::get(pressable == 1 ? "%d control" : "%d controls", pressable) +
         (row.source == SkinSource::bundled ? " · " + Strings::get("ships with the game") : "");
}

void paintThumbnail(const SkinRow& row, const Rect& box) {
  kit::Theme::fillRounded(box, kit::PAL::bg);
  // Rows scrolled out of view stop here, before a skin is set up and drawn for them.
  if (!row.skin || !kit::Theme::shows(box)) return;
  const SkinPage& page = row.skin->pages[0];
  const double aspect = std::clamp(page.aspect, 0.25, 4.0), side = box.width - 8;
  // The longer side gets the full length: in a box of 112 that is 104, so an aspect of 2 gives 104
  // by 52 and an aspect of 0.5 gives 52 by 104.
  const Rect surface = kit::centredIn(box, side * std::min(1.0, aspect), side / std::max(1.0, aspect));
  kit::Theme::pushClip(surface);
  kit::Theme::fill(surface, kit::PAL::raised);
  if (const auto game = pageViewport(page, surface)) kit::Theme::fill(game->rect, kit::PAL::steel);
  TouchSkin shown;
  // The outlines below are those of the first page, so the drawn page must not turn with the
  // window.
  shown.autoOrient = false;
  shown.setActive(row.skin);
  shown.setSurface(surface);
  shown.draw(1);
  // Outlines stand in where there is no picture to see. An area is outlined once, by its first
  // sector.
  for (const SkinControl& control : page.controls)
    if (!page.image && !control.image && control.sector <= 1)
      kit::Theme::stroke(controlGeometry(page, control, surface), kit::PAL::blue);
  kit::Theme::popClip();
}

}  // namespace

SkinStudio::SkinStudio(std::string skinId, Action onClose, Action onPlay)
    : onClose_(std::move(onClose)), onPlay_(std::move(onPlay)), first_(std::move(skinId)) {
  shelf_.reload();
}

// Undoes one layer at a time: the question, then the bench, then the studio itself.
void SkinStudio::back() {
  if (question_) return question_.reset();
  draft_ ? leaveBench() : onClose_();
}

void SkinStudio::paint() {
  // Set before the page is painted, so that its buttons do not answer clicks meant for the
  // question above them.
  kit.blockClicks = question_.has_value();
  draft_ ? paintBench() : paintList();
  if (question_) paintQuestion();
}

void SkinStudio::paintQuestion() {
  const auto answers = [this](kit::Column& column) {
    if (!question_->text.empty()) column.text(kit::Font::small, question_->text, kit::PAL::detail);
    // Long lists go two to a line. Five answers take three lines, the last with its right half
    // empty.
    const int across = question_->answers.size() > 3 ? 2 : 1;
    Rect line;
    for (int at = 0; const auto& [key, label, action, kind] : question_->answers) {
      if (at % across == 0) line = column.take(kit.m.btnH);
      // The action is copied because it lives in the question, which is cleared before it runs.
      // Clearing first also lets the action open another question without losing it.
      button(kit::shareOf(line, at++ % across, across, column.gap), key, label,
             [this, chosen = action] { question_.reset(), chosen(); }, {.kind = kind});
    }
  };
  const auto cancel = [this](kit::Column& column) {
    // With a question open, back does no more than close it.
    button(column.take(kit.m.btnH), "cancel", "Cancel", [this] { back(); }, {.kind = kit::Kind::ghost});
  };
  kit::dialog(kit, {.key = "question", .head = kit::titled(question_->title), .body = answers, .foot = cancel});
}

Rect SkinStudio::header(const std::string& title, const std::vector<Question::Answer>& buttons) {
  const kit::Metrics& m = kit.m;
  kit::Column column(kit, m.contentX, m.top + m.pad, m.contentW);
  Rect line = column.take(m.btnH);
  // Placed from the right end, so the list is walked backwards to keep its order on screen. On a
  // line of 600, buttons of 100 and 80 with gaps of 10 leave 400 for the title.
  for (auto each = buttons.rbegin(); each != buttons.rend(); ++each) {
    const double width = kit.buttonWidth(Strings::get(each->label));
    button({line.right() - width, line.y, width, line.height}, each->key, each->label, each->action,
           {.kind = each->kind});
    line.width -= width + column.gap;
  }
  kit.textIn(kit::Font::stat, title, line, kit::PAL::heading);
  // Notices come before the top is measured, so they push the content down instead of covering it.
  showNotices(column);
  const double top = column.next() + m.px(4);
  return {m.contentX, top, m.contentW, m.top + m.h - m.pad - top};
}

void SkinStudio::paintList() {
  const Rect room = header(
      Strings::get("My Skins"),
      {{"skin-new", "New skin", [this] { startNew(); }, kit::Kind::accent}, {"studio-close", "Close", onClose_}});
  kit.scrolled({room.x, room.y, room.width + kit.scrollGutter(), room.height}, kit.scrollOf("skins"), [&](double top) {
    kit::Column column(kit, room.x, top, room.width);
    if (shelf_.hasExported())
      button(column.take(kit.m.btnH), "skin-reveal", "Show the folder", [this] { shelf_.revealExport(); });
    // Two passes: the first paints the row the studio was opened for, the second the others in
    // their own order. If no row has that id, the first pass paints none.
    for (const bool leading : {true, false})
      for (const SkinRow& row : shelf_.rows())
        if ((row.id == first_) == leading) paintRow(column, row);
    return column.height();
  });
}

void SkinStudio::paintRow(kit::Column& list, const SkinRow& row) {
  const bool inUse = row.id == shelf_.activeSkin(), loads = row.skin != nullptr;
  const auto actions = [&](const Rect& line) {
    const auto part = [&](int index) { return kit::shareOf(line, index, 4, list.gap); };
    const std::string id = row.id;
    button(part(0), "use-" + id, inUse ? "In use" : "Use", [=, this] { shelf_.useSkin(id); },
           {.kind = kit::Kind::good, .enabled = loads && !inUse});
    // The draft gets a copy of the record, so the skin in the list stays as it was while the copy
    // is changed.
    button(part(1), "edit-" + id, "Edit", [this, skin = row.skin] { draft_.emplace(*skin, false); },
           {.enabled = loads});
    button(part(2), "export-" + id, "Export", [=, this] { askHowToExport(id); }, {.enabled = loads});
    // Skins from other sources, such as those that ship with the game, cannot be deleted.
    button(part(3), "delete-" + id, "Delete", [=, this] { askToDelete(id); },
           {.kind = kit::Kind::danger, .enabled = row.source == SkinSource::user});
  };
  const auto content = [&](kit::Column& column) {
    const Rect top = column.take(kit.m.px(112));
    paintThumbnail(row, {top.x, top.y, top.height, top.height});
    kit::Column words(kit, top.x + top.height + kit.m.gap, top.y, top.width - top.height - kit.m.gap);
    words.line(kit::Font::button, row.title(), inUse ? kit::PAL::green : kit::PAL::heading);
    words.text(kit::Font::small, summaryOf(row), loads ? kit::PAL::muted : kit::PAL::red, kit.m.twoCol ? 2 : 4);
    // With room for two columns the buttons sit beside the thumbnail, level with its lower edge.
    // Otherwise they take a line of their own below it, and the card grows by that.
    actions(kit.m.twoCol ? Rect{words.x, top.bottom() - kit.m.btnH, std::min(words.w, kit.m.px(440)), kit.m.btnH}
                         : column.take(kit.m.btnH));
  };
  list.card(content, inUse ? kit::Card::selected : kit::Card::plain);
}

void SkinStudio::startNew() {
  SkinRecord skin = newSkin(SkinDraft::freeId());
  skin.pages[0].fullScreen = false;  // so that it keeps in the game the shape that it has here
  // A new skin counts as unsaved from the start, so leaving the bench asks even if it was not
  // touched.
  draft_.emplace(std::move(skin), true);
}

void SkinStudio::askHowToExport(const std::string& id) {
  // There is a title but no text, and paintQuestion leaves the empty text out.
  question_ = {Strings::get("Export %s", id)};
  for (const FormatChoice& choice : FORMAT_CHOICES)
    question_->answers.push_back({choice.key, choice.label, [=, this] { shelf_.exportSkin(id, choice.format); }});
}

void SkinStudio::askToDelete(const std::string& id) {
  question_ = {Strings::get("Delete %s?", id),
               Strings::get("The skin and its pictures are gone for good."),
               {{"confirm", "Delete", [=, this] { shelf_.remove(id); }, kit::Kind::danger}}};
}

}  // namespace kirvane::launcher
