// From the first screen into a game, and back.
#include "app/Plugged.h"
#include "app/RunLoop.h"
#include "display/DisplayOptions.h"
#include "launcher/AtTheLauncher.h"
#include "save/ModSwitches.h"

namespace kirvane {
namespace {

// The parameter is the Hand that presses the controls, so one tour runs with each of the four.
class Tour : public AtTheLauncher, public testing::WithParamInterface<int> {};

TEST_P(Tour, LeavesTheGameItsSlotSettingAndMod) {
  hand = static_cast<Hand>(GetParam());
  putSave("oxa", "ROWAN");
  // Lamp comes last, so that its checkbox lies further down the list than the others.
  for (const char* id : {"a", "b", "c", "d", "e", "f", "g", "lamp"}) putMod(id);
  open(hand == Hand::touch ? Size{360, 740} : Size{800, 600});
  press("slot-new-oxa");
  press("slot-oxa-slot2-rename");
  // The pad has no keys to type with and spells "hi" on the caps of the on-screen keyboard.
  if (hand == Hand::pad) {
    pad("back");
    for (const char* cap : {"vk-2-5", "vk-1-7", "vk-done"}) press(cap);
  } else {
    type("hi");
  }
  hand == Hand::keys ? key("return") : press("rename-ok");
  for (const char* control : {"gear", "set-2-next", "settings-close", "tab-mods"}) press(control);
  for (const char* id : {"c", "e", "g"}) press(std::string("mod-toggle-") + id + "-tulm");
  press("mod-toggle-lamp-oxa");
  EXPECT_FALSE(modalUp(app())) << "a checkbox is not its row";
  if (!shows("tab-game")) key("up");
  press("tab-game");
  press("slot-oxa-slot1-del");
  // The first press only asks, so both slots are still there. With the keys the ring still stands
  // on the chip, and return is the second press.
  EXPECT_EQ(Slots().list().size(), 2u);
  hand == Hand::keys ? key("return") : press("slot-oxa-slot1-del");
  press("play-oxa");
  // The game does not start in the frame of the press; a moment has to pass first.
  frame(0.3);

  ASSERT_TRUE(inGame());
  ASSERT_EQ(Slots().list().size(), 1u);
  EXPECT_EQ(Slots().active(), "slot2");
  EXPECT_EQ(Slots().list()[0].label, "hi");
  EXPECT_EQ(stored("textSpeed"), "5");
  const ModSwitches switches(OptionsFile().load());
  // Lamp was switched for oxa alone, so tulm must not have it off.
  EXPECT_EQ(switches.enabled("lamp", "oxa"), false);
  EXPECT_NE(switches.enabled("lamp", "tulm"), false);
}

INSTANTIATE_TEST_SUITE_P(ByMouseTouchKeysAndPad, Tour, testing::Range(0, 4));

TEST_F(AtTheLauncher, EnterPlaysTheShownEditionButNotBehindAPopup) {
  import("tulm");
  open();
  // Opens the list of games, behind which neither return nor start may begin one.
  press("tab-game");
  key("return");
  pad("start");
  ASSERT_FALSE(inGame());
  bool agreed = false;
  app().questions.ask({"Sure?", {}, "", [&] { agreed = true; }});
  app().gamePopup = false;
  key("return");
  EXPECT_FALSE(agreed) << "before an arrow key has moved the ring there";
  press("confirm-no");
  press("tab-game");
  press("gamepop-tulm");
  key("return");
  ASSERT_TRUE(inGame());
  EXPECT_EQ(GameVersion::active().id, "tulm");
  // A fresh launcher, to show that the choice was stored and not just remembered by the last one.
  open();
  EXPECT_EQ(app().tabs.shown(), "tulm") << "it opens on the one played last";
}

TEST_F(AtTheLauncher, AnEditionOfTheSecondGenerationIsPlayedLikeAnyOther) {
  import("orvo");
  open();
  for (const char* control : {"tab-game", "gamepop-orvo", "play-orvo"}) press(control);
  frame(0.3);
  ASSERT_TRUE(inGame());
  EXPECT_EQ(GameVersion::active().id, "orvo");
}

TEST_F(AtTheLauncher, AnEditionThatIsAskedForButNotImportedShowsItsTab) {
  const TempVariable asked("OSTREVAN_GAME", "orvo");
  open();
  EXPECT_EQ(app().tabs.shown(), "orvo");
  EXPECT_TRUE(shows("rom-orvo") && !shows("play-orvo"));
}

TEST_F(AtTheLauncher, ADragSpinsTheCartridgeOrScrollsAndIsNoClick) {
  open({480, 360});
  // Both points are taken before the first drag. The second still hits the gear because a drag on
  // the cartridge does not scroll.
  const Point cartridge = kit::middleOf(controls["play-oxa"].showing), gear = kit::middleOf(controls["gear"].rect);
  for (const Point from : {cartridge, gear}) {
    send(event::MousePressed{from.x, from.y});
    send(event::MouseMoved{from.x, from.y - 20});
    send(event::MouseReleased{from.x, from.y - 20});
  }
  frame(0.3);
  ASSERT_FALSE(inGame());
  EXPECT_FALSE(app().settings.isOpen());
  // One drag of 20 has moved the page; had the cartridge's scrolled too, this would be 40.
  EXPECT_EQ(kit::middleOf(controls["gear"].rect).y, gear.y - 20);
}

TEST_F(AtTheLauncher, AHeldCartridgeStartsNothingWhenTheWindowLosesTheFocus) {
  open();
  const Point at = kit::middleOf(controls["play-oxa"].showing);
  // The focus is lost once in a later frame than the press and once in the same one, where press
  // and loss are handled together.
  for (const bool inOneFrame : {false, true}) {
    pushEvent(event::MousePressed{at.x, at.y});
    if (!inOneFrame) frame();
    send(event::FocusChanged{false});
    send(event::MouseReleased{at.x, at.y});
    frame(0.3);
    ASSERT_FALSE(inGame()) << inOneFrame;
    send(event::FocusChanged{true});
  }
  // A whole click still starts the game, so the presses above failed because of the lost focus and
  // not because the cartridge was missed.
  send(event::MousePressed{at.x, at.y});
  send(event::MouseReleased{at.x, at.y});
  EXPECT_TRUE(until([&] { return inGame(); }));
}

TEST_F(AtTheLauncher, ADeleteTakesTwoPressesWithinFourSecondsAndNothingBetween) {
  putSave("oxa", "ROWAN");
  putSave("oxa", "IVY");
  open();
  press("slot-oxa-slot2-del");
  // Four seconds let the first press lapse, so the next counts as a first one. Choosing slot1 in
  // between does the same, and only the last two presses form a pair.
  frame(4);
  press("slot-oxa-slot2-del");
  press("slot-oxa-slot1");
  press("slot-oxa-slot2-del");
  EXPECT_EQ(Slots().list().size(), 2u);
  EXPECT_EQ(Slots().active(), "slot1") << "a chip is not its row";
  press("slot-oxa-slot2-del");
  EXPECT_EQ(told("slots-oxa"), "Deleted slot2.");
  EXPECT_FALSE(shows("slot-oxa-slot2"));
}

TEST_F(AtTheLauncher, ThePadsPointerMovesByTheStickClicksAndYieldsToTheMouse) {
  open();
  const auto push = [&](const char* axis, double value, double seconds) {
    pushEvent(event::GamepadAxis{Joystick(nullptr), axis, value});
    frame(seconds);
    send(event::GamepadAxis{Joystick(nullptr), axis, 0});
  };
  // A push of 0.28 lies within the stick's dead zone and does not even bring up the pointer.
  push("leftx", 0.28, 1);
  EXPECT_FALSE(app().controls.padCursor());
  const Point goal = kit::middleOf(controls["gear"].rect);
  // The pointer starts at (512, 345.6), the middle of the width and 0.45 of the height, and a full
  // push moves it 560 units a second. Half a push gives 280. The gear must lie to the right and
  // above, or the times would be negative.
  push("leftx", 1, (goal.x - 512) / 560);
  push("lefty", -0.5, (0.45 * 768 - goal.y) / 280);
  pad("a");
  EXPECT_TRUE(app().settings.isOpen());
  send(event::MouseMoved{5, 5});
  EXPECT_FALSE(app().controls.padCursor());
}

TEST_F(AtTheLauncher, OnePadSteersWhateverAnotherDoes) {
  open();
  // Both must stay alive to the end of the test, and the frame below lets the launcher notice
  // them.
  const Plugged first(SDL_JOYSTICK_TYPE_GAMECONTROLLER), second(SDL_JOYSTICK_TYPE_GAMECONTROLLER);
  frame();
  const std::vector<Joystick> pads = Joystick::connected();
  ASSERT_EQ(pads.size(), 2u);
  for (const int held : {0, 1}) {
    const int way = held ? -1 : 1;
    pushEvent(event::GamepadAxis{pads[held], "leftx", 1.0 * way});
    // The idle pad's slight drift arrives after the push and must not be taken for a stick let go.
    // The pointer still covers 560 * 0.1 = 56 units.
    send(event::GamepadAxis{pads[1 - held], "leftx", 0.02});
    const double from = app().controls.padCursor()->x;
    frame(0.1);
    EXPECT_NEAR(app().controls.padCursor()->x - from, 56 * way, 0.1);
    send(event::GamepadAxis{pads[held], "leftx", 0});
  }
}

TEST_F(AtTheLauncher, ARawJoysticksHatSteersThePointerAndItsButtonsCountByNumber) {
  open();
  const Joystick stick(nullptr);
  const auto hat = [&](const char* direction, double seconds) {
    pushEvent(event::JoystickHat{stick, 1, direction});
    frame(seconds);
    return *app().controls.padCursor();
  };
  // The second push starts where the first ended. The hat moves 42 units in 0.1 seconds, and a
  // diagonal shares them out: 42 / 1.414 = 29.7 on each axis.
  const Point diagonal = hat("ru", 0.1), straight = hat("u", 0.1);
  EXPECT_NEAR(diagonal.x, 512 + 29.7, 0.1);
  EXPECT_EQ(straight.x, diagonal.x);
  EXPECT_NEAR(straight.y, diagonal.y - 42, 0.1);
  // A centred hat leaves the pointer where it is.
  EXPECT_TRUE(hat("c", 0.1) == straight);
  send(event::JoystickPressed{stick, 8});
  EXPECT_TRUE(inGame());
}

TEST_F(AtTheLauncher, OnTheConsoleTheEastButtonClicksAndTheSouthOneCancels) {
  playAs({.system = "NX"});
  putSave("oxa", "ROWAN");
  open();
  // Puts the pointer on the rename chip directly, so that only the meaning of the buttons is
  // tested.
  app().controls.followRay(kit::middleOf(controls.at("slot-oxa-slot1-rename").rect));
  // SDL names buttons by position, "a" being the south one and "b" the east one. South must not
  // open the prompt here, and later closes it.
  pad("a");
  EXPECT_FALSE(app().text.prompt());
  pad("b");
  EXPECT_TRUE(app().text.prompt());
  pad("a");
  EXPECT_FALSE(app().text.prompt());
}

TEST_F(AtTheLauncher, ClosingAGameLeadsBackOnlyWhenItWasBegunFromHere) {
  // Begun from the command line, the game may simply quit. Begun from the launcher below, the quit
  // is refused and a marker is left for the relaunch.
  open({1024, 768}, 1, {"--game=oxa"});
  ASSERT_TRUE(inGame());
  EXPECT_TRUE(shell->mayQuit({}));
  EXPECT_FALSE(files.saves.info(Shell::RELAUNCH_MARKER));
  open();
  key("return");
  EXPECT_FALSE(shell->mayQuit({}));
  EXPECT_TRUE(files.saves.info(Shell::RELAUNCH_MARKER));
}

TEST_F(AtTheLauncher, OnAPhoneAClosedGameAndAShortcutLeadThroughTheLauncherInTheSameProcess) {
  import("tulm");
  std::optional<std::string> intent;
  NativeHost phone{.system = "Android"};
  // Hands the intent out once and empties it, or each later frame would ask for the same game
  // again.
  phone.takeLaunchIntent = [&] { return std::exchange(intent, std::nullopt); };
  playAs(phone);
  open();
  // An unknown name and an edition not imported start nothing. Blanks and capitals are forgiven,
  // and oxa replaces the tulm that is already running.
  for (const auto& [asked, running] : {std::pair("x", ""), {"corsel", ""}, {" TULM ", "tulm"}, {"oxa", "oxa"}}) {
    intent = asked;
    frame();
    EXPECT_EQ(inGame() ? GameVersion::active().id : "", running) << asked;
  }
  // The second round shows that a game closed in the same process leaves nothing that keeps the
  // next from starting.
  for (int round = 0; round < 2; round++) {
    send(event::Quit{});
    ASSERT_FALSE(inGame());
    EXPECT_FALSE(Files::game().info("data/generated/maps.lua"));
    key("return");
    ASSERT_TRUE(inGame());
  }
}

TEST_F(AtTheLauncher, ASlotThatCannotBeStoredIsToldOf) {
  putSave("oxa", "ROWAN");
  putSave("oxa", "IVY");
  open();
  // A folder that is not empty stands where the temporary copy of the options would be written, so
  // storing them fails while reading still works.
  must(Files::game().createFolder("options.lua.tmp/in the way"));
  auto& list = app().slots.of("oxa");
  press("slot-new-oxa");
  // The new slot is taken back when the choice of it cannot be stored, and slot1 stays active.
  EXPECT_EQ(list.slots.size(), 2u);
  EXPECT_EQ(list.active, "slot1");
  EXPECT_THAT(told("slots-oxa"), testing::HasSubstr("could not be saved"));
  press("slot-oxa-slot2");
  EXPECT_THAT(told("slots-oxa"), testing::HasSubstr("could not be saved"));
  press("slot-oxa-slot1-rename");
  type("Summer");
  key("return");
  EXPECT_THAT(told("slots-oxa"), testing::HasSubstr("could not be saved"));
}

TEST(FramePace, SlowsALauncherThatIsLeftAlone) {
  FrameCap::apply({});
  FramePace pace(0);
  // Asks twice at the same time, so the difference between the two answers is the length of one
  // frame, and its inverse the frames per second.
  const auto budgetAt = [&](double now, bool mayIdle) {
    const double first = pace.nextFrame(now, true, mayIdle);
    return std::lround(1 / (pace.nextFrame(now, true, mayIdle) - first));
  };
  EXPECT_EQ(budgetAt(29, true), 60);
  // An axis at 0.2 is no sign of use. With 30 seconds gone since the start, the rate drops to 15,
  // unless idling is not allowed.
  pace.notice(event::JoystickAxis{Joystick(nullptr), 1, 0.2}, 30);
  EXPECT_EQ(budgetAt(31, true), 15);
  EXPECT_EQ(budgetAt(32, false), 60);
  pace.notice(event::KeyPressed{"a"}, 33);
  EXPECT_EQ(budgetAt(34, true), 60);
  // Losing the focus slows it at once, although a key was pressed only three seconds before.
  pace.notice(event::FocusChanged{false}, 35);
  EXPECT_EQ(budgetAt(36, true), 15);
}

}  // namespace
}  // namespace kirvane
