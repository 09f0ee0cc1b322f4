// The people along the roads from the home town to the mountain.
#include "story/Gifts.h"
#include "story/Talks.h"

namespace kirvane {

// The order protects the player's money: it is checked before the fish is given and taken only
// after giving has succeeded, so a full party costs nothing. With 499 the script goes to too poor.
// The flag then makes the sale happen once, and later talks lead to the refusal of refunds.
static Table fishSalesman() {
  constexpr int PRICE = 500;
  return rows({
      {"check_flag", "EVENT_FISH_BOUGHT"},
      {"jump_if_true", "sold"},
      {"text_opts", Table::make({{"money"_n, true}})},
      {"ask", "_CorrieSalesmanText"},
      {"jump_if_false", "declined"},
      {"check_money", PRICE},
      {"jump_if_false", "too poor"},
      {"give_kirvane", "FINNOCK", 5},
      {"jump_if_false", "no room"},
      {"take_money", PRICE},
      {"set_flag", "EVENT_FISH_BOUGHT"},
      {"text_sound", "Get_Item1"},
      {"show_text", "_MonsterReceivedText", Table::make({{"RAM"_n, true}})},
      {"jump", "end"},

      {"label", "sold"},
      {"show_text", "_CorrieSalesmanNoRefundsText"},
      {"jump", "end"},

      {"label", "declined"},
      {"show_text", "_CorrieSalesmanDeclinedText"},
      {"jump", "end"},

      {"label", "too poor"},
      {"show_text", "_CorrieSalesmanNoMoneyText"},
      {"jump", "end"},

      {"label", "no room"},
      {"show_text", "_NoRoomForMonsterText"},
  });
}

void addHomeRoads() {
  // EVENT_SAMPLE_GIVEN ties the gift to its later text: once the sample has been handed over, the
  // sampler has other words.
  PlaceScripts("CRESS_LANE")
      .talk("TEXT_CRESS_LANE_SAMPLER", gift({.flag = "EVENT_SAMPLE_GIVEN",
                                             .item = "POTION",
                                             .pre = "_CressLaneSamplerText",
                                             .received = "_GiftReceivedText",
                                             .noRoom = "_GiftNoRoomText",
                                             .already = "_CressLaneSamplerLaterText"}));
  // The trade's number appears in both arguments, 2 and EVENT_TRADE_2_MADE. They should be changed
  // together, or the flag would record a different trade.
  PlaceScripts("FERN_ROAD_TRADE_HOUSE")
      .talk("TEXT_FERN_HOUSE_SCIENTIST", plainLine("_FernHouseScientistText"))
      .talk("TEXT_FERN_HOUSE_TRADER", inGameTrade(2, "EVENT_TRADE_2_MADE"));
  PlaceScripts("FERN_GATE").talk("TEXT_FERN_GATE_AIDE", aide(10, "HM_FLASH", "_FernGateAideText"));
  PlaceScripts("CORRIE_VOSKCENTER").talk("TEXT_CORRIE_SALESMAN", fishSalesman());
}

}  // namespace kirvane
