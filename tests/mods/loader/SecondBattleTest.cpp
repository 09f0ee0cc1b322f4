#include "battle/gen2/turn/Turn.h"
#include "kirvane/gen2/Mon.h"
#include "mods/loader/Modded.h"
#include "support/Practice.h"

namespace kirvane {

using SecondBattle = Modded;

TEST_F(SecondBattle, AModAddsAStatusAnEffectAndALayerAndHooksTheHits) {
  install("itch", R"("games": ["orvo"])", R"(
    mod.content.statuses:register('itch', {label = 'ITC', residual = function() return 2.7, ' scratches!' end})
    mod.content.move_effects:override('EFFECT_SPLASH', {kind = 'primary',
      run = function(battle, user, target) battle:applyStatus(target, 'itch', user) end})
    mod.content.ai_classes:register('IDLER', {score = function(view, move) if move.id == 'FLOP' then return 0 end end})
    mod.hooks:wrap('battle.damage', function(next, hit) hit.opts.power = 9999 return next(hit) end)
    mod.hooks:wrap('exp.gain', function() return 0/0 end)
    mod.hooks:wrap('trainer.party', function() return {} end)
    mod.events:on('battle.ended', function(ended) tell(ended.result) end))");
  boot({}, practice::dataset("orvo"));
  using namespace gen2;
  const auto knowing = [&](const char* species) {
    const Table moves = literal("{{id = 'BUMP', pp = 9}, {id = 'FLOP', pp = 9}}");
    return Mon::make(data, species, 9, {.moves = MoveList(moves)});
  };
  const gen2::Monster own = knowing("FERNYX");
  const int experience = own.experience();
  const TrainerRecord trainer(
      Table::make({{"party"_n, Table::list({knowing("NIBBIN")})}, {"attributes"_n, Table::list({0, 0, 0, 0, 4})}}));
  const auto battle =
      Battle::make({.data = data, .party = gen2::Party(Table::list({own})), .trainer = trainer, .dice = Dice([](int) {
                                                                                                  return 0;
                                                                                                })});

  Turn(Battle::of(battle.face())).takeTurn(BattleAction::attack("FLOP"));
  EXPECT_EQ(own.status(), "itch");
  EXPECT_EQ(own.hp(), own.maxHp() - 2);
  Turn(Battle::of(battle.face())).takeTurn(BattleAction::attack("BUMP"));
  EXPECT_EQ(told(), "win");
  EXPECT_GT(own.experience(), experience);
}

}  // namespace kirvane
