// Writes and reads the value of a single column, for tools that put rows together by hand. The bytes are
// those of Config::Serialize, which writes a whole row:
//   array: presence byte, int32 count, items      link: presence byte, int32 group key, int64 row id
#pragma once

#include "config/registry.h"
#include "config/varying_number.h"

namespace TolvekCore {

struct BinaryExpand {
  static constexpr std::int32_t configLevelVarGroup = kGroupKey<ConfigLevelVar>;

  // T is a number, bool, IVaryingNumber, or a platform::Array of these, of std::string or of arrays.
  template <class T>
  static void Write(std::string& writer, const T& value) {
    platform::Write(writer, platform::TypeOf<T>(), &value);
  }
  template <class T>
  static T Read(ConfigManagerImpl::ConfigBinaryReader& reader) {
    T value{};
    platform::Read(reader, platform::TypeOf<T>(), &value);
    return value;
  }
  static IVaryingNumber ReadVaryingNumber(ConfigManagerImpl::ConfigBinaryReader& reader) {
    return Read<IVaryingNumber>(reader);
  }

  // The group is that of T, the declared class, whatever the row's own class is.
  template <class T>
  static void WriteLink(std::string& writer, const T* value) {
    Write(writer, value);
  }
  template <class T>
  static void WriteLinks(std::string& writer, const platform::Array<const T*>& values) {
    Write(writer, values);
  }
  static const Config* ReadLink(ConfigManagerImpl::ConfigBinaryReader& reader) {
    return Read<const Config*>(reader);
  }
};

}  // namespace TolvekCore

namespace BattleSystem {
using TolvekCore::BinaryExpand;
}
namespace BattleSystemConfig {
using TolvekCore::BinaryExpand;
}
