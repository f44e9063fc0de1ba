#include "engine/widgets/text_input.h"

#include <SDL.h>

#include "engine/run/input_dispatch.h"
#include "engine/run/testing.h"

namespace engine {

struct TextInputTest : SceneTest {
  TextInputTest() { field.Focus(); }
  TextInput& Add(const std::string& attributes = "") {
    std::string field = "<Sprite.TextInput picture='input' size='300 68' " + attributes + ">";
    return *Show(field + "<Label name='hint'/></Sprite.TextInput>").Get<TextInput>();
  }
  // Presses keys, given by their SDL names with spaces between them.
  void Press(const std::string& keys, int modifiers = 0) {
    std::istringstream names(keys);
    for (std::string name; names >> name;) field.HandleKeyPress(SDL_GetKeyFromName(name.c_str()), modifiers);
  }
  TextInput& field = Add();
};

TEST_F(TextInputTest, VietnameseLettersAreComposedFromAnyKeyboard) {
  std::vector<std::string> seen;
  field.changedByPlayer.Add([&] { seen.push_back(field.value); });
  for (auto* text : {"t", "ti", "tie", "tiê", "tiế", "tiến"})
    field.SetComposition(text);  // a keyboard that composes words
  field.InsertTypedText("tiến ");
  EXPECT_EQ(seen.size(), 7u) << "a change was not reported, or one was reported twice";
  EXPECT_EQ(seen[4], "tiế");
  for (auto* part : {"l", "e", "\u0302", "\u0301"}) field.InsertTypedText(part);  // one that sends marks separately
  field.InsertTypedText("n");
  EXPECT_EQ(field.value, "tiến lến");
  Press("Backspace Backspace");
  EXPECT_EQ(field.value, "tiến l");
  field.SetComposition("en");
  field.Unfocus();  // the unfinished word stays
  EXPECT_EQ(field.value, "tiến len");
}

TEST_F(TextInputTest, AWordBeingComposedIsNeverInsertedTwice) {
  const struct {
    const char* keys;  // pressed before the keyboard sends the finished word "lờn"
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
  field.value = "";
  field.SetComposition("chào");
  field.value = "";  // as when a chat line is sent
  field.InsertTypedText("chào");
  EXPECT_EQ(field.value, "") << "the finished word, which the keyboard sends late, was inserted again";
  field.SetComposition("1");
  field.Unfocus();
  stage.Advance(2s);
  field.Focus();
  field.InsertTypedText("1");
  EXPECT_EQ(field.value, "1") << "the finished word was inserted again because it came after the next focus";
  field.value = "";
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
  stage.Advance(2s);
  field.InsertTypedText("2");
  EXPECT_EQ(field.value, "22") << "a digit was ignored although the keyboard no longer composes";
  field.value = "";
  field.SetComposition("lan");
  field.Unfocus();
  field.Focus();
  for (auto* text : {"l", "la", "lan", ""}) field.SetComposition(text);
  field.InsertTypedText("lan");
  EXPECT_EQ(field.value, "lanlan") << "the same word was ignored when it was typed again";
}

TEST_F(TextInputTest, AKeyTakesEffectAfterTheWordThatItEnds) {
  std::vector<SDL_Event> events;  // as input methods of a desktop send them
  auto push = [&](uint32_t type, const std::string& text) {
    SDL_Event& event = events.emplace_back();
    event.type = type;
    if (type == SDL_TEXTEDITING_EXT) event.editExt.text = SDL_strdup(text.c_str());
    if (type == SDL_TEXTINPUT) text.copy(event.text.text, sizeof event.text.text - 1);
    if (type == SDL_KEYDOWN) event.key.keysym.sym = SDL_GetKeyFromName(text.c_str());
  };
  std::vector<std::string> sent;
  field.submitted.Add([&] { sent.push_back(std::exchange(field.value, {})); });
  push(SDL_TEXTEDITING_EXT, "hahahahahahahahahahahahahahahahahaha");
  push(SDL_KEYDOWN, "Return");
  push(SDL_TEXTINPUT, "hahahahahahahahahahahahahahahah");
  push(SDL_TEXTINPUT, "ahaha");
  push(SDL_TEXTEDITING, "");
  DispatchNextInputGroup(events, {1, 1}, 0);
  EXPECT_EQ(sent, std::vector<std::string>{"hahahahahahahahahahahahahahahahahaha"});
  EXPECT_EQ(field.value, "");

  // Other input methods clear the composition first, and send the key's own character before the word.
  push(SDL_TEXTEDITING_EXT, "chào");
  push(SDL_KEYDOWN, "Space");
  push(SDL_TEXTINPUT, " ");
  push(SDL_TEXTEDITING, "");
  push(SDL_TEXTEDITING_EXT, "chào");
  push(SDL_TEXTEDITING, "");
  push(SDL_TEXTINPUT, "chào");
  push(SDL_TEXTEDITING, "");
  DispatchNextInputGroup(events, {1, 1}, 0);
  EXPECT_EQ(field.value, "chào ");

  // A key of the keypad, in a frame so long that it also contains the next word.
  field.value = "";
  push(SDL_TEXTEDITING_EXT, "chào");
  push(SDL_KEYDOWN, "Keypad 1");
  push(SDL_TEXTINPUT, "1");
  push(SDL_TEXTINPUT, "chào");
  push(SDL_TEXTEDITING, "");
  push(SDL_TEXTEDITING_EXT, "bạn");
  push(SDL_TEXTINPUT, "bạn ");
  DispatchNextInputGroup(events, {1, 1}, 0);
  EXPECT_EQ(field.value, "chào1bạn ");
}

TEST_F(TextInputTest, KeysMoveTheCursorAndSelectText) {
  field.InsertTypedText("một hai bốn");
  Press("Left", KMOD_CTRL);
  field.InsertTypedText("ba ");
  EXPECT_EQ(field.value, "một hai ba bốn");
  Press("Left Left", KMOD_CTRL | KMOD_SHIFT);
  field.InsertTypedText("?");
  EXPECT_EQ(field.value, "một ?bốn");
  Press("Home Right Delete");
  EXPECT_EQ(field.value, "mt ?bốn");
  Press("End", KMOD_SHIFT);
  Press("Right Backspace");
  EXPECT_EQ(field.value, "mt ?bố");
  Press("A", KMOD_CTRL);
  field.InsertTypedText("");  // deletes the selection
  EXPECT_EQ(field.value, "");
  Press("Backspace Delete Left Right");                // must not fail in an empty field
  EXPECT_FALSE(field.HandleKeyPress(SDLK_ESCAPE, 0));  // left to the scene as the back key
}

TEST_F(TextInputTest, ReturnDoesNotSubmitAFieldBelowAPopup) {
  int submitCount = 0;
  TextInput& message = Add("at='-150 0' pivot='0 0.5'");  // covers `field`; the pivot must not matter
  message.submitted.Add([&] { ++submitCount; });
  message.HandleKeyPress(SDLK_RETURN, 0);
  EXPECT_EQ(submitCount, 1);
  Show("<Sprite.Button picture='plain' size='600 400'/>");
  message.HandleKeyPress(SDLK_RETURN, 0);
  EXPECT_EQ(submitCount, 1);
}

TEST_F(TextInputTest, LimitsApplyToTypedAndPastedText) {
  field.maxLetters = 5;
  field.InsertTypedText("Ỗ");
  field.InsertTypedText("a\n\tbcdefg");
  EXPECT_EQ(field.value, "Ỗabcd");
  Press("Home");
  field.InsertTypedText("x");
  EXPECT_EQ(field.value, "Ỗabcd") << "a character was inserted into a full field";
  Press("End");
  field.InsertTypedText("\u0323");  // a mark on the last letter does not count as a letter
  EXPECT_EQ(field.value, "Ỗabcḍ");

  field.value = "";
  field.digitsOnly = true;
  field.InsertTypedText("1a2,3 ٤");  // the last one is an Arabic 4
  EXPECT_EQ(field.value, "123");
  field.readOnly = true;
  field.InsertTypedText("4");
  Press("Backspace");
  EXPECT_EQ(field.value, "123");
}

TEST_F(TextInputTest, AHandlerCanReformatTheValue) {
  field.changedByPlayer.Add([&] {  // 1234567 -> 1,234,567
    std::erase(field.value, ',');
    for (int i = static_cast<int>(field.value.size()) - 3; i > 0; i -= 3) field.value.insert(i, ",");
  });
  for (char digit : std::string("1234567")) field.InsertTypedText({&digit, 1});
  EXPECT_EQ(field.value, "1,234,567");
  Press("Left Left");
  field.InsertTypedText("0");
  field.InsertTypedText("0");
  EXPECT_EQ(field.value, "123,450,067");
  Press("End Left Left Left Backspace Backspace");
  EXPECT_EQ(field.value, "12,345,067") << "Backspace got stuck at a comma that the handler inserts again";

  field.value = "";
  for (auto* text : {"1", "12", "123", "1234", "12345", "1234"})
    field.SetComposition(text);  // a keyboard that composes words
  EXPECT_EQ(field.value, "1,234");
  field.InsertTypedText("1234");
  Press("Left Left");
  for (auto* text : {"5", "56", "567"}) field.SetComposition(text);
  EXPECT_EQ(field.value, "1,256,734");
  field.Unfocus();
  EXPECT_EQ(field.value, "1,256,734");
  field.changedByPlayer.Add([&] { field.object.DestroyNow(); });
  field.SetComposition("1");  // must not use the destroyed field
}

TEST_F(TextInputTest, TapsSetTheCursorOrSelectAWordOrEverything) {
  field.InsertTypedText("một hai ba");
  Label& text = *field.object.FindDescendant("text")->Get<Label>();
  auto pointAfter = [&](std::string_view before) {  // on the screen, just after this part of the text
    return text.object.ToWorld() * Vec2{text.WidthInOneLine(before) + 1, 0};
  };
  finger.Tap(pointAfter("một"));
  field.InsertTypedText("!");
  EXPECT_EQ(field.value, "một! hai ba");
  stage.Advance(1s);  // so that the next tap does not continue the last one
  finger.Tap(pointAfter("một! h"));
  finger.Tap(pointAfter("một! h"));
  field.InsertTypedText("2");
  EXPECT_EQ(field.value, "một! 2 ba");
  finger.Drag({pointAfter("một"), pointAfter("một! 2 ")}, 0.2s);
  field.InsertTypedText("");  // deletes the selection
  EXPECT_EQ(field.value, "mộtba");
  stage.Advance(1s);
  for (int i = 0; i < 3; ++i) finger.Tap(pointAfter(""));
  field.InsertTypedText("x");
  EXPECT_EQ(field.value, "x");
}

TEST_F(TextInputTest, ATapElsewhereRemovesTheFocus) {
  int focusLostCount = 0;
  field.focusLost.Add([&] { ++focusLostCount; });
  Button& send = *Show("<Sprite.Button picture='input' at='0 -200' size='100 68'/>").Get<Button>();
  Subscription refocus = send.clicked.Add([&] { field.Focus(); });  // as a chat does after it sends a line
  finger.Tap(send);
  EXPECT_EQ(TextInput::FocusedField(), &field);
  refocus.end();
  finger.Tap(send);
  EXPECT_EQ(TextInput::FocusedField(), nullptr);
  EXPECT_EQ(focusLostCount, 1);
}

TEST_F(TextInputTest, TabMovesTheFocusToTheNextVisibleField) {
  TextInput& second = Add("focusPicture='input-focus' hidden='true' value='ab'");
  TextInput& third = Add("active='false'");
  int focusLostCount = 0;
  field.focusLost.Add([&] { ++focusLostCount; });
  Press("Tab");
  EXPECT_EQ(TextInput::FocusedField(), &second);
  EXPECT_EQ(second.object.Get<Sprite>()->picture, "input-focus");
  EXPECT_EQ(focusLostCount, 1);
  second.HandleKeyPress(SDLK_c, KMOD_CTRL);  // must not copy the hidden text
  second.InsertTypedText("ỗo");              // replaces "ab", which Tab selected
  EXPECT_EQ(second.object.FindDescendant("text")->Get<Label>()->text, "••");
  second.HandleKeyPress(SDLK_TAB, 0);
  EXPECT_EQ(TextInput::FocusedField(), &field);
  EXPECT_EQ(second.object.Get<Sprite>()->picture, "input");
  third.Focus();  // inactive, so it cannot have the focus
  EXPECT_EQ(TextInput::FocusedField(), &field);
  field.object.SetActive(false);
  EXPECT_EQ(TextInput::FocusedField(), nullptr);
  EXPECT_EQ(focusLostCount, 1) << "a field that became inactive raised focusLost";
}

TEST_F(TextInputTest, TheCursorStaysVisibleInLongText) {
  Object& text = *field.object.FindDescendant("text");
  Label& hint = *field.hint;
  EXPECT_TRUE(hint.object.IsActive());
  const float left = text.position.x, right = -left;  // edges of the visible part, whose centre is at 0
  const float cursorSpace = 4;
  field.value = "một câu dài hơn ô chữ này rất nhiều, và còn dài nữa";
  stage.Advance(0.1s);
  EXPECT_FALSE(hint.object.IsActive());
  const float textWidth = text.Get<Label>()->MeasureText().x;
  EXPECT_NEAR(text.position.x + textWidth, right, cursorSpace);
  Press("Home");
  EXPECT_EQ(text.position.x, left);
  Press("End");
  Press("Backspace", KMOD_CTRL);
  EXPECT_NEAR(text.position.x + text.Get<Label>()->WidthInOneLine(field.value), right, cursorSpace);
}

TEST_F(TextInputTest, TextCanBeCutAndPastedExceptFromPasswords) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");  // SDL's clipboard needs a video driver
  ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0);
  field.InsertTypedText("mã 123");
  Press("Left", KMOD_CTRL | KMOD_SHIFT);
  Press("X", KMOD_CTRL);
  EXPECT_EQ(field.value, "mã ");
  Press("V V", KMOD_GUI);
  EXPECT_EQ(field.value, "mã 123123");
  field.hidden = true;
  Press("A X V", KMOD_CTRL);
  EXPECT_EQ(field.value, "123");  // a password cannot be copied or cut
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

}  // namespace engine
