#include "presentation/pool/pool_names.h"

#include "base/methods.h"

DESCRIBE(Def) { STATICS(DEFAULT_POOL_NAME, STATIC_POOL_NAME, TEMP_POOL_NAME, BATTLE_POOL_NAME); }
