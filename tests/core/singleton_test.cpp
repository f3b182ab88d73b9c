/*
 * Logs the life of a singleton as letters, to pin when it is initialized, disposed and deleted.
 */
#include "core/singleton.h"

#include <gtest/gtest.h>

namespace {

std::string told;
struct Manager : Singleton<Manager> {
  // Init may already call Instance() and must get this very object.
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

TEST(Singleton, LivesToTheEndOfTheFrame) {
  static platform::Object* buried;
  told.clear();
  // With this hook set, the object is handed over instead of deleted, so the tilde comes later.
  platform::gravedigger = [](platform::Object* object) { buried = object; };
  Manager::Instance().DestroySelf();
  platform::gravedigger = nullptr;
  EXPECT_EQ(told, "id");
  delete buried;
  EXPECT_EQ(told, "id~");
}

}  // namespace
