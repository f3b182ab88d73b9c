#include "platform/scene/messages.h"

#include "base/main_queue.h"
#include "base/methods.h"
#include "platform/scene/scene.h"

namespace platform {
namespace {

MainQueue messages;

const Method* FindReceiver(const Component& component, std::string_view name) {
  for (const Type* type = FindType(component); type; type = type->base) {
    if (!type->script) continue;
    for (const Method& method : type->script->methods) {
      const bool fits = method.signature == &SignatureOf<void, std::string_view>::value ||
                        method.signature == &SignatureOf<void>::value;
      if (fits && method.self && method.name == name) return &method;
    }
  }
  return nullptr;
}

void Deliver(Ref<SceneObject> object, const std::string& objectName, std::string_view name,
             std::string_view text) {
  if (object && OfferMessage(*object, name, text)) return;
  LogError("nobody takes the message " + std::string(name) + " to " + objectName);
}

}  // namespace

bool OfferMessage(SceneObject& to, std::string_view name, std::string_view text) {
  const Ref<SceneObject> object = &to;
  bool taken = false;
  for (std::size_t i = 0; object && i < object->Components().size(); ++i) {
    Component* component = object->Components()[i];
    const Method* method = FindReceiver(*component, name);
    if (!method) continue;
    taken = true;
    void* argument = &text;
    Guarded([&] { method->run(*method, static_cast<Object*>(component), &argument, nullptr); },
            object->name + ":" + std::string(name));
  }
  return taken;
}

void SendMessageNow(SceneObject& object, std::string_view method, std::string_view text) {
  Deliver(&object, object.name, method, text);
}

void SendMessage(std::string objectName, std::string method, std::string text) {
  messages.Post([objectName = std::move(objectName), method = std::move(method), text = std::move(text)] {
    Deliver(SceneObject::Find(objectName), objectName, method, text);
  });
}

void DeliverMessages() { messages.Run(); }
void DropMessages() { messages.Clear(); }

}  // namespace platform
