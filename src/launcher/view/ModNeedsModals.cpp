/*
 * Builds two dialogs about what a mod still needs: the files its user has to supply, and the
 * dependencies and conflicts held in app.mods.resolver. The helpers in the unnamed namespace turn
 * one entry into a card, with a status text, a colour and the buttons that suit its state. They
 * read that state from the Launcher on every call, so a card follows a finished import, a running
 * pull or a disabled mod the next time it is built. The Close and Done buttons end a dialog by
 * emptying the field that opened it, imports.shownMod or the resolver.
 */
#include "host/system/Desktop.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

using Dependency = DependencyReport::Entry;

void buildImportRow(View& view, Column& column, const std::string& mod, const RequiredImports::Row& row) {
  ModImports& imports = view.app.imports;
  const ImportSpec& spec = row.spec;
  // The stem joins both ids because two mods may name an import alike: import "base" of mod "abc"
  // gives req-pick-abc-base.
  const std::string id = spec.id, stem = mod + "-" + id;
  // Choosing and replacing run the same action; only the label and the style tell them apart.
  Buttons buttons{{"req-pick-" + stem, Strings::get(row.present() ? "Replace" : "Choose file"),
                   [&imports, mod, id] { imports.chooseRequiredImport(mod, id); },
                   row.present() ? Kind::ghost : Kind::accent}};
  if (row.present())
    buttons.push_back(view.deleteButton("req-remove-" + stem, {"required-import", mod + ":" + id},
                                        [&imports, mod, id] { imports.removeRequiredImport(mod, id); }));
  // A file that is present wins over a recorded error, and an error wins over the plain request. A
  // required "base.bin" that is absent without an error reads "Required - base.bin" in yellow; an
  // optional one is muted.
  const std::string state = row.present() ? Strings::get("Ready - %s", spec.file)
                            : !row.error.empty()
                                ? Strings::get("Invalid file - choose again")
                                : Strings::get(spec.required ? "Required - %s" : "Optional - %s", spec.file);
  const auto text = [&](Column& lines) {
    lines.line(Font::button, spec.name.empty() ? id : spec.name, PAL::heading);
    lines.text(Font::micro, spec.description, PAL::muted, 2);
    lines.line(Font::small, state, row.present() ? PAL::green : spec.required ? PAL::yellow : PAL::muted);
  };
  column.card([&](Column& card) { view.withButtons(card, text, buttons, 200); },
              row.present() ? Card::hairline : Card::row, 10);
}

// The disabled flag is tested before the status, so a conflict the user has resolved shows green
// even while its entry still says conflict. An unknown installed version appears as "?".
Caption dependencyStatus(const Dependency& entry, bool disabled) {
  const std::string installed = entry.installedVersion.empty() ? "?" : entry.installedVersion;
  if (disabled) return {Strings::get("Disabled (conflict resolved)"), PAL::green};
  switch (entry.status) {
    case Dependency::Status::satisfied:
      return {Strings::get("Installed & Compatible (v%s)", installed), PAL::green};
    case Dependency::Status::incompatible:
      return {Strings::get("Incompatible (installed v%s, needs %s)", installed, entry.range), PAL::yellow};
    case Dependency::Status::conflict:
      return {Strings::get("Incompatible mod enabled (v%s)", installed), PAL::red};
    default:
      return {Strings::get("Missing"), PAL::red};
  }
}

// The tests run from the strongest state down, and the first three return a single button:
// disabled, being pulled, conflicting. Only missing, incompatible and satisfied entries reach the
// pull and source buttons.
Buttons dependencyButtons(View& view, const Dependency& entry, int position) {
  Launcher& app = view.app;
  // The position keeps the keys of different rows apart: the pull button of the third entry is
  // dep-pull-3.
  const auto key = [&](const char* stem) { return formatText("dep-%s-%d", stem, position); };
  if (app.mods.resolver->disabled.contains(entry.id))
    return {{key("dischip"), Strings::get("Disabled"), {}, Kind::good, false}};
  // While a pull is under way its status text becomes the label of a button without an action, so
  // the row cannot start a second one.
  if (const std::string pulling = app.installs.pullStatus(entry.id); !pulling.empty())
    return {{key("pulling"), pulling, {}, Kind::warn, false}};
  if (entry.status == Dependency::Status::conflict)
    return {{key("dis"), Strings::get("Disable mod"), [&app, id = entry.id] { app.mods.disableConflict(id); },
             Kind::warn, !app.settings.safeModeEnabled()}};
  Buttons buttons;
  // Conflicts have returned above, so what remains here is incompatible or missing. Without a
  // github entry there is nothing to pull from.
  if (!entry.github.empty() && entry.status != Dependency::Status::satisfied)
    buttons.push_back({key("pull"),
                       Strings::get(entry.status == Dependency::Status::incompatible ? "Update" : "Pull from GitHub"),
                       [&app, entry] { app.installs.startDepPull(entry); }, Kind::accent});
  // Offered whatever the status, so a satisfied dependency can still have this one button.
  if (!entry.safeUrl.empty())
    buttons.push_back({key("view"), Strings::get("View Source"), [page = entry.safeUrl] { openAddress(page); }});
  return buttons;
}

void buildDependencyRow(View& view, Column& column, const Dependency& entry, int position) {
  const InstalledMods::Dependencies& shown = *view.app.mods.resolver;
  const Caption status = dependencyStatus(entry, shown.disabled.contains(entry.id));
  // A conflict names the mod that lists it instead of a source. Otherwise safeUrl is shown without
  // its scheme: if the scheme has five letters, "://" is found at index 5 and the text starts at
  // index 8. When safeUrl is empty the github value appears as it is.
  const std::string source =
      entry.status == Dependency::Status::conflict ? Strings::get("Listed as incompatible with %s", shown.target.name)
      : entry.github.empty()
          ? Strings::get("Source: Unknown (no repo listed)")
          : Strings::get("Source: %s",
                         entry.safeUrl.empty() ? entry.github : entry.safeUrl.substr(entry.safeUrl.find("://") + 3));
  const auto text = [&](Column& lines) {
    // The id stands in for an empty name, and a range follows in brackets, as in "Core (>=1.2)".
    lines.line(Font::button,
               (entry.name.empty() ? entry.id : entry.name) + (entry.range.empty() ? "" : " (" + entry.range + ")"),
               PAL::heading);
    lines.text(Font::small, status.text, status.color, 2);
    lines.line(Font::micro, source, PAL::muted);
    if (view.app.installs.noneFits(entry))
      lines.text(Font::micro, Strings::get("None of its releases fits %s", entry.range), PAL::red, 2);
  };
  column.card([&](Column& card) { view.withButtons(card, text, dependencyButtons(view, entry, position), 220); },
              Card::row, 10);
}

}  // namespace

// Needs imports.shownMod to name a listed mod, which MODALS tests before calling this.
void buildRequiredImportsModal(View& view) {
  constexpr int PER_PAGE = 4;
  ModImports& imports = view.app.imports;
  const ModRow& mod = *view.app.mods.row(imports.shownMod);
  const auto& rows = mod.imports.rows;
  const auto body = [&](Column& column) {
    column.text(Font::small, Strings::get("User-supplied files are validated by MD5 and copied into this mod only."),
                PAL::muted);
    // Notices are filed under the mod's id, so messages about another mod's files do not show up
    // here.
    view.notices(column, Notices::imports(mod.manifest.id));
    // The id in the paging key keeps the page of one mod apart from that of another.
    view.paged(column, "required-imports-" + mod.manifest.id, std::ssize(rows), PER_PAGE,
               [&](int index) { buildImportRow(view, column, mod.manifest.id, rows[index]); });
  };
  const auto foot = [&](Column& column) {
    view.stack(column, {view.closeButton("req-close", [&imports] { imports.shownMod.clear(); })});
  };
  kit::dialog(view.kit, {"imports", 560, kit::titled(mod.manifest.name), body, foot});
}

// Needs the resolver to hold a value. Done resets it and so destroys what shown refers to, which
// is why the button actions capture app and never shown.
void buildDepResolverModal(View& view) {
  Launcher& app = view.app;
  const InstalledMods::Dependencies& shown = *app.mods.resolver;
  const auto body = [&](Column& column) {
    column.text(Font::small, Strings::get("This mod requires additional dependencies or has conflicts:"), PAL::muted);
    column.card(
        [&](Column& card) {
          card.text(Font::micro,
                    Strings::get("Caution: Only pull dependencies from sources you trust.\nVerify source repositories "
                                 "before fetching."),
                    PAL::yellow);
        },
        Card::warn, 10);
    for (int position = 1; const Dependency& entry : shown.report.deps)
      buildDependencyRow(view, column, entry, position++);
  };
  // Collects what is still unresolved. Of four entries, one satisfied and one disabled, two are
  // left.
  std::vector<Dependency> open;
  std::ranges::copy_if(shown.report.deps, std::back_inserter(open), [&](const Dependency& entry) {
    return entry.status != Dependency::Status::satisfied && !shown.disabled.contains(entry.id);
  });
  // Takes the list by value, as open is a local that is gone once this function returns.
  const auto pullAll = [&app, open] {
    for (const Dependency& entry : open) app.installs.startDepPull(entry);
  };
  // Done is the highlighted button only when nothing is left open; otherwise Pull All goes in
  // front of it and takes the accent.
  Buttons buttons{{"depresolver-close", Strings::get("Done"), [&app] { app.mods.resolver.reset(); },
                   open.empty() ? Kind::accent : Kind::plain}};
  if (!open.empty())
    buttons.insert(buttons.begin(), {"depresolver-pullall", Strings::get("Pull All Available"), pullAll, Kind::accent});
  const auto foot = [&](Column& column) {
    view.failures(column, Notices::MODS);
    view.sideBySide(column, buttons);
  };
  kit::dialog(view.kit, {"depresolver", 600, kit::titled(Strings::get("Dependency Resolver: %s", shown.target.name)),
                         body, foot});
}

}  // namespace kirvane::launcher
