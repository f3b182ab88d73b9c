// Terms as text: for people, and as Lua source.
#include <cmath>

#include "base/secrets.h"
#include "core/text.h"
#include "net/terms/lua_text.h"
#include "net/terms/wire.h"

using TolvekCore::AppendText;

namespace {

template <class Put>
void AppendBytes(std::string& out, std::string_view bytes, Put put) {  // a comma between them
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    if (i) out += ',';
    put(static_cast<unsigned char>(bytes[i]));
  }
}

}  // namespace

bool ErlType::IsText() const {
  const Items& items = Elements();
  return std::all_of(items.first, items.first + items.count, [](const ErlType& element) {
    return element.cell_.kind == Kind::Byte || element.cell_.kind == Kind::Int;
  });
}

std::string ErlType::ListText() const {
  std::u16string text;
  const Items& items = Elements();
  for (int i = 0; i < items.count; ++i)
    ErlWire::AddCharacter(text, std::int32_t(items.first[i].cell_.number));
  return platform::ToUtf8(text);
}

// ---- for people ----

void ErlType::PutText(std::string& out, int depth) const {
  if (depth > ErlWire::kMostNested) ErlWire::Throw(ErlWire::kTooDeep);
  const auto isSecret = [&](int index) {  // the value after a secret's key
    const Cell& key = (*this)[0].cell_;
    return index == 1 && (key.kind == Kind::String || key.kind == Kind::Atom) &&
           Secrets::IsSecret((*this)[0].Bytes());
  };
  const auto putElements = [&] {
    for (int i = 0; i < Length(); ++i) {
      if (!(*this)[i]) continue;
      isSecret(i) ? void(out += Secrets::kShown) : (*this)[i].PutText(out, depth + 1);
      if (i + 1 < Length()) out += ',';
    }
  };
  switch (cell_.kind) {
    case Kind::None:
    case Kind::Nil:
      break;
    case Kind::Byte:
    case Kind::Int:
    case Kind::Long:
      AppendText(out, cell_.number);
      break;
    case Kind::Double:
      AppendText(out, cell_.real);
      break;
    case Kind::String:
      if (!Bytes().starts_with('\0')) {
        out += Bytes();
        break;
      }
      out += '[';  // a leading zero byte means data
      AppendBytes(out, Bytes(), [&](int byte) { AppendText(out, byte); });
      out += ']';
      break;
    case Kind::Atom:
      out += Bytes();
      break;
    case Kind::Binary:
      out += '[';
      AppendBytes(out, Bytes(), [&](int byte) {
        AppendText(out, byte >> 4);
        AppendText(out, byte & 15);
      });
      out += ']';
      break;
    case Kind::Tuple:
      out += '{';
      putElements();
      out += '}';
      break;
    case Kind::List:
      if (IsText()) {
        out += ListText();
        break;
      }
      out += '[';
      putElements();
      out += ']';
      break;
  }
}

std::string ErlType::getValueString() const {
  std::string text;
  PutText(text, 0);
  return text;
}

std::string ErlType::getString(std::string_view key) const {
  const std::string name(key), value = getValueString();
  const std::string numberName = key.empty() ? "empty:" : name + ":";
  switch (cell_.kind) {
    case Kind::None:
    case Kind::Double:
    case Kind::Binary:
      return "";
    case Kind::Nil:
      return name + ":";
    case Kind::Byte:
      return '"' + numberName + value;
    case Kind::Int:
    case Kind::Long:
      return numberName + value;
    case Kind::String:
      if (value.empty()) return name + ": ";
      return name + ":" + value + (Bytes()[0] ? "\"" : "");
    case Kind::Atom:
      return '"' + name + ":\"" + value + '"';
    case Kind::Tuple:
      return '"' + name + ":[" + value.substr(1, value.size() - 2) + "]";
    case Kind::List:
      if (!Length()) return "[]";
      return '"' + name + "\":" + (IsText() ? '"' + value + '"' : value);
  }
  return "";
}

// ---- for Lua ----

void ErlType::PutLua(std::string& out, int depth) const {
  if (depth > ErlWire::kMostNested) ErlWire::Throw(ErlWire::kTooDeep);
  switch (cell_.kind) {
    case Kind::None:
    case Kind::Nil:
      out += "\"\"";
      break;
    case Kind::Byte:
    case Kind::Int:
    case Kind::Long:
      AppendText(out, cell_.number);
      break;
    case Kind::Double:
      if (std::isfinite(cell_.real))
        AppendText(out, cell_.real);
      else
        out += cell_.real > 0 ? "1e999" : cell_.real < 0 ? "-1e999" : "(0/0)";
      break;
    case Kind::String:
    case Kind::Atom:
      LuaText::AppendQuoted(out, Bytes());
      break;
    case Kind::Binary:
      out += '{';
      AppendBytes(out, Bytes(), [&](int byte) { AppendText(out, byte); });
      out += '}';
      break;
    case Kind::List:
      if (IsText()) {
        LuaText::AppendQuoted(out, ListText());
        break;
      }
      [[fallthrough]];
    case Kind::Tuple:
      out += '{';
      for (int i = 0; i < Length(); ++i) {
        if (i) out += ',';
        (*this)[i].PutLua(out, depth + 1);
      }
      out += '}';
      break;
  }
}

void ErlType::ToLuaTable(std::string& builder) const { PutLua(builder, 0); }
