// Numbered buttons for a list that is shown page by page, ten at a time. Pages count from 1.
#pragma once
#include "widgets/game_button.h"

namespace plazio {

// Stands beside a GameButton and a Sprite. The selected page cannot be pressed.
class PageButtonCompnent : public Component {
 public:
  enum class ePageButtonState { None, Select };

  std::string normalImageName, selectImageName;  // of the button's sprite
  Ref<Label> pageText_Normal, pageText_Select;   // one of them shows

  void SetButtonInfo(int page, ePageButtonState state, std::function<void(int page)> callback);
  void SetState(ePageButtonState state);
  int GetPage() const { return page_; }
  void OnBtnClick() { buttonCallback_(page_); }

  void OnActive() override { Listen(object.Get<Button>()->clicked, &PageButtonCompnent::OnBtnClick); }

 private:
  int page_ = 1;
  std::function<void(int)> buttonCallback_;
  FIELDS(PageButtonCompnent, Component, normalImageName, selectImageName, pageText_Normal, pageText_Select)
};

class PageButtonController : public Component {
 public:
  enum class ePageDirection { LeftToRight, RightToLeft, TopToBottom, BottomToTop };
  BOOST_DESCRIBE_NESTED_ENUM(ePageDirection, LeftToRight, RightToLeft, TopToBottom, BottomToTop)

  Template pageButton;
  Ref<Object> pageRoot;  // in the middle of the buttons; a widget there becomes as large as they are
  int pageCount = 10;    // at a time
  ePageDirection direction = ePageDirection::LeftToRight;
  Vec2 buttonSize;
  float buttonGap = 0;
  float buttonDelay = 0.5f;                          // seconds between two changes: what is pressed sooner does nothing
  Ref<GameButton> prevArrowButton, nextArrowButton;  // one page further; each may be left out
  Ref<GameButton> prevBigArrowButton, nextBigArrowButton;  // to the neighbouring ten

  // How many there are, and who shows them. The selected page stays.
  void Set(int count, std::function<void(int page)> callback);
  void Reset();               // none
  void UpdatePage(int page);  // shows it, whatever the time
  int GetPage() const { return selectPage_; }
  bool AvailableUpdatePage() const;

  void OnBtnPrevPage() { GoToPage(selectPage_ - 1); }
  void OnBtnNextPage() { GoToPage(selectPage_ + 1); }
  void OnBtnPrevPage_Big() { GoToPage(FirstPageOfGroup() - 1); }
  void OnBtnNextPage_Big() { GoToPage(FirstPageOfGroup() + pageCount); }
  void OnActive() override;

 private:
  int FirstPageOfGroup() const { return (selectPage_ - 1) / pageCount * pageCount + 1; }
  PageButtonCompnent::ePageButtonState StateOf(int page) const {
    using enum PageButtonCompnent::ePageButtonState;
    return page == selectPage_ ? Select : None;
  }
  void GoToPage(int page);  // if there is one, and the last change is long enough ago
  void MakePageItem();
  void UpdateArrowButton();

  int maxPageCount_ = 0, selectPage_ = 1;
  std::function<void(int)> updateCallback_;
  double lastUpdateTime_ = -1e9;  // of the real time
  std::vector<Ref<PageButtonCompnent>> items_;
  FIELDS(PageButtonController, Component, pageButton, pageRoot, pageCount, direction, buttonSize, buttonGap,
         buttonDelay, prevArrowButton, nextArrowButton, prevBigArrowButton, nextBigArrowButton)
};

}  // namespace plazio
