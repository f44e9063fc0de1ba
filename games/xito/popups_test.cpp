// Tests of the popups of the Xi to table: the selection of cards, and the help with the list of hands.
#include "core/popup_util.h"
#include "games/xito/help.h"
#include "games/xito/scene_testing.h"

namespace plazio {
namespace {

struct CardSelectionTest : XitoSceneTest {
  std::string selectedCards;  // "discarded shown"
  PopupSelectCard* popup = nullptr;

  void OpenPopup(const char* cards, bool isDiscardMode, float flowTime = 0) {
    selectedCards.clear();
    popup = PopupUtil::ShowPopup<PopupSelectCard>(isDiscardMode ? "PopupSelectCardDiscardMode" : "PopupSelectCard");
    popup->SetData(6, flowTime, Cards(cards), isDiscardMode, [this](const CardData* discarded, const CardData& shown) {
      selectedCards += (discarded ? CardPictureName(*discarded) : "none") + " " + CardPictureName(shown);
    });
    stage.Advance(0.2s);
  }
  Vec2 CardPosition(const char* card) {
    Vec2 place;
    popup->object.ForEachInTree<CardUI>([&](CardUI& shown) {
      if (shown.Get() == Cards(card)[0]) place = TestFinger::MiddleOf(shown.object);
    });
    return place;
  }
  void TapCard(const char* card) {  // with a finger that moves a little
    finger.Press(CardPosition(card));
    finger.MoveTo(CardPosition(card) + Vec2{18, 8});
    finger.Release();
  }
  void ConfirmDiscard(const char* card, bool isCancel) {
    popup->UpdateDiscardCard(Cards(card)[0].GetServerData(), isCancel);
  }
};

TEST_F(CardSelectionTest, TheTappedCardIsShownOrElseTheLastOne) {
  OpenPopup("3c 7d", false);
  popup->OnReceiveEscape();
  TapCard("3c");  // the back key has not closed the popup
  EXPECT_EQ(selectedCards, "none card-3-club");
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSelectCard>());
  OpenPopup("3c 7d Ks", false, 2);
  EXPECT_NEAR(popup->object.GetInTree<Gauge>()->value, 0.63f, 0.03f);
  stage.Advance(4.2s);
  EXPECT_EQ(selectedCards, "none card-k-spade") << "the last card is not shown when the player selects none";
}

TEST_F(CardSelectionTest, TheCardUnderTheMouseIsMarked) {
  OpenPopup("3c 7d Ks", true);
  const auto colourOf = [&](const char* card, bool isHovered) {
    Colour colour;
    popup->object.ForEachInTree<CardUI>([&](CardUI& shown) {
      if (shown.Get() != Cards(card)[0]) return;
      input.Hover(screen.ToReal(isHovered ? TestFinger::MiddleOf(shown.object) : Vec2{600, 300}));
      stage.Step();
      colour = shown.object.FindDescendant("face")->Get<Sprite>()->colour;
    });
    return colour;
  };
  const Colour hovered = colourOf("7d", true), normal = colourOf("7d", false);
  EXPECT_FALSE(hovered == normal);
  ConfirmDiscard("7d", false);
  EXPECT_FALSE(colourOf("3c", true) == hovered) << "the mark is the same for the card to discard and the card to show";
  colourOf("7d", true);
  SaveScreenshot("hover");
  int marks = 0;
  popup->object.ForEachInTree<CardUI>(
      [&](CardUI& card) { marks += card.object.FindDescendant("goneHover")->IsActive(); });
  EXPECT_EQ(marks, 1) << "the discarded card is not marked as one that can be taken back";
}

TEST_F(CardSelectionTest, TheDiscardIsSelectedBeforeTheShownCard) {
  OpenPopup("3c 7d Ks", true);
  stage.Advance(6.1s);
  EXPECT_EQ(selectedCards, "card-k-spade card-7-diamond");

  OpenPopup("3c 7d Ks", true);
  TakeSentMessageNames();
  TapCard("7d");
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS");
  TapCard("7d");
  TapCard("Ks");  // in order to show it
  EXPECT_EQ(TakeSentMessageNames(), "") << "a selection was sent before the reply to the last one";
  popup->AllowSelectionAgain();  // the discard was refused
  TapCard("7d");
  TakeSentMessageNames();
  ConfirmDiscard("2h", false);  // an unexpected reply about a card that the player doesn't have
  TapCard("7d");
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS");
  ConfirmDiscard("7d", false);
  EXPECT_EQ(popup->Phase(), PopupSelectCard::SelectPhase::Open);
  TapCard("Ks");
  EXPECT_EQ(selectedCards, "card-7-diamond card-k-spade") << "the player can't show a card after the discard";

  OpenPopup("3c 7d Ks", true);
  TapCard("7d");
  ConfirmDiscard("7d", false);
  SaveScreenshot("discarded");
  stage.Advance(6.1s);
  EXPECT_EQ(selectedCards, "card-7-diamond card-k-spade");

  OpenPopup("3c 7d Ks", true);
  stage.Advance(0.2s);
  TapCard("7d");
  stage.Advance(6.1s);
  EXPECT_EQ(selectedCards, "card-7-diamond card-k-spade")
      << "the selection was lost, because its reply had not arrived";

  OpenPopup("3c 7d Ks", true);
  TapCard("7d");
  ConfirmDiscard("7d", false);
  TapCard("7d");
  TapCard("Ks");
  EXPECT_EQ(selectedCards, "") << "a card was selected although it is unclear what the king was tapped for";
  stage.Advance(6s);
  EXPECT_EQ(selectedCards, "card-k-spade card-7-diamond")
      << "the discard was not taken back, because the reply had not arrived";

  OpenPopup("3c 7d Ks 2h", true);
  TapCard("3c");
  ConfirmDiscard("3c", false);
  TakeSentMessageNames();
  finger.TapWithoutWaiting(CardPosition("3c"));
  EXPECT_EQ(TakeSentMessageNames(), "") << "the second tap of a double tap took the discard back";
  TapCard("3c");  // takes the discard back
  ConfirmDiscard("3c", true);
  EXPECT_EQ(popup->Phase(), PopupSelectCard::SelectPhase::Discard);
  TapCard("2h");
  ConfirmDiscard("2h", false);
  TapCard("3c");
  EXPECT_EQ(selectedCards, "card-2-heart card-3-club");
}

TEST_SCENE(TheHelpOfXiToListsAllHands) {
  Show("<LocalizingStringManager/>");
  auto& help = *PopupUtil::ShowPopup<PopupXitoHelp>();
  stage.Advance(0.3s);
  std::vector<int> cards;
  help.object.ForEachInTree<PopupXitoHelp_Item>([&](PopupXitoHelp_Item& row) {
    cards.push_back(static_cast<int>(row.object.FindDescendant("cardList")->Children().size()));
    EXPECT_TRUE(TextFits(*row.object.FindDescendant("lbExplain")->Get<Label>()));
  });
  EXPECT_EQ(cards, (std::vector{5, 5, 4, 5, 5, 5, 5, 3, 4, 2, 1}));
  for (const char* rule : {"equalHands", "mostWon"}) {
    EXPECT_TRUE(TextFits(*help.object.FindDescendant(rule)->Get<Label>())) << rule;
  }
}

}  // namespace
}  // namespace plazio
