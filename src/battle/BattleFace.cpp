// What mods call on a battle, and how their arguments are read. What they ask of its picture is in
// picture/PresentationFace.cpp.
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/flow/BallThrows.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/BattleOpening.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Captures.h"
#include "battle/flow/Disguise.h"
#include "battle/flow/ExpAward.h"
#include "battle/flow/Faints.h"
#include "battle/flow/Mimic.h"
#include "battle/flow/Replacements.h"
#include "battle/flow/Residuals.h"
#include "battle/flow/Running.h"
#include "battle/flow/SafariTurns.h"
#include "battle/moves/BattleActions.h"
#include "battle/moves/BattleMoves.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "battle/queue/BattleTyping.h"
#include "battle/queue/QueueRunner.h"
#include "core/Game.h"
#include "kirvane/rules/BattleLines.h"
#include "ui/field/growth/StatBox.h"

namespace kirvane {

namespace {

// An argument as a member function takes it.
template <class T>
T argumentAs(const Value& given) {
  // The two optional types are read by kind, so nil or an argument of another kind becomes nullopt
  // and the member can tell it from a real 0 or an empty text. Other types are left to fromValue.
  if constexpr (std::is_same_v<T, std::optional<int>>) {
    return given.kind() == Kind::number ? T(given.integer()) : std::nullopt;
  } else if constexpr (std::is_same_v<T, std::optional<std::string>>) {
    return given.kind() == Kind::text ? T(given.text()) : std::nullopt;
  } else {
    return fromValue<T>(given);
  }
}

// What a member function gives, as mods get it. A refusal is nil and its reason.
template <class T>
Values answerOf(const T& result) {
  // The branch is chosen by type at compile time and the others are dropped for that T, so a type
  // without answer() is no error. A type that has answer() lays out its values itself; what is
  // left goes through argumentsOf.
  if constexpr (std::is_same_v<T, Result<void>>)
    return result ? Values{true} : Values{{}, result.message()};
  else if constexpr (requires { result.answer(); })
    return result.answer();
  else
    return argumentsOf(result);
}

// Given holds the parameter types as the member declares them, and the index sequence pairs them
// with the arguments by position. For a const std::string& and a std::optional<int> that gives
// argumentAs<std::string>(given[0]) and argumentAs<std::optional<int>>(given[1]). Arguments beyond
// the last parameter are not looked at.
template <class... Given, class Run>
Values callOnce(const Values& given, Run run) {
  return [&]<size_t... At>(std::index_sequence<At...>)->Values {
    // A void call has no result to hand to answerOf, so it gets a branch of its own and returns no
    // values. decay_t strips const and reference, because argumentAs has to return a value and not
    // a reference to one.
    if constexpr (std::is_void_v<std::invoke_result_t<Run, std::decay_t<Given>...>>) {
      run(argumentAs<std::decay_t<Given>>(given[At])...);
      return {};
    } else {
      return answerOf(run(argumentAs<std::decay_t<Given>>(given[At])...));
    }
  }
  (std::index_sequence_for<Given...>{});
}

// A member of one of the battle's parts: on(&Battle::queue, &BattleQueue::say).
template <class Part, class Answer, class... Given>
ObjectClass::Method on(Part& (BattleState::*part)() const, Answer (Part::*member)(Given...)) {
  // Only the two member pointers are captured. The part is fetched from the battle at each call,
  // so one entry in the class serves every battle. The static_cast takes for granted that the
  // object is a BattleState, so use this for that class only.
  return [=](Object& battle, const Values& given) {
    Part& subject = (static_cast<BattleState&>(battle).*part)();
    // The arguments were made for this call alone, so they are moved into the member instead of
    // being copied once more.
    return callOnce<Given...>(given, [&](auto... each) { return (subject.*member)(std::move(each)...); });
  };
}
// const is part of a member pointer's type, so the template above does not match const members and
// they need this one.
template <class Part, class Answer, class... Given>
ObjectClass::Method on(Part& (BattleState::*part)() const, Answer (Part::*member)(Given...) const) {
  return [=](Object& battle, const Values& given) {
    const Part& subject = (static_cast<BattleState&>(battle).*part)();
    return callOnce<Given...>(given, [&](auto... each) { return (subject.*member)(std::move(each)...); });
  };
}

// For entries that on cannot express, such as static functions, arguments to be wrapped in a
// Function or Table, and lists of any length. run gets the battle and all arguments unread and
// picks what it needs. It may return nothing, as act does, or a value, as romText does.
template <class Run>
ObjectClass::Method onBattle(Run run) {
  return [run](Object& battle, const Values& given) {
    return callWith<Values>(given, [&](const Values& all) { return run(static_cast<BattleState&>(battle), all); });
  };
}

Values argumentsAfter(const Values& given, size_t count) {
  // Taking the smaller number keeps the start from passing the end. With a count of 2, five
  // arguments leave the last three, and one or two leave an empty list.
  return Values(given.begin() + std::min(count, given.size()), given.end());
}

Game& gameIn(const Value& face) {
  Game* game = objectOf<Game>(face);
  // Throwing here means that the functions below get a reference they can use at once and need no
  // test of their own.
  if (!game) throw Error("a battle needs the game");
  return *game;
}

// They belong to the class, and are called without a battle.
void addBattleFunctions(const Table& methods) {
  using Given = const Values&;
  // There is no battle in front of the arguments, so given[0] is already the first one the
  // function needs: the game for most of these, a table for makeBattler and stampOT.
  const auto plain = [](auto run) { return Function([run](Given given) { return callWith<Values>(given, run); }); };
  const Function statBox =
      plain([](Given given) { return Held<StatBox>::make(gameIn(given[0]), Monster(given[1]), given[2]).face(); });
  with(methods,
       {{"newWild"_n, plain([](Given given) {
           // Only hooked is read from the fourth argument, and newWild gets it as a plain bool.
           // Mods receive the face of the new battle, not the C++ object.
           const bool hooked = Table(given[3]).get("hooked"_n).truthy();
           return BattleState::newWild(gameIn(given[0]), given[1].shown(), given[2].integer(1), hooked).face();
         })},
        {"newTrainer"_n, plain([](Given given) {
           // The list is passed on unread, so newTrainer has to cope with whatever kind of value
           // it is, or with none.
           const Value scope = Table(given[3]).get("playerPartyIndices"_n);
           return BattleState::newTrainer(gameIn(given[0]), given[1].shown(), given[2].integer(1), scope).face();
         })},
        {"newPresentation"_n, plain([](Given given) { return BattleState::newPresentation(gameIn(given[0])).face(); })},
        {"makeBattler"_n, plain([](Given given) {
           // This one needs no game, and its result is handed over as it is, without face().
           return BattleState::makeBattler(Table(given[0]), Monster(given[1]), given[2].truthy(), Table(given[3]));
         })},
        {"stampOT"_n, plain([](Given given) { stampOT(Table(given[0]), Monster(given[1])); })},
        {"markOwned"_n, plain([](Given given) { Save(gameIn(given[0]).save()).markOwned(given[1].shown()); })},
        {"StatBox"_n, Table::make({{"new"_n, statBox}})}});
}

}  // namespace

const ObjectClass& BattleState::type() {
  using B = BattleState;
  using Given = const Values&;
  // Built at the first call on each thread and kept from then on. The quoted names are what mods
  // call, so they must stay when a C++ member is renamed. An entry uses method for a member of
  // BattleState, on for a member of one of its parts, and onBattle where the arguments are read by
  // hand.
  static thread_local const ObjectClass shown(
      {// The battle itself.
       {"makeGhost"_n, method(&B::makeGhost)},
       {"makeUnveiledGhost"_n, method(&B::makeUnveiledGhost)},
       {"makeOldManDemo"_n, onBattle([](B& battle, Given given) {
          // argumentAs keeps a missing first argument apart from an empty text, which a plain
          // text() could not express as a nullopt.
          battle.makeOldManDemo(argumentAs<std::optional<std::string>>(given[0]), given[1].truthy());
        })},
       {"makeSafari"_n, method(&B::makeSafari)},
       {"queueScopeReveal"_n, on(&B::disguise, &Disguise::queueScopeReveal)},
       {"resumeCheckpoint"_n, on(&B::opening, &BattleOpening::resumeCheckpoint)},
       {"tickFx"_n, method(&B::tickFx)},
       {"finish"_n, method(&B::finish)},
       {"battleKind"_n, method(&B::battleKind)},
       {"playerPartyView"_n, method(&B::playerPartyView)},
       {"sideOf"_n, method(&B::sideOf)},
       {"syncSides"_n, method(&B::syncSides)},
       {"animationsOn"_n, method(&B::animationsOn)},
       {"speciesSprite"_n, onBattle([](B& battle, Given given) {
          // The function is static and wants the battle's data, so there is no part to fetch it
          // from.
          return BattlePictures::speciesSprite(battle.data(), given[0].text(), given[1].truthy());
        })},
       {"romText"_n, onBattle([](B& battle, Given given) {
          // Two arguments are fixed and the rest travels on as one list: of four arguments, the
          // last two end up in it.
          return battle.romText(given[0].text(), given[1].text(), argumentsAfter(given, 2));
        })},

       // Its queue.
       {"say"_n, on(&B::queue, &BattleQueue::say)},
       {"sayAuto"_n, on(&B::queue, &BattleQueue::sayAuto)},
       {"sayChoice"_n, on(&B::queue, &BattleQueue::sayChoice)},
       {"act"_n, onBattle([](B& battle, Given given) { battle.queue().act(Function(given[0])); })},
       {"ui"_n, onBattle([](B& battle, Given given) { battle.queue().ui(Function(given[0])); })},
       {"sayNext"_n, on(&B::queue, &BattleQueue::sayNext)},
       {"sayNextAuto"_n, on(&B::queue, &BattleQueue::sayNextAuto)},
       {"sayNextWaitSfx"_n, onBattle([](B& battle, Given given) {
          battle.queue().insert(QueueRow::ofSoundedText(given[0].text(), given[1]));
        })},
       {"actNext"_n, onBattle([](B& battle, Given given) { battle.queue().actNext(Function(given[0])); })},
       {"uiNext"_n, onBattle([](B& battle, Given given) {
          battle.queue().uiNext(Function(given[0]), Table(given[1]), given[2].isTrue());
        })},
       {"waitNext"_n, on(&B::queue, &BattleQueue::waitNext)},
       {"waitSfxNext"_n, onBattle([](B& battle, Given given) { battle.queue().waitSfxNext(given[0]); })},
       {"drainNext"_n, on(&B::queue, &BattleQueue::drainNext)},
       {"animNext"_n, on(&B::queue, &BattleQueue::animNext)},
       {"animBeforeMove"_n, on(&B::queue, &BattleQueue::animBeforeMove)},
       {"cancelMoveAnim"_n, on(&B::queue, &BattleQueue::cancelMoveAnim)},
       {"buildScreen"_n, onBattle([](B& battle, Given given) {
          // As with romText, but here the list begins with the second argument.
          return battle.queue().buildScreen(given[0].text(), argumentsAfter(given, 1));
        })},
       {"updateQueue"_n, on(&B::runner, &QueueRunner::updateQueue)},
       {"visibleText"_n, on(&B::typing, &BattleTyping::visibleText)},

       // Its voice.
       {"sendOutText"_n, on(&B::voice, &BattleVoice::sendOutText)},
       {"withdrawText"_n, on(&B::voice, &BattleVoice::withdrawText)},
       {"playEntranceCry"_n, on(&B::voice, &BattleVoice::playEntranceCry)},
       {"computeMusicKind"_n, on(&B::voice, &BattleVoice::computeMusicKind)},
       {"playBattleTheme"_n, on(&B::voice, &BattleVoice::playBattleTheme)},
       {"playVictoryMusic"_n, on(&B::voice, &BattleVoice::playVictoryMusic)},

       // The player's decision.
       {"chooseMenu"_n, on(&B::menus, &BattleMenus::chooseMenu)},
       {"chooseMove"_n, on(&B::menus, &BattleMenus::chooseMove)},
       {"cancelMove"_n, on(&B::menus, &BattleMenus::cancelMove)},
       {"chooseSafari"_n, on(&B::menus, &BattleMenus::chooseSafari)},
       {"chooseMimic"_n, on(&B::mimic, &Mimic::chooseMimic)},
       {"swapMoves"_n, on(&B::menus, &BattleMenus::swapMoves)},
       {"vrPointerEnabled"_n, on(&B::menus, &BattleMenus::vrPointerEnabled)},
       {"onVRPointer"_n, on(&B::menus, &BattleMenus::onVRPointer)},
       {"menuLockedAction"_n,
        onBattle([](B&, Given given) { return BattleMenus::menuLockedAction(Battler(given[0])); })},
       {"fightLockedAction"_n, on(&B::menus, &BattleMenus::fightLockedAction)},
       {"lockedAction"_n, on(&B::menus, &BattleMenus::lockedAction)},
       {"playerHasPP"_n, on(&B::menus, &BattleMenus::playerHasPP)},
       {"openParty"_n, method(&B::openParty)},
       {"openReplacementMenu"_n, on(&B::replacements, &Replacements::openReplacementMenu)},
       {"openItems"_n, method(&B::openItems)},
       {"itemUsed"_n, onBattle([](B& battle, Given given) { battle.itemUsed(linesOf(given[0])); })},
       {"tryRun"_n, method(&B::tryRun)},
       {"runRoll"_n, on(&B::running, &Running::runRoll)},
       {"runRollVanilla"_n, on(&B::running, &Running::runRollVanilla)},

       // A turn.
       {"resolveTurn"_n, method(&B::resolveTurn)},
       {"resolveSwitch"_n, method(&B::resolveSwitch)},
       {"enemyAction"_n, on(&B::turn, &BattleTurn::enemyAction)},
       {"vanillaEnemyAction"_n, on(&B::turn, &BattleTurn::vanillaEnemyAction)},
       {"aiUsesFor"_n, on(&B::turn, &BattleTurn::aiUsesFor)},
       {"endOfTurn"_n, on(&B::turn, &BattleTurn::endOfTurn)},
       {"executeAction"_n, on(&B::actions, &BattleActions::executeAction)},
       {"clearVolatiles"_n, on(&B::actions, &BattleActions::clearVolatiles)},
       {"performMove"_n, on(&B::moves, &BattleMoves::performMove)},
       {"applyDamage"_n, on(&B::moves, &BattleMoves::applyDamage)},
       {"residualFor"_n, on(&B::residuals, &Residuals::residualFor)},
       {"queueResidual"_n, on(&B::residuals, &Residuals::queueResidual)},
       {"tickTokens"_n, on(&B::residuals, &Residuals::tickTokens)},
       {"restoreMimicked"_n, on(&B::mimic, &Mimic::restoreMimicked)},

       // The rules.
       {"moveDef"_n, on(&B::rules, &BattleRules::moveDef)},
       {"effectRecord"_n, on(&B::rules, &BattleRules::effectRecord)},
       {"ballDef"_n, on(&B::rules, &BattleRules::ballDef)},
       {"statusLabel"_n, on(&B::rules, &BattleRules::statusLabel)},
       {"accuracyRoll"_n, on(&B::rules, &BattleRules::accuracyRoll)},
       {"computeDamage"_n, on(&B::rules, &BattleRules::computeDamage)},
       {"catchAttempt"_n, on(&B::rules, &BattleRules::catchAttempt)},
       {"catchChance"_n, on(&B::rules, &BattleRules::catchChance)},

       // Faints and experience.
       {"onFaint"_n, on(&B::faints, &Faints::onFaint)},
       {"playerMonFainted"_n, method(&B::playerMonFainted)},
       {"enemyMonFainted"_n, method(&B::enemyMonFainted)},
       {"currentMapId"_n, on(&B::faints, &Faints::currentMapId)},
       {"isTobrinsLabStarterRival"_n, on(&B::faints, &Faints::isTobrinsLabStarterRival)},
       {"battleStyle"_n, on(&B::replacements, &Replacements::battleStyle)},
       {"markParticipant"_n, on(&B::replacements, &Replacements::markParticipant)},
       {"awardExp"_n, on(&B::award, &ExpAward::awardExp)},
       {"learnMove"_n, on(&B::award, &ExpAward::learnMove)},

       // Balls.
       {"throwBall"_n, method(&B::throwBall)},
       {"ballChain"_n, on(&B::balls, &BallThrows::ballChain)},
       {"tossAnimFor"_n, on(&B::balls, &BallThrows::tossAnimFor)},
       {"ballFlicker"_n, on(&B::balls, &BallThrows::ballFlicker)},
       {"ballMissMessage"_n, on(&B::balls, &BallThrows::ballMissMessage)},
       {"storeCaughtMon"_n, on(&B::captures, &Captures::storeCaughtMon)},
       {"offerNickname"_n, on(&B::captures, &Captures::offerNickname)},
       {"askNicknameUI"_n, on(&B::captures, &Captures::askNicknameUI)},
       {"safariAction"_n, on(&B::safari, &SafariTurns::safariAction)},
       {"safariEnemyTurn"_n, on(&B::safari, &SafariTurns::safariEnemyTurn)}},
      &Presentation::type());
  // This test runs at every call, and newWild stands for the whole group: while it is present
  // nothing is added, so a function that was replaced in the table stays replaced. newWild must
  // remain among those that addBattleFunctions sets, or the group would be written again each
  // time.
  if (shown.methods().get("newWild"_n).absent()) addBattleFunctions(shown.methods());
  return shown;
}

}  // namespace kirvane
