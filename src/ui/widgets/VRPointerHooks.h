#pragma once
#include "core/Screen.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

// A headset's pointer reaches a screen through members of its face, and calls only those that it has. Places are pixels
// of the classic screen.
//
//   onVRPointer(x, y)        moves the cursor there; true when the point is the screen's
//   onVRPointerClick(x, y)   the same, and then acts as A would; true when that is done with
//   vrScroll(rows), vrSetScroll(offset), vrScrollInfo(), vrScrollState(), vrScrollMetrics()

struct ScrollMetrics {
  int scroll = 0, total = 0, visible = 0;
  int most() const { return std::max(0, total - visible); }
};

struct VRScrollbar {
  static void draw(const ScrollMetrics& metrics);  // the headset's to draw; nothing without one
};

// The row of a cursor that is taken along to the nearest visible one.
inline int pulledIntoView(int index, int scroll, int visible) {
  return std::max(scroll + 1, std::min(index, scroll + visible));
}

// Of rows of one height, counted from 1 for the one that begins at `top`.
inline int rowUnderPointer(double y, double top, double height) {
  return rowNumber((y - top) / height + 1, 0);
}

// The five members that scroll, as the base of a screen's own class. The screen has `scrollMetrics()`, and
// `scrollTo(offset)`, which pulls its cursor along.
template <class T>
const ObjectClass& scrolledByPointer() {
  static constexpr auto telling = [](Values (*tell)(const ScrollMetrics&)) -> ObjectClass::Method {
    return [tell](Object& screen, const Values&) { return tell(static_cast<T&>(screen).scrollMetrics()); };
  };
  static constexpr auto scrolling = [](bool fromWhereItIs) -> ObjectClass::Method {
    return [fromWhereItIs](Object& screen, const Values& given) {
      const ScrollMetrics now = static_cast<T&>(screen).scrollMetrics();
      static_cast<T&>(screen).scrollTo(std::clamp(rowNumber(given[0], 0) + fromWhereItIs * now.scroll, 0, now.most()));
      return Values{};
    };
  };
  using Now = const ScrollMetrics&;
  static thread_local const ObjectClass shown({{"vrScroll"_n, scrolling(true)},
                                               {"vrSetScroll"_n, scrolling(false)},
                                               {"vrScrollInfo"_n, telling([](Now now) {
                                                  return Values{now.scroll > 0, now.scroll < now.most()};
                                                })},
                                               {"vrScrollState"_n, telling([](Now now) {
                                                  return Values{now.scroll, now.most()};
                                                })},
                                               {"vrScrollMetrics"_n, telling([](Now now) {
                                                  return Values{now.scroll, now.total, now.visible};
                                                })}},
                                              &Screen::type());
  return shown;
}

}  // namespace kirvane
