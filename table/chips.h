// Betting chips: those that players throw into the pot, and the stacks that show the total.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

// Starts tweens that can be stopped together. They continue if the ManagedTween is destroyed. Times are in seconds.
// Positions are relative to the parent object.
class ManagedTween {
 public:
  Tween Position(Object& obj, Vec2 targetPos, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Alpha(Object& obj, float targetAlpha, float time, float delay = 0, std::function<void()> endCallback = {});
  void Stop();  // stops all of these tweens, without calling their endCallback

  // ---- not used by the app
  Tween Scale(Object& obj, Vec2 targetScale, float time, float delay = 0, std::function<void()> endCallback = {});
  Tween Width(Widget& widget, float targetWidth, float time, float delay = 0, std::function<void()> endCallback = {});

 private:
  Tween Add(Tween tween, float delay, std::function<void()> endCallback);
  std::vector<Tween> tweenList_;
};

// A chip. Its value in gold is called its unit, and is a power of ten.
class ChipUI : public RecycleMono {
 public:
  Ease ThrowChipAnimationCurve;
  Ease ReceiveChipAnimationCurve;  // used by MoveFadeOut

  void Show(int64_t unit, int baseDepth);
  void Show() { SetAlpha(1); }  // also stops a running animation
  void Hide() { SetAlpha(0); }  // also stops a running animation; the chip does not return to the pool
  void SetDepth(int baseDepth) {
    maxDepth = baseDepth;
    Face().depth = baseDepth;
  }
  void BringToFront();  // above all chips on the table; maxDepth stays the same
  void FadeIn(int64_t unit, int baseDepth, float seconds);
  void FadeIn(float seconds, float delaySeconds);
  void FadeOut(float seconds, float delaySeconds);  // the chip does not return to the pool
  // The chip flies to the target in front of all others, and stays at the target.
  void Throw(int64_t unit, int baseDepth, Vec2 startPos, Vec2 targetPos);
  void MoveFadeOut(Vec2 targetPos, float moveSeconds);  // fades out on the way, and returns the chip to the pool
  void EndUse() override;

 private:
  Widget& Face() { return *object.Get<Widget>(); }
  void SetAlpha(float alpha);
  ManagedTween tweenSet_;
  FIELDS(ChipUI, RecycleMono, ThrowChipAnimationCurve, ReceiveChipAnimationCurve)
};

// A stack of chips of the same unit.
class StageChipSet : public Component {
 public:
  struct Data {
    int64_t money = 1;  // the chips' unit
    Vec2 position;
    int baseDepth = 0;  // depth of the lowest chip
  };

  void Set(const Data& data);                    // call it before ShowChipSet, since existing chips keep their unit
  int64_t Money() const { return data_.money; }  // the unit of the chips, not the value of the stack
  void ShowChipSet(int showCount, bool isShowAnimation);  // shows this many chips and hides the others
  void MoveStackTo(Vec2 position, float seconds);
  void MoveFadeOut(Vec2 target, float moveSeconds);  // the hidden stack stays at the target until Reset
  void Reset();                                      // hides the stack and undoes the movement of MoveFadeOut
  void Hide();
  int GetCount() const { return static_cast<int>(chipList_.size()); }  // includes hidden chips
  int ShownCount() const { return currShowCount_; }
  void OnCreated() override { Hide(); }

 private:
  void ShowShadow(bool isShow) { shadow_->object.SetActive(isShow); }
  ChipUI& Chip(int index);  // creates the chip if necessary
  Data data_;
  int currShowCount_ = 0;
  std::vector<Ref<ChipUI>> chipList_;  // the lowest chip is first
  ManagedTween tweenSet_;
  Ref<Widget> shadow_;
  FIELDS(StageChipSet, Component, shadow_)
};

// The chips in the centre of the table. Seats are numbered by PlayerCanvasUI::clientIndex.
class ChipManager : public Singleton<ChipManager> {
 public:
  static constexpr int64_t MaxChipMoney = 100'000'000'000'000;  // the largest unit
  using ChipCount = std::vector<std::pair<int64_t /*unit*/, int /*count*/>>;

  // Returns the number of chips of each unit, the largest unit first. The third unit may have at most three chips, the
  // fourth two, and the fifth one. A unit that needs more ends the list, so the chips can be worth less than `money`.
  static ChipCount GetChipCount(int64_t money);

  void Initialize();  // removes all chips
  void SetGameStart() { Initialize(); }
  // Throws chips for this amount into the pot, and adds the amount to TotalMoney.
  void ThrowBettingChip(int64_t money, int playerClientIndex, bool showAnimation);
  void RefreshChip(bool isShowAnimation);                 // replaces the thrown chips by stacks
  void ShowChipSet(int64_t money, bool isShowAnimation);  // sets TotalMoney and shows it as stacks
  void AllChipToPlayer(int playerClientIndex);            // moves the stacks to the winner; TotalMoney stays the same
  int64_t TotalMoney() const { return totalMoney_; }
  // The positions of a seat's chips and of the pot's centre, relative to this object.
  Vec2 GetPlayerPos(int clientIndex) const { return PositionInChipManager(*chipPlayerPos_.at(clientIndex)); }
  Vec2 GetTargetPos() const { return PositionInChipManager(*centerPos_); }
  void AwakeEx() override;

 private:
  Vec2 RandomPositionInPot() const;
  Vec2 PositionInChipManager(const Object& anchor) const;
  int64_t totalMoney_ = 0;
  float stackSpace_ = 80;
  RecycleMono::Manager objectPool_;         // recycles thrown chips; the stacks create their own
  std::vector<Ref<Object>> chipPlayerPos_;  // for each seat: where bets start and winnings end
  Ref<Object> centerPos_;
  std::vector<Ref<ChipUI>> chipThrowList_;      // thrown since the last RefreshChip
  std::vector<Ref<StageChipSet>> chipSetList_;  // one for each unit, the largest first
  FIELDS(ChipManager, Component, stackSpace_, objectPool_, chipPlayerPos_, centerPos_)
};

struct XitoChipSpriteHolder {
  // Returns the name of a unit's picture, such as "img_chip_10k". Numbers that are not a power of ten, or are above
  // 10^14, get the picture of 1.
  static std::string GetSprite(int64_t unit);
};

}  // namespace plazio
