#pragma once
#include <memory>

#include "battle/records/Course.h"
#include "battle/records/Cursors.h"
#include "battle/records/Lineup.h"
#include "battle/records/QueueState.h"
#include "battle/records/Scenery.h"
#include "battle/records/Tally.h"
#include "battle/records/TextWindow.h"
#include "battle/records/TurnAction.h"
#include "battle/records/Variant.h"
#include "kirvane/Save.h"
#include "kirvane/rules/BattleBasics.h"
#include "save/Options.h"
#include "ui/field/bag/RunningBattle.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

class BallThrows;
class BattleActions;
class BattleEnding;
class BattleMenus;
class BattleMoves;
class BattleOpening;
class BattleQueue;
class BattleRules;
class BattleTurn;
class BattleTyping;
class BattleVoice;
class Captures;
class CatchDemo;
class Disguise;
class ExpAward;
class Faints;
class HpDrain;
class Mimic;
class Presentation;
class QueueRunner;
class Replacements;
class Residuals;
class Running;
class SafariTurns;

// The screen of a first-generation battle. It keeps entry, exit and the phases; each subject has a class of its own
// (README.md), and all state lies in the face. Whoever starts one builds it, sets `onFinish`, and pushes it:
//
//   const auto battle = BattleState::newWild(game, "PECKIT", 3);
//   battle->course().onFinish(callback);
//   game.stack().push(battle);
//
// Link and online battles derive from it. What they replace is virtual here, and always called through the battle.
class BattleState : public Widget, public RunningBattle {
 public:
  // These raise Error for a species, class or party that the dataset lacks, and for a party without monsters.
  static Held<BattleState> newWild(Game& game, const std::string& species, int level, bool hooked = false);
  // A wild one made the catch demo, for which the player needs no party.
  static Held<BattleState> newDemo(Game& game, const std::string& species, int level,
                                   const std::optional<std::string>& thrower = {}, bool fails = false);
  static Held<BattleState> newTrainer(Game& game, const std::string& oppClass, int partyIndex = 1,
                                      const Value& playerPartyIndices = {});
  // Nobody fights in it yet and no rule runs: its owner fills the lineup and plays the queue.
  static Held<BattleState> newPresentation(Game& game);
  // Only the player's battler with a save has badges.
  static Battler makeBattler(const Table& data, const Monster& mon, bool isPlayer, const Table& save = {});

  // One at most, between `newWild` and the push.
  void makeGhost();
  void makeUnveiledGhost();
  void makeOldManDemo(const std::optional<std::string>& thrower = {}, bool fails = false);
  void makeSafari(const Table& safariGame);

  explicit BattleState(Game& game, bool presentationOnly = false, const ObjectClass& type = BattleState::type());
  ~BattleState() override;
  static const ObjectClass& type();

  void enter(const Values&) override;
  void exit() override;
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game&) override;
  void tickFx();  // the picture's clock, for whoever skips the rest of a step
  // For a battle whose player answers someone else than the rules, in the phase "onlineMenu". `list` is where a menu of
  // four rows has room; a notice takes the lines of a message.
  virtual void drawOnlineMenu(const TileBox& list) const;
  virtual bool fitsWideLayout() const { return true; }

  virtual void resolveTurn(const TurnAction& playerAction);
  virtual void resolveSwitch(const Monster& newMon);
  virtual void openParty();
  virtual void openItems();
  virtual void tryRun();
  virtual void playerMonFainted();
  virtual void enemyMonFainted();
  virtual void finish();

  // As the bag knows it.
  void revived(const Monster& member) override { tally().participates(member, true); }
  std::optional<std::string> ballRefusal() const override;
  void throwBall(const std::string& ball) override;
  void itemUsed(const std::vector<std::string>& messages) override;
  void escapeByDoll() override;

  // Its fields, by subject.
  BattleBasics basics() const { return BattleBasics(face()); }  // what the rules read
  Course course() const { return Course(face()); }
  Lineup lineup() const { return Lineup(face()); }
  Variant variant() const { return Variant(face()); }
  Tally tally() const { return Tally(face()); }
  Cursors cursors() const { return Cursors(face()); }
  QueueState queueState() const { return QueueState(face()); }
  TextWindow textWindow() const { return TextWindow(face()); }
  Scenery scenery() const { return Scenery(face()); }

  Battler player() const { return lineup().player(); }
  Battler enemy() const { return lineup().enemy(); }
  Party playerPartyView() const;   // those who may fight
  std::string battleKind() const;  // tells ghost, safari and demo from other wild battles
  BattleSide sideOf(const Battler& battler) const;
  void syncSides();

  using Widget::game;
  using Widget::held;
  using Widget::pressed;
  using Widget::pressedAOrB;
  Table data() const { return Table(get("data"_n)); }
  Save save() const;
  Ruleset ruleset() const { return Ruleset(get("ruleset"_n)); }
  void ruleset(const Ruleset& rules) { set("ruleset"_n, rules); }
  bool animationsOn() const { return Options::of(save()).animations(); }
  std::string romText(const std::string& label, std::string_view fallback, const Values& values = {}) const;

  // Every draw of a battle goes through its `rng`, which link play replaces. Both bounds are included.
  Rng rng() const { return Rng(get("rng"_n)); }
  int roll(int lowest, int highest) const { return rng()(lowest, highest); }

  // Code of ours as a callback that keeps the battle alive, and is freed together with it.
  Function bound(Function::Native run) const;

  // Its parts.
  Presentation& presentation() const;
  BattleQueue& queue() const;
  QueueRunner& runner() const;
  BattleTyping& typing() const;
  HpDrain& drain() const;
  BattleVoice& voice() const;
  BattleOpening& opening() const;
  Disguise& disguise() const;
  Replacements& replacements() const;
  BattleMenus& menus() const;
  Mimic& mimic() const;
  BattleRules& rules() const;
  BattleTurn& turn() const;
  Residuals& residuals() const;
  BattleActions& actions() const;
  BattleMoves& moves() const;
  Faints& faints() const;
  ExpAward& award() const;
  Running& running() const;
  BallThrows& balls() const;
  Captures& captures() const;
  SafariTurns& safari() const;
  CatchDemo& demo() const;
  BattleEnding& ending() const;

 private:
  struct Parts;
  void playQueue();
  void stepMenu();
  void forgetMenuCursors();
  void takeFirstHealthy();
  void meetWild(const std::string& species, int level, bool hooked);

  Table save_;  // what is won here is never that of another game, which a mod may begin meanwhile
  std::unique_ptr<Parts> parts_;
};

}  // namespace kirvane
