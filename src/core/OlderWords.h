#pragma once
#include <string_view>

namespace kirvane {

// Texts that English has reworded since translations were made of them, which know them by the words behind.
struct OlderWords {
  std::string_view now, before;
};

inline constexpr OlderWords OLDER_WORDS[] = {
    {"MENU HINTS", "MENU ACCOUNT"},
    {"COLOUR", "COLOR"},
    {"COLOURS", "COLORS"},
    {"SELECT:ADJUST", "SELECT:EDIT PARAMS"},
    {"Change BOXES and\nsave the game?", "When you change a\nKIRVANE BOX, data\nwill be saved. OK?"},
    {"Replace the game\nthat is saved?", "There is already a\nsaved game. Is it\vOK to replace it?"},
    {"Give a nickname to\n{STRBUF}?", "Give a nickname to\nthe {STRBUF} you\nreceived?"},
    {"Let %s go?\nIt won't be back.", "Release %s?\nIt won't be back."},
    {"\fForget a move for\n%s?", "\fDelete an older\nmove to make room\vfor %s?"},
    {"The last one has\nnot worn off yet.", "The REPEL from\nbefore has not\vworn off yet."},
    {"%s\nhas worn off.", "REPEL's effect\nwore off."},
    {"To play, you need\na %s.", "You need a COIN\nCASE to play."},
    {"Your %s\nis full up!", "Your COIN CASE is\nfull to the lid!"},
    {"The %s\nkeeps quiet.", "The ITEMFINDER\nkeeps quiet."},
    {"The %s\nis sure of it:\vsomething's near!", "The ITEMFINDER\nis sure of it:\vsomething's near!"},
    {"The %s\nhas no effect on\nthis KIRVANE!", "The MASTER BALL\nhas no effect on\nthis KIRVANE!"},
    {"USED THE %s.", "USED AN ESCAPE ROPE."},
    {"%s earned\n%d EXP. points\vwith %s!", "%s earned\nthrough EXP.ALL\v%d EXP. points!"},
    {"PA: You're out of\n%ss!\nGame over!", "PA: You're out of\nSAFARI BALLs!\nGame over!"},
    {"%s is\nprotected by %s!", "%s is\nprotected by MIST!"},
};

}  // namespace kirvane
