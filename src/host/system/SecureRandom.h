#pragma once
#include <optional>
#include <string>

namespace kirvane {

// Bytes that nobody can guess, from the system; nothing when it has none. They leave the game's luck alone.
std::optional<std::string> secureRandomBytes(size_t count);
std::optional<std::string> randomUuid();  // of version 4, in lower case

}  // namespace kirvane
