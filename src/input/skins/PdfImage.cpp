/*
 * Finds the largest JPEG picture in a PDF by searching its bytes, without reading the document's
 * object structure. extract goes from one image entry to the next, reads filter and size from the
 * bytes around it, and has jpegIn cut the picture out of the stream that follows. More pixels win,
 * and then more bytes. If no entry leads to a picture, jpegIn is tried on the whole file.
 */
#include "input/skins/PdfImage.h"

#include <algorithm>
#include <tuple>

#include "base/text/Ascii.h"

namespace kirvane {

namespace {

constexpr size_t NOWHERE = std::string_view::npos;
constexpr size_t DICTIONARY_BEFORE = 400, DICTIONARY_AFTER = 800;
constexpr std::string_view JPEG_START = "\xFF\xD8\xFF", JPEG_END = "\xFF\xD9";

// Reads on from some place of a document.
struct PdfCursor {
  std::string_view rest;

  std::string_view takeWhile(bool (*belongs)(char)) {
    const std::string_view taken = rest.substr(0, std::ranges::find_if_not(rest, belongs) - rest.begin());
    rest.remove_prefix(taken.size());
    return taken;
  }
  bool space() { return !takeWhile(isSpace).empty(); }
  std::string_view digits() { return takeWhile(isDigit); }
  std::string_view name() {
    return takeWhile([](char c) { return isLetter(c) || isDigit(c); });
  }
  bool take(std::string_view word) {  // after any whitespace
    // Whitespace is consumed even when the word isn't there.
    space();
    const bool there = rest.starts_with(word);
    if (there) rest.remove_prefix(word.size());
    return there;
  }
};

// What follows the first such key for which `fits` holds.
template <class Fits>
std::optional<PdfCursor> afterKey(std::string_view text, std::string_view key, Fits fits) {
  for (size_t at = text.find(key); at != NOWHERE; at = text.find(key, at + 1))
    if (PdfCursor cursor{text.substr(at + key.size())}; fits(cursor)) return cursor;
  return std::nullopt;
}

std::string_view filterIn(std::string_view dictionary) {
  // A direct name is looked for first. A list gives its first name, so [/FlateDecode /DCTDecode]
  // yields FlateDecode and extract passes over it: that stream doesn't begin as a JPEG.
  auto named = afterKey(dictionary, "/Filter", [](PdfCursor& at) { return at.take("/"); });
  if (!named) named = afterKey(dictionary, "/Filter", [](PdfCursor& at) { return at.take("[") && at.take("/"); });
  return named ? named->name() : "";
}

// "/Width 640" gives 640, while "/Width 12 0 R" points to another object and gives 0, the same as
// a missing key.
double directNumber(std::string_view dictionary, std::string_view key) {
  const auto refersElsewhere = [](PdfCursor& at) {
    return at.space() && !at.digits().empty() && at.space() && !at.digits().empty() && at.space() && at.take("R");
  };
  auto given = afterKey(dictionary, key, [](PdfCursor& at) { return at.space(); });
  if (!given || afterKey(dictionary, key, refersElsewhere)) return 0;
  double number = 0;
  for (char digit : given->digits()) number = number * 10 + (digit - '0');
  return number;
}

// The word also ends "endstream", which is passed over. The result lies just past the word.
size_t streamStart(std::string_view bytes, size_t from) {
  constexpr std::string_view KEYWORD = "stream";
  size_t at = bytes.find(KEYWORD, from);
  while (at != NOWHERE && bytes.substr(0, at).ends_with("end")) at = bytes.find(KEYWORD, at + 1);
  return at == NOWHERE ? at : at + KEYWORD.size();
}

// The segments before the image data are stepped over, as one may hold a whole thumbnail with an end of its own.
std::string_view jpegIn(std::string_view region) {
  constexpr unsigned char MARKER = 0xFF, FIRST_SEGMENT = 0xC0, END = 0xD9, SCAN = 0xDA;
  const size_t start = region.find(JPEG_START);
  if (start == NOWHERE) return {};
  region.remove_prefix(start);
  const auto byte = [&](size_t at) { return static_cast<unsigned char>(region[at]); };
  // Starts after FF D8. A segment's length counts its own two bytes but not the marker, hence the
  // 2: FF E1 01 00 moves on by 2 + 256 = 258. A repeated FF is filler and moves on by 1.
  size_t at = 2;
  while (at + 4 <= region.size() && byte(at) == MARKER && byte(at + 1) >= FIRST_SEGMENT && byte(at + 1) != END &&
         byte(at + 1) != SCAN)
    at += byte(at + 1) == MARKER ? 1 : 2 + byte(at + 2) * 256 + byte(at + 3);
  // The search starts no earlier than byte 3, so FF D8 FF D9 isn't taken for a picture. A length
  // that leads past the region finds no end and gives nothing.
  const size_t end = region.find(JPEG_END, std::max(at, JPEG_START.size()));
  return end == NOWHERE ? std::string_view() : region.substr(0, end + JPEG_END.size());
}

}  // namespace

Result<PdfImage::Raster> PdfImage::extract(std::string_view bytes) {
  if (!bytes.starts_with("%PDF-")) return Failure{"not a pdf"};
  constexpr std::string_view ENTRY = "/Subtype";
  const auto rank = [](const Raster& raster) { return std::tuple(raster.width * raster.height, raster.data.size()); };
  Raster best;
  size_t start = 0, searched = 0;  // no stretch is searched twice, however many entries lie before it
  for (size_t at = bytes.find(ENTRY); at != NOWHERE; at = bytes.find(ENTRY, at + 1)) {
    if (!PdfCursor{bytes.substr(at + ENTRY.size())}.take("/Image")) continue;
    // While start still lies ahead of this entry, it is also this entry's next stream.
    if (start <= at) start = streamStart(bytes, at);
    if (start == NOWHERE) break;
    // Filter and size may stand before or after the entry, so both sides are covered, cut short at
    // the start of the file.
    const size_t from = at - std::min(at, DICTIONARY_BEFORE);
    const std::string_view dictionary = bytes.substr(from, at - from + DICTIONARY_AFTER + 1);
    if (start < searched || filterIn(dictionary) != "DCTDecode") continue;
    // Without an "endstream" this is NOWHERE: the stream runs to the end of the file, and no later
    // one is tried.
    searched = bytes.find("endstream", start);
    const Raster found{jpegIn(bytes.substr(start, searched - start)), directNumber(dictionary, "/Width"),
                       directNumber(dictionary, "/Height")};
    if (!found.data.empty() && rank(found) > rank(best)) best = found;
  }
  if (best.data.empty()) best.data = jpegIn(bytes);
  if (best.data.empty()) return Failure{"no extractable image"};
  return best;
}

}  // namespace kirvane
