/*
 * Reads the battle messages of a server into BattleState and SpectatorState, and refuses those
 * that contradict themselves. Fields are read in the order in which a schema lists them, and later
 * steps look at what earlier ones have stored: the trainer is judged by encounter and prompt, the
 * party by the player, the choices by encounter and prompt, and the result by kind, prompt,
 * encounter and choices. Moving such a step up would make it judge by default values. Single
 * choices and events have schemas of their own, which the lists apply to their entries.
 */
#include "online/gen2/protocol/BattleState.h"

#include <set>

#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

constexpr size_t MOST_CHOICES = 68, MOST_EVENTS = 128, LONGEST_LABEL = 64, LONGEST_TEXT = 512;
// The cap is put on max hp alone, and hp is held below it by the comparison of the two.
// LETTER_SPECIES is the one species whose form is read as a letter.
constexpr int MOST_BATTLE_HP = 65535, LETTER_SPECIES = 201;

// These lists stand in the order of their enumerations, since a word's place in the list becomes
// the enumerator. "complete" at place 2 is Kind::complete, so a new word needs its enumerator at
// the same place.
constexpr std::string_view STATE_KINDS[] = {"active", "rejected", "complete"};
// The first seven also serve as the kinds of a choice, in the order of BattleChoice::Kind. "wait"
// and "complete" have no such kind and must stay last, because readChoices tells them apart by
// comparing with Prompt::wait.
constexpr std::string_view PROMPTS[] = {"action",     "move",      "switch", "item_party", "item_move",
                                        "learn_move", "evolution", "wait",   "complete"};
constexpr std::string_view ACTION_GROUPS[] = {"fight", "party", "pack", "run"};
constexpr std::string_view SIDES[] = {"player", "enemy"};
constexpr std::string_view HIT_SOUNDS[] = {"none", "normal", "super", "weak"};
// canEnd compares results by their order, so win, lose and aborted have to stay in front.
constexpr std::string_view RESULTS[] = {"win", "lose", "aborted", "caught", "run", "fled", "draw"};

using State = BattleState;
using Prompt = State::Prompt;
using Choice = BattleChoice;

Rule<std::string> label(const std::string& name) {
  return visibleText(1, LONGEST_LABEL, name + " is invalid");
}

// Adds the fields that a monster has wherever it appears. It is a template so that a
// BattlePartyMon can be filled through the same rules as a plain BattleMon, and the name only goes
// into the error messages.
template <class S>
Schema<S> withMon(Schema<S> schema, const std::string& name) {
  const std::string badHp = name + " hp is invalid";
  // Looks at the species id, which therefore has to be read first. Species 201 with "C" gets the
  // form 'C', while "c" or "AB" is refused. Another species must send false, and its form stays
  // empty. The name is captured by copy because the schema outlives this call.
  const auto form = [=](S& mon, const Value& value) {
    const std::string letter = value.text();
    if (mon.speciesId != LETTER_SPECIES) return require(value.isFalse(), name + " non-Glyphid form is invalid");
    require(letter.size() == 1 && letter[0] >= 'A' && letter[0] <= 'Z', name + " Glyphid form is invalid");
    mon.form = letter[0];
  };
  // A fainted monster with hp 0 is valid, but max hp starts at 1. The comparison follows both
  // fields, as it needs the two of them: 30 of 30 passes and 31 of 30 fails.
  return std::move(schema)
      .field("species_id"_n, &S::speciesId,
             integer(name + " species id", 1).atMost(HIGHEST_SPECIES, name + " species exceeds Gen 2"))
      .field("species_key"_n, &S::speciesKey, gameKey(32, name + " species key is invalid"))
      .field("name"_n, &S::name, label(name + " name"))
      .field("level"_n, &S::level, integer(name + " level", 1).atMost(HIGHEST_LEVEL, name + " level is invalid"))
      .field("hp"_n, &S::hp, integer(name + " hp", 0))
      .field("max_hp"_n, &S::maxHp, integer(name + " max hp", 1).atMost(MOST_BATTLE_HP, badHp))
      .check([](const S& mon) { return mon.hp <= mon.maxHp; }, badHp)
      .field("status"_n, &S::status, ailmentOrFalse(name + " status is invalid"))
      .field("shiny"_n, &S::shiny, flag(name + " shiny flag is invalid"))
      .custom("form"_n, form);
}

Schema<BattleMon> mon(const std::string& name) {
  return withMon(Schema<BattleMon>::exact(name), name);
}

// Checks one member by itself. That slots rise and that a single member is active takes the whole
// list, and is left to readParty.
Schema<BattlePartyMon> partyMon() {
  using M = BattlePartyMon;
  const std::string name = "Gen 2 battle party mon";
  return withMon(Schema<M>::exact(name), name)
      .field("party_slot"_n, &M::partySlot,
             integer("Gen 2 battle party slot", 1).atMost(PARTY_SLOTS, "Gen 2 battle party slot is invalid"))
      .field("active"_n, &M::active, flag("Gen 2 battle party active flag is invalid"));
}

Schema<BattleTrainer> trainer() {
  using T = BattleTrainer;
  return Schema<T>::exact("Gen 2 battle trainer")
      .field("trainer_id"_n, &T::trainerId, routeIdentifier("Gen 2 battle trainer id"))
      .field("class_id"_n, &T::classId, routeIdentifier("Gen 2 battle trainer class"))
      .field("name"_n, &T::name, label("Gen 2 battle trainer name"));
}

// Judges pp and max_pp together, as whether they may appear depends on the kind and on each other.
// It gets the whole record because the target slots are not yet in the choice when it runs.
void readPp(Choice& choice, const Table& record) {
  static const auto pp = integer("Gen 2 battle move pp", 0);
  static const auto maxPp = integer("Gen 2 battle move max pp", 1).atMost(255, "Gen 2 battle move pp is invalid");
  const Value left = record.get("pp"_n), most = record.get("max_pp"_n);
  const bool hasAny = !left.absent() || !most.absent();
  // A move must show its pp. An action may, and then one of the two numbers is enough to demand
  // both. An item's move shows them when it has a target, so the choice that takes the item back
  // comes without.
  const bool showsPp = choice.kind == Choice::Kind::move || (choice.kind == Choice::Kind::action && hasAny) ||
                       (choice.kind == Choice::Kind::itemMove && !record.get("target_party_slot"_n).absent());
  // Zero pp left is valid, but max pp is not below 1. So 0 of 15 passes, while 16 of 15 or a lone
  // pp is refused.
  if (showsPp) {
    require(!left.absent() && !most.absent(), "Gen 2 battle choice exposes incomplete pp");
    choice.pp = pp(left);
    choice.maxPp = maxPp(most);
    require(choice.pp <= choice.maxPp, "Gen 2 battle move pp is invalid");
  } else {
    require(!hasAny, "non-move Gen 2 battle choice exposes pp");
  }
  // FIGHT and pp go together in both directions. An action without any group does not count as
  // FIGHT, so it may not carry pp either.
  if (choice.kind == Choice::Kind::action) {
    const bool fights = choice.actionGroup == Choice::Group::fight;
    require(choice.pp || !fights, "Gen 2 FIGHT action has no move PP");
    require(!choice.pp || fights, "non-FIGHT Gen 2 action exposes move PP");
  }
}

// Needs the pp that readPp has stored. A choice of a party member may have a party slot or none,
// but no move slot. A choice of a move has party slot, move slot and pp, or none of the three.
// Other kinds have no target at all.
void checkTargets(const Choice& choice) {
  const bool toMon = choice.targetPartySlot.has_value(), toMove = choice.targetMoveSlot.has_value();
  if (choice.kind == Choice::Kind::itemParty)
    require(!toMove && !choice.pp, "Gen 2 battle party target exposes move metadata");
  else if (choice.kind == Choice::Kind::itemMove)
    require(toMon == toMove && toMon == choice.pp.has_value(), "Gen 2 battle move target metadata is incomplete");
  else
    require(!toMon && !toMove, "non-item Gen 2 battle choice exposes target metadata");
}

// Reads one choice by itself. The kind comes before the group and the pp, which are judged by it,
// and the targets come last. What choices must have in common is checked in readChoices.
Schema<Choice> choice() {
  using C = Choice;
  // A missing group is accepted here and stays empty, because one choice cannot tell whether the
  // others are grouped.
  const auto group = [known = word<C::Group>(ACTION_GROUPS, "Gen 2 battle action group is invalid")](
                         C& read, const Value& value) {
    if (value.absent()) return;
    require(read.kind == C::Kind::action, "non-action Gen 2 battle choice exposes an action group");
    read.actionGroup = known(value);
  };
  const auto slot = [](const std::string& name, int most) {
    return maybe(integer(name, 1).atMost(most, name + " is invalid"));
  };
  // The schema takes anything for pp and max_pp, since readPp makes the real check with both at
  // hand.
  return Schema<C>::exact("Gen 2 battle choice")
      .field("choice_id"_n, &C::choiceId, routeIdentifier("Gen 2 battle choice id"))
      .field("kind"_n, &C::kind, word<C::Kind>(std::span(PROMPTS).first(7), "Gen 2 battle choice kind is invalid"))
      .field("label"_n, &C::label, label("Gen 2 battle choice label"))
      .field("enabled"_n, &C::enabled, flag("Gen 2 battle choice enabled flag is invalid"))
      .custom("action_group"_n, group)
      .expect("pp"_n, anything)
      .expect("max_pp"_n, anything)
      .across(&readPp)
      .field("target_party_slot"_n, &C::targetPartySlot, slot("Gen 2 battle target party slot", PARTY_SLOTS))
      .field("target_move_slot"_n, &C::targetMoveSlot, slot("Gen 2 battle target move slot", MOVE_SLOTS))
      .then(&checkTargets);
}

Rule<BattleSide> side(const std::string& event) {
  return word<BattleSide>(SIDES, "Gen 2 battle " + event + " side is invalid");
}

// The kind passes unchecked here, as readEvent has already picked the schema by it.
template <class E>
Schema<E> eventOf(const std::string& kind) {
  return Schema<E>::exact("Gen 2 battle " + kind + " event").expect("kind"_n, anything);
}

// The test for an empty key has to come first, or key[0] would read a character that is not there.
bool isMoveKey(std::string_view key) {
  return !key.empty() && key.size() <= 64 && key[0] >= 'A' && key[0] <= 'Z' && std::ranges::all_of(key, isKeyCharacter);
}

// Picks one of five schemas by the event's kind. They are static and so are built once, on the
// first event, and not again for each entry of a list.
BattleEvent readEvent(const Value& record) {
  using A = BattleAnimation;
  using H = BattleHp;
  constexpr auto BAD_PARAMETER = "Gen 2 battle animation parameter is invalid";
  constexpr auto BAD_HP = "Gen 2 battle event hp is invalid";
  static const auto said = eventOf<BattleText>("text").field(
      "text"_n, &BattleText::text, visibleText(1, LONGEST_TEXT, "Gen 2 battle event text is invalid", true));
  static const auto animation =
      eventOf<A>("animation")
          .field("side"_n, &A::side, side("animation"))
          .field("move_key"_n, &A::moveKey, textThat(isMoveKey, "Gen 2 battle animation move key is invalid"))
          .field("parameter"_n, &A::parameter,
                 integer("Gen 2 battle animation parameter", 0).atMost(255, BAD_PARAMETER))
          .field("hit_sound"_n, &A::hitSound,
                 word<A::HitSound>(HIT_SOUNDS, "Gen 2 battle animation hit sound is invalid"));
  static const auto hp =
      eventOf<H>("hp")
          .field("side"_n, &H::side, side("hp event"))
          .field("hp"_n, &H::hp, integer("Gen 2 battle event hp", 0))
          .field("max_hp"_n, &H::maxHp, integer("Gen 2 battle event max hp", 1).atMost(MOST_BATTLE_HP, BAD_HP))
          .check([](const H& event) { return event.hp <= event.maxHp; }, BAD_HP);
  // A switch brings the whole monster and not just a slot, so it goes through the same checks as
  // player and enemy.
  static const auto change = eventOf<BattleSwitch>("switch")
                                 .field("side"_n, &BattleSwitch::side, side("switch event"))
                                 .field("mon"_n, &BattleSwitch::mon, mon("Gen 2 battle switch mon"));
  static const auto faint = eventOf<BattleFaint>("faint").field("side"_n, &BattleFaint::side, side("faint event"));

  // The record must be known to be a table before it is opened as one to look up its kind.
  require(record.kind() == Kind::table, "Gen 2 battle event must be an object");
  const std::string kind = Table(record).get("kind"_n).text();
  if (kind == "text") return said(record);
  if (kind == "animation") return animation(record);
  if (kind == "hp") return hp(record);
  if (kind == "switch") return change(record);
  // The other four kinds have returned by now, so what is not a faint is unknown and is refused.
  require(kind == "faint", "Gen 2 battle event kind is invalid");
  return faint(record);
}

// In the wild only the separate move prompt is ruled out. Battles against a trainer are held to
// neither this list nor the next.
bool promptsInWild(Prompt prompt) {
  return prompt != Prompt::move;
}
// A duel has no prompts for items, for learning a move or for evolution, nor a separate one for
// moves.
bool promptsInDuel(Prompt prompt) {
  return prompt == Prompt::action || prompt == Prompt::switchMon || prompt == Prompt::wait ||
         prompt == Prompt::complete;
}
bool promptsForItem(Prompt prompt) {
  return prompt == Prompt::itemParty || prompt == Prompt::itemMove;
}

// Checks the prompt along with the trainer, because both depend on the encounter. A wild battle
// may leave the trainer out or send false, and state.trainer stays empty. In the other encounters
// the record must be a full trainer.
void readOpponent(State& state, const Value& record) {
  static const auto opponent = trainer();
  if (state.encounter == State::Encounter::wild) {
    require(record.absent() || record.isFalse(), "wild Gen 2 battle exposes a trainer");
    return require(promptsInWild(state.prompt), "wild Gen 2 battle prompt is invalid");
  }
  if (state.encounter == State::Encounter::pvp)
    require(promptsInDuel(state.prompt), "Gen 2 PvP battle prompt is invalid");
  state.trainer = opponent(record);
}

// Runs after the player has been read, since the active member has to be the same monster.
void readParty(State& state, const Value& list) {
  static const auto member = partyMon();
  // Points into state.party, so it is set only after the finished list has been stored there.
  const BattlePartyMon* active = nullptr;
  // Sees each member together with those before it. Slots may have gaps but must rise: 1, 3, 4
  // passes, and 1, 3, 3 is refused, which also rules out a slot used twice.
  const auto fits = [&](const std::vector<BattlePartyMon>& before, const BattlePartyMon& next) {
    require(before.empty() || before.back().partySlot < next.partySlot,
            "Gen 2 battle party is not strictly ordered by slot");
    require(!next.active || std::ranges::count(before, true, &BattlePartyMon::active) == 0,
            "Gen 2 battle party has more than one active mon");
  };
  const std::string name = "Gen 2 battle party";
  state.party = listInTurn(name, PARTY_SLOTS, std::cref(member), fits)(list);
  require(!state.party.empty(), "Gen 2 battle party is empty");
  for (const BattlePartyMon& mon : state.party)
    if (mon.active) active = &mon;
  // The cast drops slot and active flag, which the player does not have, and compares the rest:
  // hp, status, name, form and so on. A party without an active member fails here too.
  require(active && static_cast<const BattleMon&>(*active) == state.player,
          "Gen 2 battle player conflicts with the active party mon");
}

// Checks the choices against each other and against the prompt. An empty list may pass here for
// some prompts, and readResult then decides whether it is allowed.
void readChoices(State& state, const Value& list) {
  static const auto record = choice();
  std::set<std::string> ids;
  std::set<std::pair<int, int>> targets;
  const auto fits = [&](const std::vector<Choice>&, const Choice& next) {
    require(ids.insert(next.choiceId).second, "Gen 2 battle choices contain a duplicate id");
    require(state.encounter != State::Encounter::pvp || next.actionGroup != Choice::Group::pack,
            "Gen 2 PvP battle exposes a PACK choice");
    // A missing move slot counts as 0, which no real slot has. Two choices for party slot 2 both
    // become (2, 0) and clash, while (2, 1) and (2, 3) are different moves of one monster. The
    // choice that takes the item back has no target and is left out.
    if (promptsForItem(state.prompt) && next.targetPartySlot)
      require(targets.emplace(*next.targetPartySlot, next.targetMoveSlot.value_or(0)).second,
              "Gen 2 battle item choices contain a duplicate target");
    // Compares by number, as Kind and the first seven prompts share their order: itemMove is 4 in
    // both. Under wait and complete this lets choices through, and readResult refuses them.
    require(state.prompt >= Prompt::wait || static_cast<int>(next.kind) == static_cast<int>(state.prompt),
            "Gen 2 battle choice conflicts with its prompt");
  };
  state.choices = listInTurn("Gen 2 battle choices", MOST_CHOICES, std::cref(record), fits)(list);

  const auto isGrouped = [](const Choice& one) { return one.actionGroup.has_value(); };
  const auto cancels = [](const Choice& one) { return !one.targetPartySlot; };
  // Action choices are grouped all together or not at all, so a caller may look at one of them to
  // know about the rest.
  const size_t grouped = std::ranges::count_if(state.choices, isGrouped);
  if (state.prompt == Prompt::action)
    require(grouped == 0 || grouped == state.choices.size(), "Gen 2 battle action grouping is incomplete");
  else
    require(grouped == 0, "non-action Gen 2 battle prompt exposes action grouping");
  // A choice without a party slot is the one that takes the item back. With none the player would
  // be stuck in the prompt, and with two the answer would be ambiguous.
  if (promptsForItem(state.prompt))
    require(std::ranges::count_if(state.choices, cancels) == 1,
            "Gen 2 battle item prompt must expose exactly one cancel choice");
}

// Relies on the order of BattleResult. A trainer battle ends in win, lose or aborted, a wild one
// in anything but a draw, and a duel in win, lose or draw.
bool canEnd(State::Encounter encounter, BattleResult result) {
  if (encounter == State::Encounter::trainer) return result <= BattleResult::aborted;
  if (encounter == State::Encounter::wild) return result != BattleResult::draw;
  return result <= BattleResult::lose || result == BattleResult::draw;
}

// Comes last, as it needs kind, prompt, encounter and the finished choices.
void readResult(State& state, const Value& value) {
  const bool isOver = state.prompt == Prompt::complete;
  // Kind and prompt must both say complete, or neither. A finished battle has no choices left and
  // a result that fits its encounter.
  if (state.kind == State::Kind::complete) {
    constexpr auto INVALID = "terminal Gen 2 battle state is invalid";
    state.result = word<BattleResult>(RESULTS, INVALID)(value);
    return require(isOver && state.choices.empty() && canEnd(state.encounter, *state.result), INVALID);
  }
  // A rejected state is treated like an active one: its result must be false, and it still has to
  // wait or to offer something.
  require(!isOver && value.isFalse(), "non-terminal Gen 2 battle state has a result");
  if (state.prompt == Prompt::wait) return require(state.choices.empty(), "waiting Gen 2 battle state has choices");
  // Disabled choices may be listed, but at least one must be open to the player. This also refuses
  // an empty list.
  require(std::ranges::count(state.choices, true, &Choice::enabled) > 0,
          "interactive Gen 2 battle state has no enabled choice");
}

Schema<SpectatorState::Side> duellist(const std::string& name) {
  using S = SpectatorState::Side;
  return Schema<S>::exact(name)
      .field("trainer"_n, &S::trainer, trainer())
      .field("active_kirvane"_n, &S::activeKirvane, mon(name + " active Kirvane"));
}

}  // namespace

// The schema is static and shared by all calls, so its steps keep nothing of a single message and
// write to the state they are handed.
BattleState readBattleState(const Value& message) {
  using S = State;
  // Stands after the prompt in the schema, because the prompt decides whether a label is required
  // or forbidden.
  const auto itemLabel = [rule = label("Gen 2 battle item label")](S& state, const Value& value) {
    if (promptsForItem(state.prompt))
      state.itemLabel = rule(value);
    else
      require(value.absent(), "non-item Gen 2 battle prompt exposes an item label");
  };
  static const auto schema =
      Schema<S>::exact("Gen 2 battle state")
          .expect("type"_n, oneOf({"battle_state"}, "expected a Gen 2 battle state"))
          .field("encounter_id"_n, &S::encounterId, routeIdentifier("Gen 2 battle encounter"))
          .field("revision"_n, &S::revision, revisionNumber("Gen 2 battle revision"))
          .field("kind"_n, &S::kind, word<S::Kind>(STATE_KINDS, "Gen 2 battle state kind is invalid"))
          .field("prompt"_n, &S::prompt, word<Prompt>(PROMPTS, "Gen 2 battle prompt is invalid"))
          .custom("item_label"_n, itemLabel)
          .optional("encounter_kind"_n, &S::encounter,
                    word<S::Encounter>(S::ENCOUNTERS, "Gen 2 battle encounter kind is invalid"))
          .custom("trainer"_n, &readOpponent)
          .field("player"_n, &S::player, mon("Gen 2 battle player"))
          .field("enemy"_n, &S::enemy, mon("Gen 2 battle enemy"))
          .custom("party"_n, &readParty)
          .custom("choices"_n, &readChoices)
          .field("events"_n, &S::events, boundedList("Gen 2 battle events", MOST_EVENTS, &readEvent))
          .custom("result"_n, &readResult);
  return schema(message);
}

// Kind, events and item label may differ, and all else must be equal, the revision too. It works
// on a copy and the full comparison, so a field added to BattleState counts by itself until it is
// levelled out here.
bool haveSameMechanics(const BattleState& one, const BattleState& other) {
  BattleState shownAlike = other;
  shownAlike.kind = one.kind;
  shownAlike.events = one.events;
  shownAlike.itemLabel = one.itemLabel;
  return one == shownAlike;
}

// The kind is kept as a flag and has to be read before the result. Host and guest are both read
// before their trainer ids are compared.
SpectatorState readSpectatorState(const Value& message) {
  using S = SpectatorState;
  constexpr auto BAD_HEADER = "Gen 2 PvP spectator state header is invalid";
  // Does not take "rejected", which a battle state may have.
  const auto isComplete = [](const Value& kind) {
    oneOf({"active", "complete"}, BAD_HEADER)(kind);
    return kind.text() == "complete";
  };
  // RESULTS also holds words that cannot end a duel, such as "caught", so the three that can are
  // checked first. While the duel is active, the result must be false and stays empty.
  const auto result = [](S& state, const Value& value) {
    constexpr auto BAD_RESULT = "Gen 2 terminal PvP spectator result is invalid";
    if (!state.complete) return require(value.isFalse(), "Gen 2 active PvP spectator state has a result");
    oneOf({"win", "lose", "draw"}, BAD_RESULT)(value);
    state.result = word<BattleResult>(RESULTS, BAD_RESULT)(value);
  };
  static const auto schema =
      Schema<S>::exact("Gen 2 PvP spectator state")
          .expect("type"_n, oneOf({"pvp_spectate_state"}, BAD_HEADER))
          .field("encounter_id"_n, &S::encounterId, uuid(BAD_HEADER))
          .expect("encounter_kind"_n, oneOf({"pvp"}, BAD_HEADER))
          .field("kind"_n, &S::complete, isComplete)
          .optional("initial"_n, &S::initial, exactFlag(true, BAD_HEADER))
          .field("revision"_n, &S::revision, revisionNumber("Gen 2 PvP spectator revision"))
          .field("host"_n, &S::host, duellist("Gen 2 PvP spectator host"))
          .field("guest"_n, &S::guest, duellist("Gen 2 PvP spectator guest"))
          .check([](const S& state) { return state.host.trainer.trainerId != state.guest.trainer.trainerId; },
                 "Gen 2 PvP spectator trainers are duplicated")
          .field("events"_n, &S::events, boundedList("Gen 2 PvP spectator events", MOST_EVENTS, &readEvent))
          .custom("result"_n, result);
  return schema(message);
}

}  // namespace kirvane::gen2::wire
