#pragma once
#include <climits>
#include <map>

#include "launcher/kit/Theme.h"

namespace kirvane::kit {

// What a text is for. `strong` is the small size in bold.
enum class Font { title, stat, button, small, strong, micro, mono, caption, tab };
enum class Align { left, centre, right };

// Measures and draws text in window units, with glyphs that are made for the display's own pixels. Raises Error when
// the package lacks the fonts.
class Typesetter {
 public:
  using Text = std::string_view;

  double text(Font font, Text text, double x, double y, Rgb color, double alpha = 1);  // gives its width
  // One line in the middle of the box's height, cut with an ellipsis to its width. Gives the width drawn.
  double textIn(Font font, Text text, const Rect& box, Rgb color, Align align = Align::left, double alpha = 1);
  double textWidth(Font font, Text text);
  double textHeight(Font font);
  std::string ellipsize(Font font, Text text, double width);                      // to one line
  std::string ellipsizeLeft(Font font, Text text, double width);                  // keeps the end
  const std::vector<std::string>& wrapLines(Font font, Text text, double width);  // good until the frame ends
  double wrapHeight(Font font, Text text, double width, int mostLines = INT_MAX);
  // Gives the height used. The last line ends in an ellipsis when more would follow.
  double textWrapped(Font font, Text text, double x, double y, double width, Rgb color, int mostLines = INT_MAX,
                     Align align = Align::left);

 protected:
  void beginText();  // after Theme::begin
  void clearText();

 private:
  const TrueTypeFont& face(Font font);

  double pixelsPerPoint_ = 0;
  std::array<TrueTypeFont, static_cast<size_t>(Font::tab) + 1> faces_;
  std::map<std::tuple<Font, int, std::string>, std::vector<std::string>, std::less<>> wrapped_;
};

}  // namespace kirvane::kit
