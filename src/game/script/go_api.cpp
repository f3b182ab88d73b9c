/*
 * Gives scripts calls that name objects and pools by handle. The pool methods keep a template path
 * and its SpawnPool under a pool handle, and return main object handles for what they spawn. The
 * free functions below take the object or component itself; Way finds it from the handle, and the
 * description at the end binds the two together under the names that scripts use. Object handles
 * come from GoComponents and UObjectIndexMap, which ReleaseAll clears along with the pools.
 */
#include "game/script/go_api.h"

#include "base/hotfix.h"
#include "game/script/operations.h"
#include "platform/canvas/image.h"
#include "platform/gpu/text_mesh.h"
#include "platform/scene/templates.h"
#include "presentation/pool/pool_manager.h"
#include "ui/components/motion/followers.h"
#include "ui/framework/widgets/element_template.h"
#include "ui/framework/widgets/qir_shadow.h"

using namespace platform;

namespace LumoCall {

void GoApi::ReleaseAll() {
  HOTFIX();
  // The map and the handles must go together: an entry that outlived its handle would make
  // ToMainObjectId return a number that now holds nothing or another object. ClearMapObject also
  // raises the serial number, by which components registered earlier know that they must not free
  // numbers given out since.
  GoComponents::ClearMap();
  UObjectIndexMap::ClearMapObject();
  ClearPool();
  onGetPositionEvent = nullptr;
}

// ---- pools ----

IndexMap<GoApi::BufferPool> GoApi::_bufferPools;

int GoApi::AddPool(std::string_view poolType, std::string_view path) {
  HOTFIX(poolType, path);
  const Ref<SpawnPool> pool = PoolManager::Instance().Find(poolType);
  // Leaves before SpawnIndex, so a failed call uses up no handle. Each successful call takes a new
  // one, even for the same type and path.
  if (!pool) return -1;
  const int poolId = _bufferPools.SpawnIndex();
  _bufferPools[poolId] = {std::string(path), pool};
  return poolId;
}

int GoApi::PoolSpawnImmediate(int poolId, int parentObjectId) {
  HOTFIX(poolId, parentObjectId);
  // A handle below 1 gives a null parent without a log entry, and the null goes on to the pool.
  const Ref<SceneObject> parent = GoComponents::GetTransform(parentObjectId);
  const BufferPool& pool = _bufferPools[poolId];
  const Ref<SceneObject> instance = pool.spawnPool->SpawnImmediate(pool.path, parent);
  // ToMainObjectId registers an instance whose template has no GoComponents, and returns the old
  // handle for a reused instance that is still registered. It gives 0 for an instance that is not
  // active yet, so 0 has this second cause.
  return instance ? GoComponents::ToMainObjectId(*instance) : 0;
}

// Frees no handle itself: the object's handle lasts until its GoComponents is destroyed or the
// maps are cleared.
void GoApi::PoolDeSpawn(int poolId, int objectId) {
  HOTFIX(poolId, objectId);
  const Ref<SceneObject> instance = GoComponents::GetTransform(objectId);
  _bufferPools[poolId].spawnPool->Despawn(instance);
}

void GoApi::PoolDeSpawn_s(int poolId, int objectId) {
  HOTFIX(poolId, objectId);
  Ref<SceneObject> instance;
  // TryGetTransform logs nothing, unlike GetTransform, so a script may call this for an object
  // that has already ended. The pool handle is tested before it is used as an index, and the
  // SpawnPool behind it once more below.
  if (!GoComponents::TryGetTransform(objectId, instance) || !_bufferPools.Has(poolId)) return;
  if (const Ref<SpawnPool> pool = _bufferPools[poolId].spawnPool) pool->Despawn(instance);
}

namespace {

struct Way {  // finds objects by handle
  using Key = int;
  // Any handle of a component leads to the object that carries it. If 5 stands for a
  // SpriteRenderer, asking for SceneObject gives its object, asking for SpriteRenderer gives the
  // component, and asking for Label meets a null Ref, the script's error. The stored component is
  // tried first because it needs no cast.
  template <class T>
  static T& Find(int objectId) {
    if constexpr (std::is_same_v<T, SceneObject>) {
      if (objectId > 0) {
        if (const Component* component = GoComponents::GetComponent(objectId).Get())
          return *component->object;
      }
      return *GoComponents::GetTransform(objectId);  // throws for an unknown handle
    } else {
      return *UObjectIndexMap::GetMapObject<T>(objectId);
    }
  }
};

// ---- objects ----

int InstantiateMainObjectId(SceneObject& object) {
  // The copy goes under the parent of the source. GetMainObjectId throws unless the copy
  // registered itself while it was created, so the source needs a GoComponents and the copy must
  // be active. PoolSpawnImmediate is more lenient, as it registers what it spawns.
  return GoComponents::GetMainObjectId(*Instantiate(&object, object.Parent()));
}
int InstantiateMainObjectIdByParent(SceneObject& object, int parentId) {
  return GoComponents::GetMainObjectId(*Instantiate(&object, GoComponents::GetTransform(parentId)));
}
void SetLocalScale(SceneObject& object, float x, float y, float z) { object.SetLocalScale({x, y, z}); }
// The hook runs before this returns, so a script can store the three numbers there and read them
// right after the call. Without a hook the call has no effect.
void GetPosition(const SceneObject& object) {
  const Vec3 position = object.Position();
  if (GoApi::onGetPositionEvent) GoApi::onGetPositionEvent(position.x, position.y, position.z);
}

// ---- sprites and texts ----

Shared<Sprite> SpriteOf(int objectId) { return Shared(&Way::Find<Sprite>(objectId)); }

void SetSpriteRendererOfSortingOrder(SpriteRenderer& renderer, int sortingOrder) {
  // The limits are those of a signed 16-bit integer: 32767 passes, 32768 does not.
  renderer.sortingOrder = InRange(sortingOrder, {-32768, 32767}, "sortingOrder");
}
void SetSpriteRendererOfSprite(SpriteRenderer& renderer, int spriteObjectId) {
  renderer.sprite = SpriteOf(spriteObjectId);
}
void SetSpriteRendererOfFlip(SpriteRenderer& renderer, bool flipX, bool flipY) {
  renderer.flipX = flipX;
  renderer.flipY = flipY;
}
void SetImageOfsprite(Image& image, int spriteObjectId) { image.SetSprite(SpriteOf(spriteObjectId)); }
void SetShadowOfeffectColor(QirShadow& shadow, float r, float g, float b, float a) {
  shadow.SetEffectColor({r, g, b, a});
}
void SetTextMeshOftext(TextMesh& mesh, std::string_view value) { mesh.text = value; }
void SetUIFollowWorldOfWorkCamera(UIFollowWorld& follower, int cameraObjectId) {
  // The handle is resolved once, here. The follower refers to the camera itself and does not look
  // at the number again.
  follower.WorkCamera = &Way::Find<Camera>(cameraObjectId);
}

// ---- batched groups ----

float GetQirUIImageGroupOfElementScale(const QirUIImageGroup& group) { return group.elementScale; }
void SetQirUIImageGroupOfElementScale(QirUIImageGroup& group, float scale) { group.elementScale = scale; }
int AddQirUITextGroupOfDrawElement(QirUITextGroup& group, std::string_view text, float x, float y) {
  return group.AddDrawElement(text, x, y);
}

// Serves both kinds of group. A negative index turns into a huge unsigned number, so -1 fails the
// bounds check of at() just as an index past the end does.
template <class Group>
bool IsElementActive(const Group& group, int index) {
  return group.elementArray.at(std::size_t(index)).active;
}

}  // namespace

// Makes no call on the SpawnPool, so instances already spawned stay where they are. The number can
// be given out again by the next AddPool.
void GoApi::RemovePool(int poolId) {
  HOTFIX(poolId);
  _bufferPools.DeSpawnIndex(poolId);
}

void GoApi::ClearPool() {
  HOTFIX();
  _bufferPools.Clear();
}

void GoApi::PoolSpawnAsync(int poolId, int parentObjectId) { HOTFIX(poolId, parentObjectId); }

// Functions listed without a string are registered under their own names, so renaming one renames
// it for scripts too. Rows with a string keep the script's name whatever the function is called.
DESCRIBE(GoApi) {
  STATICS(onMainObjectDestroyEvent, onGetPositionEvent);
  METHODS(AddPool, RemovePool, ClearPool, PoolSpawnImmediate, PoolSpawnAsync, PoolDeSpawn, PoolDeSpawn_s,
          ReleaseAll);
  // These belong to GoComponents and are repeated here, so that scripts find the handle calls and
  // the operations in one class.
  METHOD("GetGameObject", &GoComponents::GetGameObject);
  METHOD("GetTransform", &GoComponents::GetTransform);
  METHOD("GetMainObjectId", &GoComponents::GetMainObjectId);
  METHOD("ToMainObjectId", &GoComponents::ToMainObjectId);
  METHOD("GetElementObjectId", &GoComponents::GetElementObjectId);
  METHOD("GetElementCount", &GoComponents::GetElementCount);

  // Adds the operations shared with GoHelp; only the way of finding the object differs, there by
  // target and here by handle.
  Operations::DescribeCommon<Way>(d);
  OPERATIONS(InstantiateMainObjectId, InstantiateMainObjectIdByParent, SetLocalScale, GetPosition);

  OPERATIONS(SetSpriteRendererOfSortingOrder, SetSpriteRendererOfSprite, SetSpriteRendererOfFlip,
             SetImageOfsprite, SetShadowOfeffectColor, SetTextMeshOftext, SetUIFollowWorldOfWorkCamera);
  OPERATION("DoUIFollowWorldOfStartFollow", &UIFollowWorld::StartFollow);
  // The names say Text, but the functions belong to Label, so the handle must hold a Label.
  OPERATION("SetTextOftext", &Label::SetText);
  OPERATION("SetTextOfFontSize", &Label::SetFontSize);
  OPERATION("GetTextOfPreferredWidth", &Label::PreferredWidth);
  OPERATION("GetTextOfPreferredHeight", &Label::PreferredHeight);

  OPERATION("GetQirUIImageAtlasOfSpriteNameCount", &QirUIImageAtlas::GetSpriteNameCount);
  OPERATION("GetQirUIImageAtlasOfSpriteName", &QirUIImageAtlas::GetSpriteName);

  OPERATIONS(GetQirUIImageGroupOfElementScale, SetQirUIImageGroupOfElementScale);
  OPERATION("GetQirUIImageGroupOfSpriteNameCount", &QirUIImageGroup::GetSpriteNameCount);
  OPERATION("GetQirUIImageGroupOfSpriteName", &QirUIImageGroup::GetSpriteName);
  OPERATION("GetQirUIImageGroupElementOfActive", &IsElementActive<QirUIImageGroup>);
  OPERATION("SetQirUIImageGroupElementOfActive", &QirUIImageGroup::SetElementOfActive);
  OPERATION("AddQirUIImageGroupOfDrawElement", &QirUIImageGroup::AddDrawElement);
  OPERATION("SetQirUIImageGroupElementOfSpriteIndex", &QirUIImageGroup::SetElementOfSpriteIndex);
  OPERATION("SetQirUIImageGroupElementOfPosition", &QirUIImageGroup::SetElementOfPosition);
  OPERATION("SetQirUIImageGroupElementOfSize", &QirUIImageGroup::SetElementOfSize);
  OPERATION("CopyQirUIImageGroupOfDrawElement", &QirUIImageGroup::CopyDrawElement);
  OPERATION("RemoveQirUIImageGroupOfDrawElement", &QirUIImageGroup::RemoveDrawElement);
  OPERATION("ClearQirUIImageGroupOfDrawElement", &QirUIImageGroup::ClearDrawElement);
  OPERATION("RefreshQirUIImageGroupOfDrawElement", &QirUIImageGroup::RefreshDrawElement);

  OPERATIONS(AddQirUITextGroupOfDrawElement);
  OPERATION("SetQirUITextGroupElementOfText", &QirUITextGroup::SetElementOfText);
  OPERATION("GetQirUITextGroupElementOfActive", &IsElementActive<QirUITextGroup>);
  OPERATION("SetQirUITextGroupElementOfActive", &QirUITextGroup::SetElementOfActive);
  OPERATION("SetQirUITextGroupElementOfPosition", &QirUITextGroup::SetElementOfPosition);
  OPERATION("CopyQirUITextGroupOfDrawElement", &QirUITextGroup::CopyDrawElement);
  OPERATION("RemoveQirUITextGroupOfDrawElement", &QirUITextGroup::RemoveDrawElement);
  OPERATION("ClearQirUITextGroupOfDrawElement", &QirUITextGroup::ClearDrawElement);
  OPERATION("RefreshQirUITextGroupOfDrawElement", &QirUITextGroup::RefreshDrawElement);

  OPERATION("GetQirUIElementOfImageIndexCount", &QirUIElementTemplate::GetImageIndexCount);
  OPERATION("CopyQirUIElementOfImageIndex", &QirUIElementTemplate::CopyImageIndex);
  OPERATION("GetQirUIElementOfTextIndexCount", &QirUIElementTemplate::GetTextIndexCount);
  OPERATION("CopyQirUIElementOfTextIndex", &QirUIElementTemplate::CopyTextIndex);
}

}  // namespace LumoCall
