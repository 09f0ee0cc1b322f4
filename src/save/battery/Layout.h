#pragma once
#include <array>
#include <cstddef>

// Where everything lies in the 32 KiB that a first-generation cartridge keeps on its battery. What is not named here is
// never read, and is written back as it was.
namespace kirvane::battery {

struct Field {
  size_t at, size = 1;
  constexpr size_t end() const { return at + size; }
  constexpr Field within(Field outer) const { return {outer.at + at, size}; }
  constexpr Field repeated(size_t times) const { return {at + times * size, size}; }  // the one that many further on
};

constexpr size_t SAVE_SIZE = 32768, NAME_LENGTH = 11, BOX_STRUCT_SIZE = 33, PARTY_STRUCT_SIZE = 44;

// The party or a box: a count, a list of species with its end mark, then all records, all owners and all nicknames.
struct Region {
  size_t capacity, recordSize;
  constexpr Field count() const { return {0}; }
  constexpr Field species(size_t slot) const { return {1 + slot}; }
  constexpr Field record(size_t slot) const { return Field{species(capacity).end(), recordSize}.repeated(slot); }
  constexpr Field ot(size_t slot) const { return Field{record(capacity).at, NAME_LENGTH}.repeated(slot); }
  constexpr Field nickname(size_t slot) const { return ot(capacity + slot); }
  constexpr size_t size() const { return nickname(capacity).at; }
};
constexpr Region PARTY_REGION{6, PARTY_STRUCT_SIZE}, BOX_REGION{20, BOX_STRUCT_SIZE};
constexpr size_t BOX_REGION_SIZE = BOX_REGION.size();
constexpr int END_OF_LIST = 0xFF;

// Within a monster's record. What follows `pp` only the party has.
struct RecordLayout {
  Field species{0}, hp{1, 2}, level{3}, status{4}, firstType{5}, secondType{6}, catchRate{7};
  Field move{8};  // and three more; so with `pp`
  Field otId{12, 2}, exp{14, 3};
  Field statExp{17, 2};  // and four more; so with `stat`
  Field dvs{27, 2}, pp{29}, partyLevel{33}, stat{34, 2};
};
constexpr RecordLayout RECORD;

// Six boxes, and behind them the checksum of all and one for each.
struct BoxBank {
  static constexpr size_t BOXES = 6;
  size_t at;
  constexpr Field box(size_t place) const { return Field{at, BOX_REGION_SIZE}.repeated(place); }
  constexpr Field boxes() const { return {at, BOXES * BOX_REGION_SIZE}; }
  constexpr Field checksum() const { return {boxes().end()}; }
  constexpr Field boxChecksum(size_t place) const { return checksum().repeated(1 + place); }
};

struct ImageLayout {
  Field playerName{0x2598, NAME_LENGTH};
  Field mainData{0x25A3, 1929};
  Field voskdexOwned{0x25A3, 19}, voskdexSeen{0x25B6, 19};
  Field numBagItems{0x25C9}, bagItems{0x25CA, 41};
  Field money{0x25F3, 3};
  Field rivalName{0x25F6, NAME_LENGTH};
  Field options{0x2601}, badges{0x2602}, playerId{0x2605, 2};
  Field curMap{0x260A}, yCoord{0x260D}, xCoord{0x260E}, lastMap{0x2611};
  Field bramblitHappiness{0x271C};  // in the third edition; the others use the byte for the map
  Field numPcItems{0x27E6}, pcItems{0x27E7, 101};
  Field currentBoxNum{0x284C};
  Field coins{0x2850, 2};
  Field toggleObjectFlags{0x2852, 32}, hiddenItemFlags{0x299C, 14}, townVisited{0x29B7, 2};
  Field statusFlags1{0x29D4}, statusFlags4{0x29DA}, leagueFlags{0x29E0}, tradeFlags{0x29E3, 2};
  Field eventFlags{0x29F3, 320};
  Field playTimeHours{0x2CED}, playTimeMaxed{0x2CEE};
  Field playTimeMinutes{0x2CEF}, playTimeSeconds{0x2CF0}, playTimeFrames{0x2CF1};
  Field spriteData{0x2D2C, 512};
  Field partyData{0x2F2C, PARTY_REGION.size()};
  Field curBoxData{0x30C0, BOX_REGION_SIZE};  // the copy that counts; its place in a bank may be stale
  Field tileAnimations{0x3522};
  Field mainChecksum{0x3523}, checksummed{playerName.at, mainChecksum.at - playerName.at};
  std::array<BoxBank, 2> banks{{{0x4000}, {0x6000}}};

  constexpr Field storedBox(size_t number) const {  // from 1
    return banks.at((number - 1) / BoxBank::BOXES).box((number - 1) % BoxBank::BOXES);
  }
};
constexpr ImageLayout OFFSETS;

constexpr int TOWNS = 11;            // the first maps
constexpr int BOXES_IN_USE = 0x80;   // of `currentBoxNum`
constexpr int FRAMES_A_SECOND = 60;  // of the clock

}  // namespace kirvane::battery
