#pragma once
#include <string>

#include "base/Result.h"

namespace kirvane {

// One secret of ours in the desktop's Secret Service. A call waits for it, and for the player when the keyring is
// locked. Each fails where there is none; one that does not answer is not asked again in this run. Main thread only.
class Keyring {
 public:
  Keyring(std::string purpose, std::string identity) : purpose_(std::move(purpose)), identity_(std::move(identity)) {}
  Result<std::string> read() const;  // empty when it holds none
  Result<void> write(const std::string& secret) const;
  Result<void> remove() const;

 private:
  std::string purpose_, identity_;
};

}  // namespace kirvane
