// Hands the updaters their work, and turns each of their events into a result.
#include "base/json_tree.h"
#include "sdk/client/net/data_sdk.h"
#include "sdk/client/patch/game_patch.h"
#include "sdk/client/patch/game_zip.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {
namespace {

using Code = VandSDKCode;
using Size = std::int64_t;
using Words = std::string_view;

void Report(int code, const Dictionary& data) { ReportResult(code, JsonOf(data)); }
void ReportPath(int code, Words path) { Report(code, {{"path", path}}); }
void ReportInfo(int code, Words path, Size totalSize) {
  Report(code, {{"path", path}, {"totalSize", totalSize}});
}
void ReportProgress(int code, Size size, Size totalSize, Size speed) {
  Report(code, {{"downloadSize", size}, {"totalSize", totalSize}, {"speed", speed}});
}

struct MyGamePatchListener : GamePatchListener {
  void OnGetGamePatchInfoSuc(Words path, Size size) override {
    ReportInfo(Code::Get_Hot_Update_Info_Suc, path, size);
  }
  void OnGetGamePatchInfoFail(Words msg) override { ReportResult(Code::Get_Hot_Update_Info_Fail, msg); }
  void OnDownloadGamePatchSuc(Words path) override { ReportPath(Code::Hot_Update_Suc, path); }
  void OnDownloadGamePatching(Size size, Size total, Size speed) override {
    ReportProgress(Code::Hot_Update_Ing, size, total, speed);
  }
  void OnDownloadGamePatchFail(Words msg) override { ReportResult(Code::Hot_Update_Fail, msg); }
} myGamePatchListener;

struct MyGameResListener : GameZipListener {
  void OnGameZipGetInfoSuc(Words path, Size size) override {
    ReportInfo(Code::Get_Game_Res_Info_Suc, path, size);
  }
  void OnGameZipGetInfoFail(Words msg) override { ReportResult(Code::Get_Game_Res_Info_Fail, msg); }
  void OnGameZipDownloadSuc(Words path) override { ReportPath(Code::Game_Res_Download_Suc, path); }
  void OnGameZipDownloading(Size size, Size total, Size speed) override {
    ReportProgress(Code::Game_Res_Downloading, size, total, speed);
  }
  void OnGameZipDownloadFail(Words msg) override { ReportResult(Code::Game_Res_Download_Fail, msg); }
  void OnResStartDecompress() override {
    ReportResult(Code::Game_Res_Unzip_Start, VandTextCode::START_UNZIP);
  }
  void OnResDecompressIng(Size size, Size total) override {
    Report(Code::Game_Res_Unzip_Ing, {{"decompressedSize", size}, {"totalSize", total}});
  }
  void OnResDecompressSuc(Words path) override { ReportPath(Code::Game_Res_Unzip_Suc, path); }
  void OnResDecompressFail(Words msg) override { ReportResult(Code::Game_Res_Unzip_Fail, msg); }
} myGameResListener;

void Ask(PatchUpdater& updater, const std::string& url) {
  updater.SetListener(&myGamePatchListener);
  updater.GetGamePatchInfo(url);
}

}  // namespace

void DataSDK::GetHotUpdateInfo(const std::string& url) { Ask(GamePatchSDK::GetInstance(), url); }
void DataSDK::GetHotUpdateInfo2(const std::string& url) { Ask(GamePatchSDK2::GetInstance(), url); }
void DataSDK::StartHotUpdate() { GamePatchSDK::GetInstance().StartHotUpdate(); }
void DataSDK::StartHotUpdate2() { GamePatchSDK2::GetInstance().StartHotUpdate(); }

void DataSDK::GetGameResUpdataInfo(const std::string& url, const std::string& version) {
  GameZipSDK::GetInstance().SetListener(&myGameResListener);
  GameZipSDK::GetInstance().GetGameZipInfo(url, version);
}

void DataSDK::StartDownloadGameRes() { GameZipSDK::GetInstance().StartDownloadZip(); }

}  // namespace VandSpace
