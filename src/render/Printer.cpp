/*
 * Draws a page on a canvas of its own, enlarged by SCALE, and writes it as a PNG with the local
 * time in its name. Failures come back in the Result: pictureOf catches what drawing or encoding
 * raises, and folder and write errors are passed on.
 */
#include "render/Printer.h"

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "base/text/DateTime.h"
#include "host/Clock.h"
#include "host/Files.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

namespace {

constexpr const char* FOLDER = "prints";

Result<std::string> pictureOf(Size page, const std::function<void()>& draw) {
  try {
    const Canvas sheet(page.width * Printer::SCALE, page.height * Printer::SCALE);
    // Puts the caller's target, transform and scissor back, also when draw raises.
    const Graphics::Scope scope;
    Graphics::setTarget(sheet);
    Graphics::setTransform(Transform().scaled(Printer::SCALE, Printer::SCALE));
    // A scissor left by the caller would cut the page.
    Graphics::setScissor(std::nullopt);
    Graphics::clear(WHITE);
    Graphics::setColor(WHITE);
    draw();
    return sheet.read().encodePng();
  } catch (const std::exception& failure) {
    return Failure{failure.what()};
  }
}

}  // namespace

Result<std::string> Printer::save(const std::string& name, Size page, const std::function<void()>& draw) {
  if (!Graphics::ready()) return Failure{"no graphics"};
  const auto picture = pictureOf(page, draw);
  if (!picture) return picture;
  std::string plain = name;
  // Dropping slashes and dots keeps the file directly inside the folder.
  std::erase_if(plain, [](char c) { return !isNamePart(c) && c != '-'; });
  const std::string path =
      formatText("%s/%s_%s.png", FOLDER, plain, DateTime::local("%Y-%m-%d_%H%M%S", wallClockSeconds()));
  Files& files = Files::game();
  if (auto made = files.createFolder(FOLDER); !made) return made.failure();
  if (auto written = files.write(path, *picture); !written) return written.failure();
  Logger::info("printed %s -> %s/%s", name, files.saveFolder(), path);
  return path;
}

}  // namespace kirvane
