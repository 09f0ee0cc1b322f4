// The professor's lab: the first monster, the first battle and the catalogue. The third edition has one ball on the
// table, and the rival is quicker.
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "script/ScriptRunner.h"
#include "story/Gifts.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr auto LAB = "TOBRINS_LAB";
// Rows count downwards: the rival takes his ball from row 4, and from row 6 on headForTheDoor
// steps in. LAB_RIVAL is the number by which both the scripts and npcByIndex find him.
constexpr int LAB_RIVAL = 1, STARTER_LEVEL = 5, BELOW_THE_TABLE = 4, TOO_NEAR_THE_DOOR = 6;
constexpr auto LAST_BALL = Strings::source("TOBRIN: That one\nstays with me.\fSomebody has to\nfind my glasses.");

// The species name is the root of the other names: KINDLET gives the object LAB_KINDLET_BALL, the
// talk TEXT_LAB_KINDLET_BALL and the flag EVENT_PARTNER_IS_KINDLET. Renaming a species here
// renames those too.
struct Starter {
  std::string species, offer;
  int column;

  std::string ball() const { return "LAB_" + species + "_BALL"; }
  std::string flag() const { return "EVENT_PARTNER_IS_" + species; }
};

// From left to right. Each is beaten by the next, which the rival takes.
const Starter STARTERS[] = {{"KINDLET", "_LabOfferKindletText", 6},
                            {"RIPPLIN", "_LabOfferRipplinText", 7},
                            {"SPRIGGLE", "_LabOfferSpriggleText", 8}};

// Wraps round at the end of the row: for chosen = 2 the index is (2 + 1) % 3 = 0, so SPRIGGLE is
// answered with KINDLET.
const Starter& counterPick(int chosen) {
  return STARTERS[(chosen + 1) % std::size(STARTERS)];
}

// Index 0 is also the answer when no partner flag is set, so callers have to make sure of
// EVENT_HAS_PARTNER first.
int chosenStarter(const Scene& scene) {
  return scene.flag(STARTERS[2].flag()) ? 2 : scene.flag(STARTERS[1].flag()) ? 1 : 0;
}

// The professor's object number depends on the edition, so scripts must ask for it here, while the
// rival's is the same in both.
int labProfessor() {
  return GameVersion::isCorsel() ? 3 : 5;
}

// An empty table adds no rows when joined, which lets one script serve both editions. The script
// argument is built even when holds is false, so building it must have no side effects.
Table onlyIf(bool holds, const Table& script) {
  return holds ? script : Table::make();
}

Table naming(const std::string& species) {
  return Table::make({{"RAM"_n, species}});
}

Table rivalTheme() {
  return rows({{"stop_music"}, {"play_music", "Music_MeetTulm"}});
}

// Both are turned again before the line, so it does not matter how an earlier step left them. They
// look at each other when the rival stands below the professor, as he does after walking to (4,
// 3).
Table facingEachOther(const char* line) {
  return rows({{"face_object", LAB_RIVAL, "up"}, {"face_object", labProfessor(), "down"}, {"show_text", line}});
}

// Runs on from the "parcel" label in professorAtHisDesk. Taking the parcel away keeps the next
// talk from starting the delivery again, and the closing jump keeps the script out of the labels
// behind it. The rival is shown before he is placed at (4, 7) and walked to (4, 3); he goes back
// the same way and is hidden. EVENT_HAS_VOSKDEX is read afterwards by enterTheLab and by the
// scripts of SORVALE_CITY.
Table parcelDelivery() {
  const bool corsel = GameVersion::isCorsel();
  return joined({
      rows({{"text_sound", "Get_Keepsake"},
            {"show_text", "_LabParcelHandedOverText"},
            {"show_text", "_LabParcelThanksText"},
            {"take_item", "TOBRINS_PARCEL", 1}}),
      rivalTheme(),
      rows({{"show_text", "_LabTulmArrivesText"}}),
      onlyIf(corsel, rows({{"bramblit_make_way"}})),
      rows({{"show_object", LAB, "LAB_TULM"},
            {"place_npc", LAB_RIVAL, 4, 7, "up"},
            {"move_npc_to", LAB_RIVAL, 4, 3},
            {"play_music", "Music_TobrinsLab"}}),
      facingEachOther(corsel ? "_LabTulmHasGrownText" : "_LabTulmWasBusyText"),
      facingEachOther("_LabTobrinRequestText"),
      facingEachOther("_LabTobrinPresentsVoskdexText"),
      rows({{"text_sound", "Get_Keepsake"},
            {"show_text", "_LabReceivedVoskdexText"},
            {"hide_object", LAB, "LAB_VOSKDEX_1"},
            {"hide_object", LAB, "LAB_VOSKDEX_2"}}),
      facingEachOther("_LabTobrinClosingText"),
      rows({{"face_object", LAB_RIVAL, "right"},
            {"show_text", "_LabTulmBoastText"},
            {"set_flag", "EVENT_HAS_VOSKDEX"},
            {"set_flag", "EVENT_PARCEL_DELIVERED"},
            {"hide_object", "SORVALE_CITY", "SORVALE_OLD_MAN_ASLEEP"},
            {"show_object", "SORVALE_CITY", corsel ? "SORVALE_OLD_MAN_AWAKE" : "SORVALE_OLD_MAN"}}),
      rivalTheme(),
      rows({{"move_npc_to", LAB_RIVAL, 4, 7},
            {"hide_object", LAB, "LAB_TULM"},
            {"play_music", "Music_TobrinsLab"},
            {"set_flag", "EVENT_WEST_ROAD_EARLY_DUEL"},
            {"clear_flag", "EVENT_WEST_ROAD_LATE_DUEL"},
            {"set_flag", "EVENT_WEST_ROAD_TULM_WAITS"},
            {"show_object", "WEST_ROAD", "WEST_ROAD_EARLY_TULM"},
            {"jump", "end"}}),
  });
}

// The closing jump lets such branches stand one after another in a script without running into
// each other.
Table lineUnder(const char* label, const char* line) {
  return rows({{"label", label}, {"show_text", line}, {"jump", "end"}});
}

// The checks run from the latest stage of the story to the earliest, and the first that holds
// decides, so their order matters. With the catalogue, no balls and the early duel not yet won,
// the talk passes two checks and ends at "reminder", although the lab battle and the partner would
// match as well.
Table professorAtHisDesk() {
  // Outside Corsel a player without the catalogue skips the count of owned monsters; in Corsel two
  // owned are enough for the rating. The "balls" branch has a flag of its own, so a player who has
  // used up the five gets the invitation and not five more.
  const bool corsel = GameVersion::isCorsel();
  return joined({
      rows({{"face_player"},
            // Whoever has caught a second monster on the way must still be able to hand it over.
            {"check_item", "TOBRINS_PARCEL"},
            {"jump_if_true", "parcel"},
            {"check_flag", "EVENT_HOME_AFTER_FIRST_BALLS"},
            {"jump_if_true", "rating"}}),
      onlyIf(!corsel, rows({{"check_flag", "EVENT_HAS_VOSKDEX"}, {"jump_if_false", "no rating"}})),
      rows({
          {"check_dex_owned", 2},
          {"jump_if_true", "rating"},

          {"label", "no rating"},
          {"check_item", "VOSK_BALL"},
          {"jump_if_true", "invitation"},
          {"check_flag", "EVENT_WEST_ROAD_EARLY_DUEL_WON"},
          {"jump_if_true", "balls"},
          {"check_flag", "EVENT_HAS_VOSKDEX"},
          {"jump_if_true", "reminder"},
          {"check_flag", "EVENT_LAB_BATTLE_FOUGHT"},
          {"jump_if_true", "advice"},
          {"check_flag", "EVENT_HAS_PARTNER"},
          {"jump_if_true", "encouragement"},
          {"show_text", corsel ? "_LabTobrinTakeItText" : "_LabTobrinText"},
          {"jump", "end"},

          {"label", "parcel"},
      }),
      parcelDelivery(),
      lineUnder("invitation", "_LabTobrinOpenDoorText"),
      lineUnder("reminder", "_LabTobrinReminderText"),
      lineUnder("encouragement", "_LabTobrinEncourageText"),
      lineUnder("advice", corsel ? "_LabTobrinFollowerAdviceText" : "_LabTobrinAdviceText"),
      rows({
          {"label", "rating"},
          {"show_text", "_LabTobrinWantsALookText"},
          {"dex_rating"},
          {"jump", "end"},

          {"label", "balls"},
          {"check_flag", "EVENT_FIRST_BALLS_GIVEN"},
          {"jump_if_true", "invitation"},
          {"give_item", "VOSK_BALL", 5, false},
          {"set_flag", "EVENT_FIRST_BALLS_GIVEN"},
          {"text_sound", "Get_Keepsake"},
          {"show_text", "_LabReceivedBallsText"},
          {"show_text", "_LabBallLessonText"},
      }),
  });
}

// Saying no leaves every flag unset, so the ball can be looked at again. Saying yes hides two
// balls: for KINDLET the rival walks to column 7, row 4 and takes RIPPLIN, and SPRIGGLE's ball
// stays behind to answer with the "left over" line. The partner's own flag is what chosenStarter
// reads later.
Table starterBall(const Starter& own, const Starter& rivals) {
  return rows({
      {"check_flag", "EVENT_HAS_PARTNER"},
      {"jump_if_true", "left over"},
      {"check_flag", "EVENT_ESCORTED_TO_LAB"},
      {"jump_if_false", "too early"},
      {"push_screen", "DexEntryMenu", Table::make({{"species"_n, own.species}, {"forceOwned"_n, true}})},
      {"ask", own.offer},
      {"jump_if_false", "end"},
      {"show_text", "_LabGoodChoiceText"},
      {"text_sound", "Get_Keepsake"},
      {"give_kirvane", own.species, STARTER_LEVEL, false, "_LabReceivedStarterText"},
      {"set_flag", "EVENT_HAS_PARTNER"},
      {"set_flag", own.flag()},
      {"hide_object", LAB, own.ball()},
      {"move_npc_to", LAB_RIVAL, rivals.column, BELOW_THE_TABLE},
      {"face_object", LAB_RIVAL, "up"},
      {"show_text", "_LabTulmPicksText"},
      {"hide_object", LAB, rivals.ball()},
      {"text_sound", "Get_Keepsake"},
      {"show_text", "_LabTulmReceivedText", naming(rivals.species)},
      {"jump", "end"},

      {"label", "left over"},
      {"face_object", labProfessor(), "down"},
      {"show_text", LAST_BALL},
      {"jump", "end"},

      {"label", "too early"},
      {"show_text", "_LabBallText"},
  });
}

// Whoever stands where the rival wants to is shoved aside, and goes round the table afterwards.
Table snatch(bool inHisWay) {
  // The rival's last step does not wait, so the player is pushed aside while he moves in. Starting
  // from (4, 3) he goes down once and right three times to (7, 4), the same cell the other branch
  // sends him to.
  const Table shove = rows({
      {"walk_npc", LAB_RIVAL, directions({down, right, right})},
      {"walk_npc", LAB_RIVAL, directions({right}), Table::make({{"wait"_n, false}})},
      {"face_player_dir", "left"},
      {"move_player", "right", 2},
      {"wait", 20},
  });
  // Both walks are meant to end before the desk. A player shoved from (7, 4) to (9, 4) goes by (8,
  // 4), (8, 5) and (5, 5) to (5, 3); one who stood at (6, 3) gets there with a single step left.
  const Walk toTheDesk = inHisWay ? walkOf({{left}, {down}, {left, 3}, {up, 2}}) : Walk{left};
  return joined({
      rows({{"emote", LAB_RIVAL, "shock"}}),
      inHisWay ? shove : rows({{"move_npc_to", LAB_RIVAL, 7, BELOW_THE_TABLE}}),
      rows({
          {"face_object", LAB_RIVAL, "up"},
          {"hide_object", LAB, "LAB_ONLY_BALL"},
          {"set_field", "rivalStarter", 1},
          {"show_text", "_LabSnatch1Text"},
          {"text_sound", "Get_Keepsake"},
          {"show_text", "_LabSnatch2Text"},
          {"show_text", "_LabSnatch3Text"},
          {"show_text", "_LabSnatch4Text"},
          {"show_text", "_LabSnatch5Text"},
          {"walk_npc", "player", directions(toTheDesk)},
          {"face_player_dir", "up"},
          {"face_object", labProfessor(), "down"},
          {"show_text", "_LabTobrinGivesMascotText"},
          {"text_sound", "Get_Keepsake"},
          {"give_kirvane", BramblitFollower::SPECIES, STARTER_LEVEL, false, "_LabReceivedStarterText"},
          {"set_field", "bramblitInBall", true},
          {"set_flag", "EVENT_HAS_PARTNER"},
          {"set_flag", "EVENT_PARTNER_IS_BRAMBLIT"},
      }),
  });
}

// The ball is a plain reading until walkUpToTheDesk in the opening has set EVENT_STARTERS_OFFERED.
// After that, touching it starts the snatch, and a player in row 4 counts as being in the rival's
// way. The script is built at the moment of the talk because it depends on where the player
// stands.
void onlyBall(Scene& scene) {
  if (scene.flag("EVENT_HAS_PARTNER")) return;
  const bool offered = scene.flag("EVENT_STARTERS_OFFERED");
  scene.runAsTalk(offered ? snatch(scene.player().cell().y == BELOW_THE_TABLE) : plainLine("_LabBallText", Turn::none));
}

// The "has partner" label comes last so that the edition's extra check can follow it and fall
// through to the taunt. Outside Corsel a fought battle leads back to "impatient"; in Corsel the
// taunt is the answer for as long as he is there.
Table rivalInTheLab() {
  const bool corsel = GameVersion::isCorsel();
  return joined({
      rows({{"face_player"},
            {"check_flag", "EVENT_HAS_PARTNER"},
            {"jump_if_true", "has partner"},
            {"check_flag", corsel ? "EVENT_LAB_ARRIVAL_SEEN" : "EVENT_ESCORTED_TO_LAB"},
            {"jump_if_true", "waiting"},
            {"show_text", "_LabTulmText"},
            {"jump", "end"}}),
      lineUnder("waiting", corsel ? "_LabTulmEyesTheBallText" : "_LabTulmHasAPlanText"),
      lineUnder("impatient", "_LabTulmImpatientText"),
      rows({{"label", "has partner"}}),
      onlyIf(!corsel, rows({{"check_flag", "EVENT_LAB_BATTLE_FOUGHT"}, {"jump_if_true", "impatient"}})),
      rows({{"show_text", "_LabTulmTauntText"}}),
  });
}

// Takes the first walkable cell in the order above, left, right, below. For a player at (5, 6)
// that is (5, 5) if it is free, and the rival then faces down.
Table rivalComesOver(const Map& map, Cell player) {
  for (const Direction side : {up, left, right, down}) {
    const Cell beside = player.toward(side);
    if (!map.isWalkableCell(beside)) continue;
    return rows({{"move_npc_to", LAB_RIVAL, beside.x, beside.y},
                 {"face_object", LAB_RIVAL, directionName(beside.directionTo(player))}});
  }
  // With no free cell beside the player he stays where he is, and the battle still goes ahead.
  return rows({{"face_object", LAB_RIVAL, "left"}});
}

// Outside Corsel the party number is one more than the chosen index, so SPRIGGLE at index 2 meets
// party 3. The party is healed and EVENT_LAB_BATTLE_FOUGHT set whether the battle was won or lost,
// which keeps headForTheDoor from starting it twice. In Corsel the result is kept in rivalStarter:
// the 1 from the snatch becomes 2 after a win and 3 otherwise. There bramblitInBall is cleared
// before the follower is spawned.
Table firstBattle(const Scene& scene, Cell cell) {
  const bool corsel = GameVersion::isCorsel();
  return joined({
      rows({{"face_object", LAB_RIVAL, "down"}, {"face_player_dir", "up"}}),
      rivalTheme(),
      rows({{"show_text", "_LabTulmChallengeText"}}),
      rivalComesOver(scene.world().map(), cell),
      onlyIf(!corsel, rows({{"save_end_battle_text", "_LabTulmLostText"}})),
      rows({{"start_battle", "trainer", "OPP_TULM1", corsel ? 1 : 1 + chosenStarter(scene)},
            {"heal_party"},
            {"set_flag", "EVENT_LAB_BATTLE_FOUGHT"}}),
      // What his monster will become depends on how it fared.
      onlyIf(corsel, rows({{"check_battle_result", "win"},
                           {"jump_if_true", "won"},
                           {"set_field", "rivalStarter", 3},
                           {"jump", "decided"},
                           {"label", "won"},
                           {"set_field", "rivalStarter", 2},
                           {"label", "decided"},
                           {"wait", 20}})),
      rows({{"show_text", "_LabTulmLeavesText"},
            {"stop_music"},
            {"play_music", "Music_MeetTulm", Table::make({{"start"_n, "rival"}})},
            {"move_npc_to", LAB_RIVAL, 4, 11},
            {"hide_object", LAB, "LAB_TULM"},
            {"play_music", "Music_TobrinsLab"}}),
      onlyIf(corsel, rows({{"face_player_dir", "up"},
                           {"set_field", "bramblitInBall", false},
                           {"spawn_bramblit_follower"},
                           {"play_cry", BramblitFollower::SPECIES},
                           {"show_text", "_LabMascotIsOutText"},
                           {"show_text", "_LabMascotStaysOutText"}})),
  });
}

// One step up takes the player from row 6 to row 5, out of reach of headForTheDoor, so the next
// step down brings the call again.
Table callToStay() {
  return joined({
      onlyIf(GameVersion::isCorsel(),
             rows({{"face_object", labProfessor(), "down"}, {"face_object", LAB_RIVAL, "down"}})),
      rows({{"show_text", "_LabTobrinStayText"}, {"move_player", "up", 1}}),
  });
}

// True means that the step has been used for a scene. Without a partner the player is called back,
// but not before the escort has finished; with one, the rival blocks the way for the first battle.
bool headForTheDoor(Scene& scene, Cell cell) {
  if (cell.y < TOO_NEAR_THE_DOOR) return false;
  if (!scene.flag("EVENT_HAS_PARTNER")) {
    if (scene.flag("EVENT_ESCORTED_TO_LAB")) scene.run(callToStay());
    return scene.flag("EVENT_ESCORTED_TO_LAB");
  }
  // Once the rival has been hidden there is nobody to fight, and the door is free.
  const Entity rival = scene.world().npcByIndex(LAB_RIVAL);
  if (scene.flag("EVENT_LAB_BATTLE_FOUGHT") || rival.absent()) return false;
  scene.run(firstBattle(scene, cell), rival);
  return true;
}

// A player who comes in between the gift and the battle must find the rival where he took his
// ball: after RIPPLIN he took SPRIGGLE, so he is put at (8, 4). In Corsel the column is 7, as in
// the snatch.
void enterTheLab(Scene& scene) {
  Entity rival = scene.world().npcByIndex(LAB_RIVAL);
  if (scene.flag("EVENT_HAS_PARTNER") && !scene.flag("EVENT_LAB_BATTLE_FOUGHT") && !rival.absent())
    rival.place({GameVersion::isCorsel() ? 7 : counterPick(chosenStarter(scene)).column, BELOW_THE_TABLE});
  // From the delivery on, both catalogues are hidden again on every entry, so the table stays
  // empty.
  if (!scene.flag("EVENT_HAS_VOSKDEX")) return;
  scene.hide(LAB, "LAB_VOSKDEX_1");
  scene.hide(LAB, "LAB_VOSKDEX_2");
}

// The first reading that answers for the cell ends the search. The right poster is chosen anew at
// each press, and changes once two monsters are owned.
bool readInTheLab(Scene& scene, Cell cell) {
  const char* secondPoster = countOwned(scene.save()) >= 2 ? "_LabTypesPosterText" : "_LabRightPosterText";
  return hiddenReading({{4, 0}}, "_LabLeftPosterText")(scene, cell) ||
         hiddenReading({{5, 0}}, secondPoster)(scene, cell) ||
         hiddenReading({{0, 1}, {1, 1}}, "_LabComputerText", up)(scene, cell);
}

}  // namespace

// The desk and rival scripts are built here, with the edition's texts already chosen, so
// GameVersion must be settled before this runs. The handlers passed by name read the edition when
// they are called.
void addLab() {
  PlaceScripts lab(LAB);
  lab.talk("TEXT_LAB_TOBRIN", professorAtHisDesk()).talk("TEXT_LAB_TULM", rivalInTheLab());
  lab.onEnter(enterTheLab).onStep(headForTheDoor).onInteract(readInTheLab);
  if (GameVersion::isCorsel()) lab.talk("TEXT_LAB_ONLY_BALL", onlyBall);
  // The edition is part of the loop condition, so in Corsel no starter ball gets a talk and
  // onlyBall stands alone. Elsewhere each ball is paired with its counter: at = 0 joins KINDLET
  // with RIPPLIN.
  for (int at = 0; at < std::ssize(STARTERS) && !GameVersion::isCorsel(); at++)
    lab.talk("TEXT_" + STARTERS[at].ball(), starterBall(STARTERS[at], counterPick(at)));

  lab.talk("TEXT_LAB_GIRL", plainLine("_LabGirlText"));
  for (const char* text : {"TEXT_LAB_VOSKDEX_1", "TEXT_LAB_VOSKDEX_2"}) lab.talk(text, plainLine("_LabVoskdex1Text"));
  for (const char* text : {"TEXT_LAB_SCIENTIST_1", "TEXT_LAB_SCIENTIST_2"})
    lab.talk(text, plainLine("_LabScientist1Text"));
}

}  // namespace kirvane
