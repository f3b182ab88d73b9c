/*
 * Owns the window with its GL context and keeps the size that layouts ask for. The Screen
 * constructor starts SDL's video, makes window and context, takes the size and only then opens the
 * Driver; the destructor takes these three down in reverse, while video stays up. Each Present
 * reads the size again, replacing what SetScreenSize put there.
 */
#include "platform/gpu/screen.h"

#include <SDL2/SDL.h>

#include <cstdlib>
#include <stdexcept>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/gpu/driver.h"

namespace platform {
namespace {

constexpr const char* kUnseen = "offscreen";  // SDL's driver without a display

Vec2 size{1280, 720};

void Take(SDL_Window* window) {
  int width = 0, height = 0;
  // Drawable pixels can differ from the units in which the window was asked for.
  SDL_GL_GetDrawableSize(window, &width, &height);
  size = {float(width), float(height)};
}

bool NamesDisplay() {
#ifdef __ANDROID__
  return true;
#else
  return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
#endif
}

// Done once and held until the program ends: drivers leak memory each time they are unloaded.
void OpenVideo(bool visible) {
  // The first caller settles the driver: after an invisible Screen has started video, HasDisplay
  // answers false.
  if (SDL_WasInit(SDL_INIT_VIDEO)) return;
  if (!visible || !NamesDisplay() || SDL_InitSubSystem(SDL_INIT_VIDEO)) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, kUnseen);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) throw std::runtime_error(SDL_GetError());
  }
  // SDL uses these when it makes the window and the context, so they are set before either.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
  SDL_GL_LoadLibrary(nullptr);
}

}  // namespace

bool HasDisplay() {
  OpenVideo(true);
  return SDL_GetCurrentVideoDriver() != std::string_view(kUnseen);
}

bool HasScreen() { return Driver::device != 0; }
Vec2 ScreenSize() { return size; }
void SetScreenSize(Vec2 pixels) { size = pixels; }

Area SafeArea() {
  const Insets& cut = Device().cutouts;
  // With 1280 x 720 pixels and cutouts of 40 left and 30 at the top, this gives {40, 0, 1240,
  // 690}.
  return {cut.left, cut.bottom, size.x - cut.left - cut.right, size.y - cut.bottom - cut.top};
}

Screen::Screen(int width, int height, bool visible, const std::string& title) {
  OpenVideo(visible);
  if (visible && !HasDisplay()) LogWarning("no window: there is no display");
  SDL_Window* window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_UNDEFINED, SDL_WINDOWPOS_UNDEFINED,
                                        width, height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
  context_ = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context_) {
    // Copied first, since destroying the window may overwrite SDL's message.
    const std::string error = SDL_GetError();
    if (window) SDL_DestroyWindow(window);
    throw std::runtime_error("no device to draw with: " + error);
  }
  window_ = window;
  Take(window);
  Driver::Open();
}

Screen::~Screen() {
  Driver::Close();
  SDL_GL_DeleteContext(context_);
  SDL_DestroyWindow(static_cast<SDL_Window*>(window_));
}

void Screen::Present() {
  auto* window = static_cast<SDL_Window*>(window_);
  SDL_GL_SwapWindow(window);
  Driver::EndFrame();
  Take(window);
}

}  // namespace platform
