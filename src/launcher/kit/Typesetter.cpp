/*
 * Measures and draws text, with faces loaded on first use at a whole pixel size and results given
 * back in window units by dividing by the density. beginText has to come before the other calls of
 * a frame, because it drops faces and wrapped lines made for another scale or density. Drawing
 * runs downwards: textWrapped splits a paragraph and gives each line to textIn, which cuts and
 * aligns it and passes it to text, the one place that prints.
 */
#include "launcher/kit/Typesetter.h"

#include "base/Value.h"
#include "base/text/Utf8.h"
#include "host/Files.h"
#include "render/font/UiFont.h"

namespace kirvane::kit {

namespace {

constexpr const char* REGULAR = "assets/fonts/inter/Inter-Regular.otf";
constexpr const char* SEMI_BOLD = "assets/fonts/inter/Inter-SemiBold.otf";
constexpr const char* MONOSPACED = "assets/fonts/jetbrains-mono/JetBrainsMono-Regular.ttf";
constexpr std::string_view ELLIPSIS = "\u2026";
constexpr double LEADING = 1.4;
constexpr double CAPITALS = 0.727;  // their height, as a part of the size

// In the order of Font.
constexpr struct {
  const char* file;
  double size;
} CUTS[] = {{SEMI_BOLD, 28}, {SEMI_BOLD, 20},  {SEMI_BOLD, 15}, {REGULAR, 14},  {SEMI_BOLD, 13},
            {REGULAR, 12},   {MONOSPACED, 14}, {SEMI_BOLD, 11}, {SEMI_BOLD, 17}};

// Whole pixels only: size 15 at scale 1 and density 1.25 is 18.75, so the face is made at 19.
double pixelsOf(Font font) {
  return std::round(CUTS[static_cast<size_t>(font)].size * Theme::scale() * Theme::density());
}

std::vector<size_t> characterStarts(std::string_view text) {
  std::vector<size_t> starts;
  for (size_t at = 0; at < text.size(); nextCharacter(text, at)) starts.push_back(at);
  return starts;
}

}  // namespace

// The store of wrapped lines is emptied here and not in wrapLines, since references that wrapLines
// gave out must last until the frame ends.
void Typesetter::beginText() {
  constexpr size_t MOST_WRAPPED = 256;
  const double pixels = Theme::scale() * Theme::density();
  if (std::exchange(pixelsPerPoint_, pixels) != pixels) clearText();
  if (wrapped_.size() > MOST_WRAPPED) wrapped_.clear();
}

// The fallbacks are shared by every Typesetter and were made for the old size, so they go together
// with the faces.
void Typesetter::clearText() {
  faces_ = {};
  wrapped_.clear();
  UiFont::clear();
}

// A file that can't be read is loaded as empty bytes, so both kinds of failure end in the one
// Error that names the file.
const TrueTypeFont& Typesetter::face(Font font) {
  TrueTypeFont& made = faces_[static_cast<size_t>(font)];
  if (made) return made;
  const char* file = CUTS[static_cast<size_t>(font)].file;
  const auto loaded = TrueTypeFont::load(Files::game().read(file).valueOr(""), pixelsOf(font));
  if (!loaded) throw Error(std::string(file) + ": " + loaded.message());
  return made = UiFont::attach(*loaded, pixelsOf(font));
}

double Typesetter::textWidth(Font font, Text text) {
  return face(font).width(text) / Theme::density();
}

double Typesetter::textHeight(Font font) {
  return std::round(pixelsOf(font) * LEADING / Theme::density());
}

double Typesetter::text(Font font, Text text, double x, double y, Rgb color, double alpha) {
  const double width = textWidth(font, text), height = textHeight(font), density = Theme::density();
  // Text outside the clip still gives its width, so a caller's layout doesn't depend on what is
  // visible.
  if (!Theme::shows({x, y, width, height})) return width;
  // Centres the capitals, not the whole glyph box, in the line. With y 0, height 20, density 1 and
  // 14 pixels, the capitals are 10 high and the baseline falls at 10 + 5 = 15.
  const double baseline = std::round((y + height / 2) * density + std::round(pixelsOf(font) * CAPITALS) / 2);
  const Transform before = Graphics::transform();
  // Undoes the density, so that one glyph pixel covers one display pixel; hence the coordinates
  // below are in pixels and rounded.
  Graphics::scale(1 / density, 1 / density);
  Graphics::setColor(color.at(alpha));
  Graphics::print(face(font), text, std::round(x * density), baseline - face(font).baseline());
  Graphics::setColor(WHITE);
  Graphics::setTransform(before);
  return width;
}

double Typesetter::textIn(Font font, Text whole, const Rect& box, Rgb color, Align align, double alpha) {
  const std::string shown = ellipsize(font, whole, box.width);
  const double spare = align == Align::left ? 0 : box.width - textWidth(font, shown);
  return text(font, shown, box.x + (align == Align::centre ? spare / 2 : spare),
              box.y + (box.height - textHeight(font)) / 2, color, alpha);
}

// A text with a line break always gets an ellipsis, even when its first line fits, because the
// line is then shorter than the text.
std::string Typesetter::ellipsize(Font font, Text text, double width) {
  constexpr size_t LONGEST_LINE = 2048;
  // Keeps a text from being cut by a rounding error when its box was made from its own measured
  // width.
  constexpr double ROUNDING = 0.01;
  const Text line = text.substr(0, std::min(text.find('\n'), LONGEST_LINE));
  if (line.size() == text.size() && textWidth(font, text) <= width + ROUNDING) return std::string(text);
  std::vector<size_t> ends = characterStarts(line);
  ends.push_back(line.size());
  const auto cut = [&](size_t end) { return std::string(line.substr(0, end)) += ELLIPSIS; };
  // A binary search, which relies on a longer cut never being narrower. It finds the first end
  // that is too wide, so the one before it is the longest that fits; when not even the bare
  // ellipsis fits, the result is empty.
  const auto tooWide =
      std::ranges::partition_point(ends, [&](size_t end) { return textWidth(font, cut(end)) <= width; });
  return tooWide == ends.begin() ? "" : cut(tooWide[-1]);
}

std::string Typesetter::ellipsizeLeft(Font font, Text text, double width) {
  if (textWidth(font, text) <= width) return std::string(text);
  const std::vector<size_t> starts = characterStarts(text);
  const auto cut = [&](size_t start) { return std::string(ELLIPSIS) += text.substr(start); };
  // The search runs the other way here: later starts give shorter texts, so the first that fits
  // keeps the most of the end.
  const auto fits = std::ranges::partition_point(starts, [&](size_t at) { return textWidth(font, cut(at)) > width; });
  return fits == starts.end() ? "" : cut(*fits);
}

const std::vector<std::string>& Typesetter::wrapLines(Font font, Text text, double width) {
  const int pixels = std::max(1, static_cast<int>(width * Theme::density()));
  if (const auto known = wrapped_.find(std::tuple(font, pixels, text)); known != wrapped_.end()) return known->second;
  // Adding to a std::map leaves references to its other entries good, so several wrapped texts can
  // be held at once.
  return wrapped_[{font, pixels, std::string(text)}] = face(font).wrap(text, pixels);
}

double Typesetter::wrapHeight(Font font, Text text, double width, int mostLines) {
  if (text.empty()) return 0;
  return std::min<double>(wrapLines(font, text, width).size(), mostLines) * textHeight(font);
}

double Typesetter::textWrapped(Font font, Text text, double x, double y, double width, Rgb color, int mostLines,
                               Align align) {
  if (text.empty()) return 0;
  const std::vector<std::string>& lines = wrapLines(font, text, width);
  // A negative limit counts as none, which draws nothing and gives height 0.
  const size_t count = std::min<size_t>(lines.size(), std::max(0, mostLines));
  const double height = textHeight(font);
  for (size_t index = 0; index < count; index++) {
    const Rect box{x, y + index * height, width, height};
    // The added line break makes ellipsize end this line in an ellipsis although the line itself
    // fits.
    const bool cutShort = index + 1 == count && count < lines.size();
    if (Theme::shows(box)) textIn(font, cutShort ? lines[index] + "\n" : lines[index], box, color, align);
  }
  return count * height;
}

}  // namespace kirvane::kit
