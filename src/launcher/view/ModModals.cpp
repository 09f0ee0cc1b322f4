/*
 * Builds the dialogs for installed mods: bulk actions, the profile list, the actions of one
 * profile, the actions of one mod, and its other releases. A builder reads what to show from
 * fields of the Launcher, such as mods.actionsOfProfile or releases.versionsOfMod, and lays the
 * dialog out anew on each call. The buttons hold lambdas that change those fields to close the
 * dialog or bring up another one. Builders that look up a mod's row dereference it at once, so
 * they may run only while that row exists; the table in Modals.cpp tests this before it calls
 * them.
 */
#include "base/text/Ascii.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

void buildModHeaderActionsModal(View& view) {
  InstalledMods& mods = view.app.mods;
  const bool bulk = mods.bulkAllowed();
  // Keys are blank and labels untranslated until the loop below fills them in. Setting
  // popupForFind to false opens the sort sheet rather than closing it: it is an optional, and
  // holding either value counts as up.
  Buttons buttons{{"", "Mod profiles...", [&mods] { mods.profilesPopup = true; }, Kind::ghost},
                  {"", "Check for updates", [&app = view.app] { app.releases.syncModUpdateInfo(); }, Kind::ghost},
                  {"", "Enable all mods", [&mods] { mods.setAllMods(true); }, Kind::good, bulk},
                  {"", "Disable all mods", [&mods] { mods.setAllMods(false); }, Kind::warn, bulk},
                  {"", "Sort mods...", [&app = view.app] { app.sort.popupForFind = false; }, Kind::ghost}};
  // Keys follow the order of the list, modheadact-1 for the profiles button to modheadact-5 for
  // sorting.
  for (int position = 1; Button & button : buttons) {
    button.key = formatText("modheadact-%d", position++);
    button.label = Strings::get(button.label);
    // The capture copies the old action before the assignment replaces it, so the wrapper calls
    // the original and not itself. The popup flag has to be cleared as well: this sheet comes
    // before the sort sheet in MODALS and would go on hiding it.
    button.action = [&mods, action = button.action] {
      mods.headerActionsPopup = false;
      action();
    };
  }
  view.sheet("modheadact", Strings::get("More Mod Actions"), buttons, [&mods] { mods.headerActionsPopup = false; });
}

void buildProfilesModal(View& view) {
  InstalledMods& mods = view.app.mods;
  const auto body = [&](Column& column) {
    view.stack(column, {{"prof-new-top", Strings::get("+ Create New Profile"), [&mods] { mods.beginSaveProfile(); },
                         Kind::accent}});
    view.failures(column, Notices::MODS);
    for (int position = 1; const ModProfile& profile : mods.profiles().list) {
      const bool active = profile.name() == mods.profiles().active;
      // Edit leaves profilesPopup set. The sheet for one profile comes earlier in MODALS, so it
      // covers this list, and closing it leads back here.
      Buttons buttons{{formatText("prof-ed-%d", position), Strings::get("Edit"),
                       [&mods, name = profile.name()] { mods.actionsOfProfile = name; }}};
      // The active profile gets no Switch button. For the others it goes in front of Edit, and
      // safe mode greys it out.
      if (!active)
        buttons.insert(buttons.begin(), {formatText("prof-sw-%d", position), Strings::get("Switch"),
                                         [&mods, name = profile.name()] { mods.switchProfile(name); }, Kind::good,
                                         !view.app.settings.safeModeEnabled()});
      const auto name = [&](Column& text) {
        view.tagged(text.take(view.kit.textHeight(Font::button)), {profile.name(), active ? PAL::heading : PAL::muted},
                    active ? std::vector<Caption>{{Strings::get("Active"), PAL::green}} : std::vector<Caption>{});
      };
      column.card([&](Column& card) { view.withButtons(card, name, buttons, 80); }, active ? Card::selected : Card::row,
                  10);
      position++;
    }
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("prof-close", [&mods] { mods.profilesPopup = false; })});
  };
  kit::dialog(view.kit, {"profiles", 460, kit::titled(Strings::get("Mod Profiles")), body, foot, 480});
}

void buildSingleProfileActionsModal(View& view) {
  InstalledMods& mods = view.app.mods;
  // Copied, because closing the sheet clears actionsOfProfile and the actions below still need the
  // name.
  const std::string name = mods.actionsOfProfile;
  Buttons buttons{
      {"profact-1", Strings::get("Duplicate profile"), [&mods, name] { mods.duplicateProfile(name); }, Kind::accent},
      {"profact-2", Strings::get("Rename profile"), [&mods, name] { mods.beginRenameProfile(name); }}};
  // The last remaining profile gets no delete button, so this sheet cannot empty the list.
  if (mods.profiles().list.size() > 1)
    buttons.push_back(view.deleteButton("profact-3", {"profile", name}, [&mods, name] { mods.deleteProfile(name); }));
  view.sheet("profact", name, buttons, [&mods] { mods.actionsOfProfile.clear(); });
}

void buildModActionsModal(View& view) {
  Launcher& app = view.app;
  InstalledMods& mods = app.mods;
  const ModRow& row = *mods.row(mods.actionsOfMod);
  // The actions capture this copy of the id, not the row, so they do not depend on the row staying
  // where it is.
  const std::string id = row.manifest.id;
  Buttons buttons;
  if (!row.manifest.github.empty()) {
    const auto verdict = app.releases.statusOf(row.manifest).verdict;
    const bool available = verdict == ModUpdate::Status::available;
    // Makes the action for one button; update and versions differ only in the wish handed to
    // modGithubAction.
    const auto ask = [&](ModReleases::Wish wish) {
      return [&app, id, wish] { app.releases.modGithubAction(id, wish); };
    };
    // An available update reads "Update" in the warning style, a current mod "Check again", and
    // every other verdict "Check for updates".
    buttons.push_back({"modact-upd",
                       Strings::get(available                               ? "Update"
                                    : verdict == ModUpdate::Status::current ? "Check again"
                                                                            : "Check for updates"),
                       ask(ModReleases::Wish::update), available ? Kind::warn : Kind::ghost});
    buttons.push_back({"modact-ver", Strings::get("Versions"), ask(ModReleases::Wish::versions), Kind::accent});
  }
  // Works from the captured id, since actionsOfMod is already empty when the check starts.
  const auto checkDependencies = [&mods, id] {
    mods.actionsOfMod.clear();
    mods.checkDependencies(id);
  };
  if (!row.manifest.dependencySpecs.empty())
    buttons.push_back({"modact-deps", Strings::get("Check dependencies"), checkDependencies, Kind::accent});
  // The button depends on the mod having import rows at all; the count only alters its look. With
  // 2 required files missing it reads "Imported files (2 required)" in the warning style, with 0
  // just "Imported files". Its action moves the mod's id from actionsOfMod to shownMod in one
  // step, so closing the imports dialog does not return to this sheet.
  if (const int missing = row.imports.missingRequired; !row.imports.rows.empty())
    buttons.push_back({"modact-imports",
                       missing ? Strings::get("Imported files (%d required)", missing) : Strings::get("Imported files"),
                       [&app] { app.imports.shownMod = std::exchange(app.mods.actionsOfMod, ""); },
                       missing ? Kind::warn : Kind::accent});
  // A row with cartMissing set is reported as "Not installed", so it has nothing to delete.
  if (!row.cartMissing)
    buttons.push_back(view.deleteButton("modact-del", {"mod", id}, [&mods, id] { mods.deleteMod(id); }));
  const auto body = [&](Column& column) {
    view.segLine(column.take(view.kit.textHeight(Font::small)), Font::small,
                 {modStatusLine(row), modUpdateLine(app, row.manifest)});
    view.failures(column, Notices::MODS);
    if (row.status != LauncherModRow::Status::ok || row.cartMissing)
      column.text(Font::small, row.statusDetail, PAL::detail);
    view.stack(column, buttons);
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("modact-close", [&mods] { mods.actionsOfMod.clear(); })});
  };
  kit::dialog(view.kit, {"modact", 420, kit::titled(row.manifest.name), body, foot});
}

void buildVersionsModal(View& view) {
  constexpr int MOST_ROWS = 12, PREVIEW_LENGTH = 90;
  Launcher& app = view.app;
  const ModManifest& mod = app.mods.row(app.releases.versionsOfMod)->manifest;
  const Releases& releases = app.releases.info(mod.id)->releases;
  // The index counts from 0 and the keys from 1, so the first release gets ver-notes-1 and
  // ver-inst-1.
  const auto buildRelease = [&](Column& column, int index) {
    const ReleaseRecord& release = releases[index];
    // Compares the version texts exactly: "1.2" and "1.2.0" count as different, and the release
    // would still offer Install.
    const bool installed = release.version == mod.version;
    // Holds its own copy of the release. versionsOfMod stays set, so the notes open above this
    // dialog and closing them returns to it.
    const auto readMore = [&app, release] {
      const std::string notes = ModUpdate::cleanBody(release.body);
      app.longText = {"release-notes", Strings::get("v%s notes", release.version),
                      notes.empty() ? Strings::get("(No release notes.)") : notes};
    };
    Buttons buttons;
    // A body of nothing but whitespace gets no button. One that cleanBody reduces to nothing still
    // does, and then shows the placeholder.
    if (!trimmed(release.body).empty())
      buttons.push_back({formatText("ver-notes-%d", index + 1), Strings::get("Read more"), readMore, Kind::accent});
    if (!installed)
      buttons.push_back({formatText("ver-inst-%d", index + 1), Strings::get("Install"),
                         [&app, id = mod.id, release] { app.releases.installModVersion(id, release); }, Kind::accent});
    const auto text = [&](Column& lines) {
      lines.line(
          Font::button,
          "v" + release.version + (installed ? Strings::get(" (installed)") : "") + (release.prerelease ? " pre" : ""),
          installed ? PAL::yellow : PAL::heading);
      lines.line(Font::micro, ModUpdate::previewLine(release.body, PREVIEW_LENGTH), PAL::muted);
    };
    column.card([&](Column& card) { view.withButtons(card, text, buttons, 100); }, Card::row, 10);
  };
  const auto body = [&](Column& column) {
    const ModUpdate::Status status = app.releases.statusOf(mod);
    // best is read only when the verdict is available. The text is appended to the installed
    // version and its colour applies to the whole line, as in "Installed: v1.2.0  -  Up to date"
    // in green.
    const Caption verdict = status.verdict == status.available
                                ? Caption{"  -  " + Strings::get("Update v%s", status.best->version), PAL::yellow}
                            : status.verdict == status.current
                                ? Caption{"  -  " + Strings::get("Up to date"), PAL::green}
                                : Caption{"", PAL::detail};
    column.line(Font::small, Strings::get("Installed: v%s", mod.version) + verdict.text, verdict.color);
    view.paged(column, "versions", std::ssize(releases), view.rowsInDialog(view.m.px(64), 170, MOST_ROWS),
               [&](int index) { buildRelease(column, index); });
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("versions-close", [&app] { app.releases.versionsOfMod.clear(); })});
  };
  kit::dialog(view.kit, {"versions", 560, kit::titled(Strings::get("Other versions: %s", mod.name)), body, foot});
}

}  // namespace kirvane::launcher
