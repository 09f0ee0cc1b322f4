#pragma once
#include <variant>

#include "online/wire/Rules.h"

// What a battle's screen shows between two boundaries: what happened, never why.
namespace kirvane::online::presentation {

constexpr int VERSION = 1;
constexpr size_t MAX_EVENTS = 512;

enum class Side { player, enemy };  // as the receiver sees it

struct TextRow {
  int message = 0;  // of the state's messages, from 1
};
struct AnimRow {
  std::optional<std::string> animation;  // without one, only the hit is shown
  Side attacker = Side::player;
  std::optional<Side> target;
  int hitType = 0, shakes = 0;
  std::optional<std::string> ball;
};
struct DrainRow {
  Side side = Side::player;
  int hp = 0;
};
struct WaitRow {
  int frames = 0;
};
struct SwitchRow {
  Side side = Side::player;
  int speciesId = 0;
  std::string speciesKey, name;
  int level = 0, hp = 0, maxHp = 0;
  std::optional<std::string> status;
};
struct FaintRow {
  Side side = Side::player;
};
using Row = std::variant<TextRow, AnimRow, DrainRow, WaitRow, SwitchRow, FaintRow>;  // by opcode, from 1

// The rows of a state that has so many messages. Nothing when it carries none: its messages are then shown in turn.
std::optional<std::vector<Row>> validatePresentation(const Table& state, size_t messages);

// For whoever makes rows from a battle of the engine.
std::optional<Side> sideFor(const Table& battle, const Table& battler);
std::optional<SwitchRow> switchEvent(const Table& data, Side side, const Table& battler);
std::vector<Row> mirror(std::vector<Row> rows);  // as the other duellist sees them

}  // namespace kirvane::online::presentation
