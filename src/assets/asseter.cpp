/*
 * Gives the whole program one static entrance to the installed loader. A load takes its path
 * through CheckPath, which may rewrite it, and then calls the loader; copies also tell the monitor
 * before and after. Initialize must come before any load, bind or copy, and Release before another
 * Initialize. Destroying works without a loader too. The loader, the monitor and the path hook are
 * shared by all callers, and callbacks may change them during a call.
 */
#include "assets/asseter.h"

#include <chrono>

#include "base/hotfix.h"
#include "base/methods.h"
#include "platform/scene/scene.h"

namespace Engine::Ambrel {
namespace {

using platform::Shared;

// Null before Initialize and after Release; the other functions reach it through NeedLoader or
// test it first.
Shared<IAssetLoader> installed;

// The result is held across the call, since a callback may release Asseter.
Shared<IAssetLoader> NeedLoader() {
  if (!installed) throw std::logic_error("Asseter has no loader");
  return installed;
}

// The path for the loader. `rewritten` holds it if AssetReplace has changed it.
std::string_view CheckPath(std::string_view assetPath, std::string& rewritten) {
  // Checked before AssetReplace, which therefore never gets an empty path.
  if (assetPath.empty()) throw std::invalid_argument("assetPath");
  // The result may point into rewritten, so each caller declares that string beside its call and
  // keeps it until the loader returns. Without AssetReplace the string stays empty and the
  // caller's own path goes on.
  return Asseter::AssetReplace ? rewritten = Asseter::AssetReplace(assetPath) : assetPath;
}

template <class F>
auto Monitored(Asset original, F instantiate) {
  if (const auto monitor = Asseter::AssetLoadMonitor) monitor->BeforeInstantiate(original);
  const auto copy = instantiate();
  // The monitor is read anew, since the copy's hooks may have replaced it or released Asseter. The
  // local variable keeps it alive during its own call.
  if (const auto monitor = Asseter::AssetLoadMonitor) monitor->AfterInstantiate();
  return copy;
}

// The arguments in Place choose the loader's overload: none copies any asset, a parent copies a
// scene object below it, and a parent with a flag also chooses world space. A null original throws
// before the monitor hears of it.
template <class Original, class... Place>
auto InstantiateByLoader(Original original, Place... place) {
  if (!original) throw std::invalid_argument("template");
  return Monitored(original, [&] { return NeedLoader()->Instantiate(original, place...); });
}

}  // namespace

const Shared<IAssetLoader>& Asseter::Loader() { return installed; }

// Seconds since 1970 by the system clock, or 0 outside DebugMode, where differences between two
// readings are then 0 as well. A span is meaningless if DebugMode changes within it: it would
// start at 0 and end at the full time of day and year.
double Asseter::Now() {
  if (!DebugMode) return 0;
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

void Asseter::Initialize(Shared<IAssetLoader> loader) {
  HOTFIX(loader);
  if (!loader) throw std::invalid_argument("loader");
  // A second loader is refused, even the same one again, until Release has run.
  if (installed) throw std::logic_error("重复初始化");
  // Set before the loader's own Initialize, so that what runs in there can already call Asseter.
  // OnInitialized comes last and finds the loader ready.
  installed = loader;
  loader->Initialize();
  if (OnInitialized) OnInitialized();
}

void Asseter::Release() {
  HOTFIX();
  // The loader is still installed while it releases, so code that it calls can still reach it
  // through Asseter.
  if (installed) NeedLoader()->Release();
  installed = nullptr;
  // Only the monitor goes with the loader. DebugMode, AssetReplace and the two callbacks stay for
  // the next one.
  AssetLoadMonitor = nullptr;
  // Called even if there was no loader; by now Loader() is null, so a new Initialize is possible
  // here.
  if (OnReleased) OnReleased();
}

// ---- loading ----

Asset Asseter::LoadAsset(Path assetPath, Path subAssetName, Binder referenceBinder, BindIdOut bindId) {
  // Set before HOTFIX, which is given it too, and before the checks that throw, so the caller
  // never finds an old id in it.
  bindId = kNoBinding;
  HOTFIX(assetPath, subAssetName, referenceBinder, bindId);
  std::string rewritten;
  const Path path = CheckPath(assetPath, rewritten);
  return NeedLoader()->LoadAsset(path, subAssetName, referenceBinder, bindId);
}

// Drops the bind id, so the caller can't unbind: what is loaded stays as long as its binder lives.
Asset Asseter::LoadAsset(Path assetPath, Path subAssetName, Binder referenceBinder) {
  BindId unused;
  return LoadAsset(assetPath, subAssetName, referenceBinder, unused);
}

Asset Asseter::LoadAsset(Path assetPath, Binder referenceBinder, BindIdOut bindId) {
  return LoadAsset(assetPath, Path(), referenceBinder, bindId);
}

Asset Asseter::LoadAsset(Path assetPath, Binder referenceBinder) {
  return LoadAsset(assetPath, Path(), referenceBinder);
}

void Asseter::ThrowInvalidCast(Path assetPath, const platform::Type& wanted) {
  // Path "ui/icon" and a wanted type named Sprite give "ui/icon is no Sprite".
  throw InvalidCast(std::string(assetPath) + " is no " + std::string(wanted.Name()));
}

Assets Asseter::LoadAllSubAssets(Path assetPath, Binder referenceBinder, BindIdOut bindId) {
  bindId = kNoBinding;
  HOTFIX(assetPath, referenceBinder, bindId);
  std::string rewritten;
  const Path path = CheckPath(assetPath, rewritten);
  return NeedLoader()->LoadAllSubAssets(path, referenceBinder, bindId);
}

Assets Asseter::LoadAllSubAssets(Path assetPath, Binder referenceBinder) {
  BindId unused;
  return LoadAllSubAssets(assetPath, referenceBinder, unused);
}

void Asseter::LoadAssetAsync(Path assetPath, Path subAssetName, Binder referenceBinder,
                             AssetCallback callback) {
  HOTFIX(assetPath, subAssetName, referenceBinder, callback);
  std::string rewritten;
  const Path path = CheckPath(assetPath, rewritten);
  // The answer may come after this function has returned and rewritten is gone, so a loader must
  // copy the path if it needs it later.
  NeedLoader()->LoadAssetAsync(path, subAssetName, referenceBinder, std::move(callback));
}

void Asseter::LoadAssetAsync(Path assetPath, Binder referenceBinder, AssetCallback callback) {
  LoadAssetAsync(assetPath, Path(), referenceBinder, std::move(callback));
}

void Asseter::LoadAllSubAssetsAsync(Path assetPath, Binder referenceBinder, AssetsCallback callback) {
  HOTFIX(assetPath, referenceBinder, callback);
  std::string rewritten;
  const Path path = CheckPath(assetPath, rewritten);
  NeedLoader()->LoadAllSubAssetsAsync(path, referenceBinder, std::move(callback));
}

// ---- holding ----

BindId Asseter::Bind(Path assetPath, Binder referenceBinder) {
  HOTFIX(assetPath, referenceBinder);
  std::string rewritten;
  const Path path = CheckPath(assetPath, rewritten);
  // A load may go without a binder, but a binding has no other purpose than to tie the asset to
  // one.
  if (!referenceBinder) throw std::invalid_argument("referenceBinder");
  return NeedLoader()->Bind(path, referenceBinder);
}

bool Asseter::Unbind(BindId bindId) {
  HOTFIX(bindId);
  // Throws without a loader, so holders that may outlive it ask Loader() first, as AssetBinding
  // does.
  return NeedLoader()->Unbind(bindId);
}

void Asseter::ForceAssetRecyleCheck() {
  HOTFIX();
  NeedLoader()->ForceAssetRecyleCheck();
}

// ---- copies ----

Asseter::SceneObject Asseter::Instantiate(SceneObject original, SceneObject transform) {
  HOTFIX(original, transform);
  return InstantiateByLoader(original, transform);
}

Asseter::SceneObject Asseter::Instantiate(SceneObject original, SceneObject transform,
                                          bool instantiateInWorldSpace) {
  HOTFIX(original, transform, instantiateInWorldSpace);
  return InstantiateByLoader(original, transform, instantiateInWorldSpace);
}

Asseter::SceneObject Asseter::Instantiate(SceneObject original, platform::Vec3 localPosition,
                                          platform::Quat localRotation, SceneObject transform) {
  HOTFIX(original, localPosition, localRotation, transform);
  // The Instantiate inside is monitored as well, so one copy gives the monitor two nested pairs:
  // before, before, after, after.
  return Monitored(original, [&] {
    const SceneObject copy = Instantiate(original, transform);
    if (!copy) return copy;  // its hooks have destroyed it
    // Set after the copy's hooks may have run, so those can still find the original's local
    // position. Both values are relative to the new parent.
    copy->SetLocalPosition(localPosition);
    copy->SetLocalRotation(localRotation);
    return copy;
  });
}

platform::KeptObject Asseter::Copy(Asset original) { return InstantiateByLoader(original); }

void Asseter::Destroy(Asset target) {
  HOTFIX(target);
  // With a loader the call goes through it, as it may count copies. Without one the platform
  // destroys the target, so objects can still be removed after Release. Null is ignored.
  if (target) installed ? NeedLoader()->Destroy(target) : platform::Destroy(target);
}

void Asseter::DestroyImmediate(Asset target) {
  HOTFIX(target);
  if (target) installed ? NeedLoader()->DestroyImmediate(target) : platform::DestroyNow(target);
}

// Scripts get the bind id as a second result.
DESCRIBE(Asseter) {
  using Path = platform::Text;  // nil counts as empty
  using Out = Asseter::BindIdOut;
  using Place = Asseter::SceneObject;
  STATICS(AssetLoadMonitor, DebugMode, OnInitialized, OnReleased, AssetReplace);
  PROPERTY(Loader, Loader);
  PROPERTY(Now, Now);
  METHODS(Initialize, Release, Unbind, ForceAssetRecyleCheck, Destroy, DestroyImmediate);
  METHOD("LoadAsset", [](Path path, Binder binder, Out id) { return Asseter::LoadAsset(path, binder, id); });
  METHOD("LoadAsset", [](Path path, Path name, Binder binder, Out id) {
    return Asseter::LoadAsset(path, name, binder, id);
  });
  METHOD("LoadAllSubAssets",
         [](Path path, Binder binder, Out id) { return Asseter::LoadAllSubAssets(path, binder, id); });
  METHOD("LoadAssetAsync",
         [](Path path, Binder binder, AssetCallback done) { Asseter::LoadAssetAsync(path, binder, done); });
  METHOD("LoadAssetAsync", [](Path path, Path name, Binder binder, AssetCallback done) {
    Asseter::LoadAssetAsync(path, name, binder, done);
  });
  METHOD("LoadAllSubAssetsAsync", [](Path path, Binder binder, AssetsCallback done) {
    Asseter::LoadAllSubAssetsAsync(path, binder, done);
  });
  METHOD("Bind", [](Path path, Binder binder) { return Asseter::Bind(path, binder); });
  // Scripts know Copy as Instantiate with one argument, for any kind of asset.
  METHOD("Instantiate", [](Asset original) { return Asseter::Copy(original).ToAny(); });
  METHOD("Instantiate", [](Place original, Place parent) { return Asseter::Instantiate(original, parent); });
  METHOD("Instantiate", [](Place original, Place parent, bool inWorldSpace) {
    return Asseter::Instantiate(original, parent, inWorldSpace);
  });
  METHOD("Instantiate", [](Place original, platform::Vec3 position, platform::Quat rotation, Place parent) {
    return Asseter::Instantiate(original, position, rotation, parent);
  });
}

}  // namespace Engine::Ambrel
