// The credits have something plainer for whatever of this a cartridge lacks.
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

// Collects the border, the closing picture, the scenes and the palettes of the credits, each
// looked up by its symbol first. A missing symbol leaves its keys out of the table, and the table
// is written even so.
void extractCredits(const RomExtractorGen2& in) {
  constexpr int BORDER_TILES = 9, THE_END_WIDE = 8, SCENE_SIDE = 4;
  const auto listed = in.manifest().creditsScenes();
  // One step for each listed scene, and three more for the border, the closing picture and the
  // end. Four scenes make 7 steps.
  const int steps = count(listed) + 3;
  int step = 0;
  Table out = moduleFrom("ROM:CreditsBorderGFX + Credits<Mon>GFX + TheEndGFX + CreditsPalettes");
  if (in.hasSymbol("CreditsBorderGFX"))
    add(out, {{"border"_n, copySheet(in, "CreditsBorderGFX", {"credits/border.png", BORDER_TILES, BORDER_TILES})},
              {"borderTiles"_n, BORDER_TILES},
              {"borderTopTile"_n, 5},
              {"borderBottomTile"_n, 1},
              {"borderFillTile"_n, 9}});
  in.tick(++step, steps);
  if (in.hasSymbol("TheEndGFX"))
    add(out, {{"theEnd"_n, copySheet(in, "TheEndGFX", {"credits/theend.png", THE_END_WIDE, 2 * THE_END_WIDE})},
              {"theEndX"_n, 6},
              {"theEndY"_n, 8},
              {"theEndWidth"_n, THE_END_WIDE}});
  in.tick(++step, steps);

  Table scenes = Table::make();
  for (const Manifest::CreditsScene& scene : listed) {
    // The frames lie one below another in a sheet four tiles wide: four frames make 4 x 4 x 4 = 64
    // tiles.
    const Sheet sheet{"credits/" + lowerCase(scene.species()) + ".png", SCENE_SIDE,
                      scene.frames() * SCENE_SIDE * SCENE_SIDE};
    if (in.hasSymbol(scene.label()))
      scenes.append(Table::make({{"species"_n, scene.species()},
                                 {"image"_n, copySheet(in, scene.label(), sheet)},
                                 {"frames"_n, scene.frames()},
                                 {"width"_n, 8 * SCENE_SIDE},
                                 {"height"_n, 8 * SCENE_SIDE}}));
    // Outside the test, so that a scene without its symbol still counts as a step.
    in.tick(++step, steps);
  }
  // An empty list passes this comparison too, 0 against 0, which is the case unlessEmpty is there
  // for.
  if (scenes.length() == count(listed)) out.set("scenes"_n, unlessEmpty(scenes));  // all of them, or none
  if (in.hasSymbol("CreditsPalettes")) out.set("palettes"_n, palettes(in, in.symbol("CreditsPalettes"), 6));
  in.write("credits", out);
  in.tick(steps, steps);
}

}  // namespace kirvane::gen2::stages
