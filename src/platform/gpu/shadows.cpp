#include "platform/gpu/shadows.h"

#include "base/type.h"

namespace platform {

DESCRIBE_ENUM(ShadowType, None, FuzzyProjection, ModelProjection, ShadowMap)
DESCRIBE(ShadowManager, Component) { FIELDS(viewCamera, ZClipFar); }

}  // namespace platform
