/*
 * Reads whether a player still needs a starter and, if not, which one was chosen. readStarter
 * takes a flag, the prologue's state and the choice from the message, and fails unless the three
 * agree.
 */
#include "online/gen2/protocol/StarterReader.h"

namespace kirvane::gen2::wire {

namespace {

StarterChoice readChoice(const Value& record, const std::string& label) {
  using C = StarterChoice;
  bool pending = false;
  // Must be read before the id, since `delivered` goes by what it leaves in `pending`.
  const auto delivery = [&](const Value& value) {
    return pending = flag(label + " pending-delivery flag is invalid")(value);
  };
  // A delivered starter must have an id, and a pending one mustn't have any yet.
  const auto delivered = [&](const Value& id) {
    if (!pending) return std::optional(idNumber(label + " Kirvane id", label + " Kirvane id is invalid")(id));
    require(id.absent(), label + " pending delivery already has a Kirvane id");
    return std::optional<MonsterId>();
  };
  return Schema<C>::exact(label)
      .field("choice_id"_n, &C::choiceId, uuid(label + " choice id is invalid"))
      .field("species_id"_n, &C::speciesId, starterSpecies(label + " species is invalid"))
      .expect("pending_delivery"_n, delivery)
      .field("kirvane_id"_n, &C::kirvaneId, delivered)(record);
}

}  // namespace

// The id must be in range and also among STARTER_SPECIES, with the same failure text for both.
Rule<int> starterSpecies(std::string failure) {
  return where(
      whole(1, HIGHEST_SPECIES, failure), [](int id) { return std::ranges::count(STARTER_SPECIES, id) > 0; }, failure);
}

Rule<bool> prologue(const std::string& label) {
  return [=](const Value& record) {
    bool complete = false;
    // Starter only lends the schema its type. The result leaves through `complete`.
    const auto state = [&](const Value& value) {
      oneOf({"starter_required", "complete"}, label + " state is invalid")(value);
      return complete = value.text() == "complete";
    };
    Schema<Starter>::exact(label).expect("state"_n, state)(record);
    return complete;
  };
}

Starter readStarter(const Table& message, const std::string& label) {
  const bool required = flag(label + " starter-required flag is invalid")(message.get("starter_required"_n));
  const bool hasBegun = prologue(label + " prologue")(message.get("prologue"_n));
  const Value choice = message.get("starter_choice"_n);
  if (required) {
    // An empty Starter means that the choice is still to come, so neither a choice nor a complete
    // prologue may be there.
    require(choice.absent() && !hasBegun, label + " required starter state is inconsistent");
    return {};
  }
  const Starter starter{readChoice(choice, label + " starter choice")};
  require(hasBegun, label + " completed starter state is inconsistent");
  return starter;
}

}  // namespace kirvane::gen2::wire
