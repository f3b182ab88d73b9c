// Objects that open and close together, when their screen's clip names the group's key.
#pragma once

#include <vector>

#include "ui/components/motion/tween_item.h"

class MyScrollList;
namespace platform {
class RecyclingListView;
}

class UITweenBase : public platform::Component {
 public:
  std::string tweenKey;
  std::vector<platform::Ref<UITweenItem>> tweenItemList;

  virtual void OpenTween();
  virtual void CloseTween();
  void PlayOneFrame();
};

class UITweenAnimation : public UITweenBase {  // a group of one item, added at the first opening
 public:
  platform::Ref<UITweenItem> anim;
  void OpenTween() override;

 private:
  bool addTweenList = false;
};

// The items from `startNum` to before `endNum` of a container, collected when the first item in it starts.
class ContainerTween : public UITweenBase, public ILoopListItemStart {
 public:
  using Item = platform::Ref<platform::SceneObject>;
  int startNum = 0, endNum = 0;

  void OpenTween() override;
  bool OnLoopListItemStart(Item item) override;
  static std::string GetRoute(Item trans, std::string_view splitter = ".");  // its names from the top down

 private:
  virtual Item Container() const = 0;
  virtual Item FindItem(int index) const = 0;
  bool HoldsUsedItem() const;
  void Collect();
  bool addTweenList = false;
};

class UITweenChildAnimation : public ContainerTween {
 public:
  Item root;

 private:
  Item Container() const override { return root; }
  Item FindItem(int index) const override {
    return index < root->ChildCount() ? root->Child(index) : nullptr;
  }
};

class UITweenLoopListView : public ContainerTween {
 public:
  platform::Ref<platform::RecyclingListView> listView;

 private:
  Item Container() const override;
  Item FindItem(int index) const override;
};

class UITweenMyScrollList : public ContainerTween {
 public:
  platform::Ref<MyScrollList> scrollList;

 private:
  Item Container() const override;
  Item FindItem(int index) const override;
};
