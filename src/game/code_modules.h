// The code modules that bundles may carry are Lua text, run once when their bundle opens.
#pragma once

// From now on modules run if they are signed with the key of the launcher's settings.
void AcceptCodeModules();

// Runs the modules whose bundles opened before the scripts did. Errors are logged.
void RunEarlyCodeModules();
