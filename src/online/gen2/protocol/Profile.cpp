/*
 * Reads a profile message into a `Profile` and raises at the first rule that it breaks, so a
 * caller gets no half-read profile. `readProfile` joins the smaller readers into one schema whose
 * steps run in the order written, and later steps rely on earlier ones. The three lists of
 * monsters share a `Roster`, which finds ids and slots used twice across them. The `ProfileFence`
 * says whose profile is expected and which revision may follow the last one. The methods of
 * `Profile` at the end are lookups that lean on the uniqueness checked here.
 */
#include "online/gen2/protocol/Profile.h"

#include <set>

#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/MonStateReader.h"
#include "online/gen2/protocol/SharedItems.h"
#include "online/gen2/protocol/StarterReader.h"

namespace kirvane::gen2::wire {

namespace {

constexpr size_t MOST_STORED = 220, MOST_UNAVAILABLE = 226, MOST_ITEM_ROWS = 255, MOST_TRAINERS = 4096;
constexpr size_t MOST_STORY_ENTRIES = 4096, LONGEST_STORY_KEY = 128, HASH_LENGTH = 64;
// For the unavailable list, which may name species beyond `HIGHEST_SPECIES`; it is the largest
// number that sixteen bits hold.
constexpr int HIGHEST_WIRE_SPECIES = 65535;
// In the order of `UnavailableMon::Reason`, as a word's position gives the enum's value.
constexpr std::string_view UNAVAILABLE_REASONS[] = {"egg", "not_gen2_species", "protected"};

// No two of the player's monsters are one, and no two lie in one slot, whichever list they are in.
struct Roster {
  // Filled while the lists are read, so a monster in storage also clashes with one of the same id
  // in the party.
  std::set<MonsterId> ids;
  std::set<int> slots;
  int lastSlot = 0;  // of the list that is being read

  // Checking an id also claims it, so the rule must run once per monster: a second run on the same
  // value would fail. The rule points to this roster, which must outlive it.
  Rule<MonsterId> newId(const std::string& label) {
    const std::string failure = label + " is invalid";
    return where(
        idNumber(label, failure), [this](MonsterId id) { return ids.insert(id).second; }, failure);
  }
  // In a list that rises from above `lastSlot`.
  Rule<int> nextSlot(const std::string& label, int low, const std::string& failure) {
    // `lastSlot` moves on with each check. After slot 12, slot 15 passes and becomes the new mark,
    // while a second 12 or an 11 fails the comparison. The set then catches a slot that another
    // list has taken, which the rising order within one list can't show.
    const auto isNext = [this](int slot) { return slot > std::exchange(lastSlot, slot) && slots.insert(slot).second; };
    return where(integer(label, low).atMost(Profile::LAST_SLOT, failure), isNext, failure);
  }
};

Whole<int> speciesOf(const std::string& label, int highest = HIGHEST_SPECIES) {
  return integer(label, 1).atMost(highest, label + " is invalid");
}
Whole<int> levelOf(const std::string& label) {
  return integer(label, 1).atMost(HIGHEST_LEVEL, label + " is invalid");
}

// Unlike the other two lists, the party may name its physical slots in any order, as long as they
// are free and not above `LAST_PARTY_SLOT`. It is `party_slot` that has to follow the order of the
// list.
Rule<std::vector<PartyMember>> partyMembers(Roster& roster) {
  using M = PartyMember;
  const std::string badSlot = "private profile party physical slot is invalid";
  const auto isFree = [&](int slot) { return roster.slots.insert(slot).second; };
  return [=, &roster](const Value& list) {
    // Counts within one reading of the list. The schema below is built anew for each reading
    // because its `inTurn` refers to this counter.
    int turn = 0;
    const auto inTurn = [&](const Value& value) {
      // The first member must say 0, the second 1 and so on; a gap, a repeat or a swapped pair
      // raises.
      require(value.is(turn), "private profile party slots are not canonical");
      return turn++;
    };
    // `readMonState` is also given the member as read so far, so "gen2" has to stay the last
    // field, after the id, species and level are filled in.
    const auto state = [](M& member, const Value& value) { member.gen2 = readMonState(value, member); };
    const auto member =
        Schema<M>::exact("Gen 2 private profile Kirvane")
            .field("kirvane_id"_n, &M::kirvaneId, roster.newId("private profile Kirvane id"))
            .field("slot_index"_n, &M::slotIndex,
                   where(integer("private profile party physical slot", 0).atMost(Profile::LAST_PARTY_SLOT, badSlot),
                         isFree, badSlot))
            .field("party_slot"_n, &M::partySlot, inTurn)
            .field("species_id"_n, &M::speciesId, speciesOf("private profile species"))
            .field("level"_n, &M::level, levelOf("private profile level"))
            .field("runtime_revision"_n, &M::runtimeRevision, revisionNumber("private profile runtime revision"))
            .custom("gen2"_n, state);
    // A reference to `member` is enough, since the list is read before this function returns.
    return boundedList("Gen 2 private profile party", PARTY_SLOTS, std::cref(member))(list);
  };
}

Rule<std::vector<StoredMon>> storedMons(Roster& roster) {
  using M = StoredMon;
  constexpr auto BAD_SLOTS = "private storage physical slots are invalid";
  // Lower case only. With `HASH_LENGTH` as both the least and the greatest length, a hash is
  // exactly 64 such characters.
  const auto isHash = [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'); };
  // Set when the rule is built, not when it runs, so the rule has to be built right before its
  // list is read. Storage starts above the party's slots.
  roster.lastSlot = Profile::LAST_PARTY_SLOT;
  return boundedList(
      "Gen 2 private profile storage", MOST_STORED,
      Schema<M>::exact("Gen 2 private storage Kirvane")
          .field("kirvane_id"_n, &M::kirvaneId, roster.newId("private storage Kirvane id"))
          .field("slot_index"_n, &M::slotIndex,
                 roster.nextSlot("private storage physical slot", Profile::LAST_PARTY_SLOT + 1, BAD_SLOTS))
          .field("species_id"_n, &M::speciesId, speciesOf("private storage species"))
          .field("level"_n, &M::level, levelOf("private storage level"))
          .field("runtime_revision"_n, &M::runtimeRevision, revisionNumber("private storage runtime revision"))
          .field("runtime_state_hash"_n, &M::runtimeStateHash,
                 text(HASH_LENGTH, HASH_LENGTH, "private storage runtime hash is invalid", isHash))
          .field("runtime_ready"_n, &M::runtimeReady, flag("private storage runtime readiness is invalid"))
          .field("nickname"_n, &M::nickname, orFalse(shortName("private storage nickname", true))));
}

Rule<std::vector<UnavailableMon>> unavailableMons(Roster& roster) {
  using M = UnavailableMon;
  // Below the lowest slot, so that slot 0 passes as the first one. Unavailable monsters may lie in
  // the party's slots as well as in storage, wherever the roster still has room.
  roster.lastSlot = -1;
  return boundedList(
      "Gen 2 private unavailable Kirvane", MOST_UNAVAILABLE,
      Schema<M>::exact("Gen 2 private unavailable Kirvane")
          .field("kirvane_id"_n, &M::kirvaneId, roster.newId("private unavailable Kirvane id"))
          .field(
              "slot_index"_n, &M::slotIndex,
              roster.nextSlot("private unavailable physical slot", 0, "private unavailable physical slots are invalid"))
          .field("species_id"_n, &M::speciesId, speciesOf("private unavailable species", HIGHEST_WIRE_SPECIES))
          .field("reason"_n, &M::reason,
                 word<M::Reason>(UNAVAILABLE_REASONS, "private unavailable Kirvane reason is invalid")));
}

// `least` is 0 for balls and 1 for the inventory: a ball that has run out keeps its row, while any
// other item that has run out must have none. `amount` is the label of the number, not the number
// itself.
Schema<ItemAmount> itemAmount(const std::string& label, Rule<std::string> key, const std::string& amount, int least) {
  return Schema<ItemAmount>::exact(label)
      .field("item_key"_n, &ItemAmount::itemKey, std::move(key))
      .field("amount"_n, &ItemAmount::amount, integer(amount, least).atMost(MAX_PLAYER_ID, amount + " is invalid"));
}

std::vector<ItemAmount> readBalls(const Value& list) {
  constexpr auto DISORDERED = "private profile ball inventory is not canonical";
  size_t at = 0;
  // The row's place decides which key it must hold: the first row the first of `agreed::BALLS`,
  // the second row the second. Each call moves `at` on, so a key may be checked once only.
  const auto isNext = [&](std::string_view key) { return key == agreed::BALLS.at(at++); };
  const auto row =
      itemAmount("Gen 2 private profile ball", textThat(isNext, DISORDERED), "private profile ball amount", 0);
  // The length is settled before a row is read, which keeps `at` within `agreed::BALLS`.
  const auto bounded = denseList(list, agreed::BALLS.size(), "Gen 2 private profile balls must be a bounded list",
                                 "Gen 2 private profile balls must be a dense list");
  // The bound above refuses a list that is too long; this refuses one that is too short, even if
  // the missing balls would have an amount of 0.
  require(bounded.length() == std::ssize(agreed::BALLS), "private profile ball inventory is incomplete");
  return listOf(std::cref(row), ANY_SIZE, "")(list);
}

std::vector<ItemAmount> readInventory(const Value& list) {
  constexpr auto BAD_IDENTITY = "private profile inventory identity is invalid";
  std::string last;
  // Keys must rise strictly in byte order, which also rules out repeats. Balls are refused because
  // they have their own list, so an item has one row in the whole profile. The key must also be
  // known to `SharedItems`.
  const auto isNext = [&](std::string_view key) {
    return std::exchange(last, key) < key && std::ranges::count(agreed::BALLS, key) == 0 &&
           SharedItems::all().find(key);
  };
  const auto row = itemAmount("Gen 2 private profile inventory row", textThat(isNext, BAD_IDENTITY),
                              "private profile item amount", 1);
  return boundedList("Gen 2 private profile inventory", MOST_ITEM_ROWS, std::cref(row))(list);
}

// "beat:00af"
bool isTrainerReference(std::string_view reference) {
  constexpr std::string_view PREFIX = "beat:";
  const auto isHex = [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'); };
  // The length is compared first: five characters of prefix and four digits make nine. "beat:00AF"
  // fails for its capitals and "beat:0af" for its length.
  return reference.size() == PREFIX.size() + 4 && reference.starts_with(PREFIX) &&
         std::ranges::all_of(reference.substr(PREFIX.size()), isHex);
}

std::vector<std::string> readTrainers(const Value& list) {
  constexpr auto INVALID = "private profile trainer progress is invalid";
  // References share their prefix and length, and digits sort before letters, so rising text is
  // also rising number: "beat:0009" comes before "beat:000a".
  return risingList("Gen 2 private profile trainer progress", MOST_TRAINERS, textThat(isTrainerReference, INVALID),
                    std::identity(), INVALID)(list);
}

Schema<Voskdex> voskdexRecord() {
  using V = Voskdex;
  constexpr auto BAD_HEADER = "Gen 2 private Voskdex header is invalid";
  const auto species = [](const std::string& label) {
    const std::string disordered = label + " must be strictly ascending and unique";
    // Strictly rising numbers from 1 to `HIGHEST_SPECIES` can't be more than `HIGHEST_SPECIES`
    // many, hence the same limit for the length.
    return risingList(label, HIGHEST_SPECIES, integer(label + " species", 1).atMost(HIGHEST_SPECIES, disordered),
                      std::identity(), disordered);
  };
  // The closing check uses `std::ranges::includes`, which needs both lists sorted; the rules of
  // the two fields ensure that. Seen 1, 4, 7 with caught 4 passes, with caught 4, 5 it fails.
  return Schema<V>::exact("Gen 2 private Voskdex")
      .expect("schema_version"_n, whole(1, 1, BAD_HEADER))
      .field("unlocked"_n, &V::unlocked, flag(BAD_HEADER))
      .field("seen_species_ids"_n, &V::seen, species("Gen 2 private Voskdex seen list"))
      .field("caught_species_ids"_n, &V::caught, species("Gen 2 private Voskdex caught list"))
      .check([](const V& voskdex) { return std::ranges::includes(voskdex.seen, voskdex.caught); },
             "Gen 2 private Voskdex caught species is not seen");
}

// Wider than the characters of a route by the percent sign; used for the keys of visibility and
// collected, not for flags.
constexpr bool isStoryKeyCharacter(char c) {
  return isRouteCharacter(c) || c == '%';
}

bool isStoryFlag(std::string_view name) {
  // The test for an empty name has to come first, since `name[0]` is read after it.
  return !name.empty() && name.size() <= LONGEST_STORY_KEY && name[0] >= 'A' && name[0] <= 'Z' &&
         std::ranges::all_of(name, isKeyCharacter);
}

// Unless `mayBeFalse` is set, an entry must be true, so what isn't so is left out of the map. Code
// that asks such a map may then use `contains` without looking at the value.
Rule<StoryProgress::Flags> storyMap(const std::string& label, Rule<std::string> key, bool mayBeFalse = false,
                                    size_t most = MOST_STORY_ENTRIES) {
  const std::string badValue = label + " value is invalid";
  return mapOf(std::move(key), mayBeFalse ? flag(badValue) : exactFlag(true, badValue), most,
               label + " must be an object", label + " is too large");
}

Schema<StoryProgress> storyRecord() {
  using S = StoryProgress;
  const auto anyKey = [](const std::string& label) {
    return text(1, LONGEST_STORY_KEY, label + " key is invalid", isStoryKeyCharacter);
  };
  const std::string flags = "Gen 2 private story flags", badges = "Gen 2 private story badges",
                    visibility = "Gen 2 private story visibility", collected = "Gen 2 private story collected";
  // Visibility alone takes false, since there a hidden thing is stated and not just left out.
  // Badges have a lower limit of 16 entries.
  return Schema<S>::exact("Gen 2 private story")
      .field("revision"_n, &S::revision, revisionNumber("Gen 2 private story revision"))
      .field("flags"_n, &S::flags, storyMap(flags, textThat(isStoryFlag, flags + " key is invalid")))
      .field("badges"_n, &S::badges, storyMap(badges, textThat(isBadge, badges + " key is invalid"), false, 16))
      .field("visibility"_n, &S::visibility, storyMap(visibility, anyKey(visibility), true))
      .field("collected"_n, &S::collected, storyMap(collected, anyKey(collected)));
}

void checkRevision(int64_t revision, const ProfileFence& fence) {
  // With no earlier profile to compare to, whatever revision the message has is accepted.
  if (!fence.previousRevision) return;
  const int64_t previous = revisionNumber("previous private profile revision")(*fence.previousRevision);
  // An announced revision may skip numbers: after 7, with 10 announced, 10 passes, while 8 and 11
  // fail. An announced 7 fails too, as it isn't newer.
  if (fence.announcedRevision)
    return require(revision == revisionNumber("correlated private profile revision")(*fence.announcedRevision) &&
                       revision > previous,
                   "private profile revision is not the correlated refresh");
  // Without an announcement nothing may be missed: after 7 only 8 passes.
  require(revision == previous + 1, "private profile revision is not contiguous");
}

}  // namespace

Profile readProfile(const Value& message, const ProfileFence& fence) {
  using P = Profile;
  // Built once, as it depends on neither the message nor the fence. It is open because it covers
  // just a part of the keys; the exact schema below takes it in and refuses the strangers.
  static const auto progress =
      Schema<P>::open()
          .expect("runtime_key"_n, oneOf({"gen2"}, "private profile runtime is not Gen 2"))
          .expect("game_version"_n, oneOf({"orvo"}, "private profile game version is not Orvo"))
          .field("money"_n, &P::money, integer<int64_t>("private profile money", 0))
          .also(starterFields<P>("Gen 2 private profile"))
          .field("voskdex"_n, &P::voskdex, voskdexRecord())
          .field("story"_n, &P::story, storyRecord())
          .check(
              [](const P& p) {
                // The flags hold true entries only, so presence is enough: an unlocked Voskdex
                // without the flag fails, and so does the flag with a locked one.
                return p.voskdex.unlocked == p.story.flags.contains(std::string(agreed::VOSKDEX_FLAG));
              },
              "Gen 2 private Voskdex unlock differs from story");
  // One for each message, so the three lists are compared with each other but not with an earlier
  // profile.
  Roster roster;
  // Built per call, since it refers to `fence` and `roster`. Storage and unavailable monsters are
  // `custom` steps so that their rules are built when their turn comes: both set `roster.lastSlot`
  // on being built. Built ahead, storage would start from the other's -1, and the unavailable list
  // from storage's last slot, refusing lower ones.
  return Schema<P>::exact("Gen 2 private profile state")
      .expect("type"_n, oneOf({"profile_state"}, "expected a Gen 2 private profile state"))
      .expect("schema_version"_n, whole(3, 3, "private profile schema version is not v3"))
      .field("revision"_n, &P::revision, revisionNumber("private profile revision"))
      .then([&](P& profile) { checkRevision(profile.revision, fence); })
      .field("player_id"_n, &P::playerId, integer<PlayerId>("private profile player id", 1))
      .check([&](const P& profile) { return profile.playerId == fence.playerId; },
             "private profile belongs to another player")
      .field("trainer_name"_n, &P::trainerName, playerName("private profile trainer name", true))
      .check([&](const P& profile) { return profile.trainerName == fence.trainerName; },
             "private profile trainer identity changed")
      .also(progress)
      .field("party"_n, &P::party, partyMembers(roster))
      .custom("storage"_n, [&](P& profile, const Value& list) { profile.storage = storedMons(roster)(list); })
      .custom("unavailable_kirvane"_n,
              [&](P& profile, const Value& list) { profile.unavailable = unavailableMons(roster)(list); })
      .field("balls"_n, &P::balls, &readBalls)
      .field("inventory"_n, &P::inventory, &readInventory)
      .field("defeated_trainers"_n, &P::defeatedTrainers, &readTrainers)(message);
}

// The pointer leads into `party`, so it holds only as long as that list is unchanged; null means
// that the monster isn't in the party, though it may be in storage.
const PartyMember* Profile::member(MonsterId kirvaneId) const {
  const auto found = std::ranges::find(party, kirvaneId, &PartyMember::kirvaneId);
  return found == party.end() ? nullptr : &*found;
}

// An item without a row counts as 0, just like a ball whose row says 0. The first match is enough,
// since reading allows one row per key.
int Profile::amountOf(std::string_view itemKey) const {
  for (const std::vector<ItemAmount>* rows : {&balls, &inventory})
    for (const ItemAmount& row : *rows)
      if (row.itemKey == itemKey) return row.amount;
  return 0;
}

// Both ends are included. With the party in slots 0 and 2 and an unavailable monster in 3, the
// range 0 to 3 gives 3. No slot is counted twice, because the roster refused shared ones.
int Profile::occupiedSlots(int low, int high) const {
  const auto isWithin = [=](const auto& mon) { return mon.slotIndex >= low && mon.slotIndex <= high; };
  return std::ranges::count_if(party, isWithin) + std::ranges::count_if(storage, isWithin) +
         std::ranges::count_if(unavailable, isWithin);
}

}  // namespace kirvane::gen2::wire
