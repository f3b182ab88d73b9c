/*
 * Shows tiles as scene objects that are copied from a template and kept for reuse. Place gets the
 * template through TryLoad, takes an instance by SpawnIndex and moves it to its tile. SpawnIndex
 * counts _offset up from 0 in each pass, while _lastOffset remembers how many instances are still
 * showing. OnDrawing then hides those between the two.
 */
#include "worldmap/renderer/pool_drawer.h"

#include <algorithm>

#include "assets/asseter.h"
#include "base/methods.h"
#include "worldmap/renderer/drawers_by_path.h"
#include "worldmap/renderer/renderer_helper.h"

using namespace platform;
using Pool = TiledDrawSpritePrefabPool;

namespace {

DrawersByPath<Pool> pools;

template <class Change>
Shared<Change> TheOne() {
  static Shared<Change> one;
  if (!one) one = Make<Change>();
  return one;
}

}  // namespace

Pool::TiledDrawSpritePrefabPool(std::string_view path) : drawChange(DrawActive::Instance()), _path(path) {}

Shared<Pool> Pool::GetTiledDrawSpritePrefabPool(std::string_view path) { return pools.Get(path); }
void Pool::ReleaseAll() { pools.ReleaseAll(); }

Shared<Pool::Element> Pool::ElementAt(int index) const {
  return _element[std::size_t(InRange(index, {0, double(_element.size()) - 1}, "instance"))];
}

void Pool::InsatancePrefab() {
  if (!asset) throw NullReference("null reference: the pool has no template");
  const auto element = Make<Element>();
  element->go = Engine::Ambrel::Asseter::Instantiate(asset, root ? root : TiledMapRendererHelper::parentRoot);
  element->trans = element->go;
  element->sp = element->go->Get<SpriteRenderer>();
  const auto index = std::size_t(InRange(_size, {0, double(_element.size())}, "_size"));
  // Full storage doubles, so the 17th instance takes it from 16 places to 32; the minimum of 16
  // covers an empty vector, which doubling would leave empty.
  if (index == _element.size()) _element.resize(std::max<std::size_t>(index * 2, 16));
  _element[index] = element;
  ++_size;
}

void Pool::AddPrefab(int size) {
  if (size > _size) InRange(size, {0, kMostAhead}, "size");
  while (_size < size) {
    InsatancePrefab();
    // A new instance is not hidden by InsatancePrefab, since SpawnIndex wants it for a tile at
    // once; those made ahead must be hidden here.
    drawChange->UnActive(*ElementAt(_size - 1));
  }
}

void Pool::Reserve(int size) {
  // The largest request wins: after 5, 20 and 10 the pool makes 20 in all, not 35.
  reserved_ = std::max(reserved_, size);
  if (asset) Finish();
}

void Pool::Finish() {
  _path.clear();
  // Set even when the load brought no template, so Place has to test `asset` as well. A
  // reservation then waits until a script gives one.
  _isLoadFinish = true;
  if (asset) AddPrefab(std::exchange(reserved_, 0));
}

bool Pool::TryLoad() {
  if (asset) {
    if (!_isLoadFinish || reserved_) Finish();
  } else if (!_path.empty()) {
    // The path is emptied before the load starts, so further tiles don't start it again. The
    // callback's own reference keeps the pool alive until then, and a template that a script has
    // set meanwhile is kept.
    TiledMapRendererHelper::LoadAsset(std::exchange(_path, {}), [self = Shared(this)](Ref<Object> arrived) {
      if (!self->asset) self->asset = arrived.As<SceneObject>();
      self->Finish();
    });
  }
  return _isLoadFinish;
}

int Pool::SpawnIndex() {
  if (!IsCurrent()) {
    _offset = 0;
    JoinPass();
  }
  const int index = InRange(_offset, {0, double(_element.size())}, "_offset");
  // With 5 made and 3 still showing, indexes 0 to 2 need nothing, 3 and 4 are shown again, and 5
  // is made new.
  if (index == _size)
    InsatancePrefab();
  else if (index >= _lastOffset)
    drawChange->Active(*ElementAt(index));
  _offset = index + 1;
  _lastOffset = std::max(_lastOffset, _offset);
  return index;
}

void Pool::HideFrom(int first) {
  // If 8 were showing and this pass took 5, those at 5, 6 and 7 are hidden and _lastOffset becomes
  // 5.
  const int end = std::exchange(_lastOffset, first);
  for (int i = first; i < end; ++i) drawChange->UnActive(*ElementAt(i));
}

bool Pool::OnDrawing() {
  if ((_isLoadFinish || asset) && IsCurrent()) {
    HideFrom(_offset);
    return true;
  }
  // No tile came in this pass, or there is still nothing to copy: the pool drops out and hides all
  // it was showing. SpawnIndex joins it again when a tile comes.
  Leave();
  HideFrom(_offset = 0);
  return false;
}

Shared<DrawActive> DrawActive::Instance() { return TheOne<DrawActive>(); }
void DrawActive::Active(Element& element) { element.go->SetActive(true); }
void DrawActive::UnActive(Element& element) {
  if (element.go) element.go->SetActive(false);
}

Shared<DrawMove> DrawMove::Instance() { return TheOne<DrawMove>(); }
// Active has nothing to undo, because Place sets the position right after SpawnIndex.
void DrawMove::UnActive(Element& element) {
  if (element.trans) element.trans->SetPosition({20000, 20000, 20000});
}

TiledDrawSpritePrefabDraw::Instance TiledDrawSpritePrefabDraw::Place(int u, int v) {
  const Shared self(this);  // instances may run scripts
  const Shared<Pool> from = pool;
  if (!from->TryLoad() || !from->asset) return nullptr;
  const Instance instance = from->ElementAt(from->SpawnIndex());
  const Vec2 place = TiledMapSetting::PlaceOf(u, v);
  instance->trans->SetPosition(Vec3{place.x, place.y, 0} + offset);
  return instance;
}

TiledDrawSpritePrefabDraw::Instance TiledDrawSpritePrefabDrawFull::Place(int u, int v) {
  const Shared self(this);
  if (!atlasPath.empty()) {
    // Emptying the path makes this a single load. The tile that starts it is skipped even if the
    // sprites arrive inside the call; a later pass draws it.
    const std::string path = std::exchange(atlasPath, {});
    sprites = {};
    pool->TryLoad();  // first: the sprites' arrival starts a pass, which needs the template
    TiledMapRendererHelper::LoadSprites(path, spritesName,
                                        [self](Array<Shared<Sprite>> arrived) { self->sprites = arrived; });
    return nullptr;
  }
  const Instance instance = sprites ? TiledDrawSpritePrefabDraw::Place(u, v) : nullptr;
  if (!instance) return nullptr;
  // An instance may have served another piece in an earlier pass, so flips and sprite are set each
  // time.
  instance->sp->flipX = flipX;
  instance->sp->flipY = flipY;
  // A spriteLength of 0 or less counts as 1, so VariantAt is never given an empty choice.
  instance->sp->sprite = sprites[int(VariantAt(u, v, unsigned(std::max(spriteLength, 1))))];
  return instance;
}

DESCRIBE(TiledDrawSpritePrefabPool::Element, SharedObject) { LOCALS(sp, go, trans, refObject); }
DESCRIBE(TiledDrawSpritePrefabPool, SharedObject) {
  INTERFACES(ITiledDrawing);
  LOCALS(asset, root, drawChange, _element, _size, _offset);
  METHODS(GetTiledDrawSpritePrefabPool, ReleaseAll, AddPrefab, InsatancePrefab, SpawnIndex, TryLoad,
          OnDrawing);
}

DESCRIBE(IDrawChange, SharedObject) { METHODS(Active, UnActive); }
DESCRIBE(DrawActive, IDrawChange) { PROPERTY(Instance, Instance); }
DESCRIBE(DrawMove, IDrawChange) { PROPERTY(Instance, Instance); }

DESCRIBE(TiledDrawSpritePrefabDraw, ITiledDrawBuild) {
  LOCALS(offset, pool);
  CONSTRUCTORS(());
}
DESCRIBE(TiledDrawSpritePrefabDrawFull, TiledDrawSpritePrefabDraw) {
  LOCALS(atlasPath, spritesName, sprites, spriteLength, flipX, flipY);
  CONSTRUCTORS(());
}
