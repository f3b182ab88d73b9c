// What starts with the game and what ends with it, or at a soft restart: each a list in its order. An
// exception is logged, and ends only its own step.
#pragma once

void ConnectFloors();  // fills the slots through which lower floors call upward, before the first scene opens
void EndManagers();  // call once the scripts have stopped; the next use of a manager makes a new one
void ReleaseAssets();  // also clears the hooks through which lower folders load
