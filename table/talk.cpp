#include "table/talk.h"

#include "core/localizing.h"
#include "core/remote_config.h"
#include "core/sound_manager.h"
#include "protocol/PlazioGameProto.pb.h"
#include "table/room_network_manager.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(SeatTalk)
COMPONENT(BubbleManager)
COMPONENT(TalkPanel)

namespace {

std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

const std::vector<int>& FramesOf(int emoticon) {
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

struct Feeling {
  int frames, loops;
  Seconds frameTime;
  const char* sound;
  Vec2 offset;
};
constexpr Feeling feelings[] = {{7, 1, 0.07s, "emo_Heart", {0, 0}}, {4, 4, 0.05s, "emo_hammer", {20, 0}},
                                {4, 4, 0.07s, "emo_clap", {0, 0}},  {10, 1, 0.1s, "emo_spray", {25, -30}},
                                {9, 1, 0.11s, "emo_beer", {0, 0}},  {9, 1, 0.07s, "emo_bucket", {20, 0}}};

}  // namespace

// ---- over a seat --------------------------------------------------------------------------------
void SeatTalk::Hide() {
  running_.Stop();
  bubble_->object.SetActive(false);
  emoticon_->object.SetActive(false);
}

void SeatTalk::ShowTalkMessage(const std::string& message) {
  Hide();
  text_->text = message.empty() ? "..." : Typed(message);
  bubble_->object.SetActive(true);
  bubble_->size = {std::max(text_->Measure().x + 28, 47.f), 40};
  SoundManager::PlaySound("e_Chat");
  running_ = Start(RunTalk());
}

Routine SeatTalk::RunTalk() {
  co_await 3s;
  bubble_->object.SetActive(false);
}

void SeatTalk::ShowEmoticon(int emoticon) {
  Hide();
  if (FramesOf(emoticon).empty()) return;
  SoundManager::PlaySound("QN_Emotion");
  running_ = Start(RunEmoticon(emoticon));
}

Routine SeatTalk::RunEmoticon(int emoticon) {
  emoticon_->object.SetActive(true);
  for (int pass = 0; pass < 2; ++pass) {
    for (int frame : FramesOf(emoticon)) {
      emoticon_->picture = "ani_emo" + TwoDigits(emoticon) + "_" + std::to_string(frame);
      co_await 0.13s;
    }
  }
  emoticon_->object.SetActive(false);
}

// ---- from seat to seat --------------------------------------------------------------------------
void BubbleManager::ShowExpressFeeling(Vec2 from, Vec2 to, int feeling) {
  if (feeling < 1 || feeling > static_cast<int>(std::size(feelings))) return;
  Sprite& sprite = NewObject(object).Add<Sprite>();
  sprite.object.position = from;
  sprite.picture = "ani_mo" + TwoDigits(feeling) + "_01";
  Start(Fly(sprite, to + feelings[feeling - 1].offset, feeling));
}

Routine BubbleManager::Fly(Ref<Sprite> sprite, Vec2 to, int feeling) {
  const Feeling& how = feelings[feeling - 1];
  SoundManager::PlaySound("emo_move");
  sprite->alpha = 0;
  sprite->FadeTo(1, 0.5s);
  co_await sprite->MoveTo(to, 0.5s);
  for (int loop = 0; loop < how.loops; ++loop) {
    SoundManager::PlaySound(how.sound);
    for (int frame = 1; frame <= how.frames; ++frame) {
      sprite->picture = "ani_mo" + TwoDigits(feeling) + "_" + TwoDigits(frame);
      co_await how.frameTime;
    }
  }
  co_await sprite->FadeTo(0, 0.5s);
  sprite->object.Destroy();
}

Routine BubbleManager::WatchTime() {
  for (;;) {
    co_await 3h;
    NoticeManager::Instance()->ShowNotice<NoticeZelto>(Translate("@Xito_PlayOver3Hour") + "\n" +
                                                       Translate("@Xito_OverPlayMessage"));
  }
}

// ---- what the player says -----------------------------------------------------------------------
void TalkPanel::OnActive() {
  Listen(chat_->clicked, &TalkPanel::OnBtnChat);
  Listen(emote_->clicked, &TalkPanel::OnBtnEmote);
  Listen(send_->clicked, &TalkPanel::OnSubmit);
  Listen(input_->submitted, &TalkPanel::OnSubmit);
  line_->SetActive(false);
  emoticons_->SetActive(false);
  int emoticon = 0;
  emoticons_->EachBelow<Button>([&](Button& button) {
    Listen(button.clicked.Add([self = Ref(*this), number = ++emoticon] {
      if (self) self->SendEmoticon(number);
    }));
  });
}

void TalkPanel::OnBtnChat() {
  emoticons_->SetActive(false);
  line_->SetActive(!line_->IsActiveSelf());
  if (line_->IsActiveSelf()) input_->Focus();
}

void TalkPanel::OnBtnEmote() {
  line_->SetActive(false);
  emoticons_->SetActive(!emoticons_->IsActiveSelf());
}

void TalkPanel::SendEmoticon(int emoticon) {
  emoticons_->SetActive(false);
  Common::EmoticonToS message;
  message.set_emoticon_type(emoticon);
  RoomNetworkManager::Current()->SendMessage(message);
}

void TalkPanel::OnSubmit() {
  if (input_->value.empty()) return;
  Common::ChatMessageToS message;
  message.set_message(QuenvarConfigData::Instance().CheckForbiddenWords(input_->value));
  input_->value.clear();
  line_->SetActive(false);
  RoomNetworkManager::Current()->SendMessage(message);
}

}  // namespace plazio
