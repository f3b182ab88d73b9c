// Turns records into Lua source by their schema. An object becomes a list: its tag (0 where the data gives
// none), then its fields, inherited ones first. What is absent is {}.
//   DataConvert::ConvertData = DataConvert::SchemaOf(assetBytes);
//   DataConvert::ToLua("ViewFrameData", bytes);  // return {15,300,{{19,1,2}}}
// The source holds only literals; scripts take it with load(text, "record", "t", {}). Data that doesn't fit
// the schema throws std::runtime_error. Main thread only; nothing is allocated once warm.
#pragma once

#include "battle/data/schema.h"

namespace BattleNew {

class DataConvert {
 public:
  static inline std::shared_ptr<const ProtoConvertData> ConvertData;  // resolves the tags in the data

  // Equal bytes are parsed only once.
  static std::shared_ptr<const ProtoConvertData> SchemaOf(std::string_view bytes);

  // Converts one value. The result is valid until the next conversion.
  static std::string_view ToLua(const TypeDefineData* node, platform::Reader& stream);
  static std::string_view ToLua(const TypeDefineData* node, std::string_view bytes);
  static std::string_view ToLua(std::string_view className, std::string_view bytes);

 private:
  static std::string stringBuilder;
};

}  // namespace BattleNew
