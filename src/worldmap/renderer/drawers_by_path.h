// The drawers of one kind, one for each template path, until the renderer is released.
#pragma once

#include <map>
#include <string>

#include "base/object.h"

template <class Drawer>
class DrawersByPath {
 public:
  platform::Shared<Drawer> Get(std::string_view path) {
    platform::Shared<Drawer>& drawer = all_[std::string(path)];
    if (!drawer) drawer = platform::Make<Drawer>(path);
    return drawer;
  }
  void ReleaseAll() {
    for (const auto& [path, drawer] : std::exchange(all_, {}))
      if (drawer) drawer->Release();
  }

 private:
  std::map<std::string, platform::Shared<Drawer>> all_;
};
