#include "desktop/stop_signals.h"

#include <atomic>
#include <csignal>

#include "platform/script/time_limit.h"

static std::atomic<bool> isToldToStop = false;

// It may interrupt any thread anywhere, so it only stores numbers.
static void OnStopSignal(int) {
  constexpr int kSecondsLeft = 2;  // for a running script; its error names the line where it was
  isToldToStop = true;
  platform::SetScriptSeconds(kSecondsLeft);
}

void HearStopSignals() {
  for (const int number : {SIGINT, SIGTERM}) {
    // A shell's script has what it starts in the background ignore Ctrl-C.
    if (std::signal(number, OnStopSignal) == SIG_IGN) std::signal(number, SIG_IGN);
  }
}

bool IsToldToStop() { return isToldToStop; }
