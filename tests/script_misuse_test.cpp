// A script's mistake never ends the program. Every described member is used from Lua with none, destroyed
// objects, wrong kinds, extreme numbers and callbacks that misbehave, with frames between. Any error is fine;
// a crash or a hang is not. Each class has a world of its own and a seed from its name, so it fares the same
// whatever other classes do. One class alone, with every step printed: MISUSE=platform::Camera whole_tests.
// MISUSE_SEED=anything takes other ways.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fstream>
#include <map>
#include <random>

#include "base/hash.h"
#include "base/log.h"
#include "base/script_forms.h"
#include "base/temporary_folder.h"
#include "core/text.h"
#include "platform/audio/audio.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/frame.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/script/lua_values.h"
#include "platform/script/scripts.h"
#include "support/sealed_process.h"

using namespace platform;

namespace {

// Members that are never called, each with its reason: {"Game::Launcher::Quit", "is meant to end the
// program"}.
const std::map<std::string, const char*> kPassedOver = {};

bool IsPassedOver(const Type& type, const char* member) {
  return kPassedOver.contains(std::string(type.FullName()) + "::" + member);
}

// ---- values, as Lua source ----

using Sources = std::vector<std::string>;

const Sources kWrongAnywhere = {"nil", "dead", "{}", "'a'", "true", "-1", "print", "new'platform::Vec3'",
                                "it"};
const Sources kIntegers = {
    "0", "-1", "40", "200", "65536", "0x7FFFFFFF", "-0x80000000", "math.maxinteger", "math.mininteger"};
const Sources kFractions = {"0", "-1", "1e-30", "1e7", "1e10", "1e38", "-1e38", "0/0", "1/0", "-1/0"};
const Sources kTexts = {"''", "'a/b.c[1]'", "'{0}%s<b'", "'\\0\\xFF\\xF0'", "('['):rep(3000)", "'{}'"};
const Sources kCallbacks = {"function() error('no') end", "function() destroy(it) end", "again",
                            "function() return {} end", "coroutine.yield"};

std::string Dotted(const Type& type) { return "CS." + TolvekCore::Replace(type.FullName(), "::", "."); }

bool HasMethods(const Type& type) {
  for (const Type* part = &type; part; part = part->base)
    if (part->script && part != &TypeOf<Object>()) return true;
  return false;
}

// Whether `new` can make one. What scripts could get only from its owner is not made bare, unless it is mere
// data.
bool CanBeMade(const Type& type) {
  if (type.add || &type == &TypeOf<SceneObject>()) return true;
  return type.construct &&
         (type.copy || type.Is(TypeOf<SharedObject>()) || (type.Is(TypeOf<Object>()) && !HasMethods(type)));
}

// The ways to get an object or value of each class.
struct Origin {
  const Type* type;
  const Method* method = nullptr;  // its result; without one, `new` makes it,
  const char* member = nullptr;  // or it is this field or property
};
using Origins = std::map<const Type*, std::vector<Origin>>;

Origins FindOrigins() {
  Origins origins;
  const auto add = [&](const Type& given, Origin origin) {
    for (const Type* part = given.element && !given.items ? given.element : &given; part; part = part->base) {
      origins[part].push_back(origin);
      for (const Interface& interface : part->interfaces) origins[interface.type].push_back(origin);
    }
  };
  const auto gives = [&](const Type& given, Origin origin) {
    if (!CanBeMade(given.element ? *given.element : given)) add(given, origin);
  };
  for (const Type* type = Type::First(); type; type = type->next) {
    if (type->kind == Kind::Struct && CanBeMade(*type)) add(*type, {type});
    for (const Field& field : type->locals) gives(*field.type, {type, nullptr, field.name});
    if (!type->script) continue;
    for (const Property& property : type->script->properties)
      gives(*property.get.signature->result.type, {type, nullptr, property.name});
    for (const Method& method : type->script->methods) {
      const Type& result = *method.signature->result.type;
      const bool needsOne = method.self && method.self == result.element;
      if (!needsOne && !IsPassedOver(*type, method.name)) gives(result, {type, &method});
    }
  }
  return origins;
}

std::vector<const Type*> InputsOf(const Method& method) {
  std::vector<const Type*> inputs;
  if (method.self) inputs.push_back(method.self);
  for (const Parameter& parameter :
       std::span(method.signature->parameters, std::size_t(method.signature->count))) {
    if (parameter.in) inputs.push_back(parameter.type);
  }
  return inputs;
}

bool IsCalledOn(const Type& type, const Method& method) {
  const std::vector<const Type*> inputs = InputsOf(method);
  return !inputs.empty() &&
         type.Is(inputs[0]->element && !inputs[0]->items ? *inputs[0]->element : *inputs[0]);
}

std::string CallOf(const Type& type, const char* name, const Sources& arguments) {
  std::string call = Dotted(type) + "['" + name + "'](";
  for (const std::string& argument : arguments)
    call += (&argument == arguments.data() ? "" : ", ") + argument;
  return call + ")";
}

class Values {
 public:
  Values(const Origins& origins, std::uint32_t seed) : origins_(origins), random_(seed) {}

  bool OneIn(unsigned count) { return random_() % count == 0; }
  template <class T>
  const T& Pick(const std::vector<T>& all) {
    return all[random_() % all.size()];
  }

  std::string Good(const Type& type, int depth = 0) {
    if (type.kind == Kind::Bool) return OneIn(2) ? "true" : "false";
    if (!type.constants.empty())
      return std::to_string(type.constants[random_() % type.constants.size()].value);
    if (type.IsNumber()) return std::to_string(1 + random_() % 3);
    if (type.kind <= Kind::Text || type.kind == Kind::Any) return "'a'";
    if (type.kind == Kind::Function) return OneIn(2) ? "function() end" : Pick(kCallbacks);
    if (type.kind == Kind::Table) return "{}";
    if (type.items) return "{" + Good(*type.element, depth) + "}";
    return Instance(type.element ? *type.element : type, depth);
  }

  // Of the right kind, where that leaves room for harm.
  Sources Extreme(const Type& type) {
    if (type.kind == Kind::F32 || type.kind == Kind::F64) return kFractions;
    if (type.IsNumber()) return kIntegers;
    if (type.kind >= Kind::String && type.kind <= Kind::Text) return kTexts;
    if (type.kind == Kind::Function) return kCallbacks;
    if (type.items)
      return {"{}", "sparse", "{" + Pick(Extreme(*type.element)) + ", " + Good(*type.element) + "}"};
    if (type.kind != Kind::Struct || !type.copy) return {"nil", "dead", "it", "canvas"};
    Sources all{Good(type)};
    for (const Field& field : type.fields)
      if (!field.type->items)
        all.push_back("with(" + Good(type) + ", '" + field.name + "', " + Pick(Extreme(*field.type)) + ")");
    return all;
  }

  std::string Bad(const Type& type) { return OneIn(4) ? Pick(kWrongAnywhere) : Pick(Extreme(type)); }

 private:
  std::string Instance(const Type& type, int depth) {
    const auto known = origins_.find(&type);
    if (known == origins_.end() || depth > 3) return "nil";
    const bool itself = CanBeMade(type) && type.base;
    const Origin origin = itself ? Origin{&type} : Pick(known->second);
    if (origin.member) return "(" + Instance(*origin.type, depth + 1) + ")['" + origin.member + "']";
    if (!origin.method) return "new'" + std::string(origin.type->FullName()) + "'";
    Sources arguments;
    for (const Type* input : InputsOf(*origin.method)) arguments.push_back(Good(*input, depth + 1));
    return "(" + CallOf(*origin.type, origin.method->name, arguments) + ")";
  }

  const Origins& origins_;
  std::mt19937 random_;
};

// ---- the world in which it happens ----

Ref<SceneObject> canvas;

int New(lua_State* L) {  // new'platform::Camera'
  return platform::Guard(L, [L] {
    const Type& type = *Type::Find(lua_tostring(L, 1));
    if (!type.Is(TypeOf<Object>())) {
      std::vector<std::max_align_t> value(type.size / sizeof(std::max_align_t) + 1);
      type.construct(value.data());
      ToLua(L, type, value.data());
      type.destroy(value.data());
      return 1;
    }
    SceneObject* place = type.construct ? nullptr : SceneObject::Create("a", canvas).Get();
    if (place) SceneObject::Create("a", place)->SetRect({});
    const Ref<Object> made = &type == &TypeOf<SceneObject>() ? place : type.Make(place);
    ToLua(L, TypeOf<Ref<Object>>(), &made);
    return 1;
  });
}

int DestroyPlace(lua_State* L) {  // destroy(component or scene object)
  return platform::Guard(L, [L] {
    Ref<Object> object;
    FromLua(L, 1, TypeOf<Ref<Object>>(), &object);
    const Ref<Component> component = object.As<Component>();
    DestroyNow(component ? Ref<SceneObject>(component->object) : object.As<SceneObject>());
    return 0;
  });
}

constexpr const char* kPrelude = R"(
  canvas = CS.platform.SceneObject.Find('Canvas')
  dead = new'platform::SceneObject'; destroy(dead)
  sparse = load('local t = {' .. ('[0] = 0,'):rep(64) .. '}; for i = 30, 0, -1 do t[1 << i] = 1 end; return t')()
  function with(value, name, part) value[name] = part; return value end
  function again() if entries < 3 then entries = entries + 1; step() end end
)";

class Walk {
 public:
  Walk(SealedProcess& process, const Origins& origins) : process_(process), origins_(origins) {
    SetConsoleLog(verbose_);
    SetScreenSize({200, 100});
    app_.render = [] {
      CollectDraws();
      FrameDraws().Reset();
    };
    SceneObject::Create("Camera")->Add<Camera>();
    SceneObject::Create("EventSystem")->Add<EventSystem>();
  }
  ~Walk() {
    process_.Step("(the program ends)");
    app_.Quit();
    CloseScripts();
  }

  void Through(const Type& type) {
    process_.Begin(type.FullName());
    type_ = &type;
    values_.emplace(origins_, Hash31(std::string(type.FullName()) + seed_));
    Renew();
    std::vector<std::function<void()>> uses;
    for (const Type* part = &type; part; part = HasMethods(type) ? part->base : nullptr) AddUses(*part, uses);
    for (const auto& use : uses) {  // each member with all that may harm it
      Renew();
      use();
    }
    thorough_ = false;
    for (std::size_t i = 0; HasMethods(type) && i < 3 * uses.size();
         ++i) {  // and in the states that others leave
      if (values_->OneIn(12)) Renew();
      values_->Pick(uses)();
    }
    thorough_ = true;
  }

 private:
  void AddUses(const Type& part, std::vector<std::function<void()>>& uses) {
    const auto place = [&](const std::string& owner, const char* name, const Type* type) {
      if (!IsPassedOver(part, name))
        uses.push_back([=, this, &part] { UsePlace(part, owner + "['" + name + "']", *type); });
    };
    for (auto list : {part.fields, part.locals})
      for (const Field& field : list) place("it", field.name, field.type);
    if (!part.script || (&part == &TypeOf<Object>() && type_ != &part)) return;
    const bool own = &part == type_;  // a base's static members are tried with the base
    for (const Property& property : part.script->properties)
      if (own || property.get.self)
        place(property.get.self ? "it" : Dotted(part), property.name, property.get.signature->result.type);
    for (const Variable& variable : part.script->variables)
      if (own) place(Dotted(part), variable.name, variable.type);
    for (const Method& newest : part.script->methods) {
      for (const Method* method = &newest; method && !IsPassedOver(part, newest.name);
           method = method->overload) {
        if (own || IsCalledOn(*type_, *method))
          uses.push_back([=, this, &part] { UseMethod(part, *method); });
      }
    }
  }

  // What a base class declares gets its full due when that class is walked.
  bool IsThorough(const Type& part) const { return thorough_ && &part == type_ && HasMethods(part); }

  void UsePlace(const Type& part, const std::string& place, const Type& type) {
    const auto set = [&](const std::string& value) { Do(place + " = " + value); };
    Do("local value = " + place + "; tostring(value); " + place + " = value");
    if (IsThorough(part))
      for (const std::string& value : values_->Extreme(type)) set(value);
    set(values_->Good(type));
    if (type.items) Do(place + "[0] = " + values_->Pick(values_->Extreme(*type.element)));
    if (values_->OneIn(2)) set(values_->Bad(type));
  }

  void UseMethod(const Type& part, const Method& method) {
    const std::vector<const Type*> inputs = InputsOf(method);
    const auto call = [&](std::size_t at, const std::string& value) {
      Sources arguments;
      for (std::size_t i = 0; i < inputs.size(); ++i) {
        const bool isSelf = i == 0 && IsCalledOn(*type_, method);
        arguments.push_back(i == at ? value : isSelf ? "it" : values_->Good(*inputs[i]));
      }
      Do(CallOf(part, method.name, arguments));
    };
    call(inputs.size(), "");
    if (IsThorough(part)) Do(CallOf(part, method.name, {}));
    for (std::size_t i = 0; i < inputs.size(); ++i) {
      if (IsThorough(part))
        for (const std::string& value : values_->Extreme(*inputs[i])) call(i, value);
      if (i || !method.self) call(i, values_->Bad(*inputs[i]));
    }
  }

  void Renew() {  // the object whose members are used
    if (HasMethods(*type_)) {
      process_.Step("(the scene is cleared)");
      DestroyNow(canvas);
      fresh_ = true;
    }
    std::string source = "it = nil; it = " + values_->Good(*type_);
    for (const Type* part = type_; part && type_->add; part = part->base) {  // with something to show or play
      for (const Field& field : part->fields) {
        const bool isContent =
            field.kind >= Kind::String && field.kind != Kind::Struct && !IsPassedOver(*part, field.name);
        if (isContent && !values_->OneIn(3))
          source += std::string("; it['") + field.name + "'] = " + values_->Good(*field.type);
      }
    }
    Do(source);
  }

  void Prepare() {  // members may close the scripts, empty their globals or destroy the canvas
    if (!canvas) canvas = SceneObject::Create("Canvas")->Add<Canvas>()->object;
    if (!ScriptsAreOpen()) OpenScripts();
    const LuaEntry lua;
    if (lua_getglobal(lua, "new") == LUA_TNIL) {
      lua_register(lua, "new", New);
      lua_register(lua, "destroy", DestroyPlace);
      RunScript(kPrelude);
    }
    if (!std::exchange(fresh_, false)) return;
    ToLua(lua, TypeOf<Ref<SceneObject>>(), &canvas);
    lua_setglobal(lua, "canvas");
  }

  void Do(const std::string& source) {
    process_.Step(source);
    Prepare();
    RunScript("entries = 0; function step() " + source + " end");
    if (verbose_) LogInfo(source);
    try {
      RunScript("step()");
      process_.CountSuccess();
    } catch (const ScriptError& error) {
      if (verbose_) LogInfo(error.what());
    }
    if (!HasMethods(*type_)) return;
    constexpr double kFrame = 0.03;
    app_.Step(kFrame);
    if (values_->OneIn(8)) audio_.Update(kFrame);
  }

  const bool verbose_ = std::getenv("MISUSE");
  const std::string seed_ = std::getenv("MISUSE_SEED") ? std::getenv("MISUSE_SEED") : "";
  SealedProcess& process_;
  const Origins& origins_;
  App app_;
  AudioDevice audio_{false};
  const Type* type_ = nullptr;
  std::optional<Values> values_;
  bool thorough_ = true, fresh_ = false;
};

// ---- the work, shared out ----

bool HasStatics(const Type& type) {
  if (!type.script) return false;
  const auto isStatic = [&](const Method& method) {
    return std::string_view(method.name) != "new" && !IsCalledOn(type, method);
  };
  return !type.script->variables.empty() || std::ranges::any_of(type.script->methods, isStatic) ||
         std::ranges::any_of(type.script->properties, isStatic, &Property::get);
}

// The classes of each process. Starting one costs more than walking most classes, so they share, except those
// with static members: what is done to these outlasts the world.
std::vector<std::vector<const Type*>> ShareOut(const char* only) {
  constexpr std::size_t kSharing = 6;
  std::vector<std::vector<const Type*>> shares(kSharing);
  std::size_t next = 0;
  for (const Type* type = Type::First(); type; type = type->next) {
    if (type->kind != Kind::Struct || (only && type->FullName() != only)) continue;
    (HasStatics(*type) ? shares.emplace_back() : shares[next++ % kSharing]).push_back(type);
  }
  return shares;
}

void WalkAll(SealedProcess& process, const Origins& origins, const std::vector<const Type*>& types) {
  std::optional<Walk> walk;
  for (const bool data : {true, false}) {
    for (const Type* type : types) {
      if (HasMethods(*type) == data) continue;
      if (!walk || !data) walk.emplace(process, origins);  // mere data leaves the world as it was
      walk->Through(*type);
    }
  }
}

// The demo with its large pictures made small: many classes start the launcher, which would decode them.
void CopyLightGame(const std::string& to) {
  namespace fs = std::filesystem;
  fs::copy(GetFolders().packaged, to, fs::copy_options::recursive);
  fs::permissions(to, fs::perms(0755));  // a sealed process is nobody
  for (const fs::directory_entry& file : fs::recursive_directory_iterator(to)) {
    if (file.path().extension() != ".png" || file.file_size() < 100'000) continue;
    std::ofstream(file.path(), std::ios::binary) << EncodePng({4, 4, std::vector<Color32>(16)});
  }
}

// Named so that it runs before any test has started a thread.
TEST(ScriptMisuseDeathTest, NoMemberCrashesOrHangs) {
  const Origins origins = FindOrigins();
  const TemporaryFolder game;
  CopyLightGame(game.Path());
  OpenScripts();  // what is set up at first use is done once, not in each process
  RunScript("pcall(CS.platform.SceneObject.Path)");
  CloseScripts();

  std::array<SealedProcess, 6> processes;  // side by side
  const auto finish = [](SealedProcess& process) {
    if (const std::string fate = process.Finish(); !fate.empty()) ADD_FAILURE() << fate;
  };
  const char* only = std::getenv("MISUSE");
  for (const std::vector<const Type*>& types : ShareOut(only)) {
    if (types.empty()) continue;
    SealedProcess& process = SealedProcess::FirstIdle(processes);
    finish(process);
    process.Start([&] {
      GetFolders().packaged = game.Path();
      WalkAll(process, origins, types);
    });
  }

  int successes = 0;
  for (SealedProcess& process : processes) {
    finish(process);
    successes += process.Successes();
  }
  RecordProperty("successes", successes);
  EXPECT_TRUE(only || successes > 10000) << "the walk no longer gets past the checks of arguments";
}

}  // namespace
