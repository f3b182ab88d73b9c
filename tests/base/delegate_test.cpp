#include "base/delegate.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

struct Unit : SharedObject {
  int hits = 0;
  void Hit(const std::string& by) { hits += int(by.size()); }
};
using Heard = Delegate<void(const std::string&)>;

TEST(Delegate, Identity) {
  const auto a = Make<Unit>(), b = Make<Unit>();
  const Heard hit(a.Get(), &Unit::Hit);
  EXPECT_EQ(hit, Heard(a.Get(), &Unit::Hit));
  EXPECT_FALSE(hit == Heard(b.Get(), &Unit::Hit));
  int n = 0;
  const Heard lambda = [&](const std::string&) { ++n; }, copy = lambda;
  EXPECT_EQ(lambda, copy);
  EXPECT_FALSE(lambda == Heard([&](const std::string&) { ++n; }));
  EXPECT_TRUE(!Heard() && Heard() == nullptr);
  EXPECT_THROW(Heard()("x"), NullReference);
}

TEST(Delegate, ListsCallInAddingOrderAndSurviveChanges) {
  std::string order;
  Heard many;
  const Heard first = [&](const std::string& s) { order += s; };
  const Heard second = [&](const std::string&) {
    order += '.';
    many -= first;
  };
  many += first;
  many += second;
  many += first;
  many("a");
  many("b");
  EXPECT_EQ(order, "a.ab.") << "a running call keeps its list; the last equal entry goes first";
}

TEST(Delegate, EmptyOnceItsObjectIsGone) {
  auto unit = Make<Unit>();
  int n = 0;
  Heard hit(unit.Get(), &Unit::Hit), both = hit;
  both += [&](const std::string&) { ++n; };
  both("xy");
  EXPECT_EQ(unit->hits, 2);
  unit = nullptr;
  EXPECT_FALSE(hit);
  EXPECT_THROW(hit("x"), NullReference);
  both("x");
  EXPECT_EQ(n, 2) << "a list passes over it";
}

}  // namespace
}  // namespace platform
