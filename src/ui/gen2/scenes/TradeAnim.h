#pragma once
#include <span>

#include "host/Geometry.h"
#include "kirvane/gen2/NpcTrade.h"

namespace kirvane::gen2 {

// What the trade's animation tells of one of the two monsters.
struct TradeAnimRecord {
  std::string species, name;
  int dex;
  std::string senderName, otName;
  int id;
  bool shiny;
  StatBlock dvs;
  Value glyphidLetter;
};

struct TradeBeat {
  enum Cue { none, show_give, poof, bulge, give_sfx, clear, get_sfx, tube, drop, show_get };
  struct Pan {
    int start, step;
  };
  std::string_view id;
  int frames;
  Cue cue = none;              // on its first frame
  std::optional<Pan> pan{};    // along the cable, from the player's console
  const char* text = nullptr;  // the label of the line that it prints
};

// The script and the clock of a trade inside the game. It draws nothing: see TradeScene. `t` counts the frames of a
// beat from 0, and a scroll moves its picture to the left.
struct TradeAnim {
  static constexpr int TOTAL = 2245;
  static constexpr int SCROLL_STEP = 4, PAN_STEP = 2, GIVEMON_SCROLL = 136, TUBE_SCROLL = 160, PAN_TOTAL = 256;
  static const std::span<const TradeBeat> SCRIPT;

  struct Moment {
    const TradeBeat& beat;
    int offset;
    int position;  // in the script, from 1
  };
  static Moment beatAt(int frame);  // after the end, the last beat's end
  static std::optional<int> startOf(std::string_view id);

  static int givemonOffset(int t);
  static int tubeOffset(std::string_view id, int t);
  static std::optional<int> pan(std::string_view id, int t);
  static std::optional<Point> tubeIcon(std::string_view id, int t);

  // Of the one that has left and the one that has come.
  static std::array<TradeAnimRecord, 2> records(const Table& data, const Save& save, const NpcTradeRow& row,
                                                const Monster& given, const Monster& received);
};

}  // namespace kirvane::gen2
