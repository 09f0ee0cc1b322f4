#pragma once
#include "app/game/Controls.h"
#include "app/game/Notice.h"
#include "app/game/Pointers.h"
#include "app/game/SaveSync.h"
#include "core/FixedStep.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "input/Input.h"
#include "input/touch/TouchControls.h"
#include "online/chat/Chat.h"

namespace kirvane {

class Hotkeys;
class Loader;

// A game of either generation, as the shell drives it, with all that both do alike. Between `load` and `reset` the
// shell calls it through its face, where mods may have wrapped what it does: update, draw, and an operation for each
// kind of event (app/GameEvents.h). That face has the fields of core/Game.h, and fixedStep, sessionStartedAt,
// speedOverride, audioAccum, touchControls, mods, modStatus, modPointers and capturePath.
class GameOwner : public Game {
 public:
  ~GameOwner() override;
  virtual void load(const Table& data) = 0;  // once; fills that record with the dataset. Raises what stops the boot.
  void reset();                              // also after a load that failed
  void restartWithMods() override;
  bool isDeveloper() const { return developer_; }

  virtual void softReset() = 0;
  virtual void forgetEnded() {}  // of what has ended in the last frame, before anything of the next one runs
  void adoptSave(Table save, bool seedBuckets = false) const;  // from now on it holds what mods store
  bool writeSave() override;
  bool writeOptions() override;

  // Attention.cpp
  void focus(bool focused);
  void visible(bool shown);
  void onResume();
  void recoverInput(const std::string& event, const Value& joystick);
  void joystickadded(const Value& joystick) { recoverInput("joystickadded", joystick); }
  void joystickremoved(const Value& joystick);

  // For its parts.
  virtual Hotkeys& hotkeys() = 0;
  virtual bool handsKeysTo(const Table& screen) const = 0;
  virtual bool takesPress(Point, int) { return false; }  // of the mouse's button or a finger, before mods hear of it
  Notice& notice() { return notice_; }
  online::Chat& chat() { return chat_; }
  const online::Chat& chat() const { return chat_; }

 protected:
  GameOwner(const ObjectClass& type, bool developer);
  static const ObjectClass& type();  // OwnerFace.cpp

  // It was started to go online. Then nothing is saved, and no mod runs but those that we have reviewed.
  virtual bool isOnlineLaunch() const { return false; }
  virtual void closeAuthority() {}  // ends its online session, if it has one

  // Steps of a boot.
  void startInput();
  void loadMods();
  void readLooksAndWords();
  void announceReady();
  void forgetMods();
  virtual void endOwnServices() = 0;

  // Steps of a frame.
  void stepInputOfMods(double seconds);
  void letGoOfButtons();
  void advanceRealTime(double realSeconds);  // what is heard and what eases into place

  // Steps of a save.
  Table activeMods() const;
  void announceCreated(bool atBoot);  // of the save that the face holds
  void stampMeta(Table save) const;
  void announceLoaded(const Table& modsDiff);
  virtual Table capturedSave() const = 0;  // the live one, with where the player is and which mods run
  virtual bool store(const Table& save) = 0;
  virtual bool storeOptions() = 0;

  Input ownInput_;
  TouchControls touchControls_;
  StateStack ownStack_;
  FixedStep fixedStep_;
  bool playing_ = false;  // otherwise the save is a blank one, or one that was given up
  std::unique_ptr<Loader> mods_;

 private:
  Notice notice_;
  online::Chat chat_{*this};
  Pointers pointers_{*this, touchControls_, chat_};
  Controls controls_{*this, pointers_, touchControls_};
  SaveSync saveSync_{*this, playing_};
  bool developer_;
};

// Shows mods an operation that a part of a game carries out: by(&Gen1Game::hotkeys_, &Gen1Hotkeys::zoomStep).
template <class Owner, class Part, class Base, class Answer, class... Given>
ObjectClass::Method by(Part Owner::*part, Answer (Base::*operation)(Given...)) {
  return [=](Object& game, const Values& arguments) {
    return callWith<Given...>(
        arguments, [&](const auto&... given) { return (static_cast<Owner&>(game).*part.*operation)(given...); });
  };
}

}  // namespace kirvane
