// What people in the story ask the player, when the answer is the server's to act on. An answer that can't go out is
// dropped: whoever asked will ask again.
#include "base/Tables.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "online/client/Prompts.h"
#include "online/client/StoryActions.h"
#include "online/protocol/AgreedIds.h"
#include "ui/Nickname.h"
#include "ui/Screens.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::online {

namespace {

constexpr int QUIZ_MACHINES = 6;

struct Quiz {
  std::string offerId, question;
  int machine = 0;
};

// Checks the offer against the agreed quiz before the player sees it, then puts the question and
// sends back yes or no under the offer's id.
void quizOffer(AuthoritativeClient& client, const Message& message) {
  constexpr auto KIND = "karsel_quiz", INVALID = "Karsel quiz offer is invalid";
  using Q = Quiz;
  static const auto schema =
      Schema<Q>::open()
          .field("offer_id"_n, &Q::offerId, uuid(INVALID))
          .expect("map_id"_n, oneOf({agreed::QUIZ_GYM}, INVALID))
          .field("machine_index"_n, &Q::machine, whole(1, QUIZ_MACHINES, INVALID))
          .custom("source_id"_n,
                  [](Q& read, const Value& source) {
                    // The machine has been read by now, which is why machine_index stands before
                    // source_id: for machine 3 the source must be the gym's name followed by
                    // "_QUIZ_3".
                    require(source.text() == agreed::QUIZ_GYM + ("_QUIZ_" + std::to_string(read.machine)), INVALID);
                  })
          .field("question_key"_n, &Q::question, text(1, 64, INVALID))
          .check([](const Q& read) { return read.question == agreed::quizQuestion(read.machine); }, INVALID);
  const Quiz quiz = schema(message.body);

  // The script waits on the player, so it gets its own copy of the quiz and not a reference to
  // this handler's local.
  client.offer(KIND, quiz.offerId, [&client, quiz](Sequence& then) {
    const Table data = client.game().data();
    then.say(romText(data, "_QuizIntroText", "It's a quiz!\fGet it right, and\nthe door opens."));
    const bool answer = then.ask(romText(data, quiz.question, "Well?"));
    // Taking the id closes the offer, so one prompt gives at most one answer; when the offer has
    // been withdrawn meanwhile there's no id, and nothing is sent.
    if (const auto id = client.offers().take(KIND))
      client.requests().ask([&] { return outbound::karselQuizChoice(*id, answer); });
  });
}

// A wrong answer. A right one shows in the story.
void quizState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "Karsel quiz result is invalid";
  // Quiz serves again here, with its question left empty; both flags must be false.
  static const auto schema = Schema<Quiz>::open()
                                 .field("offer_id"_n, &Quiz::offerId, uuid(INVALID))
                                 .field("machine_index"_n, &Quiz::machine, whole(1, QUIZ_MACHINES, INVALID))
                                 .expect("correct"_n, exactFlag(false, INVALID))
                                 .expect("trainer_started"_n, exactFlag(false, INVALID));
  // Run for its checks alone; what it reads isn't used.
  schema(message.body);
  client.offers().withdraw("karsel_quiz");
  client.say(romText(client.game().data(), "_QuizWrongText", "That's not right!"));
}

struct MonsterOffer {
  std::string offerId;
  const agreed::StoryKirvane* reward = nullptr;
};

// Empty for one that the catalogue doesn't reach.
std::string speciesNumbered(const Table& data, int number) {
  const auto byNumber = indexByNumber(Data(data).species(), "species");
  const auto found = byNumber.find(number);
  return found == byNumber.end() ? "" : found->second;
}

// There are three wordings: a starter has its own text, a cost of 0 makes it a gift, and anything
// else is a sale. A species missing from the catalogue is called KIRVANE, so at a cost of 500 the
// player reads "One KIRVANE for just $500!".
std::string questionOf(const Table& data, const agreed::StoryKirvane& reward) {
  if (reward.starterOffer) return QuenvikStoryKirvaneActions::offerText(data, reward.actionId);
  const std::string species = speciesNumbered(data, reward.speciesId);
  const std::string name = species.empty() ? "KIRVANE" : Data(data).speciesName(species);
  if (reward.moneyCost == 0) return Strings::get("This %s is\nyours if you want it.\fWill you take it?", name);
  return Strings::get("One %s for\njust $%d!\fWant to buy it?", name, reward.moneyCost);
}

// The action picks an entry of the agreed table, and the rest of the offer must say the same as
// that entry. What's shown and asked then comes from the entry, and only the offer's id is kept
// from the message.
void storyKirvaneOffer(AuthoritativeClient& client, const Message& message) {
  constexpr auto KIND = "story_kirvane", INVALID = "story Kirvane offer is invalid";
  using M = MonsterOffer;
  // Makes the rule for one number of the entry. It goes through read.reward, so it can't stand
  // before action_id in the schema.
  const auto sameNumber = [](int agreed::StoryKirvane::*member) {
    return [=](M& read, const Value& value) {
      require(whole(0, Whole<>::HIGHEST, INVALID)(value) == read.reward->*member, INVALID);
    };
  };
  static const auto schema =
      Schema<M>::open()
          .custom("action_id"_n,
                  [](M& read, const Value& action) {
                    // Later rules go through this pointer, so an unknown action has to fail right
                    // here.
                    read.reward = agreed::storyKirvane(action.text());
                    require(read.reward, "story Kirvane offer action is unknown");
                  })
          .field("offer_id"_n, &M::offerId, uuid(INVALID))
          .custom("source_id"_n,
                  [](M& read, const Value& source) { require(source.text() == read.reward->source.key(), INVALID); })
          .custom("map_id"_n,
                  [](M& read, const Value& map) { require(map.text() == read.reward->source.map, INVALID); })
          .custom("species_id"_n, sameNumber(&agreed::StoryKirvane::speciesId))
          .custom("level"_n, sameNumber(&agreed::StoryKirvane::level))
          .custom("money_cost"_n, sameNumber(&agreed::StoryKirvane::moneyCost));
  const MonsterOffer offer = schema(message.body);
  const bool isStarter = offer.reward->starterOffer;
  // A starter is offered only to an account that has none yet.
  require(!isStarter || !client.holdings().starterSpeciesId,
          "starter Kirvane offer arrived for an initialized account");
  const Table data = client.game().data();
  const std::string species = speciesNumbered(data, offer.reward->speciesId);
  // A starter's page is opened by species, so that must be known; other offers can do without,
  // since questionOf has a name to fall back on.
  require(!isStarter || !species.empty(), "starter offer species is unavailable");

  // The reward is copied as a pointer, so the agreed entry must outlive the prompt.
  client.offer(KIND, offer.offerId, [&client, species, reward = offer.reward](Sequence& then) {
    // The starter's page comes before the question; the script goes on once the screen calls done.
    if (reward->starterOffer)
      then.await([&](const Function& done) {
        const Table page = Table::make({{"species"_n, species}, {"forceOwned"_n, true}});
        Screens::push(then.game(), "DexEntryMenu", {page, done});
      });
    const bool accepts = then.ask(scrolledByHand(questionOf(client.game().data(), *reward)));
    if (const auto id = client.offers().take(KIND))
      client.requests().ask([&] { return outbound::storyKirvaneChoice(*id, accepts); });
  });
}

struct DrinkOffer {
  std::string offerId;
  std::vector<std::string> drinks;
};

// Offers one to three drinks to give away. The answer is a number and not a key: optionsOf makes
// each option name its own place, so the first drink in the list is selection 1, and the list must
// keep its order until the answer is sent.
void storyItemOffer(AuthoritativeClient& client, const Message& message) {
  constexpr auto KIND = "story_item", INVALID = "story item offer is invalid";
  constexpr auto OPTION = "story item offer option is invalid";
  using D = DrinkOffer;
  // An option passes only if its action is in the agreed table and both item keys are those of
  // that row. The player chooses by the drink to be consumed, so that's what is kept.
  static const auto option = [](const Value& value) -> std::string {
    const Table given(value);
    const std::string action = given.get("action_id"_n).text();
    const auto* reward = std::ranges::find(agreed::TESSOCH_DRINK_REWARDS, action, &agreed::DrinkReward::actionId);
    require(reward != std::end(agreed::TESSOCH_DRINK_REWARDS) && given.get("item_key"_n).text() == reward->reward &&
                given.get("consume_item_key"_n).text() == reward->drink,
            OPTION);
    return reward->drink;
  };
  static const auto schema = Schema<D>::open()
                                 .field("offer_id"_n, &D::offerId, uuid(INVALID))
                                 .expect("map_id"_n, oneOf({agreed::DRINK_GIRL.map}, INVALID))
                                 .expect("object_id"_n, oneOf({agreed::DRINK_GIRL.key()}, INVALID))
                                 .field("options"_n, &D::drinks, optionsOf(option, 1, 3, INVALID, OPTION));
  const DrinkOffer offer = schema(message.body);

  client.offer(KIND, offer.offerId, [&client, drinks = offer.drinks](Sequence& then) {
    // A no is an answer too: it goes out as selection 0.
    int selection = 0;
    if (then.ask("I'm thirsty!\fGive her a drink?")) {
      std::vector<std::string> names;
      for (const std::string& drink : drinks) names.push_back(Data(then.game().data()).itemName(drink));
      selection = chooseRow(then, "DRINKS", names);
    }
    if (const auto id = client.offers().take(KIND))
      client.requests().ask([&] { return outbound::storyItemChoice(*id, selection); });
  });
}

struct RenameOffer {
  std::string offerId;
};

void nameRaterOffer(AuthoritativeClient& client, const Message& message) {
  constexpr auto KIND = "kirvane_rename", INVALID = "Zuri Vadiz offer is invalid";
  static const auto schema = Schema<RenameOffer>::open()
                                 .field("offer_id"_n, &RenameOffer::offerId, uuid(INVALID))
                                 .expect("map_id"_n, oneOf({agreed::NAME_RATER.map}, INVALID))
                                 .expect("source_id"_n, oneOf({agreed::NAME_RATER.key()}, INVALID));
  const std::string offerId = schema(message.body).offerId;
  const auto& pending = client.fence().mutation;
  // After a put-off answer MutationAnswer::settle leaves the rename in the fence as retryable. A
  // new offer must then carry that same operation id; otherwise an id of the right form will do.
  const bool isPutOff = pending && pending->kind == Mutation::kirvaneRename && pending->retryable;
  require(!isPutOff || pending->operationId() == offerId, INVALID);

  client.offer(KIND, offerId, [&client](Sequence& then) {
    const Table data = client.game().data();
    // Party places count from 1, and 0 stands for none: member 3 is party.at(2).
    int member = 0;
    if (then.ask(romText(data, "_NameRaterText", "Want me to rate\nyour nicknames?"))) {
      then.say(romText(data, "_NameRaterWhichText", "Which one should\nI look at?"));
      member = chooseMember(then);
    }
    std::string nickname;
    MonsterId kirvaneId = 0;
    if (member > 0) {
      const ServerMon& mon = client.holdings().roster().party.at(member - 1);
      // The answer names the monster by this id, not by its place in the party.
      kirvaneId = mon.kirvaneId;
      const std::string title = Strings::get("%s's name?", Data(data).speciesName(mon.species));
      // Holds the script until the naming screen calls onDone; the first value passed to it is the
      // nickname.
      nickname = then.await([&](const Function& done) {
                       Screens::push(then.game(), "NamingScreen",
                                     {Table::make({{"title"_n, title},
                                                   {"maxLen"_n, Nickname::LONGEST},
                                                   {"byText"_n, true},
                                                   {"default"_n, orAbsent(mon.nickname)},
                                                   {"onDone"_n, done}})});
                     })[0]
                     .text();
    }
    // Runs after a no as well, then with id 0 and an empty nickname.
    if (const auto id = client.offers().take(KIND)) client.requests().sendKirvaneRename(*id, kirvaneId, nickname);
  });
}

}  // namespace

MessageHandlers offerMessages() {
  return {{"karsel_quiz_offer", quizOffer, "Karsel quiz offer is invalid"},
          {"karsel_quiz_state", quizState, "Karsel quiz result is invalid"},
          {"story_kirvane_offer", storyKirvaneOffer, "story Kirvane offer arrived before admission"},
          {"story_item_offer", storyItemOffer, "story item offer arrived before admission"},
          {"name_rater_offer", nameRaterOffer, "Zuri Vadiz offer is invalid"}};
}

}  // namespace kirvane::online
