// The time of the frame that runs, as everything in a scene counts it.
#pragma once

namespace platform {

// Two kinds of clock. What is shown (films, tweens, lists, battles) moves by the deltas and by Now. They are
// cut to the longest delta, so that after a slow frame or a pause the picture goes on where it was. What the
// outside world counts too (the server's clock, marches, timers, deadlines) goes by Real. Seconds of game
// time, except where stated.
struct Time {
  static float Delta();  // of this frame; inside a fixed step, the fixed step
  static float SmoothDelta();  // the last few frames' times, blended: one slow frame gives no jerk
  static float UnscaledDelta();
  static double Now();  // stands still while the scale is 0
  static double Real();  // since the start: unscaled, uncut, with the phone's sleep
  static int Frame();
  static float Scale();
  static void SetScale(float scale);
  static double LongestDelta();  // before scaling; infinity until the program sets it
  static void SetLongestDelta(double seconds);
  static constexpr float kFixedDelta = 0.02f;
};

}  // namespace platform
