/*
 * Builds the practice cartridge of one edition, together with its manifest and the texts that ship
 * beside it. The writer for the edition's generation fills the banks and the manifest; linking
 * then gives the final bytes, whose hash goes into the manifest before that is laid out as JSON.
 * The glossary comes last, since it draws on both the manifest and the shipped texts.
 */
#include "PracticeCartridge.h"

#include "Generations.h"
#include "Glossary.h"
#include "base/text/Ascii.h"
#include "base/text/Json.h"
#include "core/GameVersion.h"
#include "host/Sha1.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t TITLE_ADDRESS = 0x134;
constexpr int BANKS_OF_A_GENERATION = 64;  // the second has twice as many
constexpr size_t LONGEST_LINE = 110;

void writeTitle(Cartridge& cartridge, const EditionRecord& edition) {
  const std::string title = upperCase(edition.id) + " PRACTICE";
  // The zeros fill the bank up to the address of the title.
  cartridge.bank(0).bytes(Bytes(TITLE_ADDRESS)).bytes({title.begin(), title.end()});
}

// What is too long for a line gets one for each member, so that whoever writes a manifest by hand can read this one.
std::string layOut(const Value& value, const std::string& indent) {
  std::string compact = Json::encode(value);
  Table table(value);
  if (compact.size() <= LONGEST_LINE || table.absent()) return compact;

  std::vector<std::string> members;
  std::string inner = indent + " ";
  // A table with numbered entries is written as a list; one without them is written by its keys.
  bool isList = table.length() > 0;
  for (int at = 1; at <= table.length(); at++) members.push_back(layOut(table.get(at), inner));
  if (!isList) {
    for (const auto& [key, member] : table.entries())
      members.push_back(Json::encode(key) + ":" + layOut(member, inner));
    // Sorting frees the text from the order in which the table hands out its entries.
    std::ranges::sort(members);
  }
  std::string text = isList ? "[" : "{";
  for (const std::string& member : members) text += (text.size() > 1 ? ",\n" : "\n") + inner + member;
  return text + "\n" + indent + (isList ? "]" : "}");
}

}  // namespace

PracticeCartridge PracticeCartridge::build(const Sources& sources) {
  const EditionRecord& edition = sources.edition();
  Cartridge cartridge(BANKS_OF_A_GENERATION * edition.generation);
  writeTitle(cartridge, edition);
  PracticeCartridge built{edition.id};
  if (edition.generation == 1) {
    built.shipped = writeFirstGeneration(sources, cartridge);
  } else {
    for (const auto& [path, table] : writeSecondGeneration(sources, cartridge))
      built.shipped[path] = layOut(table, "") + "\n";
  }

  const Bytes bytes = cartridge.link();
  built.image.assign(bytes.begin(), bytes.end());
  built.sha1 = kirvane::sha1(built.image);
  cartridge.manifest().set("romSha1"_n, built.sha1);
  built.manifest = layOut(cartridge.manifest(), "") + "\n";
  // The right side is evaluated first, so the glossary sees the shipped texts without an entry for
  // itself.
  built.shipped["tools/names/" + edition.id + ".txt"] = glossary(sources, cartridge.manifest(), built.shipped);
  return built;
}

}  // namespace kirvane::cartridge
