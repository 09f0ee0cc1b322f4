/*
 * Supplies the sample messages that the gen2 wire tests parse. The texts use single quotes and a
 * bare @ where an id goes, so they aren't JSON until a helper such as json() or changed() has
 * worked on them. The larger ones are pasted together from smaller ones: the snapshot ends in
 * fieldAt(5), and the battle takes in TRAINER and several battleMon() texts, so an edit to a part
 * reaches the whole. Tests count on exact values, such as the profile's revision 10, its 3000
 * money and its kirvane ids 1 to 4, so a change here has to be followed there.
 */
#pragma once
#include "../Messages.h"
#include "online/gen2/protocol/Vocabulary.h"
#include "support/Practice.h"

namespace kirvane::gen2::wire {

// Written out in the same form as the intents' ids in fieldAt(). Those end in 1, 2 and 3 and this
// one in c, so it equals none of them.
inline const std::string THIRD_ID = "0a1b2c3d-0000-4000-8000-00000000000c";

// A field state with a cut tree, a boulder, a ball, and one intent of each kind.
inline std::string fieldAt(int revision) {
  // Only the revision varies: fieldAt(5) gives 'revision':5 and leaves the rest as it is. The
  // result must be one whole object without a trailing comma, since the snapshot sets it directly
  // after 'field': and adds just its own closing brace. A false fills a place that has no value,
  // as in the blocked bike intent, which has neither a kirvane nor a target. The objects stand in
  // the text order of their ids, in which _10 comes before _9.
  return "{'contract_version':1,'epoch':@,'revision':" + std::to_string(revision) +
         ",'map_id':'ALDER_WOOD','travel_mode':'walk','surfing':false,"
         "'flash_lit':false,'strength_active':true,'forced_movement':false,"
         "'block_edits':[{'field_id':'cut:00a:01f','kind':'cut','block_x':10,'block_y':31,'replacement_ref':'block:7f'}"
         "],"
         "'objects':[{'object_id':'ALDER_WOOD_obj_10','kind':'strength_boulder','x':1,'y':1,'sprite_ref':'obj:10'},"
         "{'object_id':'ALDER_WOOD_obj_9','kind':'item_ball','x':2,'y':1,'sprite_ref':'obj:9'}],"
         "'intents':[{'intent_id':@,'action':'fly','kirvane_id':1,'target_ref':'flypoint:007','enabled':true,"
         "'reason':'available'},"
         "{'intent_id':'0a1b2c3d-0000-4000-8000-000000000001','action':'vuzedarure','kirvane_id':1,"
         "'target_ref':'kirvane:2','enabled':true,'reason':'available'},"
         "{'intent_id':'0a1b2c3d-0000-4000-8000-000000000002','action':'bike','kirvane_id':false,'target_ref':false,"
         "'enabled':false,'reason':'blocked'},"
         "{'intent_id':'0a1b2c3d-0000-4000-8000-000000000003','action':'cut','kirvane_id':2,'target_ref':false,"
         "'enabled':true,'reason':'available'}]}";
}

// Some of everything, in a forest with two people walking.
inline const std::string SNAPSHOT =
    "{'type':'snapshot','world':'quenvik','game_version':'orvo','zone':'ALDER_WOOD','shard':'s','server_tick':10,"
    "'clock':{'weekday':6,'hour':18,'minute':59,'time_of_day':'NITE'},"
    "'legendary_events':[{'event_id':@,'legendary_key':'VERDELLE','species_id':251,'level':30,"
    "'spawn_zone_id':'ALDER_WOOD','x':3,'y':3,'spawned_tick':10,'expires_tick':99,'exclusive':false,"
    "'visible_on_map':true}],"
    "'static_objects':[{'object_id':'ALDER_WOOD_obj_2','x':0,'y':1,'facing':'left','sprite_ref':'obj:2'}],"
    "'moving_objects':[{'object_id':'ALDER_WOOD_obj_3','home_x':5,'home_y':4,'axis':'x','radius':2,"
    "'sprite_ref':'obj:3','x':6,'y':4,'facing':'right',"
    "'movement':{'from_x':6,'from_y':4,'to_x':7,'to_y':4,'facing':'right','start_tick':10,'end_tick':12}},"
    "{'object_id':'ALDER_WOOD_obj_4','home_x':9,'home_y':9,'axis':'y','radius':1,'sprite_ref':'obj:4','x':9,'y':9,"
    "'facing':'up','movement':false}],"
    "'players':[{'player_id':7,'zone_id':'ALDER_WOOD','x':1,'y':2,'facing':'up','mode':'world','travel_mode':'walk',"
    "'ack_seq':0,'movement':false},"
    "{'player_id':8,'zone_id':'ALDER_WAY','x':0,'y':0,'facing':'down','mode':'world','travel_mode':'bike','ack_seq':3,"
    "'player_name':'Ida','movement':{'from_zone_id':'ALDER_WAY','to_zone_id':'ALDER_WOOD','from_x':0,'from_y':0,"
    "'to_x':0,'to_y':9,'facing':'up','transition':'connection','start_tick':9,'end_tick':20}}],"
    "'followers':[{'player_id':8,'species_id':251,'variant':'shiny'}],'field':" +
    fieldAt(5) + "}";

// Two in the party, one in storage, one that this generation can't use, and a little of all else.
inline const std::string PROFILE =
    "{'type':'profile_state','schema_version':3,'revision':10,'player_id':7,'trainer_name':'Ida','runtime_key':'gen2',"
    "'game_version':'orvo','money':3000,'starter_required':false,'prologue':{'state':'complete'},"
    "'starter_choice':{'choice_id':@,'species_id':152,'pending_delivery':false,'kirvane_id':1},"
    "'voskdex':{'schema_version':1,'unlocked':true,'seen_species_ids':[12,152],'caught_species_ids':[152]},"
    "'story':{'revision':4,'flags':{'ENGINE_VOSKDEX':true},'badges':{'KITEBADGE':true},"
    "'visibility':{'A%b:1':false},'collected':{}},"
    "'party':[{'kirvane_id':1,'slot_index':5,'party_slot':0,'species_id':152,'level':7,'runtime_revision':2,'gen2':"
    "{'runtime_ready':true,'game_version':'orvo','species_id':152,'level':7,'experience':400,"
    "'dvs':{'attack':1,'defense':2,'special':3,'speed':15},"
    "'stat_exp':{'hp':0,'attack':1,'defense':2,'special':3,'speed':65535},"
    "'moves':[{'move_id':1,'pp':3,'pp_ups':0},{'move_id':2,'pp':35,'pp_ups':3}],'hp_percent':67,'current_hp':14,"
    "'max_hp':21,'status':'toxic','status_turns':0,'toxic_counter':2,'held_item_id':90,'happiness':70,'voskrus':0,"
    "'nickname':false,'ot_id':12,'ot_name':'Ida','traded':false,'is_egg':false}},"
    "{'kirvane_id':2,'slot_index':0,'party_slot':1,'species_id':12,'level':3,'runtime_revision':1,'gen2':"
    "{'runtime_ready':false,'game_version':'orvo','species_id':12,'level':3,'experience':0,"
    "'dvs':{'attack':0,'defense':0,'special':0,'speed':0},"
    "'stat_exp':{'hp':0,'attack':0,'defense':0,'special':0,'speed':0},'moves':[],'hp_percent':50,'current_hp':false,"
    "'max_hp':false,'status':false,'status_turns':0,'toxic_counter':false,'held_item_id':false,'happiness':0,"
    "'voskrus':0,'nickname':'Bo','ot_id':false,'ot_name':false,'traded':true,'is_egg':false}}],"
    "'storage':[{'kirvane_id':3,'slot_index':6,'species_id':13,'level':9,'runtime_revision':1,'runtime_state_hash':'" +
    std::string(64, 'a') +
    "','runtime_ready':true,'nickname':''}],"
    "'unavailable_kirvane':[{'kirvane_id':4,'slot_index':3,'species_id':300,'reason':'not_gen2_species'}],"
    "'balls':[{'item_key':'DIZOZE_VEVE','amount':0},{'item_key':'ULTRA_BALL','amount':0},"
    "{'item_key':'GREAT_BALL','amount':1},{'item_key':'VOSK_BALL','amount':5}],"
    "'inventory':[{'item_key':'ETHER','amount':1},{'item_key':'HM_CUT','amount':1},{'item_key':'POTION','amount':3},"
    "{'item_key':'RARE_CANDY','amount':1}],'defeated_trainers':['beat:00af','beat:03e8']}";

// The first state of a trainer's battle, and what makes it the last.
inline std::string battleMon(const std::string& more = "") {
  // What is passed as more lands between 'form':false and the closing brace, so it has to begin
  // with a comma, as in ",'party_slot':2,'active':true" for the party's entry. Left empty, it
  // still gives a whole object, which serves for both sides and for the switch event.
  return "{'species_id':25,'species_key':'BRAMBLIT','name':'Bram','level':5,'hp':7,'max_hp':20,'status':false,"
         "'shiny':false,'form':false" +
         more + "}";
}

// Has to stay above the battle, which copies this text while it is being initialised; variables of
// this kind are set up in the order in which the header defines them.
inline const std::string TRAINER = "{'trainer_id':'t1','class_id':'c','name':'Pip'}";
// Choice a is enabled and choice b is not, which lets a test try one that is taken and one that is
// refused. Choice b also leaves out pp and max_pp, so a reader has to accept a choice without
// them. The events show five kinds, one of each. The doubled backslash in the text event leaves \n
// for the JSON reader to turn into a line break, because a raw line break may not stand inside a
// JSON string.
inline const std::string BATTLE =
    "{'type':'battle_state','encounter_id':'e1','revision':1,'kind':'active','prompt':'action','trainer':" + TRAINER +
    ",'player':" + battleMon() + ",'enemy':" + battleMon() + ",'party':[" + battleMon(",'party_slot':2,'active':true") +
    "],'choices':[{'choice_id':'a','kind':'action','label':'BUMP','enabled':true,'pp':3,'max_pp':35,"
    "'action_group':'fight'},{'choice_id':'b','kind':'action','label':'RUN','enabled':false,'action_group':'run'}],"
    "'events':[{'kind':'text','text':'Go!\\nNow!'},{'kind':'animation','side':'enemy','move_key':'BUMP','parameter':0,"
    "'hit_sound':'weak'},{'kind':'hp','side':'player','hp':7,'max_hp':20},{'kind':'switch','side':'player','mon':" +
    battleMon() + "},{'kind':'faint','side':'enemy'}],'result':false}";
// Assignments for changed(), parted by semicolons, that have to be made together: the result comes
// with the end of the battle and with no choices left. There is no semicolon at the end, so a
// further change starts with one, as in ";revision=3". This is a plain character pointer, so it
// must be made a std::string before anything is added to it.
constexpr auto WON = "kind='complete'; prompt='complete'; choices=[]; result='win'";

}  // namespace kirvane::gen2::wire
