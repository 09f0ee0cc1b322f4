/*
 * Writes the front and back pictures of species and turns their animations into data plus one
 * sheet of fully drawn frames. An animation consists of scripts, frames and bitmasks, and its
 * frames use tiles from the same decompressed stream as the front picture, so that stream is
 * handed along. A damaged animation costs only the `anim` field. The letter forms take the same
 * path through tables with a prefix of their own.
 */
#include "import/gen2/battle/SpeciesPictures.h"

#include "import/gen2/Sheets.h"
#include "kirvane/gen2/MonAnim.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int BACK_SIDE = 6, MOST_FRAMES = 64, LONGEST_PICTURE_SCRIPT = 128;
constexpr int FIRST_LATER_SPECIES = 152;  // from here on, frames lie in the bank of the letters' frames

// Where the four parts of one picture's animation lie.
struct AnimationPlaces {
  RomPlace play, idle, bitmasks, frames;
};

struct AnimationTables {
  std::string prefix;  // of the labels: the letters have tables of their own

  // The frames table of the letters is needed even for ordinary species, because `placesOf` takes
  // a bank from it.
  bool present(const RomExtractorGen2& in) const {
    for (const char* table : {"AnimationPointers", "AnimationIdlePointers", "BitmasksPointers", "FramesPointers"})
      if (!in.hasSymbol(prefix + table)) return false;
    return in.hasSymbol("GlyphidFramesPointers");
  }
  // `number` counts from 1, for species as for letters. Letters pass 1 to 26, so the change of
  // bank below never touches them.
  AnimationPlaces placesOf(const RomExtractorGen2& in, int number) const {
    const auto entry = [&](const char* table) { return in.rom().pointer(in.symbol(prefix + table), number - 1); };
    AnimationPlaces places{entry("AnimationPointers"), entry("AnimationIdlePointers"), entry("BitmasksPointers"),
                           entry("FramesPointers")};
    if (number >= FIRST_LATER_SPECIES) places.frames.bank = in.symbol("GlyphidFramesPointers").bank;
    return places;
  }
};

// A frame names a bitmask, which tells the tiles that differ from the picture at rest, and then those tiles.
void readMonFrames(const RomExtractorGen2& in, const AnimationPlaces& places, int side, Table anim) {
  require(side >= 5 && side <= 7, "a picture of this size cannot move");
  // The pointers end where the first of them leads.
  const int pointerBytes = in.rom().word(places.frames) - places.frames.address, frameCount = pointerBytes / 2;
  require(pointerBytes % 2 == 0 && frameCount >= 1 && frameCount <= MOST_FRAMES, "the frames cannot be counted");
  Table frames = anim.ensure("frames"_n), bitmasks = anim.ensure("bitmasks"_n);
  // From a bitmask's number in the ROM to its place in the list, counted from 1. Frames with the
  // bitmasks 3, 0, 3 store 1, 2, 1, and the list holds two.
  std::map<int, int> listedAt;
  for (int frame = 0; frame < frameCount; frame++) {
    RomCursor cursor{in.rom(), in.rom().pointer(places.frames, frame)};
    const int id = cursor.byte();
    const ByteView bitmask = in.row(places.bitmasks, id, MonAnim::bitmaskBytes(side));
    if (listedAt.emplace(id, bitmasks.length() + 1).second) bitmasks.append(listOf(bitmask));
    Table tiles = Table::make();
    // The frame has one byte for each set bit, in the order of the bits, so a byte may be read
    // only where the bit is set.
    for (int place = 0; place < side * side; place++)
      if (bit(bitmask, place)) tiles.append(cursor.byte());
    frames.append(Table::make({{"bitmask"_n, listedAt[id]}, {"tiles"_n, tiles}}));
  }
  anim.set("count"_n, frameCount);
}

// Each row is a command and its parameter, but END stands alone, so it is tested before a
// parameter is read.
Table readMonAnimScript(const RomExtractorGen2& in, RomPlace at) {
  RomCursor cursor{in.rom(), at};
  Table rows = Table::make();
  for (int command; (command = cursor.byte()) != MonAnim::END;) {
    rows.append(Table::list({command, cursor.byte()}));
    require(rows.length() < LONGEST_PICTURE_SCRIPT, "a script has no end");
  }
  return rows;
}

// The picture at rest and every frame, one below the other.
PixelData drawMonAnimSheet(const Table& anim, ByteView stream, int side) {
  // One more than the frames, for the picture at rest, which is number 0 and lies on top. With
  // side 7 and 3 frames the sheet is 56 by 224 pixels.
  const int pictures = anim.table("frames"_n).length() + 1;
  PixelData sheet = ImageWriter::blank(8 * side, 8 * side * pictures);
  for (int frame = 0; frame < pictures; frame++) {
    const std::vector<int> map = MonAnim::tileMap(anim, frame).value();
    Bytes tiles;
    for (int place = 0; place < count(map); place++) {
      // The tile numbers come from ROM data, so they are checked against the length of the stream
      // before a tile is copied.
      require(map[place] < count(stream) / TILE_BYTES, "a frame has a tile that the picture lacks");
      overlayTiles(tiles, place, stream, 1, map[place]);
    }
    ImageWriter::blit(sheet, drawSheet(tiles, squareSheet("", side, PICTURE)), 0, 8 * side * frame);
  }
  return sheet;
}

Value monAnimation(const RomExtractorGen2& in, const AnimationPlaces& places, int side, ByteView stream,
                   const std::string& stem) {
  Table anim = Table::make({{"tiles"_n, side}});
  // The frames must be in `anim` before the sheet is drawn, since the drawing reads them from
  // there. The sheet is saved last, after the scripts have proved readable.
  readMonFrames(in, places, side, anim);
  add(anim, {{"play"_n, readMonAnimScript(in, places.play)}, {"idle"_n, readMonAnimScript(in, places.idle)}});
  require(!anim.table("play"_n).empty(), "the script is empty");
  anim.set("sheet"_n, in.save(drawMonAnimSheet(anim, stream, side), "battle/anim/" + stem + ".png"));
  return anim;
}

Table readLetterForm(const RomExtractorGen2& in, int index, int side) {
  const std::string letter(1, static_cast<char>('A' + index)), stem = "glyphid_" + lowerCase(letter);
  Table form = Table::make();
  // Gives the whole stream, and none when the picture is damaged.
  const auto addPicture = [&](const Name& field, const char* folder, int pointer, int tiles) {
    Bytes stream;
    form.set(field, in.ifReadable(formatText("glyphid %s %s", letter, field.text()), [&] {
      // Each row has two far pointers of 3 bytes: the front picture's at 0 and the back's at 3.
      stream = in.decompressPicture(farPointer(in.row(in.symbol("GlyphidPicPointers"), index, 6), pointer));
      return writeSheet(in, stream, squareSheet(formatText("battle/%s/%s.png", folder, stem), tiles, BY_COLUMNS));
    }));
    return stream;
  };
  const Bytes front = addPicture("spriteFront"_n, "front", 0, side);
  addPicture("spriteBack"_n, "back", 3, BACK_SIDE);
  // The animation draws on the stream of the front picture, so it is left out when that picture
  // could not be read.
  if (const AnimationTables tables{"Glyphid"}; tables.present(in) && !form.get("spriteFront"_n).absent())
    form.set("anim"_n, in.ifReadable(formatText("glyphid %s anim", letter), [&] {
      return monAnimation(in, tables.placesOf(in, index + 1), side, front, stem);
    }));
  return form;
}

}  // namespace

void addPictures(const RomExtractorGen2& in, const Order::Entry& species, int side, Table record) {
  const Manifest::SpeciesAssets assets = in.manifest().assets(species.name);
  if (assets.hasFront()) {
    // The manifest may name the file; otherwise it is the species name in lower case. The sheet of
    // the animation gets the same stem.
    const std::string stem = assets.front().value_or(lowerCase(species.name));
    const Bytes stream = in.decompressLz3Symbol(assets.frontLabel());  // the tiles of the frames follow the picture's
    record.set("spriteFront"_n, writeSheet(in, stream, squareSheet("battle/front/" + stem + ".png", side, PICTURE)));
    if (const AnimationTables tables; assets.moves() && tables.present(in))
      record.set("anim"_n, in.ifReadable(species.name + " anim", [&] {
        return monAnimation(in, tables.placesOf(in, species.number), side, stream, stem);
      }));
  }
  if (assets.hasBack()) {
    const std::string file = "battle/back/" + assets.back().value_or(lowerCase(species.name)) + ".png";
    record.set("spriteBack"_n, copySheet(in, assets.backLabel(), squareSheet(file, BACK_SIDE, PICTURE)));
  }
}

void addLetterForms(const RomExtractorGen2& in, Table record) {
  // Nothing is done for an edition that lacks the letter species or its pictures.
  if (record.absent() || !in.hasSymbol("GlyphidPicPointers")) return;
  Table letters = record.ensure("letters"_n);
  for (char letter = 'A'; letter <= 'Z'; letter++)
    letters.set(Value(std::string(1, letter)), readLetterForm(in, letter - 'A', record.get("picSize"_n).integer()));
  // Fields that `addPictures` left unset are taken from the letter A, so that the species can be
  // shown without choosing a letter.
  for (const Name& field : {"spriteFront"_n, "spriteBack"_n, "anim"_n})
    if (record.get(field).absent()) record.set(field, letters.table("A"_n).get(field));
}

}  // namespace kirvane::gen2::stages
