/*
 * Shows the party one by one and then the player, as a state machine stepped by `update`. For each
 * of them `nextMon` loads two pictures; the back one sweeps out to the left, then the front one
 * slides in. A monster gets its data box, a banner and a fade that leads to `nextMon` again; the
 * player gets statistics and then texts run by a `Sequence`, which ends the page. The state lives
 * in the widget's fields, which the drawing code reads too.
 */
#include "ui/ending/HallOfFame.h"

#include <algorithm>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Catalogue.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "save/SlotSummary.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Phases.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// In the order of `Phase`. The fields `phase` and `afterBack` hold these names.
constexpr Phases<HallOfFame::Phase, 7> HALL_PHASES{
    {"back", "mons", "fade", "player", "player_stats", "player_dex", "player_rating"}};

int countOf(const Table& species) {
  return static_cast<int>(species.entries().size());
}

// A rating for every ten of 150; on a cartridge with fewer species, for the same share of them.
int tierOf(const Game& game) {
  // Multiplied before dividing, or whole numbers would lose the share. With 47 owned of 100, 47 *
  // 150 / 100 gives 70; with 47 of 150 it gives 47, cut down to 40.
  constexpr int TOP = 150, STEP = 10;
  const int owned = countOf(Save(game.save()).owned());
  return std::min(owned * TOP / completeCatalogue(game.data()) / STEP * STEP, TOP);
}

// Each number of the line names its counter.
std::string tallyOf(const Game& game) {
  const Save save(game.save());
  std::string line = romText(game.data(), "_HallTallyText", "VOSKDEX Seen:{NUM:seen}\nOwned:{NUM:owned}");
  for (size_t start = line.find("{NUM:"); start != line.npos; start = line.find("{NUM:", start + 1)) {
    const size_t end = line.find('}', start);
    if (end == line.npos) break;
    // A copy, so the second test below still sees the token after the first has replaced it in the
    // line.
    const std::string token = line.substr(start, end + 1 - start);
    if (token.find("seen") != token.npos) line.replace(start, token.size(), std::to_string(countOf(save.seen())));
    if (token.find("owned") != token.npos) line.replace(start, token.size(), std::to_string(countOf(save.owned())));
  }
  return line;
}

void writeAtTile(const std::string& text, int column, int row) {
  Font::draw(text, column * TileBox::SIDE, row * TileBox::SIDE);
}

}  // namespace

HallOfFame::HallOfFame(Game& game, const Value& onDone) : Page(game, onDone) {
  set("index"_n, 0);
}

void HallOfFame::enter(const Values&) {
  Music::play(game().data(), Music::special(game().data(), "hallOfFame"));
  nextMon();
}

HallOfFame::Phase HallOfFame::phase() const {
  return HALL_PHASES.named(get("phase"_n), Phase::back);
}

void HallOfFame::begin(Phase phase, int steps) {
  with(face(), {{"phase"_n, HALL_PHASES.nameOf(phase)}, {"timer"_n, steps}});
}

// `index` counts from 1: it starts at 0 and `nextMon` raises it before the first look.
Monster HallOfFame::member() const {
  return Save(game().save()).party().at(get("index"_n).integer());
}

int HallOfFame::scrollX() const {
  return std::clamp<int>(get("scrollX"_n).integer(), BACK_END_X, BACK_START_X);
}

// Past the end of the party `member()` is absent, which picks the player's pictures and sends the
// sweep on to `player`. Banner and fade are reset here because the monster before left both set.
void HallOfFame::nextMon() {
  set("index"_n, rowNumber(get("index"_n), 0) + 1);
  const Monster shown = member();
  const auto load = [&](Side side) {
    return Portrait::load(shown.absent() ? Sprites::playerPath(game().data(), side, {.kind = "hof"})
                                         : Sprites::path(game().data(), shown.species(), side, "hof"));
  };
  back_ = load(Side::back);
  front_ = load(Side::front);
  with(face(), {{"showHofBanner"_n, false},
                {"fade"_n, 0},
                {"scrollX"_n, BACK_START_X},
                {"afterBack"_n, HALL_PHASES.nameOf(shown.absent() ? Phase::player : Phase::mons)}});
  begin(Phase::back);
}

// From 160 to -64 in steps of 4, the back picture takes 56 frames. A monster's hold is set as the
// front one starts, but is not counted until that picture rests.
void HallOfFame::sweepBack() {
  set("scrollX"_n, scrollX() - SCROLL_SPEED);
  if (scrollX() > BACK_END_X) return;
  set("scrollX"_n, FRONT_START_X);
  const Phase next = HALL_PHASES.named(get("afterBack"_n), Phase::player);
  begin(next, next == Phase::mons ? INFO_HOLD : 0);
}

// Still true on the step that lands on `PIC_X`, so `update` sees the landing just once and plays
// the cry then.
bool HallOfFame::scrollsIn() {
  if (scrollX() >= PIC_X) return false;
  set("scrollX"_n, std::min(PIC_X, scrollX() + SCROLL_SPEED));
  return true;
}

// Takes a frame off the timer with each call, so it may be called only once per update.
bool HallOfFame::waitIsOver() {
  const int left = rowNumber(get("timer"_n), 0) - 1;
  set("timer"_n, left);
  return left <= 0 || pressed(Button::a);
}

// Reached twice for each monster: after the data box it raises the banner and waits again in
// `mons`, after the banner it starts the fade.
void HallOfFame::advanceMonPhase() {
  if (is("showHofBanner"_n)) return begin(Phase::fade, FADE_FRAMES);
  set("showHofBanner"_n, true);
  begin(Phase::mons, HOF_HOLD);
}

void HallOfFame::update(double) {
  switch (phase()) {
    case Phase::back:
      return sweepBack();
    case Phase::mons:
      if (!scrollsIn()) {
        if (waitIsOver()) advanceMonPhase();
      } else if (scrollX() == PIC_X) {
        Sound::playCry(game().data(), member().species());
      }
      return;
    case Phase::fade:
      if (waitIsOver()) return nextMon();
      // How white the page is: 0.05 with 19 of the 20 frames left, 0.95 with one left.
      return set("fade"_n, 1 - get("timer"_n).number() / FADE_FRAMES);
    case Phase::player:
      if (!scrollsIn()) begin(Phase::playerStats, DEX_HOLD);
      return;
    case Phase::playerStats:
      if (waitIsOver()) showDexTexts();
      return;
    case Phase::playerDex:
    case Phase::playerRating:
      return;  // the texts lead to the end
  }
}

// Once the phase is `playerDex`, `update` does nothing more, so the wait before it cannot start
// these texts a second time.
void HallOfFame::showDexTexts() {
  Sequence::run(game(), [this, kept = face()](Sequence& then) {
    constexpr std::string_view COLON = "{COLON}";
    const auto tell = [&](const std::string& text) {
      then.say(text, Table::make({{"auto"_n, Table::make({{"delay"_n, DEX_HOLD}})}}));
    };
    begin(Phase::playerDex);
    tell(tallyOf(game()));

    begin(Phase::playerRating);
    std::string header = romText(game().data(), "_HallRatingText", "VOSKDEX Rating:");
    for (size_t at; (at = header.find(COLON)) != header.npos;) header.replace(at, COLON.size(), ":");
    tell(header);
    tell(romText(game().data(), formatText("_HallRatingFrom%dText", tierOf(game())), Strings::source("Keep at it!")));
    finish();
  });
}

// While the player's back sweeps past, the phase is still `back`; only the absent member tells
// that there is no species to take colours from. The comparison relies on the order of `Phase`.
std::optional<PaletteZones> HallOfFame::sgbPalettes(Game& game) {
  return member().absent() || phase() >= Phase::player ? pageColors(game) : speciesColors(game, member().species());
}

void HallOfFame::draw() {
  drawBlankPage();
  const double x = scrollX();
  if (phase() == Phase::back) {
    // 28 pixels doubled make 56, so the picture is out of sight both at x 160 and at -64, and 88 +
    // 56 sets its foot on the lower edge at 144.
    back_.drawPart({0, 0, BACK_CROP, BACK_CROP}, {x, BACK_Y}, BACK_SCALE);
  } else {
    front_.draw({x, PIC_Y});
    if (phase() < Phase::player) drawMember();
    if (phase() > Phase::player) drawPlayerStats();
  }
  Graphics::setColor(WHITE);
}

void HallOfFame::drawMember() const {
  if (scrollX() < PIC_X) return;
  drawMonInfo(game().data(), member());
  if (is("showHofBanner"_n)) {
    TileBox{2, 13, 16, 5}.draw();
    writeAtTile(Strings::get("HALL OF FAME"), 4, 15);
  }
  // Drawn last, so that the white covers picture, box and banner alike.
  if (phase() == Phase::fade) Graphics::fill({0, 0, 160, 144}, {1, 1, 1, static_cast<float>(get("fade"_n).finite())});
}

void HallOfFame::drawMonInfo(const Table& data, const Monster& monster) {
  const std::vector<std::string> types = typeNamesOf(monster.speciesIn(data));
  TileBox{0, 2, 12, 11}.draw();
  writeAtTile(monster.displayName(data), 1, 4);
  writeAtTile(Strings::get("LEVEL/"), 2, 6);
  writeAtTile(std::to_string(monster.level()), 8, 7);
  writeAtTile(Strings::get("TYPE1/"), 2, 8);
  if (!types.empty()) writeAtTile(types[0], 3, 9);
  if (types.size() < 2) return;
  writeAtTile(Strings::get("TYPE2/"), 2, 10);
  writeAtTile(types[1], 3, 11);
}

void HallOfFame::drawPlayerStats() const {
  const SlotSummary summary = SlotSummary::of(game().save());
  TileBox{5, 0, 11, 4}.draw();
  writeAtTile(TextBox::substitute(game(), "{PLAYER}"), 7, 2);
  TileBox{0, 4, 12, 8}.draw();
  writeAtTile(Strings::get("PLAY TIME"), 1, 6);
  writeAtTile(formatText("%6s", summary.timeText), 5, 7);
  writeAtTile(Strings::get("MONEY"), 1, 9);
  const std::string money = moneyText(Save(game().save()).money());
  // Amounts up to seven tiles wide start at column 4. Longer ones start further left, eight tiles
  // at column 3, so that the end stays inside the box.
  writeAtTile(money, std::min(4, 11 - static_cast<int>(Font::width(money)) / TileBox::SIDE), 10);
}

}  // namespace kirvane
