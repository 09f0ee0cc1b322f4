// The choices that an authority has left waiting in a battle.
#include <set>

#include "battle/records/Headless.h"
#include "core/Data.h"
#include "kirvane/Evolution.h"
#include "world/checkpoint/Checks.h"
#include "world/checkpoint/Plain.h"

namespace kirvane::checkpoints {

namespace {

// Evolutions name their species by dex number, from 1 to 151. The history holds at most six of
// them and the queue five, because the one that waits is kept beside the queue.
constexpr int LAST_IN_CATALOGUE = 151, HIGHEST_EVOLVING_LEVEL = 100, MOST_EVOLUTIONS = 6;

struct GrowthChoice : Record {
  using Record::Record;
  Value partySlot() const { return get("party_slot"_n); }
};

struct MoveLearnChoice : GrowthChoice {
  using GrowthChoice::GrowthChoice;
  Value move() const { return get("move_key"_n); }
  Value resumeAfter() const { return get("resume_after"_n); }
  Value deferred() const { return get("deferred"_n); }
};

struct EvolutionChoice : GrowthChoice {
  using GrowthChoice::GrowthChoice;
  static constexpr int FIELDS = 5;  // and `accepted`, once it has been answered
  Value monsterId() const { return get("kirvane_id"_n); }
  Value from() const { return get("from_species_id"_n); }
  Value to() const { return get("to_species_id"_n); }
  Value level() const { return get("level"_n); }
  Value accepted() const { return get("accepted"_n); }
};

// Stops at the first element that fails. A list without elements passes, so a caller that needs at
// least one has to check the length itself.
template <class Element, class Test>
bool eachOf(const Value& list, const Test& passes) {
  for (const Element element : ListOf<Element>(list))
    if (!passes(element)) return false;
  return true;
}

// The slot counts from 1 to the party's length, and the move must be a text key of a table in the
// move registry. `deferred` may be left out.
bool validMoveLearn(const MoveLearnChoice& choice, const Party& party, const Data& data) {
  return isWhole(choice.partySlot(), 1, party.length()) && names(choice.move(), data.moves()) &&
         (choice.resumeAfter().is(AfterQueue::MENU) || choice.resumeAfter().is(AfterQueue::FINISH)) &&
         (choice.deferred().absent() || choice.deferred().kind() == Kind::boolean);
}

// Species are keyed by id and not by dex number, hence the search. Gives an empty value when no
// species has the number.
Value speciesByDex(const Data& data, const Value& number) {
  for (const auto& [id, species] : data.species().entries())
    if (Species(species).dex() == number.integer()) return id;
  return {};
}

bool validEvolution(const EvolutionChoice& choice, bool answered, const Party& party, const Data& data) {
  // An unanswered choice has exactly 5 fields and an answered one 6, so a stray field is refused.
  // These range checks must stay ahead of the lines below, which use the slot as an index into the
  // party.
  if (std::ssize(choice.entries()) != EvolutionChoice::FIELDS + answered || !isWhole(choice.monsterId(), 1) ||
      !isWhole(choice.partySlot(), 1, party.length()) || !isWhole(choice.from(), 1, LAST_IN_CATALOGUE) ||
      !isWhole(choice.to(), 1, LAST_IN_CATALOGUE) || choice.from().is(choice.to()) ||
      !isWhole(choice.level(), 1, HIGHEST_EVOLVING_LEVEL) || (answered && choice.accepted().kind() != Kind::boolean))
    return false;
  const Monster mon = party.at(choice.partySlot().integer());
  const Value from = speciesByDex(data, choice.from()), to = speciesByDex(data, choice.to());
  // Once accepted, the monster must already be of the new species; unanswered or declined, it must
  // still be of the old one. For a change from 4 to 5, its dex number must be 5 after a yes and 4
  // otherwise.
  const int present = (choice.accepted().isTrue() ? choice.to() : choice.from()).integer();
  if (mon.get("noEvo"_n).isTrue() || !choice.level().is(mon.level()) || mon.speciesIn(data.record()).dex() != present)
    return false;
  // The old species' own rows must offer this change by level. A row for level 16 admits a monster
  // at level 18, but not one at 15.
  for (const EvolutionRow row : EvolutionRow::of(Species(data.species().get(from))))
    if (row.method() == "LEVEL" && to.is(row.species()) && row.level() <= mon.level()) return true;
  return false;
}

void checkMoveLearning(const Headless& choices, const Party& party, const Data& data) {
  const auto isValid = [&](const MoveLearnChoice& choice) { return validMoveLearn(choice, party, data); };
  const bool waits = choices.has(Headless::MOVE_LEARN);
  demand(!waits || isValid(MoveLearnChoice(choices.get(Headless::MOVE_LEARN))), BAD_CONTENT,
         "Move-learning choice state is invalid.");
  const Value queue = choices.get(Headless::MOVE_LEARN_QUEUE);
  // A queue may exist only behind a choice that waits, and must not be empty. Its entries may
  // share a party slot, unlike evolutions.
  demand(queue.absent() || (waits && Table(queue).length() >= 1 && eachOf<MoveLearnChoice>(queue, isValid)),
         BAD_CONTENT, "Move-learning choice queue is invalid.");
}

void checkEvolutions(const Headless& choices, const Party& party, const Data& data) {
  // Shared by the history, the waiting choice and the queue, so that a monster or a slot found in
  // one of them can't turn up again in another.
  std::set<int> monsters, slots;
  const auto uniqueEvolution = [&](const EvolutionChoice& choice) {
    return monsters.insert(choice.monsterId().integer()).second && slots.insert(choice.partySlot().integer()).second;
  };
  const auto allValid = [&](const Value& list, bool answered) {
    return eachOf<EvolutionChoice>(list, [&](const EvolutionChoice& choice) {
      return validEvolution(choice, answered, party, data) && uniqueEvolution(choice);
    });
  };
  const bool waits = choices.has(Headless::EVOLUTION);
  const EvolutionChoice next(choices.get(Headless::EVOLUTION));
  const Value history = choices.get(Headless::EVOLUTION_HISTORY), queue = choices.get(Headless::EVOLUTION_QUEUE),
              prepared = choices.get(Headless::EVOLUTION_PREPARED);
  demand(!waits || validEvolution(next, false, party, data), BAD_CONTENT, "Evolution choice state is invalid.");
  // An empty history passes, since a size of 0 still counts as an answer from denseArraySize. The
  // queue's size is compared with 1 instead, so there both an empty list and one with gaps fail.
  demand(history.absent() || (denseArraySize(history, MOST_EVOLUTIONS) && allValid(history, true)), BAD_CONTENT,
         "Evolution history is invalid.");
  demand(!waits || uniqueEvolution(next), BAD_CONTENT, "Evolution choice state is duplicated.");
  demand(queue.absent() || (waits && denseArraySize(queue, MOST_EVOLUTIONS - 1) >= 1 && allValid(queue, false)),
         BAD_CONTENT, "Evolution choice queue is invalid.");
  demand(prepared.absent() || prepared.isTrue(), BAD_CONTENT, "Evolution preparation marker is invalid.");
  // Without the marker there may be neither a waiting choice nor a history. A queue is already
  // ruled out, as it needs a waiting choice.
  demand(prepared.isTrue() || (!waits && history.absent()), BAD_CONTENT, "Evolution state was not prepared.");
}

bool needsReplacing(const Party& party, int active) {
  const Value hp = party.at(active).get("hp"_n);
  return isNumber(hp) && hp.number() <= 0 && party.firstHealthy();
}

}  // namespace

void validateHeadless(const BattleModel& model, const Party& party, const Table& data) {
  const Headless choices(model);
  checkMoveLearning(choices, party, Data(data));
  checkEvolutions(choices, party, Data(data));

  const Value result = choices.get(Headless::PENDING_RESULT);
  const bool isResult = result.is(BattleResult::WIN) || result.is(BattleResult::LOSE) || result.is(BattleResult::RUN) ||
                        result.is(BattleResult::CAUGHT);
  // A result may be deferred only while growth waits. The next check adds the reverse for
  // evolutions: one that waits needs a deferred result.
  demand(result.absent() || (isResult && choices.growthWaits()), BAD_CONTENT, "Deferred battle result is invalid.");
  demand(!choices.has(Headless::EVOLUTION) || !result.absent(), BAD_CONTENT,
         "Evolution choice has no deferred result.");
  demand(choices.replacement().absent() ||
             (choices.replacement().isTrue() && needsReplacing(party, model.player().index())),
         BAD_CONTENT, "Replacement choice state is invalid.");
}

}  // namespace kirvane::checkpoints
