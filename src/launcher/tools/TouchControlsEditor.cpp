/*
 * Lets the player drag, resize, reset and switch the touch pad, drawn over an outline of the game
 * picture. A drag begins in grab, moves the control in drag and is written by letGo; the other
 * changes go to the pad first and then to store. store is the one way into the options file: it
 * reads the file afresh, takes the skin from there and writes the pad's layout back.
 */
#include "launcher/tools/TouchControlsEditor.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "save/OptionsFile.h"

namespace kirvane::launcher {

using kit::Theme;

// The skin's name is taken out of the config before the pad gets it, so pad_ is set up without a
// skin; store puts the name back when it writes.
TouchControlsEditor::TouchControlsEditor(int generation, Action onClose) : onClose_(std::move(onClose)) {
  auto config = TouchControlsConfig::normalizeConfig(OptionsFile().load().get(TouchControlsConfig::KEY));
  skin_ = std::exchange(config.skin, "");
  pad_.initPreview(generation);
  pad_.applyOptions(Table::make({{TouchControlsConfig::KEY, config.record()}}));
}

// Without an argument, the enabled state in the file wins over the one held here, so moving a
// control can't undo a switch made elsewhere. Positions and scale go the other way: those of pad_
// overwrite the file's.
void TouchControlsEditor::store(std::optional<bool> enabled) {
  Options options = OptionsFile().load();
  // Another window may have chosen a skin since, which turns the pad on.
  const auto now = TouchControlsConfig::normalizeConfig(options.get(TouchControlsConfig::KEY));
  skin_ = now.skin;
  pad_.setEnabled(enabled.value_or(now.enabled));
  options.set(TouchControlsConfig::KEY, with(pad_.config(), {{"skin"_n, orAbsent(skin_)}}));
  const auto saved = OptionsFile().save(options);
  if (!saved) tell({false, Strings::get("The layout could not be saved: %s", saved.message())});
}

void TouchControlsEditor::stepSection(int direction) {
  pad_.nudgeScale(direction * PadBucket::SCALE_STEP);
  store();
}

// Keeps the distance from the control's middle to the press, or the control would jump under the
// pointer. With the middle at x 100 and a press at 110 the offset is 10, so a pointer at 150 asks
// for a middle at 140.
bool TouchControlsEditor::grab(Point at) {
  const PadLayout layout = pad_.layout();
  dragged_ = layout.controlAt(at);
  if (dragged_) grabbedAt_ = {at.x - layout.zones[*dragged_].middle.x, at.y - layout.zones[*dragged_].middle.y};
  return dragged_.has_value();
}

// Reads dragged_ unchecked, so it may only follow a grab that returned true.
void TouchControlsEditor::drag(Point to) {
  pad_.setControlCenter(*dragged_, {to.x - grabbedAt_.x, to.y - grabbedAt_.y});
}

void TouchControlsEditor::letGo() {
  dragged_.reset();
  store();
}

void TouchControlsEditor::toolbar(kit::Column& column) {
  const auto part = [&](const Rect& line, int index, int count) {
    return kit::shareOf(line, index, count, column.gap);
  };
  const bool wide = orientOf(kit.m.w, kit.m.h) == Orient::landscape;
  const long percent = std::lround(pad_.currentBucket().scale * 100);
  column.line(kit::Font::stat, Strings::get("Touch Controls"), kit::PAL::heading);
  column.text(kit::Font::small,
              Strings::get(wide ? "Drag a control to move it. This is the landscape layout."
                                : "Drag a control to move it. This is the portrait layout."),
              kit::PAL::detail);
  if (!skin_.empty())
    column.text(kit::Font::small, Strings::get("The skin %s is in use, and shows in place of this pad.", skin_),
                kit::PAL::yellow, 2);
  const Rect sizes = column.take(kit.m.btnH), others = column.take(kit.m.btnH);
  // Compared in whole percents, like the figure shown, so that a scale left a hair off its limit
  // by rounding still disables the button.
  button(part(sizes, 0, 3), "pad-smaller", "Smaller", [this] { stepSection(-1); },
         {.enabled = percent > std::lround(PadBucket::SCALE_MIN * 100)});
  kit.textIn(kit::Font::strong, formatText("%d%%", percent), part(sizes, 1, 3), kit::PAL::text, kit::Align::centre);
  button(part(sizes, 2, 3), "pad-larger", "Larger", [this] { stepSection(1); },
         {.enabled = percent < std::lround(PadBucket::SCALE_MAX * 100)});
  button(part(others, 0, 3), "pad-reset", "Reset", [this] { pad_.clearPositions(), store(); });
  button(part(others, 1, 3), "pad-enabled", pad_.enabled() ? "Pad: on" : "Pad: off",
         [this] { store(!pad_.enabled()); });
  button(part(others, 2, 3), "pad-done", "Done", onClose_, {.kind = kit::Kind::primary});
  showNotices(column);
}

// The pad lies over the toolbar, so that no control can be lost under it.
void TouchControlsEditor::paint() {
  const Rect frame = kit.m.frame();
  // The largest whole multiple that fits: a frame of 1000 by 700 gives the lesser of 6.25 and
  // 4.86, so 4. A smaller frame than 160 by 144 still gets 1.
  const double scale = std::max(1.0, std::floor(std::min(frame.width / 160, frame.height / 144)));
  const Rect game = kit::centredIn(frame, 160 * scale, 144 * scale);
  Theme::fill(game, kit::PAL::raised, 0.5);
  Theme::stroke(game, kit::PAL::line, kit::A::hairline);

  const double width = std::min(kit.m.px(340), kit.m.contentW);
  // In a small window that lies wide, SELECT would cover what is written on it.
  const bool aside = orientOf(frame.width, frame.height) == Orient::landscape && width > frame.width / 2;
  const double x = aside ? frame.x + kit.m.pad : kit::centredIn(frame, width, 0).x;
  kit::Column column(kit, x, frame.y + kit.m.pad, width);
  column.card([this](kit::Column& inner) { toolbar(inner); }, kit::Card::highlighted);

  pad_.draw();
  const PadLayout layout = pad_.layout();
  // During a drag the ring stays with the held control, even where the pointer crosses another.
  if (const auto hot = dragged_ ? dragged_ : layout.controlAt(kit.input.pointer)) {
    const auto& [middle, side] = layout.zones[*hot];
    const Rect ring = kit::centredIn({middle.x, middle.y, 0, 0}, side * 1.24, side * 1.24);
    Theme::strokeRounded(ring, kit::PAL::blue, dragged_ ? 1 : kit::A::hairline, 2, ring.width / 2);
  }
}

}  // namespace kirvane::launcher
