#include "lobby/user_info.h"

#include "core/grades.h"
#include "core/localizing.h"
#include "core/money.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(LobbyUserInfoUI)

void LobbyUserInfoUI::OnActive() {
  Listen(goldCharge_->clicked, &LobbyUserInfoUI::OnBtnGoldCharge);
  if (auto* known = MyInfo::Instance().GetUserInfo()) SetUserInfo(*known);  // back from a table
}

void LobbyUserInfoUI::SetUserInfo(const Common::UserInfo& info) {
  isInitialized_ = true;
  profilePhoto_->SetInfo(ProfilePhotoInfo{info.sex(), info.photo_path()});
  ShowLevel(info.level());
  OnUpdateVip(info.curent_vip_level());
  UpdateUserCurrencyInfo();
}

void LobbyUserInfoUI::UpdateUserCurrencyInfo() { goldText_->text = ToMoneyString(MyInfo::Instance().GameMoney()); }

void LobbyUserInfoUI::ShowLevel(float level) {
  levelIcon_->picture = "Img_GradeB_" + std::to_string(ConvertLevelToGrade(level));
  levelText_->text = Format("LV. {0}", static_cast<int>(level));
  levelGauge_->value = level - std::floor(level);
}

void LobbyUserInfoUI::OnUpdateVip(int currentVip) {
  vipIcon_->SetActive(currentVip >= 1 && currentVip <= 3);
  vipText_->text = Format("VIP {0}", currentVip);
}

void LobbyUserInfoUI::OnBtnGoldCharge() { LobbySceneManager::ShowNotice(Translate("@Shop_Update_Mess")); }

}  // namespace plazio
