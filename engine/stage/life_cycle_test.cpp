// The order in which the life-cycle methods of components run, and what they may do.
#include <set>

#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;
Lines calls;
Lines TakeCalls() { return std::exchange(calls, {}); }

// Records the calls of its life-cycle methods. Each also runs its function in `actionsByStep`, if there is one.
class RecordingComponent : public Component {
 public:
  std::map<std::string, std::function<void()>> actionsByStep;
  void OnCreated() override { Step("created"); }
  void OnActive() override { Step("active"); }
  void OnFirstFrame() override { Step("first"); }
  void OnFrame() override { Step("frame"); }
  void OnInactive() override { Step("inactive"); }
  void OnDestroyed() override { Step("destroyed"); }
  void OnPause(bool paused) override { Step(paused ? "paused" : "resumed"); }
  void OnQuit() override { Step("quit"); }
  void OnEvent() { Step("gets the event"); }
  Routine WaitForever() {
    struct RecordStopOnExit {
      RecordingComponent& component;
      ~RecordStopOnExit() { component.Step("routine stopped"); }
    } recordStop{*this};
    while (true) co_await NextFrame();
  }

 private:
  void Step(const std::string& step) {
    calls.push_back(object.name + " " + step);
    if (auto action = actionsByStep.find(step); action != actionsByStep.end()) action->second();
  }
  FIELDS(RecordingComponent, Component)
};
COMPONENT(RecordingComponent)

class LifeCycle : public StageTest {
 public:
  ~LifeCycle() override { calls.clear(); }
  RecordingComponent& Add(const char* name, Object* parent = nullptr) {
    return NewObject(parent ? *parent : stage.SceneRoot(), name).Add<RecordingComponent>();
  }
};

TEST_F(LifeCycle, AFrameRunsItsPartsInAFixedOrder) {
  struct FramePartRecorder : Component {
    Routine RecordInNextFrame() {
      co_await NextFrame();
      calls.push_back("routine");
    }
    void Call() { calls.push_back("delayed call"); }
    void OnDestroyed() override { calls.push_back("objects are destroyed"); }
  };
  FramePartRecorder& recorder = NewObject(stage.SceneRoot()).Add<FramePartRecorder>();
  recorder.Start(recorder.RecordInNextFrame());
  recorder.CallLater(0s, &FramePartRecorder::Call);
  StartNumberTween(recorder, /*from=*/0, /*to=*/1, 0s, [](float) { calls.push_back("tween"); });
  recorder.object.DestroyAtFrameEnd();
  Add("other");
  stage.frameBegan.Add([] { calls.push_back("input"); });
  stage.buildScene = [](const std::string&, Object&) { calls.push_back("scene change"); };
  stage.LoadScene("Next");
  TakeCalls();
  stage.Step();
  EXPECT_EQ(TakeCalls(), (Lines{"input", "other first", "other frame", "delayed call", "routine", "tween",
                                "objects are destroyed", "scene change", "other inactive", "other destroyed"}));
}

TEST_F(LifeCycle, ACopyIsCompleteBeforeOnCreated) {
  Object& pairTemplate = templates.Add("Pair", R"(
    <RecordingComponent>
      <RecordingComponent name="child"/>
      <RecordingComponent name="off" active="false"/>
    </RecordingComponent>)");
  pairTemplate.Get<RecordingComponent>()->SetEnabled(false);
  EXPECT_EQ(TakeCalls(), Lines{});  // a template gets no life-cycle calls
  Object& pair = CopyTree(pairTemplate, stage.SceneRoot(), "pair");
  calls.push_back("the caller goes on");
  stage.Step();
  EXPECT_EQ(TakeCalls(), (Lines{"pair created", "child created", "child active", "the caller goes on", "child first",
                                "child frame"}));
  pair.Get<RecordingComponent>()->SetEnabled(true);
  pair.FindDescendant("off")->SetActive(true);
  EXPECT_EQ(TakeCalls(), (Lines{"pair active", "off created", "off active"}));
}

TEST_F(LifeCycle, AnInactiveObjectGetsNoEvents) {
  Event<> event;
  RecordingComponent& component = Add("a");
  component.actionsByStep["active"] = [&] { component.ListenUntilInactive(event, &RecordingComponent::OnEvent); };
  component.actionsByStep["inactive"] = [&] { event(); };  // still arrives; subscriptions end after OnInactive
  component.object.SetActive(false);
  component.object.SetActive(true);  // runs the new action "active", which subscribes
  TakeCalls();
  event();
  component.object.SetActive(false);
  event();
  EXPECT_EQ(TakeCalls(), (Lines{"a gets the event", "a inactive", "a gets the event"}));
  EXPECT_EQ(event.Count(), 0u);
}

TEST_F(LifeCycle, AnInactiveObjectRunsNoRoutines) {
  RecordingComponent& component = Add("a");
  component.Start(component.WaitForever());
  TakeCalls();
  component.object.SetActive(false);
  EXPECT_EQ(TakeCalls(), (Lines{"a inactive", "a routine stopped"}));
  component.object.SetActive(true);
  EXPECT_EQ(TakeCalls(), Lines{"a active"});
}

TEST_F(LifeCycle, AnObjectIsDestroyedWithItsDescendants) {
  RecordingComponent& parent = Add("parent");
  Add("child", &parent.object);
  Add("off", &parent.object).object.SetActive(false);
  Object& inactive = NewObject(parent.object);
  inactive.SetActive(false);
  Add("never created", &inactive);  // gets no OnCreated, so it must get no OnDestroyed either
  stage.Step();
  TakeCalls();
  Ref refToParent = parent;
  parent.object.DestroyNow();
  EXPECT_FALSE(refToParent);
  EXPECT_EQ(parent.object.name, "parent");  // its memory stays valid until the end of the frame
  EXPECT_EQ(TakeCalls(),
            (Lines{"parent inactive", "child inactive", "parent destroyed", "child destroyed", "off destroyed"}));
}

TEST_F(LifeCycle, AnObjectIsDestroyedAtTheRequestedTime) {
  RecordingComponent& soon = Add("soon");
  Ref later = Add("later");
  stage.Step();
  TakeCalls();
  soon.object.DestroyAtFrameEnd();
  later->object.DestroyAfter(3s);
  stage.Step();
  EXPECT_EQ(TakeCalls(), (Lines{"soon frame", "later frame", "soon inactive", "soon destroyed"}));
  stage.RunFor(2.9s);
  EXPECT_TRUE(later);
  stage.RunFor(0.2s);
  EXPECT_FALSE(later);
}

TEST_F(LifeCycle, TheOldSceneIsDestroyedBeforeTheNewOneBecomesActive) {
  stage.buildScene = [&](const std::string& name, Object& root) { Add(name.c_str(), &root); };
  stage.onSceneLoaded.Add([](const std::string& name) { calls.push_back(name + " is loaded"); });
  RecordingComponent& manager = Add("manager");
  manager.object.KeepAcrossScenes();
  stage.LoadScene("nowhere");
  stage.LoadScene("lobby");  // the last call in a frame counts
  stage.Step();
  TakeCalls();
  stage.LoadScene("lobby");  // a scene may load itself
  stage.Step();
  stage.Step();
  EXPECT_EQ(TakeCalls(),
            (Lines{"lobby first", "manager frame", "lobby frame", "lobby inactive", "lobby destroyed", "lobby created",
                   "lobby is loaded", "lobby active", "lobby first", "manager frame", "lobby frame"}));
  EXPECT_EQ(stage.SceneName(), "lobby");
  EXPECT_TRUE(manager.IsActive());
}

TEST_F(LifeCycle, TheOldSceneStaysIfTheNextOneFails) {
  stage.buildScene = [&](const std::string& name, Object& root) {
    Add(name.c_str(), &root);
    if (name == "broken") throw BadFile("broken.xml:1: no field \"x\"");
  };
  stage.LoadScene("lobby");
  stage.Step();
  ExpectError("broken.xml:1");
  stage.LoadScene("broken");
  stage.Step();
  EXPECT_EQ(stage.SceneName(), "lobby");
}

TEST_F(LifeCycle, ASceneRequestedDuringASceneChangeComesNext) {
  Add("a").actionsByStep["destroyed"] = [&] { stage.LoadScene("second"); };
  stage.LoadScene("first");
  stage.Step();
  EXPECT_EQ(stage.SceneName(), "first");
  stage.Step();
  EXPECT_EQ(stage.SceneName(), "second");
}

TEST_F(LifeCycle, PauseAndQuitReachOnlyActiveComponents) {
  Add("a");
  Add("b").object.SetActive(false);
  TakeCalls();
  stage.SetAppInBackground(true);
  stage.SetAppInBackground(true);  // repeated calls have no effect
  stage.SetAppInBackground(false);
  stage.Quit();
  stage.Quit();
  EXPECT_EQ(TakeCalls(), (Lines{"a paused", "a resumed", "a quit"}));
}

TEST_F(LifeCycle, NothingRunsAfterTheAppHasQuit) {
  Add("a").actionsByStep["frame"] = [&] { stage.Quit(); };
  Add("b").CallLater(0s, &RecordingComponent::OnEvent);
  stage.LoadScene("never");
  TakeCalls();
  stage.Step();
  EXPECT_EQ(TakeCalls(), (Lines{"a first", "b first", "a frame", "a quit", "b quit"}));
  EXPECT_NE(stage.SceneName(), "never");
}

// Checks that the life-cycle methods of the object with this name ran in a valid order, and OnFirstFrame at most once.
void ExpectValidOrder(const Lines& lines, const std::string& name) {
  // For each method, the methods that may run directly before it.
  static const std::map<std::string, std::set<std::string>> allowedBefore{
      {"created", {"nothing"}},
      {"active", {"created", "inactive"}},
      {"first", {"active"}},
      {"frame", {"active", "first", "frame"}},
      {"inactive", {"active", "first", "frame"}},
      {"destroyed", {"created", "inactive"}},
  };
  std::string last = "nothing";
  int firstFrames = 0;
  for (auto& line : lines) {
    std::string step = line.substr(line.find(' ') + 1);
    if (!line.starts_with(name + " ") || !allowedBefore.contains(step)) continue;
    EXPECT_TRUE(allowedBefore.at(step).contains(last)) << line << " after " << last;
    if (step == "first") ++firstFrames;
    last = step;
  }
  EXPECT_LE(firstFrames, 1) << name;
}

class LifeCycleActionsTest : public LifeCycle {
 public:
  using Action = std::function<void(RecordingComponent&)>;

  // Creates, shows and destroys a small tree. The object with this name runs `action` once, in its life-cycle method
  // `step`. Returns all calls.
  Lines RunTreeWith(const std::string& objectName, const std::string& step, const Action& action) {
    otherParent = &NewObject(stage.PersistentRoot(), "otherParent");
    Object& root = NewObject(stage.SceneRoot(), "root");
    root.SetActive(false);
    RecordingComponent& parent = Add("parent", &root);
    RecordingComponent& middle = Add("middle", &parent.object);
    RecordingComponent& child = Add("child", &middle.object);
    Add("sibling", &middle.object);
    for (RecordingComponent* component : {&parent, &middle, &child}) {
      if (component->object.name != objectName) continue;
      component->actionsByStep[step] = [component, &action, done = false]() mutable {
        if (!std::exchange(done, true)) action(*component);
      };
    }
    Ref<Object> rootIfAlive = root;  // the action can destroy the root
    root.SetActive(true);
    stage.Step();
    stage.Step();
    if (rootIfAlive) root.SetActive(false);
    if (rootIfAlive) root.SetActive(true);
    if (rootIfAlive) root.DestroyNow();
    stage.Step();
    // Some actions move objects to the persistent root.
    while (!stage.PersistentRoot().Children().empty()) stage.PersistentRoot().Children()[0]->DestroyNow();
    return TakeCalls();
  }

  Object* otherParent = nullptr;  // outside the tree
};

TEST_F(LifeCycleActionsTest, CanChangeTheirOwnTree) {
  const std::pair<const char*, Action> actions[] = {
      {"destroy", [](RecordingComponent& a) { a.object.DestroyNow(); }},
      {"destroy the parent", [](RecordingComponent& a) { a.object.Parent()->DestroyNow(); }},
      {"remove", [](RecordingComponent& a) { a.DestroyComponentNow(); }},
      {"deactivate", [](RecordingComponent& a) { a.object.SetActive(false); }},
      {"activate", [](RecordingComponent& a) { a.object.SetActive(true); }},
      {"deactivate and activate",
       [](RecordingComponent& a) {
         a.object.SetActive(false);
         a.object.SetActive(true);
       }},
      {"enable or disable", [](RecordingComponent& a) { a.SetEnabled(!a.IsEnabled()); }},
      {"move to another parent", [&](RecordingComponent& a) { a.object.SetParent(*otherParent, KeepWorldTransform); }},
      {"keep across scenes", [](RecordingComponent& a) { a.object.KeepAcrossScenes(); }},
      {"move the children to another parent",
       [&](RecordingComponent& a) {
         while (!a.object.Children().empty()) a.object.Children()[0]->SetParent(*otherParent);
       }},
      {"destroy the children",
       [](RecordingComponent& a) {
         while (!a.object.Children().empty()) a.object.Children()[0]->DestroyNow();
       }},
      {"add a child", [&](RecordingComponent& a) { Add("newborn", &a.object); }},
      {"copy the child",
       [](RecordingComponent& a) {
         if (auto* child = a.object.FindDescendant("child")) CopyTree(*child, a.object, "twin");
       }},
      {"throw", [](RecordingComponent&) { throw std::runtime_error("on purpose"); }},
      {"load a scene", [&](RecordingComponent&) { stage.LoadScene("next"); }},
      {"start a routine", [](RecordingComponent& a) { a.Start(a.WaitForever()); }},
  };
  for (const char* step : {"created", "active", "first", "frame", "inactive", "destroyed"}) {
    for (auto& [actionName, action] : actions) {
      for (const char* objectName : {"parent", "middle", "child"}) {
        SCOPED_TRACE(std::string(objectName) + " " + step + ": " + actionName);
        if (std::string(actionName) == "throw") ExpectError("on purpose");
        const Lines lines = RunTreeWith(objectName, step, action);
        for (const char* name : {"parent", "middle", "child", "sibling", "newborn", "twin"})
          ExpectValidOrder(lines, name);
        if (HasFailure()) {
          for (auto& line : lines) std::printf("  %s\n", line.c_str());
          return;
        }
      }
    }
  }
}

}  // namespace
}  // namespace engine
