// Config: the base of every configuration row. A row class is a plain struct whose members, with their
// defaults, are the columns of its table; its .cpp lists them once, in stored order:
//   DESCRIBE(TauntEffectConfig, BattleEffectConfig) {
//     COLUMNS((Effects, "effects on whoever is taunted", Exported("long")), (Range, "its reach"));
//   }
// The list drives sheets, JSON, export lines, scripts and inspectors. A column is a number, bool,
// enumeration, Text, platform::Array, IVaryingNumber, or a link to another row: const OtherConfig*. Links are
// stored under the short name of the declared class, so renaming a row class breaks stored data.
#pragma once

#include <memory>

#include "base/codec.h"

namespace TolvekCore {

class ConfigRows;

struct Config : platform::Object {
  std::int64_t id = 0;  // unique in its sheet and in its group

  Config() = default;
  explicit Config(std::int64_t rowId) : id(rowId) {}
  explicit Config(platform::Reader& reader) : id(reader.Get<std::int64_t>()) {}  // reads only the id
  platform::SharedObject* Keeper() override { return keeper_; }
  // Keeps a registry's row, and whatever it links to, longer than the registry does.
  platform::Shared<platform::SharedObject> Hold() const { return platform::Shared(keeper_); }

  void Serialize(std::string& writer) const;
  void Deserialize(platform::Reader& reader);  // links are looked up in the reader's `links`

 private:
  friend ConfigRows;
  friend void Describe(platform::Describer<Config>);
  platform::SharedObject* keeper_ = nullptr;
};

// Rows that live and go together, since they link to each other by plain pointers, in circles too.
class ConfigRows : public platform::SharedObject {
 public:
  platform::ArrayChunks chunks;  // for their texts and arrays
  Config* Make(const platform::Type& type);
  Config* Adopt(std::unique_ptr<Config> row);

 private:
  std::vector<std::unique_ptr<Config>> rows_;
};

// Default for an array that is empty instead of absent: Array<int> ids = kEmpty;
struct EmptyList {
  template <class T>
  operator platform::Array<T>() const {
    static const platform::Array<T> empty = std::initializer_list<T>();
    return empty;
  }
};
inline constexpr EmptyList kEmpty;

// Rows that list the rows they refer to.
struct IConfigRef {
  virtual ~IConfigRef() = default;
  virtual const std::vector<const Config*>& ConfigRef() const = 0;
};

// What authors and export tools know about a column beyond its name and type.
struct Column {
  const char* comment = "";
  const char* exportType = nullptr;  // the column's type in export lines; null when it isn't in them
  bool asset = false;  // names an asset
  bool path = false;
  bool followed = false;  // tools that gather what a row needs go on through this link
  bool readOnly = false;

  template <class... Marks>
  constexpr Column(const char* text, Marks... marks) : comment(text) {
    (marks(*this), ...);
  }
};
namespace Marks {
constexpr auto Exported(const char* type) {
  return [type](Column& column) { column.exportType = type; };
}
constexpr void Asset(Column& column) { column.asset = true; }
constexpr void Path(Column& column) { column.path = true; }
constexpr void Followed(Column& column) { column.followed = true; }
constexpr void ReadOnly(Column& column) { column.readOnly = true; }
}  // namespace Marks

// The class with its bases, the most basic first: the order of stored columns.
std::vector<const platform::Type*> PartsOf(const platform::Type& type);

// The columns of the type's own fields, not its bases'; empty when these are listed by FIELDS.
std::span<const Column> ColumnsOf(const platform::Type& type);
void SetColumns(const platform::Type& type, std::span<const Column> columns);

}  // namespace TolvekCore

// In place of FIELDS: (name, "comment", marks...) for each column.
#define COLUMNS(...)                                                                     \
  {                                                                                      \
    using Class_ = decltype(d)::Class;                                                   \
    using namespace ::TolvekCore::Marks;                                                 \
    static constinit ::platform::Field fields[] = {PX_EACH(TC_FIELD, __VA_ARGS__)};      \
    static constexpr ::TolvekCore::Column columns[] = {PX_EACH(TC_COLUMN, __VA_ARGS__)}; \
    d.type.fields = fields;                                                              \
    ::TolvekCore::SetColumns(d.type, columns);                                           \
  }
#define TC_FIELD(column) TC_FIELD_ column
#define TC_FIELD_(name, ...) PX_FIELD(name)
#define TC_COLUMN(column) TC_COLUMN_ column
#define TC_COLUMN_(name, ...) {__VA_ARGS__},
