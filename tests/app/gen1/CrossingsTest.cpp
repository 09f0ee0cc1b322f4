// What crosses on the line: the server says something by itself while the player has something else open or under way.
#include <sstream>

#include "app/gen1/OnlinePlayed.h"
#include "base/text/Format.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

// This closes the message as well as the story, so it must come last, after a field that ends in a
// comma.
constexpr auto STORY =
    "'story':{'revision':1,'flags':{'EVENT_HAS_PARTNER':true,'EVENT_HAS_VOSKDEX':true},'badges':{},"
    "'object_visibility':{},'collected_objects':{}}}";
constexpr auto FIGHT =
    "{'type':'battle_state','encounter_id':#,'kind':'command','messages':[],'pvp':true,'view':{'revision':1,"
    "'battle_kind':'link','pvp':true,'items_allowed':false,'safari':false,'opponent_name':'BO','party':[],"
    "'player':{'species_id':4,'level':9,'hp':5,'max_hp':9,'moves':[{'slot':1,'move_id':1,'key':'BUMP','pp':5}]},"
    "'enemy':{'species_id':1,'level':9,'hp':5,'max_hp':9}}}";
// The mark is @ and not the # of FIGHT, because each later revision must name the same encounter,
// the one watch has put in open_.
constexpr auto WATCHED =
    "{'type':'pvp_spectate_state','encounter_id':@,'kind':'command','messages':[],'view':{'revision':1,'turn':0,"
    "'boundary':'command','battle_kind':'link','pvp':true,'items_allowed':false,'spectator':true,'safari':false,"
    "'host_name':'AL','guest_name':'BO','party':[],'player':{'species_id':4,'level':5,'hp':1,'max_hp':9},"
    "'enemy':{'species_id':1,'level':5,'hp':7,'max_hp':9}}}";
// The id is left to the caller: @ makes it the thing the player has open, # a challenge that comes
// in between.
constexpr auto CHALLENGE =
    "{'type':'pvp_challenge','challenge_id':%s,'challenger_player_id':2,'challenger_name':'BO','expires_in_ms':30000,"
    "'items_allowed':false}";

// Plays the server's side by hand. Every pair of an Open and a Word goes through the same steps:
// the player opens something, the server speaks, the player goes on, and at the end must be able
// to walk. The parts meet in a few fields: open_ is the id of what is open, latest_ the last id
// made for a #, heard_ what the game has sent since it was last cleared, and isSpoilt_ tells goOn
// that no answer is to be expected any more.
class Crossings : public OnlinePlayed {
 protected:
  // How the player comes to have something open, and goes on with it behind the server's word.
  struct Open {
    std::string name;
    std::function<void()> open, goOn;
    std::string question{};  // which the server may ask twice
  };
  struct Word {
    std::string name;
    std::function<void()> say;
    std::string spoils{};  // what is no longer open then
  };

  void enter() {
    // The old game goes first, and the gateway is set to await the new connection before start
    // makes it. Tick and epoch return to the values that WELCOME holds, so the first welcome says
    // tick 101 and epoch 1. The ids are not counted anew and thus stay unique over the whole test.
    shell.reset();
    gateway.awaitNext();
    tick_ = 100;
    epoch_ = 1;
    fieldFlags_ = "{}";
    start(gateway.address());
    welcome();
    lua("game.save.options.textSpeed = 1");
  }
  void welcome() {
    std::string all = online::WELCOME;
    const auto put = [&](const std::string& old, const std::string& with) {
      // If WELCOME no longer holds the old text, find gives npos and replace throws
      // std::out_of_range, so a changed WELCOME cannot slip through.
      all.replace(all.find(old), old.size(), with);
    };
    put("'route_epoch':1,'server_tick':100", formatText("'route_epoch':%d,'server_tick':%d", epoch_, ++tick_));
    // Spraying needs a repel in the bag.
    put("'items':[", "'items':[{'item_key':'REPEL','item_number':30,'amount':40},");
    gateway.write(Json::encode(online::json(all)) + "\n");
    // Each try runs one frame, since the game takes in the welcome only as its frames go on.
    ASSERT_TRUE(eventually([this] { return frames(1), isFree(); }));
  }

  // In a message, @ is the id of what is open on the player's side, and # a new one.
  void say(std::string message, std::string_view changes = "") {
    // One new id for the whole message, however often # stands in it. Without a # the former
    // latest_ stays, which lets a later message refer to it.
    if (message.find('#') != message.npos) latest_ = newId();
    // The id is put in with its quotes, so the marks stand bare in the messages. An id has neither
    // mark in it, so the inner loop comes to an end.
    for (const auto& [mark, id] : {std::pair('@', &open_), std::pair('#', &latest_)})
      for (size_t at; (at = message.find(mark)) != message.npos;) message.replace(at, 1, "'" + *id + "'");
    gateway.write(Json::encode(online::changed(message, changes)) + "\n");
    frames(2);
  }
  std::string newId() { return formatText("0a1b2c3d-0000-4000-8000-%012d", ++ids_); }
  // Puts the player back on 5, 6, facing down. The tick rises with each snapshot, while the flags
  // are those last set, so a boulder once moved stays so until the next enter.
  void show(std::string_view changes = "") {
    say(formatText("{'type':'snapshot','world':'w','zone':'WISKET_TOWN','shard':'s','route_epoch':%d,'server_tick':%d,"
                   "'field_story_flags':%s,'players':[{'player_id':1,'ack_seq':0,'x':5,'y':6,'facing':'down',"
                   "'mode':'world'}]}",
                   epoch_, ++tick_, fieldFlags_),
        changes);
  }

  bool holds(const std::string& ofTop) { return lua("local top = game.stack:top() return " + ofTop).truthy(); }
  bool isFree() { return holds("top == game.overworld"); }
  // This key, START where a name is entered, and A in a fight, until it holds of the `top` screen.
  void press(const std::string& button, const std::string& until) {
    // The condition is asked before each key, so nothing is pressed if it holds already. The bound
    // of 500 turns a screen that never goes away into a failure that names it.
    for (int presses = 0; presses < 500 && !holds(until); presses++) {
      const char* inFight = presses % 3 ? "z" : "x";  // by B a watched one is left
      key(holds("top.screenId == 'NamingScreen'") ? "escape" : holds("top.isBattle") ? inFight : button);
      frames(3);
      // Pressing alone does not end a fight: the server must say that it is complete, which
      // happens here once the command has come.
      endFights();
    }
    ASSERT_TRUE(holds(until)) << until << ", but there is " << topId();
  }
  void beFree(const std::string& button) { press(button, "top == game.overworld"); }
  void choose(const std::string& label) {
    // Menus keep their rows in view or items, and their index on the screen itself or on its list.
    // Looking for the label keeps the choice right when rows are added or moved.
    const std::string row = "(top.view or top.items)[(top.index and top or top.list).index].label == '" + label + "'";
    for (int rows = 0; rows < 20 && !holds(row); rows++) key("down"), frames(2);
    key("z");
    frames(3);
  }
  // Each after the player's first command.
  void endFights() {
    std::erase_if(fights_, [this](const std::string& fight) {
      if (!sent("battle_command", fight)) return false;
      std::string end = FIGHT;
      // The fight's own id goes in before say sees the text, as say would make a new one for the
      // #. Revision 2 follows the 1 that FIGHT opened with.
      say(end.replace(end.find('#'), 1, "'" + fight + "'"), "kind='complete'; view.revision=2; view.result='win'");
      return true;
    });
  }
  // How many messages of this type have come that hold this.
  int sent(const std::string& type, const std::string& part) {
    // What was read is kept, so a second question counts the same messages again. To count from a
    // certain point on, clear heard_ there.
    heard_ += gateway.read();
    std::istringstream lines(heard_);
    int count = 0;
    for (std::string line; std::getline(lines, line);)
      count += line.find('"' + type + '"') != line.npos && line.find(part) != line.npos;
    return count;
  }
  void expectToWalk() {
    // The key is held for 4 frames and let go for 20, which is to give exactly one step: none
    // means that something still holds the player, two that an input was repeated.
    heard_.clear();
    shell->handle(event::KeyPressed{"down"});
    frames(4);
    shell->handle(event::KeyReleased{"down"});
    frames(20);
    EXPECT_EQ(sent("input", "\"direction\":\"down\""), 1) << "nobody walks";
  }

  // A question of the server's, with the player as far as this holds. Some answers are settled by a last word.
  Open asked(const std::string& name, const std::string& answer, const std::string& upTo, const std::string& question,
             const std::string& operation = "") {
    // Captured by value, because the returned functions run long after the references given to
    // asked have ended.
    const auto open = [=, this] {
      // The id must be set before the question is said, since say puts it in for the @.
      open_ = newId();
      say(question);
      press("z", upTo);
    };
    const auto goOn = [=, this] {
      beFree("z");
      // Exactly one answer to this id, or none if the server's word has ended the question. After
      // 'the same question' open_ is the second id, so the answer must name that one.
      EXPECT_EQ(sent(answer, open_), !isSpoilt_) << answer;
      // Without an answer there is no operation that the server could reject.
      if (operation.empty() || isSpoilt_) return;
      say(formatText("{'type':'authority_rejected','operation_id':@,'operation_kind':'%s','reason':'backend_rejected'}",
                     operation));
      beFree("z");
    };
    return {name, open, goOn, question};
  }
  void watch() {
    open_ = newId();
    // Both players of the duel stand next to the player with the same encounter_id, which WATCHED
    // then repeats.
    const std::string other =
        "={'player_id':%d,'player_name':'%s','x':6,'y':6,'facing':'up','mode':'encounter',"
        "'encounter_id':'" +
        open_ + "'};";
    show(formatText("players.2" + other + "players.3" + other, 2, "AL", 3, "BO"));
    press("escape", "top.screenId == 'StartMenu'");
    choose("WATCH");
    press("z", "top.screenId == 'StartMenu'");
    say(WATCHED);
  }
  void spray() {
    press("escape", "top.screenId == 'StartMenu'");
    for (const char* row : {"ITEM", "REPEL", "USE"}) choose(row);
    // Counts from the last clearing of heard_, hence the one at the end: a second spray would
    // otherwise find two messages and read the first one's id.
    ASSERT_EQ(sent("use_world_item", ""), 1);
    constexpr std::string_view KEY = "\"operation_id\":\"";
    // This id is made by the game and not by the server, so it is cut out of the message. The
    // length comes from the old open_, which therefore starts out as a whole id and not empty.
    open_ = heard_.substr(heard_.find(KEY) + KEY.size(), open_.size());
    heard_.clear();
  }
  void answerSpray(bool isApplied) {
    // The flag counts as 0 or 1. With 40 repels and no steps, an applied answer says 39 left and 1
    // step, a refused one 40 and 0.
    const int steps = lua("return game.save.repelSteps").integer() + isApplied;
    say(formatText("{'type':'world_item_state','operation_id':@,'item_key':'REPEL','item_number':30,"
                   "'remaining_amount':%d,'repel_steps':%d,'location':{'world_id':'w','zone_id':'WISKET_TOWN',"
                   "'shard_id':'s','x':5,'y':6,'facing':'down','server_tick':%d,'repel_steps':%d,'travel_mode':'walk',"
                   "'visited_zones':['WISKET_TOWN'],'field_story_flags':%s}}",
                   lua("return game.save.inventory.REPEL").integer() - isApplied, steps, tick_, steps, fieldFlags_),
        isApplied ? "applied=true; consumed=true" : "applied=false; consumed=false; reason='backend_unavailable'");
  }

  std::string heard_, open_ = online::AN_ID, latest_, question_, fieldFlags_;
  std::vector<std::string> fights_;
  bool isSpoilt_ = false;
  int ids_ = 0, tick_ = 0, epoch_ = 0;
};

TEST_F(Crossings, ThePlayerGoesOnWithWhatWasOpen) {
  const std::vector<Open> opened{
      asked("a quiz", "karsel_quiz_choice", "top.isTextBox",
            "{'type':'karsel_quiz_offer','offer_id':@,'map_id':'EMBERHOLM_GYM','machine_index':1,"
            "'source_id':'EMBERHOLM_GYM_QUIZ_1','question_key':'_QuizQuestion1Text'}"),
      asked("a name", "kirvane_rename", "top.screenId == 'NamingScreen'",
            "{'type':'name_rater_offer','offer_id':@,'map_id':'NAME_RATERS_HOUSE',"
            "'source_id':'NAME_RATERS_HOUSE_obj_1'}",
            "kirvane_rename"),
      asked("a bet", "game_corner_choice", "top.items",
            "{'type':'game_corner_offer','offer_id':@,'offer_kind':'spin','map_id':'TESSOCH_GAME_HALL','source_id':"
            "'TESSOCH_GAME_HALL_slot_4','options':[{'selection':1,'bet':1,'cost':1,'label':'1'},"
            "{'selection':2,'bet':2,'cost':2,'label':'2'},{'selection':3,'bet':3,'cost':3,'label':'3'}]}"),
      asked("a present", "story_kirvane_choice", "top.labels",
            "{'type':'story_kirvane_offer','offer_id':@,'action_id':'company_gift','source_id':'STELLICO_7F_obj_1',"
            "'map_id':'STELLICO_7F','species_id':131,'level':15,'money_cost':0}"),
      asked("a drink", "story_item_choice", "top.items",
            "{'type':'story_item_offer','offer_id':@,'map_id':'TESSOCH_STORE_ROOF','object_id':"
            "'TESSOCH_STORE_ROOF_obj_2','options':[{'selection':1,'action_id':'trade_fresh_water','item_key':"
            "'TM_COLD_FEET','consume_item_key':'FRESH_WATER'}]}"),
      asked("a safari", "safari_choice", "top.labels",
            "{'type':'safari_offer','offer_id':@,'offer_kind':'entry','fee':500,'balls':30,'steps':500}"),
      asked("a boarder", "daycare_choice", "top.items",
            "{'type':'daycare_offer','offer_id':@,'offer_kind':'deposit','map_id':'DAY_CARE','source_id':"
            "'DAY_CARE_obj_1','daycare':{'revision':1,'active':false,'steps':0,'levels_grown':0},'options':["
            "{'selection':1,'kirvane_id':11,'species_id':4,'level':9}]}",
            "daycare"),
      asked("a challenge", "pvp_response", "top.labels", formatText(CHALLENGE, "@")),
      {"a menu",
       [this] {
         press("escape", "top.screenId == 'StartMenu'");
         choose("KIRVANE");
       },
       [this] { beFree("x"); }},
      {"a fight",
       [this] {
         say(FIGHT);
         // FIGHT got its id from the #, so it is taken from latest_. Without the entry in fights_
         // nobody would end the fight.
         fights_.push_back(open_ = latest_);
         press("z", "top.phase == 'onlineMenu'");
       },
       [this] {
         beFree("z");
         EXPECT_EQ(sent("battle_command", open_), !isSpoilt_);
       }},
      {"a watched duel", [this] { watch(); },
       [this] {
         say(WATCHED, "view.revision=2");
         say(WATCHED, "kind='complete'; view.boundary='complete'; view.revision=3; view.result='win'");
         beFree("x");
       }},
      {"a repel on its way", [this] { spray(); },
       [this] {
         // On another shard the answer to the old operation does not come, and the player must be
         // free without it.
         if (!isSpoilt_) answerSpray(true);
         beFree("x");
       }},
      {"a repel that was put off",
       [this] {
         spray();
         answerSpray(false);
       },
       [this] {
         beFree("x");
         const std::string operation = open_;
         spray();
         // A repel that was put off is tried again under the same operation id, so that it cannot
         // be used up twice. After a change of shard the next try gets a new id.
         EXPECT_EQ(open_ == operation, !isSpoilt_);
         answerSpray(true);
         beFree("x");
       }},
  };
  const std::vector<Word> words{
      {"a gift",
       [this] {
         say(std::string("{'type':'story_item_state','operation_id':#,'action_id':'sisters_map','object_id':"
                         "'TULMS_HOUSE_obj_1','applied':true,'source_kind':'npc_gift','item_key':'TOWN_MAP',"
                         "'item_number':9,'remaining_amount':1,'consumed_items':[],") +
             STORY);
       },
       "a drink"},
      {"a change of the story",
       [this] {
         say(std::string("{'type':'story_action_state','operation_id':#,'action_id':'hideout_stairs','source_id':"
                         "'TESSOCH_GAME_HALL_obj_3','map_id':'TESSOCH_GAME_HALL','applied':true,'consumed_items':[],") +
             STORY);
       }},
      {"another's boulder",
       [this] {
         // The tick in the name makes it a flag that has not been sent before.
         fieldFlags_ = formatText("{'EVENT_BOULDER_%d':true}", tick_);
         show();
       }},
      {"another shard",
       [this] {
         // The epoch is raised once, here. The welcome on the new connection repeats it, and only
         // its tick goes on.
         say(
             formatText("{'type':'shard_handoff','handoff_id':#,'ticket':'hhhhhhhhhhhhhhhhhhhhhhhhhhhhhhhh','target':"
                        "{'world_id':'w','zone_id':'WISKET_TOWN','shard_id':'s','server_id':'t','routing_epoch':%d}}",
                        ++epoch_));
         gateway.awaitNext();
         welcome();
       },
       "everything"},
      {"the same question",
       [this] {
         // Things that are not a question have nothing to ask twice, and the pair then only checks
         // that the player can go on.
         if (question_.empty()) return;
         open_ = newId();
         say(question_);
       }},
      {"a fight",
       [this] {
         say(FIGHT);
         fights_.push_back(latest_);
       },
       "a challenge"},
      {"a challenge", [this] { say(formatText(CHALLENGE, "#")); }},
      {"a refusal", [this] { say("{'type':'request_rejected','reason':'authority_operation_busy'}"); }},
      {"a notice that comes late",
       [this] {
         say("{'type':'authority_pending','operation_id':#,'operation_kind':'heal_party','reason':"
             "'backend_unavailable'}");
         // The id is reused on purpose: the second pending notice comes after the operation has
         // been rejected, and must not hold up the player again.
         const std::string same = ",'operation_id':'" + latest_ + "','operation_kind':'heal_party','reason':";
         say("{'type':'authority_rejected'" + same + "'backend_rejected'}");
         say("{'type':'authority_pending'" + same + "'backend_unavailable'}");
       }},
  };
  const auto* result = testing::UnitTest::GetInstance()->current_test_info()->result();
  int faults = -1;
  for (const Open& open : opened)
    for (const Word& word : words) {
      if (open.name == word.name) continue;
      SCOPED_TRACE(word.name + " during " + open.name);
      // A count of results is never -1, so the first pair starts a game. Later pairs go on in the
      // same one, and only a pair that added a failure makes the next start afresh, so one fault
      // does not spread to the others.
      if (std::exchange(faults, result->total_part_count()) != result->total_part_count()) enter();
      show();
      heard_.clear();
      fights_.clear();
      question_ = open.question;
      // Set before anything is opened, as goOn decides by it what to expect.
      isSpoilt_ = word.spoils == "everything" || word.spoils == open.name;
      open.open();
      word.say();
      open.goOn();
      expectToWalk();
    }
}

}  // namespace
}  // namespace kirvane
