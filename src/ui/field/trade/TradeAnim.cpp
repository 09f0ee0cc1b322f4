/*
 * Plays a trade as a fixed row of beats, each with a scene, a direction, a length and a line of
 * text. update() counts frames within the beat, makes its sound on the first one and moves on at
 * the end; after the last beat the page finishes. The place is kept in the fields `beat` and
 * `frame`, and everything drawn follows from these two. Each scene is written once, for the
 * monster that leaves: for the one that arrives, progress() runs backwards.
 */
#include "ui/field/trade/TradeAnim.h"

#include <algorithm>
#include <numbers>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/field/party/PartyIcons.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr Point PICTURE_CORNER{8, 20}, PICTURE_MIDDLE{40, 48};
constexpr double PLUG_X = 80, PLUG_Y = 36;
// The two handhelds stand further apart than the screen is wide, with the cable from the top of one to that of the
// other.
constexpr double LEFT_HANDHELD = 24, RIGHT_HANDHELD = 280, HANDHELD_Y = 32, CABLE_Y = 12, PAN = 192;

// Holds the share within 0 and 1 and rounds down to a whole pixel: a share of 0.3 on the way from
// 0 to 192 gives 57.
double between(double from, double to, double share) {
  return std::floor(from + (to - from) * std::clamp(share, 0.0, 1.0));
}

// Starts and ends slowly: 0.25 becomes about 0.16 and 0.5 stays 0.5. It is symmetric, so a scene
// played backwards slows down in the same places.
double eased(double share) {
  return share * share * (3 - 2 * share);
}

}  // namespace

struct TradeAnim::Beat {
  enum Way { goes, comes };
  Scene scene;
  Way way;
  int frames;
  const char* sound;  // at its beginning; a portrait cries
  const char *label, *wording;
};

std::span<const TradeAnim::Beat> TradeAnim::script() {
  static constexpr const char *FAREWELL = Strings::source("Goodbye,\n%s!"),
                              *LEAVING = Strings::source("%s is\non its way."),
                              *ARRIVING = Strings::source("Here comes\n%s!");
  // The second half repeats the scenes of the first in reverse order. The two cable beats meet at
  // progress 1, so the picture doesn't jump between them. The array is static because script()
  // returns a view of it and update() compares the addresses of its beats.
  static constexpr Beat BEATS[] = {
      {Scene::portrait, Beat::goes, 130, nullptr, "_TradeFarewellText", FAREWELL},
      {Scene::vanishing, Beat::goes, 24, "Ball_Poof", "_TradeFarewellText", FAREWELL},
      {Scene::plug, Beat::goes, 80, "Tink", "_TradeLeavingText", LEAVING},
      {Scene::cable, Beat::goes, 200, "Trade_Machine", "_TradeLeavingText", LEAVING},
      {Scene::cable, Beat::comes, 200, "Trade_Machine", "_TradeArrivingText", ARRIVING},
      {Scene::plug, Beat::comes, 80, "Tink", "_TradeArrivingText", ARRIVING},
      {Scene::vanishing, Beat::comes, 24, "Ball_Poof", "_TradeArrivingText", ARRIVING},
      {Scene::portrait, Beat::comes, 170, nullptr, "_TradeTakeCareText", Strings::source("Take good care of\n%s.")},
  };
  return BEATS;
}

TradeAnim::TradeAnim(Game& game, const Table& options) : Page(game, options.get("onDone"_n)) {
  // Copied first, since the portraits below are loaded from `sent` and `received`.
  copy(options, {"sent"_n, "received"_n, "enemyName"_n, "playerOt"_n, "playerOtId"_n, "enemyOtId"_n});
  with(face(), {{"beat"_n, 1}, {"frame"_n, 0}});
  const auto portraitOf = [&](const Monster& shown) {
    return Portrait::load(Sprites::path(game.data(), shown.species(), Side::front, "trade", shown));
  };
  sent_ = portraitOf(Monster(get("sent"_n)));
  received_ = portraitOf(Monster(get("received"_n)));
}

const TradeAnim::Beat& TradeAnim::beat() const {
  // The field counts from 1 and the array from 0. A number out of range is held at the first or
  // last beat, so the index is valid whatever the field says.
  return script()[std::clamp<int>(get("beat"_n).integer(1), 1, script().size()) - 1];
}

int TradeAnim::frame() const {
  return std::clamp(get("frame"_n).integer(), 0, beat().frames);
}

double TradeAnim::progress() const {
  // The 1.0 keeps this from being a division of integers. Frame 50 of 200 gives 0.25 on the way
  // out and 0.75 on the way in.
  const double share = 1.0 * frame() / beat().frames;
  return beat().way == Beat::goes ? share : 1 - share;
}

Monster TradeAnim::monster() const {
  return Monster(get(beat().way == Beat::goes ? "sent"_n : "received"_n));
}

void TradeAnim::update(double) {
  // Comes before the frame is counted up, so a beat sounds once, at its frame 0.
  if (frame() == 0 && beat().sound) Sound::play(game().data(), beat().sound);
  if (frame() == 0 && beat().scene == Scene::portrait) Sound::playCry(game().data(), monster().species());
  set("frame"_n, frame() + 1);
  if (frame() < beat().frames) return;
  if (&beat() == &script().back()) return finish();
  // The difference counts from 0 and the field from 1, so the next beat is 2 further: from the
  // first beat, 0 + 2 = 2.
  with(face(), {{"beat"_n, &beat() - script().data() + 2}, {"frame"_n, 0}});
}

std::optional<PaletteZones> TradeAnim::sgbPalettes(Game& game) {
  // Relies on the order of the scenes, with the portrait and the vanishing ahead of the plug and
  // the cable. SCENES in draw() depends on the same order.
  if (beat().scene <= Scene::vanishing) return speciesColors(game, monster().species());
  return PaletteFX::wholeNamed(game.data(), "TRADE");
}

Sheet TradeAnim::art(const Name& key, Size cell) const {
  return Sheet(Data(game().data()).field().table("tradeArt"_n).get(key).text(), cell);
}

std::string TradeAnim::line() const {
  const Table data = game().data();
  return TextBox::substitute(game(), romText(data, beat().label, beat().wording, {monster().displayName(data)}));
}

void TradeAnim::draw() {
  static constexpr void (TradeAnim::*SCENES[])()
      const = {&TradeAnim::drawPortrait, &TradeAnim::drawVanishing, &TradeAnim::drawPlug, &TradeAnim::drawCable};
  drawBlankPage();
  (this->*SCENES[static_cast<int>(beat().scene)])();
  drawFooterBox(line());
  Graphics::setColor(WHITE);
}

void TradeAnim::drawPortrait() const {
  constexpr double LEFT = 72, RIGHT = 152;
  const Table data = game().data();
  const bool ours = beat().way == Beat::goes;
  const Portrait& portrait = ours ? sent_ : received_;
  portrait.draw(portrait.standingIn(PICTURE_CORNER), Portrait::mirrored);

  Graphics::setColor(BLACK);
  Font::draw(Data(data).speciesName(monster().species()), LEFT, 20);
  Graphics::fill({LEFT, 29, RIGHT - LEFT, 1}, drawColor(PaletteFX::GRAYS[2]));
  drawLevel(monster().level(), {LEFT, 33});
  drawEndingAt(Strings::get("No.") + catalogueNumber(data, monster().speciesIn(data)), RIGHT, 33);
  // A monster without a trainer's name of its own gets the name of the side it comes from.
  Font::draw(Strings::get("OT/%s", monster().ot().value_or(get(ours ? "playerOt"_n : "enemyName"_n).text())), LEFT, 56);
  drawTrainerId(get(ours ? "playerOtId"_n : "enemyOtId"_n).integer(), {RIGHT - 56, 68});
}

// It shrinks into a ball, in a ring of sparks.
void TradeAnim::drawVanishing() const {
  const Portrait& portrait = beat().way == Beat::goes ? sent_ : received_;
  const double size = 1 - progress();
  // At a quarter of its size the picture gives way to the ball: at frame 18 of 24 on the way out,
  // `size` is exactly 0.25 and the ball is drawn. The ball also stands in for a missing picture.
  if (portrait.image && size > 0.25) {
    const Point corner = portrait.standingIn(PICTURE_CORNER);
    const Graphics::Scope scope;
    Graphics::translate(PICTURE_MIDDLE.x, PICTURE_MIDDLE.y);
    Graphics::scale(size, size);
    // The origin now lies in the middle of the picture, so the corner is given relative to it.
    // That makes the picture shrink towards its middle and not towards the screen's corner.
    Portrait{portrait.image}.draw({corner.x - PICTURE_MIDDLE.x, corner.y - PICTURE_MIDDLE.y}, Portrait::mirrored);
  } else {
    art("cableBall"_n).draw({PICTURE_MIDDLE.x - 8, PICTURE_MIDDLE.y - 8});
  }
  for (int spark = 0; spark < 8; spark++) {
    // The ring shrinks with the monster, from a radius of 36 to 10. The scaling above has ended
    // with its scope, so the sparks keep their size.
    const double angle = spark * std::numbers::pi / 4, radius = 10 + 26 * size;
    Graphics::fill({std::round(PICTURE_MIDDLE.x + radius * std::cos(angle)) - 1,
                    std::round(PICTURE_MIDDLE.y + radius * std::sin(angle)) - 1, 2, 2},
                   drawColor(PaletteFX::GRAYS[2]));
  }
}

// The open end of the cable slides in, and the ball hops into it.
void TradeAnim::drawPlug() const {
  // The first 0.35 of the scene belongs to the cable. The ball then travels until 0.95 and rests
  // for what is left; for the arriving monster it comes out first and the cable slides away last.
  const double share = progress(), way = std::clamp((share - 0.35) / 0.6, 0.0, 1.0);
  // Two hops of up to 10 pixels in the first 0.6 of the way, then level into the plug.
  const double hop = way < 0.6 ? std::floor(10 * std::abs(std::sin(2 * std::numbers::pi * way / 0.6))) : 0;
  art(frame() / 6 % 2 ? "cableBallAlt"_n : "cableBall"_n)
      .draw({between(PICTURE_MIDDLE.x - 8, PLUG_X + 2, way), PICTURE_MIDDLE.y - 8 - hop});
  art("openCable"_n).draw({between(160, PLUG_X, eased(std::min(1.0, share / 0.35))), PLUG_Y});
}

void TradeAnim::drawCable() const {
  constexpr double FROM = LEFT_HANDHELD + 20, TO = RIGHT_HANDHELD + 20;
  const double share = eased(progress());
  const Graphics::Scope scope;
  // Everything below is placed along the whole cable, and this slides the view. At the end the
  // right handheld, at 280, appears at 280 - 192 = 88.
  Graphics::translate(-between(0, PAN, share), 0);
  const Sheet straight = art("cableHoriz"_n), corner = art("cableCorner"_n), upright = art("cableVert"_n);
  for (double x = FROM + 8; x < TO; x += 8) straight.drawCell(0, {x, CABLE_Y});
  corner.draw({TO, CABLE_Y});
  // Mirrored, so it extends to the left from the x given here, which is therefore the corner's
  // right edge.
  if (corner) Graphics::draw(corner.image(), {FROM + 8, CABLE_Y, -1});
  for (const double x : {FROM, TO}) {
    upright.draw({x, CABLE_Y + 8});
    art("cableEnd"_n).draw({x, HANDHELD_Y - 8});
  }
  drawHandheld(LEFT_HANDHELD, get("playerOt"_n));
  drawHandheld(RIGHT_HANDHELD, get("enemyName"_n));
  drawBubble({between(FROM, TO, share) + 4, CABLE_Y + 6 + std::round(1.5 * std::sin(frame() / 8.0))});
}

// Its owner's name stands beside it, towards the other one.
void TradeAnim::drawHandheld(double x, const Value& owner) const {
  art("gameBoy"_n).draw({x, HANDHELD_Y});
  Graphics::setColor(BLACK);
  // An exact comparison works because the callers pass the constants themselves.
  if (x == LEFT_HANDHELD)
    Font::draw(owner.text(), x + 56, HANDHELD_Y + 44);
  else
    drawEndingAt(owner.text(), x - 8, HANDHELD_Y + 44);
}

// The sheet holds a quarter of the bubble in each of two frames.
void TradeAnim::drawBubble(Point middle) const {
  const bool other = frame() / 10 % 2;
  Graphics::setColor(WHITE);
  // Covers the cable, which would otherwise show through behind the icon.
  Graphics::fill(ellipse(middle, 14, 14));
  // The quarter is drawn four times, mirrored by a scale of -1. With `across` at -1 it starts 16
  // pixels right of the middle and extends back towards it.
  if (const Sheet bubble = art("bubble"_n))
    for (const double across : {1, -1})
      for (const double down : {1, -1})
        Graphics::draw(bubble.image(), {0, 16.0 * other, 16, 16},
                       {middle.x - 16 * across, middle.y - 16 * down, across, down});
  PartyIcons::draw(game().data(), monster(), {middle.x - 8, middle.y - 8}, other);
}

}  // namespace kirvane
