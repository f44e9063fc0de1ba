#include "protocol/send_mode.h"

#include <algorithm>
#include <array>
#include <span>

#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {
namespace {

template <class... Types> const auto& DescriptorsOf() {
  static const std::array all{Types::descriptor()...};
  return all;
}

// SendMode::AfterPreviousReply is the default of these types. Only add a type if its reply repeats the sequence number.
// Otherwise, the next queued message would wait until the request times out.
std::span<const google::protobuf::Descriptor* const> TypesQueuedByDefault() {
  return DescriptorsOf<
      // The lobby
      Common::EnterAppReq, Common::EnterLobbyReq, Common::ExitLobbyReq, Common::UserInfoRequest,
      Common::FriendListRequest,
      // Gold
      Common::EnterShopRequest, Common::ChargeZirbelRequest, Common::ConsumeRequest, Common::EnterSaveGoldBoxRequest,
      Common::GetAdvertisementAvailableRequest, Common::GetAdsRewardListRequest, Common::ConsumeGachaRequest,
      // Rewards
      Common::GetEventLoginBonusInfoReq, Common::LoadPlazioMissionRequest, Common::GetCompletePlazioMissionCountRequest,
      Common::ClaimPlazioMissionBonusRequest, Common::ClaimMultiPlazioMissionBonusRequest, Common::VipTypeInfoRequest,
      Common::UserVipInfoRequest, Common::UserVipDashBoardInfoRequest,
      // Tai xiu
      Overunder::MyBettingToS, Overunder::MyCurrentBetToS, Overunder::MyHistoryBetToS, Overunder::GameHistoryToS,
      // Tables
      Tienlen::RoomInfoRequest, Xito::RoomInfoRequest,
      // These are usually queued. Callers that must not wait pass SendMode::Immediate.
      Aiocommon::AIORoomInfoRequest, Common::ExitChannelToS, Common::ChannelUserListToS>();
}

}  // namespace

SendMode DefaultSendMode(const Message& message) {
  return std::ranges::count(TypesQueuedByDefault(), message.GetDescriptor()) ? SendMode::AfterPreviousReply
                                                                             : SendMode::Immediate;
}

bool IsQueuedByDefault(std::string_view wireName) {
  return std::ranges::any_of(TypesQueuedByDefault(), [&](auto* type) { return type->name() == wireName; });
}

}  // namespace plazio
