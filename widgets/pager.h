// A row or column of numbered page buttons, with arrows that lead to other pages. Pages are numbered from 1.
#pragma once
#include "widgets/game_button.h"

namespace plazio {

// The button of one page. Its object also needs a GameButton and a Sprite. The selected page cannot be pressed.
class PageButtonCompnent : public Component {
 public:
  enum class ePageButtonState { None, Select };

  std::string normalImageName, selectImageName;
  Ref<Label> pageText_Normal, pageText_Select;  // only one of them is visible

  void SetButtonInfo(int page, ePageButtonState state, std::function<void(int page)> callback);
  void SetState(ePageButtonState state);
  int GetPage() const { return page_; }
  void OnBtnClick() { buttonCallback_(page_); }

  void OnActive() override { ListenUntilInactive(object.Get<Button>()->clicked, &PageButtonCompnent::OnBtnClick); }

 private:
  int page_ = 1;
  std::function<void(int)> buttonCallback_;
  FIELDS(PageButtonCompnent, Component, normalImageName, selectImageName, pageText_Normal, pageText_Select)
};

class PageButtonController : public Component {
 public:
  enum class ePageDirection { LeftToRight, RightToLeft, TopToBottom, BottomToTop };
  BOOST_DESCRIBE_NESTED_ENUM(ePageDirection, LeftToRight, RightToLeft, TopToBottom, BottomToTop)

  TemplateRef pageButton;
  Ref<Object> pageRoot;  // centre of the buttons; a widget there gets the size of all buttons together
  int pageCount = 10;    // maximum number of buttons; there can be more pages
  ePageDirection direction = ePageDirection::LeftToRight;
  Vec2 buttonSize;  // only used to place the buttons; does not change their size
  float buttonGap = 0;
  float buttonDelay = 0.5f;                                // seconds for which presses are ignored after a page change
  Ref<GameButton> prevArrowButton, nextArrowButton;        // one page back or forward; each can be missing
  Ref<GameButton> prevBigArrowButton, nextBigArrowButton;  // one group of pages back or forward

  // Sets the number of pages, and the function that shows a page. The selected page does not change, and `callback` is
  // not called yet.
  void Set(int count, std::function<void(int page)> callback);
  void Reset();               // removes all pages; the next list begins with page 1
  void UpdatePage(int page);  // selects the page and calls the callback, even during buttonDelay
  int GetPage() const { return selectPage_; }
  bool AvailableUpdatePage() const;  // false during buttonDelay

  void OnBtnPrevPage() { TryGoToPage(selectPage_ - 1); }
  void OnBtnNextPage() { TryGoToPage(selectPage_ + 1); }
  void OnBtnPrevPage_Big() { TryGoToPage(FirstPageOfGroup() - 1); }  // opens the last page of the previous group
  void OnBtnNextPage_Big() { TryGoToPage(FirstPageOfGroup() + pageCount); }  // opens the first page of the next group
  void OnActive() override;

 private:
  // A group is as many pages as there are buttons.
  int FirstPageOfGroup() const { return (selectPage_ - 1) / pageCount * pageCount + 1; }
  PageButtonCompnent::ePageButtonState StateOf(int page) const {
    using enum PageButtonCompnent::ePageButtonState;
    return page == selectPage_ ? Select : None;
  }
  void TryGoToPage(int page);  // does nothing during buttonDelay or if there is no such page
  void RecreatePageButtons();  // replaces the buttons by those for the group of the selected page
  void UpdateArrowButton();    // hides the arrows that lead to no page

  int maxPageCount_ = 0;  // number of pages; pageCount is the number of buttons
  int selectPage_ = 1;
  std::function<void(int)> updateCallback_;
  double lastUpdateTime_ = -1e9;                // RealTime() of the last page change; long ago at first
  std::vector<Ref<PageButtonCompnent>> items_;  // the visible page buttons
  FIELDS(PageButtonController, Component, pageButton, pageRoot, pageCount, direction, buttonSize, buttonGap,
         buttonDelay, prevArrowButton, nextArrowButton, prevBigArrowButton, nextBigArrowButton)
};

}  // namespace plazio
