/*
 * Reads sample server messages about a Gen 2 private profile and the operations on it, and checks
 * that sound ones are accepted and faulty ones refused with an exact text. Requests go the other
 * way: they are written out and compared with the JSON expected of them. The tests share one
 * sample, PROFILE, at revision 10, so the answers quote 9 as the revision asked at and 10 as the
 * one reached. Faults are written as changes to a sound message and thus depend on that sample's
 * values. Each test mounts the orvo set before its first reading or request.
 */
#include "Samples.h"
#include "online/gen2/protocol/Operation.h"

namespace kirvane::gen2::wire {
namespace {

// Stands for a client of player 7, Ida, that already holds revision 9. The sample may follow that,
// while a row that turns it into 11 leaves a gap and is refused.
Profile read(const Table& message) {
  return readProfile(message, {7, "Ida", 9});
}

// Many refusals here come from two parts of the profile that disagree, not from one bad value. A
// caught species must also be among the seen ones, so a caught 13 fails. A Kirvane id may stand
// just once across party and storage: party member 2 may not take id 1, nor the stored one id 2. A
// status and its counters belong together too: the sample's status needs its toxic counter, sleep
// needs its turns, and poison may not have any.
TEST(Gen2Profiles, AreCheckedWhole) {
  practice::mount("orvo");
  const Profile profile = read(Table(json(PROFILE)));
  // One sum covers three lookups: 1 GREAT_BALL from the balls, 3 POTION from the inventory, and
  // IRON, which the sample does not have and which must count as zero instead of failing.
  EXPECT_EQ(profile.amountOf("GREAT_BALL") + profile.amountOf("POTION") + profile.amountOf("IRON"), 4);
  // Storage starts at slot 6, so the one stored Kirvane is the single slot of the second range.
  // The first range holds the two party members and the unavailable one, which takes up a slot
  // although it cannot be used.
  EXPECT_EQ(std::pair(profile.occupiedSlots(0, 5), profile.occupiedSlots(6, 225)), std::pair(3, 1));
  EXPECT_EQ(profile.member(1)->gen2.heldItemId, 90);
  // The two sides come from separate readings, so this holds only if profiles compare by content.
  EXPECT_EQ(profile, read(Table(json(PROFILE))));
  // A row's path counts list entries from 1, so party.2 is the second member, and semicolons join
  // several changes into one fault. Each row starts again from the unchanged sample. Where a field
  // can be absent, false stands for no value, as in toxic_counter=false. An empty failure text
  // means that the message must be accepted: the last row shows that a profile may have no party,
  // storage, inventory or beaten trainers at all. The balls are missing from that row because an
  // empty ball list is refused as incomplete.
  expectFailures(
      PROFILE, &read,
      {{"schema_version=2", "private profile schema version is not v3"},
       {"revision=11", "private profile revision is not contiguous"},
       {"player_id=8", "private profile belongs to another player"},
       {"trainer_name='Ada'", "private profile trainer identity changed"},
       {"voskdex.unlocked=false", "Gen 2 private Voskdex unlock differs from story"},
       {"voskdex.caught_species_ids=[13]", "Gen 2 private Voskdex caught species is not seen"},
       {"voskdex.seen_species_ids=[152,12]", "Gen 2 private Voskdex seen list must be strictly ascending and unique"},
       {"story.flags.lower=true", "Gen 2 private story flags key is invalid"},
       {"story.flags.A=false", "Gen 2 private story flags value is invalid"},
       {"story.badges.IDAS=true", "Gen 2 private story badges key is invalid"},
       {"party.2.party_slot=0", "private profile party slots are not canonical"},
       {"party.2.slot_index=5", "private profile party physical slot is invalid"},
       {"party.2.kirvane_id=1", "private profile Kirvane id is invalid"},
       {"party.1.gen2.level=8", "private Kirvane state level is invalid"},
       {"party.1.gen2.hp_percent=66", "private Kirvane HP percent conflicts with exact HP"},
       {"party.1.gen2.toxic_counter=false", "private Kirvane toxic counter must be a safe integer of at least 1"},
       {"party.1.gen2.status='sleep'; party.1.gen2.toxic_counter=false", "private Kirvane sleep state is invalid"},
       {"party.1.gen2.status='poison'; party.1.gen2.toxic_counter=false; party.1.gen2.status_turns=2",
        "private Kirvane status turns require sleep"},
       {"party.1.gen2.moves.2.move_id=1", "private Kirvane move id is invalid"},
       {"party.1.gen2.dvs.speed=16", "private Kirvane DV is invalid"},
       {"party.1.gen2.nickname=''", "private Kirvane nickname is invalid"},
       {"party.1.gen2.nickname='elevenchars'", "private Kirvane nickname exceeds the Gen 2 character limit"},
       {"party.2.gen2.moves.1={'move_id':1,'pp':0,'pp_ups':0}", "private Kirvane move readiness is invalid"},
       {"party.2.gen2.max_hp=20", "private Kirvane provisional HP must be hidden"},
       {"party.2.gen2.is_egg=true", "private Kirvane ownership state is invalid"},
       {"storage.1.kirvane_id=2", "private storage Kirvane id is invalid"},
       {"storage.1.slot_index=5", "private storage physical slot must be a safe integer of at least 6"},
       {"unavailable_kirvane.1.slot_index=5", "private unavailable physical slots are invalid"},
       {"balls.1.item_key='ULTRA_BALL'", "private profile ball inventory is not canonical"},
       {"balls=[]", "private profile ball inventory is incomplete"},
       {"inventory.1.item_key='VOSK_BALL'", "private profile inventory identity is invalid"},
       {"inventory.2.item_key='ETHER'", "private profile inventory identity is invalid"},
       {"inventory.1.amount=0", "private profile item amount must be a safe integer of at least 1"},
       {"defeated_trainers.2='beat:00AF'", "private profile trainer progress is invalid"},
       {"party=[]; storage=[]; unavailable_kirvane=[]; inventory=[]; defeated_trainers=[]", ""}});
  expectToSurviveDamage(PROFILE, &read);
}

// The sample's revision 10 is read against different pasts. With no previous revision, it is
// accepted as it comes. With one, it must be exactly one higher, so 10 after 10 fails just as a
// gap does. An announced revision takes the place of that rule: the leap from 7 to 10 passes
// because 10 was announced, and fails when the announcement said 8.
TEST(Gen2Profiles, FollowOneAnotherOrAnAnnouncement) {
  practice::mount("orvo");
  const auto failure = [](std::optional<int64_t> previous, std::optional<int64_t> announced) {
    return raised([&] { readProfile(json(PROFILE), {7, "Ida", previous, announced}); });
  };
  EXPECT_EQ(failure({}, {}), "");
  EXPECT_EQ(failure(7, 10), "");
  EXPECT_EQ(failure(7, 8), "private profile revision is not the correlated refresh");
  EXPECT_EQ(failure(10, {}), "private profile revision is not contiguous");
}

// Kirvane 1 as last seen at runtime revision 2. Both numbers go out with the request, as
// kirvane_id and expected_runtime_revision.
const OperationTarget TARGET{1, 2};

TEST(Gen2Operations, AskForWhatCouldBeMeant) {
  practice::mount("orvo");
  // The @ becomes AN_ID, the id that the requests below are made with. Party reorder and PC
  // transfer carry no contract_version, so they are built on head and the others on contract.
  const std::string head = "'operation_id':@,'expected_revision':10,", contract = head + "'contract_version':1,";
  const std::string target = "'kirvane_id':1,'expected_runtime_revision':2,";
  using Transfer = PcTransfer::Action;
  using Held = HeldItemChange::Action;
  // Each row pairs an operation with its message from the value of type onwards. The starter
  // choice differs from the rest: it leaves out expected_revision, although the Operation around
  // it carries 10 like the others.
  const std::pair<decltype(Operation::what), std::string> sound[] = {
      {PartyReorder{{2, 1}}, "'party_reorder'," + head + "'party_order':[2,1]"},
      {PcTransfer{Transfer::swap, 3, 1},
       "'pc_transfer'," + head + "'action':'swap','kirvane_id':3,'party_kirvane_id':1"},
      {MartOperation{.interactionSeq = 4, .itemKey = "POTION", .quantity = 2},
       "'mart_operation'," + contract + "'interaction_seq':4,'action':'buy','item_key':'POTION','quantity':2"},
      {CenterHeal{4}, "'center_heal'," + contract + "'interaction_seq':4"},
      {FieldItemUse{TARGET, "ETHER", 2}, "'use_field_item'," + contract + target + "'item_key':'ETHER','move_slot':2"},
      {ItemDiscard{"POTION", 1}, "'discard_item'," + contract + "'item_key':'POTION','quantity':1"},
      {KirvaneItemUse{TARGET, "HM_CUT", 3},
       "'use_kirvane_item'," + contract + target + "'item_key':'HM_CUT','selection_slot':3"},
      {HeldItemChange{TARGET, Held::swap, 90, "POTION"},
       "'held_item_change'," + contract + target +
           "'action':'swap','expected_held_item_id':90,'incoming_item_key':'POTION'"},
      {StarterPick{4, 155}, "'starter_choice','operation_id':@,'interaction_seq':4,'species_id':155"}};
  // The expected text is parsed and encoded again, so its single quotes and spacing play no part
  // in the comparison.
  for (const auto& [what, written] : sound)
    EXPECT_EQ(Json::encode(request({AN_ID, 10, what})), Json::encode(json("{'type':" + written + "}")));

  // These are refused while the request is being built. Move slots count from 1 and 0 stands for
  // none: ETHER needs a slot, so 0 fails, and POTION takes none, so 2 fails. The action decides
  // the shape of a held-item change. Giving may not expect an item that is already held, taking
  // may not bring one in, and a swap names both, where the incoming one must be something that can
  // be held, which BICYCLE is not.
  const std::pair<decltype(Operation::what), const char*> unsound[] = {
      {PartyReorder{{1}}, "Gen 2 party reorder needs at least two Kirvane"},
      {PartyReorder{{1, 1}}, "Gen 2 party reorder Kirvane ids are invalid"},
      {PcTransfer{Transfer::swap, 3, 3}, "Gen 2 PC transfer party Kirvane id is invalid"},
      {PcTransfer{Transfer::deposit, 3, 1}, "Gen 2 PC transfer party Kirvane id is allowed only for swap"},
      {MartOperation{.interactionSeq = 4, .itemKey = "POTION", .quantity = 100}, "Gen 2 Mart quantity is invalid"},
      {FieldItemUse{TARGET, "ETHER", 0}, "Gen 2 field item move slot is invalid"},
      {FieldItemUse{TARGET, "POTION", 2}, "Gen 2 field item move slot is invalid"},
      {FieldItemUse{TARGET, "HP_UP", 0}, "Gen 2 field item item key is invalid"},
      {ItemDiscard{"BICYCLE", 1}, "Gen 2 discard item key is invalid"},
      {KirvaneItemUse{TARGET, "FIRE_STONE", 1}, "Gen 2 Kirvane item selection slot is invalid"},
      {HeldItemChange{TARGET, Held::give, 90, "POTION"}, "Gen 2 held-item action shape is invalid"},
      {HeldItemChange{TARGET, Held::take, 90, "POTION"}, "Gen 2 held-item action shape is invalid"},
      {HeldItemChange{TARGET, Held::swap, 90, "BICYCLE"}, "Gen 2 held-item action shape is invalid"},
      {HeldItemChange{TARGET, Held::take, 251, {}}, "Gen 2 expected held item id is invalid"}};
  for (const auto& [what, failure] : unsound) EXPECT_EQ(raised([&] { request({AN_ID, 10, what}); }), failure);
}

// An answer to an operation that was asked for at revision 9, and so has made the held profile's 10; or else something
// that the player did meanwhile has, and the refusal leaves it so.
struct Answer {
  // Carries the expected revision 9 and the details that the answer has to repeat.
  Operation pending;
  // Begins with the value of type; the key and the braces are put around it where the rows are
  // run.
  std::string message;
  // An empty failure text marks a variant that must be accepted, usually a proper refusal by the
  // server.
  std::initializer_list<Fault> faults;
};

TEST(Gen2Operations, AnswersRepeatWhatWasAskedAndComeBehindTheProfile) {
  practice::mount("orvo");
  const std::string head =
      "'operation_id':@,'expected_revision':9,'applied':true,'reason':'applied',"
      "'profile_revision':10,";
  const std::string contract = head + "'contract_version':1,";
  // The target was asked for at runtime revision 1 and the answer reports 2, which is where the
  // held sample already stands.
  const std::string target = "'kirvane_id':1,'expected_runtime_revision':1,'runtime_revision':2,";
  const OperationTarget member{1, 1};
  // Sells 3 of 6 POTION at a unit price of 5 for 7 in all. The total is not simply 3 times 5,
  // which would be 15; the answer must give 7 both as total_price and as money_delta, so 8 or 6 is
  // refused. After the sale 6 - 3 = 3 remain, which is also the amount in the held sample. A
  // refused sale may report 6 or 3 as remaining, but not 7.
  const MartOperation sale{4, MartOperation::Action::sell, "m", "v", "POTION", 3, 5, 6, 7};
  // A row that sets just applied=false still gives 'applied' as the reason, and that contradiction
  // is refused. Refusals are also measured against the held profile at 10: a busy PC transfer may
  // report 10, but not 11, which has not come. In the same way a refused give must report held
  // item 90, which the sample has, although the request expected none. A refused starter choice
  // must leave the starter required and the prologue unfinished, except after choice_conflict,
  // where both may already be settled.
  const Answer answers[] = {
      {{AN_ID, 9, PartyReorder{{1, 2}}},
       "'party_reorder_state'," + head.substr(0, head.size() - 1),
       {{"reason='party_drift'; applied=false; profile_revision=11",
         "Gen 2 party drift has no correlated canonical refresh"},
        {"reason='party_drift'; applied=false", "Gen 2 party drift has no correlated canonical refresh"},
        {"reason='busy'; applied=false", ""}}},
      {{AN_ID, 9, PcTransfer{PcTransfer::Action::deposit, 3, {}}},
       "'pc_transfer_state'," + head + "'action':'deposit','kirvane_id':3",
       {{"party_kirvane_id=1", "Gen 2 PC transfer state has an unexpected party identity"},
        {"reason='roster_drift'; applied=false", ""},
        {"reason='roster_drift'; applied=false; profile_revision=11", "Gen 2 PC roster refresh is not correlated"},
        {"reason='busy'; applied=false", ""},
        {"reason='busy'; applied=false; profile_revision=11",
         "Gen 2 PC transfer rejection changed the profile revision"}}},
      {{AN_ID, 9, sale},
       "'mart_operation_state'," + contract +
           "'interaction_seq':4,'action':'sell','mart_id':'m','variant_id':'v','item_key':'POTION','item_number':4001,"
           "'quantity':3,'unit_price':5,'total_price':7,'money_delta':7,'remaining_amount':3",
       {{"total_price=8", "Gen 2 Mart state total changed"},
        {"variant_id='w'", "Gen 2 Mart state binding changed"},
        {"money_delta='7'", "Gen 2 Mart money delta offset must be a safe integer of at least 0"},
        {"money_delta=6", "Gen 2 Mart state balance changed"},
        {"contract_version=2", "Gen 2 Mart state operation is invalid"},
        {"applied=false", "Gen 2 Mart state reason is invalid"},
        {"profile_revision=9", "Gen 2 Mart ACK has no matching profile revision"},
        {"applied=false; reason='stale_profile'; money_delta=0; remaining_amount=6", ""},
        {"applied=false; reason='stale_profile'; money_delta=0; remaining_amount=7",
         "Gen 2 Mart state balance changed"},
        {"applied=false; reason='stale_profile'; money_delta=0", ""},
        {"applied=false; reason='stale_profile'; money_delta=0; profile_revision=12",
         "Gen 2 stale Mart operation did not report canonical profile drift"}}},
      {{AN_ID, 9, CenterHeal{4}},
       "'center_heal_state'," + contract + "'interaction_seq':4",
       {{"expected_revision=8", "Gen 2 Center heal state revision fence changed"},
        {"expected_revision=0", "Gen 2 Center heal state expected revision must be a safe integer of at least 1"}}},
      {{AN_ID, 9, FieldItemUse{member, "ETHER", 2}},
       "'field_item_state'," + contract + target + "'item_key':'ETHER','move_slot':2",
       {{"runtime_revision=1", "Gen 2 field item runtime revision did not advance"},
        {"applied=false; reason='no_effect'", ""},
        {"applied=false; reason='no_effect'; runtime_revision=1", ""},
        {"applied=false; reason='no_effect'; runtime_revision=5",
         "Gen 2 rejected field item changed the runtime revision"}}},
      {{AN_ID, 9, ItemDiscard{"POTION", 2}},
       "'discard_item_state'," + contract + "'item_key':'POTION','quantity':2",
       {{"quantity=1", "Gen 2 discard state quantity changed"},
        {"expected_revision=8", "Gen 2 discard state revision fence changed"}}},
      {{AN_ID, 9, KirvaneItemUse{member, "RARE_CANDY", 0}},
       "'kirvane_item_state'," + contract + target + "'item_key':'RARE_CANDY','selection_slot':0",
       {{"kirvane_id=2", "Gen 2 Kirvane item state Kirvane identity changed"}}},
      {{AN_ID, 9, HeldItemChange{member, HeldItemChange::Action::give, {}, "BERRY"}},
       "'held_item_state'," + contract + target + "'action':'give','incoming_item_key':'BERRY','held_item_id':90",
       {{"held_item_id=251", "Gen 2 held item id is invalid"},
        {"held_item_id=null", "Gen 2 held-item ACK has no matching Kirvane profile"},
        {"applied=false; reason='busy'", ""},
        {"applied=false; reason='busy'; held_item_id=null", "Gen 2 held-item rejection changed Kirvane state"},
        {"incoming_item_key=null", "Gen 2 held-item state item identity changed"},
        {"expected_revision=8", "Gen 2 held-item state profile fence changed"}}},
      {{AN_ID, 9, StarterPick{4, 152}},
       "'starter_choice_state','operation_id':@,'interaction_seq':4,'species_id':152,'kirvane_id':1,'applied':true,"
       "'idempotent':false,'starter_required':false,'prologue':{'state':'complete'},'profile_revision':10,"
       "'reason':'applied'",
       {{"kirvane_id=2", "Gen 2 delivered starter ACK changed the Kirvane id"},
        {"species_id=153", "Gen 2 starter choice state request identity changed"},
        {"profile_revision=11", "Gen 2 starter choice ACK has no matching profile"},
        {"applied=false; kirvane_id=null; reason='choice_conflict'", ""},
        {"applied=false; kirvane_id=null; reason='busy'", "Gen 2 rejected starter choice changed required state"},
        {"applied=false; kirvane_id=null; reason='busy'; starter_required=true",
         "Gen 2 rejected starter prologue changed"}}}};
  const Profile held = read(Table(json(PROFILE)));
  for (const auto& [pending, message, faults] : answers) {
    // The result is dropped because the rows are about refusals alone: an answer counts as
    // accepted when nothing is raised.
    const auto readAnswer = [&](const Table& answer) { readOperationResult(answer, pending, held); };
    expectFailures("{'type':" + message + "}", readAnswer, faults);
    expectToSurviveDamage("{'type':" + message + "}", readAnswer);
    // Ties two lookups together: the type that resultType expects for an operation must also be
    // one that isOperationResult recognises, so a new operation has to be known to both.
    EXPECT_TRUE(isOperationResult(resultType(pending)));
  }
}

// Loot is acknowledged last, when the field is held at revision 5 and the profile at 10. An answer
// that names field revision 6 is ahead of that field. An expected revision of 8 fails because 8 +
// 1 is not 10, and the refusal fails because it still moves the profile from 9 to 10.
TEST(Gen2Operations, AnItemFromTheMapComesBehindTheProfileAndTheField) {
  practice::mount("orvo");
  const FieldState field = readFieldState(json(fieldAt(5)));
  const auto readLoot = [&](const Table& message) { readFieldLoot(message, 10, field); };
  expectFailures(
      "{'type':'field_loot_state','contract_version':1,'operation_id':@,'expected_revision':9,"
      "'source':'fruit','map_id':'ALDER_WOOD','field_epoch':@,'field_revision':5,'item_key':'BERRY',"
      "'quantity':1,'applied':true,'reason':'applied','profile_revision':10}",
      readLoot,
      {{"field_revision=6", "Gen 2 field-loot ACK preceded its canonical field snapshot"},
       {"quantity=2", "Gen 2 field-loot item identity is invalid"},
       {"applied=false; reason='already_picked'", "Gen 2 rejected field-loot ACK changed the private profile"},
       {"expected_revision=8", "Gen 2 field-loot ACK has no matching private profile"}});
}

}  // namespace
}  // namespace kirvane::gen2::wire
