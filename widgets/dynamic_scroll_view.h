// Things of equal width side by side, which always come to rest on whole ones; an arrow at each end leads one further.
//   <BaseDynamicScrollView fitItem="3">
//     <Panel.Scroll name="uiScrollView" axis="Horizontal" size="660 400" clip="true">
//       <Grid name="content" cell="220 400"/>
//     </Panel.Scroll>
//     <IconButton name="movePrevious" at="-380 0" icon.picture="i-back"/>
//     <IconButton name="moveNext" at="380 0" icon.picture="i-next"/>
//   </BaseDynamicScrollView>
#pragma once
#include "widgets/game_button.h"

namespace plazio {

class BaseDynamicScrollView : public Component {
 public:
  Ref<Scroll> uiScrollView;
  Ref<GameButton> movePrevious, moveNext;  // disabled while there is nothing more that way
  int fitItem = 3;                         // so many are in view
  float leastWidth = 0;                    // of one; given, as many are in view as there is room, and share all of it
  std::vector<Ref<Object>> itemList;       // what was made for this strip

  virtual void Show();  // from its start
  virtual void Hide();  // ends all in itemList
  Object& Content() const { return uiScrollView->content->object; }

  int FirstVisibleIndex() const;  // of the first one in view, or that soon will be
  void ScrollToItem(int index);   // as far as there are others behind it to fill the view
  void OnMoveNext() { ScrollToItem(FirstVisibleIndex() + 1); }
  void OnMovePrevious() { ScrollToItem(FirstVisibleIndex() - 1); }
  void FinishDrag() { ScrollToItem(FirstVisibleIndex()); }

  void OnActive() override;

 private:
  float Width() const;  // of one
  void FitItemWidths();
  int ItemCount() const;
  int MaxFirstIndex() const { return std::max(0, ItemCount() - fitItem); }
  void UpdateArrows();
  FIELDS(BaseDynamicScrollView, Component, uiScrollView, movePrevious, moveNext, fitItem, leastWidth)
};

}  // namespace plazio
