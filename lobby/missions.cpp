#include "lobby/missions.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "lobby/lobby_scene.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MissonDailyItem)
COMPONENT(PopupMission)
COMPONENT(LobbyMission)

using Common::PlazioMissionInfo;

namespace {

using enum LobbyMission::MissionStatus;
constexpr int longTermMissionType = 2;  // PlazioMissionInfo::type of the long-term missions

struct MissionLook {
  const char *textKey, *picture;
};
constexpr MissionLook looksByRequirementType[] = {{"@M_None", "i-mission"},
                                                  {"@M_WIN_IN_ANY_GAME", "i-trophy"},
                                                  {"@M_PLAY_IN_ANY_GAME", "i-mission"},
                                                  {"@M_EXCHANGE_GOLD", "i-shop"},
                                                  {"@M_WATCH_VIDEO_ADS", "i-video"},
                                                  {"@M_LEVEL_UP", "i-trophy"},
                                                  {"@M_OWN_GOLD", "i-safe"},
                                                  {"@M_WIN_IN_CHANNEL_STREET", "i-trophy"},
                                                  {"@M_WIN_IN_CHANNEL_FREE", "i-trophy"},
                                                  {"@M_WIN_IN_CHANNEL_AMA", "i-trophy"},
                                                  {"@M_WIN_IN_CHANNEL_PRO", "i-trophy"},
                                                  {"@M_WIN_IN_CHANNEL_OPEN", "i-trophy"},
                                                  {"@M_WIN_IN_CHANNEL_ANY", "i-trophy"},
                                                  {"@M_SENDING_GIFT", "i-gift"},
                                                  {"@M_RECEIVING_GIFT", "i-gift"},
                                                  {"@M_MAKING_FRIEND", "i-friends"},
                                                  {"@M_TUVO_WIN_3_CHI", "emblem-maubinh"},
                                                  {"@M_TUVO_HAVE_ACE", "emblem-maubinh"},
                                                  {"@M_TUVO_MAUBINH", "emblem-maubinh"},
                                                  {"@M_KIMBO_WIN_FIRST_PLACE", "emblem-rummy"},
                                                  {"@M_KIMBO_STEALING_CARD", "emblem-rummy"},
                                                  {"@M_KIMBO_LESS_THAN_10_POINTS", "emblem-rummy"},
                                                  {"@M_XITO_IN_5_CARDS_MODE", "emblem-xito"},
                                                  {"@M_XITO_WIN_IN_7_CARDS_MODE", "emblem-xito"},
                                                  {"@M_XITO_ALL_IN", "emblem-xito"},
                                                  {"@M_TIENLEN_WIN_GAME_WITH_3_SPADE", "emblem-tienlen"},
                                                  {"@M_TIENLEN_BOOM", "emblem-tienlen"},
                                                  {"@M_TIENLEN_WIN_FIRST_PLACE", "emblem-tienlen"}};

const MissionLook& LookOf(const PlazioMissionInfo& mission) {
  const auto type = static_cast<size_t>(mission.requirement_type());
  return looksByRequirementType[type < std::size(looksByRequirementType) ? type : 0];
}

bool IsShownAsFinished(const PlazioMissionInfo& mission) {
  return mission.is_max_level() || mission.status() == MISSION_STATUS_BONUS_CLAIMED;
}
bool IsShownAsClaimable(const PlazioMissionInfo& mission) {
  return !IsShownAsFinished(mission) && mission.status() == MISSION_STATUS_COMPLETED;
}

std::string TextOf(const PlazioMissionInfo& mission) {
  const std::string text = Translate(LookOf(mission).textKey);
  if (mission.parameters_size() < 2) return Format(text, ToMoneyString(mission.requirement_value()));
  return Format(text, mission.parameters(0), mission.parameters(1));
}

}  // namespace

std::string MoneyString2(int64_t value) {
  if (value <= -1'000'000 || value >= 1'000'000) return ToCommaString(value / 1'000'000) + "M";
  if (value <= -1'000 || value >= 1'000) return ToCommaString(value / 1'000) + "K";
  return ToCommaString(value);
}

// ---- row -------------------------------------------------------------------------------------------
void MissonDailyItem::Set(const PlazioMissionInfo& info) {
  idMission_ = info.id();
  icon_->picture = LookOf(info).picture;
  const bool isEmblem = icon_->picture.starts_with("emblem");
  icon_->colour = isEmblem ? Colour{} : Colour{0xe8, 0xc0, 0x7a};
  icon_->object.scale = isEmblem ? Vec3{0.46f, 0.46f, 1} : Vec3{0.9f, 0.9f, 1};  // emblems are larger pictures
  ContentMisstion_->text = TextOf(info);
  RewardMisson_->text = ToMoneyString(info.reward_gold());

  const int64_t target = info.requirement_value();
  const int64_t progress = info.is_max_level() ? target : info.progress();
  TxtProgressMission_->text = MoneyString2(progress) + "/" + MoneyString2(target);
  ProgressMission_->value = target > 0 ? float(progress) / float(target) : 0;
  const bool isFinished = IsShownAsFinished(info);
  const bool isClaimable = IsShownAsClaimable(info);
  ProgressMission_->object.FindDescendant("fill")->Get<Sprite>()->picture = isClaimable ? "bar-green" : "bar-gold";
  complete_->SetActive(isFinished);
  BtnClaim_->object.SetActive(!isFinished);
  BtnClaim_->Enable(isClaimable);
  BtnClaim_->ChangeButtonText(Translate(isClaimable ? "@Ui_Collect" : "@Ui_InProgress"));
}

void MissonDailyItem::BtnClaim() { LobbyMission::Instance()->RequestClaim(idMission_); }

// ---- popup -----------------------------------------------------------------------------------------
void PopupMission::OnActive() {
  tabs_->RegisterCallback([this](int tab) { SwitchTab(tab); });
}

void PopupMission::ShowPopupMission(const Common::LoadPlazioMissionResponse& missions) {
  constexpr int secondsPerDay = 86'400;
  const auto secondsAfterMidnightUtc = missions.time_daily_quest_reset() % secondsPerDay;
  const auto resetAt = MakeDateTime(secondsAfterMidnightUtc * 1000, vietnamOffsetHours);
  const auto minutesAfterMidnight =
      std::chrono::floor<std::chrono::minutes>(resetAt) - std::chrono::floor<std::chrono::days>(resetAt);
  timeEndDaily_ = TwoDigits(minutesAfterMidnight.count() / 60) + ":" + TwoDigits(minutesAfterMidnight.count() % 60);
  tabs_->OnBtnClick(Daily);
}

void PopupMission::SwitchTab(int tab) {
  CheckNotifyClaim();
  infiniteList_->InitTableView(LobbyMission::Instance()->MissionsToShow(tab));
  txtContentClaimAll_->text =
      tab == Daily ? Format(Translate("@Mission_ContentClaimAll"), timeEndDaily_) : Translate("@Ui_LongTermHint");
}

void PopupMission::CheckNotifyClaim() {
  auto missions = LobbyMission::Instance();
  NotifyDaily_->SetActive(missions->CountClaimable(Daily) > 0);
  NotifyLegacy_->SetActive(missions->CountClaimable(LongTerm) > 0);
  GoClaimAll_->Enable(missions->CountClaimable(tabs_->GetSelectIndex()) > 0);
}

void PopupMission::BtnClaimAll() { LobbyMission::Instance()->RequestAllClaim(tabs_->GetSelectIndex()); }

void PopupMission::BtnClose() {
  LobbyMission::Instance()->CheckNumberMissionComplete();
  LobbySceneManager::friendRankingReloadRequested();
  Hide();
}

// ---- requests --------------------------------------------------------------------------------------
void LobbyMission::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyMission::OpenMissionsPopup));
}

void LobbyMission::RequestNotify() {
  Logger::Warning("===========> RequestNotify");
  BrovikNetworkSender::Send(Common::GetCompletePlazioMissionCountRequest());
}

void LobbyMission::CheckNumberMissionComplete() {
  MyInfo::Instance().checkMissionCount = CountClaimable(PopupMission::Daily) + CountClaimable(PopupMission::LongTerm);
  MyInfo::Instance().changed();
}

void LobbyMission::LoadMissionRequest() {
  Logger::Warning("===========> LoadMissionRequest");
  Common::LoadPlazioMissionRequest request;
  request.set_load_mission_daily(true);
  request.set_load_mission_legacy(true);
  SendWithBusyOverlay<Common::LoadPlazioMissionResponse>(*this, request);
}

void LobbyMission::OpenMissionsPopup(const Common::LoadPlazioMissionResponse& reply) {
  data_ = reply;
  FacebookTrackingManager::LogPlazioEvent("Open Mission Page", ToString(reply.load_mission_daily()));
  auto* popup = PopupUtil::FindPopup<PopupMission>();
  if (!popup) popup = PopupUtil::ShowPopup<PopupMission>();
  if (popup) popup->ShowPopupMission(data_);
}

const google::protobuf::RepeatedPtrField<PlazioMissionInfo>& LobbyMission::MissionsOf(int tab) const {
  return tab == PopupMission::LongTerm ? data_.missionlegacy() : data_.missiondaily();
}

std::vector<PlazioMissionInfo> LobbyMission::MissionsToShow(int tab) const {
  std::vector<PlazioMissionInfo> list(MissionsOf(tab).begin(), MissionsOf(tab).end());
  std::erase_if(list, [](auto& mission) {
    const bool hasStatusToShow =
        mission.status() >= MISSION_STATUS_IN_PROGRESS && mission.status() <= MISSION_STATUS_BONUS_CLAIMED;
    return !mission.is_max_level() && !hasStatusToShow;
  });
  auto sortKey = [](const PlazioMissionInfo& mission) {  // false comes before true
    return std::tuple(IsShownAsFinished(mission), !IsShownAsClaimable(mission), mission.order());
  };
  std::ranges::stable_sort(list, {}, sortKey);
  return list;
}

// Unlike IsShownAsClaimable(), includes missions at their highest level, because ClaimAll() claims these, too.
int LobbyMission::CountClaimable(int tab) const {
  return static_cast<int>(
      std::ranges::count(MissionsOf(tab), int(MISSION_STATUS_COMPLETED), &PlazioMissionInfo::status));
}

void LobbyMission::Update(const PlazioMissionInfo& claimed, const PlazioMissionInfo& next, bool isClaimed) {
  const bool hasNextLevel = next.id() != 0;
  if (!hasNextLevel && !isClaimed) return;  // the mission has not changed
  const PlazioMissionInfo& newState = hasNextLevel ? next : claimed;
  if (!newState.id()) return;  // the reply contained no mission
  const bool isLongTerm = newState.type() == longTermMissionType;
  for (auto& mission : isLongTerm ? *data_.mutable_missionlegacy() : *data_.mutable_missiondaily()) {
    if (mission.id() != newState.id()) continue;
    mission.set_requirement_value(newState.requirement_value());
    mission.set_progress(newState.progress());
    mission.set_status(newState.status());
    mission.set_reward_gold(newState.reward_gold());
    mission.set_requirement_type(newState.requirement_type());
  }
}

Routine LobbyMission::ReloadMissions() {
  co_await WaitUntilReconnected();
  if (PopupUtil::FindPopup<PopupMission>()) {
    LoadMissionRequest();
  } else {
    RequestNotify();
  }
}

static void UpdateCurrencyFrom(const Common::UserCurrencyInfoReply& currency) {
  if (currency.has_user_currency_info()) UpdateCurrency(currency.user_currency_info());
}

template <class Reply> PendingReply<Reply> LobbyMission::SendClaimRequest(const Message& request) {
  const std::function<void()> reload = WhileAlive([this] { Start(ReloadMissions()); });
  return Ask<Reply>(request).OnLost(reload).OnReplyAfterCancel([reload](auto& lateReply) {
    UpdateCurrencyFrom(lateReply.currency_info());
    reload();
  });
}

Routine LobbyMission::Claim(int idMission) {
  Common::ClaimPlazioMissionBonusRequest request;
  request.set_id(idMission);
  const auto receivedReply = co_await SendClaimRequest<Common::ClaimPlazioMissionBonusResponse>(request);
  if (!receivedReply) co_return;
  const auto& reply = *receivedReply;
  const bool isClaimed = reply.result() == Common::RET_OK;
  Update(reply.claimed_mission(), reply.next_mission(), isClaimed);
  const int64_t gold = reply.has_claimed_mission() ? reply.claimed_mission().reward_gold() : reply.received_gold();
  Finish(isClaimed, gold, reply.currency_info());
}

Routine LobbyMission::ClaimAll(int tab) {
  Common::ClaimMultiPlazioMissionBonusRequest request;
  for (auto& mission : MissionsOf(tab)) {
    if (mission.status() == MISSION_STATUS_COMPLETED) request.add_ids(mission.id());
  }
  const auto receivedReply = co_await SendClaimRequest<Common::ClaimMultiPlazioMissionBonusResponse>(request);
  if (!receivedReply) co_return;
  const auto& reply = *receivedReply;
  int64_t gold = 0;
  for (int i = 0; i < std::min(reply.claimed_missions_size(), reply.result_size()); ++i) {
    const bool isClaimed = reply.result(i) == Common::RET_OK;
    const bool hasNextLevel = i < reply.next_missions_size();
    if (isClaimed) gold = SaturatingAdd(gold, reply.claimed_missions(i).reward_gold());
    Update(reply.claimed_missions(i), hasNextLevel ? reply.next_missions(i) : PlazioMissionInfo(), isClaimed);
  }
  const bool isAnyClaimed = std::ranges::count(reply.result(), Common::RET_OK) > 0;
  if (reply.claimed_missions().empty()) gold = reply.received_gold();
  Finish(isAnyClaimed, gold, reply.currency_info());
}

void LobbyMission::Finish(bool isClaimed, int64_t gold, const Common::UserCurrencyInfoReply& currency) {
  if (auto* popup = PopupUtil::FindPopup<PopupMission>()) popup->Refresh();
  if (isClaimed) {
    PopupUtil::ShowMessagePopup(Translate("@Mission_TiltePopupReciverGold"),
                                Format(Translate("@Mission_ContentPopupReciverGold"), ToMoneyString(gold)),
                                Translate("@Popup_Close"), /*onOK=*/nullptr);
  } else {
    PopupUtil::ShowErrorAlert();
    Start(ReloadMissions());  // the missions shown may be from yesterday
  }
  UpdateCurrencyFrom(currency);
}

}  // namespace plazio
