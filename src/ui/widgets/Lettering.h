#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace kirvane {

class BoxPen;

// What several pages and boxes draw alike.

std::string labelText(const Value& label);  // a text or a number as it reads; anything else is empty
std::string moneyText(double amount);

// Text from outside, such as ids and errors, in columns of one tile. No glyph is ever split.
std::string_view cutToColumns(std::string_view text, int columns);
// At white space, or within a word that is too long. Empty paragraphs vanish, but there is always one line.
std::vector<std::string> wrapToColumns(std::string_view text, int columns);
void drawWithMarks(std::string_view text, double x, double y);  // also those of ids and ranges, which the font lacks

void drawBlankPage();  // white over the whole screen; leaves black as the colour
void drawEndingAt(std::string_view text, double right, double y);
void drawMoneyBox(const BoxPen& pen, double amount);  // in the top right corner

// What stays in view of a text once a box has scrolled through it: its last two lines, or its only one.
std::vector<std::string> lastLines(std::string_view text);
void drawFooterBox(std::string_view text);  // those lines in a dialogue box

}  // namespace kirvane
