// The pick that decides who plays first, the "boss". Each player picks a face-down card, and the best card wins.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

// Shows who picked a card, and can mark the player who plays first.
class TienlenSelectCardInfo : public RecycleMono {
 public:
  void Show(const PlayerText& nickName, Colour nickNameColor, int depth);
  void ShowVS(bool isDown, int depth);  // an arrow instead of a name, down to the local player or up to the opponent
  // The mark flies to the avatar of the player who plays first. `avatarPosition` is relative to the parent object.
  // Returns how long that takes.
  Seconds ShowBossAnimation(Vec2 avatarPosition);
  void EndUse() override;  // also stops the mark's flight

 private:
  OptionalRef<Label> lbName_;  // null if the table shows an arrow instead
  Ref<Sprite> bg_;             // the frame around the card, or the picture behind arrow_
  OptionalRef<Sprite> arrow_;  // null if the table shows the name instead
  Ref<Widget> bossMark_;       // marks the player who plays first
  FIELDS(TienlenSelectCardInfo, RecycleMono, lbName_, bg_, arrow_, bossMark_)
};

// Shows the face-down cards and who picks them. The server decides who plays first.
class TienlenBossDecideManager : public Component {
 public:
  // Deals the face-down cards. `cardCount` must be 10; otherwise, this only logs an error. If `isPlayerAsked`, a title
  // asks the local player to pick a card.
  virtual Routine ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked);
  virtual Routine ShowBoss(TienlenPlayerUI* player);  // shows who plays first
  void RefreshCardTouch();                            // lets the local player pick one of the free cards
  void DefaultSelectCard();                           // unused; picks a random free card for the local player
  // Shows that the player picked this card.
  Routine SelectCard(int cardIndex, CardData card, Ref<PlayerUI> player, bool isAnimation);
  // At the end of the pick, turns over the card if it isn't face-up yet, and shows who picked it. Returns how long that
  // takes.
  Seconds FlipCard(int cardIndex, const CardData& card, PlayerUI& player);
  void HideAll();      // removes the cards and marks, and forgets the picks
  void SetRoomInfo();  // stops a running pick and removes its cards; the server sends the pick again

 protected:
  virtual void ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth);
  std::vector<Ref<CardUI>> cardList_;                           // the face-down and picked cards, by the server's index
  std::map<int, Ref<TienlenSelectCardInfo>> selectPlayerList_;  // the marks at picked cards, by clientIndex
  RecycleMono::Manager selectEffectPool_;                       // creates the marks

 private:
  void OnCardSelect(CardUI& card);  // sends the local player's pick
  void SetSelectCardInfo(CardUI& card, PlayerUI& player);
  CardUI* CardAt(int cardIndex) const;
  std::vector<CardUI*> UnpickedCards() const;
  std::vector<int> selectedCardIndexList_;  // the server's indexes of the picked cards
  // Colours of the players' names at the picked cards, in the order of the picks.
  std::vector<Colour> selectNicknameColor_{{235, 235, 235}, {37, 232, 255}, {254, 93, 184}, {251, 243, 31}};
  OptionalRef<Sprite> titleBG_;  // null in two-player Tien len, whose ShowCardList doesn't use it
  OptionalRef<Label> lbTitle_;   // asks the local player to pick a card; null if there is no title
  FIELDS(TienlenBossDecideManager, Component, selectEffectPool_, titleBG_, lbTitle_)
};

}  // namespace plazio
