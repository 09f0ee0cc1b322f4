/*
 * Runs a mod's asset recipe, a Lua script that reads source images and writes derived ones into
 * the mod's own folder. `runFor` compares a stamp to see whether a run is due, compiles the recipe
 * in a pure environment and calls the function it returns with a context table. The functions of
 * that table share one `RecipeFiles`, which counts the images written. That count decides what
 * happens to the stamp after a failure and goes out with the final event.
 */
#include "mods/services/AssetTransform.h"

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/ModSource.h"
#include "base/PlainFunction.h"
#include "hooks/Runtime.h"
#include "import/CacheContract.h"
#include "import/ImageWriter.h"
#include "mods/manifest/ModManifest.h"
#include "mods/manifest/SafePath.h"
#include "mods/sandbox/Sandbox.h"
#include "mods/services/Lend.h"
#include "mods/vannor/PixelsFace.h"
#include "render/color/Shades.h"

namespace kirvane {

namespace {

// Wraps at 32 bits, which unsigned arithmetic allows. A recipe of just "a" gives 5381 * 33 + 97 =
// 177670, so "0002b606". It only serves to notice an edited recipe.
std::string recipeHash(std::string_view source) {
  uint32_t hash = 5381;
  for (const unsigned char byte : source) hash = hash * 33 + byte;
  return formatText("%08x", hash);
}

Value blankImage(const Values& given) {
  return PixelsHandle::make(ImageWriter::blank(given[0].integer(), given[1].integer(), pixelAt(given, 2, 0)));
}

// (target, source, x, y, sourceX, sourceY, width, height, mirrored)
void blitImage(const Values& given) {
  const PixelData source = pixelsIn(given[1]);
  // An omitted width or height is that of the whole source.
  ImageWriter::blit(
      pixelsIn(given[0]), source, given[2].integer(), given[3].integer(),
      {given[4].integer(), given[5].integer(), given[6].integer(source.width()), given[7].integer(source.height())},
      given[8].truthy() ? ImageWriter::Mirror::yes : ImageWriter::Mirror::no);
}

Value matteImage(const Value& image) {
  // Changes the given image and returns the same handle, while `recolorImage` leaves its input
  // alone and makes a new one.
  pixelsIn(image) = ImageWriter::matteColor0(pixelsIn(image));
  return image;
}

Value recolorImage(const Value& image, const Table& shades) {
  // The count is checked first, so a list that is too short or too long raises instead of being
  // cut or filled up.
  const auto colors = shades.length() == std::ssize(ShadePalette()) ? readPalette(shades) : std::nullopt;
  if (!colors) throw Error("recolor needs 4 colors, lightest first");
  return PixelsHandle::make(recolored(pixelsIn(image), *colors));
}

// The two folders that one run of a recipe may touch.
struct RecipeFiles {
  std::string source(const Value& relative) {
    return AssetTransform::SOURCE_ROOT + SafePath::require(relative, "source path");
  }
  // Only works out the path; the folder is made when an image is written.
  std::string derived(const Value& relative) { return SafePath::join(folder, relative, "derived path"); }
  bool exists(const Value& relative) { return files.info(source(relative)).has_value(); }

  Value readImage(const Value& relative) {
    // Refuses twice over: when the file cannot be read, and when its bytes do not decode as an
    // image.
    return PixelsHandle::make(orRefuse(PixelData::decode(orRefuse(files.read(source(relative))))));
  }

  std::string writeImage(const Value& image, const Value& relative) {
    // Path and PNG are both ready before the disk is touched, so a bad path or image leaves no
    // trace.
    const std::string path = derived(relative), png = pixelsIn(image).encodePng();
    static_cast<void>(files.createFolder(parentOf(path)));  // the write tells
    if (const auto done = files.write(path, png); !done) throw Error("could not write " + path + ": " + done.message());
    // Counts completed writes only. Writing the same path twice counts as two.
    written++;
    return path;
  }

  // `runFor` fills these by position, so the store and the folder must stay first and in this
  // order. The store is borrowed from its caller.
  FileStore& files;
  std::string folder;
  int written = 0;
};

Table contextFor(const std::shared_ptr<RecipeFiles>& run) {
  return Table::make({{"source"_n, lend(run, &RecipeFiles::source, CalledAs::function)},
                      {"derived"_n, lend(run, &RecipeFiles::derived, CalledAs::function)},
                      {"exists"_n, lend(run, &RecipeFiles::exists, CalledAs::function)},
                      {"readImage"_n, lend(run, &RecipeFiles::readImage, CalledAs::function)},
                      {"writeImage"_n, lend(run, &RecipeFiles::writeImage, CalledAs::function)},
                      {"blank"_n, plainFunction(blankImage)},
                      {"blit"_n, plainFunction(blitImage)},
                      {"matte"_n, plainFunction(matteImage)},
                      {"recolor"_n, plainFunction(recolorImage)}});
}

}  // namespace

// Succeeds without doing anything when the mod names no recipe or the stamp still matches; `force`
// skips only the stamp check.
Result<void> AssetTransform::runFor(const ModManifest& mod, FileStore& files, bool force) {
  if (mod.assetsTransforms.empty()) return {};
  const std::string path = mod.path + "/" + mod.assetsTransforms, folder = DERIVED_ROOT + mod.id;
  const auto recipe = files.read(path);
  if (!recipe) return Failure{"assets_transforms unreadable: " + mod.assetsTransforms};
  // Joins the cache marker of the active game version and the recipe's hash, so a change in either
  // makes a new run due. Without a marker, the recipe "a" gives "no-cache|0002b606".
  const std::string stampPath = folder + "/.stamp",
                    stamp = CacheContract::readMarker(GameVersion::active(), files).valueOr("no-cache") + "|" +
                            recipeHash(*recipe);
  // A stamp that cannot be read counts as "", which cannot match, since a stamp contains at least
  // the "|".
  if (!force && files.read(stampPath).valueOr("") == stamp) return {};

  // A recipe that does not compile returns before anything is written and leaves the old stamp as
  // it was.
  const auto chunk =
      compileModSource(*recipe, path, Sandbox::pureEnv(), "asset transforms must be Lua source, not bytecode");
  if (!chunk) return Failure{"assets_transforms: " + chunk.message()};
  const auto run = std::make_shared<RecipeFiles>(files, folder);
  try {
    // Running the chunk only yields the recipe's function; the work is done by the second run,
    // which passes the context.
    const Function make(ModCode::run(*chunk, {})[0]);
    if (make.absent()) throw Error("assets_transforms must return a function(ctx)");
    ModCode::run(make, {contextFor(run)});
  } catch (const Error& failure) {
    // What it has written so far is no longer what the old stamp tells of.
    if (run->written) static_cast<void>(files.remove(stampPath));
    const std::string reason = "asset transform failed: " + std::string(failure.what());
    Logger::error("[%s] %s", mod.id, reason);
    return Failure{reason};
  }
  // Comes after the whole run, so a recipe that raised is not stamped as done.
  if (files.createFolder(folder)) static_cast<void>(files.write(stampPath, stamp));  // or else it runs again
  // Sent after a run that succeeded, even if it wrote no image, but not when the stamp made the
  // run needless.
  Runtime::emit("assets.transformed"_n, Table::make({{"modId"_n, mod.id}, {"count"_n, run->written}}));
  return {};
}

}  // namespace kirvane
