#include "platform/device/java.h"

namespace platform {
namespace {

std::function<JavaObject(std::string_view)> classes;

}  // namespace

void ProvideJava(std::function<JavaObject(std::string_view name)> findClass) {
  classes = std::move(findClass);
}

JavaObject JavaClass(std::string_view name) {
  if (!classes) throw JavaError("there is no Java side");
  JavaObject found = classes(name);
  if (!found) throw JavaError("no Java class " + std::string(name));
  return found;
}

JavaObject CurrentActivity() { return JavaClass(kJavaPlayerClass).Get<JavaObject>("currentActivity"); }

JavaPeer& JavaObject::Peer() const {
  if (!peer_) throw JavaError("null reference: Java object");
  return *peer_;
}

void JavaObject::Set(std::string_view field, const JavaValue& value) const { Peer().Set(field, value); }

void JavaObject::ThrowOtherType(std::string_view member) {
  throw JavaError("Java's " + std::string(member) + " is of another type");
}

}  // namespace platform
