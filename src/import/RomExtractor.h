#pragma once
#include "import/Extraction.h"
#include "import/ImageWriter.h"
#include "import/ImportManifest.h"
#include "import/ManifestTables.h"
#include "import/Rom.h"

namespace kirvane {

// Takes a first-generation cartridge apart, stage by stage, and offers the stages what they have in common. A stage
// reads the cartridge and the manifest, never what another one wrote. stages/Stages.h lists them.
class RomExtractor {
 public:
  static constexpr int STAGE_COUNT = 17;
  using Backdrop = ImageWriter::Backdrop;

  explicit RomExtractor(Extraction extraction);
  void run();

  const Rom& rom() const { return rom_; }
  const manifest::ImportManifest& manifest() const { return manifest_; }
  const CacheFs& cache() const { return cache_; }
  const Charmap& charmap() const { return charmap_; }
  bool hasSymbol(const std::string& key) const;
  RomPlace symbol(const std::string& key) const;

  void tick(int current, int total) const;  // how much of the current stage is done

  ByteView table(const std::string& key, int length) const { return rom_.bytes(symbol(key), length); }
  Bytes readTerminated(RomPlace at, uint8_t terminator, int limit = 256) const;
  std::vector<std::string> readNames(const std::string& key, size_t count) const;  // one behind the other
  PixelData sheet(const std::string& key, int width, int height, Backdrop backdrop = Backdrop::opaque) const;
  // One of which only the first bytes are stored; the rest is shade 0.
  PixelData shortSheet(RomPlace at, int stored, int width, int height, Backdrop backdrop = Backdrop::opaque) const;
  std::vector<PixelData> tiles(const std::string& key, int count, Backdrop backdrop = Backdrop::opaque) const;

  // Pictures are named from "assets/generated/" on. What writes one gives its whole path, as records hold it.
  void write(const std::string& module, const Value& value) const;
  std::string save(const PixelData& image, const std::string& name) const;
  std::string raw2bpp(const std::string& key, int width, int height, const std::string& name,
                      Backdrop backdrop = Backdrop::opaque) const;
  std::string raw1bpp(const std::string& key, int width, int height, const std::string& name,
                      Backdrop backdrop = Backdrop::opaque) const;
  int writeCompressedPic(const std::string& key, const std::string& name) const;  // gives its side in tiles

  // The id of a number. One that the manifest lacks shows in the data, as SPECIES_BF, and does not end the import.
  std::string species(int number) const;
  std::string item(int number) const;
  Value move(int number) const;  // absent for the empty slot, 0
  std::string type(int number) const;

 private:
  Rom rom_;
  manifest::ImportManifest manifest_;
  CacheFs cache_;
  ReportProgress report_;
  Charmap charmap_;
  int stagesDone_ = 0;
  std::string caption_;
};

}  // namespace kirvane
