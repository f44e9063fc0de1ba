#include "table/player_ui.h"

#include "core/money.h"
#include "core/sound_manager.h"
#include "core/text_marks.h"

namespace plazio {

COMPONENT(PlayerUI)

void PlayerUI::OnCreated() { Reset(); }

void PlayerUI::Reset() {
  StopTimer();
  HideMoney();
  serverIndex = -1;
  player = {};
  group_->SetActive(false);
}

void PlayerUI::SitDown(const Data& data) {
  player = data;
  serverIndex = data.seatIndex;
  group_->SetActive(true);
  nickname_->text = Typed(data.nickname);
  SetGameMoney(data.gameMoney);
  photo_->SetInfo(ProfilePhotoInfo{data.sex, data.photoPath});
  ShowExitReserve(data.isExitReserve);
  ShowDisconnect(data.isDisconnect);
  ShowHost(false);
  ShowWait(data.state == PlayerState::WAITER);
}

void PlayerUI::SetGameMoney(int64_t money) {
  player.gameMoney = money;
  gold_->text = ToMoneyString(money);
}

void PlayerUI::ShowDisconnect(bool isShow) { photo_->object.Get<Photo>()->alpha = isShow ? 0.5f : 1; }

// ---- money that flies ---------------------------------------------------------------------------
void PlayerUI::ShowMoney(int64_t change) {
  HideMoney();
  const std::string text = (change > 0 ? "+" : "") + ToCommaString(change);
  std::vector<Sprite*> glyphs;
  float width = 0;
  for (char letter : text) {
    const std::string name = letter == '+'   ? "plus"
                             : letter == '-' ? "minus"
                             : letter == ',' ? "comma"
                                             : std::string(1, letter);
    Sprite& glyph = NewObject(*money_).Add<Sprite>();
    glyph.picture = (change > 0 ? "win_" : "lose_") + name;
    width += glyph.Extent().x - 4;
    glyphs.push_back(&glyph);
  }
  float x = -width / 2;
  for (size_t i = 0; i < glyphs.size(); ++i) {
    const Vec2 size = glyphs[i]->Extent();
    glyphs[i]->object.position = {x + (size.x - 4) / 2, text[i] == ',' ? -4.f : 0.f};
    x += size.x - 4;
    glyphs[i]->Jump(glyphs[i]->object.position, 10, 0.26s).After(i * 0.1s);
  }
}

void PlayerUI::HideMoney() {
  while (!money_->Children().empty()) money_->Children().front()->DestroyNow();
}

// ---- time ---------------------------------------------------------------------------------------
void PlayerUI::StartTimer(float maxTime, float flowTime, std::function<void()> endCallback) {
  timer_.Stop();
  timer_ = Start(RunTimer(maxTime, flowTime, std::move(endCallback)));
}

void PlayerUI::StopTimer() {
  timer_.Stop();
  timerGauge_->object.SetActive(false);
}

Routine PlayerUI::RunTimer(float maxTime, float flowTime, std::function<void()> endCallback) {
  const double start = Now() - flowTime;
  int ticks = 5;
  timerGauge_->object.SetActive(true);
  for (double passed = flowTime; passed <= maxTime; passed = Now() - start) {
    const int remaining = static_cast<int>(maxTime - passed);
    timerGauge_->amount = static_cast<float>(1 - passed / maxTime);
    timerGauge_->picture = remaining < 5 ? "turn-arc-late" : "turn-arc";
    if (remaining < ticks) {
      ticks = remaining;
      SoundManager::PlaySound("e_Timer");
    }
    co_await NextFrame();
  }
  timerGauge_->object.SetActive(false);
  if (endCallback) endCallback();
}

}  // namespace plazio
