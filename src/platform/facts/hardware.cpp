#include "platform/facts/hardware.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include "platform/gpu/screen.h"

namespace platform {
namespace {

Resolution ResolutionOf(const SDL_DisplayMode& mode) { return {mode.w, mode.h, mode.refresh_rate}; }

// Calls `ask` with that part of SDL open; nullopt when it can't be opened.
template <class Ask>
std::optional<bool> With(Uint32 subsystem, Ask ask) {
  if (SDL_InitSubSystem(subsystem)) return std::nullopt;
  const bool answer = ask();
  SDL_QuitSubSystem(subsystem);
  return answer;
}

std::optional<bool> HasSensor(SDL_SensorType type) {
  return With(SDL_INIT_SENSOR, [type] {
    for (int i = 0; i < SDL_NumSensors(); ++i)
      if (SDL_SensorGetDeviceType(i) == type) return true;
    return false;
  });
}

}  // namespace

DisplayFacts ReadDisplayFacts() {
  DisplayFacts facts;
  SDL_Window* window = HasScreen() ? SDL_GL_GetCurrentWindow() : nullptr;
  if (!window) return facts;
  if (const GLubyte* version = glGetString(GL_VERSION))
    facts.driverVersion = reinterpret_cast<const char*>(version);
  facts.swapInterval = SDL_GL_GetSwapInterval();
  facts.fullScreen = (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0;
  if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) return facts;  // its display is made up

  facts.cursorVisible = SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE;
  facts.cursorLocked = SDL_GetRelativeMouseMode() == SDL_TRUE;
  const int display = SDL_GetWindowDisplayIndex(window);
  SDL_DisplayMode mode;
  if (!SDL_GetCurrentDisplayMode(display, &mode)) facts.current = ResolutionOf(mode);
  for (int i = 0; i < SDL_GetNumDisplayModes(display); ++i)
    if (!SDL_GetDisplayMode(display, i, &mode)) facts.supported.push_back(ResolutionOf(mode));
  if (float dots = 0; !SDL_GetDisplayDPI(display, &dots, nullptr, nullptr)) facts.dotsPerInch = dots;
  return facts;
}

const Abilities& DeviceAbilities() {
  // Sound is not opened just for the question: some drivers print errors then.
  static const Abilities abilities{
      .audio = SDL_WasInit(SDL_INIT_AUDIO) ? std::optional(SDL_GetNumAudioDevices(0) != 0) : std::nullopt,
      .accelerometer = HasSensor(SDL_SENSOR_ACCEL),
      .gyroscope = HasSensor(SDL_SENSOR_GYRO),
      .vibration = With(SDL_INIT_HAPTIC, [] { return SDL_NumHaptics() > 0; })};
  return abilities;
}

}  // namespace platform
