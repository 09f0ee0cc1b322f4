/*
 * Builds the save sync dialog afresh on each draw from the state of the sync dialog and its
 * engine. buildSyncModal asks syncPage for the one page that fits the state, and a builder answers
 * with a body to run against a column and a row of foot buttons; kit::dialog then gets both
 * together with the head. Nothing is kept here between draws. Clicks change the engine or the
 * dialog through the buttons' actions, and a later draw shows the result.
 */
#include "base/text/DateTime.h"
#include "base/text/Join.h"
#include "launcher/kit/Loader.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// A bare pointer, and two pointers can't be added: in a sum, a std::string has to stand next to
// it, as the results of Strings::get do.
constexpr const char* DOT = "  \u00B7  ";

// The body runs after its builder has returned. It may capture by reference only what the builder
// itself received as a reference, such as the view or the engine; a builder's own local values
// have to be copied in.
struct SyncPage {
  Column::Content body;
  Buttons foot;
};

// One line about a save, from whatever details it has: with 3 badges, a time text of 4:10, 25 seen
// and no name, it reads "3 badges · 4:10 · 25 seen".
std::string syncSideText(const SyncMeta& meta) {
  const SlotSummary& save = meta.summary;
  std::vector<std::string> parts;
  if (save.name && !save.name->empty()) parts.push_back(*save.name);
  // The time text decides for all three: without it, the badges and the seen count are left out
  // too, even if they are not zero.
  if (!save.timeText.empty())
    parts.insert(parts.end(),
                 {Strings::get("%d badges", save.badges), save.timeText, Strings::get("%d seen", save.dexCount)});
  // The other device's time passes through here as well, so it is held within bounds before it is
  // formatted: -5 becomes 0.
  if (meta.savedAt)
    parts.push_back(Strings::get("saved %s", DateTime::local("%Y-%m-%d %H:%M", std::clamp(*meta.savedAt, 0.0, 1e11))));
  return parts.empty() ? Strings::get("no details") : joinedBy(DOT, parts);
}

// The line is taken before the choice, so the status is equally high as a bar and as text, and
// what follows doesn't jump when work starts or ends.
void buildSyncStatus(View& view, Column& column, const SyncEngine& engine) {
  const Rect line = column.take(view.m.px(34));
  if (engine.busy()) return kit::Loader::bar(view.kit, line, engine.status());
  view.kit.textIn(Font::small, engine.status(), line,
                  engine.phase() == SyncEngine::Phase::error ? PAL::red : PAL::muted);
}

// The action binds to the dialog in the app, not to the `view` parameter, which is gone when the
// button is clicked.
Button closeSync(View& view, const char* key = "sync-close") {
  return view.closeButton(key, [&sync = view.app.sync] { sync.close(); });
}

// Only sets the page. What appears is still up to syncPage, where a conflict or an open question
// about mod options goes before the chosen page.
Button toSyncPage(View& view, const char* key, const char* label, SyncDialog::Page page) {
  return {key, Strings::get(label), [&sync = view.app.sync, page] { sync.show(page); }};
}

// `why` is kept as a pointer until the body runs, so it must point to text that lasts, such as a
// literal. It is translated here, not by the caller.
SyncPage buildSyncUnavailable(View& view, const char* why) {
  return {[why](Column& column) { column.text(Font::small, Strings::get(why), PAL::detail); }, {closeSync(view)}};
}

// Settles one save at a time, the first in the list. The list must not be empty; syncPage comes
// here only while the dialog reports a conflict.
SyncPage buildSyncConflict(View& view, SyncEngine& engine) {
  const auto body = [&](Column& column) {
    const SyncConflict& conflict = engine.conflicts()[0];
    column.text(Font::small, Strings::get(conflict.reason(conflict.overlaps())), PAL::yellow);
    view.notices(column, Notices::SYNC);
    const auto side = [&](const std::string& title, const SyncMeta& meta) {
      column.card(
          [&](Column& card) {
            card.gap = view.m.px(2);
            card.line(Font::button, title, PAL::heading);
            card.text(Font::micro, syncSideText(meta), PAL::detail, 2);
          },
          Card::row, 10);
    };
    side(Strings::get("This device") + DOT + conflict.ours.version, conflict.ours.meta);
    side(Strings::get("Other device"), conflict.theirs.meta);
    // The action holds a copy of the save's key, not the conflict: it runs after the draw, when
    // the list may have changed.
    const auto keep = [&](const char* key, const char* label, SyncEngine::Choice choice) {
      return Button{key, Strings::get(label),
                    [&sync = view.app.sync, save = conflict.key(), choice] { sync.resolve(save, choice); },
                    Kind::accent};
    };
    view.stack(column, {keep("sync-keep-this", "Keep this device", SyncEngine::Choice::local),
                        keep("sync-keep-other", "Keep the other device", SyncEngine::Choice::remote),
                        keep("sync-keep-both", "Keep both", SyncEngine::Choice::both)});
  };
  return {body, {closeSync(view, "sync-conflict-close")}};
}

// The codes are typed into the dialog's own fields, numbered from 1, and link() takes no
// arguments. Linking is barred while the engine is busy, but Back is not.
SyncPage buildSyncLink(View& view, SyncEngine& engine) {
  SyncDialog& sync = view.app.sync;
  const auto body = [&](Column& column) {
    column.text(Font::small, Strings::get("Enter the two codes the other device is showing."), PAL::detail);
    for (const int which : {1, 2}) view.textField(column.take(view.m.btnH), sync.codeField(which));
    buildSyncStatus(view, column, engine);
  };
  return {
      body,
      {toSyncPage(view, "sync-link-back", "Back", SyncDialog::Page::home),
       {"sync-link-go", Strings::get("Link this device"), [&sync] { sync.link(); }, Kind::primary, !engine.busy()}}};
}

// The foot offers the two answers and no Close. syncPage returns to this page for as long as the
// engine has mods to ask about.
SyncPage buildSyncModOptions(SyncEngine& engine) {
  const auto answer = [&](const char* key, const char* label, bool importThem) {
    return Button{key, Strings::get(label), [&engine, importThem] { engine.answerModOptions(importThem); },
                  importThem ? Kind::accent : Kind::plain};
  };
  const auto body = [&](Column& column) {
    // One copy serves both the count and the names, so the two agree.
    const std::vector<std::string> mods = engine.modOptionsAsk();
    column.text(Font::small,
                Strings::get("This mod list also carries the options its owner set for %d mods. Import their options, "
                             "or keep the ones you have?",
                             mods.size()),
                PAL::detail);
    column.text(Font::mono, joinedBy(", ", mods), PAL::muted, 3);
  };
  return {body,
          {answer("sync-options-import", "Import their options", true),
           answer("sync-options-skip", "Keep my options", false)}};
}

// Mods to install and mods to enable are counted as one: 2 and 1 with 1 index give "3 mods, 1
// indexes to add". Missing mods and options add their part only when there are some.
std::string modPlanLine(const SyncModPlan& plan) {
  std::string line =
      Strings::get("%d mods, %d indexes to add", plan.toInstall.size() + plan.toEnable.size(), plan.indexes.size());
  if (!plan.missing.empty()) line += DOT + Strings::get("%d not in your indexes", plan.missing.size());
  if (!plan.options.empty())
    line += DOT + (plan.applyOptions == true ? Strings::get("options for %d mods", plan.options.size())
                                             : Strings::get("their options skipped"));
  return line;
}

// `lead` is translated here, while `advice` must come translated. The card's closure refers to the
// caller's temporaries, so it is good only during this call.
void buildCodeCard(Column& column, const char* lead, std::initializer_list<std::string> codes,
                   const std::string& advice = "") {
  column.card(
      [&](Column& card) {
        card.gap = 0;
        card.text(Font::small, Strings::get(lead), PAL::muted, 2, Align::centre);
        for (const std::string& code : codes) card.text(Font::title, code, PAL::heading, 1, Align::centre);
        card.text(Font::micro, advice, PAL::muted, 2, Align::centre);
      },
      Card::row);
}

// Sharing stands above the rule and getting below it. Get mod list leads to a plan in the engine,
// and only once there is one does the button that applies it appear.
SyncPage buildSyncMods(View& view, SyncEngine& engine) {
  SyncDialog& sync = view.app.sync;
  const auto body = [&](Column& column) {
    // Read once, so that all buttons of this draw agree on it.
    const bool idle = !engine.busy();
    if (const auto& code = engine.shareCode())
      buildCodeCard(column, "Share this code:", {*code}, Strings::get("Enter this code in Save Sync > Get mod list"));
    // The share action reads withOptions when it runs, not when it is drawn, so a switch flipped
    // just before it still counts.
    view.stack(column, {{"sync-share-options",
                         Strings::get("Include my mod options") + DOT + Strings::get(sync.withOptions ? "ON" : "OFF"),
                         [&sync] { sync.withOptions = !sync.withOptions; },
                         sync.withOptions ? Kind::accent : Kind::ghost, idle},
                        {"sync-share-mods", Strings::get("Share mod list"),
                         [&] { static_cast<void>(engine.shareMods(sync.withOptions)); }, Kind::plain, idle}});
    column.rule();
    view.textField(column.take(view.m.btnH), sync.shareField());
    view.stack(column,
               {{"sync-get-mods", Strings::get("Get mod list"), [&sync] { sync.getShare(); }, Kind::plain, idle}});
    if (const auto& plan = engine.modPlan()) {
      column.text(Font::small, modPlanLine(*plan), PAL::detail);
      // The bar takes the button's place, so a plan that is being applied can't be started again
      // from here.
      if (engine.applyingMods())
        kit::Loader::bar(view.kit, column.take(view.m.btnH), sync.progress);
      else
        view.stack(column, {{"sync-apply-mods", Strings::get("Apply these mods"), [&sync] { sync.applyMods(); },
                             Kind::primary, idle}});
    }
    buildSyncStatus(view, column, engine);
  };
  return {body, {toSyncPage(view, "sync-mods-back", "Back", SyncDialog::Page::home)}};
}

void buildSyncDevices(View& view, Column& column, SyncEngine& engine) {
  constexpr size_t MOST_DEVICES = 6;
  if (!engine.linked() || engine.devices().empty()) return;
  // With 8 devices, 6 are shown and the heading says "2 more"; with 6 or fewer, `more` is 0 and
  // the heading has no number.
  const size_t shown = std::min(engine.devices().size(), MOST_DEVICES), more = engine.devices().size() - shown;
  column.line(Font::strong,
              more ? Strings::get("Devices on this account (%d more)", more) : Strings::get("Devices on this account:"),
              PAL::muted);
  for (size_t index = 0; index < shown; index++) {
    const SyncDevice& device = engine.devices()[index];
    const std::string label = device.label.empty() ? "device" : device.label;
    // This device's own row is a disabled label, since unlinking it has a button of its own on the
    // home page. The others capture the id by value, because a position in the list could mean
    // another device by the time of the click.
    view.stack(column, {{formatText("sync-device-%d", index + 1),
                         device.current ? label + DOT + Strings::get("this device") : Strings::get("Unlink %s", label),
                         [&engine, id = device.id] { static_cast<void>(engine.unlinkDevice(id)); }, Kind::danger,
                         !device.current && !engine.busy()}});
  }
  column.rule();
}

// Codes and status come before the devices and the buttons. While the engine is busy, syncing and
// creating an account are barred; moving to another page and unlinking this device are not.
SyncPage buildSyncHome(View& view, SyncEngine& engine) {
  SyncDialog& sync = view.app.sync;
  const auto body = [&](Column& column) {
    column.text(
        Font::small,
        Strings::get(engine.linked() ? "This device is linked. Saves sync when the launcher opens, a few seconds after "
                                       "each save, and every few minutes while the app is running."
                                     : "Save sync keeps your saves and your mod list on our server so another device "
                                       "can pick them up. It is brand new, so keep your own backups too."),
        PAL::detail);
    if (const auto& codes = engine.codes())
      buildCodeCard(column, "Enter these on your other device:", {codes->code1, codes->code2});
    buildSyncStatus(view, column, engine);
    buildSyncDevices(view, column, engine);
    if (engine.linked())
      view.stack(column,
                 {{"sync-now", Strings::get("Sync now"), [&engine] { static_cast<void>(engine.syncNow()); },
                   Kind::primary, !engine.busy()},
                  toSyncPage(view, "sync-mods", "Share or get a mod list", SyncDialog::Page::mods),
                  {"sync-unlink", Strings::get("Unlink this device"), [&sync] { sync.unlink(); }, Kind::danger}});
    else
      view.stack(column, {{"sync-create", Strings::get("Create sync account"), [&sync] { sync.create(); },
                           Kind::primary, !engine.busy()},
                          toSyncPage(view, "sync-link", "Link this device", SyncDialog::Page::link)});
  };
  return {body, {closeSync(view)}};
}

// The order matters: all pages after the first two checks dereference the engine. Then come the
// states that need an answer, whatever page was chosen, and a page that is neither mods nor link
// ends at home.
SyncPage syncPage(View& view) {
  const SyncDialog& sync = view.app.sync;
  if (!sync.supported())
    return buildSyncUnavailable(
        view, Strings::source("Save sync cannot run on this build: it has no way to send the signed requests it needs. "
                              "Update to the latest app build, or use a desktop build."));
  if (!sync.engine()) return buildSyncUnavailable(view, Strings::source("Save sync is not available in this build."));
  if (sync.inConflict()) return buildSyncConflict(view, *sync.engine());
  if (!sync.engine()->modOptionsAsk().empty()) return buildSyncModOptions(*sync.engine());
  if (sync.page() == SyncDialog::Page::mods) return buildSyncMods(view, *sync.engine());
  return (sync.page() == SyncDialog::Page::link ? buildSyncLink : buildSyncHome)(view, *sync.engine());
}

}  // namespace

void buildSyncModal(View& view) {
  kit::Kit& kit = view.kit;
  // Chosen once and held until the dialog is done, so that body and foot belong to the same state.
  const SyncPage page = syncPage(view);
  const auto head = [&](Column& column) {
    const Rect line = column.take(kit.textHeight(Font::stat));
    const double tagWidth = kit.tagWidth("BETA"), gap = view.m.px(10);
    // The title leaves room for the tag, which then follows the width really used. On a line of
    // 400 with a tag of 50 and a gap of 10, the title may take 340; if it needs 120, the tag
    // starts at 130.
    const double used = kit.textIn(Font::stat, Strings::get("SAVE SYNC"),
                                   {line.x, line.y, line.width - tagWidth - gap, line.height}, PAL::heading);
    view.betaTag(kit::centredIn({line.x + used + gap, line.y, tagWidth, line.height}, tagWidth, kit.tagHeight()));
  };
  kit::dialog(kit, {"sync", 460, head, page.body, [&](Column& column) { view.sideBySide(column, page.foot); }});
}

}  // namespace kirvane::launcher
