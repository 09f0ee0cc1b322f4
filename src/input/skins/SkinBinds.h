#pragma once
#include "input/skins/Skin.h"

// What a skin's controls press. A bind text lists that with "|" between: buttons ("a"), hotkeys ("menu_toggle") and
// keys of the keyboard ("key:space"). One that names nothing makes a decoration.

namespace kirvane {

// What hotkeys do. The pad turns the pages itself, and tells its game of the others.
namespace skinAction {
inline constexpr const char *NEXT_PAGE = "overlay_next", *PREVIOUS_PAGE = "overlay_prev", *MENU = "menu",
                            *SOFT_RESET = "soft_reset", *HOLD_FAST_FORWARD = "fast_forward_hold",
                            *TOGGLE_FAST_FORWARD = "fast_forward_toggle";
}

// What the studio offers.
inline constexpr const char* BINDS[] = {"nul",
                                        "up",
                                        "down",
                                        "left",
                                        "right",
                                        "a",
                                        "b",
                                        "start",
                                        "select",
                                        "left|up",
                                        "right|up",
                                        "left|down",
                                        "right|down",
                                        "hold_fast_forward",
                                        "toggle_fast_forward",
                                        "reset",
                                        "menu_toggle",
                                        "overlay_next"};

// The pieces between any of these characters, trimmed, without the empty ones.
std::vector<std::string> trimmedPieces(std::string_view text, std::string_view separators);

void setBind(SkinControl& control, const std::string& spec);
// Turning the window would lead to it, but nobody can see its buttons, and none leads on.
bool isBare(const SkinPage& page);
std::string describeBind(const std::string& spec);  // "GB A + key space"
SkinControl newControl(const std::string& spec, Point middle, double width, double height,
                       SkinControl::Shape shape = SkinControl::Shape::rect);

// What the sides of this kind of pad area press unless its file says otherwise; none when it is no such kind.
std::optional<BySide<std::string>> areaDefaults(std::string_view kind);
// A pad area as eight controls that all have its size, and answer each to one direction: right first, then clockwise.
std::vector<SkinControl> expandSectors(const SkinControl& base, const BySide<std::string>& names);
bool sectorHit(int sector, double dx, double dy);
// A pad area as the eight outer cells of three by three.
std::vector<SkinControl> expandDirectional(const SkinControl& base, const BySide<std::string>& names);

}  // namespace kirvane
