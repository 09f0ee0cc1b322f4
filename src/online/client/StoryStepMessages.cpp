// The steps of the story that the server has taken for the player, or refused to.
#include "base/ModCode.h"
#include "online/client/StoryStep.h"

#include "core/Data.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/StoryActions.h"
#include "online/protocol/AgreedIds.h"
#include "online/wire/PlainText.h"
#include "world/OverworldController.h"

namespace kirvane::online {

// A rule for rows that tell what a step used up. The remaining amount lands in the inherited
// amount, so a row can be kept as an ordinary item with its new balance. At least one must have
// been requested, but none need have been consumed.
Rule<std::vector<ConsumedItem>> consumedItems(size_t most, const std::string& notList, const std::string& invalid) {
  using C = ConsumedItem;
  const auto count = whole(0, INT32_MAX, invalid), someCount = whole(1, INT32_MAX, invalid);
  return listOf(Schema<C>::open(invalid)
                    .field("item_key"_n, &C::key, gameKey(ANY_SIZE, invalid))
                    .expect("item_number"_n, someCount)
                    .field("requested_amount"_n, &C::requested, someCount)
                    .field("consumed_amount"_n, &C::consumed, count)
                    .field("remaining_amount"_n, &C::amount, count),
                most, notList);
}

// For a price of 50, a step that was taken needs a cost of 50 and a change of -50, and a refused
// one a cost of 50 and a change of 0. The result is the server's new balance, not a sum worked out
// here.
std::optional<int> moneyAfter(const Table& message, int price, bool applied, const std::string& invalid,
                              const std::string& unexpected) {
  const Value cost = message.get("money_cost"_n), delta = message.get("money_delta"_n), money = message.get("money"_n);
  // A free step must not mention money at all; even a change of 0 is refused.
  if (price == 0) {
    require(cost.absent() && delta.absent() && money.absent(), unexpected);
    return std::nullopt;
  }
  require(cost.is(price) && delta.is(applied ? -price : 0), invalid);
  return whole(0, INT32_MAX, invalid)(money);
}

// Items and money are balances and replace what was held, so nothing is added or subtracted here.
// Without a price the held money is left alone.
void commitStory(AuthoritativeClient& client, const StoryStep& step, std::string_view movedBackwards) {
  client.holdings().keepItems(step.items);
  client.holdings().advanceStory(step.story, movedBackwards);
  if (step.money) client.holdings().keepMoney(*step.money);
}

namespace {

constexpr auto NO_MONEY = "You don't have\nenough money.";

// Items.

struct StoryItem : StoryStep {
  // Names the object on the map that the item came from; the handler shows it anew after the
  // commit.
  std::string objectId;
  bool isGift = false;
  // Filled only when the server lists a required item, and used to tell the player what is
  // missing.
  std::optional<std::string> neededItem;
};

// Turns the message into one step whose items hold the item itself first and the consumed ones
// after it. The order of the rules matters, as some read what earlier ones have written.
StoryItem readStoryItem(const Message& message) {
  using S = StoryItem;
  constexpr auto INVALID_ROW = "story item consumed balance is invalid";
  // The key may be missing, but if present it must be text; a number is refused.
  const auto presentation = [](S& step, const Value& key) {
    require(key.absent() || key.kind() == Kind::text, "story item presentation key is invalid");
    step.presentationKey = key.text();
  };
  // Copying into step.items keeps just the key and the balance of each row; the requested and
  // consumed amounts are dropped.
  const auto consumed = [rows = consumedItems(ANY_SIZE, "story item consumed balances are missing", INVALID_ROW)](
                            S& step, const Value& list) {
    std::ranges::copy(rows(list), std::back_inserter(step.items));
  };
  return storyStep<S>("story item")
      .field("object_id"_n, &S::objectId, text(0, ANY_SIZE, "story item identity is invalid"))
      .custom("presentation_key"_n, presentation)
      .expect("item_number"_n, whole(1, INT32_MAX, "story item number is invalid"))
      .across([](S& step, const Table& body) {
        // Must be the first item added. The check below and the notice to the player take items[0]
        // for the step's own item, and the consumed rows are appended behind it.
        step.items.push_back({gameKey(ANY_SIZE, "story item is unavailable")(body.get("item_key"_n)),
                              whole(0, INT32_MAX, "story item balance is missing")(body.get("remaining_amount"_n))});
      })
      .custom("consumed_items"_n, consumed)
      .check(
          [](const S& step) {
            // A key that the agreed table knows is bound to one action, source and item, so the
            // player can't be shown the text of another gift. An unknown key passes, and the
            // general notice is used instead.
            const agreed::Presentation* only = agreed::itemPresentation(step.presentationKey);
            return !only || (step.actionId == only->actionId && step.objectId == only->sourceId &&
                             step.items[0].key == only->itemKey);
          },
          "story item presentation identity is invalid")
      .custom("source_kind"_n, [](S& step, const Value& kind) { step.isGift = kind.is("npc_gift"); })
      .custom("required_items"_n, [](S& step, const Value& items) {
        // Lists count from 1 here. Only the first required item is kept, since the notice has room
        // for one name.
        const Table first = Table(items).table(1);
        if (!first.absent()) step.neededItem = first.get("item_key"_n).text();
      })(message.body);
}

// START is not swallowed by the notice: it opens the menu that it was meant for.
void noticeFoundItem(AuthoritativeClient& client, const std::string& notice) {
  // The world is looked up when START is pressed and not now, because the player may have left it
  // by then. If it isn't an OverworldController, the cast gives null and nothing opens.
  const Function openMenu = ModCode::ours([&game = client.game()](const Values&) {
    if (auto* world = dynamic_cast<OverworldController*>(Overworld::entered(game))) world->openStartMenu();
    return Values{};
  });
  client.say(notice, {}, Table::make({{"onStart"_n, openMenu}}));
}

// A step that was taken has its agreed text or a general notice; a refused one is explained for
// two known reasons and otherwise passed over in silence.
void tellOfStoryItem(AuthoritativeClient& client, const StoryItem& step) {
  const Table data = client.game().data();
  const auto nameOf = [&](const std::string& item) { return Data(data).itemName(item); };
  if (step.applied) {
    // Empty when the key is unknown, and then the notice is put together from the player's name,
    // "received" for a gift or "found" otherwise, and the item's name.
    const std::string line = QuenvikStoryItemActions::textFor(data, step.presentationKey);
    if (!line.empty()) return client.say(line);
    return noticeFoundItem(client, boxText(client.playerName()) + (step.isGift ? " received\n" : " found\n") +
                                       nameOf(step.items[0].key) + "!");
  }
  // Both are needed: without a named item there would be nothing to put into the sentence.
  if (step.reason == "required_item_unavailable" && step.neededItem)
    client.say("You need\n" + boxText(nameOf(*step.neededItem)) + ".");
  else if (step.reason == "required_story_flag_unavailable")
    client.say("Come back after\nyou have earned it.");
}

// The message is read completely before the fence is settled, so a malformed one leaves the
// interaction pending. The object is shown and the player told only after the commit, which may
// raise an error for an older story.
void storyItemState(AuthoritativeClient& client, const Message& message) {
  const StoryItem step = readStoryItem(message);
  client.fence().settleAuthorityPending(step.operationId, "story_item");
  commitStory(client, step, "story item revision moved backwards");
  client.offers().withdraw("story_item");
  client.world().showStoryObject(step.objectId);
  tellOfStoryItem(client, step);
}

// Neither.

struct StoryAction : StoryStep {
  // Where the action took place. Both names are compared with the agreed tables before the step is
  // accepted.
  std::string sourceId, mapId;
};

// The museum's admission is the one action with a price, and it counts only at its own source and
// map. Every other action is held to a price of 0 and so must carry no money fields. It reads the
// ids and "applied" from the step, so it has to run after those fields.
void readPayment(StoryAction& step, const Table& body) {
  constexpr auto INVALID = "paid story action money result is invalid";
  constexpr agreed::PaidAction PAID = agreed::MUSEUM_ADMISSION;
  const bool isPaid = step.actionId == PAID.actionId;
  require(!isPaid || (step.sourceId == PAID.source.key() && step.mapId == PAID.source.map), INVALID);
  step.money = moneyAfter(body, isPaid ? PAID.cost : 0, step.applied, INVALID, "unexpected paid story action result");
}

// Builds on the shared rules and adds the place, the text's key, the payment and what was
// consumed.
StoryAction readStoryAction(const Message& message) {
  using S = StoryAction;
  // A list with more than four rows is refused.
  constexpr size_t MOST_CONSUMED = 4;
  const auto id = text(0, ANY_SIZE, "story action identity is invalid");
  const auto consumed = [](S& step, const Value& list) {
    constexpr auto INVALID = "story action consumed item is invalid";
    for (const ConsumedItem& row : consumedItems(MOST_CONSUMED, "story action item result is invalid", INVALID)(list)) {
      // Less than was asked for is accepted, more is not: of 3 requested, 1 consumed passes and 4
      // fails.
      require(row.consumed <= row.requested, INVALID);
      step.items.push_back(row);
    }
  };
  return storyStep<S>("story action")
      .field("source_id"_n, &S::sourceId, id)
      .field("map_id"_n, &S::mapId, id)
      .custom("presentation_key"_n, [](S& step, const Value& key) { step.presentationKey = key.text(); })
      .check(
          [](const S& step) {
            // Some rows name no action, and those bind nothing. Where one is named, action, source
            // and map must all agree with it.
            const agreed::Presentation* row = agreed::actionPresentation(step.presentationKey);
            return !row || !row->actionId ||
                   (step.actionId == row->actionId && step.sourceId == row->sourceId && step.mapId == row->mapId);
          },
          "story action presentation identity is invalid")
      .across(&readPayment)
      .custom("consumed_items"_n, consumed)(message.body);
}

// The world is reloaded once the new story is held, and the text comes last. A refusal for a
// reason not listed here reloads the world too, but says nothing.
void storyActionState(AuthoritativeClient& client, const Message& message) {
  const StoryAction step = readStoryAction(message);
  client.fence().settleAuthorityPending(step.operationId, "story_action");
  commitStory(client, step, "story action revision moved backwards");
  client.world().reloadInPlace();
  if (step.applied)
    client.say(QuenvikStoryActions::textFor(client.game().data(), step.presentationKey));
  else if (step.reason == "required_item_unavailable")
    client.say("Gee, I'm thirsty\nthough!\nThe road's closed.");
  else if (step.reason == "insufficient_money")
    client.say(NO_MONEY);
}

// Monsters.

struct StoryMonster : StoryStep {
  // Points at an entry of the agreed table and isn't owned. It is null until readStoryMonster()
  // fills it in, which happens before the step is returned.
  const agreed::StoryKirvane* reward = nullptr;
  // Two separate answers: whether the monster was handed over, and whether it has a place in the
  // party. The closing text depends on both.
  bool delivered = false, joinedParty = false;
  Roster roster;
};

// The server may name a starter species only when a starter was really given. An ordinary monster
// or a refused starter must leave that field out.
void checkStarter(const Holdings& held, const StoryMonster& step, const Table& body) {
  const Value starter = body.get("starter_species_id"_n);
  const Table entry(body.get("kirvane_entry"_n));
  if (!step.reward->starterOffer) return require(starter.absent(), "ordinary story Kirvane result changed the starter");
  if (!step.applied) return require(starter.absent(), "rejected starter Kirvane result changed the starter");
  // A starter can be taken once, must be the agreed species and delivered, and goes to slot 0, the
  // first of the party.
  require(
      !held.starterSpeciesId && starter.is(step.reward->speciesId) && step.delivered && entry.get("party_slot"_n).is(0),
      "starter Kirvane commit is invalid");
}

// The action id picks the agreed reward, which sets what the other fields must say. The holdings
// are only read here, to interpret party and storage and to see whether a starter was chosen
// before.
StoryMonster readStoryMonster(AuthoritativeClient& client, const Message& message) {
  using S = StoryMonster;
  constexpr auto INVALID = "story Kirvane result is invalid";
  const Holdings& held = client.holdings();
  const agreed::StoryKirvane* reward = agreed::storyKirvane(message.body.get("action_id"_n).text());
  require(reward, "story Kirvane action is unknown");
  const auto exactly = [=](int number) { return whole(number, number, INVALID); };
  const auto consumed = [](S& step, const Value& list) {
    constexpr auto ROW = "story Kirvane consumed item is invalid";
    for (const ConsumedItem& row : consumedItems(ANY_SIZE, INVALID, ROW)(list)) {
      // All or nothing, unlike with story actions: of 2 requested, a step that was taken consumes
      // 2 and a refused one 0. It relies on "applied" having been read already, which the shared
      // rules see to.
      require(row.consumed == (step.applied ? row.requested : 0), ROW);
      step.items.push_back(row);
    }
  };
  S step =
      storyStep<S>("story Kirvane")
          .expect("source_id"_n, oneOf({reward->source.key()}, INVALID))
          .expect("map_id"_n, oneOf({reward->source.map}, INVALID))
          .expect("species_id"_n, exactly(reward->speciesId))
          .expect("level"_n, exactly(reward->level))
          .field("delivered"_n, &S::delivered, flag(INVALID))
          .custom("consumed_items"_n, consumed)
          .custom("party"_n, [&](S& read, const Value& party) { read.roster.party = held.readParty(party); })
          .custom("storage"_n, [&](S& read, const Value& storage) { read.roster.storage = held.readStorage(storage); })
          .custom("kirvane_entry"_n, [](S& read, const Value& entry) {
            // The presence of the slot counts and not its number, since 0 is a valid slot.
            read.joinedParty = !Table(entry).get("party_slot"_n).absent();
          })(message.body);
  // The schema knows nothing of the reward, so it is set afterwards. checkStarter() follows the
  // pointer and must come later.
  step.reward = reward;
  step.money = moneyAfter(message.body, reward->moneyCost, step.applied, "paid story Kirvane money result is invalid",
                          "unexpected paid story Kirvane result");
  checkStarter(held, step, message.body);
  return step;
}

// Everything that can be checked without changing the holdings is checked first; then the fence is
// settled, and story and roster are taken over. The world is reloaded after both, and the player
// told at the end.
void storyKirvaneState(AuthoritativeClient& client, const Message& message) {
  const StoryMonster step = readStoryMonster(client, message);
  Holdings& held = client.holdings();
  const Table data = client.game().data();
  // Compares the new roster with the one still held, so it must come before keep() puts the new
  // one in its place.
  step.roster.requireGrownFrom(held.roster(), step.delivered, "story Kirvane");
  const auto species = indexByNumber(Data(data).species(), "species");
  // The name is looked up at the end with at(), which throws for a missing species. By asking
  // here, a step that was taken fails before anything has changed.
  require(!step.applied || species.contains(step.reward->speciesId), "story Kirvane species is unavailable");

  client.fence().settleAuthorityPending(step.operationId, "story_kirvane");
  // First, so that the story's marks of the choice follow it.
  if (step.applied && step.reward->starterOffer) held.starterSpeciesId = step.reward->speciesId;
  commitStory(client, step, "story Kirvane revision moved backwards");
  held.keep(step.roster);
  client.world().reloadInPlace();
  // A refusal for any reason but money passes an empty text, which stands for none.
  if (!step.applied) return client.say(step.reason == "insufficient_money" ? NO_MONEY : "");
  const std::string name = species.at(step.reward->speciesId);
  // Delivered with a slot, the monster is in the party; delivered without one, it is in storage.
  // One that wasn't delivered waits in the reward storage, even though the step itself was taken.
  if (step.delivered && step.joinedParty) return client.say(boxText(client.playerName()) + " received\n" + name + "!");
  client.say(name + " was sent to\n" + (step.delivered ? "KIRVANE storage!" : "reward storage!"));
}

}  // namespace

// All three need an admitted player; the third text is the complaint when one comes too early.
MessageHandlers storyStepMessages() {
  return {{"story_item_state", storyItemState, "story item arrived before admission"},
          {"story_action_state", storyActionState, "story action arrived before admission"},
          {"story_kirvane_state", storyKirvaneState, "story Kirvane arrived before admission"}};
}

}  // namespace kirvane::online
