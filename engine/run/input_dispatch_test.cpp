#include "engine/run/input_dispatch.h"

#include <SDL_keycode.h>

#include "engine/run/frame_pacer.h"
#include "engine/run/testing.h"
#include "engine/widgets/text_input.h"

namespace engine {

// A player types and taps at their own speed, however long a frame takes. First, a test adds all events with their
// times. Then SendEventsInFrames sends each of them in the first frame after its time.
struct InputDispatchTest : SceneTest {
  static constexpr Seconds untilTapsAreForgotten = 1s;  // then the next tap is no double tap
  SDL_Event& AddEvent(uint32_t type) {                  // 10 ms after the previous event
    SDL_Event& event = events.emplace_back();
    event.type = type;
    lastEventMilliseconds += 10;
    event.common.timestamp = lastEventMilliseconds;
    return event;
  }
  void QueueClick(const Component& component) {
    const Vec2 point = screen.ToReal(TestFinger::CentreOf(component.object));
    for (const uint32_t type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
      SDL_MouseButtonEvent& button = AddEvent(type).button;
      button.button = SDL_BUTTON_LEFT;
      button.x = static_cast<int>(point.x);
      button.y = static_cast<int>(point.y);
    }
  }
  void QueueKeys(std::string_view text) {  // including control keys such as \b
    for (const std::string_view character : SplitCharacters(text)) {
      AddEvent(SDL_KEYDOWN).key.keysym.sym = character[0];
      const bool isControlKey = character.size() == 1 && character[0] < ' ';
      if (!isControlKey) character.copy(AddEvent(SDL_TEXTINPUT).text.text, character.size());
      AddEvent(SDL_KEYUP).key.keysym.sym = character[0];
    }
  }
  void SendEventsInFrames(uint32_t frameMilliseconds) {
    FramePacer pacer;
    pacer.SkipTimeSinceLastFrame(/*now=*/0);
    lastEventMilliseconds = 0;
    for (uint32_t now = frameMilliseconds; !events.empty(); now += frameMilliseconds) {
      const auto firstLaterEvent =
          std::ranges::find_if(events, [&](const SDL_Event& event) { return event.common.timestamp > now; });
      std::vector<SDL_Event> arrived(events.begin(), firstLaterEvent);
      events.erase(events.begin(), firstLaterEvent);
      pacer.BeginFrame(now / 1000.);
      pacer.RunSteps(CountStepsForInput(arrived), [&] {
        DispatchNextInputGroup(arrived, /*pixelsPerMouseUnit=*/{1, 1}, now);
      });
      EXPECT_TRUE(arrived.empty()) << "a frame left events for the next one";
      screen.DrawToBackBufferIfChanged();
    }
  }
  std::vector<SDL_Event> events;
  uint32_t lastEventMilliseconds = 0;  // time of the event that was added last
};

TEST_F(InputDispatchTest, TypedTextReachesTheFieldThatWasTappedBefore) {
  Show(R"(
    <Object>
      <Sprite.TextInput name="account" at="0 200" picture="input" size="300 68"/>
      <Sprite.TextInput name="password" at="0 0" picture="input" size="300 68"/>
      <Sprite.Button name="join" at="0 -200" picture="input" size="300 68"/>
    </Object>)");
  TextInput& account = *stage.Find("account").Get<TextInput>();
  TextInput& password = *stage.Find("password").Get<TextInput>();
  Button& join = *stage.Find("join").Get<Button>();
  std::string sent;
  join.clicked.Add([&] { sent = std::exchange(account.value, "") + '/' + std::exchange(password.value, ""); });
  for (const uint32_t frameMilliseconds : {16, 120, 5000}) {
    QueueClick(account);
    QueueKeys("thuy\bỳ");
    QueueClick(password);
    QueueKeys("mat khau");
    QueueClick(join);
    QueueKeys("x");  // goes nowhere, because the tap on the button ended the typing
    SendEventsInFrames(frameMilliseconds);
    EXPECT_EQ(std::exchange(sent, ""), "thuỳ/mat khau") << frameMilliseconds;
    EXPECT_EQ(account.value + password.value, "") << frameMilliseconds;
  }
}

TEST_F(InputDispatchTest, TwoQuickTapsReachTwoNeighbouringButtons) {
  Show(R"(
    <Object>
      <Sprite.Button name="card" at="-16 0" picture="input" size="30 90"/>
      <Sprite.Button name="partner" at="16 0" picture="input" size="30 90"/>
    </Object>)");
  Button& card = *stage.Find("card").Get<Button>();
  Button& partner = *stage.Find("partner").Get<Button>();
  std::string clicked;
  card.clicked.Add([&] { clicked += "card "; });
  partner.clicked.Add([&] { clicked += "partner "; });
  for (const uint32_t frameMilliseconds : {16, 200, 1000}) {
    stage.RunFor(untilTapsAreForgotten);
    QueueClick(card);
    QueueClick(partner);
    SendEventsInFrames(frameMilliseconds);
    EXPECT_EQ(std::exchange(clicked, ""), "card partner ") << frameMilliseconds;
  }
}

TEST_F(InputDispatchTest, TwoSlowTapsDoNotSelectAWord) {
  Show(R"(<Object><Sprite.TextInput name="name" at="0 0" picture="input" size="300 68"/></Object>)");
  TextInput& name = *stage.Find("name").Get<TextInput>();
  for (const uint32_t frameMilliseconds : {16, 200, 1000}) {
    stage.RunFor(untilTapsAreForgotten);
    name.value = "thu";
    QueueClick(name);
    lastEventMilliseconds += 450;  // too long for a double tap
    QueueClick(name);
    QueueKeys("y");
    SendEventsInFrames(frameMilliseconds);
    EXPECT_EQ(name.value, "thuy") << frameMilliseconds;
  }
}

TEST_F(InputDispatchTest, ABackKeyAndATapInOneFrameCloseOnlyThePopup) {
  struct Scene : Component {
    Ref<Button> closeButton;  // closes the popup in front of the scene
    std::string closed;
    void OnFrame() override {
      if (Keys::WasBackReleased()) Close();
    }
    void Close() {  // the popup, or the whole scene if the popup is already closed
      closed += closeButton->IsActive() ? "popup " : "scene ";
      closeButton->object.SetActive(false);
    }
  };
  Scene& scene = NewObject(stage.SceneRoot()).Add<Scene>();
  scene.closeButton = *Show("<Widget.Button size='100 100'/>").Get<Button>();
  scene.closeButton->clicked.Add([&] { scene.Close(); });
  const std::string_view escape = "\x1b";  // counts as the back key
  QueueKeys(escape);
  QueueClick(*scene.closeButton);
  SendEventsInFrames(800);  // a single frame gets the key and the tap
  EXPECT_EQ(scene.closed, "popup ");
}

}  // namespace engine
