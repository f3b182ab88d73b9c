// TabFile: a table as tab-separated text, walked row by row.
//   TabFile file("heroes", text);
//   while (file.Next()) Add(file.Get<int>("id"), file.Get<platform::Array<float>>("pos"));
// Lines end with CR LF, and empty ones don't count. The first two lines are skipped, the third holds the
// titles of the columns. A list has "+" between its items, a list of lists "|" between these.
#pragma once

#include "core/dormant/variable.h"

namespace TolvekCore {

class TabFile {
 public:
  std::string FileName;
  std::vector<std::string> Title;
  std::vector<std::vector<std::string>> Body;
  int CurrentLine = -1;  // the row that Get reads; -1 before the first

  TabFile(std::string strFileName, std::string_view strContent);  // throws when there is no line of titles

  void Begin() { CurrentLine = -1; }
  bool Next() { return ++CurrentLine < int(Body.size()); }

  // An empty cell gives T's default (an absent list); so does one that can't be read, which is also logged.
  // But a list with a bad item throws, and so does an unknown member of an enumeration.
  template <class T>
  T Get(int nColIndex) const {
    T value{};
    if constexpr (std::is_same_v<T, VarString>)
      value.Value = getValueString(nColIndex);
    else
      Read(nColIndex, platform::TypeOf<T>(), &value);
    return value;
  }
  template <class T>
  T Get(std::string_view strColName) const {
    const int column = FindColumn(strColName);
    return column < 0 ? T() : Get<T>(column);
  }
  platform::Text getValueString(int nColIndex) const;  // absent, and logged, when the row has no such cell

  // By the name of a type: "int", "float", "bool" ...; any other name gives the text itself.
  static platform::Any SourceValue2BaseObject(std::string_view typeName, std::string_view sourceValue);
  // `separator`: between lists, and between items.
  template <class List>
  static List SourceValue2ArrayObject(std::string_view sourceValue, std::string_view separator = "|+") {
    List list;
    ReadList(sourceValue, separator, platform::TypeOf<List>(), &list);
    return list;
  }
  template <class Element>
  static platform::Array<Element> ParseArray(std::string_view sourceValue, char splitChar) {
    return SourceValue2ArrayObject<platform::Array<Element>>(sourceValue, std::string(2, splitChar));
  }

 private:
  int FindColumn(std::string_view title) const;  // -1, and logged, when there is none
  void Read(int column, const platform::Type& type, void* value) const;
  static void ReadList(std::string_view text, std::string_view separator, const platform::Type& type,
                       void* list);
};

}  // namespace TolvekCore
