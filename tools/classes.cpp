// Lists what scripts have: a line for each class, member and function.
#include <fmt/format.h>
#include <CLI/CLI.hpp>
#include <iostream>

#include "base/methods.h"
#include "base/record.h"
#include "base/script_words.h"
#include "core/ascii.h"

using namespace platform;
using TolvekCore::AsciiLower;

using Lines = std::vector<std::string>;

static std::string GivenInWords(const Type& type) {  // scripts may pass a table, but get its class
  return InWords(TakesTable(type) ? *type.element : type);
}

static std::string Describe(const std::string& name, const Type& type, bool readOnly) {
  return name + ": " + (readOnly ? GivenInWords(type) + ", read only" : InWords(type));
}

static std::string Describe(const Method& method, const Type& owner) {
  const auto name = [](const Type& type, auto inWords) {
    return type.constants.empty() ? inWords(type) : ScriptName(type);
  };
  const Signature& signature = *method.signature;
  // A function that takes an object of the class first can be called on it.
  const Type* first = signature.count ? signature.parameters[0].type : nullptr;
  const bool makes = std::string_view(method.name) == "new";
  const bool takesObject = !makes && !method.self && first && (first == &owner || first->element == &owner);
  Lines taken, given;
  if (signature.result.type->kind != Kind::None) given.push_back(name(*signature.result.type, GivenInWords));
  for (int i = takesObject; i < signature.count; ++i) {
    const Parameter& parameter = signature.parameters[i];
    if (parameter.in) taken.push_back(name(*parameter.type, InWords));
    const bool changesInPlace = parameter.in && parameter.type->kind == Kind::Struct;
    if (parameter.out && !changesInPlace) given.push_back(name(*parameter.type, GivenInWords));
  }
  std::string text = (method.self || takesObject ? "" : "CS.") + ScriptName(owner);
  if (!makes) text += (method.self || takesObject ? ":" : ".") + std::string(method.name);
  return fmt::format("{}({}){}{}", text, fmt::join(taken, ", "), given.empty() ? "" : " gives ",
                     fmt::join(given, ", "));
}

static void Add(Lines& lines, const Type& type) {
  const std::string object = ScriptName(type) + ".", itself = "CS." + object;
  lines.push_back("CS." + ScriptName(type) + (type.base ? " is a " + ScriptName(*type.base) : ""));
  for (const Constant& constant : type.constants) lines.push_back(itself + std::string(constant.name));
  for (const auto& fields : {type.fields, type.locals})
    for (const Field& field : fields)
      lines.push_back(Describe(object + field.name, *field.type, field.readOnly));
  if (!type.script) return;
  for (const Variable& variable : type.script->variables)
    lines.push_back(Describe(itself + variable.name, *variable.type, variable.readOnly));
  for (const Property& property : type.script->properties) {
    lines.push_back(Describe((property.IsStatic() ? itself : object) + property.name,
                             *property.get.signature->result.type, !property.set.run));
  }
  for (const Method& newest : type.script->methods)
    for (const Method* method = &newest; method; method = method->overload)
      lines.push_back(Describe(*method, type));
}

int main(int count, char** arguments) {
  std::string word;
  CLI::App line("Lists the classes that scripts have, and their members.");
  line.footer(
      "What begins with CS. can be written as it stands; the rest belongs to an object of the class.\n"
      "The header that declares a member says more: grep -rw MEMBER src --include=*.h");
  line.add_option("word", word, "A class, such as QirText, or a part of any name, such as sound");
  CLI11_PARSE(line, count, arguments);
  word = AsciiLower(word);

  std::vector<const Type*> classes;
  for (const Type* type = Type::First(); type; type = type->next)
    if (type->FullName().find('(') == std::string_view::npos)
      classes.push_back(type);  // no script can name others
  Lines lines;
  for (const Type* type : classes) {
    if (!AsciiLower(".CS." + ScriptName(*type)).ends_with("." + word)) continue;
    for (const Type* part = type; part; part = part->base) Add(lines, *part);
  }
  if (lines.empty()) {
    for (const Type* type : classes) Add(lines, *type);
    std::erase_if(lines, [&](const std::string& text) { return AsciiLower(text).find(word) == text.npos; });
  }
  for (const std::string& text : lines) std::cout << text << "\n";
  if (lines.empty()) std::cerr << "nothing has " << word << " in its name\n";
  return lines.empty();
}
