// Names of combinations and naturals in Mau binh, and the voices that say them.
#pragma once
#include <string>

#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Strong middle rows, which can win more than others. Chi 1 is the bottom row, chi 2 the middle one, chi 3 the top one.
enum class MaubinhChi2 { None, Fullhouse2rd, FourAKind2rd, StraightFlush2rd };
// Reads the ranking from the message and doesn't evaluate the cards.
MaubinhChi2 GetMaubinhChi2(const Common::MBCardArrangement& arrangement);
// Returns whether the message has three of a kind as the ranking of the top row.
inline bool IsSamChi3(const Common::MBCardArrangement& arrangement) {
  return arrangement.tophand().handranking() == Common::THREE_A_KIND;
}

struct MBUtil {
  // ---- names in the app's language
  static std::string GetString(Common::MBNaturalRanking natural);  // empty if there is no natural
  static std::string GetString(MaubinhChi2 chi2);                  // empty for None
  static std::string GetString(Common::HandRanking ranking);

  // ---- a man's or a woman's voice that says the name
  static void PlaySoundMaubinh(Common::MBNaturalRanking natural, bool isWoman);
  static void PlaySoundRanking(Common::HandRanking handRank, bool isWin, bool isWoman);  // wins have other recordings
};

}  // namespace plazio
