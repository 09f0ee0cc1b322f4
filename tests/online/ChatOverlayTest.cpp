/*
 * Drives the chat box through its layout, its window and its input line, with no chat service
 * behind them. The fixture plays the social authority itself and writes down each friend request,
 * so a test can read what a submitted line led to. Scrolling is checked by pictures: equal pixels
 * mean that the same lines are shown. A frame has to be drawn before pointer positions mean
 * anything, because the window turns a click down until then.
 */
#include "online/chat/ChatOverlay.h"
#include "support/TempFolder.h"
#include "support/TestWindow.h"

namespace kirvane::online {
namespace {

using Kind = ChatArea::Kind;

// Each row gives an area, the wished number of lines and the layout expected from them. At 640 by
// 480 a wish of 0 leaves a box 40 high. At 640 by 200 a wish of 20 shrinks to 9 lines and a height
// of 175, so one line takes (175 - 40) / 9 = 15.
TEST(ChatLayout, FollowsWhatItIsDrawnOn) {
  const struct {
    ChatArea area;
    int preferred;
    Rect bounds;
    int lines, fontSize;
    bool gripAtTop;
  } cases[]{{{{1280, 720}}, 5, {10, 549, 620, 161}, 5, 17, true},
            {{{640, 480}}, 0, {6, 434, 332, 40}, 0, 11, true},
            {{{640, 200}}, 20, {6, 19, 332, 175}, 9, 11, true},
            {{{1280, 720}, Kind::touch}, 5, {332, 549, 589, 161}, 5, 17, true},
            {{{720, 1280}, Kind::touch}, 5, {13, 13, 694, 198.5}, 5, 22, false},
            {{{640, 576}, Kind::headset}, 20, {14, 36, 612, 526}, 16, 24, true}};
  for (const auto& [area, preferred, bounds, lines, fontSize, gripAtTop] : cases) {
    const ChatLayout layout(area, preferred);
    EXPECT_EQ(forMods(layout.bounds), forMods(bounds));
    EXPECT_EQ(layout.lines, lines);
    EXPECT_EQ(layout.fontSize, fontSize);
    EXPECT_EQ(layout.gripAtTop, gripAtTop);
  }
}

class ChatWindow : public testing::Test, public SocialAuthority {
 protected:
  bool isAdmitted() const override { return admitted; }
  std::optional<PlayerId> playerId() const override { return 7; }
  bool requestSocialSnapshot() override { return asked += "list;", true; }
  // The name is noted even when it is "nobody", which stands for a request that cannot be sent.
  bool sendFriendRequest(const std::string& name) override { return asked += name + ";", name != "nobody"; }

  PixelData drawn(ChatArea area = {{640, 480}}) {
    return TestWindow::frame(area.size, [&] { window.draw(area); });
  }
  void type(const std::string& text) { window.textinput(text); }
  std::string latestNotice() { return client.history().messages().back().text; }

  TempGameFiles files;
  bool admitted = true;
  std::string asked;
  // Members are built in the order written: the client takes the social layer and the window takes
  // both, so neither may move above what it needs.
  std::shared_ptr<SocialLayer> social = std::make_shared<SocialLayer>(*this);
  ChatClient client{{}, social};
  ChatOverlay window{client, social};
};

// The results tell whether the window has used up the event. Without the focus a letter passes
// through; with it even x is held back. The click at 630 falls to the right of the box, which ends
// at 6 + 332 = 338: it takes the focus away and still returns false.
TEST_F(ChatWindow, HasTheKeyboardFromTheHotkeyOrAClickUntilEscapeOrAClickOutside) {
  EXPECT_FALSE(window.mousepressed({30, 470}, 1)) << "it has not been drawn";
  const PixelData idle = drawn();
  EXPECT_FALSE(window.keypressed("x"));
  EXPECT_FALSE(window.textinput("x"));
  EXPECT_TRUE(window.keypressed("t"));
  EXPECT_TRUE(window.keypressed("x"));
  EXPECT_TRUE(window.keypressed("escape"));
  EXPECT_FALSE(window.isFocused());
  EXPECT_TRUE(samePixels(drawn(), idle));

  EXPECT_FALSE(window.mousepressed({30, 470}, 2));
  EXPECT_TRUE(window.mousepressed({30, 470}, 1));
  EXPECT_TRUE(window.isFocused());
  EXPECT_FALSE(window.mousepressed({630, 10}, 1));
  EXPECT_FALSE(window.isFocused());
}

TEST_F(ChatWindow, TheGripMakesRoomForMoreLinesWithoutAFocus) {
  drawn();
  const double top = ChatLayout({{640, 480}}, ChatOverlay::DEFAULT_LINES).bounds.y;
  EXPECT_FALSE(window.mousemoved({30, top}));
  // The grip is caught 2 below the top edge and moved to 43 above it, so it travels 45, which is
  // three lines of 15. The new edge lies at top - 45, and the wheel finds it between 46 and 44.
  EXPECT_TRUE(window.mousepressed({30, top + 2}, 1));
  EXPECT_TRUE(window.mousemoved({30, top - 43}));
  EXPECT_TRUE(window.mousereleased());
  EXPECT_FALSE(window.mousereleased());
  EXPECT_FALSE(window.isFocused());
  drawn();
  EXPECT_FALSE(window.wheelmoved(1, {30, top - 46}));
  EXPECT_TRUE(window.wheelmoved(1, {30, top - 44}));
}

TEST_F(ChatWindow, ScrollsByKeysWheelAndFingerAndNeverPastAnEnd) {
  for (int line = 1; line <= 12; line++) client.history().pushLocal("line " + std::to_string(line));
  const PixelData newest = drawn();
  const Point inside{30, 430};
  window.wheelmoved(1, inside);
  const PixelData twoUp = drawn();
  EXPECT_FALSE(samePixels(twoUp, newest));
  window.wheelmoved(-1, inside);
  EXPECT_TRUE(samePixels(drawn(), newest));

  EXPECT_TRUE(window.touchpressed(3, inside));
  EXPECT_FALSE(window.touchmoved(4, {30, 500}));
  // From 430 to 461 is 31, two lines of 15 and a small rest, which is as far as one notch of the
  // wheel goes.
  EXPECT_TRUE(window.touchmoved(3, {30, 461}));
  EXPECT_TRUE(window.touchreleased(3));
  EXPECT_FALSE(window.isFocused()) << "it was no tap";
  EXPECT_TRUE(samePixels(drawn(), twoUp));

  const auto turn = [&](const char* key, int pages) {  // drawn without the focus, whose caret blinks
    window.focus();
    for (int page = 0; page < pages; page++) window.keypressed(key);
    window.blur();
    return drawn();
  };
  const PixelData oldest = turn("pageup", 9);
  EXPECT_FALSE(samePixels(oldest, newest));
  EXPECT_TRUE(samePixels(turn("pageup", 1), oldest));
  // Two pages lead back to the newest line only if the pages turned beyond the oldest one were not
  // counted.
  EXPECT_TRUE(samePixels(turn("pagedown", 2), newest));
}

TEST_F(ChatWindow, ATapOnSendSubmitsAndADragFromThereDoesNot) {
  const ChatArea panel{{640, 576}, Kind::headset};
  EXPECT_FALSE(window.vrPoint({0.5, 0.9}));
  drawn(panel);
  const auto text = window.vrPoint({0.1, 0.9});
  ASSERT_TRUE(text && text->inside);
  EXPECT_FALSE(window.vrPoint({0.5, -1})->inside);
  EXPECT_EQ(window.vrPoint({2, 2})->x, 639);
  window.touchpressed(1, *text);
  EXPECT_TRUE(window.touchreleased(1));
  EXPECT_TRUE(window.isFocused());
  type("/friend Bo");
  drawn(panel);
  const Point send{580, 540};
  window.touchpressed(1, send);
  // Moving 9 to the left makes a drag of the touch, so letting go submits nothing.
  window.touchmoved(1, {send.x - 9, send.y});
  window.touchreleased(1);
  window.touchpressed(1, send);
  EXPECT_TRUE(window.touchcancelled());
  EXPECT_FALSE(window.touchreleased(1));
  EXPECT_EQ(asked, "");
  window.touchpressed(1, send);
  window.touchreleased(1);
  EXPECT_EQ(asked, "Bo;");
}

// The first press of t gives the focus, and the letter that follows it is dropped. The later
// presses find the focus there already, so "/friend ", "t" and "T" are typed as they are and the
// request names "tT".
TEST_F(ChatWindow, TheHotkeysOwnLetterIsNotTyped) {
  for (const char* typed : {"t", "/friend ", "t", "T"}) {
    window.keypressed("t");
    type(typed);
    window.keyreleased("t");
  }
  window.keypressed("return");
  EXPECT_EQ(asked, "tT;");
}

TEST_F(ChatWindow, AnswersWhatNeedsNoServiceAndKeepsWhatWasRefused) {
  ChatInput input(client, social);
  // A refused line stays in the input, so it has to be erased before the next one is typed.
  const auto enter = [&](const std::string& line) {
    while (!input.text().empty()) input.erase();
    input.type(line);
    return input.submit();
  };
  const struct {
    const char *line, *notice;
  } refused[]{{"hello", "Chat is not connected."},
              {"/dance", "Unknown command: /dance"},
              {"/friend nobody", "Friend request could not be sent. Please try again."}};
  for (const auto& [line, notice] : refused) {
    EXPECT_FALSE(enter(line));
    EXPECT_EQ(latestNotice(), notice);
    EXPECT_EQ(input.text(), line);
  }
  for (const char* line : {"/who", "/help", "/friends", " "}) {
    EXPECT_TRUE(enter(line)) << line;
    EXPECT_EQ(input.text(), "");
  }
  // This is the last line of the help; the friend list and the blank line entered after it have
  // added no notice.
  EXPECT_EQ(latestNotice(), "/who - who is online");
  admitted = false;
  EXPECT_FALSE(enter("/friends"));
  EXPECT_EQ(latestNotice(), "Friend commands are not available while offline.");
}

TEST_F(ChatWindow, ALineIsLimitedInBytesAndCutBetweenCharacters) {
  ChatInput input(client, social);
  input.type(std::string(398, 'x'));
  // This character takes three bytes and would make 401, so it is left out whole. The next one
  // takes two and fills the line to exactly 400; erasing removes both of its bytes at once.
  input.type("\u3042");
  EXPECT_EQ(input.text().size(), 398);
  input.type("\u00e9");
  EXPECT_EQ(input.text().size(), ChatInput::MAX_INPUT_BYTES);
  input.erase();
  EXPECT_EQ(input.text().size(), 398);
  input.type("\r\n");
  EXPECT_EQ(input.text().size(), 398);
}

}  // namespace
}  // namespace kirvane::online
