#pragma once
#include <string_view>

#include "audio/chip/Program.h"

namespace kirvane::chip {

// The bytes that programs are read from. Copies share them, and nobody changes them.
class Banks {
 public:
  Banks() = default;
  // The program file is one bank after the other, in this order.
  Banks(std::string programFile, const std::vector<int>& order);
  void mountAsBankZero(std::shared_ptr<const std::string> blob);

  // All three raise BadProgram for what lies outside.
  int byte(Location at) const;
  int word(Location at) const { return byte(at) | byte({at.bank, at.address + 1}) << 8; }
  std::vector<ChannelStart> header(Location at) const;

 private:
  struct Bank {
    std::shared_ptr<const std::string> owner;
    std::string_view bytes;
  };
  std::map<int, Bank> banks_;
};

}  // namespace kirvane::chip
