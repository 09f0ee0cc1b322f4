#pragma once
#include "base/Method.h"

namespace kirvane {

class Input;
class OnlineSession;
class Overworld;
class Renderer;
class StateStack;

// The running game as every room sees it: the services that make it up, and what any of them may ask of the whole.
// Mods hold its face, with the fields data, save, stack and input, and in the first generation renderer and overworld.
// The rooms that create the services derive their game from this class, one for each generation.
class Game : public Object {
 public:
  // Each is there from its step of the boot on.
  StateStack& stack() const { return *stack_; }
  Input& input() const { return *input_; }
  Renderer& renderer() const { return *renderer_; }
  Overworld& overworld() const { return *overworld_; }
  bool hasRenderer() const { return renderer_; }
  // Null offline, and until the server has let the player in. No mod is ever handed it.
  OnlineSession* online() const;
  void setOnline(OnlineSession* session) { online_ = session; }  // null ends it

  // The very records that mods read: look them up again after anything that may replace them, such as a new game.
  Table data() const { return face().table("data"_n); }
  Table save() const { return face().table("save"_n); }
  Table options() const { return save().table("options"_n); }

  virtual int generation() const = 0;
  virtual void startNewGame(const Table& options) = 0;
  virtual void returnToTitle() = 0;
  virtual void returnToOpening() { returnToTitle(); }  // by way of what is shown before the title
  // Writes the progress save; false when it failed or was refused. Shows nothing.
  virtual bool writeSave() = 0;
  virtual bool writeOptions() = 0;
  virtual void applyOptions() = 0;
  virtual void restartWithMods() = 0;

 protected:
  explicit Game(const ObjectClass& type) : Object(type) {}
  StateStack* stack_ = nullptr;
  Input* input_ = nullptr;
  Renderer* renderer_ = nullptr;
  Overworld* overworld_ = nullptr;

 private:
  OnlineSession* online_ = nullptr;
};

}  // namespace kirvane
