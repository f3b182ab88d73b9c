// Makes the files of a package server for one version. Used by the pack tool and by tests.
#pragma once

#include <string>
#include <vector>

#include "platform/device/archive.h"

namespace RemotePackage {

// A pattern is the beginning of bundles' paths.
struct PackageLayout {
  struct Rule {
    std::string pattern;
    std::string package;  // its bundles travel together in this file; empty: each is a package of its own
    int priority = 0;
  };
  struct Group {
    std::string name;
    std::vector<std::string> patterns, except;  // packages with a bundle in `patterns` and none in `except`
    std::vector<Group> children;
  };
  std::vector<Rule> rules;  // the first that fits counts
  std::vector<Group> groups;
};

// Returns "VERSION/ABConfig.bytes" and each "abs/PACKAGE", in the default packer's format. `bundles` holds
// bytes by path.
platform::FilesByName PackageSiteOf(const platform::FilesByName& bundles, const PackageLayout& layout,
                                    const std::string& version);

}  // namespace RemotePackage
