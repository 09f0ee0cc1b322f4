#pragma once
#include "ui/opening/SpeechStage.h"
#include "ui/opening/SpeechSteps.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The professor's welcome to a new game, in which the player and the rival get their names. It runs a list of steps,
// which mods reshape through "intro.tobrin_speech.build" and follow through the events "intro.tobrin_speech.started",
// ".step", ".answered" and ".finished". Each step waits for a screen that it has pushed, or for the stage.
//
// Mods are handed the speech itself, so it calls its own operations through the face, where they may be replaced.
class TobrinSpeech : public Widget {
 public:
  TobrinSpeech(Game& game, const Value& onDone);
  void enter(const Values&) override;
  void exit() override { over_ = true; }
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override { return pageColors(game); }

  const SpeechStage& stage() const { return stage_; }

  static const ObjectClass& type();

 private:
  static Values resolvePic(const Table& game, const Value& descriptor, const Value& speech);
  SpeechStep current() const { return SpeechStep(get("current"_n)); }
  Function thenAdvance() { return boundTo(*this, &TobrinSpeech::advance); }
  void emit(const Name& event, std::initializer_list<std::pair<Name, Value>> fields) const;

  void buildSteps();
  void advance();
  void runStep(const SpeechStep& step);
  void runFunction();
  void finish();

  // Picture, reveal and cry, and then what the step's kind does.
  void present();
  void presented();
  void applyPic(const SpeechStep& step);
  void afterReveal(const SpeechStep& step, const Value& next);
  void runCry(const SpeechStep& step);
  void revealPic(const std::string& kind, const Value& next);
  void slidePic(int direction, const Value& onDone, int delay = 0);

  std::string stepText(const SpeechStep& step) const;
  Table lastPageLines(const std::string& key) const;
  void say(const std::string& key, const Value& next);
  void sayText(const std::string& text, const Value& next, const Table& options = {});
  void sayAndStay(const std::string& words);
  void flashAway();
  void closeHoldBox();
  void closeAndAdvance();

  void showDemo();
  void introduceDemo();
  void shrink();
  void askName();
  void named(const std::string& name, bool typed);
  void offerChoices();
  void chosen(int index, const Value& label);
  void answeredYesNo(bool yes);
  void recordAnswer(const SpeechStep& step, int index, const Value& label, const Value& value);

  SpeechPictures pictures_;
  SpeechStage stage_;
  bool over_ = false;  // finished or cut short; a mod may still hold a way to go on
};

}  // namespace kirvane
