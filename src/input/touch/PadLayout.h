#pragma once
#include "base/Value.h"
#include "input/skins/Skin.h"

// Where the controls of the built-in pad lie, and how the options keep what the player has made of that.

namespace kirvane {

enum class PadControl { dpad, a, b, start, select };
inline constexpr PadControl PAD_CONTROLS[] = {PadControl::dpad, PadControl::a, PadControl::b, PadControl::start,
                                              PadControl::select};
const char* controlName(PadControl control);
inline const char* forMods(PadControl control) {
  return controlName(control);
}
std::optional<Button> buttonOf(PadControl control);  // none for the d-pad

template <class T>
struct ByControl : std::array<T, std::size(PAD_CONTROLS)> {
  T& operator[](PadControl control) { return this->at(static_cast<size_t>(control)); }
  const T& operator[](PadControl control) const { return this->at(static_cast<size_t>(control)); }
};

// The player's arrangement for one way of holding the window.
struct PadBucket {
  static constexpr double SCALE_MIN = 0.6, SCALE_MAX = 1.6, SCALE_STEP = 0.1;
  static double clampScale(const Value& scale);

  ByControl<std::optional<Point>> positions{};  // in fractions of the usable rectangle
  double scale = 1;
};

// The block `touchControls` of the options.
struct TouchControlsConfig {
  static constexpr Name KEY{"touchControls"};
  static TouchControlsConfig normalizeConfig(const Value& block);  // what is garbage is dropped, field by field
  Table record() const;
  PadBucket& bucket(Orient orient) { return orient == Orient::landscape ? landscape : portrait; }

  bool enabled = true;
  std::string skin;
  PadBucket portrait, landscape;
};

// A square, in window units.
struct PadZone {
  Point middle;
  double width = 0;
};

struct PadLayout {
  static PadLayout defaultLayout(const Rect& usable, double scale, int generation);
  static PadLayout arranged(const Rect& usable, const PadBucket& bucket, int generation);
  // As near as the whole zone stays inside.
  void moveTo(PadControl control, Point middle, const Rect& usable);

  std::optional<PadControl> controlAt(Point point) const;  // each answers somewhat beyond its picture
  std::optional<Button> directionAt(Point point) const;    // as seen from the d-pad's middle, however far

  ByControl<PadZone> zones;
};

}  // namespace kirvane
