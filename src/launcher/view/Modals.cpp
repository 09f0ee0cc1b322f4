/*
 * Decides which of the launcher's dialogs is on top, draws it and closes it on Escape. The dialogs
 * keep no open flag of their own here: a row of MODALS tests some state of the Launcher, draws
 * from it and, where it can be closed, clears it. topModal scans the table from the front, and
 * drawing, closing and the queries all go through it, so they agree on the same dialog. The
 * prompt, the confirmation and the long text are built here as well.
 */
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// Needs an open prompt, since entry.prompt() is dereferenced at once; its row in MODALS tests for
// that.
void buildPrompt(View& view) {
  TextEntry& entry = view.app.text;
  const Prompt& prompt = *entry.prompt();
  const auto body = [&](Column& column) {
    column.text(Font::small, prompt.hint, PAL::detail);
    // The field is drawn only while the entry has a focused one; the hint, the notice and the
    // buttons appear regardless.
    if (entry.focused()) view.textField(column.take(view.m.btnH), *entry.focused(), false);
    view.notice(column, {false, prompt.error});
  };
  // Keys start with the prompt's own key, so a prompt "rename" gets rename-ok and shares no
  // control state with a different prompt.
  Buttons buttons{
      {prompt.key + "-cancel", Strings::get("Cancel"), [&entry] { entry.closePrompt(); }},
      {prompt.key + "-ok", Strings::get(prompt.okLabel), [&entry] { entry.commitPrompt(); }, Kind::primary}};
  // Only a prompt for an address offers Paste, placed ahead of Cancel.
  if (prompt.isAddress)
    buttons.insert(buttons.begin(),
                   {prompt.key + "-paste", Strings::get("Paste"), [&entry] { entry.paste(); }, Kind::accent});
  const auto foot = [&](Column& column) {
    view.sideBySide(column, buttons);
    column.text(Font::micro, Strings::get(prompt.footnote), PAL::muted, 2, Align::centre);
  };
  kit::dialog(view.kit, {prompt.key, 460, kit::titled(prompt.title), body, foot});
}

// Cancel calls answer() without an argument, just as Escape does through MODALS, so both end the
// question in the same way. An empty title or yes label falls back to "Confirm" and "OK".
void buildConfirmModal(View& view) {
  Launcher& app = view.app;
  const Question& asked = *app.questions.open();
  const auto body = [&](Column& column) {
    column.gap = view.m.px(4);
    for (const std::string& line : asked.lines) column.text(Font::small, line, PAL::detail);
  };
  const auto foot = [&](Column& column) {
    view.sideBySide(column, {{"confirm-yes", asked.yesLabel.empty() ? Strings::get("OK") : asked.yesLabel,
                              [&app] { app.questions.answer(true); }, Kind::primary},
                             {"confirm-no", Strings::get("Cancel"), [&app] { app.questions.answer(); }}});
  };
  kit::dialog(view.kit,
              {"confirm", 520, kit::titled(asked.title.empty() ? Strings::get("Confirm") : asked.title), body, foot});
}

// The exchange empties longText yet keeps the old value long enough to use its key. The remembered
// page has to go too: the notes of all releases share the key "release-notes", and the next ones
// would otherwise open on the page where the last were left. With no text open this does nothing.
void closeLongText(Launcher& app) {
  if (const auto shown = std::exchange(app.longText, std::nullopt)) app.pages.erase(shown->key);
}

void buildTextModal(View& view) {
  const kit::Metrics& m = view.m;
  const LongText& text = *view.app.longText;
  // Shared by the cross and the close button, and it is the function Escape uses too, so each way
  // out also forgets the page.
  const Action close = [&app = view.app] { closeLongText(app); };
  const auto head = [&](Column& column) {
    const Rect line = column.take(m.tapMin);
    // The title gives up tapMin and a gap on the right, which is where the cross sits.
    view.kit.textIn(Font::stat, text.title, {line.x, line.y, line.width - m.tapMin - m.gap, line.height}, PAL::heading);
    view.btn(
        {line.right() - m.tapMin, line.y, m.tapMin, m.tapMin}, {text.key + "-x", "", close, Kind::ghost},
        {.drawFn = [&](const Rect& box, Rgb ink) { kit::drawCross(kit::centredIn(box, m.px(10), m.px(10)), ink); }});
  };
  const auto body = [&](Column& column) {
    // Paging counts lines as wrapped to the column, so a narrower dialog gives more lines and
    // perhaps more pages.
    const std::vector<std::string>& lines = view.kit.wrapLines(Font::small, text.body, column.w);
    // Height left for text once the rest of the dialog is taken off. At scale 1 with m.h 700, pad
    // 20, tapMin 44 and btnH 40, the smaller of 460 and 660 is 460, and 460 - 88 - 40 - 76 leaves
    // 256.
    const double room = std::min(m.px(460), m.h - 2 * m.pad) - 2 * m.tapMin - m.btnH - m.px(76);
    const int perPage = kit::Kit::rowsThatFit(room, view.kit.textHeight(Font::small), 0, 1, INT_MAX);
    // perPage is worked out from bare line heights, so a gap between the lines would make a full
    // page too tall.
    column.gap = 0;
    view.paged(column, text.key, std::ssize(lines), perPage,
               [&](int index) { column.line(Font::small, lines[index], PAL::detail); });
  };
  kit::dialog(view.kit, {text.key, 520, head, body,
                         [&](Column& column) { view.stack(column, {view.closeButton(text.key + "-close", close)}); }});
}

// One row of the table. isUp has to guarantee whatever build dereferences, because the builders do
// not check again. A null close means that Escape leaves the dialog open, as with the keyboard and
// the dependency resolver.
struct Modal {
  bool (*isUp)(Launcher&);
  void (*build)(View&);
  void (*close)(Launcher&);  // by Escape
};

// From the top down. Only the first that is up is drawn; closing it shows the next.
constexpr Modal MODALS[] = {
    {[](Launcher& app) { return app.view().kit.keyboard.active(); }, [](View& view) { view.kit.keyboard.draw(); },
     nullptr},
    {[](Launcher& app) { return app.text.prompt() != nullptr; }, buildPrompt,
     [](Launcher& app) { app.text.closePrompt(); }},
    {[](Launcher& app) { return !app.carts.form().edition.empty(); }, buildCartSaveModal,
     [](Launcher& app) { app.carts.cancelCartSave(); }},
    {[](Launcher& app) { return app.settings.isOpen(); }, buildSettingsModal,
     [](Launcher& app) { app.settings.close(); }},
    {[](Launcher& app) { return app.questions.open() != nullptr; }, buildConfirmModal,
     [](Launcher& app) { app.questions.answer(); }},
    {[](Launcher& app) { return app.longText.has_value(); }, buildTextModal, closeLongText},
    {[](Launcher& app) { return app.mods.row(app.releases.versionsOfMod) != nullptr; }, buildVersionsModal,
     [](Launcher& app) { app.releases.versionsOfMod.clear(); }},
    {[](Launcher& app) { return app.mods.resolver.has_value(); }, buildDepResolverModal, nullptr},
    {[](Launcher& app) { return app.mods.row(app.imports.shownMod) != nullptr; }, buildRequiredImportsModal,
     [](Launcher& app) { app.imports.shownMod.clear(); }},
    {[](Launcher& app) { return !app.mods.actionsOfProfile.empty(); }, buildSingleProfileActionsModal,
     [](Launcher& app) { app.mods.actionsOfProfile.clear(); }},
    {[](Launcher& app) { return app.mods.profilesPopup; }, buildProfilesModal,
     [](Launcher& app) { app.mods.profilesPopup = false; }},
    {[](Launcher& app) { return app.mods.headerActionsPopup; }, buildModHeaderActionsModal,
     [](Launcher& app) { app.mods.headerActionsPopup = false; }},
    {[](Launcher& app) { return app.sort.popupForFind.has_value(); }, buildSortModal,
     [](Launcher& app) { app.sort.popupForFind.reset(); }},
    {[](Launcher& app) { return app.gamePopup; }, buildGameModal, [](Launcher& app) { app.gamePopup = false; }},
    {[](Launcher& app) { return !app.carts.listedEdition.empty(); }, buildCartModal,
     [](Launcher& app) { app.carts.listedEdition.clear(); }},
    {[](Launcher& app) { return app.mods.scopePopup; }, buildModScopeModal,
     [](Launcher& app) { app.mods.scopePopup = false; }},
    {[](Launcher& app) { return app.find.filterPopup; }, buildFilterModal,
     [](Launcher& app) { app.find.filterPopup = false; }},
    {[](Launcher& app) { return app.find.indexManage; }, buildIndexesModal,
     [](Launcher& app) { app.find.indexManage = false; }},
    {[](Launcher& app) { return app.sync.isOpen(); }, buildSyncModal, [](Launcher& app) { app.sync.close(); }},
    {[](Launcher& app) { return app.mods.row(app.mods.actionsOfMod) != nullptr; }, buildModActionsModal,
     [](Launcher& app) { app.mods.actionsOfMod.clear(); }},
    {[](Launcher& app) { return app.find.shownEntry != nullptr; }, buildFindEntryModal,
     [](Launcher& app) { app.find.shownEntry = nullptr; }},
    {[](Launcher& app) { return app.gameManage != nullptr; }, buildGameManageModal,
     [](Launcher& app) { app.gameManage = nullptr; }},
};

// Returns a pointer into the constant table, or null when nothing is up. With a mod's versions
// open and release notes above them, the row for the long text comes first and is the one found.
const Modal* topModal(Launcher& launcher) {
  const Modal* found = std::ranges::find_if(MODALS, [&](const Modal& modal) { return modal.isUp(launcher); });
  return found == std::end(MODALS) ? nullptr : found;
}

}  // namespace

bool modalUp(Launcher& launcher) {
  return topModal(launcher) != nullptr;
}

// Comparing the build function identifies the row. A resolver that is open but covered by a prompt
// or a confirmation gives false.
bool resolverShows(Launcher& launcher) {
  const Modal* modal = topModal(launcher);
  return modal && modal->build == buildDepResolverModal;
}

// Looks at the top dialog only. If that one has no close function nothing happens; the call does
// not pass on to a dialog beneath it.
void closeTopModal(Launcher& launcher) {
  if (const Modal* modal = topModal(launcher); modal && modal->close) modal->close(launcher);
}

// Has to run after the controls beneath, for which blockClicks was still in force. It is reset
// here so that the dialog's own controls can take clicks.
void buildModals(View& view) {
  // One that a control of this very frame has opened waits for the next, or it would get the same click.
  const bool wasUp = std::exchange(view.kit.blockClicks, false);
  // wasUp alone is not enough: the dialog may have closed since the flag was set, and then
  // topModal finds the next one down or null.
  if (const Modal* modal = wasUp ? topModal(view.app) : nullptr) modal->build(view);
}

}  // namespace kirvane::launcher
