/*
 * Gives tests a game's sound, driven by hand: listen updates the music, mixes one frame and
 * repeats, while heard and hertz measure what came. Sound, music and chip settings are static and
 * would outlive a test, so the destructor puts them back.
 */
#pragma once
#include <gmock/gmock.h>

#include "Programs.h"
#include "audio/ChipAudio.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "host/sound/Sound.h"
#include "support/Hearing.h"
#include "support/Logged.h"
#include "support/TempFolder.h"

namespace kirvane {

// A game's sound, in which time passes only by `listen`.
class Listening : public testing::Test {
 protected:
  Listening() {
    SoundOutput::openByHand();
    Runtime::install(events, hooks, errors);
  }
  ~Listening() override {
    Runtime::reset();
    Sound::invalidate();
    Sound::applyOptions({});
    Music::reload();
    Music::playMap({}, "");
    Music::applyOptions({});
    Music::update({});
    ChipAudio::setSuspended(false);
    ChipAudio::invalidate();
    ChipAudio::shutdown();
    SoundOutput::close();
  }

  // What is heard in so many ticks of 1/60 s.
  SoundData listen(int ticks) {
    SoundData all(ticks * chip::FRAME_SAMPLES);
    // Music goes first in each tick, so that what it changes is there before the frame is mixed.
    for (auto out = all.samples().begin(); out != all.samples().end();) {
      Music::update(data);
      out = std::ranges::copy(SoundOutput::mix(chip::FRAME_SAMPLES).samples(), out).out;
    }
    return all;
  }
  // Six ticks, the first of which let the mixer glide to new settings.
  SoundData heard() { return hearing::part(listen(6), 0.04, 0.1); }
  // Rounded to 8 Hz so that tests can compare exactly: 438 becomes 440.
  int hertz() { return static_cast<int>(std::lround(hearing::pitch(heard()) / 8) * 8); }

  // The member data holds this same audio table, so what is added here shows there at once.
  void define(const char* table, const std::string& label, const Value& definition) {
    audio.table(Value(table)).set(Value(label), definition);
  }
  // A failed ASSERT returns from put, not from the test that called it.
  static void put(const std::string& path, const std::string& bytes) {
    ASSERT_TRUE(Files::game().createFolder(path.substr(0, path.rfind('/') + 1)));
    ASSERT_TRUE(Files::game().write(path, bytes));
  }
  // The source must be one function expression; it is read as the first entry of a table.
  static Function mod(const std::string& source) { return Function(literal("{" + source + "}").get(1)); }
  // The payloads of an event from now on.
  std::shared_ptr<std::vector<std::string>> record(const char* event) {
    // Shared with the handler, which outlives this call.
    auto seen = std::make_shared<std::vector<std::string>>();
    events->on(event, Function([seen](const Values& given) {
                 seen->push_back(spelled(given[0]));
                 return Values{};
               }));
    return seen;
  }
  static std::string payload(const std::string& source) { return spelled(literal(source)); }
  TempGameFiles files;
  std::shared_ptr<EventBus> events = std::make_shared<EventBus>();
  std::shared_ptr<HookBus> hooks = std::make_shared<HookBus>();
  Table errors = Table::make();
  Table audio = literal("{songs = {}, sfx = {}, cries = {}}");
  Table data = Table::make({{"audio"_n, audio}});
};

}  // namespace kirvane
