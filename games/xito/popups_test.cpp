// The popups of the Xi to table: the choice of cards, and the list of hands.
#include "core/popup_util.h"
#include "games/xito/course_testing.h"
#include "games/xito/help.h"

namespace plazio {
namespace {

struct Choice : XitoSceneTest {
  std::string answer;  // "discarded shown"
  PopupSelectCard* popup = nullptr;

  void Open(const char* cards, bool isDiscardMode, float flowTime = 0) {
    answer.clear();
    popup = PopupUtil::ShowPopup<PopupSelectCard>(isDiscardMode ? "PopupSelectCardDiscardMode" : "PopupSelectCard");
    popup->SetData(6, flowTime, Cards(cards), isDiscardMode, [this](const CardData* discarded, const CardData& shown) {
      answer += (discarded ? FacePictureName(*discarded) : "none") + " " + FacePictureName(shown);
    });
    stage.Advance(0.2s);
  }
  Vec2 Place(const char* card) {
    Vec2 place;
    popup->object.ForEachInChildren<CardUI>([&](CardUI& shown) {
      if (shown.Get() == Cards(card)[0]) place = TestFinger::MiddleOf(shown.object);
    });
    return place;
  }
  void Touch(const char* card) {  // by a finger that slips
    finger.Press(Place(card));
    finger.MoveTo(Place(card) + Vec2{18, 8});
    finger.Release();
  }
  void Echo(const char* card, bool isCancel) { popup->UpdateDiscardCard(Cards(card)[0].GetServerData(), isCancel); }
};

TEST_F(Choice, OfTheCardThatHeShows) {
  Open("3c 7d", false);
  popup->OnReceiveEscape();
  Touch("3c");  // the back key has not taken them away
  EXPECT_EQ(answer, "none card-3-club");
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSelectCard>());
  Open("3c 7d Ks", false, 2);
  EXPECT_NEAR(popup->object.GetInChildren<Gauge>()->value, 0.63f, 0.03f);
  stage.Advance(4.2s);
  EXPECT_EQ(answer, "none card-k-spade") << "the last one, for whoever does not choose";
}

TEST_F(Choice, AMouseSeesWhatItWouldTake) {
  Open("3c 7d Ks", true);
  const auto colourOf = [&](const char* card, bool isHovered) {
    Colour colour;
    popup->object.ForEachInChildren<CardUI>([&](CardUI& shown) {
      if (shown.Get() != Cards(card)[0]) return;
      input.Hover(screen.ToReal(isHovered ? TestFinger::MiddleOf(shown.object) : Vec2{600, 300}));
      stage.Step();
      colour = shown.object.FindDescendant("face")->Get<Sprite>()->colour;
    });
    return colour;
  };
  const Colour discard = colourOf("7d", true), rest = colourOf("7d", false);
  EXPECT_FALSE(discard == rest);
  Echo("7d", false);
  EXPECT_FALSE(colourOf("3c", true) == discard) << "now he chooses the one that he shows";
  colourOf("7d", true);
  SavePicture("hover");
  int marks = 0;
  popup->object.ForEachInChildren<CardUI>(
      [&](CardUI& card) { marks += card.object.FindDescendant("goneHover")->IsActive(); });
  EXPECT_EQ(marks, 1) << "he can take it back";
}

TEST_F(Choice, OfTheCardThatHeThrowsAwayBefore) {
  Open("3c 7d Ks", true);
  stage.Advance(6.1s);
  EXPECT_EQ(answer, "card-k-spade card-7-diamond");

  Open("3c 7d Ks", true);
  TakeSentMessages();
  Touch("7d");
  EXPECT_EQ(TakeSentMessages(), "RegisterDiscardCardToS");
  Touch("7d");
  Touch("Ks");  // he means to show it
  EXPECT_EQ(TakeSentMessages(), "") << "no answer yet";
  popup->AllowSelectionAgain();  // refused
  Touch("7d");
  TakeSentMessages();
  Echo("2h", false);  // an odd answer, of a card that he does not have
  Touch("7d");
  EXPECT_EQ(TakeSentMessages(), "RegisterDiscardCardToS");
  Echo("7d", false);
  EXPECT_EQ(popup->Phase(), PopupSelectCard::SelectPhase::Open);
  Touch("Ks");
  EXPECT_EQ(answer, "card-7-diamond card-k-spade") << "now he can";

  Open("3c 7d Ks", true);
  Touch("7d");
  Echo("7d", false);
  SavePicture("discarded");
  stage.Advance(6.1s);
  EXPECT_EQ(answer, "card-7-diamond card-k-spade");

  Open("3c 7d Ks", true);
  stage.Advance(0.2s);
  Touch("7d");
  stage.Advance(6.1s);
  EXPECT_EQ(answer, "card-7-diamond card-k-spade") << "the answer is still on its way";

  Open("3c 7d Ks", true);
  Touch("7d");
  Echo("7d", false);
  Touch("7d");
  Touch("Ks");
  EXPECT_EQ(answer, "") << "to go or to be shown?";
  stage.Advance(6s);
  EXPECT_EQ(answer, "card-k-spade card-7-diamond") << "he would rather keep it, and that is on its way";

  Open("3c 7d Ks 2h", true);
  Touch("3c");
  Echo("3c", false);
  TakeSentMessages();
  finger.TapWithoutWaiting(Place("3c"));
  EXPECT_EQ(TakeSentMessages(), "") << "he has tapped twice";
  Touch("3c");  // he would rather keep it
  Echo("3c", true);
  EXPECT_EQ(popup->Phase(), PopupSelectCard::SelectPhase::Discard);
  Touch("2h");
  Echo("2h", false);
  Touch("3c");
  EXPECT_EQ(answer, "card-2-heart card-3-club");
}

TEST_SCENE(TheHandsOfXiTo) {
  Show("<LocalizingStringManager/>");
  auto& help = *PopupUtil::ShowPopup<PopupXitoHelp>();
  stage.Advance(0.3s);
  std::vector<int> cards;
  help.object.ForEachInChildren<PopupXitoHelp_Item>([&](PopupXitoHelp_Item& row) {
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
