#pragma once
#include <map>

#include "core/gen2/Opcodes.h"
#include "import/Extractor.h"
#include "import/gen2/Manifest.h"

namespace kirvane::gen2 {

// Whether the cartridge's own code could name this place.
bool romAddrOk(RomPlace at);

// Takes a second-generation cartridge apart, stage by stage, and offers the stages what they have in common. Stages.h
// lists them.
class RomExtractorGen2 : public Extractor {
 public:
  static constexpr int STAGE_COUNT = 27;

  explicit RomExtractorGen2(Extraction extraction);

  const Manifest& manifest() const { return manifest_; }
  const Opcodes& opcodes() const { return opcodes_; }
  const std::string& edition() const { return edition_; }
  bool thirdEdition() const { return edition_ == "belmire"; }

  bool holds(RomPlace at) const { return romAddrOk(at) && Rom::offset(at) < rom().size(); }
  // Unlike Rom::bytes, these raise where they would leave the bank.
  uint8_t byte(RomPlace at) const { return rom().byte(at); }
  ByteView bytes(RomPlace at, int length) const;
  // For what may be shorter than this: what follows it there is never used, whatever bank it lies in.
  Bytes atMost(RomPlace at, int length) const;
  ByteView table(const std::string& label, int length) const { return bytes(symbol(label), length); }
  ByteView row(RomPlace table, int index, int size) const { return bytes(table + index * size, size); }
  std::string string(RomPlace at, int most) const { return rom().readString(at, charmap(), most).text; }

  Bytes decompress(RomPlace at) const;
  Bytes decompressLz3Symbol(const std::string& label) const { return decompress(symbol(label)); }
  // A picture of a table of far pointers. Its bank is stored in a form of its own, and it may run on into the next.
  Bytes decompressPicture(RomPlace stored) const;
  int picBank(int stored) const;
  int palMapBank() const { return thirdEdition() ? 0x13 : 0x02; }

  Value mapNameByIds(int group, int number) const;  // absent for no map
  Value speciesName(int number) const { return manifest_.species()[number]; }
  Value typeName(int number) const;  // the number, when it has none

  // With OSTREVAN_IMPORT_TRACE=1, to standard output.
  void trace(const std::string& message) const;
  // For what the game can do without. A failure gives nothing and is traced as "what: why", a form that no other line
  // of the trace has. Nothing ticks in here, since giving the import up is a failure too.
  Value ifReadable(const std::string& what, const std::function<Value()>& read) const;

  std::string writeRaw(const std::string& name, ByteView bytes) const;  // as `save` has them

 private:
  void runStages() override;
  void begin(const char* caption);
  template <class Stage, class... Earlier>
  auto stage(const char* caption, Stage extract, const Earlier&... earlier) {
    begin(caption);
    return extract(*this, earlier...);
  }

  Manifest manifest_;
  std::string edition_;
  Opcodes opcodes_;
  std::map<std::pair<int, int>, std::string> mapNames_;
  std::map<int, std::string> typeNames_;
  bool tracing_;
};

}  // namespace kirvane::gen2
