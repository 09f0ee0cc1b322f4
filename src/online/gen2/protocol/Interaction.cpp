/*
 * Turns two server messages, an interaction and the answer to a story command, into checked
 * structs. readInteraction reads the common members first, then picks by kind a row of kindFields,
 * which reads that kind's own members and refuses text, shop or starter members foreign to it.
 * Later steps of a schema lean on values that earlier ones have stored, so the order of the calls
 * in a chain matters. readStoryCommandResult judges an answer by the command that was sent and the
 * revisions that the client holds.
 */
#include "online/gen2/protocol/Interaction.h"

#include <set>

#include "base/text/Ascii.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/SharedItems.h"
#include "online/gen2/protocol/StarterReader.h"

namespace kirvane::gen2::wire {

namespace {

// Up to four story actions are read, yet checkActions lets only one or two through: a list of
// three passes the bound and fails there.
constexpr size_t MOST_STOCK = 64, MOST_SELL_ITEMS = 212, MOST_TEXTS = 16, MOST_BINDINGS = 16, MOST_ACTIONS = 4;
constexpr int MOST_PRICE = 65535, HIGHEST_STORY_NUMBER = 999999;

// This list and the word lists below stand in the order of the enums they are read into, so a new
// word and its enum member must go in at the same place. The kinds also index the rows of
// kindFields.
constexpr std::string_view INTERACTION_KINDS[] = {"read_only_text", "kirvane_pc", "voskcenter_heal", "kirvane_mart",
                                                  "starter_choice", "elevator",   "story_event"};
constexpr std::string_view MART_TYPES[] = {"standard", "herb", "bargain", "pharmacy"};
constexpr std::string_view TRIGGERS[] = {"action", "server", "resume"};
constexpr std::string_view PRESENTATIONS[] = {"dialogue", "phone", "vosk_flute"};
constexpr std::string_view BINDING_TOKENS[] = {"STRBUF", "NUM"};
constexpr std::string_view BINDING_KINDS[] = {"item", "species", "badge", "number"};
constexpr std::string_view ACTION_LABELS[] = {"CONTINUE", "YES", "NO", "PLAY", "CANCEL"};
constexpr std::string_view COMMAND_REASONS[] = {
    "applied",      "busy",           "stale_profile",        "stale_story",    "stale_step",
    "not_at_event", "authority_lost", "requirements_not_met", "inventory_full", "already_complete"};

using InteractionFields = Schema<Interaction>;

// The row's item, which the server must name as we do.
template <class S>
Schema<S> pricedItem(Schema<S> fields, const std::string& label, std::function<bool(std::string_view)> fits,
                     const std::string& failure) {
  // What find gives is used without a null check here and in sameName. That holds because item_key
  // is read before them and both callers pass a fits that refuses a key SharedItems lacks. The
  // lambdas copy label and failure, as the returned schema outlives this call.
  const auto sameNumber = [=, number = integer(label + " item number", 1)](S& row, const Value& value) {
    require(number(value) == SharedItems::all().find(row.itemKey)->number, failure);
  };
  const auto sameName = [=](S& row, const Value& value) {
    require(value.text() == SharedItems::all().find(row.itemKey)->displayName, failure);
  };
  return std::move(fields)
      .field("item_key"_n, &S::itemKey, textThat(std::move(fits), failure))
      .custom("item_number"_n, sameNumber)
      .custom("display_name"_n, sameName)
      .field("unit_price"_n, &S::unitPrice, integer(label + " unit price", 0).atMost(MOST_PRICE, failure));
}

// Rows may come in any order, but a key may come only once.
std::vector<Mart::Stock> readStock(const Value& list) {
  using S = Mart::Stock;
  const std::string label = "Gen 2 Kirvane Mart", failure = label + " stock is not canonical";
  std::set<std::string, std::less<>> met;
  // The key is looked up first, then put in the set; emplace reports false for one already there,
  // so the second row of the same item fails. The set must be new for each list, or a later shop
  // would be refused for items of an earlier one.
  const auto isNew = [&](std::string_view key) { return SharedItems::all().find(key) && met.emplace(key).second; };
  const auto row = pricedItem(Schema<S>::exact(label + " stock row"), label, isNew, failure)
                       .field("quantity_limit"_n, &S::quantityLimit,
                              integer(label + " quantity limit", 1).atMost(MOST_OF_AN_ITEM, failure))
                       .field("sold_out"_n, &S::soldOut, flag(failure))
                       .field("sellable"_n, &S::sellable, flag(failure));
  std::vector<S> stock = boundedList(label + " stock", MOST_STOCK, row)(list);
  require(!stock.empty(), "Gen 2 Kirvane Mart stock is empty");
  return stock;
}

// Needs mart.type to be read already, as sellEnabled() depends on it.
void readSellItems(Mart& mart, const Value& list) {
  using S = Mart::SellItem;
  const std::string label = "Gen 2 Kirvane Mart", failure = label + " sell inventory is not canonical";
  std::string last;
  // Each key must be greater than the one before, which rules out duplicates as well: "a", "b"
  // passes, while "b", "a" and "a", "a" fail. In a mart that doesn't buy, the first row already
  // fails, so no list with rows gets through.
  const auto isNext = [&](std::string_view key) {
    return mart.sellEnabled() && SharedItems::all().find(key) && std::exchange(last, key) < key;
  };
  mart.sellItems = boundedList(
      label + " sell inventory", MOST_SELL_ITEMS,
      pricedItem(Schema<S>::exact(label + " sell row"), label + " sell", isNext, failure)
          .field("amount"_n, &S::amount, integer(label + " sell amount", 1).atMost(MAX_PLAYER_ID, failure)))(list);
}

// The id is copied into the schema's check, since mart_id has to repeat the id of the interaction
// around it.
Schema<Mart> martOf(const std::string& interactionId) {
  constexpr auto INVALID = "Gen 2 Kirvane Mart authority is invalid";
  // The flag carries nothing of its own: it must be true for a standard mart and false for the
  // others. A "herb" mart with sell_enabled true is refused.
  const auto isOfType = [](Mart& mart, const Value& value) {
    require(flag(INVALID)(value) == mart.sellEnabled(), INVALID);
  };
  // mart_type has to come before sell_enabled and sell_items, which are both judged by it.
  return Schema<Mart>::exact("Gen 2 Kirvane Mart projection")
      .expect("contract_version"_n, whole(1, 1, INVALID))
      .field("mart_id"_n, &Mart::martId, textThat([=](std::string_view id) { return id == interactionId; }, INVALID))
      .field("mart_type"_n, &Mart::type, word<Mart::Type>(MART_TYPES, INVALID))
      .custom("sell_enabled"_n, isOfType)
      .field("variant_id"_n, &Mart::variantId, routeIdentifier("Gen 2 Kirvane Mart variant"))
      .field("stock"_n, &Mart::stock, &readStock)
      .custom("sell_items"_n, &readSellItems);
}

// Also takes the interaction and the whole message, because the lift's map, id and foreign members
// are checked along with its own record.
Elevator readElevator(const Value& record, const Interaction& around, const Table& message) {
  using E = Elevator;
  // Set by isStore while the building is read, then used by floors and isFloor without a null
  // check. The building must therefore stay the first field below.
  const agreed::Store* store = nullptr;
  const auto isStore = [&](std::string_view building) {
    const auto found = std::ranges::find(agreed::STORES, building, &agreed::Store::building);
    store = found == std::end(agreed::STORES) ? nullptr : &*found;
    return store != nullptr;
  };
  // Both names follow from the building: "north" would need the map "NORTH_DEPT_STORE_ELEVATOR"
  // and the id "elevator:NORTH_DEPT_STORE_ELEVATOR". The absent members are checked here since the
  // elevator's row in kindFields forbids none itself.
  const auto isItsLift = [&](const E& elevator) {
    const std::string map = upperCase(elevator.building) + "_DEPT_STORE_ELEVATOR";
    const auto isAbsent = [&](Name name) { return message.get(name).absent(); };
    return around.mapId == map && around.interactionId == "elevator:" + map && isAbsent("text_ref"_n) &&
           isAbsent("mart"_n) && isAbsent("species_ids"_n) && isAbsent("suggested_species_id"_n);
  };
  // The list must be the store's own, floor for floor and in the same order. One too long breaks
  // the bound, one too short the size check, and a swapped pair the comparison.
  const auto floors = [&](const Value& list) {
    const size_t count = store->floors.size();
    const std::vector<std::string> given =
        boundedList("Gen 2 elevator floors", count, [](const Value& floor) { return floor.text(); })(list);
    require(given.size() == count, "Gen 2 elevator floor list is incomplete");
    require(std::ranges::equal(given, store->floors), "Gen 2 elevator floor list is not canonical");
    return given;
  };
  const auto isFloor = [&](std::string_view floor) { return std::ranges::count(store->floors, floor) > 0; };
  return Schema<E>::exact("Gen 2 elevator")
      .field("building"_n, &E::building, textThat(isStore, "Gen 2 elevator building is invalid"))
      .check(isItsLift, "Gen 2 elevator authority is invalid")
      .field("floors"_n, &E::floors, floors)
      .field("current_floor"_n, &E::currentFloor, textThat(isFloor, "Gen 2 elevator current floor is invalid"))(record);
}

// Which member is filled depends on token and kind, so both must be read before the value. A
// number or a species goes to binding.number, an item or a badge to binding.key; the other member
// keeps its default.
void readBindingValue(StoryEvent::Binding& binding, const Value& value) {
  using B = StoryEvent::Binding;
  constexpr auto BAD_NUMBER = "Gen 2 numeric story binding is invalid";
  // A number token goes with the number kind alone, and the check below bars that kind from text
  // tokens, so the two can't be mixed either way.
  if (binding.token == B::Token::number) {
    require(binding.kind == B::Kind::number, BAD_NUMBER);
    binding.number = whole(0, HIGHEST_STORY_NUMBER, BAD_NUMBER)(value);
    return;
  }
  require(binding.kind != B::Kind::number, "Gen 2 string-buffer story binding is invalid");
  if (binding.kind == B::Kind::species) {
    binding.number = whole(1, HIGHEST_SPECIES, "Gen 2 story species binding is invalid")(value);
  } else if (binding.kind == B::Kind::item) {
    const auto isItem = [](std::string_view key) { return SharedItems::all().find(key) != nullptr; };
    binding.key = textThat(isItem, "Gen 2 story item binding is invalid")(value);
  } else {
    // Only a badge is left here, as the number kind has been refused above.
    binding.key = textThat(isBadge, "Gen 2 story badge binding is invalid")(value);
  }
}

// The value comes last because readBindingValue looks at the token and the kind. Occurrences count
// from 1, and whether one is used twice is left to isNewSlot in storyEvent.
Schema<StoryEvent::Binding> storyBinding() {
  using B = StoryEvent::Binding;
  return Schema<B>::exact("Gen 2 story binding")
      .field("token"_n, &B::token, word<B::Token>(BINDING_TOKENS, "Gen 2 story binding token is invalid"))
      .field("occurrence"_n, &B::occurrence,
             integer("Gen 2 story binding occurrence", 1)
                 .atMost(MOST_BINDINGS, "Gen 2 story binding occurrence is invalid"))
      .field("binding_kind"_n, &B::kind, word<B::Kind>(BINDING_KINDS, "Gen 2 story binding kind is invalid"))
      .custom("value"_n, &readBindingValue);
}

// The label is checked here only as a word; whether it suits the other actions and the
// presentation is for checkActions to say. The id is what a StoryCommand sends back.
Schema<StoryEvent::Action> storyAction() {
  using A = StoryEvent::Action;
  return Schema<A>::exact("Gen 2 story action")
      .field("action_id"_n, &A::actionId, routeIdentifier("Gen 2 story action id"))
      .field("label_key"_n, &A::label, word<A::Label>(ACTION_LABELS, "Gen 2 story action is invalid"));
}

// Allows CONTINUE alone, YES with NO, and, for the flute only, PLAY alone or PLAY with CANCEL.
// Needs the presentation and the full list of actions to be read.
void checkActions(const StoryEvent& story) {
  using Label = StoryEvent::Action::Label;
  const bool isTune = story.presentation == StoryEvent::Presentation::voskFlute;
  // Exactly one, not at least one, so that a pair of two YES fails. The order within a pair is
  // free.
  const auto offers = [&](Label label) {
    return std::ranges::count(story.actions, label, &StoryEvent::Action::label) == 1;
  };
  require(!story.actions.empty(), "Gen 2 story event has no action");
  // A single action is settled here and must not reach the size check for pairs.
  if (story.actions.size() == 1)
    return require(offers(Label::proceed) || (offers(Label::play) && isTune), "Gen 2 single story action is invalid");
  require(story.actions.size() == 2, "Gen 2 story choice set has an invalid size");
  require((offers(Label::yes) && offers(Label::no)) || (offers(Label::play) && offers(Label::cancel) && isTune),
          "Gen 2 story choice set is invalid");
}

// Reads the part of a story that comes after the input sequence has been checked. It relies on
// storyFrame for the presentation, which checkActions looks at in the last step.
Schema<StoryEvent> storyEvent() {
  using E = StoryEvent;
  const auto isNewText = [](const std::vector<std::string>& before, const std::string& next) {
    require(std::ranges::count(before, next) == 0, "Gen 2 story text reference is duplicated");
  };
  // A slot is the token together with its occurrence: STRBUF 1 and NUM 1 may stand side by side,
  // but a second NUM 1 is refused, as it would fill the same slot twice.
  const auto isNewSlot = [](const std::vector<E::Binding>& before, const E::Binding& next) {
    require(std::ranges::none_of(
                before,
                [&](const E::Binding& one) { return one.token == next.token && one.occurrence == next.occurrence; }),
            "Gen 2 story binding occurrence is duplicated");
  };
  // Compares ids, not labels, since an answer names its action by the id alone.
  const auto isNewAction = [](const std::vector<E::Action>& before, const E::Action& next) {
    require(std::ranges::count(before, next.actionId, &E::Action::actionId) == 0, "Gen 2 story action is invalid");
  };
  return Schema<E>::open()
      .field("profile_revision"_n, &E::profileRevision, revisionNumber("Gen 2 story profile revision"))
      .field("story_revision"_n, &E::storyRevision, revisionNumber("Gen 2 story progress revision"))
      .field("text_refs"_n, &E::textRefs,
             listInTurn("Gen 2 story text references", MOST_TEXTS, routeIdentifier("Gen 2 story text reference"),
                        isNewText))
      .check([](const E& story) { return !story.textRefs.empty(); }, "Gen 2 story event has no local text reference")
      .field("bindings"_n, &E::bindings, listInTurn("Gen 2 story bindings", MOST_BINDINGS, storyBinding(), isNewSlot))
      .field("actions"_n, &E::actions, listInTurn("Gen 2 story actions", MOST_ACTIONS, storyAction(), isNewAction))
      .then(&checkActions);
}

// Kept apart from storyEvent so that readStory can check the input sequence between the two, as
// soon as the trigger is known.
Schema<StoryEvent> storyFrame() {
  using E = StoryEvent;
  constexpr auto BAD_FRAME = "Gen 2 story event presentation is invalid";
  return Schema<E>::open()
      .expect("contract_version"_n, whole(1, 1, "Gen 2 story event contract is invalid"))
      .field("step_revision"_n, &E::stepRevision, revisionNumber("Gen 2 story step revision"))
      .field("trigger"_n, &E::trigger, word<E::Trigger>(TRIGGERS, BAD_FRAME))
      .field("presentation"_n, &E::presentation, word<E::Presentation>(PRESENTATIONS, BAD_FRAME));
}

// A press has opened it, or the server itself.
void readStory(Interaction& interaction, const Table& message) {
  using E = StoryEvent;
  // These two hold nothing of a particular message, so they are built once and kept. The step
  // between them refers to this call's interaction and message and is made anew each time.
  static const auto frame = storyFrame(), contents = storyEvent();
  // The sequence stands in the message, outside the story, but its form hangs on the story's
  // trigger. For "action" it must be a revision number; for "server" and "resume" it must be
  // false, and interaction.inputSeq stays empty.
  const auto inputSeq = [&](E& story) {
    const Value seq = message.get("input_seq"_n);
    if (story.trigger == E::Trigger::action)
      interaction.inputSeq = revisionNumber("Gen 2 story action input sequence")(seq);
    else
      require(seq.isFalse(), "Gen 2 server story event has an input sequence");
  };
  interaction.story =
      Schema<E>::exact("Gen 2 story event").also(frame).then(inputSeq).also(contents)(message.get("story"_n));
}

// Gives a schema that only forbids, meant to be joined to others or extended; the names share one
// failure text.
InteractionFields withoutMembers(std::initializer_list<Name> names, const std::string& failure) {
  InteractionFields fields = InteractionFields::open();
  for (const Name& name : names) fields = std::move(fields).forbid(name, failure);
  return fields;
}

// Covers the members of the mart and of the starter choice together, for the kinds that have
// neither.
InteractionFields withoutShop(const std::string& failure) {
  return withoutMembers({"mart"_n, "species_ids"_n, "suggested_species_id"_n}, failure);
}

// Serves both the PC and the healing kind, which bring nothing beyond the common members.
InteractionFields serviceFields() {
  return withoutMembers({"text_ref"_n}, "Gen 2 Kirvane service interaction cannot carry text")
      .also(withoutShop("Gen 2 Kirvane service interaction cannot carry shop state"));
}

// Fixes the id and the map to the agreed ones, so a starter choice can't be opened elsewhere.
InteractionFields starterTableFields() {
  using I = Interaction;
  constexpr auto INVALID = "Gen 2 starter interaction authority is invalid";
  const auto isTheTable = [](const I& interaction) {
    return interaction.interactionId == agreed::STARTER_TABLE && interaction.mapId == agreed::STARTER_LAB;
  };
  // The list must equal STARTER_SPECIES in length and order. It is only compared and not kept, as
  // Interaction has no place for it, hence the bare true at the end.
  const auto species = [](const Value& list) {
    const std::vector<Value> given =
        boundedList("Gen 2 starter species", STARTER_SPECIES.size(), [](const Value& id) { return id; })(list);
    require(given.size() == STARTER_SPECIES.size(), "Gen 2 starter species list is incomplete");
    require(std::ranges::equal(given, STARTER_SPECIES, [](const Value& id, int known) { return id.is(known); }),
            "Gen 2 starter species list is not canonical");
    return true;
  };
  return InteractionFields::open()
      .check(isTheTable, INVALID)
      .also(withoutMembers({"text_ref"_n, "mart"_n}, INVALID))
      .expect("species_ids"_n, species)
      .field("suggested_species_id"_n, &I::suggestedSpeciesId,
             starterSpecies("Gen 2 suggested starter species is invalid"));
}

// What an interaction of each kind has and lacks, in the order of the kinds.
std::vector<InteractionFields> kindFields() {
  using I = Interaction;
  // The mart's schema is built for each message, because it holds the interaction's id, which
  // isn't known when the rows are made.
  const auto mart = [](I& interaction, const Value& record) {
    interaction.mart = martOf(interaction.interactionId)(record);
  };
  // The row's place is its kind's value: the two service rows are kirvanePc and voskcenterHeal. A
  // new kind needs a row at the same place, or the lookup in readInteraction takes the wrong one
  // or runs past the end.
  return {InteractionFields::open()
              .field("text_ref"_n, &I::textRef, routeIdentifier("Gen 2 interaction text reference"))
              .also(withoutShop("Gen 2 text interaction cannot carry shop state")),
          serviceFields(),
          serviceFields(),
          withoutMembers({"text_ref"_n}, "Gen 2 Kirvane Mart interaction cannot carry text")
              .custom("mart"_n, mart)
              .also(withoutMembers({"species_ids"_n, "suggested_species_id"_n},
                                   "Gen 2 Kirvane Mart cannot carry starter state")),
          starterTableFields(),
          InteractionFields::open().across([](I& interaction, const Table& message) {
            interaction.elevator = readElevator(message.get("elevator"_n), interaction, message);
          }),
          withoutMembers({"text_ref"_n}, "Gen 2 story interaction carries legacy interaction state")
              .also(withoutShop("Gen 2 story interaction carries legacy interaction state"))
              .across(&readStory)};
}

}  // namespace

// Works in two passes over the same message, as the kind must be known before its own members can
// be judged.
Interaction readInteraction(const Value& message) {
  using I = Interaction;
  static const std::vector<InteractionFields> ofKind = kindFields();
  // A story's sequence is left to readStory, which knows the trigger; the other kinds must have a
  // number here.
  const auto inputSeq = [](I& interaction, const Value& seq) {
    if (interaction.kind != I::Kind::storyEvent)
      interaction.inputSeq = revisionNumber("Gen 2 interaction input sequence")(seq);
  };
  // Refuses the record for another kind and doesn't look into it for the right one, which is left
  // to the kind's row. The failure text is copied, since the static schema keeps the lambda.
  const auto onlyFor = [](I::Kind kind, std::string failure) {
    return [=](I& interaction, const Value& record) { require(interaction.kind == kind || record.absent(), failure); };
  };
  // The kind is read before input_seq, story and elevator, whose checks depend on it. The last
  // four members are let through with any value, because the row of the kind decides on them
  // afterwards.
  static const auto schema =
      InteractionFields::exact("Gen 2 interaction")
          .expect("type"_n, oneOf({"interaction"}, "expected a Gen 2 interaction"))
          .field("interaction_seq"_n, &I::interactionSeq, revisionNumber("Gen 2 interaction sequence"))
          .field("interaction_kind"_n, &I::kind, word<I::Kind>(INTERACTION_KINDS, "Gen 2 interaction kind is invalid"))
          .field("interaction_id"_n, &I::interactionId, routeIdentifier("Gen 2 interaction id"))
          .field("map_id"_n, &I::mapId, routeIdentifier("Gen 2 interaction map"))
          .custom("input_seq"_n, inputSeq)
          .custom("story"_n, onlyFor(I::Kind::storyEvent, "Gen 2 non-story interaction carries story state"))
          .custom("elevator"_n, onlyFor(I::Kind::elevator, "Gen 2 non-elevator interaction carries elevator state"))
          .expect("text_ref"_n, anything)
          .expect("mart"_n, anything)
          .expect("species_ids"_n, anything)
          .expect("suggested_species_id"_n, anything);
  // The common members must be in place before the row is applied: it is chosen by the kind, and
  // the mart, starter and elevator rows compare interactionId, the latter two mapId as well.
  Interaction interaction = schema(message);
  (void)ofKind[static_cast<size_t>(interaction.kind)].readInto(interaction, message);
  return interaction;
}

// Checks in turn that the answer belongs to the pending command, that its flags agree with its
// reason, and that its revisions fit those known to the client.
StoryCommandResult readStoryCommandResult(const Value& message, const StoryCommand& pending, int64_t profileRevision,
                                          int64_t storyRevision) {
  using R = StoryCommandResult;
  using Reason = R::Reason;
  constexpr auto MISMATCH = "Gen 2 story command state does not match";
  constexpr auto BAD_DISPOSITION = "Gen 2 story command disposition is invalid";
  const std::string label = "Gen 2 story command state";
  // What the server repeats is gathered here only to be compared; the result itself keeps just the
  // sequence and the reason.
  StoryCommand echo;
  int64_t newProfile = 0, newStory = 0;
  // The operation id isn't compared here, as it has been checked while being read.
  const auto isEcho = [&](const R&) {
    return echo.interactionSeq == pending.interactionSeq && echo.expectedStepRevision == pending.expectedStepRevision &&
           echo.actionId == pending.actionId;
  };
  // Both flags follow from the reason, so it must be read first. "applied" needs true and true,
  // "busy" false and false, and "stale_step" applied false with release true.
  const auto agrees = [](bool (R::*says)() const) {
    return [=](R& result, const Value& value) {
      require(flag(BAD_DISPOSITION)(value) == (result.*says)(), BAD_DISPOSITION);
    };
  };
  // Runs last, as it needs the reason and both revisions.
  const auto checkProgress = [&](const R& result) {
    // The client must already hold a profile at least as new as the answer. With 11 held, an
    // answer that names 12 is refused, and one that names 11 or less goes on to the next checks.
    require(newProfile <= profileRevision && newStory <= storyRevision,
            "Gen 2 story command state preceded its private profile");
    // One revision below its expected value is enough. With 7 and 3 expected, 7 and 2 is behind,
    // which is refused for "applied" and "busy" but let through for the other reasons.
    const bool isBehind = newProfile < pending.expectedProfileRevision || newStory < pending.expectedStoryRevision;
    require(!result.applied() || !isBehind, "Gen 2 applied story command moved progress backwards");
    require(result.reason != Reason::busy || !isBehind, "Gen 2 retryable story command changed progress");
  };
  // The steps refer to locals and parameters of this call, so the schema is built and used at once
  // and can't be made static as in readInteraction.
  return Schema<R>::exact(label)
      .expect("type"_n, oneOf({"story_command_state"}, MISMATCH))
      .expect("contract_version"_n, whole(1, 1, MISMATCH))
      .expect("operation_id"_n,
              textThat([&](std::string_view id) { return id == pending.operationId && isOperationId(id); }, MISMATCH))
      .expect("interaction_seq"_n, aside(echo.interactionSeq, revisionNumber(label + " interaction")))
      .expect("expected_step_revision"_n, aside(echo.expectedStepRevision, revisionNumber(label + " step")))
      .expect("action_id"_n, aside(echo.actionId, routeIdentifier(label + " action")))
      .check(isEcho, label + " changed its binding")
      .expect("profile_revision"_n, aside(newProfile, revisionNumber(label + " profile revision")))
      .expect("story_revision"_n, aside(newStory, revisionNumber(label + " story revision")))
      .field("reason"_n, &R::reason, word<Reason>(COMMAND_REASONS, BAD_DISPOSITION))
      .custom("applied"_n, agrees(&R::applied))
      .custom("release"_n, agrees(&R::release))
      .then([&](R& result) {
        // isEcho has already shown the two sequences to be equal, so the pending one can stand for
        // the answer's.
        result.interactionSeq = pending.interactionSeq;
        checkProgress(result);
      })(message);
}

}  // namespace kirvane::gen2::wire
