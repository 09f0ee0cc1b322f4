#pragma once
#include <deque>

#include "kirvane/gen2/Save.h"
#include "kirvane/rules/BuiltInRecords.h"
#include "ui/gen2/Chrome.h"

namespace kirvane {
class Game;
}

namespace kirvane::gen2 {

// A receiver, the gear's or a wall's. Its stations are the records of `radio_channels`: ours have a song and a show,
// and one that a mod has added has only its name.
class Radio {
 public:
  struct Station {
    std::string id, name;
    int channel = 0;
  };
  static const BuiltInRecords& builtIn();
  static std::vector<Station> stations(const Table& data);  // by their channels; of two on one, the lower id
  static bool isFar(const Station& station);                // the gear needs a second card for it

  Radio(Game& game, Save save) : game_(game), save_(std::move(save)) {}
  void tune(int channel);
  const Station& station() const { return station_; }                         // without an id between stations
  void update();                                                              // once in a step
  const std::string& line() const { return lower_; }                          // that is being said
  void draw(const ShadePalette& colors = Chrome::DEFAULT_BOX_PALETTE) const;  // the dialogue box
  // A music station's song plays on as the map's. After any other, the map's comes back.
  void switchOff();

 private:
  void nextLine();

  Game& game_;
  Save save_;
  Station station_;
  std::string song_;  // the station's, whether or not there is a loudspeaker to play it
  std::deque<std::string> coming_;
  std::string upper_, lower_;
  int rounds_ = 0, shownFor_ = 0;
};

}  // namespace kirvane::gen2
