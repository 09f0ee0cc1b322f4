/*
 * Lets the player choose a file by running a dialog program of the system, and helps with the path
 * that comes back. open picks the function for the system; that one builds a command from the
 * prompt and the kind of file, and HostShell::askDialog runs it and returns what it printed. On
 * macOS and Windows the command holds a script, so each text put into it is first quoted by the
 * rules of that language.
 */
#include "host/system/FilePicker.h"

#include <algorithm>

#include "base/text/Ascii.h"
#include "host/DiskFiles.h"
#include "host/Environment.h"
#include "host/system/HostShell.h"
#include "host/system/Platform.h"

namespace kirvane {

namespace {

// Joins the extensions, each spelled by the given function, with the separator only between them.
// No extensions give an empty text, by which the callers know that any file will do.
template <class Spell>
std::string extensionList(const PickerKind& kind, const char* between, Spell spell) {
  std::string list;
  for (const std::string& extension : kind.exts) list += (list.empty() ? "" : between) + spell(extension);
  return list;
}

std::string patternsOf(const PickerKind& kind, const char* between) {
  return extensionList(kind, between, [](const std::string& extension) { return "*." + extension; });
}

std::string appleScriptText(const std::string& text) {
  std::string quoted = "\"";
  // Quotes and backslashes get a backslash in front, or they would end the text early or change
  // what follows.
  for (const char c : text) (quoted += c == '"' || c == '\\' ? "\\" : "") += c;
  return quoted + '"';
}

// PowerShell ends a text at the typographic single quotes as well.
std::string powerShellText(std::string text) {
  // Each quote is doubled, so it's becomes it''s. The search then goes on behind both, or it would
  // find the same quote forever.
  for (const std::string_view quote : {"'", "\u2018", "\u2019", "\u201A", "\u201B"})
    for (size_t at = 0; (at = text.find(quote, at)) != text.npos; at += 2 * quote.size()) text.insert(at, quote);
  return "'" + text + "'";
}

FilePicker::Choice pickOnMac(const std::string& prompt, const PickerKind& kind) {
  // Without extensions the clause is left out, and the dialog offers every file.
  const std::string types = kind.exts.empty() ? "" : " of type {" + extensionList(kind, ", ", appleScriptText) + "}";
  return HostShell::askDialog(
      {"osascript", "-e", "POSIX path of (choose file with prompt " + appleScriptText(prompt) + types + ")"});
}

// The answer is a copy under a plain name, since the console would garble any other.
FilePicker::Choice pickOnWindows(const std::string& prompt, const PickerKind& kind) {
  const std::string patterns = patternsOf(kind, ";");
  // Label and patterns take turns between the bars, as in Image (*.png;*.jpg)|*.png;*.jpg|All
  // files (*.*)|*.*
  const std::string filter =
      (patterns.empty() ? "" : kind.label + " (" + patterns + ")|" + patterns + "|") + "All files (*.*)|*.*";
  // Without a set name the copy keeps the file's own, with an underscore for each character
  // outside printable ASCII.
  const std::string name = kind.copyName.empty()
                               ? R"([IO.Path]::GetFileName($dialog.FileName) -creplace '[^\x20-\x7E]', '_')"
                               : powerShellText(kind.copyName);
  // A kind without extensions answers with the chosen path itself. Otherwise the file is copied to
  // the temporary folder, over an earlier copy of that name; LiteralPath keeps brackets in a file
  // name from being read as wildcards.
  const std::string copy = patterns.empty() ? "$copy = $dialog.FileName; "
                                            : "$name = " + name +
                                                  "; $copy = Join-Path $env:TEMP $name; Copy-Item -LiteralPath "
                                                  "$dialog.FileName -Destination $copy -Force; ";
  const std::string script =
      "Add-Type -AssemblyName System.Windows.Forms; $dialog = New-Object System.Windows.Forms.OpenFileDialog; "
      "$dialog.Title = " +
      powerShellText(prompt) + "; $dialog.Filter = " + powerShellText(filter) +
      "; if ($dialog.ShowDialog() -eq 'OK') { " + copy +
      "[Console]::OutputEncoding = [Text.Encoding]::UTF8; [Console]::Write($copy) }";
  // Windows Forms dialogs need the single-threaded apartment that STA asks for. After a cancel the
  // script prints nothing, which askDialog reports as no choice.
  return HostShell::askDialog({"powershell", "-NoProfile", "-STA", "-Command", script});
}

FilePicker::Choice pickOnLinux(const std::string& prompt, const PickerKind& kind) {
  const std::string patterns = patternsOf(kind, " ");
  std::vector<std::string> zenity{"zenity", "--file-selection", "--title=" + prompt};
  // kdialog takes the folder to start in ahead of the filter, so there has to be one even where
  // HOME is not set.
  std::vector<std::string> kdialog{"kdialog", "--title=" + prompt, "--getopenfilename",
                                   environment("HOME").value_or(".")};
  if (!patterns.empty()) {
    // The two want the filter in opposite order: zenity the label first, kdialog the patterns.
    zenity.push_back("--file-filter=" + kind.label + " | " + patterns);
    kdialog.push_back(patterns + "|" + kind.label);
  }
  const FilePicker::Choice first = HostShell::askDialog(zenity);
  if (first && *first) return first;
  const FilePicker::Choice second = HostShell::askDialog(kdialog);
  return second ? second : first;
}

}  // namespace

// It sets no copyName, so on Windows the copy is named after the chosen file.
const PickerKind FilePicker::IMAGE{"Image", {"png", "jpg", "jpeg"}, "ostrevan_image_pick"};

bool FilePicker::available() {
  return Platform::canSpawnProcess();
}

FilePicker::Choice FilePicker::open(const std::string& prompt, const PickerKind& kind) {
  if (!available()) return Failure{"this system has no file dialog"};
  const std::string system = Platform::detect().os;
  // Every system other than these two is asked in the Linux way.
  return (system == "OS X" ? pickOnMac : system == "Windows" ? pickOnWindows : pickOnLinux)(prompt, kind);
}

Result<std::string> FilePicker::read(const std::string& path) {
  auto bytes = readMachineFile(path);
  if (bytes && bytes->empty()) return Failure{"empty file"};
  return bytes;
}

std::string FilePicker::basename(const std::string& path) {
  // Without a separator find_last_of gives npos, and adding 1 wraps it to 0, so the whole path is
  // the name. A path that ends in a separator has no name behind it and is returned as it is.
  const size_t start = path.find_last_of("/\\") + 1;
  return start == path.size() ? path : path.substr(start);
}

bool FilePicker::matches(const std::string& name, const PickerKind& kind) {
  // Only the name is put in lower case, so the extensions must be so already: Photo.JPG matches
  // jpg.
  return std::ranges::any_of(kind.exts, [&](const std::string& ext) { return lowerCase(name).ends_with("." + ext); });
}

}  // namespace kirvane
