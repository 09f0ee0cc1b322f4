// The seventh gym's six rooms. A right answer opens a room's shutter, and so does beating its guard.
#include <algorithm>

#include "core/Data.h"
#include "core/GameVersion.h"
#include "story/PlaceScripts.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// Block numbers: one for the open way, two for shut gates, chosen for each quiz in the table.
constexpr int OPEN_QUIZ_GATE = 0x0e, QUIZ_GATE_ACROSS = 0x54, QUIZ_GATE_ALONG = 0x5f;

// The numberings differ. Quiz 1 has guard object 3, flag EVENT_QUIZ_GATE_0_OPEN, line
// _QuizQuestion1Text and talk key TEXT_EMBERHOLM_GYM_TRAINER_2.
struct Quiz {
  int number;
  Cell machine;
  bool answer;
  int bx, by, closed;

  int guard() const { return number + 2; }  // his object
  std::string flag() const { return "EVENT_QUIZ_GATE_" + std::to_string(number - 1) + "_OPEN"; }
  std::string line(const std::string& kind) const { return "_Quiz" + kind + std::to_string(number) + "Text"; }
  // Asks the save by key, so it needs no guard entity on the map.
  bool guardIsBeaten(const Scene& scene) const {
    return scene.save().defeatedTrainers().get("EMBERHOLM_GYM_obj_" + std::to_string(guard())).truthy();
  }
};

const Quiz QUIZZES[] = {
    {1, {15, 7}, true, 9, 3, QUIZ_GATE_ACROSS}, {2, {10, 1}, false, 6, 3, QUIZ_GATE_ACROSS},
    {3, {9, 7}, false, 6, 6, QUIZ_GATE_ACROSS}, {4, {9, 13}, false, 3, 8, QUIZ_GATE_ALONG},
    {5, {1, 13}, true, 2, 6, QUIZ_GATE_ACROSS}, {6, {1, 7}, false, 2, 3, QUIZ_GATE_ACROSS},
};

// Either sign of success opens a gate, so one whose guard is recorded as beaten is open even if
// its flag was not set.
void setQuizGates(Scene& scene) {
  for (const Quiz& quiz : QUIZZES) {
    const bool open = scene.flag(quiz.flag()) || quiz.guardIsBeaten(scene);
    scene.world().replaceBlock(quiz.bx, quiz.by, open ? OPEN_QUIZ_GATE : quiz.closed);
  }
}

// The early return keeps the door sound to the first opening.
void unlockQuizGate(Scene& scene, const Quiz& quiz) {
  if (scene.flag(quiz.flag())) return;
  scene.setFlag(quiz.flag());
  scene.sound("Door_In");
}

// The victory hook isn't told who lost, so it goes through all the guards. Gates opened earlier
// stay silent.
void openGatesOfTheBeaten(Scene& scene) {
  for (const Quiz& quiz : QUIZZES)
    if (quiz.guardIsBeaten(scene)) unlockQuizGate(scene, quiz);
  setQuizGates(scene);
}

bool askQuiz(Scene& scene, Cell faced) {
  const Quiz* quiz = std::ranges::find(QUIZZES, faced, &Quiz::machine);
  // quiz may be the end of the array, so this test must come before it is followed.
  if (scene.player().facing() != Direction::up || quiz == std::end(QUIZZES)) return false;
  scene.say("_QuizIntroText");
  // No can be the right answer, as in quiz 2, whose answer is false.
  if (scene.ask(quiz->line("Question")) == quiz->answer) {
    scene.say("_QuizRightText", Table::make({{"preSound"_n, TextBox::soundPlayer(scene.game(), "Get_Item1")}}));
    unlockQuizGate(scene, *quiz);
    setQuizGates(scene);
    return true;
  }
  scene.sound("Denied");
  scene.say("_QuizWrongText");
  // A wrong answer brings on the guard if he is there and unbeaten. The gate stays as it was, and
  // the question can be asked again.
  const Entity guard = scene.world().npcByIndex(quiz->guard());
  if (!guard.absent() && !scene.world().trainerDefeated(guard)) scene.engage(guard);
  return true;
}

// In the Corsel edition he only lectures until his gate's flag is set or he is beaten. A right
// answer doesn't count as beating him, so he can still be fought afterwards.
void quizGuard(Scene& scene, const Quiz& quiz) {
  const bool beaten = scene.world().trainerDefeated(scene.npc());
  if (GameVersion::isCorsel() && !beaten && !scene.flag(quiz.flag())) return scene.say(quiz.line("Lecture"));
  scene.facePlayer(scene.npc());
  if (!beaten) return void(scene.engage(scene.npc()));
  scene.say(Data(scene.data()).trainerHeader(scene.world().map().label(), quiz.guard()).get("after"_n).text("..."));
}

}  // namespace

void addQuizGym() {
  PlaceScripts gym("EMBERHOLM_GYM");
  gym.onEnter(setQuizGates).onCheckpoint(setQuizGates).onVictory(openGatesOfTheBeaten).onInteract(askQuiz);
  // The talks refer to entries of QUIZZES, which lasts as long as the program.
  for (const Quiz& quiz : QUIZZES)
    gym.talk("TEXT_EMBERHOLM_GYM_TRAINER_" + std::to_string(quiz.number + 1),
             [&quiz](Scene& scene) { quizGuard(scene, quiz); });
}

}  // namespace kirvane
