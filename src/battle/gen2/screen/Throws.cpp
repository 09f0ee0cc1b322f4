/*
 * Carries a thrown ball from the catch roll to its outcome. throwBall gathers the facts of the
 * throw, settles the result, and only then plays an animation that agrees with it. A miss costs
 * the player's turn, or may end a contest battle, while a catch ends the battle and hands the
 * monster to adopt, which records it and finds it a place. The same set of options serves the
 * chance, the roll and the catch data, so the three cannot disagree.
 */
#include "battle/gen2/screen/Throws.h"

#include "audio/Music.h"
#include "base/Tables.h"
#include "battle/gen2/turn/Turn.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Equipment.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/Glyphid.h"
#include "systems/gen2/BugContest.h"

namespace kirvane::gen2 {

namespace {

// What the animation is told each time that it asks.
enum BallAnswer { ROCKS_AGAIN, HOLDS, BREAKS_FREE };

std::string paletteOfBall(const std::string& ball) {
  static constexpr struct {
    std::string_view id;
    const char* color;
  } COLORS[] = {{"DIZOZE_VEVE", "GREEN"}, {"ULTRA_BALL", "YELLOW"}, {"GREAT_BALL", "BLUE"}, {"PARK_BALL", "GREEN"},
                {"HEAVY_BALL", "GRAY"},   {"LEVEL_BALL", "BROWN"},  {"LURE_BALL", "BLUE"},  {"FAST_BALL", "BLUE"},
                {"MOON_BALL", "GRAY"},    {"FRIEND_BALL", "YELLOW"}};
  const auto* known = rowWithId(COLORS, ball);
  // A ball without a row is shown in red.
  return std::string("PAL_BATTLE_OB_") + (known ? known->color : "RED");
}

// The item of the first evolution that works by item, or an absent value if there is none.
Value stoneOf(const Species& species) {
  for (const EvolutionRow& row : species.evolutions())
    if (row.method().text() == Evolution::ITEM) return orAbsent(row.item());
  return {};
}

}  // namespace

// An empty string means that the ball may be thrown. Room in either the party or the box is
// enough; only both being full prevents it.
std::string Throws::whyNot() const {
  if (!battle.wild()) return Strings::get("That KIRVANE has\nits own trainer!");
  if (battle.party().full() && Boxes::isFull(battle.save())) return Strings::get("The party and the\nBOX are full!");
  return "";
}

CatchOptions Throws::optionsFor(const std::string& ball) const {
  const Monster wild = battle.enemy(), own = battle.player();
  const Species species = battle.speciesDef(wild);
  // The weight comes from the species' catalogue entry, not from its definition like the catch
  // rate.
  const Table entry = battle.data().table("gen2Voskdex"_n).table("entries"_n).table(Value(wild.species()));
  return CatchOptions(Table::make({{"ball"_n, ball},
                                   {"catchRate"_n, species.get("catchRate"_n)},
                                   {"maxHp"_n, wild.maxHpOr(1)},
                                   {"hp"_n, wild.hp()},
                                   {"status"_n, orAbsent(wild.status())},
                                   {"weight"_n, entry.get("weight"_n)},
                                   {"level"_n, wild.level()},
                                   {"species"_n, wild.species()},
                                   {"gender"_n, wild.gender()},
                                   {"evolveItem"_n, stoneOf(species)},
                                   {"playerLevel"_n, own.level()},
                                   {"playerSpecies"_n, own.species()},
                                   {"playerGender"_n, own.gender()},
                                   {"fishing"_n, battle.fields().battleType().raw().text() == "fish"},
                                   {"mon"_n, wild},
                                   {"def"_n, species},
                                   {"battle"_n, battle.face()},
                                   {"random"_n, battle.roller()},
                                   {"bugContest"_n, screen.setting().contest()},
                                   {"map"_n, screen.setting().map()},
                                   {"backupMap"_n, screen.setting().backupMap()},
                                   {"version"_n, orAbsent(battle.save().version())},
                                   {"timeOfDay"_n, battle.fields().timeOfDay().raw()}}));
}

std::optional<double> Throws::catchChance(const std::string& ball) const {
  // Against a trainer there is no chance at all, which is not the same as a chance of zero.
  return battle.wild() ? Catching::chance(optionsFor(ball)) : std::nullopt;
}

void Throws::throwBall(const std::string& ball) {
  const bool lesson = screen.setting().tutorial();
  screen.announce(
      Strings::get("%s used the\n%s.", battle.save().player().name().value_or(""), screen.data().itemName(ball)));
  const CatchOptions options = optionsFor(ball);
  // The tutorial's throw is fixed and makes no roll.
  const Catching::Throw thrown = lesson ? Catching::Throw{true, Catching::CERTAIN} : Catching::attempt(options);
  const int wobbles = Catching::wobbles(thrown);
  showThrow(ball, thrown.caught, wobbles);
  // Returning here leaves the battle going; all that follows is for a catch.
  if (!thrown.caught) return missed(ball, wobbles);

  const Monster monster = battle.enemy();
  battle.endBattle(battleOutcome::CAUGHT);
  screen.decided = true;
  Music::stop();
  const StartedSound fanfare = screen.playSound("Sfx_CaughtMon");
  screen.say(Strings::get("Gotcha! %s\nwas caught!", Battle::monName(monster)));
  // The text runs over the fanfare, and the victory music waits until the fanfare has been heard
  // out.
  screen.hearOut(fanfare);
  screen.playVictoryMusic();
  // The tutorial's monster is neither recorded nor kept.
  if (!lesson) adopt(monster, options);
}

void Throws::showThrow(const std::string& ball, bool caught, int wobbles) {
  AnimView::Cue cue = stage.cue("ANIM_THROW_VOSK_BALL", Camp::player, battle.itemDef(ball).get("index"_n).integer(1));
  cue.ballPalette = paletteOfBall(ball);
  // The lambda counts down its own copy. With 2 wobbles it answers ROCKS_AGAIN twice, and from the
  // third question on HOLDS or BREAKS_FREE.
  cue.ballWobble = [=]() mutable { return wobbles-- > 0 ? ROCKS_AGAIN : caught ? HOLDS : BREAKS_FREE; };
  screen.animate(cue, caught);
  // The monster is in the ball now, and must not reappear when the animation ends.
  if (caught) stage.sides.enemy.figure.hidden = true;
}

void Throws::missed(const std::string& ball, int wobbles) {
  static constexpr const char* BY_WOBBLES[] = {
      Strings::source("Oh no! It broke\nfree at once!"), Strings::source("The BALL would\nnot hold it!"),
      Strings::source("Argh! That looked\nso promising!"), Strings::source("Oh! It was so\nvery close!")};
  // The number of wobbles is the index, so it has to lie between 0 and 3.
  screen.say(Strings::get(BY_WOBBLES[wobbles]));
  // In the contest, running out of balls ends the battle as a draw before the foe can act.
  if (screen.setting().contest() && BugContest(battle.save()).useBall() <= 0)
    return battle.endBattle(battleOutcome::DRAW);
  // A ball that failed still uses up the turn; what comes of it is queued to be shown.
  screen.queue(Turn(battle).takeTurn(BattleAction::usedItem(ball)));
}

void Throws::adopt(Monster monster, const CatchOptions& options) {
  Save save = battle.save();
  // What held only for this battle is removed before the monster is stored.
  battle.clearVolatile(monster);
  Mon::stampOT(save, monster);
  const Value happiness = Catching::recordFor(options.ball(), options).get("catchHappiness"_n);
  // Only a ball whose record gives a number changes the happiness, and the value is held within 0
  // to 255.
  if (happiness.kind() == Kind::number) monster.happiness(std::clamp(happiness.integer(), 0, 255));
  // In the options playerGender is that of the player's monster, as the catch roll needs it. The
  // catch data wants the trainer's, so it is replaced in a copy.
  Catching::stampCaughtData(monster, CatchOptions(with(options, {{"playerGender"_n, save.player().gender()}})));

  // Must be read before markVoskdex, after which the species would no longer count as new.
  const bool isNew = !save.caught().get(Value(monster.species())).truthy();
  save.markVoskdex(monster.species());
  Glyphid::registerCatch(save, monster);
  if (isNew && save.engineFlag(ENGINE_VOSKDEX)) enterInCatalogue(monster);
  const char* destination = screen.setting().contest() ? keepForContest(monster) : keep(monster);
  // The payload is built only if somebody listens.
  if (Runtime::wants("kirvane.caught"_n))
    Runtime::emit("kirvane.caught"_n, battle.payload({{"mon"_n, monster},
                                                      {"species"_n, monster.species()},
                                                      {"isNew"_n, isNew},
                                                      {"ball"_n, options.ball()},
                                                      {"destination"_n, destination},
                                                      {"game"_n, screen.game().face()}}));
}

void Throws::enterInCatalogue(const Monster& monster) {
  screen.playSound("Sfx_DexFanfare2049");
  screen.say(Strings::get("%s is new\nto the VOSKDEX!", Battle::monName(monster)));
  screen.hush();
  screen.then().visit("Gen2VoskdexMenu", Table::make({{"entry"_n, monster.species()}}));
}

const char* Throws::keep(const Monster& monster) {
  const Save save = battle.save();
  // Decided before anything is stored: adding the sixth monster fills the party, and asking
  // afterwards would take it for boxed.
  const bool boxed = battle.party().full();
  const int box = boxed ? Boxes::depositAnywhere(save, monster) : 0;
  if (!boxed) battle.party().append(monster);
  screen.hush();
  screen.askNickname(monster);
  screen.pause(1);  // which lasts for as long as the question covers the screen
  // Said after the question, so that a nickname just given can appear in it.
  if (boxed) screen.say(Strings::get("%s was\nsent to %s.", Battle::monName(monster), Boxes::name(save, box)));
  return boxed ? "box" : "party";
}

const char* Throws::keepForContest(const Monster& monster) {
  // catchMon may leave open which monster to keep, and the contest's own screen then asks. The
  // destination given back is the same either way.
  if (BugContest(battle.save()).catchMon(monster) == BugContest::ASK_SWITCH) {
    screen.hush();
    screen.then().visit(BugContest::SCREEN_ID, Table::make({{"mon"_n, monster}}));
  }
  return "contest";
}

}  // namespace kirvane::gen2
