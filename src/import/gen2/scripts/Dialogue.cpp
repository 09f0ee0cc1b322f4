// The lines that the engine prints itself, by their labels.
#include "import/gen2/scripts/TextStream.h"

namespace kirvane::gen2::stages {

void extractText(const RomExtractorGen2& in) {
  const Order labels = in.manifest().engineTexts();
  Table texts = Table::make();
  for (const auto& [number, label] : labels.entries()) {
    if (in.hasSymbol(label)) texts.set(Value(label), decodeGen2Text(in, in.symbol(label)));
    in.tick(number, labels.size());
  }
  in.write("rom_text", texts);
}

}  // namespace kirvane::gen2::stages
