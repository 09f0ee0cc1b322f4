/*
 * Reads the motion sensors through SDL and turns the values to fit the screen as it is held. A
 * read first takes a pretended value or measures the device, then asks for the hold, which can be
 * pretended too. The sensors' state is shared by all calls and lasts for the whole run.
 */
#include "host/system/Sensors.h"

#include <SDL.h>

#include "host/Environment.h"

namespace kirvane {
namespace {

struct MotionSensor {
  SDL_SensorType type;
  std::optional<Sensors::Reading> pretended;
  std::optional<SDL_SensorID> id;  // once it was looked for; -1 when there is none
};

// In the order of Sensors::Kind, which is used as the index.
std::array<MotionSensor, 2> motionSensors{{{SDL_SENSOR_ACCEL}, {SDL_SENSOR_GYRO}}};
std::optional<Sensors::Held> pretendedHold;

// On success the subsystem stays up and the sensor open, since later reads find it by its id.
// Without a match the subsystem is released again.
SDL_SensorID openSensor(SDL_SensorType type) {
  if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return -1;
  for (int index = 0; index < SDL_NumSensors(); index++)
    if (SDL_Sensor* opened = SDL_SensorGetDeviceType(index) == type ? SDL_SensorOpen(index) : nullptr)
      return SDL_SensorGetInstanceID(opened);
  SDL_QuitSubSystem(SDL_INIT_SENSOR);
  return -1;
}

std::optional<Sensors::Reading> measure(MotionSensor& sensor) {
  if (sensor.pretended) return sensor.pretended;
  // A failed search is remembered as -1, so a device without the sensor is searched only once.
  if (!sensor.id) sensor.id = openSensor(sensor.type);
  SDL_Sensor* device = *sensor.id < 0 ? nullptr : SDL_SensorFromInstanceID(*sensor.id);
  if (!device) return std::nullopt;
  SDL_SensorUpdate();
  Sensors::Reading reading{};
  return SDL_SensorGetData(device, reading.data(), reading.size()) == 0 ? std::optional(reading) : std::nullopt;
}

// A monitor always says that it lies on its side, so only phones are asked.
Sensors::Held howItIsHeld() {
  if (pretendedHold) return *pretendedHold;
  // No current window, or no display for it, ends as an unknown orientation and so as portrait.
  SDL_Window* window = isPhoneSystem(operatingSystem()) ? SDL_GL_GetCurrentWindow() : nullptr;
  const int display = window ? SDL_GetWindowDisplayIndex(window) : -1;
  switch (display < 0 ? SDL_ORIENTATION_UNKNOWN : SDL_GetDisplayOrientation(display)) {
    case SDL_ORIENTATION_LANDSCAPE:
      return Sensors::Held::landscape;
    case SDL_ORIENTATION_LANDSCAPE_FLIPPED:
      return Sensors::Held::landscapeFlipped;
    case SDL_ORIENTATION_PORTRAIT_FLIPPED:
      return Sensors::Held::portraitFlipped;
    default:
      return Sensors::Held::portrait;
  }
}

}  // namespace

Sensors::Reading Sensors::read(Kind kind) {
  const auto reading = measure(motionSensors[static_cast<size_t>(kind)]);
  if (!reading) return {};
  const auto [x, y, z] = *reading;
  // In the order of Held. With gravity along x in landscape, {9.8, 0, 0} becomes {0, 9.8, 0}, the
  // same as an upright phone gives in portrait.
  const Reading turned[] = {{x, y, z}, {-x, -y, z}, {-y, x, z}, {y, -x, z}};
  return turned[static_cast<size_t>(howItIsHeld())];
}

void Sensors::setOverride(Kind kind, std::optional<Reading> reading) {
  motionSensors[static_cast<size_t>(kind)].pretended = reading;
}

void Sensors::setOrientationOverride(std::optional<Held> held) {
  pretendedHold = held;
}

void Sensors::clearOverrides() {
  // The ids stay, so the next read uses a device that was found before without searching again.
  for (MotionSensor& sensor : motionSensors) sensor.pretended.reset();
  pretendedHold.reset();
}

void hintOrientations(const char* names) {
  // The two versions of the library each know one of these, and pass over the other.
  SDL_SetHint("SDL_IOS_ORIENTATIONS", names);
  SDL_SetHint("SDL_ORIENTATIONS", names);
}

}  // namespace kirvane
