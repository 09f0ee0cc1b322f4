#pragma once
#include "base/text/Json.h"
#include "core/GameVersion.h"
#include "host/DiskFiles.h"
#include "import/stages/Stages.h"
#include "support/Practice.h"

namespace kirvane {

// A practice cartridge and its manifest, for a test to change and to take apart in memory.
template <class Reader>
class DumpFor {
 public:
  using Stage = void (*)(const Reader&);

  explicit DumpFor(const std::string& edition = "oxa", int emptyBank = 63)
      : rom_(practice::cartridge(edition)),
        manifest_(*Json::decode(*DiskFiles(practice::packageFolder()).read(GameVersion::info(edition)->manifest))),
        free_{emptyBank, Rom::BANK_SIZE} {}

  // Stores a table in a bank that the cartridge leaves empty, and names it in the manifest.
  RomPlace put(const std::string& key, const Bytes& bytes) {
    const RomPlace at = free_;
    free_ = free_ + static_cast<int>(bytes.size());
    poke(at, bytes);
    manifest_.table("symbols"_n).set(Value(key), Table::list({at.bank, at.address}));
    return at;
  }
  void poke(RomPlace at, const Bytes& bytes) { std::ranges::copy(bytes, rom_.begin() + Rom::offset(at)); }
  void poke(size_t offset, uint8_t byte) { rom_[offset] = static_cast<char>(byte); }
  RomPlace place(const std::string& key) { return extractor().symbol(key); }
  void edit(const std::string& source) { Function::compile(source, "=edit", manifest_)({}); }  // the manifest

  Reader extractor(ReportProgress report = {}, std::string revision = "") {
    return Reader({rom_, manifest_, CacheFs("", files), std::move(report), std::move(revision)});
  }
  void run(Stage stage) { stage(extractor()); }

  // An expression over the fields of a generated module, as JSON.
  std::string written(const std::string& module, const std::string& expression) {
    const Table record = DataText::read(files.read(modulePath(module)).valueOr("")).valueOr(Table::make());
    return Json::encode(Function::compile("return " + expression, "=look", record)({})[0]);
  }
  PixelData picture(const std::string& name) {
    return PixelData::decode(files.read(assetPath(name)).valueOr("")).valueOr({});
  }

  MemoryStore files;

 private:
  std::string rom_;
  Table manifest_;
  RomPlace free_;
};
using Dump = DumpFor<RomExtractor>;

inline uint8_t low(RomPlace at) {
  return at.address & 0xFF;
}
inline uint8_t high(RomPlace at) {
  return at.address >> 8;
}

}  // namespace kirvane
