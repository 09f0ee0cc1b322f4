/*
 * Works the online menus with buttons and compares their rows as text. meet sends a snapshot of
 * who is near, open pushes a screen by its name, press plays a string of buttons, and shown reads
 * whatever is then on top. What the menus ask of the server is read from the lines sent. As no
 * server answers by itself, a request stays pending until the test changes the fence.
 */
#include "OnlineGame.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "online/menus/OnlineMenus.h"
#include "ui/Screens.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

using testing::AllOf;
using testing::HasSubstr;

class OnlineMenus : public OnlineGame {
 protected:
  OnlineMenus() {
    // Makes the screens known by name, without which open could not find them.
    provideMenus();
    game.save().set("bagOrder"_n, {});
  }
  // Others in sight of the player, who stands at 5, 6.
  void meet(const std::string& others) {
    const std::string own = "{'player_id':1,'ack_seq':0,'x':5,'y':6,'facing':'down','mode':'world'}";
    // The tick goes up with each snapshot, starting above the 100 of WELCOME. The list of players
    // replaces the one before, so meet("") leaves the player alone.
    ASSERT_EQ(tell("{'type':'snapshot','world':'w','zone':'WISKET_TOWN','shard':'s','route_epoch':1,'server_tick':" +
                   std::to_string(++tick) + ",'players':[" + own + others + "]}"),
              "");
  }
  // Starts with a comma, as it follows the player's own entry. All stand in row 6, so the distance
  // is the difference in x from 5. Whoever gives more must give the mode too.
  static std::string player(int id, int x, const std::string& more = "'mode':'world'") {
    return formatText(",{'player_id':%d,'x':%d,'y':6,'facing':'down',%s}", id, x, more);
  }
  void open(const std::string& id, const Values& arguments = {}) { Screens::push(game, id, arguments); }
  static std::string said(const Value& line) { return line.text(); }
  // Does nothing where no box is on top, so a test checks shown first.
  void read() {
    while (objectOf<TextBox>(game.stack().top())) game.press(Button::a, 2);
  }
  // The rows of the list or menu on top, the text of a box, or nothing.
  std::string shown() {
    const Table top = game.stack().top();
    if (const TextBox* box = objectOf<TextBox>(top)) return joinedBy(" ", ListOf<Value>(box->visibleText()), said);
    const ListOf<Table> rows(top.get("items"_n));
    return joinedBy("|", rows, [](const Table& row) {
      const std::string right = row.get("right"_n).text();
      return row.get("label"_n).text() + (right.empty() ? "" : " " + right);
    });
  }
  // A dot lets 120 steps pass, and any letter other than A, B and u is taken for down.
  void press(std::string_view buttons) {
    for (const char button : buttons) {
      if (button == '.') game.step(120);
      if (button != '.')
        game.press(button == 'A'   ? Button::a
                   : button == 'B' ? Button::b
                   : button == 'u' ? Button::up
                                   : Button::down,
                   2);
    }
  }
  Tick tick = 100;
};

constexpr auto FIGHTS = "'mode':'encounter','encounter_id':@";

TEST_F(OnlineMenus, PlayersAreListedByDistance) {
  // Player 3 at distance 18 is listed, and 4 at 19 is not. 5 comes before 6 at the same distance
  // though sent after it, names are cut to 12 characters, and those in a fight are left out.
  meet(player(2, 9, "'mode':'world','player_name':'A NAME OF THIRTY CHARACTERS...'") + player(3, 23) + player(4, 24) +
       player(6, 7) + player(5, 7) + player(7, 6, FIGHTS) + player(8, 12, FIGHTS));
  open("NearbyPlayersMenu");
  EXPECT_EQ(shown(), "PLAYER 5  2|PLAYER 6  2|A NAME OF TH  4|PLAYER 3  18");
  open("NearbyPvpMenu");
  // Duels reach less far: distance 4 is in, 18 is out.
  EXPECT_EQ(shown(), "PLAYER 5  2|PLAYER 6  2|A NAME OF TH  4");
  press("dAdA");
  EXPECT_THAT(sent(), AllOf(HasSubstr("\"target_player_id\":6"), HasSubstr("experimental")));
  open("NearbySpectateMenu");
  // Two players with the same encounter_id make one row.
  EXPECT_EQ(shown(), "PLAYER 7 VS PLAYER 8");
  press("A");
  EXPECT_THAT(sent(), AllOf(HasSubstr("pvp_spectate_join"), HasSubstr(AN_ID)));
  press("A");  // it is closed, and the players' list takes the press
  EXPECT_EQ(shown(), "DUEL|ADD FRIEND|WHISPER|TRADE");
}

TEST_F(OnlineMenus, EachActionLeadsBackToTheListAsItIsNow) {
  meet(player(2, 10, "'mode':'world','player_name':'BO'"));
  open("NearbyPlayersMenu");
  // BO stands at distance 5, just too far for a duel.
  const std::pair<std::string, std::string> actions[] = {
      {"", "Too far away"}, {"d", "Friend request"}, {"dd", "Whisper from here"}, {"ddd", "Trading is not"}};
  for (const auto& [down, line] : actions) {
    press("A" + down + "A.");
    EXPECT_THAT(shown(), HasSubstr(line));
    read();
    EXPECT_EQ(shown(), "BO  5");
  }
  EXPECT_THAT(sent(), HasSubstr("\"player_name\":\"BO\""));
  meet("");
  // A still finds BO in the list drawn before the snapshot; on the way back the list is made anew
  // and is empty.
  press("AB.");
  EXPECT_EQ(shown(), "No other players are nearby.");
}

TEST_F(OnlineMenus, ARefusalIsReadAfterWhatItRefuses) {
  meet(player(2, 10, "'mode':'world','player_name':'BO'"));
  open("NearbyPlayersMenu");
  press("AdA.");
  ASSERT_EQ(tell("{'type':'social_state','ok':false,'code':'gone'}"), "");
  EXPECT_THAT(shown(), HasSubstr("Friend request"));
  read();
  // The refusal came while the box was open and has been waiting. This gives the client its turn
  // without letting time pass.
  client.update(0);
  press(".");
  EXPECT_THAT(shown(), HasSubstr("The friend request"));
}

TEST_F(OnlineMenus, TheSecondGenerationHasOneMenuForDuels) {
  provideDuelsMenu();
  meet(player(2, 6) + player(7, 6, FIGHTS) + player(8, 12, FIGHTS));
  const int before = game.stack().count();
  open("Gen2OnlinePlayersMenu");
  EXPECT_EQ(shown(), "DUEL|WATCH");
  press("A");
  EXPECT_EQ(shown(), "PLAYER 2  1");
  press("BdA");
  EXPECT_EQ(shown(), "PLAYER 7 VS PLAYER 8");
  press("BB");
  EXPECT_EQ(game.stack().count(), before);
}

TEST_F(OnlineMenus, StorageAsksForOneChangeAtATime) {
  open("OnlineBoxMenu");
  EXPECT_EQ(shown(), "DEPOSIT|WITHDRAW|SWAP|RELEASE|CANCEL");
  press("dddA");
  EXPECT_EQ(shown(), "RIPPLIN :L3");
  press("A.A.");  // the question begins on NO
  EXPECT_EQ(sent(), "");
  // Back to the menu and up from RELEASE to SWAP, then the one in storage, 13, and the second of
  // the party, 12.
  press("BuAAdA");
  EXPECT_THAT(sent(),
              AllOf(HasSubstr("pc_transfer"), HasSubstr("\"kirvane_id\":13"), HasSubstr("\"party_kirvane_id\":12")));
  // From SWAP, three down wrap past CANCEL to DEPOSIT, which lists the party.
  press("dddA");
  EXPECT_EQ(shown(), "KINDLET :L9|SPRIGGLE :L5");
  // The swap has had no answer yet, so a second change is turned away and nothing is sent.
  press("A.");
  EXPECT_EQ(shown(), "The shared PC is still processing.");
  EXPECT_EQ(sent(), "");
}

TEST_F(OnlineMenus, AShopSellsWhatHasAPriceAndIsPaidByTheServer) {
  // NOTHING and TOWN_MAP get no row, as neither has a price to sell at.
  open("OnlineShopMenu", {Table::list({"POTION", "NOTHING", "TOWN_MAP", "VOSK_BALL"}), {}, true});
  EXPECT_EQ(shown(), "BUY|SELL|QUIT");
  press("A");
  EXPECT_EQ(shown(), "POTION ¥160|VOSK BALL ¥150");
  // Down from a quantity of 1 wraps to the most that can be paid for: 3000 / 160 gives 18.
  press("AdA.A.");
  EXPECT_THAT(sent(), AllOf(HasSubstr("shop_purchase"), HasSubstr("\"quantity\":18")));
  const auto footer = [&] { return game.stack().top().get("footer"_n).text(); };
  EXPECT_EQ(footer(), "Contacting the\nQuenvik shop...");
  press("A");
  EXPECT_EQ(footer(), "The shop is still\nprocessing.");
  // Now the same press sends the purchase again, with its quantity of 18.
  client.fence().mutation->retryable = true;
  press("A");
  EXPECT_THAT(sent(), AllOf(HasSubstr("shop_purchase"), HasSubstr("\"quantity\":18")));
  press("BdA");
  // The bag is still that of WELCOME, for the 18 potions count only once the server has answered.
  EXPECT_EQ(shown(), "POTION x3|VOSK BALL x5");
  // A sale waits for the purchase as well, since both go through the one fence.
  press("A");
  EXPECT_EQ(footer(), "The shop is still\nprocessing.");
  client.fence().mutation.reset();
  press("AA.A.");
  EXPECT_THAT(sent(), AllOf(HasSubstr("shop_sale"), HasSubstr("\"quantity\":1")));
  EXPECT_EQ(shown(), "BUY|SELL|QUIT");
}

}  // namespace
}  // namespace kirvane::online
