/*
 * Plays the beats of TradeAnim as a course and draws the picture for the current frame. run counts
 * frame_ up once a step and begins each beat as its first frame comes, which sets off its sound,
 * text and cry. draw works out everything else from frame_ alone, so it changes nothing and may be
 * called any number of times between steps. It goes from the sending to the cable, to text alone,
 * back to the cable and then to the arrival.
 */
#include "ui/gen2/scenes/TradeScene.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/text/Format.h"
#include "core/gen2/Wave.h"
#include "map/gen2/Overworld.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"

namespace kirvane::gen2 {

namespace {

constexpr ShadePalette MACHINE_COLORS{{{255, 255, 255}, {173, 206, 247}, {82, 115, 197}, {}}};
constexpr ShadePalette BALL_COLORS{{{255, 255, 255}, {255, 197, 140}, {222, 74, 49}, {}}};
constexpr ShadePalette GLOW_COLORS{{{255, 255, 255}, {255, 239, 132}, {239, 165, 33}, {}}};
constexpr Point PORTRAIT{56, 16}, BALL_RESTS{72, 64}, TUBE_MOUTH{72, 28};
constexpr int PUFF_FRAMES = 16;
// The last two go on counting, as 0x60 and 0x61.
enum CableTile { PLUG = 0x5B, UPPER_BEND = 0x5D, LOWER_BEND = 0x5F, ALONG, UPRIGHT };

}  // namespace

TradeScene::TradeScene(Game& game, const Table& options)
    : ScriptedPage(game, options),
      monsters_{Monster(get("given"_n)), Monster(get("received"_n))},
      records_(TradeAnim::records(game.data(), save(), NpcTradeRow(get("row"_n)), monsters_[ours], monsters_[theirs])),
      pictures_{MonPicture::of(game.data(), monsters_[ours], "trade"),
                MonPicture::of(game.data(), monsters_[theirs], "trade")} {}

Value TradeScene::run() {
  Music::play(game().data(), "Music_Trade");
  // The first beat is begun by hand, since the wait is first asked in the next step and by then
  // counts frame 1.
  begin(TradeAnim::SCRIPT.front());
  until([this] {
    for (MonPicture& picture : pictures_) picture.update();
    // Offset 0 comes once for each beat, so its sounds and its text start once.
    if (const TradeAnim::Moment now = TradeAnim::beatAt(++frame_); now.offset == 0) begin(now.beat);
    return frame_ >= TradeAnim::TOTAL || pressed(Button::b) || pressed(Button::start);
  });
  if (Overworld* world = Overworld::of(game())) world->playMapMusic();
  return {};
}

std::string TradeScene::lineOf(const TradeBeat& beat) const {
  // Reached only from run, by way of begin, as then() needs the running course.
  const std::string &gone = records_[ours].name, &come = records_[theirs].name, &partner = records_[theirs].senderName;
  if (beat.id == "sent_text") return then().line(beat.text, "{STRBUF} was\nsent to {STRBUF}.", {gone, partner});
  if (beat.id == "ot_sends_a") return then().line(beat.text, "For your\n{STRBUF},", {gone});
  if (beat.id == "ot_sends_b") return then().line(beat.text, "{STRBUF} sends\n{STRBUF}.", {partner, come});
  if (beat.id == "farewell_a") return then().line(beat.text, "{STRBUF} bids\nfarewell to", {partner});
  return then().line(beat.text, beat.id == "farewell_b" ? "{STRBUF}." : "Take good care of\n{STRBUF}.", {come});
}

void TradeScene::begin(const TradeBeat& beat) {
  // Each beat settles the text box anew: one with a line replaces the box, clear posts one as
  // well, and any other takes it away.
  beat.text ? post(lineOf(beat)) : beat.cue == TradeBeat::clear ? post("") : closeText();
  if (beat.cue == TradeBeat::poof || beat.cue == TradeBeat::show_get) playSound("Sfx_BallPoof");
  if (beat.cue == TradeBeat::give_sfx || beat.cue == TradeBeat::get_sfx) playSound("Sfx_TradeMachine");
  if (beat.cue == TradeBeat::bulge || beat.cue == TradeBeat::drop) playSound("Sfx_BallToss");
  // The cry waits for the hold, when the picture has stopped scrolling or the puff's 16 frames are
  // over.
  if (beat.id == "givemon_hold" || beat.id == "getmon_hold") {
    const Whose whose = beat.id == "givemon_hold" ? ours : theirs;
    Sound::playCry(game().data(), records_[whose].species);
    pictures_[whose].animate();
  }
}

// The picture comes from the left, and what is known of it from the right.
void TradeScene::drawPanel(Whose whose, int scroll) const {
  const TradeAnimRecord& record = records_[whose];
  // Drawn before the translation, which is for the box alone. At scroll 136 the picture is at x
  // -80 and the box 136 pixels to the right of its place, and both arrive at scroll 0.
  pictures_[whose].draw(pictures_[whose].standingIn({PORTRAIT.x - scroll, PORTRAIT.y}));
  const Graphics::Scope scope;
  Graphics::translate(scroll, 0);
  Chrome::box(2, 10, 16, 8);
  Chrome::print(formatText("No.%03d", record.dex), 4, 11);
  Chrome::print(record.name, 4, 12.5);
  Chrome::print("OT/" + record.otName, 4, 14.5);
  Chrome::print(formatText("ID/%05d", record.id), 4, 16);
}

// The sheet has the upper left quarter, `side` tiles square.
void TradeScene::drawQuarters(const Name& sheet, int firstTile, int side, Point middle) const {
  const TileSheet tiles(art().table(sheet).get("image"_n));
  for (const auto flip : {TileSheet::upright, TileSheet::mirrored, TileSheet::upsideDown, TileSheet::turnedRound}) {
    for (int tile = 0; tile < side * side; tile++) {
      // Tiles are counted from the middle. With side 2 the columns are -2 and -1, and mirrored
      // they become 1 and 0, so the outer tile stays outside. The flips are tested as bits, so
      // turnedRound has to carry both.
      const int left = tile % side - side, up = tile / side - side;
      tiles.draw(firstTile + tile, middle.x / TileBox::SIDE + (flip & TileSheet::mirrored ? -1 - left : left),
                 middle.y / TileBox::SIDE + (flip & TileSheet::upsideDown ? -1 - up : up), flip);
    }
  }
}

void TradeScene::drawBall(Point middle, bool tilted) const {
  const TileSheet tiles(art().table("ball"_n).get("image"_n));
  const Chrome::Colors colors(BALL_COLORS);
  for (int row = 0; row < 2; row++) {
    const double tx = middle.x / TileBox::SIDE, ty = middle.y / TileBox::SIDE + row - 1;
    // Upright, the sheet has only the left half, tiles 0 and 1, and the right is its mirror image.
    // Tilted, the ball has four tiles of its own, 2 to 5.
    tiles.draw(tilted ? 2 + 2 * row : row, tx - 1, ty);
    tiles.draw(tilted ? 3 + 2 * row : row, tx, ty, tilted ? TileSheet::upright : TileSheet::mirrored);
  }
}

void TradeScene::drawPuff(int age) const {
  const Chrome::Colors colors(MACHINE_COLORS);
  // Three pictures of four tiles each: ages 0 to 5 show the first, 6 to 10 the second, 11 to 15
  // the third.
  if (age < PUFF_FRAMES) drawQuarters("poof"_n, 4 * (age * 3 / PUFF_FRAMES), 2, {BALL_RESTS.x + 4, BALL_RESTS.y - 8});
}

void TradeScene::drawBulge(int x) const {
  const Chrome::Colors colors(MACHINE_COLORS);
  drawQuarters("bulge"_n, frame_ / 8 % 2, 1, {1.0 * x, TUBE_MOUTH.y});
}

void TradeScene::drawTube(int scroll) const {
  const Graphics::Scope scope;
  const Chrome::Colors colors(MACHINE_COLORS);
  Graphics::translate(-scroll, 0);
  TileSheet(art().get("image"_n), art().get("baseTile"_n).integer())
      .drawMap(art().table("tube"_n).table("tiles"_n), {8, 2, 12, 3});
}

// The ball rocks, hops into the tube, and goes along it as a bulge.
void TradeScene::drawSending(const TradeAnim::Moment& now) const {
  if (since("tube_in") < 0) return drawPanel(ours, TradeAnim::givemonOffset(frame_));
  // The hop takes up the last 18 frames of ball_rock's 64, at 2 pixels a frame. At 55 the ball has
  // risen 18.
  const int rocking = since("ball_rock"), risen = std::clamp(rocking - 46, 0, 18) * 2;
  // Tilted in every second stretch of 6 frames, first from 6 to 11. From the bulge on the ball is
  // inside the tube and isn't drawn.
  if (since("bulge") < 0)
    drawBall({BALL_RESTS.x - s8(sine(risen * 32 / 36, 20)), BALL_RESTS.y - risen},
             rocking >= 0 && rocking / 6 % 2 == 1);
  drawTube(TradeAnim::tubeOffset("tube_in", since("tube_in")));
  drawPuff(since("tube_in"));
  // From x 88, at three pixels in four frames: offset 96 is at 160, the screen's right edge, and
  // the rest of the beat runs outside it.
  if (now.beat.cue == TradeBeat::bulge) drawBulge(TUBE_MOUTH.x + 16 + now.offset * 3 / 4);
}

void TradeScene::drawCable(const TradeAnim::Moment& now, int pan) const {
  // The pan's full way in tiles, 32. What stands at FAR + n is in column n of the screen once the
  // pan is at its end.
  constexpr int FAR = TradeAnim::PAN_TOTAL / TileBox::SIDE;
  const Whose whose = since("get_wait") < 0 ? ours : theirs;
  {
    const Graphics::Scope scope;
    const Chrome::Colors colors(MACHINE_COLORS);
    const TileSheet scene(art().get("image"_n), art().get("baseTile"_n).integer());
    Graphics::translate(-pan, 0);
    for (const TileBox place : {TileBox{3, 2, 6, 8}, TileBox{FAR + 10, 6, 6, 8}})
      scene.drawMap(art().table("gameBoy"_n).table("tiles"_n), place);
    // Only the cable pulses, changing every 8 frames. The consoles are already drawn in the plain
    // colours.
    const Chrome::Colors pulsing(frame_ / 8 % 2 == 0 ? MACHINE_COLORS : GLOW_COLORS);
    scene.draw(PLUG, 9, 3);
    scene.fill(ALONG, {10, 3, FAR + 7, 1});
    // At full pan this bend is in column 17 and row 3, with its middle at (140, 28), and the lower
    // one's is at (140, 60). TradeAnim::tubeIcon turns at these points, so the two must move
    // together.
    scene.draw(UPPER_BEND, FAR + 17, 3);
    scene.fill(UPRIGHT, {FAR + 17, 4, 1, 3});
    scene.draw(LOWER_BEND, FAR + 17, 7);
    scene.draw(PLUG, FAR + 16, 7);
  }
  Chrome::box(0, 14, 20, 4);
  Chrome::print(records_[ours].senderName, 1, 15);
  Chrome::printRight(records_[theirs].senderName, 19, 16);
  {
    const Chrome::Colors colors(GLOW_COLORS);
    // `whose` is also the arrow's tile, 0 or 1. The arrows run below the player's name on the left
    // or above the partner's on the right.
    TileSheet(art().table("arrows"_n).get("image"_n))
        .fill(whose, {whose == ours ? 1 : 13, whose == ours ? 16 : 15, 6, 1});
    if (const auto at = TradeAnim::tubeIcon(now.beat.id, now.offset)) drawQuarters("bubble"_n, 0, 2, *at);
  }
  // Asked again out here so that the icon is drawn after the glow colours have ended, and over the
  // bubble.
  if (const auto at = TradeAnim::tubeIcon(now.beat.id, now.offset))
    MonIcon::draw(game().data(), monsters_[whose], {at->x - 8, at->y - 8}, frame_ / 8);
}

// The ball falls out as the tube leaves, bounces, and rocks until it opens.
void TradeScene::drawArrival(const TradeAnim::Moment& now) const {
  // The latest part is tested first, since a beat's count stays at 0 or more after it has ended.
  if (const int opened = since("getmon_poof"); opened >= 0) {
    drawPanel(theirs, 0);
    return drawPuff(opened);
  }
  if (const int fallen = since("tube_out"); fallen >= 0) {
    // Height above the resting place: 16 frames of falling from about 36, then a bounce of at most
    // 8 whose angle goes by twos from 0 to 30, then the ground.
    const int height = fallen < 16 ? s8(cosine(fallen, 36)) : fallen < 32 ? s8(sine(fallen * 2 - 32, 8)) : 0;
    // The rocking lasts through ball_wait. The first tilt comes at 54, as 48 / 6 is even.
    drawBall({BALL_RESTS.x, BALL_RESTS.y - height}, fallen >= 48 && fallen / 6 % 2 == 1);
    return drawTube(TradeAnim::tubeOffset("tube_out", fallen));
  }
  drawTube(TradeAnim::tubeOffset("tube_in2", since("tube_in2")));
  // The way in, a pixel a frame: from x 168, outside the screen, to 89 by the tube's mouth.
  if (now.beat.id == "tube_hold2") drawBulge(TUBE_MOUTH.x + 16 + now.beat.frames - now.offset);
}

void TradeScene::draw() {
  const TradeAnim::Moment now = TradeAnim::beatAt(frame_);
  Chrome::clear();
  // From sent_blank to farewell_b none of the three applies, and the screen has only the text.
  if (const auto pan = TradeAnim::pan(now.beat.id, now.offset))
    drawCable(now, *pan);
  else if (since("send_pan_a") < 0)
    drawSending(now);
  else if (since("tube_in2") >= 0)
    drawArrival(now);
  // Last, so that the box lies over the panel in take_care.
  drawText();
}

}  // namespace kirvane::gen2
