#include "engine/run/input_dispatch.h"

#include <SDL_keycode.h>

#include "engine/run/frame_pacer.h"
#include "engine/run/testing.h"
#include "engine/widgets/text_input.h"

namespace engine {

struct FeedTest : SceneTest {  // a player types and taps at their own speed, however long a frame takes
  SDL_Event& Do(uint32_t type) {
    SDL_Event& event = done.emplace_back();
    event.type = type;
    event.common.timestamp = time += 10;
    return event;
  }
  void Click(const Component& component) {
    const Vec2 place = screen.ToReal(TestFinger::MiddleOf(component.object));
    for (const uint32_t type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
      SDL_MouseButtonEvent& button = Do(type).button;
      button.button = SDL_BUTTON_LEFT;
      button.x = static_cast<int>(place.x);
      button.y = static_cast<int>(place.y);
    }
  }
  void Type(std::string_view words) {  // including control keys such as \b
    for (const std::string_view letter : SplitCharacters(words)) {
      Do(SDL_KEYDOWN).key.keysym.sym = letter[0];
      if (letter.size() > 1 || letter[0] >= ' ') letter.copy(Do(SDL_TEXTINPUT).text.text, letter.size());
      Do(SDL_KEYUP).key.keysym.sym = letter[0];
    }
  }
  void Play(uint32_t each) {  // milliseconds that a frame takes
    FramePacer pace;
    pace.Restart(0);
    time = 0;
    for (uint32_t now = each; !done.empty(); now += each) {
      const auto later =
          std::ranges::find_if(done, [&](const SDL_Event& event) { return event.common.timestamp > now; });
      std::vector<SDL_Event> heard(done.begin(), later);
      done.erase(done.begin(), later);
      pace.BeginFrame(now / 1000.);
      pace.RunSteps(CountInputSteps(heard), [&] { DispatchInput(heard, {1, 1}, now); });
      EXPECT_TRUE(heard.empty()) << "a frame left events for the next one";
      screen.Draw();
    }
  }
  std::vector<SDL_Event> done;
  uint32_t time = 0;  // milliseconds
};

TEST_F(FeedTest, TypedTextReachesTheFieldThatWasTappedBefore) {
  Show(R"(
    <Object>
      <Sprite.TextInput name="account" at="0 200" picture="input" size="300 68"/>
      <Sprite.TextInput name="password" at="0 0" picture="input" size="300 68"/>
      <Sprite.Button name="join" at="0 -200" picture="input" size="300 68"/>
    </Object>)");
  TextInput &account = *stage.Find("account").Get<TextInput>(), &password = *stage.Find("password").Get<TextInput>();
  Button& join = *stage.Find("join").Get<Button>();
  std::string sent;
  join.clicked.Add([&] { sent = std::exchange(account.value, "") + '/' + std::exchange(password.value, ""); });
  for (const uint32_t each : {16, 120, 5000}) {
    Click(account);
    Type("thuy\bỳ");
    Click(password);
    Type("mat khau");
    Click(join);
    Type("x");
    Play(each);
    EXPECT_EQ(std::exchange(sent, ""), "thuỳ/mat khau") << each;
    EXPECT_EQ(account.value + password.value, "") << each;
  }
}

TEST_F(FeedTest, TwoQuickTapsReachTwoNeighbouringButtons) {
  Show(R"(
    <Object>
      <Sprite.Button name="card" at="-16 0" picture="input" size="30 90"/>
      <Sprite.Button name="partner" at="16 0" picture="input" size="30 90"/>
    </Object>)");
  Button &card = *stage.Find("card").Get<Button>(), &partner = *stage.Find("partner").Get<Button>();
  std::string heard;
  card.clicked.Add([&] { heard += "card "; });
  partner.clicked.Add([&] { heard += "partner "; });
  for (const uint32_t each : {16, 200, 1000}) {
    stage.Advance(1s);
    Click(card);
    Click(partner);
    Play(each);
    EXPECT_EQ(std::exchange(heard, ""), "card partner ") << each;
  }
}

TEST_F(FeedTest, TwoSlowTapsDoNotSelectAWord) {
  Show(R"(<Object><Sprite.TextInput name="name" at="0 0" picture="input" size="300 68"/></Object>)");
  TextInput& name = *stage.Find("name").Get<TextInput>();
  for (const uint32_t each : {16, 200, 1000}) {
    stage.Advance(1s);
    name.value = "thu";
    Click(name);
    time += 450;
    Click(name);
    Type("y");
    Play(each);
    EXPECT_EQ(name.value, "thuy") << each;
  }
}

TEST_F(FeedTest, TheBackKeyClosesOnlyWhatThePlayerSees) {
  struct Scene : Component {
    Ref<Button> cross;  // closes the popup in front of the scene
    std::string heard;
    void OnFrame() override {
      if (Keys::WasBackReleased()) Close();
    }
    void Close() {
      heard += cross->IsActive() ? "closed " : "quit? ";
      cross->object.SetActive(false);
    }
  };
  Scene& scene = NewObject(stage.SceneRoot()).Add<Scene>();
  scene.cross = *Show("<Widget.Button size='100 100'/>").Get<Button>();
  scene.cross->clicked.Add([&] { scene.Close(); });
  Type("\x1b");
  Click(*scene.cross);
  Play(800);
  EXPECT_EQ(scene.heard, "closed ");
}

}  // namespace engine
