// The code modules that bundles may carry are Lua text, run once when their bundle opens.
#pragma once

// From now on those run that are signed with the key of the launcher's settings.
void AcceptCodeModules();

// Those whose bundles opened before the scripts did have waited for this call. Their errors are logged.
void RunEarlyCodeModules();
