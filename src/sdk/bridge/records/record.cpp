#include "sdk/bridge/records/record.h"

#include "base/type.h"

DESCRIBE(SDKDataBase) {}
DESCRIBE(SDKErrorData) { FIELDS(ErrorCode, originKey); }
