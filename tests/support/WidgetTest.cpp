/*
 * Sets up a game with practice data, a shared window and sound that is mixed by hand, and takes
 * the global state down again afterwards. Lua's tell() and the tellers made here write into one
 * string, which told() hands over and empties. Tests press buttons, then look at that string or at
 * a frame composed from the stack.
 */
#include "support/WidgetTest.h"

#include "audio/ChipAudio.h"
#include "audio/Sound.h"
#include "core/Assets.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "display/GameViewport.h"
#include "host/sound/Sound.h"
#include "render/font/Font.h"
#include "support/Practice.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

WidgetTest::WidgetTest(const std::string& edition) : game(practice::dataset(edition)) {
  TestWindow::open();
  SoundOutput::openByHand();
  game.ofGeneration = GameVersion::active().generation;
  if (game.generation() == 1) {
    game.use(renderer);
    renderer.init(&game);
  }
  Font::load(game.data());
  Theme::load(game.data());
  game.globals.set("tell"_n, Function([this](const Values& given) {
                     const char* between = told_.empty() ? "" : ", ";
                     // The first value gets a comma unless the string is empty, and later ones a
                     // blank. With "a" there already, tell("b", 2) makes it "a, b 2".
                     for (const Value& value : given) told_ += std::exchange(between, " ") + value.shown();
                     return Values{};
                   }));
  game.events->on("sound.played", game.lua("return function(sound) tell(sound.name) end"));
}

WidgetTest::~WidgetTest() {
  Sound::invalidate();
  ChipAudio::invalidate();  // the next test may play another cartridge
  SoundOutput::close();
  Strings::load({});
  Theme::load({});
  Assets::releaseSession();
}

// teller("chosen") called with 3 while two screens are up tells "chosen 3 @2". It holds this
// fixture, so it must not be called after the test.
Function WidgetTest::teller(const std::string& what) {
  return Function([this, what](Values given) {
    given.insert(given.begin(), what);
    given.push_back("@" + std::to_string(game.stack().count()));
    return Function(game.globals.get("tell"_n))(given);
  });
}

std::string WidgetTest::told() {
  return std::exchange(told_, {});
}

void WidgetTest::press(std::string_view buttons) {
  constexpr std::string_view LETTERS = "udlrABSs";  // in the order of BUTTONS
  for (const char letter : buttons) {
    if (letter == '.')
      game.step();
    else
      game.press(BUTTONS[LETTERS.find(letter)]);
  }
}

void WidgetTest::hear(double seconds) {
  // Counts in samples, with a fraction of one dropped.
  SoundOutput::mix(static_cast<int>(seconds * SoundData::RATE));
}

PixelData WidgetTest::frame(Size window) {
  // The loop climbs from the bottom, so a higher screen with zones replaces what a lower one gave.
  // With none it stays empty.
  std::optional<PaletteZones> zones;
  for (int i = 1; i <= game.stack().count(); i++)
    if (Screen* screen = objectOf<Screen>(game.stack().at(i)); screen && screen->hasZones())
      zones = screen->sgbPalettes(game);

  return TestWindow::frame(window, [&] {
    GameViewport::begin(1);
    renderer.beginFrame(false);
    game.stack().draw();
    renderer.endFrame(zones);
    GameViewport::finish(game);
  });
}

// Needs at least one picture, and takes the first one's size for the rest. Three of width 160 give
// 3 * 164 - 4 = 488, as no gap follows the last.
PixelData sheetOf(const std::vector<PixelData>& pictures) {
  constexpr int GAP = 4;
  const int width = pictures.front().width(), height = pictures.front().height();
  PixelData sheet(static_cast<int>(pictures.size()) * (width + GAP) - GAP, height);
  int left = 0;
  for (const PixelData& picture : pictures) {
    sheet.paste(picture, left, 0, 0, 0, width, height);
    left += width + GAP;
  }
  return sheet;
}

PixelData gridOf(const std::vector<PixelData>& pictures, int columns) {
  constexpr int GAP = 4;
  const int width = pictures.front().width(), height = pictures.front().height();
  // Rounds up: seven pictures in three columns need (7 + 2) / 3 = 3 rows. The background colour
  // shows in gaps and unused places.
  const int rows = (static_cast<int>(pictures.size()) + columns - 1) / columns;
  PixelData grid(columns * (width + GAP) - GAP, rows * (height + GAP) - GAP, {96, 96, 128});
  for (int at = 0; at < std::ssize(pictures); at++)
    grid.paste(pictures[at], at % columns * (width + GAP), at / columns * (height + GAP), 0, 0, width, height);
  return grid;
}

}  // namespace kirvane
