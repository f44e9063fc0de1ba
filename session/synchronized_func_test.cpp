#include "session/synchronized_func.h"

#include "core/testing.h"

namespace plazio {
namespace {

struct SynchronizedFuncTest : StageTest {
  SynchronizedFunc& chain = stage.Add<SynchronizedFunc>();
  std::string done;
  auto Note(const std::string& what, int error = 0) {
    return [=, this] { return done += what, error; };
  }
  Routine Work(std::string what) {
    done += what;
    co_await 1s;
    done += what;
  }
  auto Working(const std::string& what) {
    return [=, this] { return Work(what); };
  }
};

TEST_F(SynchronizedFuncTest, ASignalSentBeforeTheWaitIsNotLost) {
  chain.BindFunction("begin", Note("a", 1));
  chain.BindFunction("begin", [this] {  // sends its signal before the chain waits for it
    done += 'b';
    chain.AdvanceAndSignal("ready");
    return 0;
  });
  chain.WaitForSignal("wait", "ready");
  chain.BindFunction("go on", Note("c"));
  chain.WaitForSignal("wait again", "now");
  chain.SetStateChain({"begin", "wait", "go on", "wait again", "end"});
  stage.Advance(1s);
  EXPECT_EQ(done, "") << "the chain ran before it was started";
  chain.StartStateChain();
  stage.Advance(1s);
  EXPECT_EQ(done, "abc");
  chain.OnSignal("ready");  // belongs to an earlier wait
  stage.Advance(1s);
  EXPECT_EQ(chain.GetCurrentState(), "wait again");
  chain.JumpToState("go on");
  EXPECT_EQ(done, "abcc");
  stage.Advance(1s);
  chain.OnSignal("now");
  stage.Advance(1s);
  EXPECT_EQ(chain.GetCurrentState(), "end");
}

TEST_F(SynchronizedFuncTest, RunsRoutinesInSequenceOrInParallel) {
  chain.BindCoroutine("in turn", FuncType::SYNC_ENUMERATOR, {{"one", Working("1")}, {"two", Working("2")}});
  chain.BindCoroutine("together", FuncType::ASYNC_ENUMERATOR, "three", Working("3"));
  chain.BindCoroutine("together", FuncType::ASYNC_ENUMERATOR, "four", Working("4"));
  chain.BindFunction("meanwhile", Note("-"));
  chain.WaitForCoroutine("both", "together");
  chain.BindFunction("end", Note("."));
  chain.SetStateChain({"in turn", "together", "meanwhile", "both", "end"});
  chain.StartStateChain();
  stage.Advance(1.5s);
  chain.JumpToState("end");
  EXPECT_EQ(done, "112") << "a jump interrupted routines that run in sequence";
  stage.Advance(5s);
  EXPECT_EQ(done, "112234-34.");
}

TEST_F(SynchronizedFuncTest, StopsOnlyRoutinesThatStillRun) {
  chain.BindCoroutine("work", FuncType::ASYNC_ENUMERATOR, "one", Working("1"));
  for (const Seconds until : {Seconds(2), Seconds(0.5)}) {
    chain.StartCustomCoroutine("one", FuncType::ASYNC_ENUMERATOR);
    stage.Advance(until);
  }
  chain.StopCustomCoroutine("one", FuncType::ASYNC_ENUMERATOR);
  stage.Advance(2s);
  EXPECT_EQ(done, "111");
}

}  // namespace
}  // namespace plazio
