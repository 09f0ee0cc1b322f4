// The battle animations of gen2/data/animations.txt, which opens with its format.
#include <algorithm>

#include "gen2/script/Assembler.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr int ANIMATION_ROWS = 278, FIRST_NAMED_ROW = 0xFF, LONGEST_WAIT = 0xCF, LONGEST_SHOWING = 63;
constexpr int MIRRORED_FOR_THE_ENEMY = 1, FRAME_WAIT = 0xFD, BOTH_SPEAKERS = 3;
constexpr auto PLAIN_ANIMATION = "others";

const std::vector<std::string> NAMED_ROWS{"ANIM_SWEET_SCENT_2",
                                          "ANIM_THROW_VOSK_BALL",
                                          "ANIM_SEND_OUT_MON",
                                          "ANIM_RETURN_MON",
                                          "ANIM_CONFUSED",
                                          "ANIM_SLP",
                                          "ANIM_BRN",
                                          "ANIM_PSN",
                                          "ANIM_SAP",
                                          "ANIM_FRZ",
                                          "ANIM_PAR",
                                          "ANIM_IN_LOVE",
                                          "ANIM_IN_SANDSTORM",
                                          "ANIM_IN_NIGHTMARE",
                                          "ANIM_IN_WHIRLPOOL",
                                          "ANIM_MISS",
                                          "ANIM_ENEMY_DAMAGE",
                                          "ANIM_ENEMY_STAT_DOWN",
                                          "ANIM_PLAYER_STAT_DOWN",
                                          "ANIM_PLAYER_DAMAGE",
                                          "ANIM_WOBBLE",
                                          "ANIM_SHAKE",
                                          "ANIM_HIT_CONFUSION"};

// An operand for each letter: o an object, e an effect, b a byte, t the script to go on with.
struct AnimationCommand {
  std::string_view name;
  int code;
  std::string_view operands;
};
constexpr AnimationCommand ANIMATION_COMMANDS[] = {{"obj", 0xD0, "obbb"},
                                                   {"incobj", 0xD6, "b"},
                                                   {"setobj", 0xD7, "bb"},
                                                   {"incbgeffect", 0xD8, "e"},
                                                   {"battlergfx_2row", 0xD9},
                                                   {"battlergfx_1row", 0xDA},
                                                   {"checkvoskball", 0xDB},
                                                   {"transform", 0xDC},
                                                   {"raisesub", 0xDD},
                                                   {"dropsub", 0xDE},
                                                   {"resetobp0", 0xDF},
                                                   {"cry", 0xE1, "b"},
                                                   {"minimizeopp", 0xE2},
                                                   {"oamon", 0xE3},
                                                   {"oamoff", 0xE4},
                                                   {"clearobjs", 0xE5},
                                                   {"beatup", 0xE6},
                                                   {"updateactorpic", 0xE8},
                                                   {"minimize", 0xE9},
                                                   {"if_param_and", 0xEE, "bt"},
                                                   {"jumpuntil", 0xEF, "t"},
                                                   {"bgeffect", 0xF0, "ebbb"},
                                                   {"bgp", 0xF1, "b"},
                                                   {"obp0", 0xF2, "b"},
                                                   {"obp1", 0xF3, "b"},
                                                   {"keepsprites", 0xF4},
                                                   {"if_param_equal", 0xF8, "bt"},
                                                   {"setvar", 0xF9, "b"},
                                                   {"incvar", 0xFA},
                                                   {"if_var_equal", 0xFB, "bt"},
                                                   {"jump", 0xFC, "t"},
                                                   {"loop", 0xFD, "bt"},
                                                   {"call", 0xFE, "t"},
                                                   {"ret", 0xFF}};
constexpr int ONE_SHEET = 0xD1, PLAY_SOUND = 0xE0;

class BattleAnimationWriter {
 public:
  explicit BattleAnimationWriter(Build& build)
      : build_(build), bank_(build.bank(banks::BATTLE_ANIMATIONS)), source_(build.read("data/animations.txt")) {}

  void write() {
    for (const Section& section : source_) {
      if (section.heading.choice(0, {"script", "objects", "framesets", "shapes", "sheets"}) == 0) writeScript(section);
    }
    writeIndex();
    bank_.table("BattleAnimObjects");
    eachRow("objects", OBJECTS, &BattleAnimationWriter::writeObject);
    eachRow("framesets", FRAMESETS, &BattleAnimationWriter::writeFrames);
    bank_.table("BattleAnimFrameData");
    for (const std::string& id : build_.names[FRAMESETS.list].names()) bank_.pointer(id);
    eachRow("shapes", SHAPES, &BattleAnimationWriter::writeSprites);
    bank_.table("BattleAnimOAMData");
    eachRow("shapes", SHAPES, &BattleAnimationWriter::writeShape);
    bank_.table("AnimObjGFX");
    eachRow("sheets", SHEETS, &BattleAnimationWriter::writeSheet);
  }

 private:
  // The source leaves out what all ids of a list begin with.
  struct Kind {
    const char* list;
    std::string_view prefix;
  };
  static constexpr Kind OBJECTS{"animObjects", "BATTLE_ANIM_OBJ_"}, FRAMESETS{"animFramesets", "BATTLE_ANIM_FRAMESET_"},
      SHAPES{"animShapes", "BATTLE_ANIM_OAMSET_"}, SHEETS{"animSheets", "BATTLE_ANIM_GFX_"},
      MOTIONS{"animMotions", "BATTLE_ANIM_FUNC_"}, PALETTES{"animPalettes", "PAL_BATTLE_OB_"},
      EFFECTS{"animEffects", "BATTLE_BG_EFFECT_"};

  int number(Kind kind, const std::string& name, const Line& user) const {
    return build_.names[kind.list].number(std::string(kind.prefix) + name, user);
  }

  void eachRow(const char* section, Kind kind,
               void (BattleAnimationWriter::*writeOne)(const std::string&, const Line&)) {
    for (const std::string& id : build_.names[kind.list].names())
      (this->*writeOne)(id, sectionNamed(source_, section).line(id.substr(kind.prefix.size())));
  }

  const Section* scriptNamed(const std::string& name) const {
    const auto found = std::ranges::find_if(source_, [&](const Section& one) {
      return one.name() == "script" && std::ranges::count(one.heading.words, name);
    });
    return found == source_.end() ? nullptr : &*found;
  }

  void writeCommand(const Section& script, const Line& line) {
    const std::string& name = line.word(0);
    if (name == "wait") return void(bank_.byte(line.number(1, 0, LONGEST_WAIT)));
    if (name == "sound") return void(bank_.row({PLAY_SOUND, BOTH_SPEAKERS, build_.number("sounds", line, 1)}));
    if (name == "gfx") {
      if (line.size() < 2 || line.size() > 6) line.fail("one to five sheets are loaded at once");
      bank_.byte(ONE_SHEET + line.size() - 2);
      for (const std::string& sheet : line.from(1)) bank_.byte(number(SHEETS, sheet, line));
      return;
    }
    const auto command = std::ranges::find(ANIMATION_COMMANDS, name, &AnimationCommand::name);
    if (command == std::end(ANIMATION_COMMANDS)) line.fail("there is no command " + name);
    bank_.byte(command->code);
    size_t at = 0;
    for (char operand : command->operands) {
      const std::string& word = line.word(++at);
      if (operand != 't') {
        bank_.byte(operand == 'b' ? line.number(at, -128) : number(operand == 'o' ? OBJECTS : EFFECTS, word, line));
      } else if (script.find(word + ":") || scriptNamed(word)) {
        bank_.pointer("Animation." + (word.starts_with('.') ? script.heading.word(1) : "") + word);
      } else {
        line.fail("there is no script or label " + word);
      }
    }
  }

  void writeScript(const Section& script) {
    for (const std::string& name : script.heading.from(1)) bank_.label("Animation." + name);
    for (const Line& line : script.lines) {
      const std::string& first = line.word(0);
      first.ends_with(':')
          ? void(bank_.label("Animation." + script.heading.word(1) + first.substr(0, first.size() - 1)))
          : writeCommand(script, line);
    }
    if (script.lines.empty()) script.heading.fail("this script runs off its end");
    script.lines.back().choice(0, {"ret", "jump"});
  }

  void writeIndex() {
    const std::vector<std::string>& moves = build_.names["moves"].names();
    bank_.table("BattleAnimations");
    for (int row = 0; row < ANIMATION_ROWS; row++) {
      const std::string name = row >= FIRST_NAMED_ROW                 ? NAMED_ROWS[row - FIRST_NAMED_ROW]
                               : row >= 1 && row <= std::ssize(moves) ? moves[row - 1]
                                                                      : "";
      bank_.pointer("Animation." + (build_.cartridge.has("Animation." + name) ? name : PLAIN_ANIMATION));
    }
  }

  // FRAMESET MOTION PALETTE SHEET, then the height that it is mirrored about while the enemy attacks, if it is.
  void writeObject(const std::string&, const Line& row) {
    bank_.row({row.size() > 5 ? MIRRORED_FOR_THE_ENEMY : 0, row.size() > 5 ? row.number(5) : 0,
               number(FRAMESETS, row.word(1), row), number(MOTIONS, row.word(2), row),
               number(PALETTES, row.word(3), row), number(SHEETS, row.word(4), row)});
  }

  // SHAPE:FRAMES for each, with x or y behind it to flip it and "-" for no shape; then how it ends.
  void writeFrames(const std::string& id, const Line& row) {
    bank_.label(id);
    for (size_t at = 1; at + 1 < row.size(); at++) {
      const std::string& word = row.word(at);
      const size_t colon = word.find(':'), flips = std::min(word.find_first_of("xy", colon), word.size());
      const int frames = row.numberIn(word.substr(colon + 1, flips - colon - 1), 0, LONGEST_SHOWING);
      bank_.byte(word.starts_with('-') ? FRAME_WAIT : number(SHAPES, word.substr(0, colon), row));
      bank_.byte(frames | flipsOf(word.substr(flips)) << 1);
    }
    bank_.byte(std::array{0xFC, 0xFE, 0xFF}[row.choice(row.size() - 1, {"delete", "restart", "end"})]);
  }

  static int flipsOf(const std::string& letters) {
    return (letters.find('x') != letters.npos) << 5 | (letters.find('y') != letters.npos) << 6;
  }

  // FIRST_TILE, then X Y TILE for each sprite, with x or y behind the tile to flip it.
  void writeSprites(const std::string& id, const Line& row) {
    bank_.label(id);
    for (size_t at = 2; at < row.size(); at += 3) {
      const std::string& tile = row.word(at + 2);
      bank_.row({row.number(at + 1, -128, 127), row.number(at, -128, 127),
                 row.numberIn(tile.substr(0, tile.find_first_of("xy"))), flipsOf(tile)});
    }
  }
  void writeShape(const std::string& id, const Line& row) {
    bank_.byte(row.number(1)).byte((row.size() - 2) / 3).pointer(id);
  }

  // How many tiles it has. Those of none stand for what the battle puts there.
  void writeSheet(const std::string& id, const Line& row) {
    const int tiles = row.number(1);
    if (tiles == 0) return void(bank_.row({0, 0, 0, 0}));
    const Bytes packed = compressLz3(
        twoBitTiles(build_.gallery.sheet("battle_anims/battle_anim_gfx_" + lowerCase(row.word(0)), 1, tiles)));
    build_.room(packed.size()).label(id).bytes(packed);
    bank_.byte(tiles).bankOf(id).farPointer(id);
  }

  Build& build_;
  Bank& bank_;
  const std::vector<Section> source_;
};

}  // namespace

void writeBattleAnimations(Build& build) {
  BattleAnimationWriter(build).write();
}

}  // namespace kirvane::cartridge::gen2
