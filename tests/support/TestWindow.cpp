/*
 * Gives tests real pixels by drawing into one shared window, and compares the result with
 * reference pictures on disk. The drawing functions open the window when needed, while a listener
 * puts the graphics state back before a test starts and closes the window when the program ends. A
 * comparison can also write the reference or save what it got, as the environment asks.
 */
#include "support/TestWindow.h"

#include <cstdlib>
#include <filesystem>

#include "host/DiskFiles.h"
#include "host/Window.h"

namespace kirvane {
namespace {

class WindowLife : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    if (!Graphics::ready()) return;
    Graphics::reset();
    Window::pretendDensity({1, 1});
  }
  void OnTestProgramEnd(const testing::UnitTest&) override { Window::close(); }
};

// Set during static initialisation, so the listener is in place before the tests run. GoogleTest
// owns it from then on.
[[maybe_unused]] const bool listening = (testing::UnitTest::GetInstance()->listeners().Append(new WindowLife), true);

Result<PixelData> readPicture(const std::string& path) {
  const auto bytes = readMachineFile(path);
  return bytes ? PixelData::decode(*bytes) : bytes.failure();
}

// The largest difference in one channel, not a sum: {10, 0, 0} and {13, 2, 0} with equal alpha are
// 3 apart.
int distance(Pixel a, Pixel b) {
  return std::max(
      {std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue), std::abs(a.alpha - b.alpha)});
}

}  // namespace

void TestWindow::open() {
  if (Window::isOpen()) return;
  // The final 0 keeps a value that the environment already has. These have to be set before
  // Window::open, since libraries read them as they start.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  setenv("SDL_NO_SIGNAL_HANDLERS", "1", 0);  // a test that hangs must still be stoppable
  // Several test programs run at once, and their pictures are small.
  setenv("LP_NUM_THREADS", "0", 0);
  setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
  const auto opened = Window::open({.title = "test", .size = {160, 144}, .verticalSync = false});
  if (!opened) throw std::runtime_error(opened.message());
}

PixelData TestWindow::draw(const Drawing& drawing, Size size, const Color& background) {
  open();
  const Canvas canvas(size.width, size.height);
  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::setTarget(canvas);
  Graphics::clear(background);
  drawing();
  return canvas.read();
}

void TestWindow::resize(Size size) {
  open();
  Window::resize(size);
}

PixelData TestWindow::frame(Size size, const Drawing& drawing) {
  resize(size);
  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::clear(BLACK);
  drawing();
  // Read before present(), as a swap may leave the back buffer undefined.
  PixelData shown = Graphics::readWindow();
  Graphics::present();
  return shown;
}

testing::AssertionResult samePixels(const PixelData& picture, const PixelData& expected, int tolerance) {
  if (picture.width() != expected.width() || picture.height() != expected.height())
    return testing::AssertionFailure() << "it is " << picture.width() << " by " << picture.height() << ", not "
                                       << expected.width() << " by " << expected.height();
  const Pixel *got = picture.pixels().data(), *wanted = expected.pixels().data();
  const int count = picture.width() * picture.height();
  int wrong = 0, first = 0;
  // wrong++ is reached just for pixels beyond the tolerance, so `first` keeps the earliest of
  // them. At a width of 160, index 325 is reported as 5, 2.
  for (int index = 0; index < count; index++)
    if (got[index] != wanted[index] && distance(got[index], wanted[index]) > tolerance && wrong++ == 0) first = index;
  if (wrong == 0) return testing::AssertionSuccess();
  return testing::AssertionFailure() << wrong << " pixels differ, the first at " << first % picture.width() << ", "
                                     << first / picture.width() << ": " << testing::PrintToString(got[first])
                                     << " instead of " << testing::PrintToString(wanted[first]);
}

testing::AssertionResult looksLike(const PixelData& picture, const std::string& name, int tolerance) {
  const std::string path = "tests/pictures/" + name + ".png";
  const auto reference = readPicture(path);
  auto same =
      reference ? samePixels(picture, *reference, tolerance) : testing::AssertionFailure() << reference.message();
  if (same) return same;
  // Being set is enough, whatever the value. Writing comes before showing, and the comparison then
  // passes.
  if (std::getenv("KIRVANE_WRITE_PICTURES")) {
    writePicture(picture, path);
    return testing::AssertionSuccess();
  }
  if (const char* folder = std::getenv("KIRVANE_SHOW_PICTURES")) writePicture(picture, folder + ("/" + name + ".png"));
  return same << " (" << path << ")";
}

void writePicture(const PixelData& picture, const std::string& path) {
  // Made absolute first, because a bare file name has an empty parent path.
  std::filesystem::create_directories(std::filesystem::absolute(path).parent_path());
  must(writeMachineFile(path, picture.encodePng()));
}

}  // namespace kirvane
