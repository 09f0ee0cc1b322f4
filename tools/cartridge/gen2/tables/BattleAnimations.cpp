// The battle animations of gen2/data/animations.txt, which opens with its format.
#include <algorithm>

#include "gen2/tables/AnimationCast.h"

namespace kirvane::cartridge::gen2 {
namespace {

// The 23 NAMED_ROWS begin at row 255, and 255 + 23 = 278, so a new name needs a higher row count.
// A wait is a bare byte, told from a command by being below 0xD0.
constexpr int ANIMATION_ROWS = 278, FIRST_NAMED_ROW = 0xFF, LONGEST_WAIT = 0xCF, BOTH_SPEAKERS = 3;
constexpr auto PLAIN_ANIMATION = "others";

// The order is the numbering: the first is row 0xFF, ANIM_THROW_VOSK_BALL row 0x100.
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
// Operands follow the code in the order of the line's words, a byte each or a pointer for t: obj
// writes its code, an object and three bytes. An entry without operands writes the code alone.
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
// The codes from 0xD1 to 0xD5 load one to five sheets and fill the gap that the table leaves
// between obj and incobj.
constexpr int ONE_SHEET = 0xD1, PLAY_SOUND = 0xE0;

// The commands of a line, which a semicolon parts.
std::vector<Line> commandsIn(const Line& line) {
  std::vector<Line> commands;
  bool begins = true;
  for (std::string word : line.words) {
    // A word opens a command when it is the line's first or the one before it ended in a
    // semicolon. "wait 4; ret" gives two commands, and a semicolon at the end of the line opens no
    // empty one.
    if (std::exchange(begins, word.ends_with(';'))) commands.push_back({line.file, line.place, line.text});
    commands.back().words.push_back(word.substr(0, word.find(';')));
  }
  return commands;
}

// Writes the scripts, the index that leads to them and then the cast, all into one bank. Scripts
// need the numbers of sheets and objects, so cast_ is complete from construction on, while its own
// tables can wait until last.
class BattleAnimationWriter {
 public:
  explicit BattleAnimationWriter(Build& build)
      : build_(build),
        bank_(build.bank(banks::BATTLE_ANIMATIONS)),
        source_(build.read("data/animations.txt")),
        cast_(build) {}

  void write() {
    for (const Section& script : source_) writeScript(script);
    // Asks which script labels exist, so it has to follow the scripts.
    writeIndex();
    cast_.write(bank_);
  }

 private:
  // A script may bear several names, and each of them finds it. The result points into source_ and
  // is null for an unknown name.
  const Section* scriptNamed(const std::string& name) const {
    const auto found = std::ranges::find_if(
        source_, [&](const Section& one) { return std::ranges::count(one.heading.words, name) > 0; });
    return found == source_.end() ? nullptr : &*found;
  }

  // wait, sound and gfx have forms of their own; any other command is its code from the table and
  // then its operands.
  void writeCommand(const Section& script, const Line& line) {
    const std::string& name = line.word(0);
    if (name == "wait") return void(bank_.byte(line.number(1, 0, LONGEST_WAIT)));
    if (name == "sound") return void(bank_.row({PLAY_SOUND, BOTH_SPEAKERS, build_.number("sounds", line, 1)}));
    if (name == "gfx") {
      if (line.size() < 2 || line.size() > 6) line.fail("one to five sheets are loaded at once");
      // The size counts the word gfx too: with two sheets it is 3, and the code 0xD2.
      bank_.byte(ONE_SHEET + line.size() - 2);
      for (const std::string& sheet : line.from(1)) bank_.byte(cast_.sheetNumber(sheet, line));
      return;
    }
    const auto command = std::ranges::find(ANIMATION_COMMANDS, name, &AnimationCommand::name);
    if (command == std::end(ANIMATION_COMMANDS)) line.fail("there is no command " + name);
    bank_.byte(command->code);
    size_t at = 0;
    for (char operand : command->operands) {
      const std::string& word = line.word(++at);
      if (operand != 't') {
        bank_.byte(operand == 'b'   ? line.number(at, -128)
                   : operand == 'o' ? cast_.objectNumber(word, line)
                                    : build_.names["animEffects"].number("BATTLE_BG_EFFECT_" + word, line));
      } else if (script.find(word + ":") || scriptNamed(word)) {
        // A name with a leading dot belongs to its script: .loop in the script "others" becomes
        // Animation.others.loop, so several scripts can use the same label. The name must be put
        // together just as writeScript does it.
        bank_.pointer("Animation." + (word.starts_with('.') ? script.name() : "") + word);
      } else {
        line.fail("there is no script or label " + word);
      }
    }
  }

  // All names in the heading mark the same address, so those animations share one script.
  void writeScript(const Section& script) {
    for (const std::string& name : script.heading.words) bank_.label("Animation." + name);
    // Starting from the heading makes a script without commands fail at the check below.
    Line last = script.heading;
    for (const Line& line : script.lines) {
      if (const std::string& first = line.word(0); first.ends_with(':')) {
        bank_.label("Animation." + script.name() + first.substr(0, first.size() - 1));
        continue;
      }
      for (const Line& command : commandsIn(line)) writeCommand(script, last = command);
    }
    // Only ret and jump may end a script; after another last command, playing would go on into
    // whatever bytes follow.
    if (last.word(0) != "ret" && last.word(0) != "jump") last.fail("this script runs off its end");
  }

  void writeIndex() {
    const std::vector<std::string>& moves = build_.names["moves"].names();
    bank_.table("BattleAnimations");
    for (int row = 0; row < ANIMATION_ROWS; row++) {
      // Moves count from 1, so row 1 is moves[0]. Named rows are tested first, so a move in place
      // 255 or beyond would get no row.
      const std::string name = row >= FIRST_NAMED_ROW                 ? NAMED_ROWS[row - FIRST_NAMED_ROW]
                               : row >= 1 && row <= std::ssize(moves) ? moves[row - 1]
                                                                      : "";
      // A name without a script falls back to PLAIN_ANIMATION, so the file needs a script of that
      // name.
      bank_.pointer("Animation." + (build_.cartridge.has("Animation." + name) ? name : PLAIN_ANIMATION));
    }
  }

  Build& build_;
  Bank& bank_;
  const std::vector<Section> source_;
  // Its constructor also puts the cast's orders among the build's constants, so these are set
  // before the first script is written.
  const AnimationCast cast_;
};

}  // namespace

void writeBattleAnimations(Build& build) {
  BattleAnimationWriter(build).write();
}

}  // namespace kirvane::cartridge::gen2
