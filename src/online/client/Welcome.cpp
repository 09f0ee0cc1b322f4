/*
 * Turns the welcome message into a checked Welcome. readWelcome first runs the schema for the
 * members that must come either way, then either makes sure that a resumed welcome carries no
 * bootstrap or reads the bootstrap with a second schema. That second one needs the result of the
 * first, because having a starter decides which party and story are acceptable. Inside a schema
 * the order counts as well: some custom steps compare their value with a field that an earlier
 * step has filled.
 */
#include "online/client/Welcome.h"

#include "online/client/Holdings.h"
#include "online/protocol/AgreedIds.h"
#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

using W = Welcome;
using B = Welcome::Bootstrap;

constexpr int MOST_REPEL_STEPS = 250;
constexpr size_t MOST_TRAINERS = 65535, MOST_TRAINER_ID_BYTES = 128;
constexpr auto STARTER_INVALID = "welcome starter is missing or invalid";

// A species number can be in range and still be refused, if it isn't in the agreed list.
bool isStarter(int speciesId) {
  return std::ranges::any_of(agreed::AMBREL_STARTER_SPECIES,
                             [=](const agreed::Starter& starter) { return starter.speciesId == speciesId; });
}

// A flag that the story doesn't hold counts the same as one that is false.
bool isSet(const StoryState& story, const char* flag) {
  const auto found = story.flags.find(flag);
  return found != story.flags.end() && found->second;
}

// The coins come twice in a welcome, here and at the top level. The step for them stores nothing
// and only compares, so alwaysThere has to read its own coins before it goes into game_corner.
// With 120 above, 119 here is refused. The tighter limit MOST_COINS thereby binds the outer number
// too.
Schema<W> gameCorner() {
  constexpr auto INVALID = "welcome Game Corner state is invalid";
  return Schema<W>::open(INVALID)
      .field("revision"_n, &W::gameCornerRevision, whole<int64_t>(1, Whole<int64_t>::HIGHEST, INVALID))
      .custom("coins"_n, [](W& read, const Value& coins) {
        require(whole(0, Holdings::MOST_COINS, INVALID)(coins) == read.coins, INVALID);
      });
}

// The nested tables are flattened: the poison counter and the follower's three bytes all land in
// Welcome itself.
Schema<W> fieldSteps() {
  const auto byte = whole(0, 255, "authoritative Bramblit step bootstrap is invalid");
  return Schema<W>::exact("authoritative field-step bootstrap")
      .field("poison_step_mod"_n, &W::poisonSteps, whole(0, 3, "authoritative field-step bootstrap is invalid"))
      .within("bramblit"_n, Schema<W>::exact("authoritative Bramblit step bootstrap")
                                .field("happiness"_n, &W::happiness, byte)
                                .field("mood"_n, &W::mood, byte)
                                .field("walk_steps"_n, &W::walkSteps, byte));
}

Schema<W> alwaysThere() {
  return Schema<W>::open()
      .field("player_id"_n, &W::playerId, whole<PlayerId>(1, Whole<PlayerId>::HIGHEST, "welcome player id is invalid"))
      .field("player_name"_n, &W::playerName, text(0, MAX_NAME_BYTES, "welcome player name is invalid"))
      .optional("starter_species_id"_n, &W::starterSpeciesId, whole(1, HIGHEST_SPECIES, STARTER_INVALID))
      .custom("starter_required"_n,
              [](W& read, const Value& value) {
                // The requirement and the starter must agree. True together with a species is
                // refused, and so is false with no species or with one that isn't a starter. This
                // reads starterSpeciesId, so the optional field above has to stay ahead of it.
                if (flag("welcome starter requirement is invalid")(value))
                  require(!read.starterSpeciesId, "starter-required welcome already has a starter");
                else
                  require(read.starterSpeciesId && isStarter(*read.starterSpeciesId), STARTER_INVALID);
              })
      .field("money"_n, &W::money, whole(0, Whole<>::HIGHEST, "welcome money is invalid"))
      .field("coins"_n, &W::coins, whole(0, Whole<>::HIGHEST, "welcome coins are invalid"))
      .expect("game_version"_n, oneOf({"oxa"}, "welcome game version differs from the loaded ROM"))
      .field("repel_steps"_n, &W::repelSteps, whole(0, MOST_REPEL_STEPS, "welcome Repel state is invalid"))
      .within("game_corner"_n, gameCorner())
      .field("daycare"_n, &W::daycare, validateDaycare)
      .within("field_steps"_n, fieldSteps())
      .optional("safari"_n, &W::safari, validateSafariState)
      .custom("snapshot"_n,
              [](W& read, const Value& value) {
                // Kept as the raw table; only its absence is caught at this point.
                read.snapshot = Table(value);
                require(!read.snapshot.absent(), "welcome snapshot is missing");
              })
      .within("assignment"_n, Schema<W>::open("welcome assignment is missing")
                                  .field("zone_id"_n, &W::zone, routeIdentifier("welcome assignment zone")));
}

// Up to 65535 ids of 1 to 128 bytes each, none of them twice. A repeated id raises the same
// message as a malformed one.
Rule<std::vector<std::string>> trainerIds() {
  constexpr auto ID = "welcome defeated trainer id is invalid";
  return where(listOf(text(1, MOST_TRAINER_ID_BYTES, ID, isRouteCharacter), MOST_TRAINERS,
                      "welcome defeated trainer list is invalid"),
               distinct(std::identity()), ID);
}

// Members that must be there, whatever is in them.
template <class R>
Rule<ReadBy<R>> listed(R rule, std::string missing) {
  // The kind is tested before the inner rule runs, so a member that is left out gets its own
  // message. An empty table passes on to the rule.
  return [=](const Value& value) {
    require(value.kind() == Kind::table, missing);
    return rule(value);
  };
}

// True for an empty list, which lets the empty party of a player without a starter through.
bool ofThisGame(const std::vector<ServerMon>& monsters) {
  return std::ranges::all_of(monsters, [](const ServerMon& mon) { return mon.gameVersion == "oxa"; });
}

// The schema is used after this function has returned, so the rules that need the projection, the
// data or hasStarter capture them by value. A capture by reference would dangle.
Schema<B> bootstrapOf(const Table& data, bool hasStarter) {
  const QuenvikKirvaneProjection monsters(data);
  return Schema<B>::open()
      .custom("party"_n,
              [=](B& read, const Value& party) {
                // A missing party and an empty one are different things: the first is always an
                // error, while the second is just what a player without a starter must have.
                require(party.kind() == Kind::table, "welcome party is missing");
                read.roster.party = monsters.projectParty(party, true);
                require(hasStarter || read.roster.party.empty(),
                        "starter-required welcome exposed an active Kirvane party");
              })
      .custom("storage"_n,
              [=](B& read, const Value& storage) {
                require(storage.kind() == Kind::table, "welcome storage is missing");
                read.roster.storage = monsters.projectStorage(storage);
              })
      .field("items"_n, &B::items,
             listed([=](const Value& items) { return monsters.projectItems(items); }, "welcome items are missing"))
      .field("defeated_trainers"_n, &B::defeatedTrainers,
             listed(trainerIds(), "welcome defeated trainer list is missing"))
      .field("story"_n, &B::story, validateStory)
      .field("voskdex"_n, &B::voskdex,
             [=](const Value& catalogue) { return QuenvikVoskdexProjection::project(data, catalogue); })
      .field("league"_n, &B::league, validateLeague)
      .check([](const B& b) { return b.voskdex.unlocked == isSet(b.story, agreed::CATALOGUE_RECEIVED); },
             "welcome Voskdex unlock differs from authoritative story")
      .check(
          [=](const B& b) {
            // Passes at once for a player with a starter. For others neither the general flag nor
            // the flag of any single starter may be set, or the choice would be offered to
            // somebody whose story says it is made.
            return hasStarter ||
                   (!isSet(b.story, agreed::STARTER_RECEIVED) &&
                    std::ranges::none_of(agreed::AMBREL_STARTER_SPECIES,
                                         [&](const agreed::Starter& each) { return isSet(b.story, each.flag); }));
          },
          "starter-required welcome contains a completed starter choice")
      .check([](const B& b) { return ofThisGame(b.roster.party); }, "welcome party game version is inconsistent")
      .check([](const B& b) { return ofThisGame(b.roster.storage); }, "welcome storage game version is inconsistent")
      .then([](B& b) { b.roster.requireDistinct(); });
}

// One of these members is enough to refuse a resumed welcome, even if its contents are the same as
// before. So a bootstrap is either read in full or not at all, never mixed with what the client
// holds.
void requireCarriedOver(const Welcome& welcome, const Table& message) {
  for (const Name& member :
       {"party"_n, "storage"_n, "items"_n, "balls"_n, "defeated_trainers"_n, "voskdex"_n, "story"_n, "league"_n})
    require(message.get(member).absent(), "resumed welcome must omit the unchanged bootstrap projection");
  require(welcome.starterSpeciesId.has_value(), "a starter-required admission cannot resume carried state");
}

}  // namespace

Welcome readWelcome(const Table& data, const Table& message) {
  // Built once, at the first call, since it depends on no argument. The bootstrap schema depends
  // on the data and the starter and is made anew for each full welcome.
  static const auto always = alwaysThere();
  Welcome welcome = always(message);
  if (message.get("state_resumed"_n).isTrue())
    requireCarriedOver(welcome, message);
  else
    welcome.bootstrap = bootstrapOf(data, welcome.starterSpeciesId.has_value())(message);
  // After a resumed welcome the bootstrap is empty, which tells the caller to keep what it has.
  return welcome;
}

}  // namespace kirvane::online
