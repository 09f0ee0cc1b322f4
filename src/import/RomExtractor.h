#pragma once
#include "import/Extractor.h"
#include "import/ImageWriter.h"
#include "import/ImportManifest.h"
#include "import/ManifestTables.h"

namespace kirvane {

// Takes a first-generation cartridge apart, stage by stage, and offers the stages what they have in common. A stage
// reads the cartridge and the manifest, never what another one wrote. stages/Stages.h lists them.
class RomExtractor : public Extractor {
 public:
  static constexpr int STAGE_COUNT = 17;
  using Backdrop = ImageWriter::Backdrop;

  explicit RomExtractor(Extraction extraction);

  const manifest::ImportManifest& manifest() const { return manifest_; }

  ByteView table(const std::string& key, int length) const { return rom().bytes(symbol(key), length); }
  Bytes readTerminated(RomPlace at, uint8_t terminator, int limit = 256) const;
  std::vector<std::string> readNames(const std::string& key, size_t count) const;  // one behind the other
  PixelData sheet(const std::string& key, int width, int height, Backdrop backdrop = Backdrop::opaque) const;
  // One of which only the first bytes are stored; the rest is shade 0.
  PixelData shortSheet(RomPlace at, int stored, int width, int height, Backdrop backdrop = Backdrop::opaque) const;
  std::vector<PixelData> tiles(const std::string& key, int count, Backdrop backdrop = Backdrop::opaque) const;

  // As `save` has them.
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
  void runStages() override;
  manifest::ImportManifest manifest_;
};

}  // namespace kirvane
