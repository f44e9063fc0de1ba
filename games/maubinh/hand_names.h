// What the hands of Mau binh are called, and what players say when theirs are opened.
#pragma once
#include <string>

#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

enum class MaubinhChi2 { None, Fullhouse2rd, FourAKind2rd, StraightFlush2rd };  // a strong hand in the middle
MaubinhChi2 GetMaubinhChi2(const Common::MBCardArrangement& arrangement);
inline bool IsSamChi3(const Common::MBCardArrangement& arrangement) {  // three alike on top
  return arrangement.tophand().handranking() == Common::THREE_A_KIND;
}

struct MBUtil {  // empty and silent for what has no name
  static std::string GetString(Common::MBNaturalRanking natural);
  static std::string GetString(MaubinhChi2 chi2);
  static std::string GetString(Common::HandRanking ranking);
  static void PlaySoundMaubinh(Common::MBNaturalRanking natural, bool isWoman);
  static void PlaySoundRanking(Common::HandRanking handRank, bool isWin, bool isWoman);
};

}  // namespace plazio
