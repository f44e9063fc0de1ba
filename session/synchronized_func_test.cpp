#include "session/synchronized_func.h"

#include "core/testing.h"

namespace plazio {
namespace {

struct SynchronizedFuncTest : StageTest {
  static constexpr Seconds manyFrames = 1s;  // one state begins per frame
  SynchronizedFunc& chain = stage.Create<SynchronizedFunc>();
  std::string calls;  // the names of the functions that were called, in their order
  // Returns a function that adds its name to `calls`.
  auto MakeFunction(const std::string& name, int errorCode = 0) {
    return [=, this] {
      calls += name;
      return errorCode;
    };
  }
  // Returns a routine that adds its name to `calls` when it begins, and again when it ends after 1 s.
  auto MakeRoutine(const std::string& name) {
    return [=, this] { return AddNameTwice(name); };
  }
  Routine AddNameTwice(std::string name) {
    calls += name;
    co_await 1s;
    calls += name;
  }
};

TEST_F(SynchronizedFuncTest, AChainWaitsForItsStart) {
  chain.BindFunction("begin", MakeFunction("a"));
  chain.SetStateChain({"begin"});
  stage.RunFor(manyFrames);
  EXPECT_EQ(calls, "");
  chain.StartStateChain();
  stage.RunFor(manyFrames);
  EXPECT_EQ(calls, "a");
}

TEST_F(SynchronizedFuncTest, AnErrorDoesNotStopTheChain) {
  const int anyError = 1;
  chain.BindFunction("begin", MakeFunction("a", anyError));
  chain.BindFunction("begin", MakeFunction("b"));
  chain.BindFunction("go on", MakeFunction("c"));
  chain.SetStateChain({"begin", "go on"});
  chain.StartStateChain();
  stage.RunFor(manyFrames);
  EXPECT_EQ(calls, "abc");
}

TEST_F(SynchronizedFuncTest, ASignalSentBeforeTheWaitIsNotLost) {
  chain.BindFunction("begin", [this] {  // sends its signal before the chain waits for it
    chain.EndWaitForSignal("ready");
    return 0;
  });
  chain.WaitForSignal("wait", "ready");
  chain.SetStateChain({"begin", "wait", "end"});
  chain.StartStateChain();
  stage.RunFor(manyFrames);
  EXPECT_EQ(chain.GetCurrentState(), "end");
}

TEST_F(SynchronizedFuncTest, ASignalOfAnEarlierWaitIsIgnored) {
  chain.WaitForSignal("wait", "ready");
  chain.WaitForSignal("wait again", "now");
  chain.SetStateChain({"wait", "wait again", "end"});
  chain.StartStateChain();
  const auto stateAfterSignal = [&](const char* signal) {
    stage.RunFor(manyFrames);
    chain.OnSignal(signal);
    stage.RunFor(manyFrames);
    return chain.GetCurrentState();
  };
  EXPECT_EQ(stateAfterSignal("ready"), "wait again");
  EXPECT_EQ(stateAfterSignal("ready"), "wait again");
  EXPECT_EQ(stateAfterSignal("now"), "end");
}

TEST_F(SynchronizedFuncTest, AJumpCallsTheStatesFunctionImmediately) {
  chain.BindFunction("begin", MakeFunction("a"));
  chain.WaitForSignal("wait", "ready");
  chain.SetStateChain({"begin", "wait"});
  chain.StartStateChain();
  stage.RunFor(manyFrames);
  EXPECT_EQ(calls, "a");
  chain.JumpToState("begin");
  EXPECT_EQ(calls, "aa");
}

TEST_F(SynchronizedFuncTest, RoutinesRunInSequenceOrInParallel) {
  chain.BindCoroutine("in turn", FuncType::SYNC_ENUMERATOR, {{"one", MakeRoutine("1")}, {"two", MakeRoutine("2")}});
  chain.BindCoroutine("together", FuncType::ASYNC_ENUMERATOR, "three", MakeRoutine("3"));
  chain.BindCoroutine("together", FuncType::ASYNC_ENUMERATOR, "four", MakeRoutine("4"));
  chain.BindFunction("meanwhile", MakeFunction("-"));
  chain.WaitForCoroutine("wait for both", "together");
  chain.BindFunction("end", MakeFunction("."));
  chain.SetStateChain({"in turn", "together", "meanwhile", "wait for both", "end"});
  chain.StartStateChain();
  stage.RunFor(5s);  // all routines end
  const std::string inTurn = "1122", together = "34", meanwhile = "-", bothEnd = "34", end = ".";
  EXPECT_EQ(calls, inTurn + together + meanwhile + bothEnd + end);
}

TEST_F(SynchronizedFuncTest, AJumpDoesNotInterruptRoutinesThatRunInSequence) {
  chain.BindCoroutine("in turn", FuncType::SYNC_ENUMERATOR, {{"one", MakeRoutine("1")}, {"two", MakeRoutine("2")}});
  chain.BindFunction("end", MakeFunction("."));
  chain.SetStateChain({"in turn", "end"});
  chain.StartStateChain();
  stage.RunFor(1.5s);  // routine 1 ended after 1 s, and routine 2 is running
  chain.JumpToState("end");
  EXPECT_EQ(calls, "112");
  stage.RunFor(2s);
  EXPECT_EQ(calls, "1122.");
}

TEST_F(SynchronizedFuncTest, ARestartedRoutineCanBeStopped) {
  chain.BindCoroutine("work", FuncType::ASYNC_ENUMERATOR, "one", MakeRoutine("1"));
  chain.StartCustomCoroutine("one", FuncType::ASYNC_ENUMERATOR);
  stage.RunFor(2s);
  EXPECT_EQ(calls, "11") << "the first routine did not end";
  chain.StartCustomCoroutine("one", FuncType::ASYNC_ENUMERATOR);
  stage.RunFor(0.5s);
  chain.StopCustomCoroutine("one", FuncType::ASYNC_ENUMERATOR);
  stage.RunFor(2s);
  EXPECT_EQ(calls, "111") << "the second routine did not begin, or was not stopped";
}

}  // namespace
}  // namespace plazio
