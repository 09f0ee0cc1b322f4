/*
 * Checks what the server may open in front of a player: texts, shops, the starter choice, lifts
 * and story events. One sample for each form is read whole and then with single changes that break
 * one rule. After that Protocol is asked whether an interaction belongs to a press that was really
 * made, and answers to story commands are held against the command that was sent. Failures are
 * compared by their exact text, and an empty one means that the message is accepted.
 */
#include "Samples.h"
#include "online/gen2/protocol/Protocol.h"

namespace kirvane::gen2::wire {
namespace {

// Left open after the last comma, so that a kind and its fields can be added. It has to stand
// above TEXT and MART, because these are built from it when the program starts.
const std::string HEAD =
    "{'type':'interaction','interaction_seq':1,'input_seq':1,'interaction_id':'here','map_id':'Z',";
const std::string TEXT = HEAD + "'interaction_kind':'read_only_text','text_ref':'SignText'}";
// The shop's mart_id repeats the interaction_id 'here', and changing one of them alone is refused.
// BERRY stands first among the sell items and POTION second.
const std::string MART =
    HEAD +
    "'interaction_kind':'kirvane_mart','mart':{'contract_version':1,'mart_id':'here','mart_type':'standard',"
    "'sell_enabled':true,'variant_id':'v','stock':[{'item_key':'POTION','item_number':4001,'display_name':'POTION',"
    "'unit_price':160,'quantity_limit':99,'sold_out':false,'sellable':true}],'sell_items':[{'item_key':'BERRY',"
    "'item_number':5090,'display_name':'BERRY','unit_price':20,'amount':4},{'item_key':'POTION','item_number':4001,"
    "'display_name':'POTION','unit_price':160,'amount':1}]}}";
const std::string STARTERS =
    "{'type':'interaction','interaction_seq':1,'input_seq':1,'interaction_kind':'starter_choice',"
    "'interaction_id':'ferrands_lab_starters','map_id':'FERRANDS_LAB','species_ids':[152,155,158],"
    "'suggested_species_id':155}";
// The interaction id is the map id with "elevator:" in front, so a change of building has to touch
// three fields.
const std::string LIFT =
    "{'type':'interaction','interaction_seq':1,'input_seq':1,'interaction_kind':'elevator',"
    "'interaction_id':'elevator:MERRICK_DEPT_STORE_ELEVATOR','map_id':'MERRICK_DEPT_STORE_ELEVATOR',"
    "'elevator':{'building':'merrick','current_floor':'1f','floors':['b1f','1f','2f','3f','4f','5f','6f']}}";
// The server starts this one by itself, hence input_seq is false. The number is 999999, the
// largest that the test expects to pass, as 1000000 is refused.
const std::string STORY =
    "{'type':'interaction','interaction_seq':1,'input_seq':false,'interaction_id':'here','map_id':'Z',"
    "'interaction_kind':'story_event','story':{'contract_version':1,'step_revision':1,'trigger':'server',"
    "'presentation':'vosk_flute','profile_revision':10,'story_revision':4,'text_refs':['A','B'],"
    "'bindings':[{'token':'STRBUF','occurrence':1,'binding_kind':'item','value':'POTION'},"
    "{'token':'NUM','occurrence':1,'binding_kind':'number','value':999999}],"
    "'actions':[{'action_id':'play','label_key':'PLAY'},{'action_id':'stop','label_key':'CANCEL'}]}}";

TEST(Gen2Interactions, HaveWhatTheirKindNeedsAndNothingElse) {
  practice::mount("orvo");
  constexpr auto read = &readInteraction;
  // Even an empty table for another kind's state is refused. A healing interaction passes once
  // text_ref is gone, whereas the PC with its text left in does not.
  expectFailures(TEXT, read,
                 {{"story={}", "Gen 2 non-story interaction carries story state"},
                  {"elevator={}", "Gen 2 non-elevator interaction carries elevator state"},
                  {"mart={}", "Gen 2 text interaction cannot carry shop state"},
                  {"input_seq=false", "Gen 2 interaction input sequence must be a safe integer of at least 1"},
                  {"interaction_kind='kirvane_pc'", "Gen 2 Kirvane service interaction cannot carry text"},
                  {"interaction_kind='voskcenter_heal'; text_ref=null", ""}});
  // A 'herb' shop must not buy from the player. With selling switched off as well, the sell_items
  // still in the message are what fails. The last row turns BERRY into a second POTION, and an
  // item may be listed once.
  expectFailures(
      MART, read,
      {{"mart.mart_type='herb'", "Gen 2 Kirvane Mart authority is invalid"},
       {"mart.mart_type='herb'; mart.sell_enabled=false", "Gen 2 Kirvane Mart sell inventory is not canonical"},
       {"mart.mart_id='there'", "Gen 2 Kirvane Mart authority is invalid"},
       {"mart.stock=[]", "Gen 2 Kirvane Mart stock is empty"},
       {"mart.stock.1.display_name='BREW'", "Gen 2 Kirvane Mart stock is not canonical"},
       {"mart.stock.1.quantity_limit=0", "Gen 2 Kirvane Mart quantity limit must be a safe integer of at least 1"},
       {"mart.sell_items.1.item_key='POTION'; mart.sell_items.1.item_number=4001; "
        "mart.sell_items.1.display_name='POTION'",
        "Gen 2 Kirvane Mart sell inventory is not canonical"}});
  // The order counts too: 155, 152, 158 are the same three species and are still refused. The
  // suggestion has to be one of the three, which 153 is not.
  expectFailures(STARTERS, read,
                 {{"map_id='Z'", "Gen 2 starter interaction authority is invalid"},
                  {"species_ids=[152,155]", "Gen 2 starter species list is incomplete"},
                  {"species_ids=[155,152,158]", "Gen 2 starter species list is not canonical"},
                  {"suggested_species_id=153", "Gen 2 suggested starter species is invalid"}});
  // Putting '1f' first would list that floor twice, and '7f' isn't among the floors. In the last
  // row the building, map and id agree, so what remains wrong is the floor list, which was made
  // for the other building.
  expectFailures(LIFT, read,
                 {{"map_id='Z'", "Gen 2 elevator authority is invalid"},
                  {"elevator.building='oxa'", "Gen 2 elevator building is invalid"},
                  {"elevator.floors.1='1f'", "Gen 2 elevator floor list is not canonical"},
                  {"elevator.current_floor='7f'", "Gen 2 elevator current floor is invalid"},
                  {"elevator.building='tessoch'; map_id='TESSOCH_DEPT_STORE_ELEVATOR'; "
                   "interaction_id='elevator:TESSOCH_DEPT_STORE_ELEVATOR'",
                   "Gen 2 elevator floors must be a bounded list"}});
  // Trigger and input sequence go together: a server event has none, an action needs one. A token
  // may come back with another occurrence, but STRBUF with occurrence 1 twice is a duplicate.
  // Taking away the second action leaves a single one, which passes here and fails for 'phone'.
  expectFailures(
      STORY, read,
      {{"input_seq=5", "Gen 2 server story event has an input sequence"},
       {"story.trigger='action'", "Gen 2 story action input sequence must be a safe integer of at least 1"},
       {"story.text_refs=[]", "Gen 2 story event has no local text reference"},
       {"story.text_refs=['A','A']", "Gen 2 story text reference is duplicated"},
       {"story.bindings.2.token='STRBUF'", "Gen 2 string-buffer story binding is invalid"},
       {"story.bindings.2.value=1000000", "Gen 2 numeric story binding is invalid"},
       {"story.bindings.1.occurrence=17", "Gen 2 story binding occurrence is invalid"},
       {"story.bindings.2={'token':'STRBUF','occurrence':1,'binding_kind':'badge','value':'CLAYBADGE'}",
        "Gen 2 story binding occurrence is duplicated"},
       {"story.presentation='dialogue'", "Gen 2 story choice set is invalid"},
       {"story.actions.2=null", ""},
       {"story.actions.2=null; story.presentation='phone'", "Gen 2 single story action is invalid"},
       {"story.actions.3={'action_id':'c','label_key':'YES'}", "Gen 2 story choice set has an invalid size"}});
  // The five intact samples are the starting point, and the reader has to cope with whatever
  // damage is done to them.
  for (const std::string& sound : {TEXT, MART, STARTERS, LIFT, STORY}) expectToSurviveDamage(sound, read);
}

TEST(Gen2Interactions, OneForEachPressInTheirOrder) {
  practice::mount("orvo");
  Protocol protocol;
  // Press 1 is an action and input 2 is not, so an interaction may refer to 1 alone.
  protocol.input(1, {}, true);
  protocol.input(2, {}, false);
  const auto accept = [&](const std::string& changes) {
    return raised([&] { protocol.acceptInteraction(changed(TEXT, changes)); });
  };
  EXPECT_EQ(accept("interaction_seq=2"), "Gen 2 interaction sequence is stale, duplicate or skipped");
  // Being refused doesn't use up the number, since interaction 1 is accepted right after this.
  EXPECT_EQ(accept("input_seq=2"), "Gen 2 interaction input sequence is not an action intent");
  EXPECT_EQ(accept(""), "");
  // The interaction number is right this time, but press 1 has already been spent on the first
  // one.
  EXPECT_EQ(accept("interaction_seq=2"), "Gen 2 interaction input sequence is not an action intent");
  // Adds 130 more presses, up to input 132. The memory for them is limited: 3 has dropped out by
  // then, while 4, which is 128 before the newest, still counts.
  for (int tick = 3; tick <= 132; tick++) protocol.input(tick, {}, true);
  EXPECT_EQ(accept("interaction_seq=2; input_seq=3"), "Gen 2 interaction input sequence is not an action intent");
  EXPECT_EQ(accept("interaction_seq=2; input_seq=4"), "");
}

TEST(Gen2Interactions, AStoryAnswerMovesProgressForwardOrNotAtAll) {
  // Sent for interaction 1 at step 2, with the profile at revision 10 and the story at 4. The
  // answer has to name the same interaction, step, action and operation.
  const StoryCommand pending{AN_ID, 1, 2, 10, 4, "go"};
  // The 10 and 4 at the end are the revisions of the profile that the client already holds. An
  // answer with story revision 5 is ahead of it and is refused.
  const auto read = [&](const Table& message) { readStoryCommandResult(message, pending, 10, 4); };
  // An answer that wasn't applied because the server is busy must not release the scene; with
  // release=false the same answer is fine.
  expectFailures(
      "{'type':'story_command_state','contract_version':1,'operation_id':@,'interaction_seq':1,"
      "'expected_step_revision':2,'action_id':'go','applied':true,'reason':'applied','release':true,"
      "'profile_revision':10,'story_revision':4}",
      read,
      {{"action_id='stay'", "Gen 2 story command state changed its binding"},
       {"applied=false; reason='busy'", "Gen 2 story command disposition is invalid"},
       {"applied=false; reason='busy'; release=false", ""},
       {"profile_revision=9", "Gen 2 applied story command moved progress backwards"},
       {"story_revision=5", "Gen 2 story command state preceded its private profile"}});
  // This command was sent at profile revision 11, so an answer with 10 lies behind it.
  const StoryCommand later{AN_ID, 1, 2, 11, 4, "go"};
  const std::string stale =
      "{'type':'story_command_state','contract_version':1,'operation_id':@,'interaction_seq':1,"
      "'expected_step_revision':2,'action_id':'go','applied':false,'reason':'stale_step',"
      "'release':true,'profile_revision':10,'story_revision':4}";
  // A stale answer may release the scene and carry the older revision, because nothing was
  // applied. Once it claims to be applied, the same numbers mean lost progress.
  EXPECT_FALSE(readStoryCommandResult(json(stale), later, 10, 4).applied());
  EXPECT_EQ(raised([&] { readStoryCommandResult(changed(stale, "applied=true; reason='applied'"), later, 10, 4); }),
            "Gen 2 applied story command moved progress backwards");
}

}  // namespace
}  // namespace kirvane::gen2::wire
