/*
 * Holds the trade's animation as a list of timed beats and answers, for a frame count, which beat
 * runs and where its pictures stand. The clock is nothing but the list's order and lengths, which
 * beatAt and startOf add up at each call. The other functions turn the frames of a beat into
 * pixels, and keep no state. Apart from the clock, records gathers the names and numbers that are
 * shown of the two monsters.
 */
#include "ui/gen2/scenes/TradeAnim.h"

#include <algorithm>

namespace kirvane::gen2 {

namespace {

constexpr TradeBeat::Pan outwardsFrom(int start) {
  return {start, TradeAnim::PAN_STEP};
}
constexpr TradeBeat::Pan homewardsFrom(int start) {
  return {start, -TradeAnim::PAN_STEP};
}
constexpr TradeBeat::Pan AT_HOME{0, 0}, AT_THE_PARTNERS{TradeAnim::PAN_TOTAL, 0};

// The lengths add up to TradeAnim::TOTAL, so a change in one needs a change in the other. The pans
// have to join: 40 frames of 2 pixels lead from 0 to 80, where send_pan_b starts, and 48 from 160
// to 256. TradeScene looks beats up by these ids.
constexpr TradeBeat TRADE_BEATS[] = {
    {"givemon_scroll", 34, TradeBeat::show_give},
    {"givemon_hold", 80},
    {"tube_in", 40, TradeBeat::poof},
    {"tube_hold", 80},
    {"ball_rock", 64},
    {"bulge", 128, TradeBeat::bulge},
    {"send_pan_a", 40, TradeBeat::give_sfx, outwardsFrom(0)},
    {.id = "send_pan_b", .frames = 40, .pan = outwardsFrom(80)},
    {.id = "send_pan_c", .frames = 48, .pan = outwardsFrom(160)},
    {.id = "send_wait", .frames = 92, .pan = AT_THE_PARTNERS},
    {.id = "send_hold", .frames = 128, .pan = AT_THE_PARTNERS},
    {"sent_blank", 189, TradeBeat::clear},
    {.id = "sent_text", .frames = 208, .text = "_TradeWasSentText"},
    {.id = "ot_sends_a", .frames = 80, .text = "_TradeForYoursText"},
    {.id = "ot_sends_b", .frames = 94, .text = "_TradeSendsText"},
    {.id = "farewell_a", .frames = 80, .text = "_TradeBidsFarewellText"},
    {.id = "farewell_b", .frames = 80, .text = "_TradeMonFarewellText"},
    {"get_wait", 92, TradeBeat::get_sfx, AT_THE_PARTNERS},
    {.id = "get_pan_a", .frames = 40, .pan = homewardsFrom(256)},
    {.id = "get_pan_b", .frames = 40, .pan = homewardsFrom(176)},
    {.id = "get_pan_c", .frames = 48, .pan = homewardsFrom(96)},
    {.id = "get_hold", .frames = 128, .pan = AT_HOME},
    {"tube_in2", 40, TradeBeat::tube},
    {"tube_hold2", 80},
    {"tube_out", 40, TradeBeat::drop},
    {"ball_wait", 56},
    {"getmon_poof", 16, TradeBeat::show_get},
    {"getmon_hold", 80},
    {.id = "take_care", .frames = 80, .text = "_TradeTakeGoodCareText"},
};

TradeAnimRecord tradeRecordOf(const Table& data, const std::string& species, const Monster& monster,
                              const std::string& sender, const std::string& owner, int id) {
  const Species record = Species::of(data, species);
  return {.species = species,
          .name = record.name().value_or(species.empty() ? "?" : species),
          .dex = record.get("dex"_n).integer(),
          .senderName = sender,
          .otName = owner,
          .id = id,
          .shiny = monster.shiny(),
          .dvs = monster.dvs(),
          .glyphidLetter = monster.glyphidLetter()};
}

}  // namespace

const std::span<const TradeBeat> TradeAnim::SCRIPT = TRADE_BEATS;

TradeAnim::Moment TradeAnim::beatAt(int frame) {
  // A frame below 0 counts as 0. Frame 40 is 6 past the 34 of givemon_scroll, which gives
  // givemon_hold, offset 6, position 2.
  int offset = std::max(frame, 0), position = 1;
  for (const TradeBeat& beat : SCRIPT) {
    if (offset < beat.frames) return {beat, offset, position};
    offset -= beat.frames, position++;
  }
  // The loop leaves position one too high. The offset is the beat's full length and not 0, so the
  // end isn't taken for the start of a beat.
  return {SCRIPT.back(), SCRIPT.back().frames, position - 1};
}

std::optional<int> TradeAnim::startOf(std::string_view id) {
  // For tube_in that is 34 + 80 = 114.
  int start = 0;
  for (const TradeBeat& beat : SCRIPT) {
    if (beat.id == id) return start;
    start += beat.frames;
  }
  return std::nullopt;
}

int TradeAnim::givemonOffset(int t) {
  // It reaches 0 after 136 / 4 = 34 frames, the length of givemon_scroll, and stays there, so t
  // may run on into the next beat.
  return std::max(0, GIVEMON_SCROLL - SCROLL_STEP * t);
}

int TradeAnim::tubeOffset(std::string_view id, int t) {
  // Either way takes 160 / 4 = 40 frames. Only tube_out moves away from 0.
  return id == "tube_out" ? std::min(TUBE_SCROLL, SCROLL_STEP * t) : std::max(0, TUBE_SCROLL - SCROLL_STEP * t);
}

std::optional<int> TradeAnim::pan(std::string_view id, int t) {
  const auto beat = std::ranges::find(SCRIPT, id, &TradeBeat::id);
  // A beat that stands still on the cable has a pan with step 0. One without any pan doesn't show
  // the cable.
  if (beat == SCRIPT.end() || !beat->pan) return std::nullopt;
  return std::clamp(beat->pan->start + beat->pan->step * t, 0, PAN_TOTAL);
}

// Along the cable's last bend, a pixel a frame.
std::optional<Point> TradeAnim::tubeIcon(std::string_view id, int t) {
  static constexpr int ACROSS = 60, DOWN = 32;
  const auto after = [](int way) {
    return Point{80.0 + std::clamp(way, 0, ACROSS), 28.0 + std::clamp(way - ACROSS, 0, DOWN)};
  };
  // Its 92 frames are ACROSS + DOWN: t 60 is at (140, 28), and t 70 at (140, 38). get_wait takes
  // the same way back.
  if (id == "send_wait") return after(t);
  if (id == "get_wait") return after(ACROSS + DOWN - std::max(t, 0));
  const auto beat = std::ranges::find(SCRIPT, id, &TradeBeat::id);
  // While the view moves, the icon keeps its place on the screen at (80, 28). In send_hold and
  // get_hold there is none.
  return beat != SCRIPT.end() && beat->pan && beat->pan->step != 0 ? std::optional(after(0)) : std::nullopt;
}

std::array<TradeAnimRecord, 2> TradeAnim::records(const Table& data, const Save& save, const NpcTradeRow& row,
                                                  const Monster& given, const Monster& received) {
  const std::string player = save.player().name().value_or("ORVO");
  const std::string partner = row.otName().value_or(received.otName().value_or("?"));
  // The given monster's own trainer goes before the player, who need not be the one it first
  // belonged to.
  return {tradeRecordOf(data, given.species(), given, player, given.otName().value_or(given.ot().value_or(player)),
                        given.otId().value_or(save.player().id().value_or(0))),
          tradeRecordOf(data, received.species().empty() ? row.offered() : received.species(), received, partner,
                        partner, received.otId().value_or(row.otId().value_or(0)))};
}

}  // namespace kirvane::gen2
