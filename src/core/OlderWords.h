/*
 * Pairs each English text in use with the one that translations were keyed by, so that a reworded
 * line can still be found in them. It is plain data, fixed when the program is compiled, and the
 * search is left to whoever includes it.
 */
#pragma once
#include <string_view>

namespace kirvane {

// Texts that English has reworded since translations were made of them, which know them by the words behind.
struct OlderWords {
  // Both views point at string literals, which live as long as the program.
  std::string_view now, before;
};

// `now` is not unique: "THIS HAS CHANGED.\nPLEASE REOPEN IT." stands here twice, with a different
// older text each time. The slots may differ too: "USED THE %s." takes a name, while "USED AN
// ESCAPE ROPE." has no place for one. Line breaks and form feeds belong to the texts, so an exact
// comparison fails if one is changed.
inline constexpr OlderWords OLDER_WORDS[] = {
    {"The %s\nhas no effect on\nthis KIRVANE!", "The MASTER BALL\nhas no effect on\nthis KIRVANE!"},
    {"USED THE %s.", "USED AN ESCAPE ROPE."},
    {"THAT DIDN'T WORK", "COMMAND REJECTED"},
    {"THAT WORKED.", "FIELD ACTION APPLIED."},
    {"THAT COULD NOT BE SAVED.", "THE FIELD ACTION COULD NOT BE SAVED."},
    {"THAT DID NOT WORK.", "THE FIELD ACTION COULD NOT BE USED."},
    {"THIS HAS CHANGED.\nPLEASE REOPEN IT.", "FIELD OPTIONS CHANGED.\nPLEASE REOPEN THE MENU."},
    {"THIS HAS CHANGED.\nPLEASE REOPEN IT.", "FIELD OPTIONS CHANGED.\nPLEASE REOPEN THE PACK."},
    {"YOU ARE ON THE BICYCLE.", "BICYCLE MODE ACTIVE."},
    {"YOU ARE AFLOAT.", "SURF IS ACTIVE."},
    {"BOULDERS CAN BE MOVED NOW.", "STRENGTH IS ACTIVE."},
    {"UP THE WATERFALL!", "WATERFALL IS ACTIVE."},
    {"RETURNED TO WHERE YOU LAST HEALED.", "RETURNED TO THE LAST HEAL POINT."},
    {"THE PACK CHANGED.\nREOPEN IT.", "ONLINE ITEM STATE\nCHANGED. REOPEN PACK."},
    {"ITS ITEM CHANGED.\nREOPEN THE MENU.", "ONLINE HELD ITEM STATE\nCHANGED. REOPEN MENU."},
    {"IT CAN'T LEARN\nTHAT MOVE.", "THAT KIRVANE IS NOT\nCOMPATIBLE."},
    {"THAT SERVER WANTS\nAN UPDATE FIRST.\fINSTALL IT, AND\nCHOOSE IT AGAIN.",
     "TARGET UPDATE NEEDED.\nINSTALL/FINISH IT, THEN\nSELECT SERVER AGAIN."},
    {"LOOKING FOR ITS\nUPDATE...\fCHOOSE IT AGAIN\nIN A MOMENT.",
     "CHECKING TARGET\nUPDATE...\nSELECT AGAIN WHEN DONE."},
    {"The games differ:\n%s.\fAre both games\nthe same version\nand mods?",
     "Link desync!\n%s differs.\fAre both games\nthe same version\nand mods?"},
    {"Online play runs\nwithout mods for\nboth players.\fWhat you have not\nsaved is lost.\fTurn off %s\nand restart?",
     "Online play runs\nvanilla for both\nplayers.\fWhat you have not\nsaved is lost.\fTurn off %s\nand restart?"},
    {"That didn't work\nat the DAYCARE.", "The DAYCARE action\nwas not applied."},
};

}  // namespace kirvane
