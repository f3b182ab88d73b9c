#include "sdk/client/accountsdk/screens.h"

#include "base/files.h"
#include "platform/canvas/label.h"
#include "sdk/client/accountsdk/account_forms.h"
#include "sdk/client/config.h"
#include "sdk/client/net/exchange.h"
#include "sdk/client/utils.h"

using namespace platform;
using namespace VandSpace;

namespace QNSDKSpace {

void QNUI::init() {
  if (parent) return;
  const char* path = VandConfig::Get().isLandscape ? "QNSDK/Prefabs/QNCanvas" : "QNSDK/Prefabs/QNPorCanvas";
  parent = VandUI::MakeObject(path, VandResType::Template, true);
  QNOperation::getInstance()->Init();
}

void QNUI::Login() { QNLoginView::GetInstance(); }
void QNUI::ShowLoading() { QNLoading::GetInstance()->show(); }

Ref<SceneObject> QNUI::MakeObject(std::string_view path, VandResType type, bool dontDestroy) const {
  const Ref<SceneObject> object = VandUI::MakeObject(path, type, dontDestroy);
  VandUI::Place(*object, parent);
  return object;
}

Ref<QNOperation> QNOperation::getInstance() {
  static Ref<QNOperation> instance;
  if (!instance) instance = QNUI::GetInstance().initGameObject<QNOperation>("qnOpreation", false);
  return instance;
}

void QNOperation::initImpl() {
  StartRoutine(ReadOwnFile(VandUtils::PathJoin({GetFolders().packaged, "tolvek-operation-config.txt"}),
                           [this](std::string_view text) { mark = text; }));
}

void QNTips::showTips(std::string_view tips, Click callback) {
  SetLongText(*PartOf<Label>(*object, "QN_Tips_Content"), tips);
  ShowInFront(*object);
  counter_ = 100;
  callback_ = std::move(callback);
}

void QNTips::OnFrame() {
  if (--counter_ >= 0) return;
  const Click callback = std::move(callback_);
  remove();  // first, so that the callback may show a new tip
  if (callback) callback();
}

}  // namespace QNSDKSpace
