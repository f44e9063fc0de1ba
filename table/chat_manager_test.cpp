#include "table/chat_manager.h"

#include "core/testing.h"

namespace plazio {
namespace {

enum Seat { lowerLeftSeat, lowerRightSeat, sideSeat, upperSeat };

// Records what the chat sends.
class FakeTable : public Component, public IChatSeat, public IChatRequest {
 public:
  std::vector<std::string> sent;
  void RequestEmoticon(int emoticon) override { sent.push_back(std::to_string(emoticon)); }
  void RequestChat(const std::string& text) override { sent.push_back(text); }
  Vec2 GetPosAvatarBySeatIndex(int seat) override { return avatarPositions[seat]; }
  static constexpr Vec2 avatarPositions[] = {{-300, -200}, {300, -200}, {500, 200}, {-300, 200}};
  FIELDS(FakeTable, Component)
};
COMPONENT(FakeTable)

struct ChatManagerTest : SceneTest {
  ChatManagerTest() {
    chat.ChatRequest = table;
    chat.BubbleChat->ChatSeat = table;
    stage.Step();
  }
  static std::string ExpectedBubbleLines(std::initializer_list<const char*> lines) {
    std::string all;
    for (const char* line : lines) all += "[" + PlayerText(line).EscapedForMarkup() + "]";
    return all;
  }
  std::string ShownLines(const char* parent) {  // the texts of all active labels in this object
    std::string lines;
    stage.Find(parent).ForEachInTree<Label>([&](Label& label) { lines += "[" + label.text + "]"; },
                                            /*includeInactive=*/false);
    return lines;
  }
  bool IsAnyBubbleShown() const {
    return chat.BubbleChat->object.GetInTree<ChatBubbleView>(/*includeInactive=*/false) != nullptr;
  }
  Sprite* ThrownEmoticon() const { return chat.BubbleChat->object.GetInTree<Sprite>(/*includeInactive=*/false); }
  std::string VisiblePanels() {
    std::string panels;
    if (stage.Find("chatArena").IsActive()) panels += "chat";
    if (stage.Find("emoticonPannel").IsActive()) panels += "emoticons";
    return panels;
  }
  void ShowCard(Vec2 position) {
    Object& card = Show(R"(<Widget.Button size="100 100"/>)");
    card.position = {position.x, position.y, 0};
    card.Get<Button>()->clicked.Add([this] { ++cardTaps; });
  }
  int cardTaps = 0;
  FakeTable& table = NewObject(stage.SceneRoot()).Add<FakeTable>();
  ChatManagerCanvasUI& chat = *Show(R"(<ChatManagerCanvasUI at="0 -318"/>)").Get<ChatManagerCanvasUI>();
};

TEST_F(ChatManagerTest, EachMessageIsSentOnce) {
  auto& input = *stage.Find("input").Get<TextInput>();
  finger.Tap(stage.Find("btnShowChat"));
  input.Focus();
  stage.Step();
  input.InsertTypedText("Chào");
  input.HandleKeyPress(SDLK_RETURN, /*modifiers=*/0);
  stage.Step();
  EXPECT_EQ(input.value, "");
  EXPECT_FALSE(stage.Find("chatArena").IsActive()) << "the chat still covers the player's cards";
  finger.Tap(stage.Find("btnShowChat"));
  finger.Tap(stage.Find("send"));  // the input is empty now
  EXPECT_EQ(table.sent, std::vector<std::string>{"Chào"});
  input.value = "Hẹn gặp lại";
  finger.Tap(stage.Find("send"));
  EXPECT_EQ(table.sent, (std::vector<std::string>{"Chào", "Hẹn gặp lại"}));
}

TEST_F(ChatManagerTest, OnlyOnePanelIsOpen) {
  finger.Tap(stage.Find("btnShowEmoticon"));
  finger.Tap(stage.Find("btnShowChat"));
  EXPECT_EQ(VisiblePanels(), "chat");
  finger.Tap(stage.Find("btnShowEmoticon"));
  EXPECT_EQ(VisiblePanels(), "emoticons");
}

TEST_F(ChatManagerTest, ATapOutsideClosesTheOpenPanel) {
  finger.Tap(stage.Find("btnShowChat"));
  constexpr Vec2 inside{-200, -60}, outside{-600, 300};
  finger.Tap(inside);
  EXPECT_EQ(VisiblePanels(), "chat");
  auto& input = *stage.Find("input").Get<TextInput>();
  input.Focus();
  input.InsertTypedText("Chào");
  finger.Tap(outside);
  EXPECT_EQ(VisiblePanels(), "");
  EXPECT_EQ(input.value, "Chào") << "the unsent text was lost";
}

TEST_F(ChatManagerTest, OnlyThePlayersOwnEmoticonClosesThePanel) {
  finger.Tap(stage.Find("btnShowEmoticon"));
  chat.ShowBubbleEmoticon(/*emoticon=*/3, lowerRightSeat);
  EXPECT_EQ(VisiblePanels(), "emoticons");
  finger.Tap(*stage.Find("btnEmoticon").Children()[0]);
  EXPECT_EQ(VisiblePanels(), "");
}

TEST_F(ChatManagerTest, ATapWhileAPanelClosesDoesNotReopenIt) {
  for (const auto& [button, panel] : {std::pair("btnShowChat", "chatArena"), {"btnShowEmoticon", "emoticonPannel"}}) {
    finger.Tap(stage.Find(button));
    stage.RunFor(1s);  // the player sees the panel
    EXPECT_TRUE(stage.Find(panel).IsActive());
    chat.CloseChatPanels();
    stage.Step();
    finger.TapImmediately(stage.Find(button));
    EXPECT_FALSE(stage.Find(panel).IsActive())
        << "the panel closed by itself just before the tap, and the tap opened it again";
    stage.RunFor(1s);  // a pause, so that the next tap counts
  }
}

TEST_F(ChatManagerTest, CardsTakeTapsAsSoonAsThePanelCloses) {
  const Vec2 besidePanel{-600, 300}, underPanel = finger.CentreOf(stage.Find("emoticonPannel"));
  for (const Vec2 position : {besidePanel, underPanel}) ShowCard(position);
  finger.Tap(stage.Find("btnShowEmoticon"));
  stage.RunFor(1s);                    // the player sees the panel
  finger.TapImmediately(besidePanel);  // selects this card and closes the panel
  stage.RunFor(0.15s);
  finger.TapImmediately(underPanel);
  EXPECT_EQ(cardTaps, 2) << "a tap did not select its card, so the player would play only one card of a pair";
}

TEST_F(ChatManagerTest, ADoubleTapOnAnEmoticonSelectsNoCard) {
  finger.Tap(stage.Find("btnShowEmoticon"));
  constexpr int emoticon = 5;  // the first one is 1
  const Vec2 position = finger.CentreOf(*stage.Find("btnEmoticon").Children()[emoticon - 1]);
  ShowCard(position);
  finger.Tap(position);
  finger.TapImmediately(position);
  EXPECT_EQ(table.sent, std::vector{std::to_string(emoticon)});
  EXPECT_EQ(cardTaps, 0);
  stage.RunFor(0.4s);  // the next tap no longer belongs to the double tap
  finger.Tap(position);
  EXPECT_EQ(cardTaps, 1);
}

TEST_F(ChatManagerTest, TheLogKeepsTheLastThirtyLinesAsTheyWereWritten) {
  for (int line = 0; line <= 30; ++line) chat.ShowChatMessage("[ff0000]An", "<b>" + std::to_string(line));
  finger.Tap(stage.Find("btnShowChat"));
  const auto lines = stage.Find("ChatLog").Children();
  ASSERT_EQ(lines.size(), 30);
  const std::string sender = "<#FF8000><b>" + PlayerText("[ff0000]An").EscapedForMarkup() + "</b></color> : ";
  EXPECT_EQ(lines.front()->Get<Label>()->text, sender + PlayerText("<b>1").EscapedForMarkup());
  EXPECT_EQ(lines.back()->Get<Label>()->text, sender + PlayerText("<b>30").EscapedForMarkup());
  EXPECT_TRUE(stage.Find("scroll").Get<Panel>()->Overlaps(*lines.back()->Get<Label>()))
      << "the newest line is not visible";
}

TEST_F(ChatManagerTest, EachLineOfABubbleStaysFiveSeconds) {
  chat.ShowBubbleChat("Chào", sideSeat);
  stage.RunFor(2s);
  chat.ShowBubbleChat("cả nhà", sideSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({"Chào", "cả nhà"}));
  stage.RunFor(3.1s);  // 5.1 s after the first line
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({"cả nhà"}));
  stage.RunFor(2s);
  EXPECT_FALSE(IsAnyBubbleShown());
  chat.ShowBubbleChat("Lại đây", sideSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({"Lại đây"}));
}

TEST_F(ChatManagerTest, AnEmoticonReplacesTheTextsOfABubble) {
  chat.ShowBubbleChat("Lại đây", sideSeat);
  chat.ShowBubbleEmoticon(/*emoticon=*/1, sideSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), "");
  EXPECT_TRUE(chat.BubbleChat->object.GetInTree<ImageAnimation>(/*includeInactive=*/false))
      << "the emoticon is not visible";
  stage.RunFor(5.1s);
  EXPECT_FALSE(IsAnyBubbleShown());
}

TEST_F(ChatManagerTest, AnUnknownSeatOrEmoticonIsIgnored) {
  constexpr int unknownFeeling = 0;
  for (int unknownSeat : {-1, 4}) chat.ShowBubbleChat("?", unknownSeat);
  for (int unknownEmoticon : {0, 13}) chat.ShowBubbleEmoticon(unknownEmoticon, sideSeat);
  EXPECT_FALSE(IsAnyBubbleShown());
  chat.ShowExpressFeeling(unknownFeeling, lowerLeftSeat, lowerRightSeat);
  EXPECT_FALSE(ThrownEmoticon());
}

TEST_F(ChatManagerTest, ABubbleHoldsThreeLinesAtMost) {
  const char* twoLines = "Ván này hay quá, tối nay chơi tiếp nhé";
  for (const char* line : {"một", "hai", "ba"}) chat.ShowBubbleChat(line, sideSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({"một", "hai", "ba"}));
  stage.RunFor(3s);  // these lines will disappear earlier than the next ones
  chat.ShowBubbleChat(twoLines, sideSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({"ba", twoLines}));
  const char* threeLines = "Ván này hay quá, tối nay chơi đến khuya luôn nhé mọi người ơi";
  chat.ShowBubbleChat(threeLines, sideSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({threeLines}))
      << "older lines stayed beside a message that needs three lines itself";
  stage.RunFor(4.9s);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({threeLines}))
      << "the message disappeared together with the older lines";
}

// The local player's cards would hide a third line.
TEST_F(ChatManagerTest, ABubbleBelowItsAvatarHoldsTwoLines) {
  for (const char* line : {"một", "hai", "ba"}) chat.ShowBubbleChat(line, upperSeat);
  EXPECT_EQ(ShownLines("BubbleChat"), ExpectedBubbleLines({"hai", "ba"}));
}

TEST_F(ChatManagerTest, BubblesOpenTowardsTheCentre) {
  for (int seat = 0; seat < 4; ++seat) {
    chat.ShowBubbleChat("Một câu dài hơn một chút để thử bong bóng", seat);
    Object& bubble = *chat.BubbleChat->object.Children().back();
    const Vec2 avatar = FakeTable::avatarPositions[seat],
               offset = bubble.FindDescendant("content")->WorldPosition() - avatar;
    EXPECT_LT(offset.x * avatar.x, 0) << seat;
    const bool opensDownwards = offset.y < 0;
    // The bubble of sideSeat opens upwards, because cards or a timer can be beside its avatar.
    EXPECT_EQ(opensDownwards, seat == upperSeat) << "the bubble opens to the wrong side";
  }
}

TEST_F(ChatManagerTest, TextsInBubblesAreNotMirrored) {
  for (int seat = 0; seat < 4; ++seat) {
    chat.ShowBubbleChat("Chào", seat);
    const Object& bubble = *chat.BubbleChat->object.Children().back();
    const Matrix textToWorld = bubble.FindDescendant("TxtMessager")->ToWorld();
    EXPECT_NEAR(textToWorld.xAxisX, 1, 0.001) << seat;
    EXPECT_NEAR(textToWorld.yAxisY, 1, 0.001) << seat;
  }
}

TEST_F(ChatManagerTest, AThrownEmoticonFliesToItsTargetAndDisappears) {
  constexpr int hammer = 2;
  chat.ShowExpressFeeling(hammer, lowerLeftSeat, lowerRightSeat);
  EXPECT_EQ(ThrownEmoticon()->picture, "ani_mo02_01");
  EXPECT_EQ(ThrownEmoticon()->object.WorldPosition(), FakeTable::avatarPositions[lowerLeftSeat]);
  stage.RunFor(0.55s);                         // the flight takes half a second
  constexpr float maxDistanceFromAvatar = 30;  // the hammer lands beside the avatar's centre
  EXPECT_LT((ThrownEmoticon()->object.WorldPosition() - FakeTable::avatarPositions[lowerRightSeat]).Length(),
            maxDistanceFromAvatar);
  stage.RunFor(0.8s);  // long enough for the hammer's four blows
  EXPECT_EQ(ThrownEmoticon()->picture, "ani_mo02_04");
  stage.RunFor(0.6s);  // the hammer fades out
  EXPECT_FALSE(ThrownEmoticon());
}

TEST_SCENE(PreviewOfTheChat) {
  FakeTable& table = NewObject(stage.SceneRoot()).Add<FakeTable>();
  Show(R"(<Sprite picture="table"/>)");
  Show(R"(<Sprite at="0 -318" picture="plain" size="2600 86" colour="3a1612"/>)");
  auto& chat = *Show(R"(<ChatManagerCanvasUI at="0 -318"/>)").Get<ChatManagerCanvasUI>();
  chat.ChatRequest = table;
  chat.BubbleChat->ChatSeat = table;
  for (const char* line :
       {"Có ai vào phòng 10,000 không?", "Chào cả nhà, mình mới chơi Mậu binh.", "Ván vừa rồi hay quá!"}) {
    chat.ShowChatMessage("Thu Hà", line);
  }
  chat.ShowBubbleChat("Chào cả nhà!", upperSeat);
  chat.ShowBubbleChat("Ván vừa rồi có ai thấy tứ quý không?", upperSeat);
  chat.ShowBubbleChat("Nhanh lên nào", sideSeat);
  chat.ShowBubbleEmoticon(/*emoticon=*/2, lowerRightSeat);
  chat.ShowBubbleChat("Từ từ đã", lowerLeftSeat);
  Step("the log", [&] { finger.Tap(stage.Find("btnShowChat")); });
  stage.RunFor(0.2s);
  Step("the emoticons", [&] { finger.Tap(stage.Find("btnShowEmoticon")); });
  stage.RunFor(0.2s);
}

}  // namespace
}  // namespace plazio
