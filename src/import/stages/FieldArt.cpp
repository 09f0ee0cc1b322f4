/*
 * Builds one picture out of 8 x 8 tiles that a callback picks by number; the minigame's title and
 * the intro use it.
 */
#include "import/stages/FieldArt.h"

namespace kirvane::stages {

PixelData composeTilemap(ByteView numbers, int columns, const std::function<const PixelData*(int number)>& tileOf) {
  // Only whole rows get height, so the count should be a multiple of columns.
  PixelData image(8 * columns, 8 * (count(numbers) / columns), ImageWriter::CLEAR);
  for (int cell = 0; cell < count(numbers); cell++)
    if (const PixelData* tile = tileOf(numbers[cell]))
      ImageWriter::blit(image, *tile, cell % columns * 8, cell / columns * 8);
  return image;
}

}  // namespace kirvane::stages
