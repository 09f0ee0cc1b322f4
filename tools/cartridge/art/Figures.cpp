/*
 * Composes battle pictures out of shapes written as lines of text. A Composer walks through the
 * lines of a figure and, for "use", through those of the part it names, carrying a Pose that
 * places their measures in the picture. What it finds piles up in one flat list of layers, which
 * compose then paints on Clay from first to last. The back comes from the same section with a
 * mirrored pose, its own choice of lines and, when turned, the layers in reverse.
 */
#include "Figures.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Clay.h"
#include "base/text/Ascii.h"

namespace kirvane::cartridge {
namespace {

constexpr int DEEPEST_PART = 8, OVAL_CORNERS = 32;
const std::vector<std::string> SHADE_NAMES{"white", "light", "dark", "black", "coat"};
// A place in SHADE_NAMES is also the shade, except for this last one, which is replaced by the
// coat of the Pose.
constexpr int COAT = 4;
// The position of a character is its shade. "." paints white, and characters not found here leave
// the picture as it is.
constexpr std::string_view STAMP_SHADES = ".:+#";

// How a part lies in the picture.
struct Pose {
  Spot origin, right{1, 0}, down{0, 1};
  int coat = 1;
  int depth = 0;

  double scale() const { return std::sqrt(right.x * right.x + right.y * right.y); }
  bool mirrored() const { return right.x * down.y < right.y * down.x; }
  Spot turned(double x, double y) const { return {x * right.x + y * down.x, x * right.y + y * down.y}; }
  Spot placed(Spot spot) const {
    const Spot away = turned(spot.x, spot.y);
    return {origin.x + away.x, origin.y + away.y, spot.radius * scale()};
  }
};

// A lump with all that is painted on it.
struct Layer {
  struct Detail {
    std::vector<Spot> path;
    int shade = 0;
    const Section* stamp = nullptr;  // at the path's only spot
    bool mirrored = false;
  };
  Lump lump;
  int shade = 0;
  std::vector<Clay::Patch> patches;
  std::vector<Detail> details;
};

double measure(const Line& line, size_t at) {
  const std::string& word = line.word(at);
  char* end = nullptr;
  const double value = std::strtod(word.c_str(), &end);
  // Written with a negation so that "nan", which strtod accepts, is refused too.
  if (*end || !(std::abs(value) <= 400)) line.fail("\"" + word + "\" is no measure");
  return value;
}

std::vector<Spot> spotsOf(const Line& line, size_t first, bool withRadius, const Pose& pose) {
  std::vector<Spot> spots;
  // At least one spot is asked for, so a line without measures fails in word() and does not give
  // an empty list. A number left over at the end fails for want of its partner.
  for (size_t at = first; at < line.size() || spots.empty(); at += 2 + withRadius)
    spots.push_back(pose.placed({measure(line, at), measure(line, at + 1), withRadius ? measure(line, at + 2) : 0}));
  return spots;
}

void addShape(Lump& lump, const Line& line, size_t kindAt, size_t first, const Pose& pose) {
  enum Kind { OVAL, LIMB, BLOB, POLY };
  const int kind = line.choice(kindAt, {"oval", "limb", "blob", "poly"});
  if (kind == OVAL) {
    const double x = measure(line, first), y = measure(line, first + 1);
    const double wide = measure(line, first + 2), high = measure(line, first + 3);
    std::vector<Spot>& outline = lump.outlines.emplace_back();
    for (int corner = 0; corner < OVAL_CORNERS; corner++) {
      const double angle = 2 * std::numbers::pi * corner / OVAL_CORNERS;
      outline.push_back(pose.placed({x + wide * std::cos(angle), y + high * std::sin(angle)}));
    }
  } else if (kind == LIMB) {
    std::ranges::copy(curveThrough(spotsOf(line, first, true, pose), false), std::back_inserter(lump.discs));
  } else {
    const std::vector<Spot> corners = spotsOf(line, first, false, pose);
    lump.outlines.push_back(kind == BLOB ? curveThrough(corners, true) : corners);
  }
}

// Keeps its layers and view after a picture, so each picture needs a Composer of its own. The
// sections must outlive it.
class Composer {
 public:
  Composer(const std::vector<Section>& sections, int backSide = 0) : sections_(sections), backSide_(backSide) {}

  Picture compose(const Section& figure) {
    Pose pose;
    if (backSide_) {
      const Line& view = figure.line("behind");
      const double scale = measure(view, 3) / 100 * (static_cast<double>(backSide_) / FIRST_BACK_SIDE);
      view_ = view.size() > 4 ? View(UNTURNED + view.choice(4, {"unturned", "profile"})) : TURNED;
      // Brings the point that "behind" names to the middle of the picture. With scale 1, a side of
      // 48 and X 20, the origin is at 44 and x runs leftwards, so that 20 lands on 24.
      pose = {{backSide_ / 2 + measure(view, 1) * scale, backSide_ / 2 - measure(view, 2) * scale},
              {-scale, 0},
              {0, scale}};
    }
    add(figure, pose);
    // Seen from the other side, what was painted last and lay in front is the farthest away, and
    // has to be painted first.
    if (view_ == TURNED) std::ranges::reverse(layers_);
    const int tiles = figure.line("tiles").number(1, 5, 7);
    Clay clay(backSide_ ? backSide_ : tiles * TILE_PIXELS);
    for (const Layer& layer : layers_) paint(clay, layer);
    return clay.picture();
  }

 private:
  void add(const Section& section, const Pose& pose) {
    for (const Line& line : section.lines) {
      const std::string& first = line.word(0);
      if (first == "tiles" || first == "behind") continue;
      const bool oneSided = first == "face" || first == "rear";
      // "face" lines count in the front and profile views, "rear" lines in the other two. The rest
      // of such a line starts at word 1, hence oneSided as the index.
      if (!oneSided || (first == "face") == (view_ == FRONT || view_ == PROFILE)) add(line, oneSided, pose);
    }
  }

  void add(const Line& line, size_t at, const Pose& pose) {
    const auto shadeAt = [&](size_t word) {
      const int shade = line.choice(word, SHADE_NAMES);
      return shade == COAT ? pose.coat : shade;
    };
    // Layers are not kept apart by part, so an "and", "mark" or "line" that opens a part adds to
    // the layer made before it.
    const auto last = [&]() -> Layer& { return layers_.empty() ? layers_.emplace_back() : layers_.back(); };
    const std::string& verb = line.word(at);
    if (verb == "use") {
      add(named("part", line, at + 1), poseOfPart(line, at + 2, pose));
    } else if (verb == "and") {
      addShape(last().lump, line, at + 1, at + 2, pose);
    } else if (verb == "mark") {
      addShape(last().patches.emplace_back(Lump{}, shadeAt(at + 2)).lump, line, at + 1, at + 3, pose);
    } else if (verb == "line") {
      last().details.push_back({curveThrough(spotsOf(line, at + 2, false, pose), false), shadeAt(at + 1)});
    } else if (verb == "stamp") {
      const Spot middle = pose.placed({measure(line, at + 2), measure(line, at + 3)});
      const bool flipped = line.size() > at + 4 && line.choice(at + 4, {"flip"}) == 0;
      last().details.push_back({{middle}, 0, &named("stamp", line, at + 1), pose.mirrored() != flipped});
    } else {
      addShape(layers_.emplace_back(Lump{}, shadeAt(at + 1)).lump, line, at, at + 2, pose);
    }
  }

  // X Y PERCENT, then any of "flip", "turn DEGREES" and a shade.
  static Pose poseOfPart(const Line& line, size_t at, const Pose& outer) {
    // Eight parts may be nested; the ninth fails, which ends a part that uses itself.
    if (outer.depth == DEEPEST_PART) line.fail("a part is made of itself");
    Pose pose = outer;
    pose.depth++;
    pose.origin = outer.placed({measure(line, at), measure(line, at + 1)});
    const double scale = measure(line, at + 2) / 100;
    double angle = 0, side = 1;
    // "coat" keeps the coat of the outer pose, and of several shades the last one counts.
    for (at += 3; at < line.size(); at++) {
      if (line.word(at) == "flip")
        side = -1;
      else if (line.word(at) == "turn")
        angle = measure(line, ++at) * std::numbers::pi / 180;
      else if (const int shade = line.choice(at, SHADE_NAMES); shade != COAT)
        pose.coat = shade;
    }
    // The flip is applied before the turn, in whatever order the words stand. In an upright outer
    // pose a turn of 90 makes right point down the picture. Going through outer.turned adds the
    // outer scale, turn and flip.
    pose.right = outer.turned(side * scale * std::cos(angle), side * scale * std::sin(angle));
    pose.down = outer.turned(-scale * std::sin(angle), scale * std::cos(angle));
    return pose;
  }

  const Section& named(std::string_view kind, const Line& line, size_t at) const {
    for (const Section& section : sections_) {
      if (section.name() == kind && section.heading.word(1) == line.word(at)) return section;
    }
    line.fail("there is no " + std::string(kind) + " " + line.word(at));
  }

  static void paint(Clay& clay, const Layer& layer) {
    clay.model(layer.lump, layer.shade, layer.patches);
    for (const Layer::Detail& detail : layer.details) {
      if (!detail.stamp) {
        clay.stroke(detail.path, detail.shade);
        continue;
      }
      const std::vector<Line>& rows = detail.stamp->lines;
      for (int y = 0; y < std::ssize(rows); y++) {
        const std::string& row = rows[y].text;
        // Each row is centred by its own length: 5 characters around 20 start at 17.5, rounded to
        // 18.
        const int left = std::lround(detail.path[0].x - row.size() / 2.0);
        const int top = std::lround(detail.path[0].y - rows.size() / 2.0);
        for (int x = 0; x < std::ssize(row); x++) {
          const size_t shade = STAMP_SHADES.find(row[detail.mirrored ? row.size() - 1 - x : x]);
          if (shade != STAMP_SHADES.npos) clay.put(left + x, top + y, shade);
        }
      }
    }
  }

  const std::vector<Section>& sections_;
  const int backSide_;  // 0 for the front
  enum View { FRONT, TURNED, UNTURNED, PROFILE } view_ = FRONT;
  std::vector<Layer> layers_;
};

}  // namespace

Pictures composeFigures(const std::vector<Section>& sections, int backSide) {
  Pictures pictures;
  for (const Section& section : sections) {
    enum Kind { FIGURE, PORTRAIT };
    const int kind = section.heading.choice(0, {"figure", "portrait", "part", "stamp"});
    if (kind > PORTRAIT) continue;
    const std::string name = lowerCase(section.heading.word(1));
    const char* const folder = kind == FIGURE ? "battle/front/" : "battle/trainers/";
    if (!pictures.emplace(folder + name, Composer(sections).compose(section)).second)
      section.heading.fail("composed twice");
    // Portraits get no back. backSide must not be 0 here, which a Composer takes for the front.
    if (kind == FIGURE) pictures["battle/back/" + name] = Composer(sections, backSide).compose(section);
  }
  return pictures;
}

}  // namespace kirvane::cartridge
