#include "table/bubbles.h"

#include "core/sound_manager.h"
#include "core/times.h"
#include "table/feelings.h"

namespace plazio {

COMPONENT(BubbleParent)
COMPONENT(Bubble_TalkMessage)
COMPONENT(Bubble_Emoticon)
COMPONENT(BubbleManager)

// ---- a bubble -----------------------------------------------------------------------------------
void BubbleParent::OnActive() {
  if (Button* button = object.GetInTree<Button>()) ListenUntilInactive(button->clicked, &BubbleParent::Hide);
}

void BubbleParent::Show(Routine routine) {
  showRoutine_.Stop();
  object.SetActive(true);
  showRoutine_ = Start(std::move(routine));
}

void BubbleParent::Hide() {
  showRoutine_.Stop();
  object.SetActive(false);
}

void WriteInBubble(const std::string& message, Label& text, Sprite& bubble) {
  constexpr float minWidth = 47;
  constexpr Vec2 totalPadding{28, 15};  // on both sides of the text together
  text.text = message.empty() ? "..." : PlayerText(message).EscapedForMarkup();
  const Vec2 textSize = text.MeasureText();
  bubble.size = {std::max(textSize.x + totalPadding.x, minWidth), textSize.y + totalPadding.y};
  const Vec2 toCentre = Vec2{0.5f, 0.5f} - bubble.pivot;
  constexpr float textOffsetY = 1;
  text.object.position = {toCentre.x * bubble.size.x, toCentre.y * bubble.size.y + textOffsetY};
}

void Bubble_TalkMessage::Show(const std::string& message) {
  WriteInBubble(message, *text_, *bubbleBG_);
  SoundManager::PlaySound("e_Chat");
  BubbleParent::Show(HideAfterDelay());
}

void Bubble_TalkMessage::MoveBesideAvatar(Vec2 avatar) {
  const float inwards = avatar.x < 0 ? 1 : -1;
  const bool opensDownwards = avatar.y > Screen::current->VisibleSize().y / 4;  // in the upper quarter
  object.position = avatar + Vec2{56 * inwards, opensDownwards ? -48.f : 56.f};
  bubbleBG_->pivot = {inwards > 0 ? 0.f : 1.f, opensDownwards ? 1.f : 0.f};
}

Routine Bubble_TalkMessage::HideAfterDelay() {
  co_await 3s;
  object.SetActive(false);
}

// ---- emoticons ----------------------------------------------------------------------------------
// Returns the numbers of the pictures in the order of the animation; empty if there is no such emoticon.
static const std::vector<int>& FramesOf(int emoticon) {
  static const std::vector<int> frames[] = {{},
                                            {1, 2, 3, 4, 3, 4, 4, 4},
                                            {1, 2, 3, 4, 5, 6, 5, 5, 5},
                                            {1, 2, 3, 4, 5, 4, 5, 5, 5},
                                            {1, 2, 3, 4, 5, 4, 5, 5, 5},
                                            {1, 2, 3, 4, 5, 6},
                                            {1, 2, 3, 4, 5, 6, 7},
                                            {1, 2, 3, 4, 5, 4, 5, 5, 5},
                                            {1, 2, 3, 4, 5, 6},
                                            {1, 2, 3, 4, 5, 6, 5, 5, 5},
                                            {1, 2, 3, 4, 5, 4, 5, 5, 5},
                                            {1, 2, 1, 3, 4, 5, 6, 7},
                                            {1, 2, 1, 3, 4, 5, 4, 5, 5, 5}};
  return frames[emoticon >= 1 && emoticon <= 12 ? emoticon : 0];
}

void Bubble_Emoticon::ShowAnimationView(int emoticon, float size) {
  if (FramesOf(emoticon).empty()) return Hide();
  SoundManager::PlaySound("QN_Emotion");
  Show(Play(emoticon));
  object.scale = {size / 2, size / 2, 1};
  ScaleTo(size, 0.2s).With(OutBack);
}

Routine Bubble_Emoticon::Play(int emoticon) {
  for (int pass = 0; pass < 2; ++pass) {
    for (int frame : FramesOf(emoticon)) {
      emoticon_->picture = "ani_emo" + TwoDigits(emoticon) + "_" + std::to_string(frame);
      co_await 0.13s;
    }
  }
  object.SetActive(false);
}

// ---- all seats ----------------------------------------------------------------------------------
template <class Bubble>
Bubble& BubbleManager::MoveOrCreateBubble(BubblesByScreenSeat<Bubble>& bubbles, const PlayerCanvasUI& player,
                                          const char* templateName) {
  Ref<Bubble>& bubble = bubbles[player.clientIndex];
  if (!bubble) bubble = CopyTree(Templates::current->Get(templateName), object).Get<Bubble>();
  bubble->object.position = player.AvatarPositionOnTable();
  bubble->object.SetSiblingIndex(static_cast<int>(object.Children().size()) - 1);  // the newest bubble lies on top
  return *bubble;
}

void BubbleManager::ShowTalkMessage(const PlayerCanvasUI& player, const std::string& message) {
  auto& bubble = MoveOrCreateBubble(playerTalkMessage_, player, "TalkBubble");
  bubble.MoveBesideAvatar(player.AvatarPositionOnTable());
  // The local player's bubble covers some of their cards, so taps have to go through it.
  bubble.object.GetInTree<Button>()->enabled = !player.IsUser();
  bubble.Show(message);
}

void BubbleManager::ShowEmoticon(const PlayerCanvasUI& player, int emoticon) {
  // The local player's emoticon has to fit between the edge of the screen and the name.
  const float size = player.IsUser() ? 0.68f : 1;
  MoveOrCreateBubble(playerEmoticon_, player, "EmoticonBubble").ShowAnimationView(emoticon, size);
}

void BubbleManager::ShowExpressFeeling(const PlayerCanvasUI& from, const PlayerCanvasUI& to, int feeling) {
  ThrowFeeling(*this, from.AvatarPositionOnTable(), to.AvatarPositionOnTable(), feeling);
}

void BubbleManager::Hide(const PlayerCanvasUI& player) {
  if (auto talk = playerTalkMessage_[player.clientIndex]) talk->Hide();
  if (auto emoticon = playerEmoticon_[player.clientIndex]) emoticon->Hide();
}

}  // namespace plazio
