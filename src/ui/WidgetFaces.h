#pragma once
#include "base/Value.h"

namespace kirvane {

// The tables that `mod.ui` lends. That of a widget is its class's own, with `new` added: what a mod replaces there
// holds for every widget of the class. Those of the font and the theme are only for calling and reading.
struct WidgetFaces {
  static Table menu();
  static Table listMenu();
  static Table choiceBox();
  static Table quantityBox();
  static Table namingScreen();
  static Table picBox();
  static Table textBox();
  static Table font();
  static Table theme();
};

}  // namespace kirvane
