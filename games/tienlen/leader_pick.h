// Decides who plays first: each player picks one of ten face-down cards, and the best card wins.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

// Shows at a picked card who has picked it. It also has the mark for the player who plays first.
class TienlenSelectCardInfo : public RecycleMono {
 public:
  void Show(const PlayerText& nickName, Colour nickNameColor, int depth);
  void ShowVS(bool isDown, int depth);     // an arrow instead of a name: down to the player, or up to the opponent
  Seconds ShowBossAnimation(Vec2 player);  // the mark flies to the player's avatar
  void EndUse() override;

 private:
  OptionalRef<Label> lbName_;  // null: an arrow shows who has picked the card
  Ref<Sprite> bg_;             // the frame around the card
  OptionalRef<Sprite> arrow_;  // null: the name shows who has picked the card
  Ref<Widget> bossMark_;
  FIELDS(TienlenSelectCardInfo, RecycleMono, lbName_, bg_, arrow_, bossMark_)
};

class TienlenBossDecideManager : public Component {
 public:
  // Shows the face-down cards. isPlayerAsked: also a title that asks the player to pick one.
  virtual Routine ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked);
  virtual Routine ShowBoss(TienlenPlayerUI* player);  // shows who plays first
  void RefreshCardTouch();                            // lets the player pick one of the free cards
  void DefaultSelectCard();                           // picks a random free card for the player
  // Shows that this player has picked this card.
  Routine SelectCard(int cardIndex, CardData card, Ref<PlayerUI> player, bool isAnimation);
  // Turns over a card at the end of the pick, if it isn't face-up yet. Returns how long that takes.
  Seconds FlipCard(int cardIndex, const CardData& card, PlayerUI& player);
  void HideAll();
  void SetRoomInfo();  // stops a running pick and removes its cards; the server sends the pick again

 protected:
  virtual void ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth);
  std::vector<Ref<CardUI>> cardList_;                           // by the server's index
  std::map<int, Ref<TienlenSelectCardInfo>> selectPlayerList_;  // by PlayerCanvasUI::clientIndex
  RecycleMono::Manager selectEffectPool_;

 private:
  void OnCardSelect(CardUI& card);                         // sends the player's pick
  void SetSelectCardInfo(CardUI& card, PlayerUI& player);  // marks the card as picked by this player
  CardUI* CardAt(int cardIndex) const;
  std::vector<CardUI*> UnpickedCards() const;
  std::vector<int> selectedCardIndexList_;  // the picked cards, by the server's index
  std::vector<Colour> selectNicknameColor_{{235, 235, 235}, {37, 232, 255}, {254, 93, 184}, {251, 243, 31}};
  OptionalRef<Sprite> titleBG_;  // null: this table has no title
  OptionalRef<Label> lbTitle_;
  FIELDS(TienlenBossDecideManager, Component, selectEffectPool_, titleBG_, lbTitle_)
};

}  // namespace plazio
