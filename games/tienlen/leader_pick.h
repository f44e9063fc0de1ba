// Who plays first: everybody turns over one of ten cards, and the best one decides.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

class TienlenSelectCardInfo : public RecycleMono {  // who has taken a card, and the mark of whoever plays first
 public:
  void Show(const PlayerText& nickName, Colour nickNameColor, int depth);
  void ShowVS(bool isDown, int depth);     // an arrow in place of the name: down to the player, or up
  Seconds ShowBossAnimation(Vec2 player);  // the mark flies to his picture
  void EndUse() override;

 private:
  OptionalRef<Label> lbName_;  // none: an arrow says who it was
  Ref<Sprite> bg_;             // the frame round the card
  OptionalRef<Sprite> arrow_;  // none: a name says it
  Ref<Widget> bossMark_;
  FIELDS(TienlenSelectCardInfo, RecycleMono, lbName_, bg_, arrow_, bossMark_)
};

class TienlenBossDecideManager : public Component {
 public:
  virtual Routine ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked);
  virtual Routine ShowBoss(TienlenPlayerUI* player);
  void RefreshCardTouch();   // the free cards may be picked
  void DefaultSelectCard();  // any of them, for him
  Routine SelectCard(int cardIndex, CardData card, Ref<PlayerUI> player, bool isAnimation);  // he has picked it
  Seconds FlipCard(int cardIndex, const CardData& card, PlayerUI& player);  // at the end; most lie open already
  void HideAll();
  void SetRoomInfo();

 protected:
  virtual void ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth);
  std::vector<Ref<CardUI>> cardList_;                           // by the server's index
  std::map<int, Ref<TienlenSelectCardInfo>> selectPlayerList_;  // by the seat's place on the screen
  RecycleMono::Manager selectEffectPool_;

 private:
  void OnCardSelect(CardUI& card);
  void SetSelectCardInfo(CardUI& card, PlayerUI& player);
  CardUI* CardAt(int cardIndex) const;
  std::vector<CardUI*> UnpickedCards() const;  // that nobody has picked
  std::vector<int> selectedCardIndexList_;
  std::vector<Colour> selectNicknameColor_{{235, 235, 235}, {37, 232, 255}, {254, 93, 184}, {251, 243, 31}};
  OptionalRef<Sprite> titleBG_;  // none: the cards speak for themselves
  OptionalRef<Label> lbTitle_;
  FIELDS(TienlenBossDecideManager, Component, selectEffectPool_, titleBG_, lbTitle_)
};

}  // namespace plazio
