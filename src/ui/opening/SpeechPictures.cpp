/*
 * Turns the picture descriptor of a speech step into a loaded image. The constructor loads the
 * pictures that are needed in any case; resolve() then brings a descriptor to record form through
 * spelledOut() and hands out a kept picture where one fits, or loads a fresh one. meansPlayer()
 * and speciesOf() go through the same conversion, so a word and its written-out record get the
 * same answer.
 */
#include "ui/opening/SpeechPictures.h"

#include "core/Assets.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "kirvane/Sprites.h"

namespace kirvane {

namespace {

constexpr const char *PROFESSOR_CLASS = "OPP_PROF_TOBRIN", *RIVAL_CLASS = "OPP_TULM1";

SpeechPicture load(const std::string& path, bool trueColor = false) {
  // An empty path gives an empty image without a lookup. The colour flag is dropped whenever there
  // is no image, so a set flag implies a picture.
  const Image image = path.empty() ? Image() : Assets::optionalImage(path);
  return {image, trueColor && image};
}

SpeechPicture load(const SpritePath& found) {
  return load(found.path.value_or(""), found.trueColor);
}

SpeechPicture load(const Table& record, const Name& field) {
  return load(record.get(field).text(), record.get("trueColor"_n).truthy());
}

SpeechPicture trainerPicture(const Table& data, const std::string& id) {
  return load(Data(data).trainers().table(Value(id)), "pic"_n);
}

SpeechPicture speciesPicture(const Table& data, const std::string& id) {
  return load(Sprites::path(data, id, Side::front, "tobrin"));
}

SpeechPicture spritePicture(const Table& data, const std::string& id) {
  return load(Data(data).sprites().table(Value(id)), "image"_n);
}

SpeechPicture playerPicture(const Table& data) {
  return load(Sprites::playerPath(data, Side::front, {"intro", false, false, {}}));
}

// Anything but text is taken to be a record already. A word other than the three reserved ones
// becomes an id of type "kirvane", so a misspelt "rivl" is looked up as a species.
Table spelledOut(const Value& descriptor) {
  if (descriptor.kind() != Kind::text) return Table(descriptor);
  const std::string word = descriptor.text();
  if (word == "player") return Table::make({{"type"_n, "player"}});
  if (word == "tobrin") return Table::make({{"type"_n, "trainer"}, {"id"_n, PROFESSOR_CLASS}});
  if (word == "rival") return Table::make({{"type"_n, "trainer"}, {"id"_n, RIVAL_CLASS}});
  return Table::make({{"type"_n, "kirvane"}, {"id"_n, word}});
}

}  // namespace

SpeechPictures::SpeechPictures(const Table& data) {
  const Table config = Data(data).field().table("tobrinSpeech"_n);
  // Has to be set before `demo` is loaded from it; resolve() later compares ids with it to reuse
  // that picture.
  demoSpecies = config.get("demoSpecies"_n).text("BRANNIK");
  professor = trainerPicture(data, PROFESSOR_CLASS);
  rival = trainerPicture(data, RIVAL_CLASS);
  demo = speciesPicture(data, demoSpecies);
  player = playerPicture(data);
  shrunk = load(config.get("shrink1"_n).text("assets/generated/intro/shrink1.png"));
  smallest = load(config.get("shrink2"_n).text("assets/generated/intro/shrink2.png"));
  walker = spritePicture(data, FieldDefaults::fieldValue(data, "playerSprites"_n, "walk"_n).text()).image;
  // Steps in both when the dataset's walking sprite has no usable name and when its image does not
  // load.
  if (!walker) walker = spritePicture(data, "SPRITE_OXA").image;
}

SpeechPicture SpeechPictures::resolve(const Table& data, const Value& descriptor) const {
  const Table record = spelledOut(descriptor);
  const std::string type = record.get("type"_n).text(), id = record.get("id"_n).text();
  const std::string path = record.get("path"_n).text();
  // A kept picture without an image does not count, so one that failed in the constructor is tried
  // again here.
  const auto either = [](const SpeechPicture& kept, auto fresh) { return kept.image ? kept : fresh(); };
  if (type == "trainer")
    return either(id == PROFESSOR_CLASS ? professor
                  : id == RIVAL_CLASS   ? rival
                                        : SpeechPicture(),
                  [&] { return trainerPicture(data, id); });
  // A path in the record takes the place of the player's usual picture.
  if (type == "player") return path.empty() ? either(player, [&] { return playerPicture(data); }) : load(path);

  // A type that matches none of the three tests leaves this empty, and an empty picture is never
  // marked as mirrored.
  SpeechPicture found;
  if (type == "kirvane") found = id == demoSpecies ? demo : speciesPicture(data, id);
  if (type == "image") found = load(path);
  if (type == "sprite") found = spritePicture(data, id);
  found.mirrored = found.image && record.get("flip"_n).truthy();
  return found;
}

bool SpeechPictures::meansPlayer(const Value& descriptor) {
  return spelledOut(descriptor).get("type"_n).text() == "player";
}

std::string SpeechPictures::speciesOf(const Value& descriptor) {
  const Table record = spelledOut(descriptor);
  return record.get("type"_n).text() == "kirvane" ? record.get("id"_n).text() : "";
}

}  // namespace kirvane
