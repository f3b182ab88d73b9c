// The code modules that bundles may carry are Lua text, run once when their bundle opens.
#pragma once

// From now on those run that are signed with the key of the launcher's settings, while scripts are open.
void AcceptCodeModules();
