/*
 * Holds pictures in main memory as rows of four-byte pixels, copies parts between them, and
 * converts them from PNG and JPEG and to PNG. Decoding looks at the first bytes to choose a
 * reader; each reader checks the size the file claims before it allocates the picture. Failures
 * inside the readers are exceptions, which decode turns into a Failure.
 */
#include "host/graphics/PixelData.h"

#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "base/text/Format.h"

namespace kirvane {

namespace {

static_assert(sizeof(Pixel) == 4);

constexpr uint64_t MOST_PIXELS = 8192 * 4096;  // of a file; they take 128 MiB
constexpr uint64_t BEST_COMPRESSION = 1032;    // no byte of deflate stands for more

bool fits(int64_t side) {
  return side >= 1 && side <= PixelData::LARGEST_SIDE;
}

// libpng requires that its error handler never returns. Throwing leaves the library and lets the
// destructors of Reading and Writing free its structures.
[[noreturn]] void raise(png_structp, png_const_charp message) {
  throw std::runtime_error(message);
}
void ignore(png_structp, png_const_charp) {}

struct Reading {
  png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, raise, ignore);
  png_infop info = png_create_info_struct(png);
  ~Reading() { png_destroy_read_struct(&png, &info, nullptr); }
};

struct Writing {
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, raise, ignore);
  png_infop info = png_create_info_struct(png);
  ~Writing() { png_destroy_write_struct(&png, &info); }
};

// libpng calls this whenever it needs bytes. The view it finds through the io pointer is the one
// readPng was given, and it shrinks from the front as bytes are used.
void takeBytes(png_structp png, png_bytep into, size_t count) {
  auto& rest = *static_cast<std::string_view*>(png_get_io_ptr(png));
  if (rest.size() < count) png_error(png, "the picture is cut short");
  std::memcpy(into, rest.data(), count);
  rest.remove_prefix(count);
}

void giveBytes(png_structp png, png_bytep bytes, size_t count) {
  static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<const char*>(bytes), count);
}

// No gamma is applied: palettes tell shades apart by the very bytes that were stored.
PixelData readPng(std::string_view bytes) {
  Reading reading;
  png_structp png = reading.png;
  const uint64_t mostUnpacked = bytes.size() * BEST_COMPRESSION;
  png_set_read_fn(png, &bytes, takeBytes);
  png_set_user_limits(png, PixelData::LARGEST_SIDE, PixelData::LARGEST_SIDE);
  png_read_info(png, reading.info);
  const uint64_t width = png_get_image_width(png, reading.info), height = png_get_image_height(png, reading.info);
  // A file of 1000 bytes can unpack to at most 1,032,000, so one claiming 1000x1000 pixels of four
  // bytes is refused before any memory is taken for it. The row size must be asked here, while it
  // still describes the file and not the converted rows.
  if (png_get_rowbytes(png, reading.info) * height > mostUnpacked) png_error(png, "the file is too short for its size");
  if (width * height > MOST_PIXELS) png_error(png, "it has too many pixels");
  // Together these four bring every kind of PNG to the four bytes of a Pixel: palettes and low bit
  // depths are expanded, 16 bits cut to 8, grey made RGB, and an alpha of 255 added where the file
  // has none.
  png_set_expand(png);
  png_set_strip_16(png);
  png_set_gray_to_rgb(png);
  png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
  // An interlaced file takes seven passes, others one. It has to be asked before
  // png_read_update_info, which settles the row format.
  const int passes = png_set_interlace_handling(png);
  png_read_update_info(png, reading.info);
  PixelData picture(static_cast<int>(width), static_cast<int>(height));
  // Each pass goes over all rows and fills in more of their pixels, so rows must keep what earlier
  // passes wrote.
  for (int pass = 0; pass < passes; pass++)
    for (int y = 0; y < picture.height(); y++)
      png_read_row(png, reinterpret_cast<png_bytep>(&picture.pixels()[y * picture.width()]), nullptr);
  return picture;
}

// The library would fill the rest of a picture that is cut short with grey, and only warn.
PixelData readJpeg(std::string_view bytes) {
  const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), tjDestroy);
  const auto* start = reinterpret_cast<const unsigned char*>(bytes.data());
  int width = 0, height = 0, sampling = 0, colors = 0;
  if (tjDecompressHeader3(reader.get(), start, bytes.size(), &width, &height, &sampling, &colors) != 0)
    throw std::runtime_error(tjGetErrorStr2(reader.get()));
  // The header alone gives the size, so this comes before the memory is taken. The cast makes the
  // product 64 bits wide.
  if (static_cast<uint64_t>(width) * height > MOST_PIXELS) throw std::runtime_error("it has too many pixels");
  PixelData picture(width, height);
  auto* into = reinterpret_cast<unsigned char*>(picture.pixels().data());
  // The 0 is the row length and means rows without gaps, as pixels_ has them. Limiting the scans
  // keeps a small progressive file from taking very long. Alpha comes out as 255.
  if (tjDecompress2(reader.get(), start, bytes.size(), into, width, 0, height, TJPF_RGBA,
                    TJFLAG_STOPONWARNING | TJFLAG_LIMITSCANS) != 0)
    throw std::runtime_error(tjGetErrorStr2(reader.get()));
  return picture;
}

}  // namespace

PixelData::PixelData(int width, int height, Pixel fill) : width_(width), height_(height) {
  if (!fits(width) || !fits(height)) throw Error(formatText("a picture cannot be %dx%d", width, height));
  pixels_.assign(static_cast<size_t>(width) * height, fill);
}

void PixelData::paste(const PixelData& source, int x, int y, int sourceX, int sourceY, int width, int height) {
  // Source and target areas may overlap within one picture, which copy_n doesn't allow, so a copy
  // serves as the source.
  if (&source == this) return paste(PixelData(source), x, y, sourceX, sourceY, width, height);
  using Wide = int64_t;
  // left, top, right and bottom are counted from the corner of the copied area and cut it to what
  // both pictures have. Copying 10 columns at x = -3 into a picture 5 wide gives left 3 and right
  // 8: columns 3 to 7 land on 0 to 4. In 64 bits none of these sums can overflow.
  const Wide left = std::max<Wide>({0, -Wide{x}, -Wide{sourceX}}), top = std::max<Wide>({0, -Wide{y}, -Wide{sourceY}});
  const Wide right = std::min<Wide>({width, Wide{width_} - x, Wide{source.width_} - sourceX});
  const Wide bottom = std::min<Wide>({height, Wide{height_} - y, Wide{source.height_} - sourceY});
  // Without this a negative count and positions outside the rows would reach copy_n. Rows need no
  // such check, as the loop just doesn't run.
  if (left >= right) return;
  for (Wide row = top; row < bottom; row++)
    std::copy_n(&source.pixels_[(sourceY + row) * source.width_ + sourceX + left], right - left,
                &pixels_[(y + row) * width_ + x + left]);
}

// Writes 8-bit RGBA without interlacing. A picture of no size makes libpng raise, and nothing here
// catches that, so it reaches the caller.
std::string PixelData::encodePng() const {
  std::string bytes;
  Writing writing;
  png_structp png = writing.png;
  png_set_write_fn(png, &bytes, giveBytes, [](png_structp) {});
  png_set_IHDR(png, writing.info, width_, height_, 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
               PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
  png_set_filter(png, 0, PNG_FILTER_NONE);  // pictures of few colours are smaller, and written sooner, without
  png_write_info(png, writing.info);
  for (int y = 0; y < height_; y++) png_write_row(png, reinterpret_cast<png_const_bytep>(&pixels_[y * width_]));
  png_write_end(png, nullptr);
  return bytes;
}

Result<PixelData> PixelData::decode(std::string_view bytes) {
  try {
    // Whatever doesn't start like a JPEG goes to libpng, which refuses data without a PNG
    // signature.
    return bytes.starts_with("\xFF\xD8\xFF") ? readJpeg(bytes) : readPng(bytes);
  } catch (const std::exception& failure) {
    return Failure{std::string("could not decode the picture: ") + failure.what()};
  }
}

}  // namespace kirvane
