// Takes the events of the window's system, by SDL, and feeds them to Input and the application.
#pragma once

namespace platform {

class App;

// False once the player has closed the window.
bool PumpWindowEvents(App& app);

}  // namespace platform
