#include "platform/device/installer.h"

#include "platform/device/java.h"

namespace platform {
namespace {

constexpr int kWithSignatures = 0x40;

JavaObject Packages() { return CurrentActivity().Call<JavaObject>("getPackageManager"); }

JavaObject InstalledPackage(int flags) {
  return Packages().Call<JavaObject>("getPackageInfo", CurrentActivity().Call<Text>("getPackageName"), flags);
}

}  // namespace

int PackageVersionCode() { return InstalledPackage(0).Get<int>("versionCode"); }

std::optional<std::string> ExternalStoragePath() {
  const JavaObject environment = JavaClass("android.os.Environment");
  if (environment.Call<Text>("getExternalStorageState").View() != "mounted") return std::nullopt;
  return std::string(
      environment.Call<JavaObject>("getExternalStorageDirectory").Call<Text>("getPath").View());
}

bool IsOwnPackage(const std::string& path) {
  const auto offered = Packages().Call<JavaObject>("getPackageArchiveInfo", Text(path), kWithSignatures);
  if (!offered) return false;
  const JavaObject installed = InstalledPackage(kWithSignatures);
  return offered.Get<Text>("packageName").View() == installed.Get<Text>("packageName").View() &&
         JavaClass("java.util.Arrays")
             .Call<bool>("equals", offered.Get<JavaObject>("signatures"),
                         installed.Get<JavaObject>("signatures"));
}

void InstallPackage(const std::string& path) { CurrentActivity().Call("intallApk", Text(path)); }

}  // namespace platform
