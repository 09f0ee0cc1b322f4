#include "Messages.h"
#include "online/protocol/AuthoritativeProtocol.h"

namespace kirvane::online {
namespace {

using namespace presentation;
using testing::FieldsAre;
using testing::VariantWith;

constexpr auto EVOLVING =
    "{'type':'battle_state','encounter_id':@,'kind':'choice','view':{'revision':3,'detail':'evolution',"
    "'enemy':{'species_id':9,'level':5,'hp':0,'max_hp':9},'party':["
    "{'party_slot':1,'species_id':2,'level':16,'hp':1,'max_hp':9,'moves':[{'slot':1,'pp':0,'move_id':3,'disabled':true}"
    "]},"
    "{'party_slot':2,'species_id':4,'level':17,'hp':1,'max_hp':9,'moves':[]}],"
    "'evolution_history':[{'kirvane_id':5,'party_slot':1,'from_species_id':1,'to_species_id':2,'level':16,'accepted':"
    "true}]},"
    "'evolution':{'kirvane_id':6,'party_slot':2,'from_species_id':4,'to_species_id':5,'level':17},"
    "'choices':[{'kind':'evolution','accept':true},{'kind':'evolution','accept':false}],"
    "'item_balance':{'item_key':'X','amount':0},'messages':['Hi'],'presentation_version':1,'presentation_events':["
    "[1,1],[2,false,0,-1,6,4,'VOSK_BALL'],[3,1,65535],[4,600],[5,0,151,'K','N',100,0,9,false],[6,1]]}";
constexpr auto DUEL =
    "{'type':'battle_state','encounter_id':@,'kind':'replacement','view':{'revision':3,'party':[],'pvp':true,"
    "'items_allowed':false,'safari':false,'opponent_name':'Bo','awaiting_replacement':true}}";
constexpr auto WATCHED =
    "{'type':'pvp_spectate_state','encounter_id':@,'kind':'command','initial':true,'messages':[],'view':{'revision':3,"
    "'boundary':'command','turn':0,'battle_kind':'link','pvp':true,'items_allowed':false,'spectator':true,"
    "'safari':false,'host_name':'A','guest_name':'B','party':[],'player':{'species_id':1,'level':5,'hp':1,'max_hp':9},"
    "'enemy':{'species_id':9,'level':5,'hp':0,'max_hp':9}}}";

BattleBoundary fought(const Value& message) {
  return AuthoritativeProtocol().acceptBattleState(message, AN_ID).value();
}

TEST(BattleStates, DiscloseNothingAndAgreeWithThemselves) {
  const std::string plain = "kind='command'; evolution=null; choices=null;";
  expectFailures(EVOLVING, fought,
                 {{"encounter_id='" + ANOTHER_ID + "'", "battle state belongs to another encounter"},
                  {"view.revision=0", "battle revision must be at least 1"},
                  {"view.enemy.moves=[]", "enemy battle moves must not be disclosed"},
                  {"view.party.2.moves=null", "player battle moves are missing"},
                  {"view.party.2.hp=10", "battle HP exceeds maximum"},
                  {"pvp=true", "battle PvP markers disagree"},
                  {"kind='replacement'", "only a PvP duel can request a replacement"},
                  {"view.safari_balls=0", "ordinary battle leaked Safari balls"},
                  {"view.safari=true; view.safari_balls=31", "battle Safari balls exceed 30"},
                  {"view.evolution_history=null", "battle evolution history must be a bounded list"},
                  {"view.party.1.species_id=1", "battle evolution history conflicts with the public party"},
                  {"view.party.2.party_slot=1", "battle evolution party slot is duplicated"},
                  {"evolution.kirvane_id=5", "battle evolution offer duplicates a completed decision"},
                  {"evolution.level=18", "battle evolution offer conflicts with the public party"},
                  {"choices.3={}", "battle evolution choice must contain ACCEPT and CANCEL"},
                  {"choices.2.accept=true", "battle evolution choice is invalid"},
                  {"kind='command'", "battle evolution offer appeared outside its choice boundary"},
                  {"kind='command'; evolution=null", "battle evolution command appeared outside its choice boundary"},
                  {plain + "kind='complete'", "terminal battle money must be an integer"},
                  {plain + "money=0", "non-settled battle state exposed persistent money"},
                  {"capture=false", "internal capture persistence leaked into client state"},
                  {"messages=null", "battle presentation text references a missing message"},
                  {"presentation_version=null", "battle presentation version is unsupported"},
                  {"presentation_events=null", "battle presentation events must be a bounded list"},
                  {"presentation_events.1=[7]", "battle presentation opcode is invalid"},
                  {"presentation_events.1=[3,null,1]", "battle drain presentation event has wrong arity"},
                  {"presentation_events.2.3=-1", "battle presentation attacker side must be at least 0"},
                  {"presentation_events.2.4=2", "battle presentation target side is invalid"},
                  {"presentation_events.4.2=601", "battle presentation wait is too long"},
                  {"presentation_events.5.7=10", "battle presentation HP is invalid"}});
  expectFailures(DUEL, fought,
                 {{"view.safari=null", "PvP battle must disable bag items and Safari state"},
                  {"view.opponent_name=null", "PvP opponent name is invalid"},
                  {"kind='command'", "a pending replacement needs a replacement boundary"},
                  {"view.evolution_history=[]", "PvP battle exposed persistent evolution state"},
                  {"kind='complete'; view.awaiting_replacement=null; money=1",
                   "non-settled battle state exposed persistent money"}});
  expectToSurviveDamage(EVOLVING, fought);
}

TEST(BattleStates, OnlyARefusalThatIsAllowedMayRepeatARevision) {
  AuthoritativeProtocol protocol;
  EXPECT_NE(raised([&] { protocol.acceptBattleState(changed(DUEL, "view.revision=9; money=1"), AN_ID); }), "");
  ASSERT_TRUE(protocol.acceptBattleState(changed(DUEL, "view.awaiting_replacement=false"), AN_ID));
  EXPECT_FALSE(protocol.acceptBattleState(changed(DUEL, "view.party=1"), AN_ID, true));
  const std::string refusal = "kind='rejected'; view.awaiting_replacement=false; view.detail='no';";
  EXPECT_FALSE(protocol.acceptBattleState(changed(DUEL, refusal), AN_ID));
  EXPECT_TRUE(protocol.acceptBattleState(changed(DUEL, refusal), AN_ID, true));
  EXPECT_FALSE(protocol.acceptBattleState(changed(DUEL, refusal + "view.revision=2"), AN_ID, true));
  EXPECT_EQ(comparableView(changed(DUEL, refusal)), comparableView(changed(DUEL, "view.awaiting_replacement=false")));
  EXPECT_NE(comparableView(changed(DUEL, refusal)), comparableView(changed(DUEL, "")));
}

TEST(BattleStates, AnOnlookerSeesOnlyWhatIsPublic) {
  const auto watch = [](const Table& message) { AuthoritativeProtocol().acceptSpectateState(message, AN_ID); };
  expectFailures(WATCHED, watch,
                 {{"money=1", "PvP spectator state has an unexpected field: money"},
                  {"kind='choice'", "spectator battle boundary is invalid"},
                  {"kind='complete'", "spectator battle view markers are invalid"},
                  {"kind='complete'; view.boundary='complete'", "completed spectator battle has no result"},
                  {"view.player.moves=[]", "spectator Kirvane has an unexpected field: moves"},
                  {"view.party=[1]", "spectator view disclosed a party"},
                  {"presentation_version=1; presentation_events=[[6,0]]", ""}});
  expectToSurviveDamage(WATCHED, watch);

  AuthoritativeProtocol protocol;
  EXPECT_EQ(protocol.acceptSpectateState(json(WATCHED), AN_ID).value().guestName, "B");
  EXPECT_FALSE(protocol.acceptSpectateState(changed(WATCHED, "messages=null"), AN_ID));
  protocol.forgetSpectated(AN_ID);
  EXPECT_TRUE(protocol.acceptSpectateState(changed(WATCHED, "view.revision=1"), AN_ID));
}

TEST(PresentationRows, AreReadAndMirroredForTheOtherDuellist) {
  const auto none = std::nullopt;
  const BattleBoundary state = fought(json(EVOLVING));
  EXPECT_THAT(state.party.at(0).moves.at(0), FieldsAre(1, 0, none, 3, true));
  EXPECT_THAT(
      mirror(*state.rows),
      testing::ElementsAre(VariantWith<TextRow>(FieldsAre(1)),
                           VariantWith<AnimRow>(FieldsAre(none, Side::enemy, none, 6, 4, "VOSK_BALL")),
                           VariantWith<DrainRow>(FieldsAre(Side::player, 65535)), VariantWith<WaitRow>(FieldsAre(600)),
                           VariantWith<SwitchRow>(FieldsAre(Side::enemy, 151, "K", "N", 100, 0, 9, none)),
                           VariantWith<FaintRow>(FieldsAre(Side::player))));
  EXPECT_FALSE(fought(json(DUEL)).rows);
}

TEST(PresentationRows, AreMadeFromBattlers) {
  const Table data(json("{'kirvane':{'A':{'dex':4,'name':'Ash'},'B':{}}}"));
  const Table battle(
      json("{'player':{'mon':{'species':'A','level':5,'hp':3}},'enemy':{'isPlayer':true,'mon':{'species':'B'}}}"));
  const Table own = battle.table("player"_n), foe = battle.table("enemy"_n);
  EXPECT_EQ(sideFor(battle, own), Side::player);
  EXPECT_EQ(sideFor(battle, foe), Side::enemy);
  EXPECT_EQ(sideFor(battle, Table::make()), Side::enemy);
  EXPECT_FALSE(sideFor(battle, {}));
  EXPECT_THAT(switchEvent(data, Side::enemy, own).value(),
              FieldsAre(Side::enemy, 4, "A", "Ash", 5, 3, 3, std::nullopt));
  EXPECT_FALSE(switchEvent(data, Side::enemy, foe) || switchEvent(data, Side::enemy, {}));
}

}  // namespace
}  // namespace kirvane::online
