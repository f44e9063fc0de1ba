// Betting chips: what players throw into the middle, and the stacks that stand for all of it.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/small_effects.h"

namespace plazio {

class ChipUI : public RecycleMono {  // of one unit: 1, 10, 100 …
 public:
  Ease ThrowChipAnimationCurve, ReceiveChipAnimationCurve;

  void Show(int64_t money, int baseDepth);
  void Show() { SetAlpha(1); }
  void Hide() { SetAlpha(0); }
  void SetDepth(int baseDepth) { Face().depth = maxDepth = baseDepth; }
  void BringToFront();  // above all that lies; its own place in the order stays
  void FadeIn(int64_t money, int baseDepth, float time);
  void FadeIn(float time, float delay);
  void FadeOut(float time, float delay);
  void Throw(int64_t money, int baseDepth, Vec2 startPos, Vec2 targetPos);
  void MoveFadeOut(Vec2 targetPos, float moveTime);  // then it is free
  void EndUse() override;

 private:
  Widget& Face() { return *object.Get<Widget>(); }
  void SetAlpha(float alpha);  // whatever was to become of it
  ManagedTween tweenSet_;
  FIELDS(ChipUI, RecycleMono, ThrowChipAnimationCurve, ReceiveChipAnimationCurve)
};

class StageChipSet : public Component {  // chips of one unit on top of each other
 public:
  struct Data {
    int64_t money = 1;  // its unit
    Vec2 position;
    int baseDepth = 0;
  };

  void Set(const Data& data);
  int64_t Money() const { return data_.money; }
  void ShowChipSet(int showCount, bool isShowAnimation);
  void MoveStackTo(Vec2 position, float time);  // its place from now on
  void MoveFadeOut(Vec2 target, float moveTime);
  void Reset();
  void Hide();
  int GetCount() const { return static_cast<int>(chipList_.size()); }  // that it has ever needed
  int ShownCount() const { return currShowCount_; }
  void OnCreated() override { Hide(); }

 private:
  void ShowShadow(bool isShow) { shadow_->object.SetActive(isShow); }
  ChipUI& Chip(int index);
  Data data_;
  int currShowCount_ = 0;
  std::vector<Ref<ChipUI>> chipList_;  // the lowest one first
  ManagedTween tweenSet_;
  Ref<Widget> shadow_;
  FIELDS(StageChipSet, Component, shadow_)
};

class ChipManager : public Singleton<ChipManager> {
 public:
  static constexpr int64_t MaxChipMoney = 100'000'000'000'000;
  using ChipCount = std::vector<std::pair<int64_t /*unit*/, int>>;

  // At most five units, the largest first: small change that would need too many chips is left out.
  static ChipCount GetChipCount(int64_t money);

  void Initialize();
  void SetGameStart() { Initialize(); }
  void ThrowBettingChip(int64_t money, int playerIndex, bool showAnimation);
  void RefreshChip(bool isShowAnimation);  // what was thrown goes onto the stacks
  void ShowChipSet(int64_t money, bool isShowAnimation);
  void AllChipToPlayer(int playerClientIndex);
  int64_t TotalMoney() const { return totalMoney_; }
  Vec2 GetPlayerPos(int index) const { return PositionOf(*chipPlayerPos_.at(index)); }  // of a seat's chips
  Vec2 GetTargetPos() const { return PositionOf(*centerPos_); }
  void AwakeEx() override;

 private:
  Vec2 RandPos() const;
  Vec2 PositionOf(const Object& anchor) const;
  int64_t totalMoney_ = 0;
  float stackSpace_ = 80;
  RecycleMono::Manager objectPool_;
  std::vector<Ref<Object>> chipPlayerPos_;  // where a seat's chips start, and where it gets them
  Ref<Object> centerPos_;
  std::vector<Ref<ChipUI>> chipThrowList_;
  std::vector<Ref<StageChipSet>> chipSetList_;  // one for each unit, the largest first
  FIELDS(ChipManager, Component, stackSpace_, objectPool_, chipPlayerPos_, centerPos_)
};

struct XitoChipSpriteHolder {
  static std::string GetSprite(int64_t unit);  // "img_chip_10k"; of 10^15 and more, as of no unit, that of 1
};

}  // namespace plazio
