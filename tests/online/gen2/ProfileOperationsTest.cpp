/*
 * Takes ProfileOperations through its cycle: a request is asked for at a revision, a new profile
 * arrives, and the server's word settles the request. The helpers feed in altered copies of the
 * sample profile and answers that carry the id of the last request, and return what the player
 * reads or the failure. The tests vary the order and content of these messages, with gifts in
 * between, repeats, refusals and answers that only put a request off. `asked` is shared by the
 * helpers, so result() needs an ask() that succeeded just before.
 */
#include "Samples.h"
#include "online/gen2/client/ProfileOperations.h"

namespace kirvane::gen2::wire {
namespace {

struct ProfileOperationsTest : testing::Test {
  // Every test starts from the sample profile, already accepted at revision 10.
  ProfileOperationsTest() {
    practice::mount("orvo");
    EXPECT_EQ(profile(""), "");
  }

  // Each gives the failure, or what the player reads.
  std::string profile(std::string_view changes) {
    // Changes are made to the sample and not to the profile taken last. A later profile therefore
    // has to repeat the earlier changes that should still hold.
    return told([&] { return operations.takeProfile(changed(PROFILE, changes), session); });
  }
  // Reads the id out of `asked`, which must hold a request. The expected revision is fixed at 10,
  // so it answers only what was asked at that revision.
  std::string result(std::string_view type, std::string_view members) {
    const std::string fences =
        "{'type':'" + std::string(type) + "','operation_id':'" + asked->operationId + "','expected_revision':10,";
    return told([&] { return operations.takeResult(Table(json(fences + std::string(members) + "}"))); });
  }
  bool ask(const Operation::What& what, int64_t revision = 10, const Interaction* open = nullptr) {
    // Overwritten even when the request is refused, which leaves it empty. A test that still needs
    // the id has to keep it.
    asked = operations.ask(what, revision, open);
    return asked.has_value();
  }

  ProfileOperations::Session session{
      .playerId = 7, .characterName = "Ida", .starter = {StarterChoice{online::AN_ID, 152, 1}}};
  ProfileOperations operations;
  std::optional<ProfileOperations::Asked> asked;

  // An empty string means that the message was taken without a word to the player. If it raised a
  // failure, that text is returned and there is no notice.
  static std::string told(const std::function<std::optional<Notice>()>& take) {
    std::string notice;
    const std::string failure = raised([&] { notice = take().value_or(Notice()).text; });
    return failure.empty() ? notice : failure;
  }
};

constexpr auto TOSSED = "revision=11;inventory.3.amount=2";
std::string discarded(std::string_view applied, std::string_view reason, int revision) {
  return "'contract_version':1,'item_key':'POTION','quantity':1,'applied':" + std::string(applied) + ",'reason':'" +
         std::string(reason) + "','profile_revision':" + std::to_string(revision);
}

TEST_F(ProfileOperationsTest, TheNewProfileComesFirstAndThenTheWord) {
  // Refused in turn: more than the three held, a revision that is out of date, and an item that
  // can't be tossed.
  EXPECT_FALSE(ask(ItemDiscard{"POTION", 4}));
  EXPECT_FALSE(ask(ItemDiscard{"POTION", 1}, 9));
  EXPECT_FALSE(ask(ItemDiscard{"HM_CUT", 1}));
  ASSERT_TRUE(ask(ItemDiscard{"POTION", 1}));
  const std::string id = asked->operationId;
  EXPECT_FALSE(ask(ItemDiscard{"POTION", 1}));
  // The refused second request emptied `asked`, so the first id is put back for result() to use.
  asked = {{id, {}}};
  EXPECT_EQ(profile("revision=12"), "private profile revision is not contiguous");
  ASSERT_EQ(profile(TOSSED), "");
  EXPECT_EQ(operations.profile()->amountOf("POTION"), 2);
  // The profile already shows the two that are left, but the request stays open until the server's
  // word arrives.
  EXPECT_TRUE(operations.status(id)->pending);
  EXPECT_EQ(result("discard_item_state", discarded("true", "applied", 11)), "Item discarded.");
  EXPECT_TRUE(operations.status(id)->result->applied());
  EXPECT_EQ(result("discard_item_state", discarded("true", "applied", 11)), "");  // it comes twice
  EXPECT_TRUE(ask(HeldItemChange{{1, 2}, HeldItemChange::Action::take, {}, {}}, 11));
}

TEST_F(ProfileOperationsTest, TheServerMayChangeTheProfileOnceMoreBeforeItsWord) {
  struct Case {
    Operation::What what;
    std::string profile;
    std::string_view type;
    std::string members;
    const char* notice;
  };
  // Profiles 11 and 12 both come before the word, which names the revision it was given at: 11
  // when applied, 10 when not. In the last case a retry can't follow as usual, since the profile
  // has moved on, so the player is sent back to the pack.
  for (const Case& c :
       {Case{ItemDiscard{"POTION", 1}, TOSSED, "discard_item_state", discarded("true", "applied", 11),
             "Item discarded."},
        Case{ItemDiscard{"POTION", 1}, "revision=11;money=1", "discard_item_state", discarded("false", "busy", 10),
             "The item was not discarded."},
        Case{ItemDiscard{"POTION", 1}, "revision=11;money=1", "discard_item_state",
             discarded("false", "backend_unavailable", 10), "Inventory changed. Please reopen the PACK."}}) {
    SCOPED_TRACE(c.notice);
    operations = {};
    ASSERT_EQ(profile(""), "");
    ASSERT_TRUE(ask(c.what));
    ASSERT_EQ(profile(c.profile), "");
    // The later of two changes to one member wins: revision 12 over 11, and money 7 over 1.
    ASSERT_EQ(profile(c.profile + ";revision=12;money=7"), "");  // a gift
    EXPECT_EQ(result(c.type, c.members), c.notice);
  }
}

TEST_F(ProfileOperationsTest, TheFirstMonsterComesWhateverElseTheServerChanges) {
  const std::string none =
                        ";party.2=null;party.1=null;starter_required=true;prologue.state='starter_required';"
                        "starter_choice=null",
                    gift = ";money=7";
  operations = {};
  session.starter = {};
  ASSERT_EQ(profile("revision=10" + none), "");
  // The sequence number must match the interaction_seq of the answer further down.
  const Interaction table{.interactionSeq = 4, .kind = Interaction::Kind::starterChoice};
  ASSERT_TRUE(ask(StarterPick{.speciesId = 152}, 10, &table));
  // Only money changes here, so the pick stays open and its monster may still come with a later
  // revision.
  ASSERT_EQ(profile("revision=11" + none + gift), "");
  // The choice carries the id of the request, which ties this monster to the pick.
  const std::string chosen = ";party.2=null;starter_choice.choice_id='" + asked->operationId + "'" + gift;
  EXPECT_EQ(profile("revision=12" + chosen), "");
  // The "0" lands behind the gift and turns money=7 into money=70, another change after the
  // monster came. The word below still names revision 12.
  EXPECT_EQ(profile("revision=13" + chosen + "0"), "");
  EXPECT_EQ(told([&] {
              return operations.takeResult(changed(
                  "{'type':'starter_choice_state','interaction_seq':4,'species_id':152,'kirvane_id':1,'applied':true,"
                  "'idempotent':false,'starter_required':false,'prologue':{'state':'complete'},'profile_revision':12,"
                  "'reason':'applied'}",
                  "operation_id='" + asked->operationId + "'"));
            }),
            "Your starter joined your Kirvane roster.");
}

// It names no revision, so nothing rules it out.
TEST_F(ProfileOperationsTest, AFirstMonsterThatWasPutOffMayComeAtAnyTime) {
  const std::string none =
      ";party.2=null;party.1=null;starter_required=true;prologue.state='starter_required';starter_choice=null";
  const Interaction table{.interactionSeq = 4, .kind = Interaction::Kind::starterChoice};
  using Answer = std::pair<std::string, std::string>;
  const Answer putOff{"backend_unavailable", "Starter selection is temporarily unavailable."},
      refused{"busy", "Starter selection is busy."};
  // What was put off may still bring the monster, and the player is told. If it was given up, or
  // refused on a second try, the monster is taken silently. After a plain refusal no request could
  // have brought it, so the profile is rejected.
  const struct {
    std::vector<Answer> answers;
    bool isGivenUp;
    const char* told;
  } CASES[] = {{{putOff}, false, "Your starter joined your Kirvane roster."},
               {{putOff}, true, ""},
               {{putOff, refused}, false, ""},
               {{refused}, false, "Gen 2 profile changed starter state without a claim"}};
  for (const auto& [answers, isGivenUp, notice] : CASES) {
    operations = {};
    session.starter = {};
    ASSERT_EQ(profile("revision=10" + none), "");
    for (const auto& [reason, text] : answers) {
      ASSERT_TRUE(ask(StarterPick{.speciesId = 152}, 10, &table));
      EXPECT_EQ(told([&] {
                  return operations.takeResult(
                      changed("{'type':'starter_choice_state','interaction_seq':4,'species_id':152,'applied':false,"
                              "'idempotent':false,'starter_required':true,'prologue':{'state':'starter_required'},"
                              "'profile_revision':10}",
                              "operation_id='" + asked->operationId + "';reason='" + reason + "'"));
                }),
                text);
    }
    if (isGivenUp) operations.giveUpWhatWasPutOff();
    const std::string id = asked->operationId;
    // Only a request whose last answer put it off, and which wasn't given up, is still waited for.
    const bool waits = answers.back() == putOff && !isGivenUp;
    // Two profiles that have nothing to do with the pick must neither settle it nor drop it.
    for (const char* gift : {"revision=11;money=7", "revision=12;money=8"}) EXPECT_EQ(profile(gift + none), "");
    EXPECT_EQ(operations.isPending(), waits);
    EXPECT_EQ(profile("revision=13;money=8;party.2=null;starter_choice.choice_id='" + id + "'"), notice);
    EXPECT_TRUE(operations.status(id)->result) << "the table can be left";
    EXPECT_FALSE(operations.isPending());
  }
}

TEST_F(ProfileOperationsTest, WhatCouldNotBeStoredIsAskedForAgainUnderItsOldId) {
  ASSERT_TRUE(ask(ItemDiscard{"POTION", 1}));
  const std::string id = asked->operationId;
  EXPECT_EQ(result("discard_item_state", discarded("false", "backend_unavailable", 10)),
            "Discarding is temporarily unavailable. Try again.");
  EXPECT_TRUE(operations.status(id)->retryable);
  // Another amount is another request, and the first one is still open. Only the very same request
  // may be repeated.
  EXPECT_FALSE(ask(ItemDiscard{"POTION", 2}));
  ASSERT_TRUE(ask(ItemDiscard{"POTION", 1}));
  // Keeping the id lets both tries count as one request, even if the first was stored after all.
  EXPECT_EQ(asked->operationId, id);
  // A definite refusal, unlike the unavailable backend, closes the request.
  EXPECT_EQ(result("discard_item_state", discarded("false", "busy", 10)), "The item was not discarded.");
  EXPECT_FALSE(operations.isPending());
}

TEST_F(ProfileOperationsTest, AnOutdatedPartyIsRefreshedByAProfileOfItsOwn) {
  ASSERT_TRUE(ask(PartyReorder{{2, 1}}));
  // No notice yet: the answer names revision 11, and the player is told once that profile is here.
  EXPECT_EQ(result("party_reorder_state", "'applied':false,'reason':'party_drift','profile_revision':11"), "");
  EXPECT_EQ(profile("revision=11;money=1"), "Gen 2 party refresh contains unrelated profile drift");
  // The rejected profile left nothing behind, so revision 11 can still be taken. This one differs
  // in the party alone.
  EXPECT_EQ(profile("revision=11;party.1.slot_index=4"), "Party refreshed. Please reopen the menu.");
  EXPECT_FALSE(operations.isPending());
}

TEST_F(ProfileOperationsTest, AnOrderThatIsStoredMayBeConfirmedLate) {
  ASSERT_TRUE(ask(PartyReorder{{2, 1}}));
  // The order is written twice, in the party_slot numbers and in the places within the list, so
  // both have to be swapped.
  const Table reordered = changed(PROFILE, "revision=11;party.1.party_slot=1;party.2.party_slot=0");
  const Table party = reordered.table("party"_n);
  // Kept aside, because the next line overwrites the first place.
  const Value first = party.get(1);
  Table(party).set(1, party.get(2));
  Table(party).set(2, first);
  ASSERT_EQ(raised([&] { operations.takeProfile(reordered, session); }), "");
  // The profile already has the new order, so this counts as success although the answer says that
  // the backend was unavailable. The confirmation that follows adds no second notice.
  EXPECT_EQ(result("party_reorder_state", "'applied':false,'reason':'backend_unavailable','profile_revision':11"),
            "Party order updated.");
  EXPECT_EQ(result("party_reorder_state", "'applied':true,'reason':'applied','profile_revision':11"), "");
}

TEST_F(ProfileOperationsTest, AProfileThatIsKnownChangesNothing) {
  for (int times = 0; times < 2; times++) EXPECT_EQ(profile("revision=11;money=1"), "");
  // Revision 11 again, but without the changed money. The same number has to mean the same
  // content.
  EXPECT_EQ(profile("revision=11"), "Gen 2 story profile reaffirmation changed private state");
  EXPECT_EQ(profile(""), "private profile revision is not contiguous");
  // Neither rejected profile replaced the one that was held.
  EXPECT_EQ(operations.profile()->money, 1);
}

TEST_F(ProfileOperationsTest, ACounterPricesWhatIsBoughtAndSold) {
  Interaction counter{.interactionSeq = 3, .kind = Interaction::Kind::kirvaneMart};
  counter.mart = Mart{.martId = "M", .variantId = "V"};
  counter.mart->stock = {{.itemKey = "POTION", .unitPrice = 301, .quantityLimit = 5, .sellable = true}};
  const auto trade = [](MartOperation::Action action, int quantity) {
    return MartOperation{.action = action, .itemKey = "POTION", .quantity = quantity};
  };
  using Action = MartOperation::Action;
  // Refused in turn: no counter is open, six are more than its limit of five, and four are more
  // than the three held.
  EXPECT_FALSE(ask(trade(Action::buy, 1)));
  EXPECT_FALSE(ask(trade(Action::buy, 6), 10, &counter));
  EXPECT_FALSE(ask(trade(Action::sell, 4), 10, &counter));
  ASSERT_TRUE(ask(trade(Action::sell, 1), 10, &counter));
  EXPECT_EQ(profile("revision=11;money=3150;inventory.3.amount=2"), "");
  // A profile that fits the sale is taken, but it doesn't close the request; that is left to the
  // server's word.
  EXPECT_TRUE(operations.isPending());
}

}  // namespace
}  // namespace kirvane::gen2::wire
