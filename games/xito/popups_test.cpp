#include "core/popup_util.h"
#include "games/xito/help.h"
#include "games/xito/scene_testing.h"

namespace plazio {
namespace {

struct CardSelectionTest : XitoSceneTest {
  static constexpr float secondsToSelect = 6, popupOpeningSeconds = 0.2f;
  static constexpr Vec2 besideAllCards{600, 300};
  std::string selection;  // reported by the popup, such as "discards card-7-diamond, shows card-k-spade"
  PopupSelectCard* popup = nullptr;

  void OpenPopup(const char* cards, float elapsedSeconds = 0) {
    OpenPopup("PopupSelectCard", cards, elapsedSeconds, /*isDiscardMode=*/false);
  }
  void OpenPopupWithDiscard(const char* cards) {
    OpenPopup("PopupSelectCardDiscardMode", cards, /*elapsedSeconds=*/0, /*isDiscardMode=*/true);
  }
  void LetTimeRunOut() { stage.RunFor(Seconds(secondsToSelect + 0.1)); }

  CardUI& FindCard(const char* card) {
    CardUI* found = nullptr;
    popup->object.ForEachInTree<CardUI>([&](CardUI& shown) {
      if (shown.Get() == Cards(card)[0]) found = &shown;
    });
    if (!found) throw std::invalid_argument(std::string("the popup has no card ") + card);
    return *found;
  }
  Colour ColourOf(const char* card) { return FindCard(card).object.FindDescendant("face")->Get<Sprite>()->colour; }
  Vec2 CardPosition(const char* card) { return TestFinger::CentreOf(FindCard(card).object); }
  void TapCard(const char* card) {  // the finger moves a little, which must not matter
    finger.Press(CardPosition(card));
    finger.MoveTo(CardPosition(card) + Vec2{18, 8});
    finger.Release();
  }

  void MoveMouseTo(Vec2 position) {
    input.Hover(screen.ToReal(position));
    stage.Step();
  }

  // ---- replies of the server
  void ReceiveDiscardReply(const char* card) { popup->UpdateDiscardCard(ToServerNumber(card), /*isCancel=*/false); }
  void ReceiveTakeBackReply(const char* card) { popup->UpdateDiscardCard(ToServerNumber(card), /*isCancel=*/true); }

 private:
  void OpenPopup(const char* name, const char* cards, float elapsedSeconds, bool isDiscardMode) {
    selection.clear();
    popup = PopupUtil::ShowPopup<PopupSelectCard>(name);
    popup->SetData(secondsToSelect, elapsedSeconds, Cards(cards), isDiscardMode,
                   [this](const CardData* discarded, const CardData& shown) {
                     if (discarded) selection += "discards " + CardPictureName(*discarded) + ", ";
                     selection += "shows " + CardPictureName(shown);
                   });
    stage.RunFor(Seconds(popupOpeningSeconds));
  }
};

TEST_F(CardSelectionTest, TheTappedCardIsShown) {
  OpenPopup("3c 7d");
  TapCard("3c");
  EXPECT_EQ(selection, "shows card-3-club");
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSelectCard>());
}

TEST_F(CardSelectionTest, TheBackKeyDoesNotCloseThePopup) {
  OpenPopup("3c 7d");
  popup->OnReceiveEscape();
  stage.Step();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSelectCard>());
}

TEST_F(CardSelectionTest, TheLastCardIsShownWhenTheRemainingTimeEnds) {
  const float elapsedSeconds = 2;
  OpenPopup("3c 7d Ks", elapsedSeconds);
  const float secondsLeft = secondsToSelect - elapsedSeconds - popupOpeningSeconds;
  EXPECT_NEAR(popup->object.GetInTree<Gauge>()->value, secondsLeft / secondsToSelect, 0.03f);
  stage.RunFor(Seconds(secondsLeft + 0.1));
  EXPECT_EQ(selection, "shows card-k-spade");
}

TEST_F(CardSelectionTest, TheCardUnderTheMouseIsMarked) {
  OpenPopupWithDiscard("3c 7d Ks");
  MoveMouseTo(CardPosition("7d"));
  const Colour mark = ColourOf("7d");
  MoveMouseTo(besideAllCards);
  EXPECT_FALSE(ColourOf("7d") == mark) << "the mark stayed after the mouse left the card";
}

TEST_F(CardSelectionTest, TheMarkUnderTheMouseSaysWhatATapDoes) {
  OpenPopupWithDiscard("3c 7d Ks");
  MoveMouseTo(CardPosition("7d"));
  const Colour discardMark = ColourOf("7d");
  MoveMouseTo(besideAllCards);
  ReceiveDiscardReply("7d");  // now the player selects the card to show
  MoveMouseTo(CardPosition("3c"));
  EXPECT_FALSE(ColourOf("3c") == discardMark) << "the mark is the same for the card to discard and the card to show";

  MoveMouseTo(CardPosition("7d"));
  SaveScreenshotIfRequested("hover");
  int takeBackMarks = 0;
  popup->object.ForEachInTree<CardUI>(
      [&](CardUI& card) { takeBackMarks += card.object.FindDescendant("goneHover")->IsActive(); });
  EXPECT_EQ(takeBackMarks, 1) << "the discard has no mark for taking it back, or other cards have one, too";
}

TEST_F(CardSelectionTest, TheDiscardIsSelectedBeforeTheShownCard) {
  OpenPopupWithDiscard("3c 7d Ks");
  IgnoreEarlierMessages();
  TapCard("7d");
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS");
  ReceiveDiscardReply("7d");
  EXPECT_EQ(popup->Phase(), PopupSelectCard::SelectPhase::Open);  // selects the card to show
  TapCard("Ks");
  EXPECT_EQ(selection, "discards card-7-diamond, shows card-k-spade");
}

TEST_F(CardSelectionTest, TapsBeforeTheReplySendNothing) {
  OpenPopupWithDiscard("3c 7d Ks");
  TapCard("7d");
  IgnoreEarlierMessages();
  TapCard("7d");
  TapCard("Ks");
  EXPECT_EQ(TakeSentMessageNames(), "");
}

TEST_F(CardSelectionTest, ADiscardThatWasNotAcceptedCanBeSelectedAgain) {
  OpenPopupWithDiscard("3c 7d Ks");
  TapCard("7d");
  popup->EndWaitForReply();  // the server refused the discard
  IgnoreEarlierMessages();
  TapCard("7d");
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS");
  ReceiveDiscardReply("2h");  // an unexpected reply about a card that the player doesn't have
  TapCard("7d");
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS");
}

TEST_F(CardSelectionTest, WhenTheTimeIsOverTheLastCardsCompleteTheSelection) {
  OpenPopupWithDiscard("3c 7d Ks");
  LetTimeRunOut();
  EXPECT_EQ(selection, "discards card-k-spade, shows card-7-diamond");

  OpenPopupWithDiscard("3c 7d Ks");
  TapCard("7d");
  ReceiveDiscardReply("7d");
  SaveScreenshotIfRequested("discarded");
  LetTimeRunOut();
  EXPECT_EQ(selection, "discards card-7-diamond, shows card-k-spade");

  OpenPopupWithDiscard("3c 7d Ks");
  TapCard("7d");
  LetTimeRunOut();
  EXPECT_EQ(selection, "discards card-7-diamond, shows card-k-spade")
      << "the discard was lost because its reply was missing";
}

TEST_F(CardSelectionTest, ADiscardIsTakenBackEvenIfTheServerDoesNotReply) {
  OpenPopupWithDiscard("3c 7d Ks");
  TapCard("7d");
  ReceiveDiscardReply("7d");
  TapCard("7d");  // takes the discard back
  TapCard("Ks");
  EXPECT_EQ(selection, "") << "a tap counted although it could mean the discard or the card to show";
  LetTimeRunOut();
  EXPECT_EQ(selection, "discards card-k-spade, shows card-7-diamond");
}

TEST_F(CardSelectionTest, ADiscardCanBeReplaced) {
  OpenPopupWithDiscard("3c 7d Ks 2h");
  TapCard("3c");
  ReceiveDiscardReply("3c");
  IgnoreEarlierMessages();
  finger.TapImmediately(CardPosition("3c"));
  EXPECT_EQ(TakeSentMessageNames(), "") << "the second tap of a double tap took the discard back";
  TapCard("3c");
  ReceiveTakeBackReply("3c");
  EXPECT_EQ(popup->Phase(), PopupSelectCard::SelectPhase::Discard);
  TapCard("2h");
  ReceiveDiscardReply("2h");
  TapCard("3c");
  EXPECT_EQ(selection, "discards card-2-heart, shows card-3-club");
}

TEST_SCENE(TheHelpOfXiToListsAllCombinations) {
  Show("<LocalizingStringManager/>");
  auto& help = *PopupUtil::ShowPopup<PopupXitoHelp>();
  stage.RunFor(popupTime);
  std::vector<int> exampleSizes;  // number of cards in each example
  help.object.ForEachInTree<PopupXitoHelp_Item>([&](PopupXitoHelp_Item& row) {
    exampleSizes.push_back(static_cast<int>(row.object.FindDescendant("cardList")->Children().size()));
    EXPECT_TRUE(TextFits(*row.object.FindDescendant("lbExplain")->Get<Label>()));
  });
  // From the royal flush down to a single high card.
  EXPECT_EQ(exampleSizes, (std::vector{5, 5, 4, 5, 5, 5, 5, 3, 4, 2, 1}));
  for (const char* rule : {"equalHands", "mostWon"}) {
    EXPECT_TRUE(TextFits(*help.object.FindDescendant(rule)->Get<Label>())) << rule;
  }
}

}  // namespace
}  // namespace plazio
