// The scripted plays of the demo with which `./test` ends.
#pragma once

#include "desktop/tour.h"

Tour::Road LongRoad();  // from the splash through an update, a purchase and a battle to another language
Tour::Road StandAloneRoad();  // the older account SDK, from a new account to its logout
Tour::Road ShortRoad();  // the mini-game build, from an empty cache to the town
