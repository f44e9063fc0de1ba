#include "session/popup_set_user_info.h"

#include "engine/content/texts.h"
#include "protocol/PlazioGameProto.pb.h"
#include "session/network.h"
#include "toolkit/indicator.h"
#include "toolkit/preferences.h"
#include "toolkit/server_info.h"

namespace plazio {

COMPONENT(PopupSetUserInfo)

void PopupSetUserInfo::OnActive() {
  Listen(name_->changed, &PopupSetUserInfo::CheckName);
  Listen(btnOK_->clicked, &PopupSetUserInfo::OnBtnOK);
  Listen(man_->clicked, &PopupSetUserInfo::ChooseMan);
  Listen(woman_->clicked, &PopupSetUserInfo::ChooseWoman);
  PlayerPrefs::Set("loginuserfirsttime", 1);
  Choose(false);
  CheckName();
}

void PopupSetUserInfo::Choose(bool isWoman) {
  isWoman_ = isWoman;
  man_->object.Get<Sprite>()->picture = isWoman ? "choice" : "choice-on";
  woman_->object.Get<Sprite>()->picture = isWoman ? "choice-on" : "choice";
}

void PopupSetUserInfo::CheckName() {
  const size_t letters = Letters(name_->value).size();
  btnOK_->SetState(letters < 2 || letters > 12 ? PopupButton::State::Disable : PopupButton::State::Normal);
}

void PopupSetUserInfo::OnBtnOK() {
  if (btnOK_->GetState() == PopupButton::State::Disable) return;
  Connector& line = BrovikCoreInspector::Instance()->connector;
  if (line.IsConnected()) {
    Indicator::Instance()->Show(0, true);
    Common::UpdateUserInfoToS request;
    request.set_nickname(name_->value);
    request.set_sex(isWoman_ ? 2 : 1);
    BrovikNetworkSender::Send(request);
    Hide();
  } else if (const BrovikServerData* server = BrovikServerInfo::SelectSessionServer()) {
    line.GetSession()->Connect(server->GetAddress(), server->port);  // the login after it opens the popup anew
    Hide();
  }
}

}  // namespace plazio
