#pragma once
#include "save/battery/Layout.h"

// The flags of the story that a battery save does not simply number. The cartridge's builder knows them as well.
namespace kirvane::battery {

// These have a bit of their own, outside the event flags.
struct NamedFlag {
  const char* name;
  Field field;
  int bit;
};
constexpr NamedFlag NAMED_FLAGS[] = {
    {"EVENT_GOT_OLD_ROD", OFFSETS.statusFlags1, 3},   {"EVENT_GOT_GOOD_ROD", OFFSETS.statusFlags1, 4},
    {"EVENT_GOT_SUPER_ROD", OFFSETS.statusFlags1, 5}, {"EVENT_GUARDS_HAVE_DRUNK", OFFSETS.statusFlags1, 6},
    {"EVENT_GOT_BERGAMUT", OFFSETS.statusFlags4, 0},  {"EVENT_LEAGUE_STARTED", OFFSETS.leagueFlags, 1},
    {"EVENT_TRADE_1_MADE", OFFSETS.tradeFlags, 0},    {"EVENT_TRADE_2_MADE", OFFSETS.tradeFlags, 1},
    {"EVENT_TRADE_4_MADE", OFFSETS.tradeFlags, 3},    {"EVENT_TRADE_5_MADE", OFFSETS.tradeFlags, 4},
    {"EVENT_TRADE_6_MADE", OFFSETS.tradeFlags, 5},    {"EVENT_TRADE_7_MADE", OFFSETS.tradeFlags, 6},
    {"EVENT_TRADE_8_MADE", OFFSETS.tradeFlags, 7},    {"EVENT_TRADE_9_MADE", OFFSETS.tradeFlags, 8},
    {"EVENT_TRADE_10_MADE", OFFSETS.tradeFlags, 9}};

// One event has two names.
constexpr const char *VOUCHER_IN_SCRIPTS = "EVENT_GOT_BIKE_VOUCHER", *VOUCHER_IN_TABLE = "EVENT_BIKE_VOUCHER_RECEIVED";

}  // namespace kirvane::battery
