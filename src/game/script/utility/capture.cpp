/*
 * Saves the part of the screen that a UI object covers as a PNG. CaptureByUI checks its input and
 * prepares the directory at once, then starts the Capture routine, which waits for the end of the
 * frame, reads the pixels and writes the file. Each of the two catches and logs its own failures.
 */
#include "game/script/utility/capture.h"

#include <cmath>

#include "application/launcher.h"
#include "application/utility/files.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/log.h"
#include "platform/canvas/rect_measures.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/screen_copy.h"
#include "platform/scene/routine.h"

using namespace platform;

namespace GameUtility {
namespace {

void LogFailure(std::string_view file, const std::exception& error) {
  LogError("CaptureByUI failed! path = " + std::string(file) + " with err = " + error.what());
}

Area OnScreen(const SceneObject& object) {
  const Camera& camera = *SceneObject::Find("UICamera")->Get<Camera>();
  std::array<Vec3, 4> corners = WorldCorners(object);
  for (Vec3& corner : corners) corner = camera.WorldToScreen(corner);
  // Corners 0, 1 and 2 serve as bottom left, top left and top right. Sizes are rounded up, so a
  // width of 40.3 is read as 41 pixels.
  return {corners[0].x, corners[0].y, std::ceil(corners[2].x - corners[1].x),
          std::ceil(corners[1].y - corners[0].y)};
}

// The parameters are taken by value because the routine outlives the call that starts it.
Routine Capture(Ref<SceneObject> object, std::string file, Delegate<void()> callBack) {
  ScreenCopy screen;
  co_await FrameEnd();
  // The object may have been destroyed during the wait, so it is checked only now.
  if (!object || !object->GetRect()) co_return;
  try {
    // The picture is read and encoded before ReplaceFile is entered, so a failure there leaves an
    // earlier file untouched.
    ReplaceFile(file, EncodePng(screen.Read(OnScreen(*object)), false));
  } catch (const std::exception& error) {
    LogFailure(file, error);
    co_return;
  }
  // Outside the try, so an exception from the callback isn't logged as a failed capture.
  if (callBack) callBack();
}

}  // namespace

void CaptureByUI(const Target& target, const Text& outFile, Delegate<void()> callBack) {
  HOTFIX(target, outFile, callBack);
  try {
    if (outFile.empty()) return callBack ? callBack() : void();
    const Component* component = target.As<Component>();
    SceneObject* object = component ? component->object : target.As<SceneObject>();
    if (!object) return TolvekCore::Log::Error("对象未含有 Component 或对象为空");
    const std::string file(outFile.View());
    CheckFileAndCreateDirWhenNeeded(file);
    Launcher::Instance()->StartRoutine(Capture(object, file, callBack));
  } catch (const std::exception& error) {
    LogFailure(outFile, error);
  }
}

DESCRIBE_NAMESPACE(GameUtility) { FUNCTIONS(CaptureByUI); }

}  // namespace GameUtility
