/*
 * Reads the story, league and day care records and refuses those that contradict themselves. Story
 * and league are plain field checks. The day care is read in two stages: its active flag decides
 * whether boarderIn must find a boarder whose level and fee agree with each other, or whether the
 * fields of a boarder must be missing. The schemas fill the object from top to bottom, and later
 * steps use what earlier ones stored, so their order matters.
 */
#include "online/protocol/StoryState.h"

#include "base/text/Json.h"
#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

constexpr size_t MOST_MARKS = 4096, MOST_BADGES = 64;

// Both the size limit and the wording depend on the map, so each caller passes its own; a value
// that isn't a flag fails just as a bad key does.
Rule<StoryState::Marks> validateBooleanMap(const std::string& label, size_t most) {
  const std::string invalid = label + " is invalid";
  return mapOf(text(1, 128, invalid, isRouteCharacter), flag(invalid), most, label + " must be an object", invalid);
}

// Takes the whole day care record, since the deposit level, projected level and fee stand beside
// the kirvane table and not in it.
DaycareState::Boarder boarderIn(const Table& record) {
  using B = DaycareState::Boarder;
  constexpr auto INVALID = "active Day Care state is invalid";
  constexpr int FEE_A_LEVEL = 100;
  // Needs species_id to have been read already. The projected level is taken from the inner state
  // here, and the outer projected_level is only compared with it afterwards.
  const auto state = [=](B& boarder, const Value& gen1) {
    require(Table(gen1).get("species_id"_n).is(boarder.speciesId), INVALID);
    boarder.projectedLevel = whole(1, HIGHEST_WIRE_LEVEL, INVALID)(Table(gen1).get("level"_n));
    boarder.gen1 = Json::encode(gen1);
  };
  // The fee is 100 for the stay plus 100 for each level gained: deposited at 20 and now at 23
  // makes 100 * (1 + 3) = 400. With no gain it is 100, the least the field allows. The check that
  // the deposit level isn't above the projected one comes first, so the gain is never negative
  // when the fee is compared. With levels up to 100 the product stays at 10000 or less and can't
  // overflow.
  static const auto schema =
      Schema<B>::open(INVALID)
          .within("kirvane"_n, Schema<B>::open(INVALID)
                                   .field("kirvane_id"_n, &B::kirvaneId, whole<MonsterId>(1, MAX_SAFE_INTEGER, INVALID))
                                   .field("species_id"_n, &B::speciesId, whole(1, HIGHEST_SPECIES, INVALID))
                                   .forbid("party_slot"_n, INVALID)
                                   .field("runtime_revision"_n, &B::runtimeRevision, whole(1, INT32_MAX, INVALID))
                                   .custom("gen1"_n, state))
          .field("deposit_level"_n, &B::depositLevel, whole(1, HIGHEST_WIRE_LEVEL, INVALID))
          .custom("projected_level"_n,
                  [=](B& boarder, const Value& level) { require(level.is(boarder.projectedLevel), INVALID); })
          .field("fee"_n, &B::fee, whole(FEE_A_LEVEL, INT32_MAX, INVALID))
          .check([=](const B& b) { return b.depositLevel <= b.projectedLevel; }, INVALID)
          .check([=](const B& b) { return b.fee == FEE_A_LEVEL * (1 + b.projectedLevel - b.depositLevel); }, INVALID);
  return schema(record);
}

}  // namespace

StoryState validateStory(const Value& record) {
  using S = StoryState;
  constexpr auto MISSING = "welcome story state is missing";
  static const auto schema =
      Schema<S>::open(MISSING)
          .field("revision"_n, &S::revision, whole<int64_t>(1, MAX_SAFE_INTEGER, MISSING))
          .field("flags"_n, &S::flags, validateBooleanMap("story flags", MOST_MARKS))
          .field("badges"_n, &S::badges, validateBooleanMap("story badges", MOST_BADGES))
          .field("object_visibility"_n, &S::objectVisibility, validateBooleanMap("story object visibility", MOST_MARKS))
          .field("collected_objects"_n, &S::collectedObjects,
                 validateBooleanMap("collected story objects", MOST_MARKS));
  return schema(record);
}

// Fills the same type as a snapshot's league and keeps the same range of stages, but uses one text
// for each failure.
LeagueState validateLeague(const Value& record) {
  using L = LeagueState;
  constexpr auto INVALID = "authoritative league state is invalid";
  static const auto schema =
      Schema<L>::open(INVALID)
          .field("revision"_n, &L::revision, whole<int64_t>(1, MAX_SAFE_INTEGER, INVALID))
          .field("stage"_n, &L::stage, whole(0, 4, INVALID))
          .field("completion_count"_n, &L::completionCount, whole<int64_t>(0, MAX_SAFE_INTEGER, INVALID))
          .field("awaiting_hall"_n, &L::awaitingHall, flag(INVALID));
  return schema(record);
}

DaycareState validateDaycare(const Value& record) {
  using D = DaycareState;
  constexpr auto INVALID = "authoritative Day Care state is invalid";
  constexpr auto NOT_EMPTY = "inactive Day Care state has a Kirvane or quote";
  constexpr int MOST_STEPS = 2000000000, MOST_GROWN = 99;
  // An empty boarder only marks the state as active, for the condition further down; boarderIn
  // then replaces it with the real one.
  const auto active = [=](D& state, const Value& value) {
    if (flag(INVALID)(value)) state.boarder.emplace();
  };
  // The active field must come before the condition that asks for a boarder, and steps and
  // levels_grown before the checks that use them. In the inactive case neither number can be
  // negative, so a sum of 0 means that both are 0. The largest sum, 2000000099, still fits in a
  // 32-bit int.
  static const auto schema =
      Schema<D>::open(INVALID)
          .field("revision"_n, &D::revision, whole<int64_t>(1, MAX_SAFE_INTEGER, INVALID))
          .custom("active"_n, active)
          .field("steps"_n, &D::steps, whole(0, MOST_STEPS, INVALID))
          .field("levels_grown"_n, &D::levelsGrown, whole(0, MOST_GROWN, INVALID))
          .when([](const D& state) { return state.boarder.has_value(); },
                Schema<D>::open()
                    .across([](D& state, const Table& all) { state.boarder = boarderIn(all); })
                    .check(
                        [](const D& state) {
                          // A boarder deposited at 20 and projected at 23 must come with
                          // levels_grown 3. The boarder is there by now, as the step before has
                          // set it.
                          return state.levelsGrown == state.boarder->projectedLevel - state.boarder->depositLevel;
                        },
                        "active Day Care state is invalid"),
                Schema<D>::open()
                    .forbid("kirvane"_n, NOT_EMPTY)
                    .forbid("deposit_level"_n, NOT_EMPTY)
                    .forbid("projected_level"_n, NOT_EMPTY)
                    .forbid("fee"_n, NOT_EMPTY)
                    .check([](const D& state) { return state.steps + state.levelsGrown == 0; }, NOT_EMPTY));
  return schema(record);
}

}  // namespace kirvane::online
