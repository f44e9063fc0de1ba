#include "games/maubinh/hand_names.h"

#include "core/localizing.h"
#include "core/sound_manager.h"

namespace plazio {

namespace {

// The lists in this file have one entry for each value of an enum, in its order.
template <size_t count> const char* EntryOrEmpty(const char* const (&list)[count], int index) {
  return index >= 0 && index < static_cast<int>(count) ? list[index] : "";
}

void PlayVoice(const char* clip, bool isWoman) {
  if (*clip) SoundManager::PlaySound((isWoman ? "W_" : "M_") + std::string(clip));
}

}  // namespace

MaubinhChi2 GetMaubinhChi2(const Common::MBCardArrangement& arrangement) {
  switch (arrangement.middlehand().handranking()) {
    case Common::FULL_HOUSE: return MaubinhChi2::Fullhouse2rd;
    case Common::FOUR_A_KIND: return MaubinhChi2::FourAKind2rd;
    case Common::STRAIGHT_FLUSH: return MaubinhChi2::StraightFlush2rd;
    default: return MaubinhChi2::None;
  }
}

std::string MBUtil::GetString(Common::MBNaturalRanking natural) {
  constexpr const char* keys[] = {"", "@Tuvo_ThreeStraight", "@Tuvo_ThreeFlush", "@Tuvo_SixPairs",
                                  "@Tuvo_DragonStraight"};
  return Translate(EntryOrEmpty(keys, natural));
}

std::string MBUtil::GetString(MaubinhChi2 chi2) {
  constexpr const char* keys[] = {"", "@Tuvo_FullHouse2rd", "@Tuvo_FourOfAKind2rd", "@Tuvo_Straightflush2rd"};
  return Translate(EntryOrEmpty(keys, static_cast<int>(chi2)));
}

std::string MBUtil::GetString(Common::HandRanking ranking) {
  constexpr const char* keys[] = {"@Tuvo_RankNone",     "@Tuvo_HighCard",     "@Tuvo_Pair",  "@Tuvo_TwoPairs",
                                  "@Tuvo_ThreeOfAKind", "@Tuvo_Straight",     "@Tuvo_Flush", "@Tuvo_FullHouse",
                                  "@Tuvo_FourOfAKind",  "@Tuvo_Straightflush"};
  return Translate(EntryOrEmpty(keys, ranking));
}

void MBUtil::PlaySoundMaubinh(Common::MBNaturalRanking natural, bool isWoman) {
  constexpr const char* clips[] = {"", "1_57", "1_56", "1_58", "1_55b"};
  PlayVoice(EntryOrEmpty(clips, natural), isWoman);
}

void MBUtil::PlaySoundRanking(Common::HandRanking handRank, bool isWin, bool isWoman) {
  constexpr const char* lost[] = {"", "1_10", "1_28", "1_30", "1_32", "1_36", "1_38", "1_40", "1_44", "1_50"};
  constexpr const char* won[] = {"", "1_11", "1_29", "1_31", "1_33", "1_37", "1_39", "1_41", "1_45", "1_51"};
  PlayVoice(isWin ? EntryOrEmpty(won, handRank) : EntryOrEmpty(lost, handRank), isWoman);
}

}  // namespace plazio
