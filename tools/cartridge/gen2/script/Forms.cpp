#include "gen2/script/Forms.h"

#include <utility>

namespace kirvane::cartridge::gen2 {
namespace {

// A form, and the commands that have it. All others have no operands that anybody reads.
constexpr std::pair<std::string_view, std::string_view> FORMS[] = {
    {"script", "scall sjump iffalse iftrue sdefer stopandsjump"},
    {"farScript", "farscall farsjump"},
    {"word", "memcall memjump memcallasm readmem writemem givecoins takecoins checkcoins xycompare"},
    {"value script", "ifequal ifnotequal ifgreater ifless"},
    {"standardScripts2", "jumpstd callstd"},
    {"routine", "callasm autoinput"},
    {"specials2", "special"},
    {"map", "checkmapscene blackoutmod"},
    {"mapAndScene", "setmapscene"},
    {"scene", "setscene"},
    {"value",
     "setval addval random checktime writeunusedbyte catchtutorial trainertext trainerflagaction earthquake newloadmap "
     "pause deactivatefacing reloadend battletowertext wait"},
    {"word value", "loadmem"},
    {"variable", "readvar writevar"},
    {"variable value", "loadvar"},
    {"item count", "giveitem takeitem verbosegiveitem"},
    {"item variable", "verbosegiveitemvar"},
    {"item", "checkitem"},
    {"value money", "givemoney takemoney checkmoney"},
    {"contacts", "addcellnum delcellnum checkcellnum askforphonenumber"},
    {"species", "checkvosk voskpic"},
    {"text", "writetext jumptext jumptextfaceplayer"},
    {"farText", "farwritetext farjumptext"},
    {"lastText", "repeattext"},
    {"menu", "loadmenu"},
    {"events2", "checkevent setevent clearevent"},
    {"flags2", "checkflag setflag clearflag"},
    {"gift", "givevosk"},
    {"species value", "giveegg loadwildmon"},
    {"mail", "givevoskmail checkvoskmail"},
    {"species buffer", "getmonname"},
    {"item buffer", "getitemname"},
    {"string buffer", "getstring"},
    {"trainer buffer", "gettrainername"},
    {"buffer", "getcurlandmarkname getnum"},
    {"value buffer", "getmoney"},
    {"landmarks buffer", "getlandmarkname"},
    {"classes buffer", "gettrainerclassname"},
    {"value value buffer", "getname"},
    {"map value value", "warp"},
    {"value map", "warpmod"},
    {"value map value value", "warpfacing"},
    {"trainer", "loadtrainer"},
    {"text optionalText", "winlosstext"},
    {"object", "setlasttalked disappear appear writeobjectxy"},
    {"object movement", "applymovement"},
    {"movement", "applymovementlasttalked"},
    {"object object", "faceobject follow follownotexact"},
    {"variableSprite", "variablesprite"},
    {"object value value", "moveobject"},
    {"emotes", "loademote"},
    {"emotes object value", "showemote"},
    {"object value", "turnobject"},
    {"mapBlocks", "changemapblocks"},
    {"value value block", "changeblock"},
    {"stones", "writecmdqueue"},
    {"queues", "delcmdqueue"},
    {"songs2", "playmusic"},
    {"songs2 value", "musicfadeout"},
    {"species2", "cry"},
    {"sounds2", "playsound"},
    {"value marts2", "voskmart"},
    {"floors", "elevator"},
    {"trades", "trade"},
    {"string", "phonecall"},
    {"decorations", "describedecoration"},
    {"fruitTrees", "fruittree"},
    {"specialCalls2", "specialphonecall"},
    {"swarm map", "swarm"},
};

}  // namespace

// The result points into the constant table, so it stays valid for good. Rows are searched from
// the top and the first that has the command wins, so a command belongs in one row only.
std::string_view formOf(std::string_view command) {
  for (auto [form, commands] : FORMS) {
    // A hit may lie inside a longer name, so the search goes on one character further until a
    // whole word is found or the row ends.
    for (size_t at = commands.find(command); at != commands.npos; at = commands.find(command, at + 1)) {
      const size_t end = at + command.size();
      // A space or the end of the row must stand on both sides. For "appear" the first hit lies
      // within "disappear", behind an "s", and is passed over; the next one stands alone and gives
      // "object".
      if ((at == 0 || commands[at - 1] == ' ') && (end == commands.size() || commands[end] == ' ')) return form;
    }
  }
  // Empty means that there is nothing to read from the line. The assembler then writes zeros for
  // the operands, and refuses any word that stands behind the command.
  return {};
}

}  // namespace kirvane::cartridge::gen2
