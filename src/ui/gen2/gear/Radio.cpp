/*
 * Plays the radio as text and music: a fixed table of programmes gives each built-in station a
 * function that makes up its talk, and a song to go with it. Tuning picks a station, starts its
 * talk over and changes the music. After that each update counts towards the next line, and
 * nextLine asks the show for another round whenever the queue of wrapped lines has run dry.
 * Switching off gives the music back to the map.
 */
#include "ui/gen2/gear/Radio.h"

#include <algorithm>
#include <map>

#include "audio/Music.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "core/gen2/Clock.h"
#include "core/gen2/Data.h"
#include "map/gen2/Overworld.h"
#include "systems/gen2/RadioPassword.h"
#include "systems/gen2/wild/Nests.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

// What is said in one round of a show. Rounds count from 0, from when the listener tuned in.
struct Airing {
  const Table& data;
  const Save& save;
  int round;
};

bool isLullabyTime(const Save& save) {
  return Clock::daytime(save) == Daytime::night;
}

std::string tunesShow(const Airing& now) {
  const std::string day = Clock::weekdayName(Clock::weekday(now.save) + 1).value_or("");
  return isLullabyTime(now.save)
             ? Strings::get(
                   "This is NEVRA TUNES, and %s is nearly done. Put your boots by the stove. Here is something "
                   "slow, for the moths.",
                   day)
             : Strings::get("This is NEVRA TUNES, and a fine %s to you! Laces tied? Here is one to walk to.", day);
}

std::string luckyNumberShow(const Airing& now) {
  const Value number = now.save.get("luckyNumber"_n);
  if (number.kind() != Kind::number)
    return Strings::get("LUCKY NUMBER! The drum is full and nobody has turned it. Come to the RADIO TOWER and watch!");
  // Only the last five digits are read out, padded with zeros: 123456 is spoken as 23456, and 42
  // as 00042.
  return Strings::get(
      "LUCKY NUMBER! The last one out of the drum was… %05d! Does it end like the ID of one of your KIRVANE? Then "
      "hurry to the RADIO TOWER. We draw anew each FRIDAY.",
      number.integer() % 100000);
}

std::string passwordShow(const Airing& now) {
  return Strings::get(
      "MARIVEL here. Come closer, this is a secret. Today's password is… %s! Say it to me at the RADIO TOWER, and you "
      "get a point.",
      RadioPassword::today(now.save).word(Data(now.data)));
}

std::string fluteShow(const Airing&) {
  return Strings::get("FLUTE HOUR. No talk, just the flute. They say it would wake anything.");
}

// The professor goes through the grass of all maps, a species at a time.
std::string natureShow(const Airing& now) {
  const Data data(now.data);
  const Table grass = data.encounters().table("grass"_n);
  const auto maps = sortedEntries(grass);
  const std::string greeting = now.round > 0 ? "" : Strings::get("TOBRIN here, with NATURE NOTES. Is this on?") + " ";
  // Hour and round together step through the maps, and each full pass over them moves on by one
  // slot. With 10 maps at 14 o'clock, round 9 makes turn 23: map 3, slot 2 (wrapped to the number
  // of slots) and remark 3, all counted from 0.
  const int turn = Clock::hour(now.save) + now.round;
  const Value map = maps.empty() ? Value() : maps[turn % maps.size()].first;
  const Daytime daytime = Clock::daytime(now.save);
  const std::vector<Table> slots = recordsOf(grass.table(map).table("slots"_n).table(Value(daytimeWord(daytime))));
  std::string place =
      Nests::landmark(now.data, data.maps().table(map).get("landmark"_n).integer()).get("name"_n).text();
  // Without maps there are no slots either, so this return also keeps the division by maps.size()
  // below from meeting zero.
  if (slots.empty() || place.empty()) return greeting + Strings::get("All is quiet out there.");
  std::ranges::replace(place, '\n', ' ');
  constexpr const char* REMARKS[] = {Strings::source("I sat on one."), Strings::source("Do go and look."),
                                     Strings::source("One has my hat."), Strings::source("Tread softly.")};
  const std::string species = data.speciesName(slots[turn / maps.size() % slots.size()].get("species"_n).text());
  return greeting + Strings::get("At this hour, %s is out and about at %s. %s", species, place,
                                 Strings::get(REMARKS[turn % std::size(REMARKS)]));
}

// One built-in show. Where no night song is given, nightSong takes the value of song, so that tune
// can read either without a check. The flags are read elsewhere: playsOn in switchOff, far in
// isFar, thirdEditionOnly in stations.
struct Programme {
  const char *id, *name;
  int channel;
  std::string (*words)(const Airing&);
  const char *song, *nightSong = song;
  bool playsOn = false, far = false, thirdEditionOnly = false;
};
constexpr Programme PROGRAMMES[] = {
    {"NEVRA_TUNES", Strings::source("NEVRA TUNES"), 1, tunesShow, "Music_RadioMarch", "Music_RadioLullaby", true},
    {"LUCKY_NUMBER", Strings::source("LUCKY NUMBER"), 2, luckyNumberShow, "Music_RadioLucky"},
    {.id = "PASSWORD",
     .name = Strings::source("THE PASSWORD"),
     .channel = 3,
     .words = passwordShow,
     .song = "Music_RadioPassword",
     .thirdEditionOnly = true},
    {.id = "FLUTE_HOUR",
     .name = Strings::source("FLUTE HOUR"),
     .channel = 4,
     .words = fluteShow,
     .song = "Music_FluteChannel",
     .playsOn = true,
     .far = true},
    {"NATURE_NOTES", Strings::source("NATURE NOTES"), 5, natureShow, "Music_RadioTalk"}};

// Null for an id that is not built in, such as a mod's station; callers then give static, no song
// and not far.
const Programme* programmeOf(const std::string& id) {
  const auto found = std::ranges::find(PROGRAMMES, id, &Programme::id);
  return found == std::end(PROGRAMMES) ? nullptr : found;
}

}  // namespace

const BuiltInRecords& Radio::builtIn() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made;
    for (const Programme& one : PROGRAMMES) made.add(one.id, Table::make({{"channel"_n, one.channel}}));
    return made;
  }();
  return records;
}

std::vector<Radio::Station> Radio::stations(const Table& data) {
  const Table merged = data.table("gen2RadioChannels"_n), records = merged.absent() ? builtIn().byId() : merged;
  // The map sorts by channel, and try_emplace keeps the first station to claim one; as the records
  // come sorted, that is the lower id. A record that the check below skips never takes up its
  // channel.
  std::map<int, Station> byChannel;
  for (const auto& [key, value] : sortedEntries(records)) {
    const std::string id = key.text();
    const Table record(value);
    const Programme* own = programmeOf(id);
    const int channel = record.get("channel"_n).integer();
    if (channel < 1 || (own && own->thirdEditionOnly && GameVersion::active().engine != "belmire")) continue;
    byChannel.try_emplace(channel, Station{id, record.get("name"_n).text(own ? Strings::get(own->name) : id), channel});
  }
  std::vector<Station> all;
  for (const auto& [channel, station] : byChannel) all.push_back(station);
  return all;
}

bool Radio::isFar(const Station& station) {
  const Programme* own = programmeOf(station.id);
  return own && own->far;
}

// An empty queue makes nextLine begin the new station's first round at once, instead of finishing
// the old talk, so station_ and rounds_ have to be set before it is called. A channel without a
// station leaves station_ blank, which means static and no song.
void Radio::tune(int channel) {
  const std::vector<Station> all = stations(game_.data());
  const auto found = std::ranges::find(all, channel, &Station::channel);
  station_ = found == all.end() ? Station{} : *found;
  coming_.clear();
  lower_.clear();
  rounds_ = 0;
  nextLine();
  const Programme* own = programmeOf(station_.id);
  Music::stop();
  song_ = !own ? "" : isLullabyTime(save_) ? own->nightSong : own->song;
  Music::play(game_.data(), song_);
}

void Radio::nextLine() {
  constexpr int COLUMNS = 18;
  if (coming_.empty()) {
    const Programme* own = programmeOf(station_.id);
    const std::string words = own ? own->words({game_.data(), save_, rounds_++}) : Strings::get("Kssh… kssshh…");
    for (const std::string& line : wrapToColumns(words, COLUMNS)) coming_.push_back(line);
    // The blank line sets a round off from the next, and leaves something for front() below even
    // if the words wrap to nothing.
    coming_.emplace_back();
  }
  upper_ = std::exchange(lower_, coming_.front());
  coming_.pop_front();
  shownFor_ = 0;
}

void Radio::update() {
  constexpr int FRAMES_PER_LINE = 80;
  // The same counter types the line out in draw, one column a step: a full line of 18 is complete
  // after 18 steps and then stands until step 80.
  if (++shownFor_ == FRAMES_PER_LINE) nextLine();
}

void Radio::draw(const ShadePalette& colors) const {
  Chrome::box(Chrome::DIALOGUE, colors);
  Chrome::print(upper_, 1, 14, colors);
  Chrome::print(cutToColumns(lower_, shownFor_), 1, 16, colors);
}

void Radio::switchOff() {
  Overworld* world = Overworld::of(game_);
  if (!world) return Music::stop();
  // The song is handed over before the map's music is asked for, so that the world already holds
  // it by then.
  if (const Programme* own = programmeOf(station_.id); own && own->playsOn) world->keepSong(song_);
  world->playMapMusic();
}

}  // namespace kirvane::gen2
