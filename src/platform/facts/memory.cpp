#include "platform/facts/memory.h"

#include <malloc.h>

#include <cstdlib>
#include <fstream>

#include "base/living_objects.h"
#include "platform/assets/data_assets.h"
#include "platform/assets/kinds.h"
#include "platform/audio/audio_clip.h"
#include "platform/gpu/footprint.h"
#include "platform/motion/animation.h"
#include "platform/scene/scene.h"

namespace platform {
namespace {

bool IsAsset(const Object& object, const Type& type) {
  if (dynamic_cast<const DataAsset*>(&object)) return true;
  return dynamic_cast<const SharedObject*>(&object) && type.FullName().starts_with("platform::") &&
         type.FindField("name");
}

// Bytes of the strings and lists among the fields that its class describes.
std::size_t FieldBytes(Object& object, const Type& type) {
  std::size_t bytes = 0;
  for (const Type* part = &type; part; part = part->base) {
    for (const std::span<Field> fields : {part->fields, part->locals, part->hidden}) {
      for (const Field& field : fields) {
        void* value = field.In(&object);
        if (field.kind == Kind::Text) bytes += static_cast<Text*>(value)->View().size();
        if (field.kind == Kind::List)
          bytes += std::size_t(field.type->items(value).size) * field.type->element->size;
      }
    }
  }
  return bytes;
}

std::size_t HeldBytes(Object& object, const Type& type) {
  if (const std::optional<std::size_t> bytes = GraphicsBytes(object)) return *bytes;
  if (const auto* sound = dynamic_cast<const AudioClip*>(&object); sound && sound->data)
    return std::span(sound->data->samples).size_bytes() + (sound->data->ogg ? sound->data->ogg->size() : 0);
  if (const auto* clip = dynamic_cast<const AnimationClip*>(&object)) {
    std::size_t bytes = std::span(clip->tracks).size_bytes() + std::span(clip->events).size_bytes();
    for (const AnimationTrack& track : clip->tracks) bytes += std::span(track.curve.keys).size_bytes();
    return bytes;
  }
  return FieldBytes(object, type);
}

}  // namespace

ProcessMemory ReadProcessMemory() {
  ProcessMemory memory;
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);) {
    const auto bytes = [&] { return std::atoll(line.c_str() + line.find(':') + 1) * 1024; };
    if (line.starts_with("VmData:")) memory.reserved = bytes();
    if (line.starts_with("RssAnon:")) memory.resident = bytes();
  }
  if (const struct mallinfo2 heap = mallinfo2(); heap.arena) {  // 0 when another allocator does the work
    memory.heap = heap.arena + heap.hblkhd;
    memory.heapUsed = heap.uordblks + heap.hblkhd;
  }
  return memory;
}

void TrimHeap() {
#ifdef __ANDROID__
  mallopt(M_PURGE, 0);
#else
  malloc_trim(0);
#endif
}

std::vector<ObjectSize> MeasureObjects(const Type& kind) {
  const bool all = &kind == &TypeOf<Object>();
  std::vector<ObjectSize> sizes;
  for (const Ref<Object> object : LivingObjects()) {
    const Type* type = FindType(*object);
    if (!type || !(all || type->Is(kind))) continue;
    const Ref<Component> component = object.As<Component>();
    if (!component && !object.As<SceneObject>() && !IsAsset(*object, *type)) continue;
    sizes.push_back({component ? component->object->name : NameOfAsset(object), type->Name(),
                     std::int64_t(type->size + HeldBytes(*object, *type))});
  }
  return sizes;
}

}  // namespace platform
