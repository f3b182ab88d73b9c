// The stored forms of columns one by one, for tools that write or read rows by hand. Rows themselves are
// written and read whole by the list of their columns, in the same forms.
//   array: presence byte, int32 count, items      link: presence byte, int32 group key, int64 row id
#pragma once

#include "config/registry.h"
#include "config/varying_number.h"

namespace TolvekCore {

struct BinaryExpand {
  static constexpr std::int32_t configLevelVarGroup = kGroupKey<ConfigLevelVar>;

  // Numbers, bool, IVaryingNumber, and platform::Array of these, of std::string or of arrays.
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
