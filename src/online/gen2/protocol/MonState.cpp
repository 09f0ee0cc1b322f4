/*
 * Turns the private record of one party member into a MonState and raises an error when a value,
 * or a combination of values, breaks a rule. readMonState takes the readiness flag, species and
 * level first, and then a schema for the rest that is built once. The flag decides whether moves
 * and exact HP must be there or must not, so it has to be read before them. In the same way the
 * status comes before its turns and its toxic counter.
 */
#include "online/gen2/protocol/MonStateReader.h"
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int HIGHEST_MOVE = 251, MOST_EXPERIENCE = 2000000, MOST_HP = 999, HIGHEST_STAT_EXP = 65535;

// "private Kirvane ...", with a text of its own above the bound.
Whole<int> monNumber(const std::string& name, int low, int high, const std::string& subject = "") {
  // The label goes with the lower bound, and a subject takes its place above the upper one. A
  // happiness of 256 gives "private Kirvane happiness is invalid", and 4 PP Ups give "private
  // Kirvane move PP Ups are invalid".
  const std::string label = "private Kirvane " + name;
  return integer(label, low).atMost(high, subject.empty() ? label + " is invalid" : "private Kirvane " + subject);
}

// Adds a field from 0 to most for each listed stat. Above the bound the text names the kind alone,
// so an attack DV of 16 gives "private Kirvane DV is invalid".
template <class S>
Schema<S> withStats(Schema<S> schema, std::initializer_list<std::pair<Name, int S::*>> stats, const std::string& kind,
                    int most) {
  for (const auto& [name, member] : stats)
    schema = std::move(schema).field(name, member,
                                     monNumber(std::string(name.text()) + " " + kind, 0, most, kind + " is invalid"));
  return schema;
}

Schema<MonState::Move> knownMove() {
  using M = MonState::Move;
  return Schema<M>::exact("Gen 2 private Kirvane move")
      .field("move_id"_n, &M::moveId, monNumber("move id", 1, HIGHEST_MOVE))
      .field("pp"_n, &M::pp, monNumber("move PP", 0, 255))
      .field("pp_ups"_n, &M::ppUps, monNumber("move PP Ups", 0, 3, "move PP Ups are invalid"));
}

void readMoves(MonState& state, const Value& list) {
  static const auto move = knownMove();
  // The moves read so far come in as before, so the second of two moves with the same id is the
  // one that is refused.
  const auto isNew = [](const std::vector<MonState::Move>& before, const MonState::Move& next) {
    require(std::ranges::count(before, next.moveId, &MonState::Move::moveId) == 0,
            "private Kirvane move id is invalid");
  };
  const std::string label = "Gen 2 private Kirvane moves";
  const Table moves = denseList(list, MOVE_SLOTS, label + " must be a bounded list", label + " must be a dense list");
  // Works in both directions: a ready state needs at least one move, and one that isn't ready must
  // have none.
  require((moves.length() > 0) == state.runtimeReady, "private Kirvane move readiness is invalid");
  state.moves = listInTurn(label, MOVE_SLOTS, std::cref(move), isNew)(list);
}

void checkHp(const MonState& state) {
  // Without exact HP there is nothing to compare with, and value() on an empty optional would
  // throw.
  if (!state.runtimeReady) return;
  // Rounds to the nearest percent, halves going up: 2 of 3 HP give (400 + 3) / 6 = 67. 1 of 999
  // gives 1199 / 1998 = 0, so 0 percent can go with HP that are left. The maximum is at least 1,
  // which keeps the divisor from being 0.
  const int percent = (state.currentHp.value() * 200 + state.maxHp.value()) / (2 * state.maxHp.value());
  require(state.hpPercent == percent, "private Kirvane HP percent conflicts with exact HP");
}

Schema<MonState> exactHp() {
  using M = MonState;
  constexpr auto BAD_MOST = "private Kirvane maximum HP is invalid";
  return Schema<M>::open()
      .field("current_hp"_n, &M::currentHp, monNumber("current HP", 0, MOST_HP))
      .field("max_hp"_n, &M::maxHp, monNumber("maximum HP", 1, MOST_HP))
      .check([](const M& state) { return state.maxHp >= state.currentHp; }, BAD_MOST)
      .then(&checkHp);
}

Schema<MonState> hiddenHp() {
  constexpr auto SHOWN = "private Kirvane provisional HP must be hidden";
  return Schema<MonState>::open()
      .expect("current_hp"_n, exactFlag(false, SHOWN))
      .expect("max_hp"_n, exactFlag(false, SHOWN));
}

Schema<MonState> condition() {
  using M = MonState;
  // What is allowed depends on the status, so this member has to be read after it: Toxic needs a
  // count from 1 to 15, and another status needs false.
  const auto toxicCounter = [counter = monNumber("toxic counter", 1, 15)](M& state, const Value& value) {
    if (state.status == Ailment::toxic)
      state.toxicCounter = counter(value);
    else
      require(value.isFalse(), state.status == Ailment::sleep ? "private Kirvane sleep state is invalid"
                                                              : "private Kirvane toxic counter requires Toxic");
  };
  // The two checks together tie the turns to sleep: sleep with 0 turns is refused, and so are 3
  // turns with another status.
  return Schema<M>::open()
      .field("status"_n, &M::status, ailmentOrFalse("private Kirvane status is invalid"))
      .field("status_turns"_n, &M::statusTurns, monNumber("status turns", 0, 7, "status turns are invalid"))
      .check([](const M& state) { return state.status != Ailment::sleep || state.statusTurns > 0; },
             "private Kirvane sleep state is invalid")
      .check([](const M& state) { return state.status == Ailment::sleep || state.statusTurns == 0; },
             "private Kirvane status turns require sleep")
      .custom("toxic_counter"_n, toxicCounter);
}

Schema<MonState> monState() {
  using M = MonState;
  constexpr auto BAD_OWNERSHIP = "private Kirvane ownership state is invalid";
  // hp_percent has to come before the HP schemas, since checkHp reads it. Where orFalse is used,
  // false stands for none. An OT id of 0 is therefore a number like others, while a held item of 0
  // is refused.
  return Schema<M>::open()
      .field("experience"_n, &M::experience, monNumber("experience", 0, MOST_EXPERIENCE))
      .field("dvs"_n, &M::dvs,
             withStats<M::Dvs>(Schema<M::Dvs>::exact("Gen 2 private Kirvane DVs"),
                               {{"attack"_n, &M::Dvs::attack},
                                {"defense"_n, &M::Dvs::defense},
                                {"special"_n, &M::Dvs::special},
                                {"speed"_n, &M::Dvs::speed}},
                               "DV", 15))
      .field("stat_exp"_n, &M::statExp,
             withStats<M::StatExp>(Schema<M::StatExp>::exact("Gen 2 private Kirvane Stat Exp"),
                                   {{"hp"_n, &M::StatExp::hp},
                                    {"attack"_n, &M::StatExp::attack},
                                    {"defense"_n, &M::StatExp::defense},
                                    {"special"_n, &M::StatExp::special},
                                    {"speed"_n, &M::StatExp::speed}},
                                   "Stat Exp", HIGHEST_STAT_EXP))
      .custom("moves"_n, &readMoves)
      .field("hp_percent"_n, &M::hpPercent, monNumber("HP percent", 0, 100))
      .when([](const M& state) { return state.runtimeReady; }, exactHp(), hiddenHp())
      .also(condition())
      .field("held_item_id"_n, &M::heldItemId, orFalse(monNumber("held item", 1, 255)))
      .field("happiness"_n, &M::happiness, monNumber("happiness", 0, 255))
      .field("voskrus"_n, &M::voskrus, monNumber("Voskrus", 0, 255))
      .field("nickname"_n, &M::nickname, orFalse(shortName("private Kirvane nickname")))
      .field("ot_id"_n, &M::otId, orFalse(monNumber("OT id", 0, 65535)))
      .field("ot_name"_n, &M::otName, orFalse(shortName("private Kirvane OT name")))
      .field("traded"_n, &M::traded, flag(BAD_OWNERSHIP))
      .expect("is_egg"_n, exactFlag(false, BAD_OWNERSHIP))
      .optional("no_evo"_n, &M::noEvo, flag("private Kirvane no_evo marker is invalid"));
}

}  // namespace

MonState readMonState(const Value& record, const PartyMember& member) {
  using M = MonState;
  // Built once, because nothing in it depends on the member. The schema below is made anew for
  // each call, as its checks refer to this call's member.
  static const auto rest = monState();
  return Schema<M>::exact("Gen 2 private Kirvane state")
      .field("runtime_ready"_n, &M::runtimeReady, flag("private Kirvane runtime readiness is invalid"))
      .expect("game_version"_n, oneOf({"orvo"}, "private Kirvane game version is not Orvo"))
      .field("species_id"_n, &M::speciesId, monNumber("state species", 1, HIGHEST_SPECIES))
      .check([&](const M& state) { return state.speciesId == member.speciesId; },
             "private Kirvane state species is invalid")
      .field("level"_n, &M::level, monNumber("state level", 1, HIGHEST_LEVEL))
      .check([&](const M& state) { return state.level == member.level; }, "private Kirvane state level is invalid")
      .also(rest)(record);
}

}  // namespace kirvane::gen2::wire
