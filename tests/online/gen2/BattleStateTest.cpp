/*
 * Checks battle, spectator and challenge messages without any screen. The readers judge a single
 * message by itself, while Protocol judges whether it may follow what came before and which
 * commands may be sent in answer. Tests change one sample at a time and compare the exact failure
 * text, with an empty text standing for acceptance. The calls on a Protocol build on each other,
 * so their order within a test matters.
 */
#include "Samples.h"
#include "online/gen2/protocol/Duel.h"
#include "online/gen2/protocol/Protocol.h"

namespace kirvane::gen2::wire {
namespace {

TEST(Gen2Battles, AreCheckedWhole) {
  const BattleState state = readBattleState(json(BATTLE));
  // at(1) counts from zero and is the second event, the one that the change paths call events.2.
  EXPECT_EQ(std::get<BattleAnimation>(state.events.at(1)).hitSound, BattleAnimation::HitSound::weak);
  // Some rows come in steps that get past one rule to reach the next. An hp of 21 is out of range,
  // while 8 is in range but differs from the party's entry. Without pp alone the pair is
  // incomplete; without both, a FIGHT action lacks its PP. A result of 'caught' fails against a
  // trainer and passes once the battle is wild and the trainer is gone.
  expectFailures(
      BATTLE, &readBattleState,
      {{"encounter_kind='wild'", "wild Gen 2 battle exposes a trainer"},
       {"encounter_kind='wild'; trainer=false; prompt='move'", "wild Gen 2 battle prompt is invalid"},
       {"encounter_kind='pvp'; prompt='evolution'", "Gen 2 PvP battle prompt is invalid"},
       {"encounter_kind='pvp'; choices.2.action_group='pack'", "Gen 2 PvP battle exposes a PACK choice"},
       {"player.form='A'", "Gen 2 battle player non-Glyphid form is invalid"},
       {"player.species_id=201", "Gen 2 battle player Glyphid form is invalid"},
       {"player.hp=21", "Gen 2 battle player hp is invalid"},
       {"player.hp=8", "Gen 2 battle player conflicts with the active party mon"},
       {"party.1.active=false", "Gen 2 battle player conflicts with the active party mon"},
       {"party=[]", "Gen 2 battle party is empty"},
       {"choices.1.pp=null", "Gen 2 battle choice exposes incomplete pp"},
       {"choices.1.pp=null; choices.1.max_pp=null", "Gen 2 FIGHT action has no move PP"},
       {"choices.2.choice_id='a'", "Gen 2 battle choices contain a duplicate id"},
       {"choices.2.action_group=null", "Gen 2 battle action grouping is incomplete"},
       {"choices.1.enabled=false", "interactive Gen 2 battle state has no enabled choice"},
       {"choices.2.kind='evolution'; choices.2.action_group=null", "Gen 2 battle choice conflicts with its prompt"},
       {"prompt='wait'", "non-action Gen 2 battle prompt exposes action grouping"},
       {"events.1.text='a\\r\\nb'", "Gen 2 battle event text is invalid"},
       {"events.2.move_key='bump'", "Gen 2 battle animation move key is invalid"},
       {"events.5.kind='dance'", "Gen 2 battle event kind is invalid"},
       {"result='win'", "non-terminal Gen 2 battle state has a result"},
       {WON, ""},
       {std::string(WON) + "; result='caught'", "terminal Gen 2 battle state is invalid"},
       {std::string(WON) + "; result='caught'; encounter_kind='wild'; trainer=false", ""}});
  // Damaged copies of the sample may be refused or read, but must not bring the reader down.
  expectToSurviveDamage(BATTLE, &readBattleState);

  // An item's targets, and the one choice that takes it back.
  const std::string target =
      "{'choice_id':'t','kind':'item_move','label':'ETHER','enabled':true,'pp':1,'max_pp':5,"
      "'target_party_slot':1,'target_move_slot':2}";
  // What makes this the cancel choice is that it has no target slots; it carries no PP either.
  const std::string back = "{'choice_id':'x','kind':'item_move','label':'BACK','enabled':true}";
  const auto failure = [&](const std::string& choices) {
    return raised(
        [&] { readBattleState(changed(BATTLE, "prompt='item_move'; item_label='ETHER'; choices=[" + choices + "]")); });
  };
  EXPECT_EQ(failure(target + "," + back), "");
  // With targets alone the player would have no way back out of the item.
  EXPECT_EQ(failure(target), "Gen 2 battle item prompt must expose exactly one cancel choice");
}

TEST(Gen2Battles, OneAtATimeEachMovingForward) {
  Protocol protocol;
  // Folds three outcomes into one word or sentence: a failure's text, "new" when a state comes
  // back, and "repeated" when the message is accepted but yields none.
  const auto take = [&](const std::string& changes) {
    bool isNew = false;
    const std::string failure =
        raised([&] { isNew = protocol.acceptBattleState(changed(BATTLE, changes)).has_value(); });
    return failure.empty() ? isNew ? "new" : "repeated" : failure;
  };
  // The refusal leaves no trace: the same encounter starts normally on the next line.
  EXPECT_EQ(take(WON), "Gen 2 battle encounter did not start active");
  EXPECT_EQ(take(""), "new");
  EXPECT_EQ(take(""), "repeated");
  EXPECT_EQ(take("encounter_id='e2'"), "Gen 2 authority opened more than one battle");
  // Revision 1 is already known with another label. An exact copy is let through as a repeat, a
  // different one is not.
  EXPECT_EQ(take("choices.1.label='HIT'"), "Gen 2 battle revision is duplicate or changed mechanics");
  EXPECT_EQ(protocol.battleCommand("e1", 1, "a").get("seq"_n).integer(), 1);
  // The refused choice uses up no sequence number, since the next good command gets 2.
  EXPECT_EQ(raised([&] { protocol.battleCommand("e1", 1, "b"); }),
            "Gen 2 battle command choice was not listed by authority");
  // A rejection keeps the revision of the state it refers to and comes without events. With the
  // sample's events in it, or with revision 2, it is refused below.
  EXPECT_EQ(take("kind='rejected'; events=[]"), "new");
  EXPECT_EQ(take("kind='rejected'"), "Gen 2 battle revision is duplicate or changed mechanics");
  EXPECT_EQ(take("kind='rejected'; revision=2"), "Gen 2 battle revision is stale or follows completion");
  EXPECT_EQ(protocol.battleCommand("e1", 1, "a").get("seq"_n).integer(), 2);
  // Revision 1 is still being fought, and a close needs a finished battle.
  EXPECT_EQ(raised([&] { protocol.battleClose("e1", 1); }), "Gen 2 battle close context is not terminal");
  EXPECT_EQ(take(std::string(WON) + "; revision=2"), "new");
  // Revision 3 would be newer than 2, but nothing may follow a completed state.
  EXPECT_EQ(take("revision=3"), "Gen 2 battle revision is stale or follows completion");
  EXPECT_EQ(raised([&] { protocol.battleCommand("e1", 2, "a"); }), "Gen 2 battle command context is stale");
  EXPECT_EQ(Json::encode(protocol.battleClose("e1", 2)), R"({"encounter_id":"e1","revision":2,"type":"battle_close"})");
  // Clearing makes room for another encounter but remembers the closed one, so e1 stays refused
  // even with a higher revision.
  protocol.clearBattle("e1", 2);
  EXPECT_EQ(take("revision=3"), "Gen 2 battle state reopens a closed encounter");
  EXPECT_EQ(take("encounter_id='e2'"), "new");
  // The command sequence starts again at 1 with each new battle; e1 had got as far as 2.
  EXPECT_EQ(protocol.battleCommand("e2", 1, "a").get("seq"_n).integer(), 1);
}

TEST(Gen2Duels, AreWatchedFromTheirFirstFrame) {
  // Both sides share the same mon and class and differ in the trainer's id, which must not be the
  // same on both.
  const auto side = [](const char* trainer) {
    return "{'trainer':{'trainer_id':'" + std::string(trainer) +
           "','class_id':'c','name':'N'},'active_kirvane':" + battleMon() + "}";
  };
  // The @ is filled in with AN_ID, which is why clearSpectator(AN_ID) further down finds this
  // encounter.
  const std::string frame =
      "{'type':'pvp_spectate_state','encounter_id':@,'encounter_kind':'pvp','revision':1,'kind':'active','host':" +
      side("h") + ",'guest':" + side("g") + ",'events':[],'result':false,'initial':true}";
  // The initial mark may be true or absent but not false, and a duel can't end with 'run' as its
  // result.
  expectFailures(frame, &readSpectatorState,
                 {{"guest.trainer.trainer_id='h'", "Gen 2 PvP spectator trainers are duplicated"},
                  {"initial=false", "Gen 2 PvP spectator state header is invalid"},
                  {"kind='complete'; result='run'", "Gen 2 terminal PvP spectator result is invalid"},
                  {"host.active_kirvane.level=101", "Gen 2 PvP spectator host active Kirvane level is invalid"}});
  Protocol protocol;
  const auto take = [&](const std::string& changes) {
    // An accepted message that yields no state is turned into the failure "repeated", so an empty
    // text here means accepted and new.
    return raised(
        [&] { require(protocol.acceptSpectatorState(changed(frame, changes), AN_ID).has_value(), "repeated"); });
  };
  // The message itself reads well without its initial mark; it is Protocol that wants the first
  // one to have it.
  EXPECT_EQ(take("initial=null"), "Gen 2 PvP spectator state did not start from an initial frame");
  EXPECT_EQ(take(""), "");
  EXPECT_EQ(take(""), "repeated");
  // Later frames come without the mark, and the last one closes the sequence for revision 3.
  EXPECT_EQ(take("kind='complete'; result='draw'; revision=2; initial=null"), "");
  EXPECT_EQ(take("revision=3"), "Gen 2 PvP spectator revision is stale or follows completion");
  protocol.clearSpectator(AN_ID);
  // The first clear has already let go of the encounter, so there is nothing left to close.
  EXPECT_EQ(raised([&] { protocol.clearSpectator(AN_ID); }), "Gen 2 PvP spectator close is invalid");
  // Unlike a closed battle, the same duel can be watched again from revision 1.
  EXPECT_EQ(take(""), "");
}

TEST(Gen2Duels, ChallengesAndTheirEndsHaveTheirOwnForms) {
  // Expiry fails in two ways: 999 is below the smallest number allowed, while 120001 is a proper
  // number that the settings don't permit.
  expectFailures(
      "{'type':'pvp_challenge','challenge_id':@,'challenger_player_id':8,'challenger_name':'Ida',"
      "'expires_in_ms':1000,'items_allowed':false,'battle_style':'legacy'}",
      &readDuelChallenge,
      {{"expires_in_ms=999", "Gen 2 PvP challenge expiry must be a safe integer of at least 1000"},
       {"expires_in_ms=120001", "Gen 2 PvP challenge settings are invalid"},
       {"items_allowed=null", "Gen 2 PvP challenge settings are invalid"}});
  // Target, expiry and style belong to a 'sent' state. Changing just the status to 'busy' leaves
  // them in the message, and that is refused.
  expectFailures(
      "{'type':'pvp_challenge_state','status':'sent','challenge_id':@,'target_player_id':8,"
      "'target_name':'Ida','expires_in_ms':120000,'battle_style':'experimental'}",
      &readDuelChallengeState,
      {{"reason='x'", "Gen 2 sent PvP challenge settings are invalid"},
       {"status='busy'", "Gen 2 terminal PvP challenge state exposes sent metadata"}});
  // A reason is a key and not a sentence, so a space in it is enough to fail.
  expectFailures("{'type':'pvp_challenge_state','status':'declined','reason':'no_thanks'}", &readDuelChallengeState,
                 {{"reason='no thanks'", "Gen 2 PvP challenge reason is invalid"}});
  expectFailures("{'type':'pvp_spectate_rejected','encounter_id':@,'reason':'full'}", &readSpectateRejection,
                 {{"reason='late'", "Gen 2 PvP spectator rejection is invalid"}});
}

}  // namespace
}  // namespace kirvane::gen2::wire
