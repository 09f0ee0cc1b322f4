/*
 * Checks validate(), which repairs a loaded save in place against a data set and reports what it
 * did. Each test writes a save as a Lua literal, runs validate() with dataset() or a changed copy
 * of it, and compares the spelled-out tables with the expected ones. A second validate() on the
 * same save, with data that knows more, shows that what was set aside comes back. The saves are
 * declared const and still change, so const on a Save does not freeze its contents.
 */
#include "save/Validation.h"

#include "SaveFixture.h"
#include "kirvane/Kirvane.h"
#include "save/NewGame.h"

namespace kirvane {
namespace {

// Knows one species, one move, one item and two maps; any other id in these tests counts as
// unknown. Built anew at each call, so a test may add to its copy.
Table dataset() {
  return literal(R"({
    kirvane = {A = {baseStats = {hp = 45}, level1Moves = {'BUMP'}}}, moves = {BUMP = {pp = 35}}, items = {POTION = {}},
    maps = {OXAS_ATTIC = {width = 4, height = 4}, WISKET_TOWN = {width = 10, height = 9}},
    constants = {}, field = {boot = {}}})");
}

using Validation = SaveTest;

TEST_F(Validation, LeavesASoundSaveAsItIs) {
  const Save save = newGame({}, state);
  save.party().add(Kirvane::make(dataset(), "A", 100));
  // Taken before validate(), because the same save is repaired in place. Equal spelling also rules
  // out stray additions such as an empty table.
  const std::string before = spelled(save);
  EXPECT_TRUE(validate(save, dataset()).nothingToShow());
  EXPECT_EQ(spelled(save), before);
}

TEST_F(Validation, KeepsUnknownThingsUntilTheyAreKnownAgain) {
  const Save save(literal(R"({
    party = {{species = 'X', level = 1}, {species = 'A'}, {species = 'X', level = 2}}, daycare = {mon = {species = 'X'}},
    boxes = {{}, {'junk'}}, currentBox = 2, inventory = {POTION = 1, GEM = 3, ORB = 200}, pcItems = {GEM = 2},
    bagOrder = {'GEM', 'POTION', 'ORB'}})"));
  const LoadReport lost = validate(save, dataset());
  // Rows follow the order party, boxes, daycare. 'junk' is not a record, so its row has no
  // species, only the box it lay in.
  EXPECT_EQ(spelled(lost.lostMons()),
            spelled(literal(R"({{species = 'X', from = 'party'}, {species = 'X', from = 'party'},
                                                         {from = 'box 2'}, {species = 'X', from = 'daycare'}})")));
  // GEM and ORB from the bag and GEM from the PC; the same item in two places makes two rows.
  EXPECT_EQ(lost.lostItems().length(), 3);
  // The X of level 2 stood last in the party yet comes first here: the waiting list does not keep
  // the party's order.
  EXPECT_EQ(save.table("orphaned"_n).table("mons"_n).table(1).get("level"_n).integer(), 2);
  EXPECT_EQ(spelled(save.get("bagOrder"_n)), spelled(literal("{'POTION'}")));
  // Only the known A still counts as a monster; those waiting under orphaned do not.
  EXPECT_EQ(save.monsters().size(), 1u);

  Table data = dataset();
  data.table("kirvane"_n).ensure("X"_n);
  data.set("items"_n, literal("{POTION = {}, GEM = {}, ORB = {}}"));
  const LoadReport restored = validate(save, data);
  // All three X return to box 2, the current one, and not to the party or daycare they came from.
  // That box holds exactly 3 because 'junk' has left it.
  EXPECT_EQ(spelled(restored.restoredMons().at(3)), spelled(literal("{species = 'X', box = 2}")));
  EXPECT_EQ(save.boxes().box(2).length(), 3);
  // GEM returns separately to both places, 3 to the bag and 2 to the PC, while the bag's 200 ORB
  // end up in the PC.
  EXPECT_EQ(spelled(save.inventory()), "{GEM = 3,POTION = 1,}");
  EXPECT_EQ(spelled(save.pcItems()), "{GEM = 2,ORB = 200,}");
  // What cannot be recognised stays set aside, so the orphaned table remains even with its items
  // used up.
  EXPECT_EQ(spelled(save.get("orphaned"_n)), spelled(literal("{mons = {'junk'}, items = {}}")));
}

TEST_F(Validation, KeepsAMonsterWaitingWhileTheBoxesAreFull) {
  const Save save(literal("{orphaned = {mons = {{species = 'A'}}}}"));
  while (save.boxes().deposit(Monster(literal("{species = 'A'}")))) continue;
  // With no free slot the monster stays where it is, and the player is told nothing. The loop
  // above fills the boxes until deposit() refuses.
  EXPECT_TRUE(validate(save, dataset()).nothingToShow());
  save.boxes().box(7).remove(1);
  EXPECT_EQ(validate(save, dataset()).restoredMons().at(1).get("box"_n).integer(), 7);
  // The last one out removes the whole orphaned table, not just its entry.
  EXPECT_TRUE(save.get("orphaned"_n).absent());
}

TEST_F(Validation, RepairsAKnownMonster) {
  // One field of a species A with nothing else stored: the Lua text before and after, and the
  // constants that shift the limits.
  struct Case {
    const char *field, *stored, *repaired, *constants = "{}";
  };
  const char* five = "{'BUMP', 'BUMP', 'BUMP', 'BUMP', 'BUMP'}";
  // The level limit is the larger of 100 and levelCap: a cap of 50 still allows 100, a cap of 120
  // gives 120. Dvs are held to 0..15 and statExp to 0..65535, with text and 0 / 0 turned into 0.
  // Four moves fit unless moveMax says more. A missing pp is filled in with its ups, 35 + 3 * 7 =
  // 56, while a stored '70.5' becomes 70 and is not cut to 35. An empty move list stays empty, but
  // one emptied by unknown moves gets the level 1 moves.
  for (const Case& c : std::vector<Case>{
           {"level", "0", "1"},
           {"level", "250", "100", "{levelCap = 50}"},
           {"level", "250", "120", "{levelCap = 120}"},
           {"dvs", "{hp = 16, speed = 'x', attack = 0 / 0}", "{hp = 15, speed = 0, attack = 0}"},
           {"statExp", "{hp = 1e9, speed = -1}", "{hp = 65535, speed = 0}"},
           {"hp", "500", "11"},
           {"moves", "{}", "{}"},
           {"moves", five, "{'BUMP', 'BUMP', 'BUMP', 'BUMP'}"},
           {"moves", five, five, "{moveMax = 6}"},
           {"moves", "{{id = 'BUMP', ppUps = 5}, {id = 'BUMP', pp = '70.5'}}",
            "{{id = 'BUMP', ppUps = 3, pp = 56}, {id = 'BUMP', pp = 70}}"},
           {"moves", "{{id = 'GONE'}}", "{{id = 'BUMP', pp = 35}}"},
       }) {
    const Save save(literal(formatText("{party = {{species = 'A', %s = %s}}}", c.field, c.stored)));
    Table data = dataset();
    data.set("constants"_n, literal(c.constants));
    validate(save, data);
    // The braces and get(1) let one comparison serve numbers and tables alike.
    EXPECT_EQ(spelled(save.party().at(1).get(Value(c.field))), spelled(literal(formatText("{%s}", c.repaired)).get(1)))
        << c.stored;
  }
}

TEST_F(Validation, KeepsAnUnknownMoveWithItsMonsterUntilThereIsRoomForIt) {
  const Save save(literal("{party = {{species = 'A', moves = {{id = 'GONE', pp = 7}, 'BUMP'}}}}"));
  EXPECT_EQ(spelled(validate(save, dataset()).lostMoves()), spelled(literal("{{species = 'A', move = 'GONE'}}")));
  const auto moves = [&] { return spelled(save.party().at(1).get("moves"_n)); };
  EXPECT_EQ(moves(), spelled(literal("{'BUMP'}")));
  Table data = dataset();
  data.table("moves"_n).set("GONE"_n, literal("{pp = 10}"));
  // Four moves leave no room, so the next validate() must keep GONE aside although the data now
  // knows it.
  save.party().at(1).set("moves"_n, literal("{'BUMP', 'BUMP', 'BUMP', 'BUMP'}"));
  EXPECT_TRUE(validate(save, data).nothingToShow());
  save.party().at(1).moves().remove(4);
  EXPECT_EQ(validate(save, data).restoredMoves().length(), 1);
  // The move comes back with the 7 pp it had, not the 10 of the data.
  EXPECT_EQ(moves(), spelled(literal("{'BUMP', 'BUMP', 'BUMP', {id = 'GONE', pp = 7}}")));
  EXPECT_TRUE(save.party().at(1).get("movesLaidAside"_n).absent());
}

TEST_F(Validation, MovesPlacesOffUnknownMapsAndCellsAndForgetsUnknownSpecies) {
  // Where a player ends up when neither the stored place nor the last heal can be used.
  const std::string AT_HOME =
      "player = {map = 'OXAS_ATTIC', x = 3, y = 6}, lastOutdoor = {id = 'WISKET_TOWN', x = 5, y = 6}";
  const std::string HEALED = "lastHeal = {map = 'OXAS_ATTIC', x = 1, y = 1, outdoor = {id = 'WISKET_TOWN'}}";
  // The number counts the rows in remappedMaps(). A player on a bad place goes to lastHeal if that
  // is sound, otherwise home, and keeps his facing. Cells are two to a block: WISKET_TOWN, 10 by
  // 9, allows x up to 19 and y up to 17, so x = 20 fails. A bad outdoor inside lastHeal is dropped
  // without a row. Unknown species vanish from voskdex but leave their hallOfFame entry standing.
  // Fields that are not tables at all pass through untouched.
  for (const auto& [stored, repaired, rows] : std::vector<std::tuple<std::string, std::string, int>>{
           {"player = {map = 'X', facing = 'up'}, lastHeal = {map = 'WISKET_TOWN', x = 1, y = 2, outdoor = {id = 'X'}}",
            "player = {map = 'WISKET_TOWN', x = 1, y = 2, facing = 'up'}, lastHeal = {map = 'WISKET_TOWN', x = 1, y = "
            "2}",
            1},
           {"player = {map = 'X'}, lastHeal = {map = 'X'}, lastOutdoor = {id = 'X'}",
            AT_HOME + ", lastHeal = {map = 'OXAS_ATTIC', x = 3, y = 6}", 3},
           {HEALED + ", player = {map = 'X'}, lastOutdoor = {id = 'OXAS_ATTIC'}",
            HEALED + ", player = {map = 'OXAS_ATTIC', x = 1, y = 1}, lastOutdoor = {id = 'WISKET_TOWN'}", 1},
           {"player = {map = 'WISKET_TOWN', x = 19, y = 17}", "player = {map = 'WISKET_TOWN', x = 19, y = 17}", 0},
           {"player = {map = 'WISKET_TOWN', x = 20, y = 0}", AT_HOME, 1},
           {"player = {map = 'WISKET_TOWN', x = 0, y = -1}", AT_HOME, 1},
           {"player = {map = 'WISKET_TOWN', x = 'far', y = 1}", AT_HOME, 1},
           {"lastHeal = {map = 'WISKET_TOWN', x = 1, y = 18}, lastOutdoor = {id = 'WISKET_TOWN', x = 1e300, y = 1}",
            "lastHeal = {map = 'OXAS_ATTIC', x = 3, y = 6}", 2},
           {"lastHeal = {map = 'OXAS_ATTIC', x = 1, y = 1, outdoor = {id = 'WISKET_TOWN', x = 1, y = 18}}",
            "lastHeal = {map = 'OXAS_ATTIC', x = 1, y = 1}", 0},
           {"voskdex = {seen = {A = true, X = true}}, hallOfFame = {{{species = 'X', level = 5}, {species = 'A'}}}",
            "voskdex = {seen = {A = true}}, hallOfFame = {{{level = 5}, {species = 'A'}}}", 0},
           {"party = 1, boxes = {1}, daycare = 1, player = 1, hallOfFame = {1, {1}}",
            "party = 1, boxes = {1}, daycare = 1, player = 1, hallOfFame = {1, {1}}", 0}}) {
    const Save save(literal("{" + stored + "}"));
    EXPECT_EQ(validate(save, dataset()).remappedMaps().length(), rows);
    EXPECT_EQ(spelled(save), spelled(literal("{" + repaired + "}")));
  }
}

}  // namespace
}  // namespace kirvane
