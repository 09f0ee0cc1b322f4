#pragma once
#include "core/Strings.h"
#include "launcher/Launcher.h"
#include "launcher/kit/Column.h"
#include "launcher/kit/Pointer.h"
#include "launcher/view/Cartridges.h"

namespace kirvane::launcher {

using kit::Align, kit::Card, kit::Column, kit::Font, kit::Kind, kit::Rgb, kit::Theme;
namespace PAL = kit::PAL;

struct Button {
  std::string key, label;
  Action action;
  Kind kind = Kind::plain;
  bool enabled = true;
  bool aside = false;      // see ActionQueue
  std::string otherLabel;  // which it may come to show: it is as wide as the wider, so that nothing moves then
};
using Buttons = std::vector<Button>;

struct Caption {
  std::string text;
  Rgb color;
  bool pending = false;  // in a line of segments, a turning dot stands before it
};

// Paints the launcher from its state, once a frame and from the bottom up: header, panel, footer, at most one modal,
// the loader. It never acts while it draws: every control queues an action. The panels and modals are the functions of
// Panels.h; here is what they are made of.
class View {
 public:
  explicit View(Launcher& launcher);
  void prepare();  // loads the pictures that the next draw needs
  void draw();
  void detach();
  void openKeyboardForShownField();

  void queue(const std::string& key, Action action, bool aside = false);
  void btn(const Rect& rect, const Button& button, kit::ButtonLook look = {});
  double widthOf(const Button& button);
  double widthOf(const Buttons& buttons);  // side by side
  void stack(Column& column, const Buttons& buttons);
  void sideBySide(Column& column, const Buttons& buttons);  // equally wide, or stacked where that is too narrow
  void flow(Column& column, const Buttons& buttons, Align align = Align::right, double height = 0);  // wraps
  // Text on the left and buttons on the right; where that leaves the text too little, the buttons go below it.
  void withButtons(Column& column, const Column::Content& text, const Buttons& buttons, double leastText = 150);
  Button deleteButton(std::string key, const ActionQueue::Target& target, Action commit);
  Button closeButton(std::string key, Action close) {
    return {std::move(key), Strings::get("Close"), std::move(close)};
  }
  void textField(const Rect& rect, const TextField& field, bool toggles = true);
  void notice(Column& column, const Notice& notice);
  bool notices(Column& column, const std::string& place);   // false when there are none
  void failures(Column& column, const std::string& place);  // for a dialog that covers the place itself
  void tagged(const Rect& line, const Caption& name, const std::vector<Caption>& tags);  // the name is cut for them
  void segLine(Rect line, Font font, const std::vector<Caption>& segments);
  // The page of a list that is being looked at, and a pager under it when there are several.
  void paged(Column& column, const std::string& key, int items, int perPage, const std::function<void(int index)>& row);
  int rowsInDialog(double rowHeight, double taken, int most) const;  // `taken` is the designed height of all else
  void sheet(const std::string& key, const std::string& title, const Buttons& buttons, Action close);
  void betaTag(const Rect& rect) { kit.tag(rect, "BETA", PAL::yellow, true); }

  Launcher& app;
  kit::Kit kit;
  const kit::Metrics& m = kit.m;
  kit::Pointer pointer{kit};
  Cartridges cartridges{*this};
  kit::Picture logo, footerMark, gearIcon, modsIcon, findIcon, bugIcon;

 private:
  void drawPage();
  double drawPanel(double top, double height);
  void drawLoader(const Wait& wait);
  void drawPadCursor();
  void drawToast();
  void openKeyboard(const TextField& field);

  std::map<std::string, kit::Kit::Scroll> tabScroll_;
};

bool modalUp(Launcher& launcher);
bool resolverShows(Launcher& launcher);
void closeTopModal(Launcher& launcher);

}  // namespace kirvane::launcher
