/*
 * Writes a skin as an overlay file that OverlayConfig::parse can read. The first line counts the
 * pages; writeOverlay then adds the lines of a page and writeDesc those of a control, all appended
 * to one text through ConfigLines. Many settings equal to what the reader assumes are left out, so
 * the usual values given here must match the defaults there. A pad area goes out as one desc under
 * its area bind, not as sectors.
 */
#include <algorithm>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "input/skins/OverlayConfig.h"
#include "input/skins/SkinBinds.h"

namespace kirvane {

namespace {

std::string fmtNum(double number) {
  if (!std::isfinite(number)) return "0";
  std::string text = formatText("%.6f", number);
  // Zeros go first and then a bare point: 0.500000 becomes 0.5, and 100.000000 becomes 100, as the
  // point shields the zeros before it.
  text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  // A tiny negative number such as -0.0000001 is printed as -0.000000 and arrives here as -0.
  return text == "-0" ? "0" : text;
}

struct ConfigLines {
  std::string& text;
  std::string prefix;

  // The format has no escapes, and a line break in a name would begin another key.
  void bare(const std::string& key, std::string value) const {
    std::ranges::replace_if(value, isControl, ' ');
    text += prefix + key + " = " + value + "\n";
  }
  void quoted(const std::string& key, const std::string& value) const { bare(key, '"' + value + '"'); }
  void path(const std::string& key, const std::string& value) const {
    if (!value.empty()) bare(key, value);
  }
  void flag(const std::string& key, bool set) const {
    if (set) bare(key, "true");
  }
  void number(const std::string& key, double value, double usual) const {
    if (value != usual) bare(key, fmtNum(value));
  }
  void rect(const std::string& key, const Rect& value) const { quoted(key, joinedBy(",", forMods(value), fmtNum)); }
};

std::string descBind(const SkinControl& control) {
  if (control.sector && !control.areaKind.empty()) return control.areaKind;
  // The pieces are handled one by one, and only keys change: key:A|b becomes retrok_a|b.
  const std::string bind = joinedBy("|", trimmedPieces(control.spec, "|"), [](const std::string& piece) {
    const std::string lower = lowerCase(piece);
    return lower.starts_with("key:") ? "retrok_" + lower.substr(4) : piece;
  });
  return bind.empty() ? "nul" : bind;
}

void writeDesc(const ConfigLines& lines, const SkinControl& control, const SkinPage& page) {
  const std::string shape = control.shape == SkinControl::Shape::radial ? "radial" : "rect";
  lines.quoted("", joinedBy(",", std::array{descBind(control), fmtNum(control.x), fmtNum(control.y), shape,
                                            fmtNum(control.rangeX), fmtNum(control.rangeY)}));
  lines.path("_overlay", control.imagePath);
  lines.path("_overlay_pressed", control.pressedImagePath);
  lines.number("_range_mod", control.rangeMod, page.rangeMod);
  lines.number("_alpha_mod", control.alphaMod, page.alphaMod);
  for (Button side : PAD_SIDES) lines.number(std::string("_reach_") + buttonName(side), control.reach[side], 1);
  lines.flag("_movable", control.movable);
  lines.flag("_exclusive", control.exclusive);
  if (const auto& target = control.nextTarget) {
    const double* position = std::get_if<double>(&*target);
    lines.quoted("_next_target", position ? fmtNum(*position) : std::get<std::string>(*target));
  }
  // Only side names that differ from the area's defaults are written, as addDesc starts from the
  // same defaults and ignores an empty name.
  const auto usual = areaDefaults(control.areaKind);
  if (!control.sector || !usual || !control.areaNames) return;
  for (Button side : PAD_SIDES)
    if (const std::string& name = (*control.areaNames)[side]; !name.empty() && name != (*usual)[side])
      lines.quoted(std::string("_") + buttonName(side), name);
}

void writeOverlay(const ConfigLines& lines, const SkinPage& page) {
  lines.text += "\n";
  lines.quoted("_name", page.name.empty() ? lines.prefix : page.name);
  lines.path("_overlay", page.imagePath);
  lines.bare("_full_screen", page.fullScreen ? "true" : "false");
  // Coordinates go out as they are held, so they must be normalized by now, whatever format the
  // skin was read from.
  lines.flag("_normalized", true);
  lines.number("_range_mod", page.rangeMod, 1);
  lines.number("_alpha_mod", page.alphaMod, 1);
  if (page.aspectFromCfg && page.aspect > 0) lines.bare("_aspect_ratio", fmtNum(page.aspect));
  if (page.rect != SkinPage::WHOLE) lines.rect("_rect", page.rect);
  if (page.viewport) lines.rect("_viewport", *page.viewport);
  lines.flag("_viewport_fill", page.viewport && page.viewportFill);
  // An area's first sector stands for all of it.
  const auto written = [](const SkinControl& control) { return control.sector <= 1; };
  // The count and the numbers below both go by the same test: a picture, eight sectors and a
  // button give _descs = 3 and the numbers 0 to 2.
  lines.bare("_descs", std::to_string(std::ranges::count_if(page.controls, written)));
  int number = 0;
  for (const SkinControl& control : page.controls)
    if (written(control)) writeDesc({lines.text, lines.prefix + "_desc" + std::to_string(number++)}, control, page);
}

}  // namespace

std::string OverlayConfig::toRetroArchConfig(const SkinRecord& skin) {
  std::string text = "overlays = " + std::to_string(skin.pages.size()) + "\n";
  for (size_t number = 0; number < skin.pages.size(); number++)
    writeOverlay({text, "overlay" + std::to_string(number)}, skin.pages[number]);
  return text;
}

}  // namespace kirvane
