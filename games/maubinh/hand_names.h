// Names of hands and naturals in Mau binh, and the voices that play when they are revealed.
#pragma once
#include <string>

#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Strong middle hands, which can win more than others. Chi 1 is the bottom hand, chi 2 the middle one, chi 3 the top
// one.
enum class MaubinhChi2 { None, Fullhouse2rd, FourAKind2rd, StraightFlush2rd };
MaubinhChi2 GetMaubinhChi2(const Common::MBCardArrangement& arrangement);
inline bool IsSamChi3(const Common::MBCardArrangement& arrangement) {  // three of a kind in the top hand
  return arrangement.tophand().handranking() == Common::THREE_A_KIND;
}

// For values without a name, the functions return an empty text and play no sound.
struct MBUtil {
  static std::string GetString(Common::MBNaturalRanking natural);
  static std::string GetString(MaubinhChi2 chi2);
  static std::string GetString(Common::HandRanking ranking);
  static void PlaySoundMaubinh(Common::MBNaturalRanking natural, bool isWoman);
  static void PlaySoundRanking(Common::HandRanking handRank, bool isWin, bool isWoman);
};

}  // namespace plazio
