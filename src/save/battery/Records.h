#pragma once
#include "save/battery/CrosswalkSet.h"
#include "save/battery/ImageView.h"

// The records within an image, both ways. A number that the set does not know never fails: it is read as no id.
namespace kirvane::battery {

std::string decodeName(ImageView field, const CrosswalkSet& set);
// What lies behind the name's end stays, unless it is to be padded.
void encodeName(ImageView field, std::string_view text, bool padTail, const CrosswalkSet& set);
std::string speciesName(const CrosswalkSet& set, const std::string& species);  // which stands for no nickname

// A record is a party's when it has room for stats. Neither owner's name nor nickname is part of it.
Monster decodeMon(ImageView record, const CrosswalkSet& set);  // absent for an empty slot
void encodeMon(ImageView record, const Monster& monster, const CrosswalkSet& set);

struct ItemList {
  Table counts, order;
};
ItemList decodeItemList(ImageView list, const CrosswalkSet& set);
// Gives the number of stacks, and the names of what has no number or no room.
int encodeItemList(ImageView list, const ItemList& items, const CrosswalkSet& set, std::vector<std::string>& left);

}  // namespace kirvane::battery
