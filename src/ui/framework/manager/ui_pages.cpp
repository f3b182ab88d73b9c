// The manager's cache of pages and windows, and the turning of pages.
#include <algorithm>
#include <limits>

#include "base/hotfix.h"
#include "platform/canvas/canvas.h"
#include "ui/framework/manager/pages.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui/framework/manager/ui_asset_loader.h"
#include "ui/framework/manager/ui_log.h"
#include "ui/framework/manager/ui_manager.h"

using platform::Object, platform::Ref, platform::Text;

namespace TolvekAmbrel::GUI::QirUI {

using Animtion::QirUIAnimationType, Animtion::QirUIAnimator, Core::QirSwitchableUI, Debug::UiLog,
    layout::QirPage;

// ---- the cache ----

Ref<QirSwitchableUI> QirUIManager::Cached(Name path) const {
  const auto found = std::ranges::find(_UICacheList, path, &CachedUI::path);
  return found == _UICacheList.end() ? nullptr : found->ui;
}

void QirUIManager::addPageINPool(QirSwitchableUI& ui) {
  HOTFIX(this, ui);
  std::erase_if(_UICacheList, [](const CachedUI& entry) { return !entry.ui; });  // destroyed without a Close
  if (!Cached(ui.Path)) _UICacheList.push_back({ui.Path, &ui});

  const Ref<QirPage> page = dynamic_cast<QirPage*>(&ui);
  if (!page) return;
  if (page != _currentPage) return ui.object->SetActive(false);
  ui.Open([self = Ref<QirUIManager>(this)] {
    if (self && self->_currentPage) self->SetCurrentPage(self->_currentPage->Path);
  });
}

void QirUIManager::CloseUI(QirSwitchableUI& ui) {
  HOTFIX(this, ui);
  if (!ui.isStatic) std::erase_if(_UICacheList, [&](const CachedUI& entry) { return entry.ui.Get() == &ui; });
}

Ref<QirSwitchableUI> QirUIManager::isUiExist(Name path) const {
  HOTFIX(this, path);
  const Ref<QirSwitchableUI> ui = Cached(path);
  return ui && ui->object->ActiveSelf() ? ui : nullptr;
}

void QirUIManager::GetUI(const std::string& path, TolvekCore::CallBack<Ref<Object>> loadDone) {
  HOTFIX(this, path, loadDone);
  if (const Ref<QirSwitchableUI> ui = Cached(path); ui && ui->isStatic && !ui->object->ActiveSelf()) {
    ui->object->SetActive(true);
    if (loadDone) loadDone(ui);
    return;
  }
  Core::QirUIAssetLoader::LoadPrefabFromPool(path, [loadDone](Transform loaded) {
    const Ref<QirSwitchableUI> ui = loaded ? loaded->Get<QirSwitchableUI>() : nullptr;
    if (loadDone) loadDone(ui ? Ref<Object>(ui) : loaded);
  });
}

static const QirUIManager::CachedUI* FindById(const std::vector<QirUIManager::CachedUI>& cache,
                                              std::string_view id) {
  const auto found =
      std::ranges::find_if(cache, [&](const auto& entry) { return entry.ui && entry.ui->id == id; });
  return found == cache.end() ? nullptr : &*found;
}

Text QirUIManager::getXidFromID(Name id) const {
  HOTFIX(this, id);
  const CachedUI* entry = FindById(_UICacheList, id);
  return entry ? Text(entry->path) : Text();
}

Ref<QirSwitchableUI> QirUIManager::getPageFromID(Name id) const {
  HOTFIX(this, id);
  const CachedUI* entry = FindById(_UICacheList, id);
  return entry ? entry->ui : nullptr;
}

// ---- pages ----

static void MoveLast(platform::SceneObject& object) {
  object.SetSiblingIndex(std::numeric_limits<int>::max());
}

static Ref<QirUIAnimator> AnimatorOf(Ref<QirPage> page) {
  return page ? page->object->Get<QirUIAnimator>() : nullptr;
}

void QirUIManager::SetCurrentPage(std::string path) {
  HOTFIX(this, path);
  const Ref<QirSwitchableUI> cached = Cached(path);
  if (!cached)
    return UiLog::Warning("QirUIManager.SetCurrentPage fail : can not find [xId = " + path +
                          "] in _pageList");
  if (!cached.As<QirPage>()) return;
  _currentPage = cached.As<QirPage>();

  for (const CachedUI& other : std::vector(_UICacheList)) {  // a copy: switching one off may change the cache
    if (other.ui == cached || !other.ui.As<QirPage>()) continue;
    if (other.ui->isStatic) {
      other.ui->object->SetActive(false);
    } else {
      std::erase_if(_UICacheList, [&](const CachedUI& entry) { return entry.ui == other.ui; });
      platform::Destroy(other.ui->object);
    }
  }
}

void QirUIManager::PageTurning(Transform instancedNewPageGo, int layerId, Name newPageId) {
  HOTFIX(this, instancedNewPageGo, layerId, newPageId);
  const Ref<QirPage> page = &*instancedNewPageGo->Get<QirPage>();
  instancedNewPageGo->SetParent(_Stage->Child(layerId));
  page->id = newPageId == "NOSET" ? page->object->name : std::string(newPageId);
  page->onEventInit = [self = Ref<QirUIManager>(this), id = page->id] {
    if (self) self->PageTurning(id);
  };
}

void QirUIManager::PageTurning(Name newPageId) {
  HOTFIX(this, newPageId);
  if (IsTurning()) return;
  const Ref<QirPage> page = getPageFromID(newPageId).As<QirPage>();
  if (!page) {
    return UiLog::Warning("QirUIManager.PageTurning fail : getPageFromID fail : newPageID = " +
                          std::string(newPageId));
  }
  try {
    Turn(page);
  } catch (...) {  // a listener's fault blocks no later turn
    turnsTo_ = nullptr;
    throw;
  }
}

// A turn gives up when its page is closed, and when that or what it waits for is switched off or destroyed.
bool QirUIManager::IsTurning() const {
  const auto isOn = [](Ref<platform::Component> one) { return one && one->object->ActiveSelf(); };
  const Ref<QirUIAnimator> coming = AnimatorOf(turnsTo_);
  return isOn(turnsTo_) && isOn(turnWaitsFor_) && !turnsTo_->Closes() && !(coming && coming->Leaves());
}

void QirUIManager::Turn(Ref<QirPage> page) {
  const Ref<QirUIAnimator> coming = AnimatorOf(page);
  turnsTo_ = nullptr;  // an earlier turn has given up: what StopLeaving ends must not end that, too
  // It may have left for a page that gave up. This comes first, as callbacks of its fade-out may turn pages.
  page->EndClosing();
  const Ref<QirPage> former = page == _currentPage ? nullptr : _currentPage;
  const Ref<QirUIAnimator> going = AnimatorOf(former);
  const bool fadesOut = going && going->FadeOUT != QirUIAnimationType::none && former->object->ActiveSelf();
  const auto end = [self = Ref<QirUIManager>(this), page](bool raise) {
    return [=] {
      if (self && self->turnsTo_ == page) self->EndTurn(page, raise);
    };
  };

  turnWaitsFor_ = turnsTo_ = page;
  if (coming && going && going->PageTurningInterval > 0) coming->fadeInDelayTime = going->PageTurningInterval;
  page->object->SetActive(true);
  if (page && Cached(page->Path) != page) {  // it has closed itself at once: the former one stays
    if (turnsTo_ == page) turnsTo_ = nullptr;  // else its closing has turned to another one
    return;
  }
  if (!coming) return EndTurn(page, true);

  if (coming->FadeIN != QirUIAnimationType::none) {
    MoveLast(*page->object);
    coming->AwaitFadeIn(end(false));  // the page may also call fadeIN as it opens
    if (fadesOut && going) going->fadeOUT();
    return;
  }
  // Else the page shows itself, unless an earlier turn has faded it out.
  if (!former || going || page->canvasGroup()->alpha == 0) coming->AwaitFadeIn({});
  if (!fadesOut || !going) return EndTurn(page, true);
  turnWaitsFor_ = going;
  going->fadeOUT(end(true));
}

void QirUIManager::EndTurn(Ref<QirPage> page, bool raise) {
  turnWaitsFor_ = page;  // else the turn would seem given up once the old page is switched off
  if (page && raise) MoveLast(*page->object);
  if (page && Cached(page->Path))
    SetCurrentPage(page->Path);
  else if (page && _currentPage && _currentPage != page)
    _currentPage->object->SetActive(false);  // `page` has been closed on its way
  turnsTo_ = nullptr;
}

}  // namespace TolvekAmbrel::GUI::QirUI
