/*
 * Keeps shader values by name, reads the shader library and joins the two in materials. A shader's
 * header line becomes its state, defaults and instance inputs; the text after it stays as source.
 * The library is filled on first use, and materials made by name take their shader from it. A
 * lookup tries an object's own values, then its fallback, which for a material is the shader's
 * defaults. Changes take a number from one shared counter, so stale contents show by their
 * version.
 */
#include "platform/gpu/material.h"

#include <algorithm>
#include <charconv>
#include <deque>
#include <map>
#include <unordered_map>

#include "base/log.h"
#include "base/methods.h"
#include "platform/device/packaged_files.h"

namespace platform {

// ---- names and values ----

namespace {

// The keys of `ids` are views into `texts`. A deque doesn't move its elements when it grows at the
// end, so the keys stay valid; in a vector, short strings would move and break them.
struct NameTable {
  std::unordered_map<std::string_view, std::uint16_t> ids;
  std::deque<std::string> texts;
};
NameTable& Names() {
  static NameTable names;
  return names;
}

}  // namespace

Name::Name(std::string_view text) {
  NameTable& names = Names();
  auto known = names.ids.find(text);
  if (known == names.ids.end()) {
    // Ids are places in `texts` and have 16 bits: the last is 65535, and a new name after that
    // throws instead of sharing id 0.
    if (names.texts.size() > 0xFFFF) throw std::length_error("too many shader names");
    names.texts.emplace_back(text);
    known = names.ids.emplace(names.texts.back(), std::uint16_t(names.texts.size() - 1)).first;
  }
  id_ = known->second;
}
const std::string& Name::Text() const { return Names().texts[id_]; }

Properties globals;
unsigned Properties::lastVersion_ = 0;

// Keeps one entry for each name. Setting a value equal to the old one still counts as a change.
void Properties::Set(Name name, Value value) {
  Change();
  for (auto& [known, old] : values_) {
    if (known == name) {
      old = std::move(value);
      return;
    }
  }
  values_.emplace_back(name, std::move(value));
}

void Properties::SetAll(const Properties& other) {
  for (const auto& [name, value] : other.values_) Set(name, value);
}

void Properties::Clear() {
  Change();
  values_.clear();
}

void Properties::Assign(const Properties& other) {
  Change();
  values_ = other.values_;
}

bool Properties::HasOnly(std::span<const Name> names) const {
  return std::ranges::all_of(
      values_, [&](const auto& value) { return std::ranges::find(names, value.first) != names.end(); });
}

// The pointer leads into the stored values, so a later Set, Assign or Clear can make it invalid.
const Value* Properties::Find(Name name) const {
  for (const auto& [known, value] : values_)
    if (known == name) return &value;
  return Fallback(name);
}

float Properties::Number(Name name) const {
  const Value* value = Find(name);
  const auto* number = value ? std::get_if<float>(value) : nullptr;
  // A vector gives its x, so after setting a Color this is its red part. The reverse doesn't hold:
  // Vector gives zeros for a plain number.
  return number ? *number : Vector(name).x;
}

Vec4 Properties::Vector(Name name) const {
  const Value* value = Find(name);
  const auto* vector = value ? std::get_if<Vec4>(value) : nullptr;
  return vector ? *vector : Vec4{};
}

Shared<Texture> Properties::Picture(Name name) const {
  const Value* value = Find(name);
  const auto* picture = value ? std::get_if<Shared<Texture>>(value) : nullptr;
  return picture ? *picture : nullptr;
}

// ---- the shader library ----

namespace {

using ShaderMap = std::map<std::string, Shared<Shader>, std::less<>>;

template <class T>
using Words = std::initializer_list<std::pair<std::string_view, T>>;
template <class T>
bool Choose(T& target, std::string_view word, Words<T> words) {
  for (const auto& [text, value] : words) {
    if (text != word) continue;
    target = value;
    return true;
  }
  return false;
}

// One number becomes a float, anything else a Vec4 filled up with zeros: "2" gives 2, "1,0.5"
// gives (1, 0.5, 0, 0). Numbers after the fourth are ignored.
Value ReadNumbers(std::string_view text) {
  float numbers[4] = {};
  int count = 0;
  for (const char *at = text.data(), *end = at + text.size(); at < end && count < 4; ++at)
    at = std::from_chars(at, end, numbers[count++]).ptr;
  return count == 1 ? Value(numbers[0]) : Value(Vec4{numbers[0], numbers[1], numbers[2], numbers[3]});
}

// `each` holds the names of all inputs in a row, `eachEnds` where each input stops: "each=_A,_B"
// and then "each=_C" give the ends 2 and 3. Five names in one input, or a fifth input, return
// false; the names are added by then, but ReadShader throws and drops the shader.
bool ReadInstanceInput(Shader& shader, std::string_view names) {
  constexpr std::size_t kInputs = 4, kWidth = 4;
  const std::size_t first = shader.each.size();
  while (!names.empty()) {
    const std::string_view name = names.substr(0, names.find(','));
    shader.each.push_back(name);
    names.remove_prefix(std::min(name.size() + 1, names.size()));
  }
  shader.eachEnds.push_back(shader.each.size());
  return shader.each.size() - first <= kWidth && shader.eachEnds.size() <= kInputs;
}

// Reads one "key=value" of a shader's first line; false when either is unknown.
bool ReadSetting(Shader& shader, std::string_view key, std::string_view value) {
  State& state = shader.state;
  if (key.starts_with('_')) {
    shader.defaults.Set(key, ReadNumbers(value));
    return true;
  }
  if (key == "each") return ReadInstanceInput(shader, value);
  if (key == "queue")
    return std::from_chars(value.data(), value.data() + value.size(), state.queue).ec == std::errc();
  if (key == "depth") {
    // Either word turns the test on. Without `depth` the defaults of State remain: each pixel
    // passes and no depth is written.
    state.depthTest = Compare::LessEqual;
    return Choose(state.depthWrite, value, {{"test", false}, {"write", true}});
  }
  if (key == "cull")
    return Choose(state.cull, value, {{"off", Cull::Off}, {"back", Cull::Back}, {"front", Cull::Front}});
  return key == "blend" && Choose(state.blend, value,
                                  {{"off", Blend::Off},
                                   {"alpha", Blend::Alpha},
                                   {"add", Blend::Add},
                                   {"multiply", Blend::Multiply}});
}

Shared<Shader> ReadShader(std::string_view text) {  // `text` begins after the name's first quote
  const std::size_t lineEnd = std::min(text.find('\n'), text.size()), quote = text.find('"');
  // Without any quote `find` gives npos, which is also beyond lineEnd, so this covers a missing
  // quote as well as one on a later line.
  if (quote > lineEnd) throw std::invalid_argument("a shader's name needs its second quote");
  auto shader = Make<Shader>();
  shader->name = text.substr(0, quote);
  // Keeps the line break of the header, so that the source's first line is the empty rest of the
  // header line and its line numbers go on from `line`.
  shader->source = text.substr(lineEnd);
  std::string_view settings = text.substr(quote + 1, lineEnd - quote - 1);
  while (!settings.empty()) {
    const std::string_view word = settings.substr(0, settings.find(' '));
    settings.remove_prefix(std::min(word.size() + 1, settings.size()));
    if (word.empty()) continue;
    const std::size_t equals = word.find('=');
    if (equals == word.npos || !ReadSetting(*shader, word.substr(0, equals), word.substr(equals + 1)))
      throw std::invalid_argument("shader " + shader->name + ": " + std::string(word));
  }
  return shader;
}

// Text before the first header is passed over. Shaders enter the map one by one, so those ahead of
// a bad header stay when it throws.
void ReadShaders(std::string_view text, ShaderMap& into) {
  constexpr std::string_view kHead = "shader \"";
  std::size_t at = text.starts_with(kHead) ? 0 : text.find("\nshader \"");
  while (at != text.npos) {
    at = text.find('"', at) + 1;
    const std::size_t next = text.find("\nshader \"", at);
    const Shared<Shader> shader = ReadShader(text.substr(at, next - at));
    // `line` starts at 1: with four line breaks before the header it becomes 5.
    shader->line += int(std::ranges::count(text.substr(0, at), '\n'));
    // Materials that hold an older shader of this name keep it until their SetShader is called.
    into[shader->name] = shader;
    at = next;
  }
}

ShaderMap ReadPackagedShaders() {
  ShaderMap shaders;
  const PackagedFiles files("shaders");
  for (const std::string& name : files.Names())
    Guarded([&] { ReadShaders(files.Load(name).value_or(""), shaders); }, name);
  return shaders;
}

ShaderMap& Library() {
  static ShaderMap library = ReadPackagedShaders();
  return library;
}

}  // namespace

// Library() has read the packaged shaders before this text is looked at, so the text wins where
// names agree.
void Shader::AddLibrary(std::string_view text) { ReadShaders(text, Library()); }

Shared<Shader> Shader::Find(std::string_view name) {
  const auto found = Library().find(name);
  return found == Library().end() ? nullptr : found->second;
}

// ---- materials ----

Material::Material(Shared<Shader> shader) {
  if (!shader) throw std::invalid_argument("material without shader");
  SetShader(std::move(shader));
}
Material::Material(std::string_view shader) {
  const Shared<Shader> found = Shader::Find(shader);
  if (!found) throw std::invalid_argument("there is no shader " + std::string(shader));
  SetShader(found);
}
// Programs made so far are not copied: the new material starts with empty lists and a version of
// its own.
Material::Material(const Material& other)
    : Properties(), name(other.name), state(other.state), shader_(other.shader_), keywords_(other.keywords_) {
  values_ = other.values_;
  Change();
}
Shared<Material> Material::Copy() const { return Shared<Material>(new Material(*this)); }

// Overwrites `state`, so earlier changes to it are lost. The programs made so far belong to the
// old shader and have to go.
void Material::SetShader(Shared<Shader> shader) {
  Change();
  programs_.clear();
  joined_.clear();
  shader_ = std::move(shader);
  state = shader_->state;
}

// The list is sorted by name id, not by alphabet, as both binary searches need. When nothing
// changes, the early return keeps the version and the programs.
void Material::SetKeyword(Name keyword, bool on) {
  const auto place = std::ranges::lower_bound(keywords_, keyword);
  const bool has = place != keywords_.end() && *place == keyword;
  if (on == has) return;
  if (on)
    keywords_.insert(place, keyword);
  else
    keywords_.erase(place);
  Change();
  programs_.clear();
  joined_.clear();
}
bool Material::HasKeyword(Name keyword) const { return std::ranges::binary_search(keywords_, keyword); }

const Value* Material::Fallback(Name name) const { return shader_->defaults.Find(name); }

// ---- what scripts see ----

DESCRIBE(Shader, SharedObject) {
  LOCALS(name);
  METHODS(Find);
  d.type.construct = nullptr;  // found by name
}
DESCRIBE(Properties, SharedObject) {
  METHODS(Clear);
  // The text becomes a Name at each call, in the getters too, so one not met before takes a place
  // in the name table for good.
  METHOD("SetFloat", [](Properties& self, std::string_view name, float value) { self.Set(name, value); });
  METHOD("SetVector", [](Properties& self, std::string_view name, Vec4 value) { self.Set(name, value); });
  METHOD("SetColor", [](Properties& self, std::string_view name, Color value) { self.Set(name, value); });
  METHOD("SetTexture",
         [](Properties& self, std::string_view name, Shared<Texture> value) { self.Set(name, value); });
  METHOD("GetFloat", [](const Properties& self, std::string_view name) { return self.Number(name); });
  METHOD("GetVector", [](const Properties& self, std::string_view name) { return self.Vector(name); });
  METHOD("GetTexture", [](const Properties& self, std::string_view name) { return self.Picture(name); });
  CONSTRUCTORS(());
  d.type.construct = nullptr;  // its values have no stored form
}
DESCRIBE(Material, Properties) {
  LOCALS(name);
  METHODS(Copy, GetShader, SetShader);
  METHOD("SetKeyword", [](Material& self, std::string_view name, bool on) { self.SetKeyword(name, on); });
  METHOD("HasKeyword", [](const Material& self, std::string_view name) { return self.HasKeyword(name); });
  CONSTRUCTORS((std::string_view));
}

}  // namespace platform
