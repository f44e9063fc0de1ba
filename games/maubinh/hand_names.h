// Names of hands and naturals in Mau binh, and the voices that play when they are revealed. A natural is a set of
// thirteen cards that wins as a whole, without a comparison of the hands.
#pragma once
#include <string>

#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Strong middle hands, which can win more than others. Chi 1 is the bottom hand, chi 2 the middle one, chi 3 the top
// one.
enum class MaubinhChi2 { None, Fullhouse2rd, FourAKind2rd, StraightFlush2rd };
// Reads the ranking that the server has set in the message. Does not evaluate the cards.
MaubinhChi2 GetMaubinhChi2(const Common::MBCardArrangement& arrangement);
// Returns whether the server has set three of a kind as the ranking of the top hand.
inline bool IsSamChi3(const Common::MBCardArrangement& arrangement) {
  return arrangement.tophand().handranking() == Common::THREE_A_KIND;
}

struct MBUtil {
  static std::string GetString(Common::MBNaturalRanking natural);  // in the app's language; empty if there is none
  static std::string GetString(MaubinhChi2 chi2);                  // in the app's language; empty for None
  static std::string GetString(Common::HandRanking ranking);       // in the app's language
  // A voice says the name of the natural.
  static void PlaySoundMaubinh(Common::MBNaturalRanking natural, bool isWoman);
  // A voice says the name of the ranking, in another way if the hand has won.
  static void PlaySoundRanking(Common::HandRanking handRank, bool isWin, bool isWoman);
};

}  // namespace plazio
