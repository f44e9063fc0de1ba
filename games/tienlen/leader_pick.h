// Decides who plays first: each player picks one of ten face-down cards, and the best card wins.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

// Shows at a picked card who has picked it. It also has the mark for the player who plays first.
class TienlenSelectCardInfo : public RecycleMono {
 public:
  void Show(const PlayerText& nickName, Colour nickNameColor, int depth);  // shows the name of who has picked the card
  void ShowVS(bool isDown, int depth);  // an arrow instead of a name: down to the player, or up to the opponent
  // The mark flies to the avatar of the player who plays first. avatarPosition: relative to the parent object. Returns
  // how long that takes.
  Seconds ShowBossAnimation(Vec2 avatarPosition);
  void EndUse() override;  // also stops the mark's flight

 private:
  OptionalRef<Label> lbName_;  // null: an arrow shows who has picked the card
  Ref<Sprite> bg_;             // the frame around the card
  OptionalRef<Sprite> arrow_;  // null: the name shows who has picked the card
  Ref<Widget> bossMark_;       // marks the player who plays first
  FIELDS(TienlenSelectCardInfo, RecycleMono, lbName_, bg_, arrow_, bossMark_)
};

// Shows the face-down cards and who has picked them. The server decides who plays first.
class TienlenBossDecideManager : public Component {
 public:
  // Deals the face-down cards; only ten cards have a layout. isPlayerAsked: also shows a title that asks the player to
  // pick one.
  virtual Routine ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked);
  virtual Routine ShowBoss(TienlenPlayerUI* player);  // shows who plays first
  void RefreshCardTouch();                            // lets the player pick one of the free cards
  void DefaultSelectCard();                           // picks a random free card for the player; not used by the app
  // Shows that this player has picked this card.
  Routine SelectCard(int cardIndex, CardData card, Ref<PlayerUI> player, bool isAnimation);
  // At the end of the pick: turns over the card if it isn't face-up yet, and shows who has picked it. Returns how long
  // that takes.
  Seconds FlipCard(int cardIndex, const CardData& card, PlayerUI& player);
  void HideAll();      // removes the cards and marks, and forgets the picks
  void SetRoomInfo();  // stops a running pick and removes its cards; the server sends the pick again

 protected:
  virtual void ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth);
  std::vector<Ref<CardUI>> cardList_;                           // the face-down and picked cards, by the server's index
  std::map<int, Ref<TienlenSelectCardInfo>> selectPlayerList_;  // who has picked a card; by seat (clientIndex)
  RecycleMono::Manager selectEffectPool_;                       // creates the objects in selectPlayerList_

 private:
  void OnCardSelect(CardUI& card);                         // sends the player's pick
  void SetSelectCardInfo(CardUI& card, PlayerUI& player);  // marks the card as picked by this player
  CardUI* CardAt(int cardIndex) const;
  std::vector<CardUI*> UnpickedCards() const;
  std::vector<int> selectedCardIndexList_;  // the picked cards, by the server's index
  // Colours of the players' names at the picked cards, in the order of the picks.
  std::vector<Colour> selectNicknameColor_{{235, 235, 235}, {37, 232, 255}, {254, 93, 184}, {251, 243, 31}};
  OptionalRef<Sprite> titleBG_;  // null: this table has no title
  OptionalRef<Label> lbTitle_;   // asks the player to pick a card; null if there is no title
  FIELDS(TienlenBossDecideManager, Component, selectEffectPool_, titleBG_, lbTitle_)
};

}  // namespace plazio
