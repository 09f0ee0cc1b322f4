/*
 * Packs and unpacks single blocks with the LZ4 library.
 */
#include "host/Lz4.h"

#include <lz4.h>

namespace kirvane {

std::string lz4Compressed(std::span<const std::byte> bytes) {
  const int size = static_cast<int>(bytes.size());
  std::string block(LZ4_compressBound(size), 0);
  // The string starts at the worst-case size and shrinks to what was written.
  block.resize(LZ4_compress_default(reinterpret_cast<const char*>(bytes.data()), block.data(), size, block.size()));
  return block;
}

bool lz4Expand(std::string_view block, std::span<std::byte> into) {
  const int size = static_cast<int>(into.size());
  // Damaged input gives a negative number, which never equals the size.
  return LZ4_decompress_safe(block.data(), reinterpret_cast<char*>(into.data()), block.size(), size) == size;
}

}  // namespace kirvane
