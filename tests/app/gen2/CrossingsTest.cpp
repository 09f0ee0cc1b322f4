// What crosses on the line: the server says something by itself while the player has something open, or under way.
#include <deque>

#include "app/gen2/SecondOnline.h"

namespace kirvane {
namespace {

using namespace gen2::wire;

// Handed out as a text reference by the sign and by the scene, so both rows need a text that the
// game can look up.
constexpr auto A_TEXT = "25:4013";
// The variant, item number and unit price return in the shop row's answer, so a change here has to
// be made there as well.
constexpr auto SHOP =
    "{'type':'interaction','interaction_id':'here','interaction_kind':'kirvane_mart','mart':{'contract_version':1,"
    "'mart_id':'here','mart_type':'herb','sell_enabled':false,'variant_id':'v','stock':[{'item_key':'POTION',"
    "'item_number':4001,'display_name':'POTION','unit_price':300,'quantity_limit':99,'sold_out':false,'sellable':false}"
    "],'sell_items':[]}}";
constexpr auto STARTERS =
    "{'type':'interaction','interaction_kind':'starter_choice','interaction_id':'ferrands_lab_starters',"
    "'species_ids':[152,155,158],'suggested_species_id':155}";
// Works as a flag too: begin() puts it into HELLO and, through held_.starter, into each profile
// until a choice replaces it. When it is not empty, begin() also calls onDone() on the top screen.
constexpr auto NO_STARTER = "starter_required=true; starter_choice=null; prologue.state='starter_required'; ";
// The three holes take the encounter id, the host's monster and the guest's. The revision is
// missing here and has to be added with each telling.
constexpr auto DUEL =
    "{'type':'pvp_spectate_state','encounter_id':'%s','encounter_kind':'pvp','kind':'active','host':{'trainer':{"
    "'trainer_id':'a','class_id':'c','name':'Pip'},'active_kirvane':%s},'guest':{'trainer':{'trainer_id':'b',"
    "'class_id':'c','name':'Bo'},'active_kirvane':%s},'events':[],'result':false}";

// The fixture plays the server by hand: held_ is what the server has stored, say() tells it to the
// game, and hear() reads what the game sends back. Between these steps stand calls of cross(), and
// the one word waiting in word_ is said at the call that moments_ counts down to. A new step in a
// row is tried against the words only if a cross() follows it.
class SecondCrossings : public SecondOnline {
 protected:
  void begin(const std::string& map = "FERNWICK_TOWN", const std::string& starter = "") {
    gateway.awaitNext();
    start(gateway.address());
    heard_.clear();
    others_.clear();
    // Puts the revision back to 9, and tellProfile() counts up before it speaks, so the first
    // profile of a session has revision 10. ids_ is not put back, so no id comes twice within a
    // test.
    held_ = {.starter = starter};
    map_ = map;
    tick_ = 10;
    interactions_ = acknowledged_ = 0;
    say(HELLO, formatText("location.zone_id='%s'; location.x=9; location.y=6; %s", map, starter));
    tellProfile();
    show();
    if (!starter.empty()) lua("game.stack:top().onDone()");
    frames(2);
  }

  // The server may say a word of its own at each of these moments, and does so at one of them.
  void cross() {
    // With moments_ at 3, two calls only count down and the third speaks. The word is taken out
    // before it runs, so it is said once, and an empty word_ afterwards tells the loop below that
    // its moment was reached.
    if (word_ && --moments_ == 0) std::exchange(word_, nullptr)();
  }

  // What the server says -------------------------------------------------------------------------------------------

  struct Held {
    int revision = 9, story = 4, money = 3000, potions = 50, balls = 5;
    std::string starter{};
  };
  // Each telling is a new revision, even if nothing else has changed, so a request that was built
  // on the profile before it becomes stale.
  void tellProfile() {
    held_.revision++;
    say(PROFILE, formatText("revision=%d; story.revision=%d; money=%d; inventory.3.amount=%d; balls.4.amount=%d; %s",
                            held_.revision, held_.story, held_.money, held_.potions, held_.balls, held_.starter));
  }
  // The tick rises with each telling, the player stays at 9, 6, and the last heard press is
  // acknowledged again. The first entry of others_ becomes players.2, since players.1 is the
  // player.
  void show(const std::string& mode = "world", const std::string& more = "") {
    std::string changes = formatText(
        "server_tick=%d; zone='%s'; field.map_id='%s'; players.1.zone_id='%s'; players.1.x=9; players.1.y=6; "
        "players.1.mode='%s'; players.1.ack_seq=%d; %s",
        tick_++, map_, map_, map_, mode, acknowledged_, more);
    for (size_t at = 0; at < others_.size(); at++) changes += formatText("; players.%d=%s", at + 2, others_[at]);
    say(WORLD, changes);
  }
  // Two messages open a thing: the thing itself, and then a world in which the player is in
  // dialogue. The cross() between them lets a word fall where only the first has been told.
  void open(const std::string& what, const std::string& more = "") {
    say(what, formatText("map_id='%s'; interaction_seq=%d; %s", map_, ++interactions_, more));
    cross();
    show("dialogue");
    cross();
  }
  // The press must be heard before the answer can name it: its seq goes out as input_seq here and
  // as ack_seq in each later show(). No button is given to hear(), as another tap would be another
  // press.
  void openAtAPress(const std::string& what, const std::string& more = "") {
    tap("a");
    acknowledged_ = hear("input", "", "action"_n).get("seq"_n).integer();
    open(what, formatText("input_seq=%d; %s", acknowledged_, more));
  }
  // Repeats the request, as every answer does.
  void answer(const Table& request, const std::string& type, const std::string& reason, const std::string& more = "") {
    say(Json::encode(request), formatText("type='%s'; seq=null; applied=%s; reason='%s'; %s", type,
                                          reason == "applied" ? "true" : "false", reason, more));
    cross();
  }
  // What was meant for an older profile is refused. Whatever changes is told before the answer.
  void serve(
      const Table& request, const std::string& type, const std::function<void()>& change,
      const std::function<std::string(bool applied)>& terms = [](bool) { return ""; }) {
    // Compared before change() runs. If a request expects revision 12 and a gift has since made it
    // 13, change() is skipped and the answer is stale_profile.
    const bool isFresh = request.get("expected_revision"_n).integer() == held_.revision;
    if (isFresh) change(), tellProfile();
    // Put together before the next cross(), so that a gift falling there raises the held revision
    // but not the one in the answer, which names what this change led to.
    const std::string outcome = formatText("profile_revision=%d; ", held_.revision) + terms(isFresh);
    if (isFresh) cross();
    answer(request, type, isFresh ? "applied" : "stale_profile", outcome);
  }
  // The first id ends in 000000000001; the padding keeps the last group at twelve digits.
  std::string newId() { return formatText("0a1b2c3d-0000-4000-8000-%012d", ++ids_); }
  // The pattern stops right after 'mode': and each branch supplies the value and the closing
  // brace. With a duel the neighbour is in battle under that encounter id.
  static std::string neighbour(int id, const std::string& duel = "") {
    const auto place =
        "{'player_id':%d,'zone_id':'FERNWICK_TOWN','x':8,'y':6,'facing':'up','travel_mode':'walk','ack_seq':0,"
        "'player_name':'Bo','movement':false,'mode':";
    return formatText(place, id) + (duel.empty() ? "'world'}" : "'battle','encounter_id':'" + duel + "'}");
  }

  // What the player does -------------------------------------------------------------------------------------------

  // The next message of that type, in which that member is set. Until it comes the button is tapped.
  Table hear(const std::string& type, const std::string& button = "a", const Name& member = "type"_n) {
    // Messages before the wanted one are dropped, and those after it stay in heard_ for the next
    // call, so a script has to ask in the order of sending. A ping passed on the way gets its
    // pong. After 100 rounds of six frames the test fails, but an empty table is returned and the
    // script runs on.
    for (int taps = 0; taps < 100; taps++) {
      std::istringstream lines(gateway.read());
      for (std::string line; std::getline(lines, line);) heard_.push_back(Table(online::json(line)));
      while (!heard_.empty()) {
        const Table message = heard_.front();
        heard_.pop_front();
        if (message.get("type"_n).is("ping")) say("{'type':'pong'}", "nonce=" + message.get("nonce"_n).shown());
        if (message.get("type"_n).is(type) && message.get(member).truthy()) return message;
      }
      if (!button.empty()) tap(button);
      frames(6);
    }
    ADD_FAILURE() << "no " << type << " comes, on " << screens() << ". " << lua("return game.status").shown();
    return Table::make();
  }
  // As often as the server has been too busy for it.
  void leave(const std::string& type = "interaction_close", const std::string& button = "a") {
    // The flag is cleared before listening, so only a refusal said in this round's cross() counts.
    // The player then has to ask to close once more; as a word is said only once, there are at
    // most two rounds.
    do {
      isRefused_ = false;
      hear(type, button);
      cross();
    } while (isRefused_);
    show();
  }
  void beFree() {
    for (int taps = 0; taps < 60 && !screens().empty(); taps++) tap("b"), frames(6);
  }
  // The pack is opened twice: the first time a word may fall while it is open, then everything is
  // closed and a fresh pack makes the request. Waiting with b, not a, backs out of the menu
  // meanwhile.
  Table discard() {
    tap("start");
    choose("pack");
    cross();
    beFree();
    tap("start");
    choose("pack");
    lua("game.stack:top().authorityToss('POTION', 1)");
    return hear("discard_item", "b");
  }
  // Stops at the choice, moves up by one, and leaves it to the taps of a in hear() to confirm.
  Table askForTheWayHome() {
    tap("start");
    choose("teleport");
    reachChoice();
    tap("up");
    return hear("home_recovery");
  }
  bool hasChoice() { return lua("local top = game.stack:top() return top and top.labels").truthy(); }
  void reachChoice() {
    // Looks before each tap, so the choice is reached but not yet answered.
    for (int taps = 0; taps < 20 && !hasChoice(); taps++) tap("a"), frames(6);
  }
  // Begins a session of its own in the other map, even when the loop below would have kept the old
  // one.
  Table askForStarter() {
    begin("FERRANDS_LAB", NO_STARTER);
    openAtAPress(STARTERS);
    const Table request = hear("starter_choice");
    cross();
    return request;
  }
  // The profile carries the choice under the request's operation_id before the answer arrives.
  // Unlike in serve(), the answer's revision is read after the cross(), so a gift in between is
  // counted in it.
  void giveStarter(const Table& request) {
    held_.starter = "starter_choice={'choice_id':'" + request.get("operation_id"_n).text() +
                    "','species_id':155,'pending_delivery':true}";
    tellProfile();
    cross();
    answer(request, "starter_choice_state", "applied",
           formatText("idempotent=false; starter_required=false; prologue={'state':'complete'}; profile_revision=%d",
                      held_.revision));
    show();
  }
  // The proof that nothing is stuck: with the screens closed, a held direction must reach the
  // server as input. Without a button, hear() just waits for it, up to 600 frames.
  void expectToWalk() {
    beFree();
    hold("down", true);
    hear("input", "", "direction"_n);
    hold("down", false);
    frames(1);
  }

  Held held_;
  std::string map_;
  std::vector<std::string> others_;
  int tick_ = 10, interactions_ = 0, ids_ = 0, acknowledged_ = 0, moments_ = 0;
  // Empty once the word has been said.
  std::function<void()> word_;
  std::deque<Table> heard_;
  // Set by words and read by rows, and the other way round: a busy server makes a row ask again,
  // and an open challenge keeps the challenge word silent.
  bool isRefused_ = false, isChallenged_ = false;
};

TEST_F(SecondCrossings, ThePlayerGoesOn) {
  struct Row {
    const char* name;
    std::function<void()> run;
  };
  // What is open on the player's screen, with all that has to happen until it is over.
  const Row opened[] = {
      {"a sign",
       [&] {
         openAtAPress(SIGN, formatText("text_ref='%s'", A_TEXT));
         leave();
       }},
      {"a scene",
       [&] {
         // Noted before the scene opens, since the scene quotes them. A gift at any moment before
         // the command is judged makes the two revisions differ, and the command is refused.
         const int profile = held_.revision, story = held_.story;
         // The step revision is worked out before open() counts up, so it equals the
         // interaction_seq that is sent: with interactions_ at 0 both are 1.
         open(SCENE,
              formatText(
                  "story.text_refs=['%s']; story.step_revision=%d; story.profile_revision=%d; story.story_revision=%d; "
                  "story.actions=[{'action_id':'a','label_key':'YES'},{'action_id':'b','label_key':'NO'}]",
                  A_TEXT, interactions_ + 1, profile, story));
         const Table command = hear("story_command");
         cross();
         const bool isFresh = profile == held_.revision;
         if (isFresh) held_.story++, tellProfile();
         // A copy, so that a gift at the next cross() does not slip into the revisions that the
         // answer gives for this command.
         const Held reached = held_;
         cross();
         answer(command, "story_command_state", isFresh ? "applied" : "stale_profile",
                formatText("expected_profile_revision=null; expected_story_revision=null; release=true; "
                           "profile_revision=%d; story_revision=%d",
                           reached.revision, reached.story));
         leave();
       }},
      {"a shop",
       [&] {
         openAtAPress(SHOP);
         const Table request = hear("mart_operation");
         cross();
         // In a new session money goes from 3000 to 2700 and potions from 50 to 51. The terms are
         // asked for after the change, so remaining_amount is already 51; a stale request gets a
         // delta of 0 and the count as it stands.
         serve(
             request, "mart_operation_state", [&] { held_.money -= 300, held_.potions++; },
             [&](bool applied) {
               return formatText(
                   "mart_id='here'; variant_id='v'; item_number=4001; unit_price=300; total_price=300; "
                   "money_delta=%d; remaining_amount=%d",
                   applied ? -300 : 0, held_.potions);
             });
         leave("interaction_close", "b");
       }},
      {"the starters' table", [&] { giveStarter(askForStarter()); }},
      {"the starters' table, where a choice was put off, given up and stored after all",
       [&] {
         const Table request = askForStarter();
         answer(request, "starter_choice_state", "backend_unavailable",
                formatText("idempotent=false; starter_required=true; prologue={'state':'starter_required'}; "
                           "profile_revision=%d",
                           held_.revision));
         reachChoice();
         for (int taps = 0; taps < 20 && hasChoice(); taps++) tap("b"), frames(6);
         // The same request as before the refusal, so the profile brings a choice whose id the
         // game knows but whose screen the player has left.
         giveStarter(request);
       }},
      {"a menu that is closed before the answer",
       [&] {
         const Table request = discard();
         cross();
         serve(request, "discard_item_state", [&] { held_.potions--; });
       }},
      {"a menu in which a change was put off",
       [&] {
         const Table request = discard();
         answer(request, "discard_item_state", "backend_unavailable",
                formatText("profile_revision=%d", held_.revision));
       }},
      {"a menu in which the way home was put off",
       [&] { answer(askForTheWayHome(), "home_recovery_state", "backend_unavailable"); }},
      {"a battle",
       [&] {
         const std::string id = newId();
         say(BATTLE, formatText("encounter_id='%s'; events=[]", id));
         cross();
         show("battle", formatText("players.1.encounter_id='%s'", id));
         cross();
         // As in leave(): if the busy word falls here, the game must send its command again before
         // the battle can be won.
         do {
           isRefused_ = false;
           hear("battle_command");
           cross();
         } while (isRefused_);
         say(BATTLE, formatText("encounter_id='%s'; events=[]; revision=2; %s", id, WON));
         cross();
         leave("battle_close");
       }},
      {"a challenge",
       [&] {
         // Raised before the first cross() and lowered before the last, so a second challenge
         // cannot come while this one is open, but can right after the response.
         isChallenged_ = true;
         say(CHALLENGE, formatText("challenge_id='%s'", newId()));
         cross();
         hear("pvp_response", "b");
         isChallenged_ = false;
         cross();
       }},
      {"a challenge of the player's own",
       [&] {
         others_ = {neighbour(8)};
         show();
         tap("start");
         choose("players");
         hear("pvp_challenge");
         cross();
         const std::string id = formatText("challenge_id='%s'", newId());
         say("{'type':'pvp_challenge_state','status':'sent','target_player_id':8,'target_name':'Bo',"
             "'expires_in_ms':60000,'battle_style':'legacy'}",
             id);
         cross();
         say("{'type':'pvp_challenge_state','status':'declined'}", id);
         cross();
       }},
      {"the duel of others, which is left and watched again",
       [&] {
         const std::string id = newId();
         // Both neighbours carry the same encounter id, which makes them the two sides of one
         // duel.
         others_ = {neighbour(8, id), neighbour(9, id)};
         show();
         const std::string frame = formatText(DUEL, id, battleMon(), battleMon());
         // Revisions run 4, 5, 6 over both rounds. In the second, the frame with 5 lacks 'initial'
         // and still belongs to the first watching; the one with 6 begins the new watching.
         for (const bool isAgain : {false, true}) {
           tap("start");
           choose("players");
           tap("down");
           hear("pvp_spectate_join");
           cross();
           if (isAgain) say(frame, "revision=5");  // said before the server has heard of the leaving
           say(frame, isAgain ? "revision=6; initial=true" : "revision=4; initial=true");
           cross();
           hear("pvp_spectate_leave", "b");
         }
       }},
  };
  // What the server says meanwhile.
  const Row words[] = {
      {"a gift", [&] { held_.balls++, held_.story++, tellProfile(); }},
      {"that it is busy",
       [&] {
         isRefused_ = true;
         say("{'type':'request_rejected','reason':'authority_operation_busy'}");
       }},
      {"a challenge, and at once its end",
       [&] {
         // The word is used up all the same, so the loop counts this moment as reached and goes on
         // to the next.
         if (isChallenged_) return;
         const std::string id = formatText("challenge_id='%s'", newId());
         say(CHALLENGE, id);
         say("{'type':'pvp_challenge_state','status':'cancelled'}", id);
       }},
  };
  for (const Row& open : opened)
    for (const Row& word : words)
      for (int moment = 1;; moment++) {
        SCOPED_TRACE(formatText("%s is open, and the server's word is %s, at moment %d", open.name, word.name, moment));
        // Moments share one session, so leftovers of one run burden the next. After a failure each
        // further run begins anew, as HasFailure() stays true for the rest of the test.
        if (moment == 1 || HasFailure()) begin();
        word_ = word.run;
        moments_ = moment;
        open.run();
        expectToWalk();
        // A word still waiting means that the row has fewer crossings than moment. The sign has
        // three, two in open() and one in leave(), so its fourth run ends the loop.
        if (std::exchange(word_, nullptr)) break;  // there are fewer moments
      }
}

}  // namespace
}  // namespace kirvane
