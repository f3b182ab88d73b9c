// The assets that are only data: bytes as they are, and objects of any described shared class.
#pragma once

#include <string>

#include "base/array.h"
#include "base/object.h"

namespace platform {

// A file ending in .txt, .bytes, .lua or .json.
class TextAsset : public SharedObject {
 public:
  std::string name;
  Text bytes;

  Text GetText() const { return bytes; }  // `text` for scripts
};

// A file ending in .data.json, {"class": "GameSystemConfig", "field": ...}, or in .data. Any described
// SharedObject can be stored so; one that derives from this class also has a name and the two hooks.
class DataAsset : public SharedObject {
 public:
  std::string name;

  virtual void OnAfterLoad() {}  // the stored fields are read; an exception fails the load
  virtual void OnBeforeSave() {}
};

// The bytes of a .data file: the class's name, then its stored fields. Only JSON can name other assets.
std::string SaveDataAsset(SharedObject& asset);

}  // namespace platform
