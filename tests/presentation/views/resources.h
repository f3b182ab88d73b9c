// A started resource manager whose loads are copies of templates written in the test.
#pragma once

#include <map>

#include "application/application.h"
#include "application/fixture.h"
#include "platform/scene/templates.h"
#include "presentation/views/resources_manager.h"

class Resources : public ApplicationTest {
 protected:
  using Manager = TolvekAmbrel::Resource::ResourcesManager;
  using Instance = platform::Ref<platform::SceneObject>;

  Resources() {
    Manager::Instance()->Init(nullptr);
    TolvekAmbrel::App::QNApplication::Instance()->AddManager(*Manager::Instance());
    pools = Manager::Instance()->PoolMg;
    Manager::LoadObj = [this](std::string_view path, Manager::Loaded callback) {
      ++loads;
      const auto found = templates.find(std::string(path));
      callback(found == templates.end() ? nullptr
                                        : platform::Instantiate(platform::LoadTemplate(found->second)));
    };
  }
  ~Resources() override { Manager::LoadObj = nullptr; }

  Instance Take(std::string_view path, std::string_view pool = "defaultPool") {
    Instance taken;
    pools->LoadObjectFromPool(path, [&](Instance instance) { taken = instance; }, pool);
    return taken;
  }

  std::map<std::string, std::string> templates{{"Things/a", R"({"name": "A"})"},
                                               {"Things/b", R"({"name": "B"})"}};
  platform::Shared<TolvekAmbrel::Resource::PoolManager> pools;
  int loads = 0;
};
