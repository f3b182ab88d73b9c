// The other end of remote packages, for the pack tool and for tests: one version as the package server holds
// it.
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
    std::vector<std::string> patterns, except;  // it has the packages that carry such a bundle
    std::vector<Group> children;
  };
  std::vector<Rule> rules;  // the first that fits counts
  std::vector<Group> groups;
};

// "VERSION/ABConfig.bytes" and "abs/PACKAGE", in the default packer's format, of bundles by their paths.
platform::FilesByName PackageSiteOf(const platform::FilesByName& bundles, const PackageLayout& layout,
                                    const std::string& version);

}  // namespace RemotePackage
