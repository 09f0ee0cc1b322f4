/*
 * Reads the evolution part of a battle state and holds it against the party in the same state.
 * evolutionFields takes the history first, then splits on whether the boundary is a choice about
 * evolution: there an offer and its two answers are needed, elsewhere neither may appear. The
 * kind, detail, party and choices must already be in the BattleBoundary when these fields run,
 * since the checks compare against them.
 */
#include "online/protocol/Evolutions.h"

#include "online/protocol/Wording.h"

namespace kirvane::online {

namespace {

// Shared by history and offer. Only the history adds "accepted", so an offer keeps the default
// false and is held against the species before the change.
Schema<EvolutionRecord> evolutionRecord(const std::string& label) {
  using R = EvolutionRecord;
  constexpr auto BAD_PAIR = "battle evolution species transition is invalid";
  return Schema<R>::exact(label)
      .field("kirvane_id"_n, &R::kirvaneId, integer<MonsterId>("battle evolution Kirvane id", 1))
      .field("party_slot"_n, &R::partySlot,
             integer("battle evolution party slot", 1).atMost(PARTY_SLOTS, "battle evolution party slot exceeds six"))
      .field("from_species_id"_n, &R::fromSpeciesId,
             integer("battle evolution source species", 1).atMost(HIGHEST_SPECIES, BAD_PAIR))
      .field("to_species_id"_n, &R::toSpeciesId,
             integer("battle evolution target species", 1).atMost(HIGHEST_SPECIES, BAD_PAIR))
      .check([](const R& record) { return record.fromSpeciesId != record.toSpeciesId; }, BAD_PAIR)
      .field("level"_n, &R::level,
             integer("battle evolution level", 1)
                 .atMost(HIGHEST_WIRE_LEVEL, "battle evolution level exceeds one hundred"));
}

// The party shows the outcome of a decision. For a record from species 4 to 5, the monster in that
// slot must be a 5 if it was accepted and still a 4 if not, at the record's level in both cases.
void holdAgainstParty(const BattleBoundary& state, const EvolutionRecord& record, std::string_view conflict) {
  const auto inSlot = [&](const BattleMon& mon) { return mon.partySlot == record.partySlot; };
  // Counted before the search, which would stop at the first match and hide a second monster in
  // the same slot.
  require(std::ranges::count_if(state.party, inSlot) <= 1, "battle evolution party slot is duplicated");
  const auto mon = std::ranges::find_if(state.party, inSlot);
  require(mon != state.party.end() && mon->level == record.level &&
              mon->speciesId == (record.accepted ? record.toSpeciesId : record.fromSpeciesId),
          conflict);
}

void checkHistory(const BattleBoundary& state) {
  for (const EvolutionRecord& record : state.evolutionHistory)
    holdAgainstParty(state, record, "battle evolution history conflicts with the public party");
}

// The offer must differ from every decided record in both monster and slot; sharing either one is
// enough to refuse it. It runs after the offer has been read, as it dereferences it.
void checkOffer(const BattleBoundary& state) {
  for (const EvolutionRecord& decided : state.evolutionHistory)
    require(decided.kirvaneId != state.evolution->kirvaneId && decided.partySlot != state.evolution->partySlot,
            "battle evolution offer duplicates a completed decision");
  holdAgainstParty(state, *state.evolution, "battle evolution offer conflicts with the public party");
}

// An object with members has no length, and so fails as any list does that hasn't two rows.
void checkAnswers(const Value& choices) {
  constexpr auto INVALID = "battle evolution choice is invalid";
  const Table list(choices);
  require(list.length() == 2, "battle evolution choice must contain ACCEPT and CANCEL");
  const auto answer = Schema<BattleChoice>::exact("battle evolution choice")
                          .expect("kind"_n, oneOf({"evolution"}, INVALID))
                          .field("accept"_n, &BattleChoice::accept, flag(INVALID));
  // The two answers may stand in either order, but one must accept and the other decline.
  const BattleChoice first = answer(list.get(1));
  require(answer(list.get(2)).accept != first.accept, INVALID);
}

}  // namespace

std::vector<EvolutionRecord> validateEvolutionHistory(const Value& history) {
  using R = EvolutionRecord;
  static const auto records = listOf(
      evolutionRecord("battle evolution history record")
          .field("accepted"_n, &R::accepted, flag("battle evolution decision must be boolean")),
      PARTY_SLOTS, "battle evolution history must be a bounded list", "battle evolution history is not a dense list");
  std::vector<R> read = records(history);
  // Checked over the whole list, since one record can't show that another repeats its monster or
  // its slot.
  require(distinct(&R::kirvaneId)(read) && distinct(&R::partySlot)(read),
          "battle evolution history contains a duplicate Kirvane");
  return read;
}

Schema<BattleBoundary> evolutionFields() {
  using B = BattleBoundary;
  const auto isOffer = [](const B& state) { return state.kind == B::Kind::choice && state.detail == "evolution"; };
  const auto offersNone = [](const B& state) {
    return std::ranges::none_of(state.choices, [](const BattleChoice& choice) { return choice.kind == "evolution"; });
  };
  // The history lies inside the view, while the offer and its choices are members of the message
  // itself. Both history and party must be in place before checkHistory compares them.
  return Schema<B>::open()
      .within("view"_n, Schema<B>::open().field("evolution_history"_n, &B::evolutionHistory, &validateEvolutionHistory))
      .then(checkHistory)
      .when(isOffer,
            Schema<B>::open()
                .field("evolution"_n, &B::evolution, evolutionRecord("battle evolution offer"))
                .then(checkOffer)
                .expect("choices"_n, &checkAnswers),
            Schema<B>::open()
                .forbid("evolution"_n, "battle evolution offer appeared outside its choice boundary")
                .check(offersNone, "battle evolution command appeared outside its choice boundary"));
}

}  // namespace kirvane::online
