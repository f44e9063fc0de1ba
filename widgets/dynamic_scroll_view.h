// A horizontal list of items with equal widths. It always stops at a whole item. The arrows scroll by one item.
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
  Ref<GameButton> movePrevious, moveNext;  // disabled if there are no more items in their direction
  int fitItem = 3;                         // number of visible items
  // Smallest width of an item, in design pixels. If it is above 0, fitItem is computed from it, and the visible items
  // share the whole width of the list.
  float minItemWidth = 0;
  std::vector<Ref<Object>> itemList;  // the items that were created for this list

  virtual void Show();                                               // shows the list from its first item
  virtual void Hide();                                               // also destroys all items in itemList
  Object& Content() const { return uiScrollView->content->object; }  // parent of the items

  // While the list scrolls, returns the index of the item that will be first when it stops.
  int FirstIndexAtRest() const;
  void ScrollToItem(int index);  // stops earlier if there are not enough items to fill the view
  void OnMoveNext() { ScrollToItem(FirstIndexAtRest() + 1); }
  void OnMovePrevious() { ScrollToItem(FirstIndexAtRest() - 1); }
  void FinishDrag() { ScrollToItem(FirstIndexAtRest()); }  // scrolls to the nearest whole item

  void OnActive() override;

 private:
  float ItemWidth() const;
  void FitItemsToView();  // updates fitItem and the items' width if minItemWidth is set
  int ActiveItemCount() const;
  int MaxFirstIndex() const { return std::max(0, ActiveItemCount() - fitItem); }
  void UpdateItemWidthAndArrows();
  FIELDS(BaseDynamicScrollView, Component, uiScrollView, movePrevious, moveNext, fitItem, minItemWidth)
};

}  // namespace plazio
