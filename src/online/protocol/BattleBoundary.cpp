/*
 * Reads the server's battle messages into a `BattleBoundary`, for a fighter and for a spectator,
 * with schemas put together from small parts. A fighter's message goes through its envelope, the
 * view of the fighters, then the rules for a duel or for another battle, and last the outcome. The
 * steps depend on their order, since later conditions look at `kind`, `revision` and `pvp` as
 * stored by earlier ones. `readWithRows` runs either schema, gives nothing for a stale message and
 * then adds the presentation rows.
 */
#include "online/protocol/BattleBoundary.h"

#include "base/Record.h"
#include "base/text/Json.h"
#include "online/protocol/Evolutions.h"
#include "online/protocol/Wording.h"

namespace kirvane::online {

namespace {

using Boundary = BattleBoundary;
using BoundaryFields = Schema<BattleBoundary>;

// Must stand in the order of `BattleBoundary::Kind`, because `spectatorsView` uses the kind's
// number as an index here. A new kind needs its word at the same place.
constexpr std::string_view BOUNDARY_KINDS[] = {"command", "choice", "complete", "rejected", "replacement"};
constexpr size_t MESSAGE_BYTES = 1000;
constexpr int HIGHEST_SHOWN = 65535;  // of a level, HP or PP: what a screen can reckon with

// A number that passes unchecked is kept only where a screen can use it.
Rule<std::optional<int>> countIfAny() {
  // The result may be empty: 70000 is over the limit and leaves the field without a value instead
  // of refusing the message.
  return ifSound(whole(0, HIGHEST_SHOWN, ""));
}

// Takes a schema and gives it back extended, so that the open schema of a fighter and the exact
// one of a spectator share these fields. HP has no upper limit of its own; the last check holds it
// to `max_hp`, and so to 65535. HP may be 0 but `max_hp` may not, so a share of it can be computed
// without dividing by zero.
Schema<BattleMon> withMonFields(Schema<BattleMon> schema) {
  using M = BattleMon;
  return std::move(schema)
      .field("species_id"_n, &M::speciesId,
             integer("battle species id", 1).atMost(HIGHEST_SPECIES, "battle species exceeds Gen 1"))
      .optional("species_key"_n, &M::speciesKey, gameKey(32, "battle species key is invalid"))
      .optional("name"_n, &M::name, text(1, 32, "battle Kirvane name is invalid"))
      .optional("status"_n, &M::status, text(1, 8, "battle Kirvane status is invalid"))
      .field("level"_n, &M::level, integer("battle level", 1, HIGHEST_SHOWN))
      .field("hp"_n, &M::hp, integer("battle HP", 0))
      .field("max_hp"_n, &M::maxHp, integer("battle max HP", 1, HIGHEST_SHOWN))
      .check([](const M& mon) { return mon.hp <= mon.maxHp; }, "battle HP exceeds maximum");
}

Schema<BattleMon> fighter() {
  return withMonFields(Schema<BattleMon>::open("battle Kirvane must be a table"));
}

Schema<BattleMon> ownFighter() {
  using M = BattleMon::Move;
  // What a player has to act with, slot and PP, is checked strictly, and slot 5 is refused.
  // `move_id` may be left empty, and `disabled` takes the truth of whatever value is there.
  const auto move = Schema<M>::open("battle move slot must be an integer")
                        .field("slot"_n, &M::slot, integer("battle move slot", 1))
                        .field("pp"_n, &M::pp, integer("battle move PP", 0, HIGHEST_SHOWN))
                        .check([](const M& read) { return read.slot <= MOVE_SLOTS; }, "battle move slot exceeds four")
                        .optional("key"_n, &M::key, gameKey(64, "battle move key is invalid"))
                        .field("move_id"_n, &M::moveId, countIfAny())
                        .field("disabled"_n, &M::disabled, std::mem_fn(&Value::truthy));
  return fighter()
      .field("moves"_n, &BattleMon::moves, listOf(move, ANY_SIZE, "player battle moves are missing"))
      .field("party_slot"_n, &BattleMon::partySlot, countIfAny());
}

std::vector<BattleChoice> choicesIn(const Value& list) {
  using C = BattleChoice;
  // Choices are read leniently: the fields have no error texts of their own, and a number out of
  // range is left empty.
  static const auto choice = Schema<C>::open()
                                 .field("kind"_n, &C::kind, textIfAny)
                                 .field("move_key"_n, &C::moveKey, textIfAny)
                                 .field("target_slot"_n, &C::targetSlot, countIfAny())
                                 .field("forget_slot"_n, &C::forgetSlot, countIfAny())
                                 .field("accept"_n, &C::accept, ifSound(flag("")));
  std::vector<C> choices;
  // Absent rows are skipped, so a choice's place in the result can be lower than in the message:
  // with the second of three absent, the third becomes number 1, counted from 0.
  for (const Table& row : ListOf<Table>(list))
    if (!row.absent()) choices.push_back(choice(row));
  return choices;
}

Rule<std::string> encounter(std::string_view expected, std::string failure) {
  // The rule keeps a view of `expected`, not a copy, so it must not outlive the caller's text. If
  // `expected` is no UUID itself, nothing passes.
  return textThat([=](std::string_view id) { return id == expected && isUuid(id); }, std::move(failure));
}

BoundaryFields fightersView(BoundaryFields::Test isStale) {
  using B = Boundary;
  // Built once, while the schema around them is made anew for each message because it holds the
  // caller's stale test. A foe that comes with moves is refused, since they would tell the player
  // what the opponent can do.
  static const auto own = ownFighter(), foe = fighter().forbid("moves"_n, "enemy battle moves must not be disclosed");
  // `dropIf` follows `revision` because the test needs it. The Safari marker is checked here but
  // not stored; `soloFields` looks at it again together with the balls.
  return BoundaryFields::open("battle view is missing")
      .field("revision"_n, &B::revision, integer<int64_t>("battle revision", 1))
      .dropIf(std::move(isStale))
      .optional("player"_n, &B::player, own)
      .optional("enemy"_n, &B::enemy, foe)
      .field("party"_n, &B::party, listOf(own, ANY_SIZE, "battle party is missing"))
      .expect("safari"_n, maybe(flag("battle Safari marker is invalid")))
      .optional("pvp"_n, &B::pvp, flag("battle PvP marker is invalid"))
      .optional("battle_kind"_n, &B::battleKind,
                oneOf({"wild", "trainer", "link"}, "battle presentation kind is invalid"))
      .optional("opponent_name"_n, &B::opponentName, text(1, MAX_NAME_BYTES, "battle opponent name is invalid"))
      .field("detail"_n, &B::detail, textIfAny)
      .field("result"_n, &B::result, textIfAny)
      .field("active_party_slot"_n, &B::activePartySlot, countIfAny());
}

// What a duel must have and lack, and what any other battle must.
BoundaryFields duelFields() {
  using B = Boundary;
  // Goes into the view a second time, after `fightersView` has read it. The opponent's name,
  // optional there, becomes required here. A set `awaiting_replacement` demands the replacement
  // kind, but that kind may come without it, as when the other side is the one to replace.
  constexpr auto DISABLE = "PvP battle must disable bag items and Safari state";
  constexpr auto EXPOSED = "PvP battle exposed persistent evolution state";
  return BoundaryFields::open()
      .within("view"_n, BoundaryFields::open()
                            .expect("items_allowed"_n, exactFlag(false, DISABLE))
                            .expect("safari"_n, exactFlag(false, DISABLE))
                            .present("opponent_name"_n, "PvP opponent name is invalid")
                            .optional("awaiting_replacement"_n, &B::awaitingReplacement,
                                      flag("PvP replacement marker is invalid"))
                            .check([](const B& b) { return !b.awaitingReplacement || b.kind == B::Kind::replacement; },
                                   "a pending replacement needs a replacement boundary")
                            .forbid("safari_balls"_n, "ordinary battle leaked Safari balls")
                            .forbid("evolution_history"_n, EXPOSED))
      .forbid("evolution"_n, EXPOSED);
}

BoundaryFields soloFields() {
  // A step of its own because the count depends on a second key of the view. Unless `safari` is
  // true the count has to be absent, even if it is 0. In a Safari battle it runs from 0 to
  // `MOST_BALLS`.
  const auto balls = [](Boundary& state, const Value& value) {
    const Table view(value);
    const Value count = view.get("safari_balls"_n);
    if (!view.get("safari"_n).isTrue()) return require(count.absent(), "ordinary battle leaked Safari balls");
    state.safariBalls =
        integer("battle Safari balls", 0).atMost(SafariState::MOST_BALLS, "battle Safari balls exceed 30")(count);
  };
  // The replacement kind belongs to duels, so it is refused here before the balls and evolutions
  // are read.
  return BoundaryFields::open()
      .check([](const Boundary& state) { return state.kind != Boundary::Kind::replacement; },
             "only a PvP duel can request a replacement")
      .custom("view"_n, balls)
      .also(evolutionFields());
}

BoundaryFields outcomeFields() {
  using B = Boundary;
  constexpr auto LEAKED = "internal capture persistence leaked into client state";
  constexpr auto BAD_BALANCE = "battle item balance is invalid";
  // Money is required when a battle that is no duel is complete, and forbidden otherwise: a
  // finished wild battle must bring it, while a `command` state or a finished duel that has it is
  // refused. The condition reads `kind` and `pvp`, so this part has to come after the view.
  return BoundaryFields::open()
      .optional("safari"_n, &B::safari, &validateSafariState)
      .forbid("capture"_n, LEAKED)
      .forbid("gen1"_n, LEAKED)
      .forbid("money_lost"_n, "battle state exposed internal top-level blackout money")
      .when([](const B& state) { return state.kind == B::Kind::complete && !state.pvp; },
            BoundaryFields::open().field("money"_n, &B::money, integer("terminal battle money", 0)),
            BoundaryFields::open().forbid("money"_n, "non-settled battle state exposed persistent money"))
      .optional("item_balance"_n, &B::itemBalance,
                Schema<B::ItemBalance>::open(BAD_BALANCE)
                    .field("item_key"_n, &B::ItemBalance::itemKey, gameKey(32, BAD_BALANCE))
                    .field("amount"_n, &B::ItemBalance::amount, integer("battle item balance", 0)))
      .optional("defeated_trainer_id"_n, &B::defeatedTrainerId,
                text(1, 128, "battle defeated trainer id is invalid", isRouteCharacter));
}

BoundaryFields spectatorsView(int64_t previous) {
  using B = Boundary;
  constexpr auto MARKERS = "spectator battle view markers are invalid";
  const auto name = text(1, MAX_NAME_BYTES, "spectator player names are invalid");
  const auto mon = withMonFields(Schema<BattleMon>::exact("spectator Kirvane"));
  // The view repeats the kind as a word, which must be the one the envelope gave. `kind` therefore
  // has to be read before the view.
  const auto boundary = [](B& state, const Value& value) {
    require(value.text() == BOUNDARY_KINDS[static_cast<size_t>(state.kind)], MARKERS);
  };
  // A revision equal to the previous one is stale here, with no exception for rejections. The
  // party must be there as an empty list, which keeps both teams hidden from the spectator. A
  // result is optional until the battle is complete and required then.
  return BoundaryFields::exact("PvP spectator view")
      .field("revision"_n, &B::revision, integer<int64_t>("spectator battle revision", 1))
      .dropIf([=](const B& state) { return state.revision <= previous; })
      .custom("boundary"_n, boundary)
      .field("turn"_n, &B::turn, integer<int64_t>("spectator turn", 0))
      .field("battle_kind"_n, &B::battleKind, oneOf({"link"}, MARKERS))
      .field("pvp"_n, &B::pvp, exactFlag(true, MARKERS))
      .expect("items_allowed"_n, exactFlag(false, MARKERS))
      .expect("spectator"_n, exactFlag(true, MARKERS))
      .expect("safari"_n, exactFlag(false, MARKERS))
      .field("host_name"_n, &B::hostName, name)
      .field("guest_name"_n, &B::guestName, name)
      .field("player"_n, &B::player, mon)
      .field("enemy"_n, &B::enemy, mon)
      .expect("party"_n, listOf(anything, 0, "spectator view disclosed a party"))
      .optional("result"_n, &B::result, oneOf({"win", "lose", "draw"}, "spectator battle result is invalid"))
      .check([](const B& state) { return state.result || state.kind != B::Kind::complete; },
             "completed spectator battle has no result")
      .field("detail"_n, &B::detail, textIfAny);
}

std::optional<Boundary> readWithRows(const BoundaryFields& schema, const Value& message) {
  Boundary state;
  // A stale message ends here, and what has been read of it so far is thrown away with `state`.
  if (!schema.readInto(state, message)) return std::nullopt;
  // Needs the messages to be read already, since the rows are checked against their number.
  state.rows = presentation::validatePresentation(Table(message), state.messages.size());
  return state;
}

}  // namespace

std::optional<BattleBoundary> readBattleState(const Value& message, std::string_view encounterId, int64_t previous,
                                              bool allowSameRevisionRejection) {
  using B = Boundary;
  constexpr auto EXPECTED = "expected an authoritative battle state";
  // These three don't depend on the arguments, so they are built once; the envelope is built for
  // each call because it holds the encounter and the previous revision.
  static const auto duel = duelFields(), solo = soloFields(), outcome = outcomeFields();
  // With 5 as the previous revision, 4 is dropped and 6 is kept. Another 5 is dropped too, unless
  // the caller allows repeats and the kind is `rejected`: a refused command leaves the battle
  // where it was, yet the player has to hear of it.
  const auto isStale = [=](const B& state) {
    const bool mayRepeat = allowSameRevisionRejection && state.kind == B::Kind::rejected;
    return state.revision < previous || (state.revision == previous && !mayRepeat);
  };
  // A true marker at the top needs a true one in the view. An absent or false one passes, and
  // `pvp` keeps the value from the view, which is what chooses between `duel` and `solo`.
  const auto marker = [](B& state, const Value& value) {
    if (value.absent()) return;
    require(!flag("battle top-level PvP marker is invalid")(value) || state.pvp, "battle PvP markers disagree");
  };
  // The order matters: `kind` comes before the view because the stale test reads it, and the view
  // comes before `when` because it sets `pvp`.
  return readWithRows(
      BoundaryFields::open(EXPECTED)
          .expect("type"_n, oneOf({"battle_state"}, EXPECTED))
          .field("encounter_id"_n, &B::encounterId, encounter(encounterId, "battle state belongs to another encounter"))
          .field("kind"_n, &B::kind, word<B::Kind>(BOUNDARY_KINDS, "battle boundary is invalid"))
          .within("view"_n, fightersView(isStale))
          .custom("pvp"_n, marker)
          .field("choices"_n, &B::choices, &choicesIn)
          .when([](const B& state) { return state.pvp; }, duel, solo)
          .also(outcome)
          .optional(
              "messages"_n, &B::messages,
              listOf(text(0, MESSAGE_BYTES, "battle message is invalid"), ANY_SIZE, "battle messages must be a list")),
      message);
}

std::optional<BattleBoundary> readSpectateState(const Value& message, std::string_view encounterId, int64_t previous) {
  using B = Boundary;
  constexpr auto BAD_KIND = "spectator battle boundary is invalid";
  // Spectators get states that wait for a command or end the battle. The other three kinds are
  // known words but are refused here.
  const auto isWatched = [](B::Kind kind) { return kind == B::Kind::command || kind == B::Kind::complete; };
  // The two presentation fields are named with no check on their values here; `readWithRows` has
  // the presentation validated afterwards.
  return readWithRows(
      BoundaryFields::exact("PvP spectator state")
          .expect("type"_n, oneOf({"pvp_spectate_state"}, "expected a PvP spectator state"))
          .field("encounter_id"_n, &B::encounterId,
                 encounter(encounterId, "spectator state belongs to another encounter"))
          .field("kind"_n, &B::kind, where(word<B::Kind>(BOUNDARY_KINDS, BAD_KIND), isWatched, BAD_KIND))
          .optional("initial"_n, &B::initial, exactFlag(true, "spectator initial marker is invalid"))
          .present("view"_n, "spectator battle view is missing")
          .within("view"_n, spectatorsView(previous))
          .field("messages"_n, &B::messages,
                 listOf(text(0, MESSAGE_BYTES, "spectator battle message is invalid"), ANY_SIZE,
                        "spectator messages must be a list"))
          .expect("presentation_version"_n, anything)
          .expect("presentation_events"_n, anything),
      message);
}

std::string comparableView(const Table& message) {
  // Leaves out `boundary` and `detail`, so two views that differ in nothing else give the same
  // text. The revision stays in, so views of revisions 4 and 5 compare as different.
  Table view = Table::make();
  for (const auto& [key, value] : message.table("view"_n).entries())
    if (key.text() != "boundary" && key.text() != "detail") view.set(key, value);
  return Json::encode(view);
}

}  // namespace kirvane::online
