/*
 * Edits the player's name, badges and caught species of one save file. The constructor reads the
 * save into save_ and lists badges and species as marks, which hold both the state on the page and
 * the stored one. Edits touch name_ and the marks, not save_. save() has edited() read the file
 * again and apply the differences, then writes that and makes it the new base for changed().
 * Leaving with changes parks the wanted action in leaving_, which brings up the question until an
 * answer runs or drops it.
 */
#include "launcher/tools/SaveEditor.h"

#include "base/text/Ascii.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "host/Clock.h"
#include "host/FolderLock.h"
#include "inventory/Badges.h"
#include "kirvane/Save.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Mon.h"
#include "launcher/EditionLook.h"
#include "save/PersistenceRoot.h"

namespace kirvane::launcher {

// Throws when the file can't be read, holds no player or names another edition. A save that names
// none is accepted.
SaveEditor::SaveEditor(GuardedFile file, const EditionRecord& edition, const Table& data, Action onClose)
    : file_(std::move(file)), edition_(edition), onClose_(std::move(onClose)) {
  const GuardedFile::Content content = file_.read();
  if (content.unread) throw Error(*content.unread);
  save_ = content.table;
  if (save_.table("player"_n).absent()) throw Error(file_.name() + " holds no save");
  if (const std::string own = Save(save_).version(); !own.empty() && own != edition.id)
    throw Error(formatText("%s is a save of %s", file_.name(), gameLabel(own)));
  name_ = Save(save_).player().name();
  listBadges(data);
  listSpecies(data);
}

// Both states start alike, so a fresh mark counts as unchanged. Without `inner` the key lies
// directly in the block.
SaveEditor::Mark SaveEditor::markOf(std::string key, std::string label, Name block, std::optional<Name> inner) const {
  const bool on = (inner ? save_.table(block).table(*inner) : save_.table(block)).get(key).truthy();
  return {std::move(key), std::move(label), block, inner, on, on};
}

void SaveEditor::listBadges(const Table& data) {
  if (edition_.generation == 1) {
    for (const Table& badge : Badges::list(data))
      badges_.push_back(markOf(Badges::itemFor(badge), Data(data).itemName(Badges::itemFor(badge)), "inventory"_n));
    return;
  }
  for (const bool ambrel : {false, true}) {
    // The numbering starts again at 1 for each of the two tables; edited() uses it to clear an
    // entry under that number.
    for (int number = 1; const char* id : ambrel ? gen2::Badges::AMBREL_BADGE_ORDER : gen2::Badges::NEVRA_BADGE_ORDER) {
      const bool won = gen2::Badges::has(gen2::Save(save_), ambrel, id);
      badges_.push_back({id, id, "player"_n, ambrel ? "ambrelBadges"_n : "badges"_n, won, won, number++});
    }
  }
}

void SaveEditor::listSpecies(const Table& data) {
  // Sorts by dex number and keeps species that share one. Those without a positive number are left
  // out.
  std::multimap<int, std::string> ids;
  for (const auto& [id, species] : Data(data).species().entries())
    if (const int number = Table(species).get("dex"_n).integer(); number > 0) ids.emplace(number, id.text());
  for (const auto& [number, id] : ids)
    caught_.push_back(markOf(id, formatText("%03d %s", number, Data(data).speciesName(id)), "voskdex"_n,
                             edition_.generation == 1 ? "owned"_n : "caught"_n));
}

// As the naming screen would have it: the game's font has little else.
void SaveEditor::rename(std::string name) {
  constexpr size_t LONGEST_NAME = 7;
  if (name == name_) return;
  std::erase_if(name, [](char c) {
    return !isLetter(c) && !isDigit(c) && std::string_view(" -.,?!").find(c) == std::string_view::npos;
  });
  // Trimmed again because the cut can end on a space: "ABCDEF GH" is cut to seven characters and
  // ends as "ABCDEF". A name with nothing usable in it leaves the old one.
  if (!trimmed(name).empty()) name_ = trimmed(trimmed(name).substr(0, LONGEST_NAME));
}

bool SaveEditor::changed() const {
  const auto differs = [](const Mark& mark) { return mark.on != mark.stored; };
  return name_ != Save(save_).player().name() || std::ranges::any_of(badges_, differs) ||
         std::ranges::any_of(caught_, differs);
}

// Of what the file holds by now: the game may have been played on in another window since this page was opened.
Result<Table> SaveEditor::edited() const {
  constexpr Name ID{"playthroughId"};
  const GuardedFile::Content content = file_.read();
  if (content.unread) return Failure{*content.unread};
  Save save(content.table);
  if (save.absent()) return Failure{Strings::get("it was deleted")};
  // The id tells a game that was played on from another one begun in its place, which must not
  // receive these changes.
  if (!save.stamp().get(ID).is(Save(save_).stamp().get(ID)))
    return Failure{Strings::get("another game is saved here now")};
  if (name_ != Save(save_).player().name()) {
    // Those who were the player's own stay so. Both generations keep them in the same places.
    for (Table monster : gen2::Mon::saveMons(gen2::Save(save)))
      for (const Name& owner : {"ot"_n, "otName"_n})
        if (monster.get(owner).is(save.player().name()) && monster.get("otId"_n).is(save.player().get("id"_n)))
          monster.set(owner, name_);
    // Has to follow the loop, which finds the player's own monsters by the name still in the save.
    save.player().name(name_);
  }
  for (const std::vector<Mark>* marks : {&badges_, &caught_}) {
    for (const Mark& mark : *marks) {
      // Skips what wasn't touched here, so badges or catches that the file gained meanwhile
      // survive.
      if (mark.on == mark.stored) continue;
      const Value held = mark.inner ? Value(true) : Value(1);  // the inventory counts
      Table holder = mark.inner ? save.ensure(mark.block).ensure(*mark.inner) : save.ensure(mark.block);
      holder.set(mark.key, mark.on ? held : Value());
      // Done for on and off alike, so that only the entry under the id speaks for the badge.
      if (mark.number) holder.set(mark.number, {});
      // Caught implies seen; taking the mark off leaves seen as it is.
      if (mark.on && marks == &caught_) save.ensure(mark.block).ensure("seen"_n).set(mark.key, true);
    }
  }
  // Sync knows a changed save by this alone.
  const double now = std::max<double>(wallClockSeconds(), save.stamp().get("savedAt"_n).finite() + 1);
  // The stamp moves on even if the clock is behind: with the clock at 1000 and savedAt at 1500, it
  // becomes 1501.
  save.ensure("meta"_n).set("savedAt"_n, now);
  if (edition_.generation == 2) save.set("savedAt"_n, now);
  return save;
}

bool SaveEditor::save() {
  const FolderLock otherWindowsWait(persistenceFolder());  // or one might save between the look and the write
  const auto save = edited();
  // A failure of edited() or of the encoding is passed down into fault, so one check covers each
  // stage, and the file is written only when both succeeded.
  const auto text = save ? GuardedFile::encode(*save) : Result<std::string>(save.failure());
  const auto fault = text ? file_.write(*text, GuardedFile::Backup::previous) : GuardedFile::Fault{text.message()};
  tell(Notice::ofWrite(fault ? Failure{fault->message} : Result<void>(), Strings::get("Saved.")));
  if (fault) return false;
  // What was written is the new base, and the marks' stored states catch up below, so changed() is
  // false until the next edit.
  save_ = *save;
  name_ = Save(save_).player().name();
  for (std::vector<Mark>* marks : {&badges_, &caught_})
    for (Mark& mark : *marks) mark.stored = mark.on;
  return true;
}

// Calling this while the question is up withdraws it. Without changes `how` runs at once and may
// close the editor, so nothing follows it.
void SaveEditor::leave(Action how) {
  if (leaving_)
    leaving_ = nullptr;
  else if (changed())
    leaving_ = std::move(how);
  else
    how();
}

bool SaveEditor::holdsQuitBack() {
  if (!changed() || discarded_) return false;
  // The held quit is sent again after Save or Discard. By then either changed() is false or
  // discarded_ is set, so it gets through.
  leaving_ = [] { pushEvent(event::Quit{}); };
  return true;
}

void SaveEditor::paintName(kit::Column& column) {
  const std::string title = Strings::get("PLAYER NAME");
  kit.caption(column.take(kit.tagHeight()), title);
  Rect field = column.take(kit.m.btnH);
  field.width = std::min(field.width, kit.m.px(240));
  const kit::Kit::Touch touch = kit.control(field, "edit-name");
  kit.fieldFace(field, name_, "", false, touch.hovered);
  if (touch.focused) kit.focusOutline(field);
  const auto onDone = [this](const std::string& text, bool confirmed) {
    if (confirmed) rename(text);
  };
  if (touch.acted()) later([=, this] { kit.keyboard.open({name_, title, onDone}); });
}

void SaveEditor::paintMarks(kit::Column& column, const char* caption, const char* stem, std::vector<Mark>& marks) {
  const Rect head = column.take(kit.tagHeight());
  kit.caption(head, Strings::get(caption));
  kit.textIn(kit::Font::micro, formatText("%d / %d", std::ranges::count(marks, true, &Mark::on), marks.size()), head,
             kit::PAL::muted, kit::Align::right);
  // At least two chips to a line, or else as many as fit: a width of 500 against 150 each gives 3.
  const int across = std::max(2, static_cast<int>(column.w / kit.m.px(150)));
  Rect line;
  for (int index = 0; Mark & mark : marks) {
    if (index % across == 0) line = column.take(kit.m.tapMin);
    // The action keeps a reference to the mark until the next update, so the vector must not be
    // resized in between.
    if (kit.chip(kit::shareOf(line, index++ % across, across, column.gap), stem + mark.key, mark.label, mark.on,
                 cartColor(edition_.id)))
      later([&mark] { mark.on = !mark.on; });
  }
}

void SaveEditor::paintQuestion() {
  // leaving_ is emptied before the action runs, since that may destroy the editor and the member
  // with it.
  const auto leaveNow = [this] { std::exchange(leaving_, nullptr)(); };
  const auto answers = [&](kit::Column& column) {
    // If saving fails, the question closes so that the reason is seen on the page, and the wanted
    // action is dropped.
    button(column.take(kit.m.btnH), "ask-save", "Save",
           [=, this] { save() ? leaveNow() : static_cast<void>(leaving_ = nullptr); }, {.kind = kit::Kind::primary});
    button(column.take(kit.m.btnH), "ask-discard", "Discard changes", [=, this] { discarded_ = true, leaveNow(); },
           {.kind = kit::Kind::danger});
    button(column.take(kit.m.btnH), "ask-cancel", "Cancel", [this] { leaving_ = nullptr; });
  };
  kit::dialog(kit,
              {.key = "unsaved", .width = 380, .head = kit::titled(Strings::get("Unsaved changes")), .body = answers});
}

void SaveEditor::paint() {
  const kit::Metrics& m = kit.m;
  const bool covered = leaving_ || kit.keyboard.active();
  // The page is still drawn under the question or the keyboard, but takes no clicks.
  kit.blockClicks = covered;
  kit::Column page(kit, m.contentX, m.top + m.pad, m.contentW);
  const Rect bar = page.take(m.btnH);
  auto place = kit::Layout::rightCluster(bar.x, bar.width, m.px(6));
  const double closeWidth = kit.buttonWidth(Strings::get("Close")), saveWidth = kit.buttonWidth(Strings::get("Save"));
  // Places from the right edge: Close is outermost, Save to its left, and the title gets what
  // remains.
  const double closeX = place(closeWidth), saveX = place(saveWidth);
  kit.textIn(m.twoCol ? kit::Font::title : kit::Font::stat, Strings::get("Edit %s save", edition_.label),
             {bar.x, bar.y, saveX - bar.x - m.gap, bar.height}, kit::PAL::heading);
  button({saveX, bar.y, saveWidth, bar.height}, "edit-save", "Save", [this] { save(); },
         {.kind = kit::Kind::primary, .enabled = changed()});
  button({closeX, bar.y, closeWidth, bar.height}, "edit-close", "Close", [this] { back(); });
  showNotices(page);
  const double top = page.next() + m.px(4);
  kit.scrolled({page.x, top, page.w + kit.scrollGutter(), m.top + m.h - m.pad - top}, scroll_, [&](double y) {
    kit::Column cards(kit, page.x, y, page.w);
    cards.gap = m.gap;
    cards.card([&](kit::Column& card) { paintName(card); });
    if (!badges_.empty())
      cards.card([&](kit::Column& card) { paintMarks(card, Strings::source("BADGES"), "badge-", badges_); });
    cards.card([&](kit::Column& card) { paintMarks(card, Strings::source("CAUGHT"), "caught-", caught_); });
    return cards.height();
  });
  if (covered) kit.keyboard.active() ? kit.keyboard.draw() : paintQuestion();
}

}  // namespace kirvane::launcher
