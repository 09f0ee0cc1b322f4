/*
 * Makes the pictures, canvases, batches, meshes, shaders and fonts that mods draw with, and sets
 * out the methods that four of these handles offer. A maker reads a mod's loose values, builds the
 * host's object and wraps it in a handle, through which later calls reach it. In the other
 * direction, imageIn, canvasIn and placedPartAt turn a mod's values back into what drawing needs.
 * A wrong picture or canvas raises an error at the caller.
 */
#include "mods/vannor/Drawables.h"

#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "display/CanvasHandle.h"
#include "host/GeometryValues.h"
#include "mods/vannor/FileData.h"
#include "mods/vannor/PixelsFace.h"

namespace kirvane {

namespace {

// settingNamed gets only these names and the type of the enum, so the order in each list has to
// match the order of its enum.
constexpr const char* FILTER_NAMES[] = {"nearest", "linear"};
constexpr const char* WRAP_NAMES[] = {"clamp", "transparent", "repeat", "mirroredRepeat"};
constexpr const char* MESH_FORM_NAMES[] = {"fan", "strip", "triangles"};
constexpr const char* HINTING_NAMES[] = {"smooth", "mono"};

// One template serves images and canvases, so the same two settings are read for both, with the
// same names.
template <class Picture>
Picture sampledAs(Picture picture, const Table& settings) {
  picture.setFilter(settingNamed<Filter>(settings.get("filter"_n), FILTER_NAMES, "filter"));
  picture.setWrap(settingNamed<Wrap>(settings.get("wrap"_n), WRAP_NAMES, "wrap"));
  return picture;
}

Value newImage(const Value& source, const Table& settings) {
  return ImageHandle::make(sampledAs(Image(pixelsNamedBy(source)), settings));
}

Value newCanvas(int width, int height, const Table& settings) {
  return CanvasHandle::make(sampledAs(Canvas(width, height), settings));
}

// imageIn raises for anything but a picture, so no batch is made without one.
Value newSpriteBatch(const Value& image) {
  return HostHandle<SpriteBatch>::make(SpriteBatch(imageIn(image)));
}

void addToBatch(SpriteBatch& batch, const Values& given) {
  // The arguments are read as for any placed part, except that the part can't be left out here.
  const auto [part, at] = placedPartAt(given, 0);
  if (!part) throw errorAtCaller("a part {x, y, w, h} is needed");
  batch.add(*part, at);
}

// Numbers, and those of lists among them.
std::vector<float> numbersAmong(const Values& given, size_t first) {
  std::vector<float> numbers;
  for (size_t at = first; at < given.size(); at++) {
    const Table list = given[at].kind() == Kind::table ? Table(given[at]) : Table::list({given[at]});
    // One level of lists is opened, and true counts as 1: (1, {2, 3}, true) gives 1, 2, 3, 1.
    // Whatever else is no finite number becomes 0, which keeps the numbers after it in their
    // places.
    for (int i = 1, count = list.length(); i <= count; i++)
      numbers.push_back(static_cast<float>(list.get(i).finite(list.get(i).isTrue())));
  }
  return numbers;
}

void setVertices(Mesh& mesh, const Table& vertices) {
  const auto rows = recordsOf(vertices);
  // The rows are joined into one run of numbers: {{0, 0}, {8, 0}} becomes 0, 0, 8, 0. The mesh has
  // to split it by its layout, so each row needs as many numbers as the fields add up to.
  mesh.setVertices(numbersAmong(Values(rows.begin(), rows.end()), 0));
}

// Each field is {name, how many numbers}.
Value newMesh(const Table& fields, const Table& vertices, const Value& form) {
  std::vector<VertexField> layout;
  for (const Table& field : recordsOf(fields)) layout.push_back({field.get(1).text(), field.get(2).integer()});
  // The mesh needs its layout first, as the vertices reach it as bare numbers.
  Mesh mesh(layout, settingNamed<Mesh::Form>(form, MESH_FORM_NAMES, "mesh form"));
  setVertices(mesh, vertices);
  return HostHandle<Mesh>::make(mesh);
}

Value newShader(const std::string& effect, const std::string& place) {
  return HostHandle<Shader>::make(orRefuse(Shader::compile(effect, place)));
}

bool setUniform(Shader& shader, const Values& given) {
  // A picture is tried first, because its handle would otherwise be read as a list of numbers. For
  // the rest, ("name", 1, 2) and ("name", {1, 2}) set the same.
  if (const Image image = ImageHandle::imageOf(given[1])) return shader.set(given[0].text(), image);
  return shader.set(given[0].text(), numbersAmong(given, 1));
}

Value newFont(const Value& source, double size, const Value& hinting) {
  const auto chosen = settingNamed<TrueTypeFont::Hinting>(hinting, HINTING_NAMES, "hinting");
  return HostHandle<TrueTypeFont>::make(orRefuse(TrueTypeFont::load(bytesNamedBy(source), size, chosen)));
}

Table wrappedLines(const TrueTypeFont& font, const std::string& text, double width) {
  return listFrom(font.wrap(text, width));
}

}  // namespace

template <>
const ObjectClass& HostHandle<SpriteBatch>::type() {
  static thread_local const ObjectClass methods{{"add"_n, shown(addToBatch)},
                                                {"clear"_n, shown(+[](SpriteBatch& batch) { batch.clear(); })},
                                                {"getCount"_n, shown(&SpriteBatch::count)}};
  return methods;
}

template <>
const ObjectClass& HostHandle<Mesh>::type() {
  static thread_local const ObjectClass methods{{"setVertices"_n, shown(setVertices)},
                                                {"setImage"_n, shown(+[](Mesh& mesh, const Value& image) {
                                                   // Nil takes the image off the mesh; another value
                                                   // has to be a picture, or imageIn raises.
                                                   mesh.setImage(image.absent() ? Image() : imageIn(image));
                                                 })}};
  return methods;
}

template <>
const ObjectClass& HostHandle<Shader>::type() {
  static thread_local const ObjectClass methods{{"set"_n, shown(setUniform)}};
  return methods;
}

template <>
const ObjectClass& HostHandle<TrueTypeFont>::type() {
  static thread_local const ObjectClass methods{
      {"getWidth"_n, shown(+[](const TrueTypeFont& font, const Value& text) { return font.width(text.shown()); })},
      {"getHeight"_n, shown(&TrueTypeFont::height)},
      {"getBaseline"_n, shown(&TrueTypeFont::baseline)},
      {"wrap"_n, shown(wrappedLines)}};
  return methods;
}

Table drawableMakers() {
  return Table::make({{"newImage"_n, plainFunction(newImage)},
                      {"newCanvas"_n, plainFunction(newCanvas)},
                      {"newSpriteBatch"_n, plainFunction(newSpriteBatch)},
                      {"newMesh"_n, plainFunction(newMesh)},
                      {"newShader"_n, plainFunction(newShader)},
                      {"newFont"_n, plainFunction(newFont)}});
}

Image imageIn(const Value& face) {
  // For other values imageOf gives an empty image, which setUniform relies on. Here that would go
  // unnoticed, so the handle is checked first.
  if (!objectOf<ImageHandle>(face)) throw errorAtCaller("a picture is needed");
  return ImageHandle::imageOf(face);
}

Canvas canvasIn(const Value& face) {
  if (!objectOf<CanvasHandle>(face)) throw errorAtCaller("a canvas is needed");
  return CanvasHandle::canvasOf(face);
}

// Reads an optional part and then up to seven numbers. For ({x, y, w, h}, 10, 20, 0, 2) the part
// moves first from 0 to 1, the place is 10, 20 and both scales are 2.
PlacedPart placedPartAt(const Values& given, size_t first) {
  // If no rectangle is found, first stays, and the same value is read as the start of the place.
  const auto part = readRect(Table(given[first]));
  if (part) first++;
  const Point at = pointAt(given, first), origin = pointAt(given, first + 5);
  const double scaleX = given[first + 3].finite(1);
  // A second scale that is left out follows the first, which is 1 if missing too, so a single
  // number keeps the proportions.
  return {part, {at.x, at.y, scaleX, given[first + 4].finite(scaleX), given[first + 2].finite(), origin.x, origin.y}};
}

}  // namespace kirvane
