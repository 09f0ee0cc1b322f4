#pragma once
#include "sound/CommandSet.h"
#include "sound/Score.h"

namespace kirvane::cartridge {

struct Pace {
  std::optional<int> tempo;  // of a song
  std::optional<int> speed;  // without one the notes become effect rows, and a step is a frame
  int stepsPerBar = 0;
};

// Turns the words of one channel into the sound engine's commands.
class TrackWriter {
 public:
  struct Length {  // in steps
    int whole = 0;
    std::optional<int> loopsFrom, secondStart;
    bool operator==(const Length&) const = default;
    std::string shown() const;
  };

  TrackWriter(const Section& section, const Score::Instruments& instruments, Pace pace, int hardware);
  Track write(const std::vector<Line>& lines);
  const Length& length() const { return length_; }

 private:
  struct Note {
    int pitch, octave;  // as musicians count: middle C is C4
  };
  struct Mark {
    int offset, steps;
  };
  void begin();
  void read(const Line& line, size_t from);
  void word(const std::string& word);
  void sound(std::string_view what, std::string_view length);
  void setting(std::string_view key, const std::vector<std::string>& values);
  void voice(int packed);
  void musicNote(Note note);
  void effectRow(std::string_view what);
  void call(const std::string& phrase);
  void endRepeat(std::string_view times);
  void writePhrases();
  Mark mark();

  Note noteNamed(std::string_view name) const;
  int engineOctave(Note note) const;
  int position(const std::vector<std::string>& names, std::string_view name) const;
  void put(std::initializer_list<int> bytes) { track_.bytes.insert(track_.bytes.end(), bytes.begin(), bytes.end()); }
  void put(const Bytes& bytes) { track_.bytes.insert(track_.bytes.end(), bytes.begin(), bytes.end()); }
  void putPointer(int offset);

  const Section& section_;
  const Score::Instruments& instruments_;
  const CommandSet& commands_;
  const CommandSet::Codes codes_;
  Pace pace_;
  Track track_;
  Length length_;

  const Line* line_ = nullptr;  // that is being read
  int noteLength_ = 0;
  std::optional<int> octave_;  // unknown wherever the program can arrive from two places
  int envelope_ = 0xF0;        // of effect rows
  std::optional<Mark> loop_;
  std::vector<Mark> repeats_;
  std::map<std::string, std::vector<size_t>> calls_;  // where each phrase's address belongs
  bool inPhrase_ = false;
};

}  // namespace kirvane::cartridge
