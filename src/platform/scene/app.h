// One running world and its frame loop. The program makes one and steps it by the clock; a test makes one,
// steps it as it likes, and looks.
#pragma once

#include <functional>

namespace platform {

// A frame: fixed steps, frame steps, routines, late steps, deferred destruction, picture, FrameEnd routines.
class App {
 public:
  App();
  ~App();
  App(const App&) = delete;
  App& operator=(const App&) = delete;

  void Step(double seconds);  // since the last frame; Time cuts long ones
  void Run(int frames, double seconds = 1 / 60.0) {
    while (frames--) Step(seconds);
  }

  // Events of the program: they call OnPause, OnFocus and OnQuit of running components.
  void Pause(bool paused);
  void Focus(bool focused);
  void Quit();

  std::function<void()> render;  // draws the frame
};

}  // namespace platform
