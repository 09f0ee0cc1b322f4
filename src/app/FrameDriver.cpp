/*
 * Runs a driver script as a Lua coroutine beside the game. The constructor compiles the file, runs
 * it to get its function and wraps that in a coroutine; each resume then lets it go on to its next
 * yield. The coroutine functions are looked up in the global library tables at each call.
 */
#include "app/FrameDriver.h"

#include <cstdio>

#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "base/Random.h"
#include "core/gen2/HostTime.h"
#include "host/DiskFiles.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

namespace {

Values callLibrary(const Name& library, const Name& function, const Values& arguments) {
  return ModCode::run(Function(globalNames().table(library).get(function)), arguments);
}

void drawLuck(int seed) {
  gameRandom() = Random(seed);
}

}  // namespace

void FrameDriver::fixLuckAndTime() {
  drawLuck(1);
  gen2::HostTime::set(gen2::HostTime::at(2024, 1, 1, 12));  // a Monday
}

FrameDriver::FrameDriver(const std::string& path)
    : time_(Table::make(
          {{"now"_n, plainFunction(gen2::HostTime::seconds)}, {"set"_n, plainFunction(gen2::HostTime::set)}})),
      luck_(plainFunction(drawLuck)) {
  const auto source = readMachineFile(path);
  if (!source) throw Error("the driver " + path + " cannot be read: " + source.message());
  // Set before the script runs, as its first lines may already call require. "/t/run.lua" puts
  // "/t/?.lua;" in front, so its neighbours are found first.
  Table package = globalNames().table("package"_n);
  package.set("path"_n, path.substr(0, path.rfind('/') + 1) + "?.lua;" + package.get("path"_n).text());
  const Function script(ModCode::run(Function::compile(*source, "@" + path), {})[0]);
  if (script.absent()) throw Error("the driver " + path + " must return a function");
  coroutine_ = callLibrary("coroutine"_n, "create"_n, {script})[0];
}

std::optional<int> FrameDriver::resume(const Table& game) {
  // The first resume passes these as the function's parameters, later ones as what yield returns.
  const Values outcome = callLibrary("coroutine"_n, "resume"_n, {coroutine_, game, time_, luck_});
  // The first result says whether the script ran without an error; after one, the second holds the
  // message. The failed coroutine still has its stack for the traceback.
  if (!outcome[0].truthy()) {
    const Value told = callLibrary("debug"_n, "traceback"_n, {coroutine_, outcome[1].shown()})[0];
    std::printf("driver error: %s\n", told.text().c_str());
    return 1;
  }
  // Dead without an error means that the function has returned, which is success.
  if (callLibrary("coroutine"_n, "status"_n, {coroutine_})[0].text() == "dead") return 0;
  return std::nullopt;
}

void FrameDriver::capture(const std::string& path) {
  static_cast<void>(writeMachineFile(path, Graphics::readWindow().encodePng()));
}

}  // namespace kirvane
