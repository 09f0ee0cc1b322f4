// What an item has done to one of the party.
#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "base/text/Json.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/ItemEffects.h"
#include "kirvane/Save.h"
#include "kirvane/rules/MoveDef.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/MutationAnswer.h"
#include "online/protocol/AgreedIds.h"
#include "online/protocol/QuenvikVoskdexProjection.h"
#include "online/protocol/Wording.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

// Taken from the request as it was sent, not from the answer.
std::string itemUsed(const PendingMutation& request) {
  return request.request.get("item_key"_n).text();
}

MonsterId targetOf(const PendingMutation& request) {
  return static_cast<MonsterId>(request.request.get("kirvane_id"_n).number());
}

// The answer was worked out from the party and the item count at the time of the request. If
// either has changed since, storing the result would overwrite that change, so the answer is
// refused.
void requireAsLeft(const Holdings& held, const PendingMutation& request, const char* failure) {
  const Projected now = held.projected(itemUsed(request));
  require(now.party == request.projected.party && now.itemCount == request.projected.itemCount, failure);
}

// As the game's boxes show it.
std::string shownName(const Table& data, const MonState& mon) {
  // Falls back on the species name if the monster has no nickname, and so the shown name can
  // change with an evolution.
  return boxText(mon.nickname.value_or(Data(data).speciesName(mon.species)));
}

// Machines.

struct Taught : MutationResult {
  std::vector<MonState::Move> moves;
  // The number the server uses for the move. The entries in moves carry the game's own key
  // instead, so the two can't be compared directly.
  std::optional<int> forgotMoveId;
  int previousRevision = 0, runtimeRevision = 0, remaining = 0;
};

const AnswerWords TEACH{
    .kind = Mutation::machineTeach,
    .label = "authoritative machine result",
    .unsolicited = "unsolicited authoritative machine state",
    .refusals = {{"item_unavailable", "That machine is\nno longer available."},
                 {"cannot_learn", "%s can't\nlearn that move!"},
                 {"already_knows", "It knows that\nmove already!"},
                 {"forget_slot_required", "Choose a move\nto forget first."},
                 {"invalid_forget_slot", "That move slot\nis unavailable."},
                 {"cannot_forget_hm", "HM techniques\ncan't be deleted!"},
                 {"busy", "The machine link is busy.\fPlease try again."},
                 {"backend_rejected", "Machine teaching was\nrejected.\fPlease try again."},
                 {"backend_unavailable", "Machine teaching is\nunavailable.\fPlease retry this choice."}},
};

struct MachineLesson {
  Item::Machine machine;
  MoveDef move;
};

// Gathers all that the later checks need from the dataset: the machine and the full definition of
// its move. An item that is no machine, or a machine whose move isn't in the dataset, is refused
// here, before the answer is read.
MachineLesson lessonOf(const Table& data, const std::string& item) {
  const Table found = Data(data).items().table(Value(item));
  require(!found.absent(), "authoritative machine item is unavailable");
  const Item::Machine machine = Item(found).machine();
  require(!machine.absent(), "authoritative machine definition is unavailable");
  const MoveDef move = MoveDef::in(data, machine.move());
  require(!move.absent(), "authoritative machine move is unavailable");
  return {machine, move};
}

// Builds the rule that reads a list of moves from the wire. Each move number is turned into the
// game's key, which makes the list comparable with the moves of a held monster.
Rule<std::vector<MonState::Move>> movesAfter(const Table& data) {
  using M = MonState::Move;
  constexpr auto INVALID = "machine move state is invalid";
  // The table from number to key is made once and captured by value. The returned rule therefore
  // carries its own copy and can be used after this function has ended.
  const auto id = [=, byIndex = indexByNumber(Data(data).moves(), "move")](const Value& value) {
    // Two failures are kept apart: a number outside the permitted range, and one within it that
    // the dataset has no move for.
    const auto found = byIndex.find(whole(1, HIGHEST_MOVE, INVALID)(value));
    require(found != byIndex.end(), "machine move is unavailable");
    return found->second;
  };
  const auto move = Schema<M>::open(INVALID)
                        .field("move_id"_n, &M::id, id)
                        .field("pp"_n, &M::pp, whole(0, 255, INVALID))
                        .field("pp_ups"_n, &M::ppUps, whole(0, MoveSlot::MOST_PP_UPS, INVALID));
  // A monster must keep at least one move and can't have the same move twice.
  const auto areSound = [](const std::vector<M>& moves) { return !moves.empty() && distinct(&M::id)(moves); };
  return where(listOf(move, MOVE_SLOTS, INVALID), areSound, INVALID);
}

// What one lesson makes of a monster's moves.
std::vector<MonState::Move> learned(const Table& data, std::vector<MonState::Move> moves, const MachineLesson& lesson,
                                    int forgetSlot, std::optional<int> forgotMoveId) {
  // A new move starts with the full PP of its definition and no PP ups, whatever the move it
  // replaces had.
  const MonState::Move fresh{lesson.machine.move(), lesson.move.get("pp"_n).integer(), 0};
  // Slot 0 means that nothing is forgotten and the move goes to the end. Other slots count from
  // one, so slot 2 replaces moves[1].
  if (forgetSlot == 0) {
    require(!forgotMoveId, "machine append unexpectedly forgot a move");
    require(moves.size() < MOVE_SLOTS, "machine append requires an open move slot");
    moves.push_back(fresh);
    return moves;
  }
  require(forgetSlot <= std::ssize(moves), "machine replacement references an unavailable move slot");
  MonState::Move& forgotten = moves[forgetSlot - 1];
  // The old move's key is turned into its number to compare it with the one the server names. This
  // must come before the assignment below, which overwrites it through the same reference.
  require(forgotMoveId && MoveDef::in(data, forgotten.id).get("index"_n).is(*forgotMoveId),
          "machine replacement forgot a different move");
  forgotten = fresh;
  return moves;
}

Taught readTaught(AuthoritativeClient& client, const MutationAnswer& answer, const MachineLesson& lesson,
                  const Message& message) {
  const std::string invalid = answer.invalid();
  const auto revision = whole(1, INT32_MAX, invalid);
  // Hidden machines aren't used up. From 3 held, a lesson that was applied leaves 2 with an
  // ordinary machine and 3 with a hidden one, and a refusal leaves 3 with either.
  const bool usedUp = !lesson.machine.isHidden();
  // The count from the time of the request. The caller checks afterwards that the bag still holds
  // as many.
  const int had = answer.request().projected.itemCount;
  // Makes a rule that accepts a single value. The comma lets the check run first and then gives
  // the rule something to return.
  const auto is = [=](const Value& expected) {
    return [=](const Value& value) { return require(value.is(expected), invalid), true; };
  };
  return answer.schema<Taught>({"kirvane_id"_n, "item_key"_n, "forget_slot"_n})
      .expect("item_number"_n, whole(1, INT32_MAX, invalid))
      .expect("machine_kind"_n, is(lesson.machine.get("kind"_n)))
      .expect("move_id"_n, is(lesson.move.get("index"_n)))
      .expect("move_key"_n, is(lesson.machine.move()))
      .optional("forgot_move_id"_n, &Taught::forgotMoveId, whole(1, HIGHEST_MOVE, invalid))
      .field("previous_revision"_n, &Taught::previousRevision, revision)
      .field("runtime_revision"_n, &Taught::runtimeRevision, revision)
      .field("remaining_amount"_n, &Taught::remaining, whole(0, INT32_MAX, invalid))
      .custom("consumed"_n,
              [=](Taught& read, const Value& consumed) {
                // The flag has to agree with both the outcome and the kind of machine; the check
                // after it holds the remaining amount to the same condition.
                require(flag(invalid)(consumed) == (read.applied && usedUp), invalid);
              })
      .check([=](const Taught& read) { return read.remaining == had - (read.applied && usedUp); }, invalid)
      .field("moves"_n, &Taught::moves, movesAfter(client.game().data()))(message.body);
}

// Raises Error, having changed nothing, for an answer that doesn't fit.
void applyMachineResult(AuthoritativeClient& client, const Message& message) {
  // Reads and checks the whole answer before it touches the party or the bag. The work is done on
  // a copy of the party, which is handed back only at the end.
  const MutationAnswer answer(client, TEACH);
  const PendingMutation& request = answer.request();
  const std::string item = itemUsed(request);
  const Table data = client.game().data();
  Holdings& held = client.holdings();
  const MachineLesson lesson = lessonOf(data, item);
  const Taught taught = readTaught(client, answer, lesson, message);
  requireAsLeft(held, request, "local machine projection changed while its operation was pending");

  std::vector<ServerMon> party = held.roster().party;
  // Searched by id and not by slot, since the request names the monster itself.
  const auto pupil = std::ranges::find(party, targetOf(request), &ServerMon::kirvaneId);
  require(pupil != party.end(), "machine result references a Kirvane outside the party");
  // The comparison with a bool counts as 1 or 0: a lesson that was applied takes revision 7 to 8,
  // and a refused one must leave it at 7. The first half makes sure that the server started from
  // the revision held here.
  require(pupil->runtimeRevision == taught.previousRevision &&
              taught.runtimeRevision - taught.previousRevision == taught.applied,
          "machine Kirvane revision is invalid");
  if (taught.applied) {
    const int forgetSlot = request.request.get("forget_slot"_n).integer();
    // The lesson is worked out locally as well, and the server's list must come out the same, so a
    // change to one of the other moves doesn't slip in with the new one.
    require(taught.moves == learned(data, pupil->moves, lesson, forgetSlot, taught.forgotMoveId),
            "machine learned move projection is invalid");
  } else {
    // A refusal must be without effect: no move forgotten, and the list as it was.
    require(!taught.forgotMoveId, "rejected machine operation forgot a move");
    require(taught.moves == pupil->moves, "rejected machine operation changed Kirvane moves");
  }

  const std::string name = shownName(data, *pupil);
  // Stands after the checks on the moves and the revision, so an answer that fails one of them is
  // never settled.
  answer.settle(taught);
  // The name goes along because the refusal for a move that can't be learned has a place for it.
  if (!taught.applied) return answer.tell(taught, "", name);
  pupil->moves = taught.moves;
  pupil->runtimeRevision = taught.runtimeRevision;
  // The index must be taken before the party is moved away, since pupil points into that vector.
  const int at = pupil - party.begin();
  held.keepParty(std::move(party));
  held.keepItem(item, taught.remaining);
  // Comes after keepParty, so the happiness is changed on the party as stored with the new move.
  // The save's party counts from one, hence the step from index 0 to 1.
  BramblitFollower::modifyHappiness(client.game().save(), BramblitFollower::Reason::usedTmHm,
                                    Save(client.game().save()).party().at(at + 1));
  client.say(name + " learned\n" + lesson.move.name() + "!");
}

// The one answer that may be wrong without ending the session.
void machineState(AuthoritativeClient& client, const Message& message) {
  try {
    applyMachineResult(client, message);
  } catch (const Error& failure) {
    Logger::warn("authoritative machine result refused: %s", failure.what());
    // Only a pending lesson is dropped. If the message came while some other request was waiting,
    // that one must stay for its own answer.
    auto& pending = client.fence().mutation;
    if (pending && pending->kind == Mutation::machineTeach) pending.reset();
    client.say("Machine teaching\nwas rejected.\fPlease try again.");
  }
}

// Everything else.

struct ItemEffect {
  // What the item did, as far as the server reports it. Several of these can be set at once;
  // effectText picks the one that is told.
  std::optional<int> evolvedTo, learnedMoveId, leveledTo;
  bool revived = false, restoredPp = false, curedStatus = false;
  std::string vitaminStat;
};

struct FieldItemUse : MutationResult {
  // The target's values as the answer states them outside the party. checkTarget holds them
  // against the target's entry in the party.
  int speciesId = 0, level = 0, previousRevision = 0, runtimeRevision = 0, remaining = 0;
  ItemEffect effect;
  std::string gen1;  // the target's state, which must be the same in the party
  std::vector<ServerMon> party;
  std::optional<QuenvikVoskdexProjection> voskdex;
};

const AnswerWords USE{
    .kind = Mutation::fieldItem,
    .label = "authoritative field item result",
    .unsolicited = "unsolicited authoritative field item state",
    .refusals = {{"item_unavailable", "That item is no\nlonger available."},
                 {"no_effect", "It won't have\nany effect."},
                 {"invalid_move_slot", "That move slot\nis unavailable."},
                 {"invalid_forget_slot", "That move slot\nis unavailable."},
                 {"cannot_forget_hm", "HM techniques\ncan't be deleted!"},
                 {"evolution_disabled", "This KIRVANE's\nevolution is disabled."},
                 {"busy", "The bag link is busy.\fPlease try again."},
                 {"backend_rejected", "Item use was\nrejected.\fPlease try again."},
                 {"backend_unavailable", "Item use is unavailable.\fPlease retry this choice."}},
};

// The numbers must be positive when they are present. The other fields accept any value, because
// they only choose the text.
Schema<ItemEffect> itemEffect(const std::string& invalid) {
  using E = ItemEffect;
  const auto number = whole(1, INT32_MAX, invalid);
  return Schema<E>::open(invalid)
      .optional("evolved_to"_n, &E::evolvedTo, whole(1, INT32_MAX, "field item evolution proof is invalid"))
      .optional("learned_move_id"_n, &E::learnedMoveId, number)
      .optional("leveled_to"_n, &E::leveledTo, number)
      .field("revived_hp"_n, &E::revived, anything)
      .across([](E& effect, const Table& record) {
        // Restoring PP and raising its limit are told with the same words, so the two fields are
        // joined in one flag.
        effect.restoredPp = anything(record.get("pp_restored"_n)) || anything(record.get("pp_up_move_slot"_n));
      })
      .field("status_cured"_n, &E::curedStatus, anything)
      .custom("vitamin_stat"_n, [](E& effect, const Value& stat) { effect.vitaminStat = stat.text(); });
}

// Reads the answer and checks what can be judged without the old party. Each check stands after
// the fields it uses, as the proof of an evolution needs the species and the outcome to be read
// already.
FieldItemUse readUse(AuthoritativeClient& client, const MutationAnswer& answer, const Message& message) {
  using U = FieldItemUse;
  const std::string invalid = answer.invalid();
  const auto revision = whole(1, INT32_MAX, invalid);
  const Table data = client.game().data();
  // Unlike some machines, an item applied here is always used up: from 5 held, 4 must remain, and
  // after a refusal 5.
  const int had = answer.request().projected.itemCount;
  return answer.schema<U>({"kirvane_id"_n, "item_key"_n, "move_slot"_n, "forget_slot"_n})
      .expect("item_number"_n, whole(1, INT32_MAX, invalid))
      .field("species_id"_n, &U::speciesId, whole(1, HIGHEST_SPECIES, invalid))
      .field("level"_n, &U::level, whole(1, HIGHEST_WIRE_LEVEL, invalid))
      .field("previous_revision"_n, &U::previousRevision, revision)
      .field("runtime_revision"_n, &U::runtimeRevision, revision)
      .custom("consumed"_n, [=](U& use, const Value& value) { require(flag(invalid)(value) == use.applied, invalid); })
      .field("remaining_amount"_n, &U::remaining, whole(0, INT32_MAX, invalid))
      .check([=](const U& use) { return use.remaining == had - use.applied; }, invalid)
      .custom("gen1"_n, [](U& use, const Value& state) { use.gen1 = Json::encode(state); })
      .field("effect"_n, &U::effect, itemEffect(invalid))
      .check(
          [](const U& use) { return !use.effect.evolvedTo || (use.applied && use.effect.evolvedTo == use.speciesId); },
          "field item evolution proof is invalid")
      .optional("voskdex"_n, &U::voskdex,
                [=](const Value& catalogue) { return QuenvikVoskdexProjection::project(data, catalogue); })
      .check([](const U& use) { return !use.effect.evolvedTo || use.voskdex; },
             "field item evolution omitted its authoritative Voskdex projection")
      .field("party"_n, &U::party,
             [&](const Value& party) { return client.holdings().readParty(party); })(message.body);
}

// Nobody but the target has changed, and that one by a single step.
const ServerMon& checkTarget(const std::vector<ServerMon>& before, const FieldItemUse& use, MonsterId targetId) {
  // Must come first, because the loop below uses the same index for both lists.
  require(use.party.size() == before.size(), "field item removed a party Kirvane");
  const ServerMon* target = nullptr;
  for (size_t at = 0; at < before.size(); at++) {
    const ServerMon &was = before[at], &is = use.party[at];
    const bool isTarget = is.kirvaneId == targetId;
    require(is.kirvaneId == was.kirvaneId && is.slotIndex == was.slotIndex,
            "field item changed a stable Kirvane identity");
    // Only the target of an applied item goes up, by exactly one: from 4 to 5. For the others, and
    // for the target after a refusal, 4 must stay 4.
    require(is.runtimeRevision - was.runtimeRevision == (isTarget && use.applied),
            "field item Kirvane revision is invalid");
    // After a refusal this covers the target too, so its state may not differ either.
    require((isTarget && use.applied) || is.state() == was.state(), "field item changed a non-target Kirvane");
    if (!isTarget) continue;
    target = &is;
    require(use.previousRevision == was.runtimeRevision, "field item target projection is invalid");
  }
  // The pointer is tested first, and a party without the target fails before it could be
  // dereferenced.
  require(target && use.runtimeRevision == target->runtimeRevision && use.speciesId == target->speciesId &&
              use.level == target->level,
          "field item target projection is invalid");
  return *target;
}

// Gives the text for the most telling effect. The order of the tests is the order of rank: an item
// that raised the level and thereby caused an evolution is told as an evolution alone.
std::string effectText(const Table& data, const ItemEffect& effect, const MonState& before, const MonState& after) {
  const std::string name = shownName(data, after);
  // The first name comes from the state before. Without a nickname, the state after would already
  // show the new species in both places.
  if (effect.evolvedTo)
    return shownName(data, before) + " evolved into\n" + Data(data).speciesName(after.species) + "!";
  if (effect.learnedMoveId) {
    const auto moves = indexByNumber(Data(data).moves(), "move");
    // This can still raise an error, so the text has to be made before the answer is settled.
    require(moves.contains(*effect.learnedMoveId), "field item learned move is unavailable");
    return name + " learned\n" + MoveDef::nameIn(data, moves.at(*effect.learnedMoveId)) + "!";
  }
  if (effect.leveledTo) return name + " grew to\nlevel " + std::to_string(*effect.leveledTo) + "!";
  if (effect.revived) return name + "\nis revitalized!";
  if (effect.restoredPp) return "PP was restored!";
  if (!effect.vitaminStat.empty()) return name + "'s " + boxText(upperCase(effect.vitaminStat)) + "\nrose!";
  // With no other effect reported, the text speaks of restored HP.
  return name + (effect.curedStatus ? "'s status\nreturned to normal!" : "'s HP\nwas restored!");
}

// Goes through the same stages as the machine answer: read, compare with the request, check the
// party, and only then settle and store. No catch stands here, so an error goes on to the caller.
void fieldItemState(AuthoritativeClient& client, const Message& message) {
  const MutationAnswer answer(client, USE);
  const PendingMutation& request = answer.request();
  const std::string item = itemUsed(request);
  const Table data = client.game().data();
  Table save = client.game().save();
  Holdings& held = client.holdings();
  require(!Data(data).items().get(Value(item)).absent(), "authoritative field item is unavailable");
  const FieldItemUse use = readUse(client, answer, message);
  // The projection may not unlock the catalogue by itself. Whether it is unlocked must match the
  // story flag in the save.
  require(!use.voskdex || use.voskdex->unlocked == Flags::get(save, agreed::CATALOGUE_RECEIVED),
          "field item Voskdex unlock differs from authoritative story");
  // The checks that follow compare with the held party, which is only the right starting point if
  // it is still the one from the request.
  requireAsLeft(held, request, "local field item projection changed while its operation was pending");
  const std::vector<ServerMon> before = held.roster().party;
  const ServerMon& target = checkTarget(before, use, targetOf(request));
  // The answer holds the target's state twice, once by itself and once within the party. Both are
  // compared in their encoded form; entries of other monsters pass by the first half of the
  // condition.
  for (const Table& entry : ListOf<Table>(message.body.get("party"_n)))
    require(!entry.get("kirvane_id"_n).is(target.kirvaneId) || Json::encode(entry.get("gen1"_n)) == use.gen1,
            "field item target projection is invalid");
  // Made while the old party is at hand and nothing is stored, since it needs the former name and
  // can fail on an unknown move.
  const std::string said = use.applied ? effectText(data, use.effect, before[*target.partySlot], target) : "";

  answer.settle(use);
  // After a refusal the party and the bag aren't written. A catalogue that came with the answer is
  // stored in either case.
  if (use.applied) {
    held.keepParty(use.party);
    held.keepItem(item, use.remaining);
  }
  if (use.voskdex) save.set("voskdex"_n, use.voskdex->record());
  answer.tell(use, said);
}

}  // namespace

// The machine handler keeps an error to itself and tells the player, while the field item handler
// lets it through.
MessageHandlers monsterItemMessages() {
  return {{"machine_state", machineState, "machine state arrived before admission"},
          {"field_item_state", fieldItemState, "field item state arrived before admission"}};
}

}  // namespace kirvane::online
