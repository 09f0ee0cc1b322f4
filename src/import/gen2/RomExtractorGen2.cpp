/*
 * Runs the extraction of a second-generation cartridge from the first stage to the last, and gives
 * the stages their shared means of reading. The constructor settles the edition, its opcodes and
 * the names of maps and types, which the stages then look up by number. runStages calls the stages
 * in order and hands the results of some to later ones. The reading methods turn a bank and
 * address into bytes or decompressed data, and differ in how far they may read and in what happens
 * at the end.
 */
#include "import/gen2/RomExtractorGen2.h"

#include <cstdio>

#include "base/Merge.h"
#include "core/GameVersion.h"
#include "host/Environment.h"
#include "import/gen2/Stages.h"

namespace kirvane::gen2 {

namespace {

constexpr int LAST_BANK = 0x7F, END_OF_BANK = 2 * Rom::BANK_SIZE;

// How the bank of a picture is stored: in the first two editions wrongly for three banks, in the third always lower.
constexpr std::pair<int, int> FIX_PIC_BANK[] = {{0x13, 0x1F}, {0x14, 0x20}, {0x1F, 0x2E}};
// Added to the stored bank in the third edition: 0x12 stands for bank 0x48.
constexpr int PICS_FIX = 0x36;

// The list of cartridges may have only the dump, or only another that the manifest describes.
std::string editionOf(const std::string& dump, const Manifest& manifest) {
  // The dump's own hash goes first, so the manifest's only decides when the dump isn't listed.
  // When neither is, the edition is taken to be "orvo".
  for (const std::string& hash : {dump, manifest.romSha1()})
    if (const EditionRecord* edition = GameVersion::forSha1(hash)) return edition->id;
  return "orvo";
}

void printTrace(const std::string& line) {
  std::printf("[orvo import] %s\n", line.c_str());
  // Flushed line by line, so that the last stage can still be read if the process ends abruptly.
  std::fflush(stdout);
}

}  // namespace

// Bank 0 is addressed from 0 up to BANK_SIZE, each other bank in the window from BANK_SIZE to
// END_OF_BANK, which is itself outside. An address in the lower half together with bank 5 is
// therefore refused.
bool romAddrOk(RomPlace at) {
  if (at.bank == 0) return at.address >= 0 && at.address < Rom::BANK_SIZE;
  return at.bank > 0 && at.bank <= LAST_BANK && at.address >= Rom::BANK_SIZE && at.address < END_OF_BANK;
}

void stages::extractConstants(const RomExtractorGen2& in) {
  // No stage reads these, so only the player would find out that they are missing.
  for (const Name& list :
       {"specialOrder"_n, "evolveMethodOrder"_n, "battleBgEffectOrder"_n, "battleAnimBgPaletteOrder"_n})
    in.manifest().require(list);
  for (const Manifest::Map& map : in.manifest().mapGroups())
    for (const Name& side : {"width"_n, "height"_n})
      if (map.fields().get(side).kind() != Kind::number)
        throw Error(formatText("constants.mapGroups has no %s for %s", side.text(), map.name()));
  // A deep copy, so that the added `generation` doesn't end up in the manifest that the later
  // stages read.
  Table constants = Merge::deepCopy(in.manifest().constants());
  constants.set("generation"_n, 2);
  in.write("constants", constants);
  in.tick(1, 1);
}

// Members are initialised in the order of their declaration, not of this list. The edition needs
// the manifest, and the opcodes need both, so the class must declare them in that order.
RomExtractorGen2::RomExtractorGen2(Extraction extraction)
    : Extractor(extraction, STAGE_COUNT),
      manifest_(extraction.manifest),
      edition_(editionOf(extraction.romSha1, manifest_)),
      opcodes_(Opcodes::forEdition(edition_, manifest_.opcodes())),
      tracing_(environmentSwitch("OSTREVAN_IMPORT_TRACE")) {
  for (const Manifest::Map& map : manifest_.mapGroups()) mapNames_[{map.group(), map.map()}] = map.name();
  // Of two names for one number always the same one counts, whatever order the heap keeps them in.
  for (const auto& [name, number] : manifest_.types().entries()) {
    // The alphabetically first name wins. A type whose value is no number goes under -1.
    std::string& known = typeNames_[number.integer(-1)];
    if (known.empty() || name.text() < known) known = name.text();
  }
}

// The order matters where a stage takes what another returned: scripts need the maps and the
// standard scripts, the speech needs the species, and the sound programs need the maps. Two steps
// depend on the edition for which function they call, but keep their caption and place.
void RomExtractorGen2::runStages() {
  using namespace stages;
  stage("Game constants", extractConstants);
  stage("Fonts", extractFont);
  stage("Color palettes", extractPalettes);
  stage("World tiles", extractTilesets);
  const Table maps = stage("Maps", extractMaps);
  stage("Overworld sprites", extractSprites);
  const Table stdScripts = stage("Std scripts", extractStdScripts);
  stage("Scripts & text", extractScriptsAndText, maps, stdScripts);
  stage("Dialogue", extractText);
  const Table species = stage("Kirvane", extractKirvane);
  stage("Moves", extractMoves);
  stage("Items", extractItems);
  stage("Marts", extractMarts);
  stage("Wild encounters", extractEncounters);
  stage("Trainers", extractTrainers);
  stage("Voskdex", extractVoskdex);
  stage("Landmarks", extractLandmarks);
  stage("Menu icons", extractIcons);
  stage("Intro movie", thirdEdition() ? BelmireMovie::extractIntro : extractIntro);
  stage("Menu graphics", extractMenuGfx);
  if (thirdEdition()) extractMobileGfx(*this);
  extractTobrinSpeech(*this, species);
  stage("Title screen", thirdEdition() ? BelmireMovie::extractTitle : extractTitle);
  stage("Credits", extractCredits);
  stage("Diploma", extractDiploma);
  stage("Trade animation", extractTrade);
  stage("Sound programs", extractAudio, maps);
  stage("Battle animations", extractBattleAnims);
  stage("Remaining data (stubs)", extractStubs);
}

void RomExtractorGen2::begin(const char* caption) {
  const int number = beginStage(caption);
  if (tracing_) printTrace(formatText("%d/%d %s", number, STAGE_COUNT, caption));
}

void RomExtractorGen2::trace(const std::string& message) const {
  if (tracing_) printTrace("  " + message);
}

// For data that an import can do without: an Error is traced and becomes an absent value. Other
// exceptions still get through.
Value RomExtractorGen2::ifReadable(const std::string& what, const std::function<Value()>& read) const {
  try {
    return read();
  } catch (const Error& failure) {
    trace(what + ": " + failure.what());
    return {};
  }
}

ByteView RomExtractorGen2::bytes(RomPlace at, int length) const {
  const ByteView read = rom().bytes(at, length);
  // The offset isn't used: the call is there to raise when the last byte's address has run out of
  // its bank. An empty read has no last byte to check.
  if (length > 0) Rom::offset(at + (length - 1));
  return read;
}

// Always returns `length` bytes: where the ROM ends sooner, the rest is zeros. With 16 asked for
// and 10 left, the last 6 are 0.
Bytes RomExtractorGen2::atMost(RomPlace at, int length) const {
  rom().byte(at);  // raises when it lies nowhere
  const ByteView stored = rom().bytes(at, std::min<int>(length, rom().size() - Rom::offset(at)));
  Bytes read(stored.begin(), stored.end());
  read.resize(length);
  return read;
}

// No length is stored anywhere: a stream ends by itself.
Bytes RomExtractorGen2::decompress(RomPlace at) const {
  // The rest of the bank is only an upper limit; a stream without a terminator in it raises.
  return Rom::decompressLz3(rom().bytes(at, END_OF_BANK - at.address));
}

Bytes RomExtractorGen2::decompressPicture(RomPlace stored) const {
  const RomPlace at{picBank(stored.bank), stored.address};
  // Reaches one bank further than decompress, since a picture may run on into the next one.
  return Rom::decompressLz3(rom().bytes(at, END_OF_BANK - at.address + Rom::BANK_SIZE));
}

// Returns at the first match, so a stored 0x13 becomes 0x1F and isn't changed again to 0x2E by the
// last pair. Banks that aren't listed are right as they are.
int RomExtractorGen2::picBank(int stored) const {
  if (thirdEdition()) return stored + PICS_FIX;
  for (const auto& [wrong, real] : FIX_PIC_BANK)
    if (stored == wrong) return real;
  return stored;
}

Value RomExtractorGen2::mapNameByIds(int group, int number) const {
  const auto found = mapNames_.find({group, number});
  return found == mapNames_.end() ? Value() : Value(found->second);
}

// A number without a name is returned as it is, so callers get a text or a number, whereas
// mapNameByIds gives an absent value.
Value RomExtractorGen2::typeName(int number) const {
  const auto found = typeNames_.find(number);
  return found == typeNames_.end() ? Value(number) : Value(found->second);
}

// Returns the asset's path, for the caller to put in its records.
std::string RomExtractorGen2::writeRaw(const std::string& name, ByteView bytes) const {
  if (auto written = cache().writeUnflushed(assetPath(name), std::string(bytes.begin(), bytes.end())); !written)
    throw Error("could not write " + name + ": " + written.message());
  return assetPath(name);
}

}  // namespace kirvane::gen2
