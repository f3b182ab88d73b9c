// Ctrl-C and SIGTERM end the game as closing its window does, also while a script loops.
#pragma once

void HearStopSignals();  // before SDL starts, which keeps the handlers that it finds
bool IsToldToStop();
