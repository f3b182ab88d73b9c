// Writes a tree of wrapped values as a Lua table that loads in an empty environment, whatever the tree holds.
//   LuaDataWriter writer;
//   tree->Convert(writer);
//   writer.ToString();  // {a=1,b="x"}
#pragma once

#include "core/dormant/wrap_datas.h"

namespace BattleNew::Instrction {

class LuaDataWriter : public TolvekCore::WrapDatas::IDataWriter {
 public:
  bool PrintMode = false;  // a line for each value, indented

  LuaDataWriter() { stringBuilder.reserve(2048); }
  const std::string& ToString() const { return stringBuilder; }
  void Clear();

  void BeforeWriteArray(int) override { Open(); }
  void BeforeWriteArrayElement(int index) override;
  void AfterWriteArrayElement() override {}
  void AfterWriteArray() override { Close(); }
  void BeforeWriteObject(int) override { Open(); }
  void BeforeWriteProperty(const std::string& name, int index) override;  // a name Lua can't read: ["a b"]
  void AfterWriteProperty() override {}
  void AfterWriteObject() override { Close(); }
  void Write(std::uint8_t value) override { Write(std::int64_t(value)); }
  void Write(std::int8_t value) override { Write(std::int64_t(value)); }
  void Write(std::int16_t value) override { Write(std::int64_t(value)); }
  void Write(std::uint16_t value) override { Write(std::int64_t(value)); }
  void Write(std::uint32_t value) override { Write(std::int64_t(value)); }
  void Write(std::int64_t value) override;
  void Write(std::uint64_t value) override;
  void Write(float value) override;
  void Write(double value) override;
  void Write(bool value) override { stringBuilder += value ? "true" : "false"; }
  void Write(std::string_view value) override;

 private:
  void Open();
  void Close();
  void NewLine();

  std::string stringBuilder;
  std::int32_t indent = 0;
};

}  // namespace BattleNew::Instrction
