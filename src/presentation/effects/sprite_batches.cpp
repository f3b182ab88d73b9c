#include "presentation/effects/sprite_batches.h"

#include "base/methods.h"

namespace TolvekAmbrel {

using platform::Channel, platform::Color32, platform::Ref, platform::SceneObject, platform::Shared;
using platform::Vec2, platform::Vec3;

constexpr std::size_t kCorners = 4;

// ---- one sprite ----

void QNSprite::SetMaterial(Shared<platform::Material> material) {
  if (material == _material) return;
  OnDisable();
  _material = std::move(material);
  if (IsRunning()) OnEnable();
}

void QNSprite::OnEnable() {
  if (_material) QNSpriteManager::Instance()->AddSprite(*this);
}

void QNSprite::OnDisable() {
  if (QNSpriteManager::Exists()) QNSpriteManager::Instance()->RemoveSprite(*this);
}

// ---- one batch ----

using SpriteEntity = QNSpriteManager::SpriteEntity;

SpriteEntity::SpriteEntity(const Shared<platform::Material>& material)
    : Entity(SceneObject::Create("QNSpriteEntity@" + material->name)),
      Mesh(platform::Make<platform::Mesh>()) {
  Mesh->name = "QNSpriteMesh@" + material->name;
  Entity->Add<platform::MeshRenderer>()->materials = {material};
  Entity->Add<platform::MeshFilter>()->mesh = Mesh;
  _InitAttributes();
}

void SpriteEntity::_InitAttributes() {
  constexpr Vec2 kUvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  const std::size_t count = _bufferCount * kCorners;
  Mesh->Clear();
  std::ranges::fill(Mesh->Resize<Vec3>(Channel::Position, count), Vec3());
  std::ranges::fill(Mesh->Resize<Color32>(Channel::Color, count), Color32());
  const std::span<Vec2> uvs = Mesh->Resize<Vec2>(Channel::Uv0, count);
  for (std::size_t i = 0; i < count; ++i) uvs[i] = kUvs[i % kCorners];
  for (std::uint32_t first = 0; first < count; first += kCorners)
    for (const std::uint32_t corner : {0, 1, 3, 3, 1, 2}) Mesh->Triangles().push_back(first + corner);
}

void SpriteEntity::AddSprite(QNSprite& sprite) {
  if (std::ranges::count(_sprites, &sprite, &Ref<QNSprite>::Get)) return;
  _sprites.push_back(&sprite);
  if (_sprites.size() <= _bufferCount) return;
  _bufferCount *= 2;
  _InitAttributes();
  Update();  // the manager's step may have run already
}

void SpriteEntity::RemoveSprite(QNSprite& sprite) {
  const auto found = std::ranges::find(_sprites, &sprite, &Ref<QNSprite>::Get);
  if (found == _sprites.end()) return;
  const auto gap = (found - _sprites.begin()) * std::ptrdiff_t(kCorners);
  _sprites.erase(found);
  if (_bufferCount > DEFAULT_SPRITE_BUFFER_COUNT && _sprites.size() * 4 < _bufferCount) {
    _bufferCount /= 2;
    _InitAttributes();
    return Update();
  }
  // Later quads follow their sprites at once, as a picture may come before the next Update.
  const std::size_t count = _bufferCount * kCorners;
  const auto close = [&](auto values) { std::shift_left(values.begin() + gap, values.end(), kCorners); };
  close(Mesh->Resize<Color32>(Channel::Color, count));
  close(Mesh->Resize<Vec2>(Channel::Uv0, count));
  const std::span<Vec3> places = Mesh->Resize<Vec3>(Channel::Position, count);
  close(places);
  std::ranges::fill(places.subspan(_sprites.size() * kCorners, kCorners), Vec3());
}

void SpriteEntity::Update() {
  const std::size_t count = _bufferCount * kCorners;
  const std::span<Vec3> places = Mesh->Resize<Vec3>(Channel::Position, count);
  const std::span<Color32> colors = Mesh->Resize<Color32>(Channel::Color, count);
  const std::span<Vec2> uvs = Mesh->Resize<Vec2>(Channel::Uv0, count);
  for (std::size_t slot = 0; slot < _sprites.size(); ++slot) {
    const QNSprite* sprite = _sprites[slot].Get();
    const bool isWhole = sprite && std::min({sprite->Vertices.size(), sprite->Colors.size(),
                                             sprite->TexCoords.size()}) >= kCorners;
    for (std::size_t i = 0, at = slot * kCorners; i < kCorners; ++i, ++at) {
      places[at] = isWhole ? sprite->object->World() * sprite->Vertices[i] : Vec3();
      if (!isWhole) continue;
      colors[at] = ToColor32(sprite->Colors[i]);
      uvs[at] = sprite->TexCoords[i];
    }
  }
}

void SpriteEntity::Dispose() {
  platform::DestroyNow(Entity);
  Mesh->Destroy();
  _sprites.clear();
}

// ---- all batches ----

Ref<QNSpriteManager> QNSpriteManager::Instance() {
  if (!_instance) _instance = SceneObject::Create("QNSpriteManager")->Add<QNSpriteManager>();
  return _instance;
}

void QNSpriteManager::AddSprite(QNSprite& sprite) {
  for (auto& [material, batch] : _entitys)
    if (material == sprite.Material()) return batch.AddSprite(sprite);
  SpriteEntity& batch = _entitys.emplace_back(sprite.Material(), SpriteEntity(sprite.Material())).second;
  batch.Entity->SetParent(object);
  batch.Entity->layer = sprite.object->layer;
  batch.AddSprite(sprite);
}

// Searches all batches: the sprite's material may have been replaced or unloaded since.
void QNSpriteManager::RemoveSprite(QNSprite& sprite) {
  for (auto& [material, batch] : _entitys) batch.RemoveSprite(sprite);
  const auto empty = std::ranges::find_if(_entitys, [](const auto& one) { return one.second.Count() == 0; });
  if (empty == _entitys.end()) return;
  SpriteEntity gone = std::move(empty->second);
  _entitys.erase(empty);
  gone.Dispose();
}

void QNSpriteManager::OnLateFrame() {  // sprites may come and move until then
  for (auto& [material, batch] : _entitys) batch.Update();
}

void QNSpriteManager::OnDestroy() {
  if (_instance.Get() != this) return;
  _instance = nullptr;
  platform::Destroy(object);
}

DESCRIBE(QNSprite, App::OvoSwitch) {
  FIELDS(_material, Vertices, Colors, TexCoords);
  PROPERTY(Material, Material, SetMaterial);
}
DESCRIBE(QNSpriteManager, platform::Component) {
  PROPERTY(Instance, Instance);
  METHODS(AddSprite, RemoveSprite);
}

}  // namespace TolvekAmbrel
