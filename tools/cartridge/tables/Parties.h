// The parties of each trainer class, numbered: those of data/trainers.txt, and those that the maps write out.
#pragma once
#include "art/MapLayout.h"

namespace kirvane::cartridge {

class Parties {
 public:
  Parties(const std::vector<Section>& classes, const std::map<std::string, MapLayout>& maps);
  // The words of each are its levels and species. A position that nobody has taken repeats the first party.
  std::vector<Line> of(const std::string& trainerClass) const;
  int numberOf(const MapObject& trainer) const;

 private:
  struct OfClass {
    std::map<int, Line> byNumber;
    int skippedTo = 0;  // the parties of the maps stay below it
  };

  void add(const MapObject& trainer);

  std::map<std::string, OfClass> classes_;
};

}  // namespace kirvane::cartridge
