/*
 * Draws the Kit's controls anew on each call and tells the caller whether they were used. A
 * pressable control first asks control() for its Touch, then picks a Coat, which paint turns into
 * a fill and an edge, and adds the focus outline and the text. The widgets keep no state of their
 * own: whether a row is selected or a toggle is on comes in as an argument, and changing it is up
 * to the caller. Movement, such as the spinner's and the caret's, is worked out from input.time.
 */
#include <numbers>

#include "launcher/kit/Kit.h"

namespace kirvane::kit {

namespace {

// The colours of one control in one state: cover is the opacity of the fill, and ink is for the
// text and signs on it.
struct Coat {
  Rgb fill;
  double cover = 1;
  Rgb edge;
  double edgeAlpha = 0;
  Rgb ink;
};

Coat tinted(Rgb color, bool hot) {
  return {color, hot ? 0.26 : 0.13, color, hot ? 0.7 : 0.3, hot ? color.towards(PAL::heading, 0.45) : color};
}

// The order of the tests decides: a disabled look beats all others, a face other than plain comes
// next, and kind counts only for plain faces.
Coat coatOf(const ButtonLook& look, bool hot) {
  if (!look.enabled) return {PAL::raised, 0.35, PAL::line, 0.2, PAL::faint};
  // PAL::ink stands for no colour of its own, and such a face gets the neutral line and text
  // colours.
  const bool coloured = look.color != PAL::ink;
  if (look.face != Face::plain && (hot || look.active)) return {look.color, 1, look.color, 0, PAL::inverse};
  if (look.face != Face::plain)
    return {PAL::raised, 0.7, coloured ? look.color : PAL::line, coloured ? 0.8 : A::hairline,
            coloured ? look.color : PAL::text};
  switch (look.kind) {
    case Kind::primary:
      return {hot ? Rgb{255, 255, 255} : PAL::lineStrong, 1, PAL::ink, 0, PAL::inverse};
    case Kind::accent:
      return tinted(PAL::blue, hot);
    case Kind::good:
      return tinted(PAL::green, hot);
    case Kind::warn:
      return tinted(PAL::yellow, hot);
    case Kind::danger:
      return tinted(PAL::red, hot);
    case Kind::ghost:
      return {PAL::raised, hot ? 1.0 : 0, PAL::line, hot ? A::hover : A::hairline, hot ? PAL::heading : PAL::detail};
    default:
      return {hot ? PAL::raised.towards(PAL::ink, 0.1) : PAL::raised, 1, PAL::line, hot ? A::hover : A::hairline,
              hot ? PAL::heading : PAL::text};
  }
}

void paint(const Rect& rect, const Coat& coat, double radius = Theme::controlRadius()) {
  Theme::fillRounded(rect, coat.fill, coat.cover, radius);
  // The edge is a whole number of units: 1 at scale 1.4 and 2 at scale 1.5.
  Theme::strokeRounded(rect, coat.edge, coat.edgeAlpha, std::round(Theme::scale()), radius);
}

// In the order of Card.
constexpr Coat CARD_COATS[] = {{PAL::surface, 1, PAL::line, 0.26},    {PAL::surface, 1, PAL::line, 0.7},
                               {PAL::raised, 1, PAL::green, 0.75},    {PAL::surface, 0.4, PAL::line, 0.16},
                               {PAL::surface, 0.7, PAL::line, 0.5},   {PAL::raised, 0.45, PAL::line, 0.18},
                               {PAL::raised, 0.9, PAL::line, 0.6},    {PAL::bg, 0, PAL::line, A::hairline},
                               {PAL::yellow, 0.08, PAL::yellow, 0.4}, {PAL::raised, 1, PAL::line, A::hairline}};

}  // namespace

bool Kit::button(const Rect& rect, std::string_view key, Text label, const ButtonLook& look) {
  // A disabled button never reaches control(), so it can't be hovered, focused or pressed.
  const Touch touch = look.enabled ? control(rect, key) : Touch{};
  // This comes after control(), so a button that is scrolled out of view still takes part in input
  // and only its drawing is saved.
  if (!Theme::shows(rect)) return touch.acted();
  const Coat coat = coatOf(look, touch.hovered);
  // The glow's opacity swings between 0.05 and 0.55 around the button's outside.
  if (look.glow && look.enabled)
    Theme::strokeRounded(inset(rect, -m.px(2)), coat.ink, 0.3 + 0.25 * std::sin(4 * input.time), m.px(2),
                         Theme::controlRadius() + m.px(2));
  paint(rect, coat);
  // A light button would melt into the ring.
  if (touch.focused && coat.ink == PAL::inverse) Theme::strokeRounded(rect, PAL::bg, 1, std::max(2.0, m.px(2)));
  if (touch.focused) focusOutline(rect);

  Rect room{rect.x + m.px(4), rect.y, rect.width - 2 * m.px(4), rect.height};
  // The letter gets a square as wide as the button is high, and the label moves over by as much.
  // With a 120 by 32 button and m.px(4) at 4, the label's room shrinks from 112 to 80.
  if (!look.letter.empty()) {
    textIn(Font::tab, look.letter, {rect.x, rect.y, rect.height, rect.height}, coat.ink, Align::centre);
    room.x += rect.height, room.width -= rect.height;
  }
  if (look.image) look.image->draw(centredIn(rect, m.px(22), m.px(22)), coat.ink.at());
  if (look.drawFn) look.drawFn(rect, coat.ink);
  if (!label.empty()) textIn(look.font, label, room, coat.ink, look.letter.empty() ? Align::centre : Align::left);
  return touch.acted();
}

bool Kit::row(const Rect& rect, std::string_view key, bool selected, const Rect& own) {
  const Touch touch = control(rect, key, own);
  // Selection outranks hovering, so a selected row looks the same under the pointer.
  card(rect, selected ? Card::selected : touch.hot() ? Card::rowHover : Card::row);
  if (touch.focused) focusOutline(rect, Theme::cardRadius());
  return touch.acted();
}

bool Kit::chip(const Rect& rect, std::string_view key, Text label, bool selected, Rgb outline) {
  // Without a key the chip is a mere label that takes no input.
  const Touch touch = key.empty() ? Touch{} : control(rect, key);
  const Coat coat =
      selected ? Coat{outline, 1, outline, 0, PAL::inverse} : coatOf({.kind = Kind::ghost}, touch.hovered);
  paint(rect, coat, rect.height / 2);
  if (touch.focused) focusOutline(rect, rect.height / 2);
  textIn(Font::strong, label, inset(rect, m.px(4)), coat.ink, Align::centre);
  return touch.acted();
}

bool Kit::toggle(const Rect& rect, std::string_view key, bool on) {
  const Touch touch = control(rect, key);
  // The whole rectangle takes the press, though only the track in its middle is drawn.
  const Rect track = centredIn(rect, m.px(44), m.px(24));
  const double radius = track.height / 2;
  paint(track, on ? Coat{PAL::green} : coatOf({}, touch.hovered), radius);
  // The knob stands one radius from either end: in a track 44 wide and 24 high its middle is at 12
  // when off and at 32 when on.
  Theme::disc({on ? track.right() - radius : track.x + radius, track.y + radius}, radius - m.px(3),
              on ? PAL::inverse : PAL::detail);
  if (touch.focused) focusOutline(track, radius);
  return touch.acted();
}

void Kit::card(const Rect& rect, Card style) {
  // The style is used as an index, so a new Card needs its coat at the same place in CARD_COATS.
  paint(rect, CARD_COATS[static_cast<size_t>(style)], Theme::cardRadius());
}

void Kit::tag(const Rect& rect, Text text, Rgb color, bool filled) {
  Theme::fillRounded(rect, color, filled ? 1 : 0.15, m.px(5));
  textIn(Font::caption, text, inset(rect, 1), filled ? PAL::inverse : color, Align::centre);
}

void Kit::emptyBox(const Rect& rect, Text text) {
  card(rect, Card::hairline);
  const Rect room = inset(rect, m.px(12));
  // Whole lines that fit, but at least one. With a room 90 high and lines of 20 that is 4; a text
  // of two lines is then 40 high and starts 25 below the room's top.
  const int lines = std::max(1, static_cast<int>(room.height / textHeight(Font::small)));
  const double top = room.y + (room.height - wrapHeight(Font::small, text, room.width, lines)) / 2;
  // Must get the same font, width and limit as wrapHeight above, or the text would be off centre.
  textWrapped(Font::small, text, room.x, top, room.width, PAL::muted, lines, Align::centre);
}

void Kit::spinner(Point middle, double radius, Rgb color) {
  constexpr double TURN = 2 * std::numbers::pi;
  // The bright part covers 0.3 of a turn, or 108 degrees, over a faint full circle. Its width is a
  // quarter of the radius, though never under 1.5.
  const double from = std::fmod(input.time * 5, TURN), width = std::max(1.5, radius / 4);
  Theme::arc(middle, radius, 0, TURN, color, width, 0.18);
  Theme::arc(middle, radius, from, from + 0.3 * TURN, color, width);
}

void Kit::progress(const Rect& rect, double fraction) {
  Theme::fillRounded(rect, PAL::raised);
  // The bar is never shorter than it is high, which leaves room for its round ends: in a track of
  // 200 by 8, a fraction of 0.01 draws 8 and not 2. Fractions above 1 fill the track, and zero or
  // less leaves it bare.
  if (fraction > 0)
    Theme::fillRounded({rect.x, rect.y, std::max(rect.height, rect.width * std::min(1.0, fraction)), rect.height},
                       PAL::green);
}

void Kit::fieldFace(const Rect& rect, Text text, Text placeholder, bool typing, bool hovered) {
  paint(rect, {PAL::bg, 1, typing ? PAL::blue : PAL::line, typing ? A::focus : hovered ? A::hover : 0.5});
  const Rect room{rect.x + m.px(10), rect.y, rect.width - 2 * m.px(10), rect.height};
  if (text.empty() && !typing) return static_cast<void>(textIn(Font::small, placeholder, room, PAL::faint));
  // Cut on the left, so that the end, where typing goes on, stays in view. The drawn width then
  // places the caret.
  const double width = textIn(Font::button, ellipsizeLeft(Font::button, text, room.width), room, PAL::heading);
  const double height = textHeight(Font::button);
  // The caret shows for the first half of every half unit of input.time.
  if (typing && std::fmod(2 * input.time, 1) < 0.5)
    Theme::fill({room.x + width + 2, rect.y + (rect.height - height) / 2, std::max(1.0, m.px(1.5)), height}, PAL::ink);
}

}  // namespace kirvane::kit
