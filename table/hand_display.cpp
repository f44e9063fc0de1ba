#include "table/hand_display.h"

#include "core/sound_manager.h"
#include "table/hand_texts.h"

namespace plazio {

COMPONENT(SpecialJocbo)
COMPONENT(JocboRankUI_child)
COMPONENT(JocboRankUI)

int HandEffectLevel(JocboType jocbo) {  // JocboType begins with the strongest combination
  if (jocbo <= JocboType::Fourcard) return 3;
  if (jocbo <= JocboType::Flush) return 2;
  return jocbo <= JocboType::Triple ? 1 : 0;
}

// ---- the announcement ---------------------------------------------------------------------------
Seconds SpecialJocbo::Show(JocboType jocboType, const std::vector<CardData>& cardList) {
  constexpr Seconds duration = 4s;
  constexpr int cardDepth = 40, depthsPerCard = 3;
  const bool isAnnounced = std::ranges::count(containJocbo_, jocboType) > 0;
  if (!isAnnounced) return 0s;
  object.position.x = 0;  // the template places it outside the screen
  jocboText_->text = GetJocboString(jocboType);
  if (const int level = HandEffectLevel(jocboType)) {
    animator_->Play("HandRanking_Effect_Level" + std::to_string(level));
    SoundManager::PlaySound("QN_SpecialJokbo_" + std::to_string(level));
  }
  const auto cards = CardData::GetPureJocboCardList(jocboType, cardList);
  cardAnimator_->Play("HandRanking_" + std::to_string(cards.size()) + "Card");
  for (size_t i = 0; i < std::min(cards.size(), cardList_.size()); ++i) {
    cardList_[i]->Set(cards[i]);
    cardList_[i]->SetDepth(cardDepth + depthsPerCard * static_cast<int>(i));
  }
  return duration;
}

// ---- the list -----------------------------------------------------------------------------------
void JocboRankUI_child::Set(int num, JocboType jocbo) {
  jocbo_ = jocbo;
  jocboNum_->text = std::to_string(num) + ".";
  jocboText_->text = GetJocboString(jocbo);
  Select(/*isSelect=*/false, /*isShowAnimation=*/false);
}

void JocboRankUI_child::Select(bool isSelect, bool isShowAnimation) {
  constexpr float selectScale = 1.1f, maxScale = 1.5f;
  for (auto& label : {jocboNum_, jocboText_}) label->colour = isSelect ? SelectColor : NonSelectColor;
  StopObjectTweens();
  if (isSelect && isShowAnimation) {
    ScaleTo(maxScale, 0.15s).Then([this] { ScaleTo(selectScale, 0.1s); });
  } else {
    object.scale = isSelect ? Vec3{selectScale, selectScale, 1} : Vec3{1, 1, 1};
  }
}

void JocboRankUI::SetJocboList(const std::vector<JocboType>& hands) {
  constexpr int rowsPerColumn = 6;
  Reset();
  for (auto& row : std::exchange(jocboList_, {})) row->object.DestroyNow();
  for (int i = 0; i < static_cast<int>(hands.size()); ++i) {
    auto& row = *jocboList_.emplace_back(CreateFromTemplate<JocboRankUI_child>(object));
    row.Set(i + 1, hands[i]);
    const int column = i / rowsPerColumn, line = i % rowsPerColumn;
    row.object.position =
        firstRow_ + Vec2{rowSpace_.x * static_cast<float>(column), -rowSpace_.y * static_cast<float>(line)};
  }
}

void JocboRankUI::SelectRow(JocboRankUI_child* row, bool isShowAnimation) {
  if (currPointJocbo_) currPointJocbo_->Select(/*isSelect=*/false, isShowAnimation);
  currPointJocbo_ = row;
  if (row) row->Select(/*isSelect=*/true, isShowAnimation);
}

bool JocboRankUI::SetJocbo(JocboType jocbo, bool isShowAnimation) {
  if (currPointJocbo_ && currPointJocbo_->Jocbo() == jocbo) return false;
  const auto row = std::ranges::find(jocboList_, jocbo, [](auto& candidate) { return candidate->Jocbo(); });
  SelectRow(row == jocboList_.end() ? nullptr : row->Get(), isShowAnimation);
  return row != jocboList_.end();
}

}  // namespace plazio
