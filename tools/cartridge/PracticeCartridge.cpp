#include "PracticeCartridge.h"

#include "base/Json.h"
#include "host/Sha1.h"
#include "sound/SoundBanks.h"
#include "tables/Build.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t TITLE_ADDRESS = 0x134;
constexpr std::string_view TITLE = "OXA PRACTICE";
constexpr size_t LONGEST_LINE = 110;

void writeTitle(Cartridge& cartridge) {
  cartridge.bank(banks::HOME).bytes(Bytes(TITLE_ADDRESS)).bytes({TITLE.begin(), TITLE.end()});
}

// What is too long for a line gets one for each member, so that whoever writes a manifest by hand can read this one.
std::string layOut(const Value& value, const std::string& indent) {
  std::string compact = Json::encode(value);
  Table table(value);
  if (compact.size() <= LONGEST_LINE || table.absent()) return compact;

  std::vector<std::string> members;
  std::string inner = indent + " ";
  bool isList = table.length() > 0;
  for (int at = 1; at <= table.length(); at++) members.push_back(layOut(table.get(at), inner));
  if (!isList) {
    for (const auto& [key, member] : table.entries())
      members.push_back(Json::encode(key) + ":" + layOut(member, inner));
    std::ranges::sort(members);
  }
  std::string text = isList ? "[" : "{";
  for (const std::string& member : members) text += (text.size() > 1 ? ",\n" : "\n") + inner + member;
  return text + "\n" + indent + (isList ? "]" : "}");
}

}  // namespace

PracticeCartridge PracticeCartridge::build(const Sources& sources) {
  Cartridge cartridge(banks::COUNT);
  writeTitle(cartridge);
  Build work(sources, cartridge);
  for (auto write : {writeTilesets, writeMaps, writeSprites, writeScreenArt, writeMoves, writeAnimations, writeItems,
                     writeTypes, writePalettes, writeSpecies, writeTrainers, writeEncounters, writeTexts, writeField}) {
    write(work);
  }
  writeSound(sources, work.ids, cartridge);
  work.requireEveryPictureUsed();

  Bytes bytes = cartridge.link();
  PracticeCartridge built{EDITION, {bytes.begin(), bytes.end()}};
  built.sha1 = kirvane::sha1(built.image);
  cartridge.manifest().set("romSha1"_n, built.sha1);
  built.manifest = layOut(cartridge.manifest(), "") + "\n";
  built.colorPacks = {{"data/palettes_gbc.lua", advancedPack(work)},
                      {"data/palettes_corsel.lua", thirdEditionPack(work)}};
  return built;
}

}  // namespace kirvane::cartridge
