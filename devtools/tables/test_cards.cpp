#include "devtools/tables/test_cards.h"

namespace plazio {

COMPONENT(TestCards)
COMPONENT(DropDown)

CardView& TestCards::Add(const Card& card, bool isTurning) {
  CardView& view = *CopyTree(*prefab_.prototype, object).Get<CardView>();
  view.Model = card;
  view.CardID = CardSpriteHolder::GetNameByCard(card);
  view.ShowCard(isTurning);
  view.object.Get<Button>()->clicked.Add([this, &view] { touched(view); });
  FitToMaxWidth();
  return view;
}

void TestCards::Show(const CardList& cards) {
  Clear();
  for (const Card& card : cards) Add(card, /*isTurning=*/true);
}

void TestCards::Remove(const Card& card) {
  const auto& views = object.Children();
  const auto found =
      std::ranges::find_if(views, [&](auto& view) { return view->template Get<CardView>()->Model == card; });
  if (found == views.end()) return;
  (*found)->DestroyNow();
  FitToMaxWidth();
}

void TestCards::Clear() { object.DestroyChildrenNow(); }

void TestCards::FitToMaxWidth() {
  constexpr float gap = 4;
  const float count = static_cast<float>(object.Children().size());
  if (maxWidth_ <= 0 || count < 2) return;
  const float width = MainWidgetInTree(*prefab_.prototype)->Extent().x;
  object.Get<Rows>()->spacing = std::min(gap, (maxWidth_ - count * width) / (count - 1));
}

// ---- drop-down lists ----------------------------------------------------------------------------
void DropDown::SetOptions(const std::vector<std::string>& options) {
  options_ = options;
  while (buttons_->buttonList.size() < options.size()) {
    buttons_->AddButton(*CopyTree(*item_.prototype, buttons_->object).Get<RidionButtonComponent>());
  }
  buttons_->SetButtonText(options);
  buttons_->RegisterCallback([this](int index) { OnChosen(index); });
}

void DropDown::Select(int index) { buttons_->OnBtnClick(index); }

void DropDown::OnChosen(int index) {
  list_->SetActive(false);
  value_->text = options_.at(static_cast<size_t>(index));
  chosen(index);
}

}  // namespace plazio
