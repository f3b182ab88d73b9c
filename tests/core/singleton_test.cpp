#include "core/singleton.h"

#include <gtest/gtest.h>

namespace {

std::string told;
struct Manager : Singleton<Manager> {
  void Init() override { told += &Instance() == this ? "i" : "?"; }
  void Dispose() override { told += 'd'; }
  ~Manager() override { told += '~'; }
};

TEST(Singleton, IsMadeAnewAfterItsEnd) {
  told.clear();
  Manager::Instance();
  Manager::Instance().DestroySelf();
  Manager::Instance();
  Manager::Release();
  Manager::Release();
  EXPECT_EQ(told, "id~i~");
}

}  // namespace
