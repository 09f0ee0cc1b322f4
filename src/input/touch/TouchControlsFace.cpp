// What mods and drivers call on game.touchControls.
#include "input/touch/TouchControls.h"

namespace kirvane {

namespace {

// The cast checks nothing. It holds because the functions below are reached through type(), which
// the constructor of TouchControls hands to its Object base.
TouchControls& padOf(Object& object) {
  return static_cast<TouchControls&>(object);
}

Values padLayoutRecord(Object& pad, const Values&) {
  // One layout is taken for the whole record, so all the controls come from the same window size
  // and arrangement.
  const PadLayout layout = padOf(pad).layout();
  Table record = Table::make();
  for (PadControl control : PAD_CONTROLS) {
    const auto& [middle, width] = layout.zones[control];
    // cx and cy are the middle of the zone, not its corner, and w is its full width. All are in
    // window units, as in setControlCenter, so a script can pass a changed middle straight back.
    record.set(Value(controlName(control)), Table::make({{"cx"_n, middle.x}, {"cy"_n, middle.y}, {"w"_n, width}}));
  }
  return {record};
}

Values selectGivenSkin(Object& pad, const Values& given) {
  const auto selected = padOf(pad).selectSkin(given[0].text());
  // Success gives true. Failure gives an empty value and then the message, so a script can test
  // the first result and report the second.
  return selected ? Values{true} : Values{Value(), selected.message()};
}

Values moveGivenControl(Object& pad, const Values& given) {
  // The name is compared with each control's own, and one that matches none moves nothing. The
  // point may lie outside the window, since setControlCenter keeps the whole zone within the
  // usable rectangle.
  for (PadControl control : PAD_CONTROLS)
    if (given[0].text() == controlName(control))
      padOf(pad).setControlCenter(control, {given[1].finite(), given[2].finite()});
  return {};
}

}  // namespace

// A control's name, or on a skin its bind text.
Value TouchControls::hitTest(double x, double y) {
  // A skin's page is asked alone: a point that misses its controls gives an empty value and does
  // not fall through to the built-in pad beneath. Whether the pad is visible or enabled plays no
  // part, and nothing is pressed.
  if (const SkinPage* page = skin_.page()) {
    const SkinControl* control = controlAt(*page, skin_.surfaceRect(), {x, y});
    return control ? Value(control->spec) : Value();
  }
  // The answer includes the margin around each picture, as it does for a real touch on the
  // built-in pad.
  const auto control = layout().controlAt({x, y});
  return control ? Value(controlName(*control)) : Value();
}

const ObjectClass& TouchControls::type() {
  // Built at the first call in each thread and then kept, so the returned reference stays good
  // while that thread lives. Members whose arguments and results convert directly go through
  // method(). The three written out above need a record, a pair of results or a lookup by name.
  // Entries such as touchpressed and reset bear the same names that the members pass to byMod, so
  // a rename has to be made in both places.
  static thread_local const ObjectClass shown{{"applyOptions"_n, method(&TouchControls::applyOptions)},
                                              {"config"_n, method(&TouchControls::config)},
                                              {"visible"_n, method(&TouchControls::visible)},
                                              {"ensureImages"_n, method(&TouchControls::ensureImages)},
                                              {"selectSkin"_n, selectGivenSkin},
                                              {"setHotkeyHandler"_n, method(&TouchControls::setHotkeyHandler)},
                                              {"layout"_n, padLayoutRecord},
                                              {"setControlCenter"_n, moveGivenControl},
                                              {"clearPositions"_n, method(&TouchControls::clearPositions)},
                                              {"setScale"_n, method(&TouchControls::setScale)},
                                              {"nudgeScale"_n, method(&TouchControls::nudgeScale)},
                                              {"hitTest"_n, method(&TouchControls::hitTest)},
                                              {"touchpressed"_n, method(&TouchControls::touchpressed)},
                                              {"touchmoved"_n, method(&TouchControls::touchmoved)},
                                              {"touchreleased"_n, method(&TouchControls::touchreleased)},
                                              {"reset"_n, method(&TouchControls::reset)},
                                              {"noteGamepad"_n, method(&TouchControls::noteGamepad)},
                                              {"joystickremoved"_n, method(&TouchControls::joystickremoved)},
                                              {"draw"_n, method(&TouchControls::draw)}};
  return shown;
}

}  // namespace kirvane
