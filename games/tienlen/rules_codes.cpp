#include "games/tienlen/rules_codes.h"

#include <algorithm>
#include <array>

namespace plazio {
namespace {

constexpr std::array missionCodes{0, 1, 30, 70, 60, 90, 91, 92, 93, 94};  // by MissionType, from Win on

}  // namespace

MissionType ParseMissionType(int code) {
  const auto found = std::ranges::find(missionCodes, code);
  return found == missionCodes.end() ? MissionType::None : MissionType(found - missionCodes.begin());
}

int ParseToInt(MissionType mission) {
  if (mission == MissionType::None) return -1;
  return missionCodes.at(static_cast<size_t>(mission));
}

TienlenJocbo ParseTienlenJocbo(int code) {
  switch (code) {
    case OutrightWinCode::fiveConsecutivePairs: return TienlenJocbo::StraightPair5;
    case OutrightWinCode::sixPairs: return TienlenJocbo::Pair6;
    case OutrightWinCode::twelveCardStraight: return TienlenJocbo::Straight12;
    case OutrightWinCode::fourTwos: return TienlenJocbo::FourCard2;
    case OutrightWinCode::dragonStraight: return TienlenJocbo::DragonStraight;
    default: return TienlenJocbo::None;
  }
}

TienlenRank ParseTienlenRank(int code) { return code >= 1 && code <= 4 ? TienlenRank(code) : TienlenRank::None; }

BombState ParseBombState(int code) { return code == 1 || code == 2 ? BombState(code) : BombState::None; }

}  // namespace plazio
