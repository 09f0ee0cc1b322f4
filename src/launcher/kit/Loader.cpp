/*
 * Shows that something is being waited for, as a dialog, a row or a dot, each with the kit's
 * spinner. It keeps no state between frames.
 */
#include "launcher/kit/Loader.h"

#include "core/Strings.h"
#include "launcher/kit/Column.h"

namespace kirvane::kit {

bool Loader::overlay(Kit& kit, const Wait& wait) {
  const Metrics& m = kit.m;
  bool cancelled = false;
  const auto body = [&](Column& column) {
    kit.spinner(middleOf(column.take(m.px(52))), m.px(16));
    column.text(Font::button, wait.title, PAL::heading, 2, Align::centre);
    column.text(Font::small, wait.detail, PAL::muted, 2, Align::centre);
    if (wait.progress) kit.progress(centredIn(column.take(m.px(18)), column.w, m.px(6)), *wait.progress);
  };
  const auto foot = [&](Column& column) {
    // Sets the result that `overlay` returns after `dialog` has run; without a button it stays
    // false.
    if (wait.cancellable) cancelled = kit.button(column.take(m.btnH), "loader-cancel", Strings::get("Cancel"));
  };
  dialog(kit, {.key = "loader", .width = 380, .body = body, .foot = foot});
  return cancelled;
}

void Loader::bar(Kit& kit, const Rect& rect, std::string_view text) {
  // The text starts behind the dot and a margin on both its sides: 14 + 2 * 12 = 38 at scale 1.
  const double size = kit.m.px(14), margin = kit.m.px(12), indent = size + 2 * margin;
  kit.card(rect, Card::row);
  dot(kit, rect.x + margin, rect.y + (rect.height - size) / 2, size);
  kit.textIn(Font::small, text, {rect.x + indent, rect.y, rect.width - indent - margin, rect.height}, PAL::detail);
}

void Loader::dot(Kit& kit, double x, double y, double size) {
  kit.spinner({x + size / 2, y + size / 2}, size / 2 - 1, PAL::blue);
}

}  // namespace kirvane::kit
