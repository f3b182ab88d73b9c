// How much of the processor a thread asks for.
#pragma once

namespace platform {

// From now on the calling thread runs when all others have had their turn. Where the system refuses, it runs
// as before.
void LowerThreadPriority();

}  // namespace platform
