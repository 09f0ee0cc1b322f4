/*
 * Fights Gen 2 battles with mods that hook into them, to show that hooks which just pass on change
 * nothing and that senseless answers still let a battle end. fightWith() installs a mod, boots a
 * practice dataset, plays a trainer duel and a wild encounter on one seeded row of numbers and
 * returns the results as text, so two fights can be compared letter by letter. The last test sets
 * up its own battle with dice fixed at 0.
 */
#include <random>

#include "battle/gen2/Catching.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Turn.h"
#include "kirvane/gen2/Mon.h"
#include "mods/loader/Modded.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

// Put as Lua source into the mods' loops. A hook that the fights do not call shows up by name in
// the first test, as its entry in waiting remains.
constexpr const char* EVERY_HOOK = R"(
  {'trainer.party', 'held_item.trigger', 'battle.crit', 'battle.damage', 'battle.accuracy', 'battle.turn_order',
   'battle.charge_required', 'battle.enemy_action', 'battle.run', 'battle.exp_award', 'battle.catch_exp', 'exp.gain',
   'catch.rate'})";

class SecondBattle : public Modded {
 protected:
  gen2::Monster knowing(const char* species, int level, const std::string& move) const {
    const Table moves = literal("{{id = '" + move + "', pp = 9}, {id = 'FLOP', pp = 9}}");
    return gen2::Mon::make(data, species, level,
                           {.dvs = gen2::Mon::dvsOfBytes(0x88, 0x88), .moves = gen2::MoveList(moves)});
  }

  // A trainer is fought and a wild monster run from and caught, always with the same luck. Gives all that was told.
  std::string fightWith(const std::string& source) {
    using namespace gen2;
    install("meddler", R"("games": ["orvo"])", source);
    boot({}, practice::dataset("orvo"));
    EXPECT_THAT(feed(), testing::IsEmpty());
    std::mt19937 luck(7);
    // Both battles draw from the same luck: a single draw more or less shifts all that follows and
    // shows in the text.
    const Dice dice([&](int count) { return luck() % count; });
    const gen2::Party party(Table::list({knowing("FERNYX", 12, "DIG")}));
    const TrainerRecord trainer(Table::make(
        {{"party"_n, Table::list({knowing("NIBBIN", 9, "BUMP")})}, {"attributes"_n, Table::list({0, 0, 0, 0xFF, 3})}}));
    std::string all;
    const auto duel = Held<Battle>::make(BattleOptions{.data = data, .party = party, .trainer = trainer, .dice = dice});
    for (int turn = 0; turn < 200 && !duel->over(); turn++) {
      const gen2::MoveList usable = MoveLocks::usableMoves(duel->player());
      // Takes the first and the last usable move in turn: with two moves places 1, 2, 1, 2; with
      // one left place 1 again and again, as length - 1 is 0.
      all += spelled(Turn(Battle::of(duel.face()))
                         .takeTurn(BattleAction::attack(usable.at(1 + turn % 2 * (usable.length() - 1)).id())));
    }
    EXPECT_TRUE(duel->over()) << source;
    const gen2::Monster own = party.at(1);
    // A NaN or a fraction left behind by a hook would not equal the whole number that the accessor
    // gives.
    EXPECT_TRUE(own.get("hp"_n).is(own.hp()) && own.get("experience"_n).is(own.experience())) << source;

    const auto hunt = Held<Battle>::make(
        BattleOptions{.data = data, .party = party, .wild = knowing("NIBBIN", 90, "FLOP"), .dice = dice});
    all += spelled(Turn(Battle::of(hunt.face())).takeTurn(BattleAction::run()));
    all += std::to_string(Catching::attempt(CatchOptions(hunt->rollingPayload({{"ball"_n, "DIZOZE_VEVE"}}))).rate);
    return all;
  }
};

TEST_F(SecondBattle, HooksThatOnlyPassOnChangeNothing) {
  const std::string plain = fightWith("");
  // Each wrapper strikes out its name when called. The extra brackets cut the two results of next,
  // key and value, to the key; nil means that no name was left when the ball was thrown, at the
  // end of fightWith().
  EXPECT_EQ(fightWith(std::string("local waiting = {} for _, name in ipairs(") + EVERY_HOOK + R"() do
      waiting[name] = true
      mod.hooks:wrap(name, function(next, ...) waiting[name] = nil return next(...) end)
    end
    mod.events:on('battle.ball_thrown', function() tell('unasked', (next(waiting))) end))"),
            plain);
  EXPECT_EQ(told(), "unasked nil");
}

TEST_F(SecondBattle, EndsWhateverAModsRecordsAndHooksAnswer) {
  for (const std::string body : {"error('no')", "return 0/0", "return 0.5", "return {}", "return 'what'"}) {
    const std::string broken = "local function broken() " + body + " end ";
    // knowing() gives every monster FLOP, so the broken effect is within reach of both sides. The
    // checks inside fightWith() are the whole test; its text is not used.
    fightWith(broken + R"(
      mod.content.statuses:register('itch', {label = 'ITC', residual = broken, onInflict = broken, beforeMove = broken})
      mod.content.move_effects:register('EFFECT_ODD', {kind = 'primary', run = broken})
      mod.content.moves:patch('FLOP', {effect = 'EFFECT_ODD'})
      mod.content.ai_classes:register('WHIM', {score = broken})
      mod.events:on('battle.started', function(began) began.battle:applyStatus(began.battle.enemy, 'itch') end))");
    // Not the two by which a mod may well keep a battle going for ever.
    fightWith(broken + "for _, name in ipairs(" + EVERY_HOOK + R"() do
      if name ~= 'battle.damage' and name ~= 'battle.enemy_action' then mod.hooks:wrap(name, broken) end
    end)");
  }
}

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
  const gen2::Monster own = knowing("FERNYX", 9, "BUMP");
  // Read beforehand, since own shows what the battle does to the monster in the party.
  const int experience = own.experience();
  const TrainerRecord trainer(Table::make(
      {{"party"_n, Table::list({knowing("NIBBIN", 9, "BUMP")})}, {"attributes"_n, Table::list({0, 0, 0, 0, 4})}}));
  const auto battle = Held<Battle>::make(BattleOptions{
      .data = data, .party = gen2::Party(Table::list({own})), .trainer = trainer, .dice = Dice([](int) { return 0; })});

  Turn(Battle::of(battle.face())).takeTurn(BattleAction::attack("FLOP"));
  EXPECT_EQ(own.status(), "itch");
  // The residual of 2.7 is cut to 2. own got the itch from the enemy's FLOP, which IDLER scores at
  // 0.
  EXPECT_EQ(own.hp(), own.maxHp() - 2);
  Turn(Battle::of(battle.face())).takeTurn(BattleAction::attack("BUMP"));
  EXPECT_EQ(told(), "win");
  // The NaN from exp.gain and the empty party from trainer.party are not taken: there was a
  // monster to beat, and experience still grew.
  EXPECT_GT(own.experience(), experience);
}

}  // namespace
}  // namespace kirvane
