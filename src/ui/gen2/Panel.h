#pragma once
#include "map/gen2/Context.h"
#include "ui/gen2/Fit.h"
#include "ui/widgets/Widget.h"

namespace kirvane::gen2 {

class Dialogue;

// What the second generation's screens derive from. Each is made of the game and one record of options, is a row of
// BuiltInScreens.cpp, and draws in its own colours on 160 by 144 pixels. It calls its callbacks and stays on the stack:
// whoever pushed it pops it.
//
// A Panel leaves the map or the page below it in view.
class Panel : public Widget {
 protected:
  // Every option becomes a field of the face, which is where callbacks belong.
  Panel(Game& game, const Table& options, const ObjectClass& type = Screen::type());

  Context context() const { return Context(game()); }
  Data data() const { return context().data(); }
  Save save() const;  // the option `save`, or else the game's
  Values tell(const Name& callback, const Values& arguments = {}) const { return call(get(callback), arguments); }
  bool isOnTop() const;  // it has the buttons
  void play(const std::string& sound) const;
  void talk(std::function<void(Dialogue&)> body) const;  // over this screen, which lasts for as long as that does
};

// A screen that covers all below it, and the window around it.
class Page : public Panel {
 public:
  static bool fillSurround(double width, double height, const Color& wanted);  // false: the player has chosen another
  static const ObjectClass& type();

 protected:
  Page(Game& game, const Table& options, const ObjectClass& type = Page::type());

  // Of the surround, and of text boxes over the page. As it shows on screen: see GbcPalette::color.
  virtual Rgb paper() const;
  // In window units, before the page itself; `picture` is where that will lie. This one fills all with the paper.
  virtual void drawSurround(double width, double height, const Fit& picture);

 private:
  void drawWidescreen(double width, double height);
  Table paperColor() const;
};

// A box that only shows something. It has no `update`, so the world and its script go on beneath it.
class Overlay : public Panel {
 protected:
  Overlay(Game& game, const Table& options);
};

}  // namespace kirvane::gen2
