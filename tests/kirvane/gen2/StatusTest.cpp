/*
 * Puts one monster through the built-in statuses and checks their answers, the texts they tell and
 * what they change on the monster. A call goes through ask, which looks the status up in the
 * dataset and runs one of its functions against a small battle. That battle returns a draw fixed
 * beforehand and notes how many outcomes were asked for, so results follow from the numbers in the
 * test.
 */
#include "kirvane/gen2/Status.h"

#include "Menagerie.h"
#include "base/Object.h"

namespace kirvane::gen2 {
namespace {

// A battle that only tells what statuses do in it.
struct Sickbed : Object, AilingBattle {
  Sickbed() : Object(type()) {}
  static const ObjectClass& type() {
    static thread_local const ObjectClass shown{};
    return shown;
  }
  const Dice& dice() const override { return luck; }
  bool isInTower() const override { return tower; }
  // Texts are joined without a separator, so a test that expects several must write them run
  // together, and must clear told between rounds.
  void say(const std::string& text) override { told += text; }
  void shakeOff(Monster monster, const std::string& text) override {
    monster.cure();
    told += text;
  }
  // The lambda holds this, so a copied battle would still read and write the fields of the one it
  // was copied from.
  Dice luck{[this](int count) { return outOf = count, draw; }};
  int draw = 0, outOf = 0;
  bool tower = false;
  std::string told;
};

class Gen2Statuses : public Menagerie {
 protected:
  // What last means depends on the function: the name to print before a move, the highest HP for
  // the residual damage, and nothing when a status is inflicted.
  Values ask(const char* status, const Name& function, const Value& last = {}) {
    return Status::builtIn()
        .call(Status::recordFor(data, status), status, function, {battle.face(), pup, last})
        .value();
  }
  Sickbed battle;
  Monster pup = make("PUP");
};

TEST_F(Gen2Statuses, KeepAMonsterFromActingForAsLongAsTheDiceSay) {
  // A draw of 0 is the bad one for paralysis (1 in 4) but the good one for ice (1 in 5), where it
  // cures and lets the monster act at once.
  const struct {
    const char* status;
    int draw, of;
    bool acts;
    const char* told;
  } CASES[] = {{Status::PARALYZE, 0, 4, false, "Pup's fully paralyzed!"},
               {Status::PARALYZE, 1, 4, true, ""},
               {Status::FREEZE, 1, 5, false, "Pup is frozen solid!"},
               {Status::FREEZE, 0, 5, true, "Pup thawed out!"}};
  for (const auto& each : CASES) {
    pup.status(each.status);
    battle.told.clear();
    battle.draw = each.draw;
    EXPECT_EQ(ask(each.status, StatusRecord::BEFORE_MOVE, "Pup")[0].truthy(), each.acts);
    EXPECT_EQ(battle.told, each.told);
    EXPECT_EQ(battle.outOf, each.of);
    EXPECT_EQ(pup.status().has_value(), battle.told != "Pup thawed out!");
  }

  for (const auto& [tower, faces] : {std::pair{false, 6}, {true, 3}}) {
    pup.status(Status::SLEEP);
    battle.tower = tower;
    battle.told.clear();
    // With a draw of 1 the monster sleeps through two calls and wakes on the third, which already
    // lets it act; that ends the loop below.
    battle.draw = 1;
    ask(Status::SLEEP, StatusRecord::ON_INFLICT);
    EXPECT_EQ(battle.outOf, faces);
    while (!ask(Status::SLEEP, StatusRecord::BEFORE_MOVE, "Pup")[0].truthy()) continue;
    EXPECT_EQ(battle.told, "Pup is fast asleep!Pup is fast asleep!Pup woke up!");
    EXPECT_FALSE(pup.status());
  }
}

TEST_F(Gen2Statuses, WearAMonsterDownAndBadPoisonEachTurnMore) {
  const auto hurt = [&](const char* status, int mostHp) {
    const Values answer = ask(status, StatusRecord::RESIDUAL, mostHp);
    return answer[0].shown() + answer[1].text();
  };
  // An eighth, rounded down but at least 1: 47 / 8 gives 5, and 7 / 8 would give 0.
  EXPECT_EQ(hurt(Status::POISON, 47), "5 is hurt by poison!");
  EXPECT_EQ(hurt(Status::BURN, 7), "1 is hurt by its burn!");
  // Inflicting starts the count that the sixteenths grow by. Rounding comes after multiplying: 47
  // * 2 / 16 is 5, where twice the first share would be 4.
  ask(Status::TOXIC, StatusRecord::ON_INFLICT);
  for (const char* share : {"2", "5", "8"})
    EXPECT_EQ(hurt(Status::TOXIC, 47), std::string(share) + " is hurt by poison!");
}

TEST_F(Gen2Statuses, OfAModStandBesideOursAndHaveACureOfTheirOwn) {
  mods.lua("data.gen2Statuses = {rusty = {label = 'RST', healClass = 'par', statPenalty = {stat = 'speed', div = 3}}}");
  EXPECT_EQ(Status::recordFor(data, "rusty").penalized("speed", 100), 33);
  EXPECT_EQ(Status::recordFor(data, "rusty").penalized("attack", 100), 100);
  EXPECT_EQ(Status::hudLabelFor(data, "rusty"), "RST");
  EXPECT_EQ(Status::hudLabelFor(data, Status::BURN), "BRN");
  // Names are matched whatever their case, and both poisons share one cure.
  for (const auto& [status, healClass] :
       {std::pair{"Rusty", "par"}, {"PSN", "psn"}, {"toxic", "psn"}, {"paralysis", "par"}, {"unheard", ""}, {"", ""}})
    EXPECT_EQ(Status::healClassOf(data, status).value_or(""), healClass) << status;
}

}  // namespace
}  // namespace kirvane::gen2
