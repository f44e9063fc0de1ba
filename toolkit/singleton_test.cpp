#include "toolkit/singleton.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

template <template <class> class Base> struct TestSingleton : Base<TestSingleton<Base>> {
  int awakeCount = 0;
  void AwakeEx() override { ++awakeCount; }
  static const ClassInfo& Class() {
    static const ClassInfo info{"TestSingleton"};
    return info;
  }
};

struct SingletonTest : StageTest {
  void ChangeScene() {
    stage.LoadScene("next");
    stage.Step();
  }
};

TEST_F(SingletonTest, ASecondInstanceIsDestroyedWhileTheFirstOneExists) {
  using Manager = TestSingleton<Singleton>;
  EXPECT_FALSE(Manager::Instance()) << "there is an instance although none was created";
  Manager& first = NewObject(stage.SceneRoot()).Add<Manager>();
  Object& other = NewObject(stage.SceneRoot());
  Manager& second = other.Add<Manager>();
  EXPECT_EQ(Manager::Instance(), &first);
  EXPECT_EQ(first.awakeCount, 1);
  EXPECT_FALSE(other.IsAlive());
  EXPECT_EQ(second.awakeCount, 0);  // its memory is freed at the end of the frame

  ChangeScene();
  EXPECT_FALSE(Manager::HasInstance());
  Manager& next = NewObject(stage.SceneRoot()).Add<Manager>();
  EXPECT_EQ(Manager::Instance(), &next);
}

TEST_F(SingletonTest, ASingletonCanStayWhenAnotherSceneOpens) {
  using Manager = TestSingleton<SingletonDontDestroy>;
  Manager& first = NewObject(stage.SceneRoot()).Add<Manager>();
  ChangeScene();
  NewObject(stage.SceneRoot()).Add<Manager>();  // a second one, which must not replace the first one
  EXPECT_EQ(Manager::Instance(), &first);
}

TEST_F(SingletonTest, ASingletonCanBeCreatedByItsFirstUse) {
  using Local = TestSingleton<SingletonLazyLoad>;
  using Lasting = TestSingleton<MonoSingleton>;
  EXPECT_FALSE(Local::HasInstance());
  Ref<Local> local = Local::Instance();
  Ref<Lasting> lasting = Lasting::Instance();
  EXPECT_EQ(Local::Instance(), local);
  EXPECT_EQ(lasting->awakeCount, 1);
  ChangeScene();
  EXPECT_FALSE(local);
  EXPECT_TRUE(Local::Instance()) << "no new instance was created after the old one was destroyed with its scene";
  EXPECT_EQ(Lasting::Instance(), lasting);
}

TEST_F(SingletonTest, NoSingletonIsCreatedAfterTheAppQuits) {
  stage.Quit();
  EXPECT_FALSE(TestSingleton<MonoSingleton>::Instance());
}

}  // namespace
}  // namespace plazio
