#include "engine/widgets/text_input.h"

#include <SDL.h>

#include "engine/run/input_dispatch.h"
#include "engine/run/testing.h"

namespace engine {

struct TextInputTest : SceneTest {
  TextInputTest() { field.Focus(); }
  TextInput& Add(const std::string& attributes = "") {
    std::string xml = "<Sprite.TextInput picture='input' size='300 68' " + attributes + ">";
    return *Show(xml + "<Label name='hint'/></Sprite.TextInput>").Get<TextInput>();
  }
  // Presses keys, given by their SDL names with spaces between them.
  void Press(const std::string& keys, int modifiers = 0) {
    std::istringstream names(keys);
    for (std::string name; names >> name;) field.HandleKeyPress(SDL_GetKeyFromName(name.c_str()), modifiers);
  }
  TextInput& field = Add();
};

TEST_F(TextInputTest, AKeyboardCanComposeAWord) {
  std::vector<std::string> seen;
  field.changedByPlayer.Add([&] { seen.push_back(field.value); });
  for (auto* text : {"t", "ti", "tie", "tiê", "tiế", "tiến"}) field.SetComposition(text);
  field.InsertTypedText("tiến ");
  EXPECT_EQ(field.value, "tiến ");
  EXPECT_EQ(seen.size(), 7u) << "a change was not reported, or one was reported twice";
  EXPECT_EQ(seen[4], "tiế");
}

TEST_F(TextInputTest, AKeyboardCanSendDiacriticsSeparately) {
  for (auto* part : {"l", "e", "\u0302", "\u0301", "n"}) field.InsertTypedText(part);
  EXPECT_EQ(field.value, "lến");
  Press("Backspace Backspace");
  EXPECT_EQ(field.value, "l") << "the letter and its diacritics were not deleted together";
}

TEST_F(TextInputTest, AnUnfinishedWordStaysWhenTheFieldLosesTheFocus) {
  field.InsertTypedText("l");
  field.SetComposition("en");
  field.Unfocus();
  EXPECT_EQ(field.value, "len");
}

TEST_F(TextInputTest, AKeyEndsTheWordBeingComposed) {
  const struct {
    const char* keys;  // pressed while the keyboard is still composing "lờn"
    const char* value;
  } cases[] = {{"Left", "trả lờin"}, {"Home", "itrả lờn"}, {"Delete", "trả lờni"}, {"Backspace", "trả lời"}};
  for (auto& [keys, value] : cases) {  // after the keys, the keyboard composes the next word, "i"
    field.value = "trả ";
    for (auto* text : {"l", "lo", "lơ", "lờ", "lờn"}) field.SetComposition(text);
    Press(keys);
    field.SetComposition("i");
    EXPECT_EQ(field.value, value) << keys;
    field.SetComposition("");  // the composition is cancelled
  }
}

TEST_F(TextInputTest, AFinishedWordIsIgnoredIfTheValueWasClearedBefore) {
  field.SetComposition("chào");
  field.value = "";  // as when a chat line is sent
  field.InsertTypedText("chào");
  EXPECT_EQ(field.value, "");
}

TEST_F(TextInputTest, AFinishedWordIsNotInsertedAgainAfterTheNextFocus) {
  field.SetComposition("1");
  field.Unfocus();
  stage.RunFor(2s);  // the keyboard sends the word again only after the next focus
  field.Focus();
  field.InsertTypedText("1");
  EXPECT_EQ(field.value, "1");
}

TEST_F(TextInputTest, AnEmptyCompositionAfterAWordChangesNothing) {
  field.SetComposition("b");
  field.SetComposition("bạn");
  field.InsertTypedText("bạn");
  field.SetComposition("");  // as some keyboards end each word
  EXPECT_EQ(field.value, "bạn");
}

TEST_F(TextInputTest, TheSameWordCanBeTypedAgainAfterAFocusChange) {
  field.SetComposition("2");
  field.Unfocus();
  field.Focus();
  stage.RunFor(2s);  // the keyboard would have sent the old digit again within a second
  field.InsertTypedText("2");
  EXPECT_EQ(field.value, "22") << "the digit was ignored although it came too late to be the old one";
  field.value = "";
  field.SetComposition("lan");
  field.Unfocus();
  field.Focus();
  for (auto* text : {"l", "la", "lan", ""}) field.SetComposition(text);
  field.InsertTypedText("lan");
  EXPECT_EQ(field.value, "lanlan") << "the same word was ignored when it was typed again";
}

struct KeyboardEventsTest : TextInputTest {
  // Sends events in one group, as input methods of a desktop do. The text of a SDL_KEYDOWN is the name of the key.
  void Send(std::initializer_list<std::pair<uint32_t, std::string_view>> typesAndTexts) {
    std::vector<SDL_Event> events;
    for (const auto& [type, text] : typesAndTexts) {
      SDL_Event& event = events.emplace_back();
      event.type = type;
      if (type == SDL_TEXTEDITING_EXT) event.editExt.text = SDL_strdup(text.data());
      if (type == SDL_TEXTINPUT) text.copy(event.text.text, sizeof event.text.text - 1);
      if (type == SDL_KEYDOWN) event.key.keysym.sym = SDL_GetKeyFromName(text.data());
    }
    DispatchNextInputGroup(events, /*pixelsPerMouseUnit=*/{1, 1}, /*frameStartTicks=*/0);
  }
};

TEST_F(KeyboardEventsTest, ReturnSubmitsTheWordThatItEnds) {
  std::vector<std::string> sent;
  field.submitted.Add([&] { sent.push_back(std::exchange(field.value, {})); });
  Send({{SDL_TEXTEDITING_EXT, "hahahahahahahahahahahahahahahahahaha"},
        {SDL_KEYDOWN, "Return"},
        {SDL_TEXTINPUT, "hahahahahahahahahahahahahahahah"},  // an event holds at most 31 bytes
        {SDL_TEXTINPUT, "ahaha"},
        {SDL_TEXTEDITING, ""}});
  EXPECT_EQ(sent, std::vector<std::string>{"hahahahahahahahahahahahahahahahahaha"});
  EXPECT_EQ(field.value, "");
}

TEST_F(KeyboardEventsTest, ASpaceComesAfterTheWordThatItEnds) {
  // Some input methods clear the composition first, and send the key's own character before the word.
  Send({{SDL_TEXTEDITING_EXT, "chào"},
        {SDL_KEYDOWN, "Space"},
        {SDL_TEXTINPUT, " "},
        {SDL_TEXTEDITING, ""},
        {SDL_TEXTEDITING_EXT, "chào"},
        {SDL_TEXTEDITING, ""},
        {SDL_TEXTINPUT, "chào"},
        {SDL_TEXTEDITING, ""}});
  EXPECT_EQ(field.value, "chào ");
}

TEST_F(KeyboardEventsTest, AKeyComesBetweenTwoWordsOfTheSameFrame) {
  Send({{SDL_TEXTEDITING_EXT, "chào"},
        {SDL_KEYDOWN, "Keypad 1"},
        {SDL_TEXTINPUT, "1"},
        {SDL_TEXTINPUT, "chào"},
        {SDL_TEXTEDITING, ""},
        {SDL_TEXTEDITING_EXT, "bạn"},
        {SDL_TEXTINPUT, "bạn "}});
  EXPECT_EQ(field.value, "chào1bạn ");
}

TEST_F(TextInputTest, KeysMoveTheCursor) {
  field.InsertTypedText("một hai bốn");
  Press("Left", KMOD_CTRL);
  field.InsertTypedText("ba ");
  EXPECT_EQ(field.value, "một hai ba bốn");
  Press("Home Right Delete");
  EXPECT_EQ(field.value, "mt hai ba bốn");
  Press("End Backspace");
  EXPECT_EQ(field.value, "mt hai ba bố");
}

TEST_F(TextInputTest, KeysSelectText) {
  field.InsertTypedText("một hai bốn");
  Press("Left Left", KMOD_CTRL | KMOD_SHIFT);
  field.InsertTypedText("?");
  EXPECT_EQ(field.value, "một ?");
  Press("Home", KMOD_SHIFT);
  Press("Right Backspace");  // Right moves the cursor to the end of the selection
  EXPECT_EQ(field.value, "một ");
  Press("A", KMOD_CTRL);
  field.InsertTypedText("");  // deletes the selection
  EXPECT_EQ(field.value, "");
}

TEST_F(TextInputTest, KeysDoNothingInAnEmptyField) {
  Press("Backspace Delete Left Right");
  EXPECT_EQ(field.value, "");
}

TEST_F(TextInputTest, EscapeIsLeftToTheScene) { EXPECT_FALSE(field.HandleKeyPress(SDLK_ESCAPE, 0)); }

TEST_F(TextInputTest, ReturnDoesNotSubmitAFieldBelowAPopup) {
  int submitCount = 0;
  // The pivot is at the left edge, to check that only the centre counts.
  TextInput& message = Add("at='-150 0' pivot='0 0.5'");
  message.submitted.Add([&] { ++submitCount; });
  message.HandleKeyPress(SDLK_RETURN, 0);
  EXPECT_EQ(submitCount, 1);
  Show("<Sprite.Button picture='plain' size='600 400'/>");
  message.HandleKeyPress(SDLK_RETURN, 0);
  EXPECT_EQ(submitCount, 1);
}

TEST_F(TextInputTest, AFullFieldTakesNoMoreLetters) {
  field.maxLetters = 5;
  field.InsertTypedText("Ỗ");
  field.InsertTypedText("a\n\tbcdefg");  // the line break and the tab are left out
  EXPECT_EQ(field.value, "Ỗabcd");
  Press("Home");
  field.InsertTypedText("x");
  EXPECT_EQ(field.value, "Ỗabcd") << "a character was inserted into a full field";
  Press("End");
  field.InsertTypedText("\u0323");  // a mark on the last letter does not count as a letter
  EXPECT_EQ(field.value, "Ỗabcḍ");
}

TEST_F(TextInputTest, AFieldForDigitsIgnoresOtherCharacters) {
  field.digitsOnly = true;
  field.InsertTypedText("1a2,3 ٤");  // the last one is an Arabic 4
  EXPECT_EQ(field.value, "123");
}

TEST_F(TextInputTest, AReadOnlyFieldCannotBeChanged) {
  field.value = "123";
  field.readOnly = true;
  field.InsertTypedText("4");
  Press("Backspace");
  EXPECT_EQ(field.value, "123");
}

struct ReformattedFieldTest : TextInputTest {  // its handler changes 1234567 to 1,234,567
  ReformattedFieldTest() {
    field.changedByPlayer.Add([this] {
      std::erase(field.value, ',');
      for (int i = static_cast<int>(field.value.size()) - 3; i > 0; i -= 3) field.value.insert(i, ",");
    });
  }
};

TEST_F(ReformattedFieldTest, TheCursorKeepsItsDistanceFromTheEnd) {
  for (char digit : std::string("1234567")) field.InsertTypedText({&digit, 1});
  EXPECT_EQ(field.value, "1,234,567");
  Press("Left Left");
  field.InsertTypedText("0");
  field.InsertTypedText("0");
  EXPECT_EQ(field.value, "123,450,067");
  Press("End Left Left Left Backspace Backspace");
  EXPECT_EQ(field.value, "12,345,067") << "Backspace got stuck at a comma that the handler inserts again";
}

TEST_F(ReformattedFieldTest, AKeyboardCanComposeANumber) {
  for (auto* text : {"1", "12", "123", "1234", "12345", "1234"}) field.SetComposition(text);
  EXPECT_EQ(field.value, "1,234");
  field.InsertTypedText("1234");
  Press("Left Left");
  for (auto* text : {"5", "56", "567"}) field.SetComposition(text);
  EXPECT_EQ(field.value, "1,256,734");
  field.Unfocus();
  EXPECT_EQ(field.value, "1,256,734");
}

TEST_F(TextInputTest, AHandlerCanDestroyTheField) {
  field.changedByPlayer.Add([&] { field.object.DestroyNow(); });
  field.SetComposition("1");  // must not use the destroyed field
  EXPECT_EQ(TextInput::FocusedField(), nullptr);
}

struct TapOnTextTest : TextInputTest {
  TapOnTextTest() { field.InsertTypedText("một hai ba"); }
  Vec2 PointAfter(std::string_view before) {  // on the screen, just after this part of the text
    Label& text = *field.object.FindDescendant("text")->Get<Label>();
    return text.object.ToWorld() * Vec2{text.WidthInOneLine(before) + 1, 0};
  }
};

TEST_F(TapOnTextTest, OneTapSetsTheCursor) {
  finger.Tap(PointAfter("một"));
  field.InsertTypedText("!");
  EXPECT_EQ(field.value, "một! hai ba");
}

TEST_F(TapOnTextTest, TwoTapsSelectAWord) {
  for (int i = 0; i < 2; ++i) finger.Tap(PointAfter("một h"));
  field.InsertTypedText("2");
  EXPECT_EQ(field.value, "một 2 ba");
}

TEST_F(TapOnTextTest, ThreeTapsSelectEverything) {
  for (int i = 0; i < 3; ++i) finger.Tap(PointAfter(""));
  field.InsertTypedText("x");
  EXPECT_EQ(field.value, "x");
}

TEST_F(TapOnTextTest, ADragSelectsText) {
  finger.Drag({PointAfter("một"), PointAfter("một hai ")}, 0.2s);
  field.InsertTypedText("");  // deletes the selection
  EXPECT_EQ(field.value, "mộtba");
}

struct FocusTest : TextInputTest {
  FocusTest() {
    field.focusLost.Add([this] { ++focusLostCount; });
  }
  int focusLostCount = 0;
};

TEST_F(FocusTest, ATapElsewhereRemovesTheFocus) {
  finger.Tap(*Show("<Sprite.Button picture='input' at='0 -200' size='100 68'/>").Get<Button>());
  EXPECT_EQ(TextInput::FocusedField(), nullptr);
  EXPECT_EQ(focusLostCount, 1);
}

TEST_F(FocusTest, ATappedButtonCanKeepTheFocus) {
  Button& send = *Show("<Sprite.Button picture='input' at='0 -200' size='100 68'/>").Get<Button>();
  send.clicked.Add([&] { field.Focus(); });  // as a chat does after it sends a line
  finger.Tap(send);
  EXPECT_EQ(TextInput::FocusedField(), &field);
  EXPECT_EQ(focusLostCount, 0);
}

TEST_F(FocusTest, TabMovesTheFocusToTheNextVisibleField) {
  TextInput& second = Add("focusPicture='input-focus'");
  Add("active='false'");
  Press("Tab");
  EXPECT_EQ(TextInput::FocusedField(), &second);
  EXPECT_EQ(second.object.Get<Sprite>()->picture, "input-focus");
  EXPECT_EQ(focusLostCount, 1);
  second.HandleKeyPress(SDLK_TAB, 0);
  EXPECT_EQ(TextInput::FocusedField(), &field);
  EXPECT_EQ(second.object.Get<Sprite>()->picture, "input");
}

TEST_F(FocusTest, TabSelectsTheTextOfTheNextField) {
  TextInput& second = Add("value='ab'");
  Press("Tab");
  second.InsertTypedText("o");
  EXPECT_EQ(second.value, "o");
}

TEST_F(FocusTest, AnInactiveFieldCannotHaveTheFocus) {
  Add("active='false'").Focus();
  EXPECT_EQ(TextInput::FocusedField(), &field);
  field.object.SetActive(false);
  EXPECT_EQ(TextInput::FocusedField(), nullptr);
  EXPECT_EQ(focusLostCount, 0) << "a field that became inactive raised focusLost";
}

TEST_F(TextInputTest, APasswordIsShownAsDots) {
  field.hidden = true;
  field.InsertTypedText("ỗo");
  EXPECT_EQ(field.object.FindDescendant("text")->Get<Label>()->text, "••");
}

TEST_F(TextInputTest, TheHintIsShownWhileTheFieldIsEmpty) {
  EXPECT_TRUE(field.hint->object.IsActive());
  field.value = "một";
  stage.Step();
  EXPECT_FALSE(field.hint->object.IsActive());
}

TEST_F(TextInputTest, TheCursorStaysVisibleInLongText) {
  Object& text = *field.object.FindDescendant("text");
  const float left = text.position.x, right = -left;  // edges of the visible part, whose centre is at 0
  const float cursorSpace = 4;
  field.value = "một câu dài hơn ô chữ này rất nhiều, và còn dài nữa";
  stage.Step();
  const float textWidth = text.Get<Label>()->MeasureText().x;
  EXPECT_NEAR(text.position.x + textWidth, right, cursorSpace);
  Press("Home");
  EXPECT_EQ(text.position.x, left);
  Press("End");
  Press("Backspace", KMOD_CTRL);
  EXPECT_NEAR(text.position.x + text.Get<Label>()->WidthInOneLine(field.value), right, cursorSpace);
}

struct ClipboardTest : TextInputTest {
  ClipboardTest() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");  // SDL's clipboard needs a video driver
    EXPECT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0);
  }
  ~ClipboardTest() override { SDL_QuitSubSystem(SDL_INIT_VIDEO); }
};

TEST_F(ClipboardTest, TextCanBeCutAndPasted) {
  field.InsertTypedText("mã 123");
  Press("Left", KMOD_CTRL | KMOD_SHIFT);
  Press("X", KMOD_CTRL);
  EXPECT_EQ(field.value, "mã ");
  Press("V V", KMOD_GUI);
  EXPECT_EQ(field.value, "mã 123123");
}

TEST_F(ClipboardTest, APasswordCannotBeCopied) {
  SDL_SetClipboardText("old text");
  field.InsertTypedText("mật khẩu");
  field.hidden = true;
  for (const char* key : {"C", "X"}) {
    Press("A", KMOD_CTRL);
    Press(key, KMOD_CTRL);
    EXPECT_EQ(field.value, "mật khẩu") << key;
    Press("V", KMOD_CTRL);
    EXPECT_EQ(field.value, "old text") << key;
    field.value = "mật khẩu";
  }
}

}  // namespace engine
