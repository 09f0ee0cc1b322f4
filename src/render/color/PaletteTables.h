#pragma once
#include "base/Value.h"

namespace kirvane {

// The palette tables that ship in the package's `data` folder. Each is read when it is first needed and then kept; one
// that is missing or damaged is absent from then on.
class PaletteTables {
 public:
  static Table collections();    // what the palette picker offers
  static Table gbcPack();        // the ADVANCED mode's named palettes, species and world colours
  static Table corselPack();     // the third edition's named palettes
  static Table gbcCorselPack();  // and what it adds to the world colours
  static void forget();          // when other files stand in for the package
};

}  // namespace kirvane
