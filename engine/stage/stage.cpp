#include "engine/stage/stage.h"

#include <algorithm>

namespace engine {

double GameTime() { return Stage::current->gameTime_; }
double RealTime() { return Stage::current->realTime_; }
float DeltaTime() { return Stage::current->frameTime_; }
uint64_t FrameNumber() { return Stage::current->frameNumber_; }

Stage::Stage() : sceneRoot_(std::make_unique<Object>()), persistentRoot_(std::make_unique<Object>()) {
  if (current) throw std::logic_error("there is a stage already");
  current = this;
  sceneRoot_->active_ = persistentRoot_->active_ = true;
  persistentRoot_->name = "persistent";
}

Stage::~Stage() {
  sceneRoot_->DestroyNow();
  persistentRoot_->DestroyNow();
  destroyedObjects_.push_back(std::move(sceneRoot_));
  destroyedObjects_.push_back(std::move(persistentRoot_));
  delayedCalls_.clear();
  tweenRunner = {};
  DestroyDueObjects();
  DeleteDestroyedObjects();
  current = nullptr;
}

void Stage::Step(Seconds unscaledTime) {
  if (isInFrame_) throw std::logic_error("a frame cannot run inside another frame; use co_await to wait");
  isInFrame_ = true;
  ++frameNumber_;
  realTime_ += unscaledTime.count();
  gameTime_ += unscaledTime.count() * timeScale;
  frameTime_ = static_cast<float>(unscaledTime.count() * timeScale);

  TryOrLog("stage", "frameBegan", [&] { frameBegan(); });
  UpdateComponents();
  RunDelayedCalls();
  RunRoutines();
  tweenRunner.Step(gameTime_);
  DestroyDueObjects();
  DeleteDestroyedObjects();
  if (!nextSceneName_.empty() && !hasQuit) ChangeScene();
  TryOrLog("stage", "updatesEnded", [&] { updatesEnded(); });
  isInFrame_ = false;
}

void Stage::RunFor(Seconds unscaledTime) {
  const double end = realTime_ + unscaledTime.count();
  while (realTime_ + clockTolerance < end) Step();
}

void Stage::UpdateComponents() {
  for (size_t i = 0, count = componentsToUpdate_.size(); i < count && !hasQuit; ++i) {
    Component* component = componentsToUpdate_[i].Get();
    if (!component || !component->active_ || component->hadFirstFrame_) continue;
    component->hadFirstFrame_ = true;
    TryOrLog(*component, "OnFirstFrame", [&] { component->OnFirstFrame(); });
  }
  for (size_t i = 0, count = componentsToUpdate_.size(); i < count && !hasQuit; ++i) {
    Component* component = componentsToUpdate_[i].Get();
    if (!component || !component->active_ || !component->hadFirstFrame_) continue;
    TryOrLog(*component, "OnFrame", [&] { component->OnFrame(); });
  }
  std::erase_if(componentsToUpdate_, [](Ref<Component>& component) {
    if (component && component->active_ && (component->needsFrames_ || !component->hadFirstFrame_)) return false;
    if (component) component->isInUpdateList_ = false;
    return true;
  });
}

void Stage::RunDelayedCalls() {
  while (!hasQuit) {  // the earliest first, if several are due after a long frame
    const size_t none = delayedCalls_.size();
    size_t next = none;
    for (size_t i = 0; i < delayedCalls_.size(); ++i) {
      const DelayedCall& call = delayedCalls_[i];
      const bool isDue = gameTime_ + clockTolerance >= call.dueAtGameTime;
      if (!call.owner || call.handledInFrame == frameNumber_ || !isDue) continue;
      if (next == none || call.dueAtGameTime < delayedCalls_[next].dueAtGameTime) next = i;
    }
    if (next == none) break;
    delayedCalls_[next].handledInFrame = frameNumber_;
    Component& owner = *delayedCalls_[next].owner;
    // Moved out of the list, because the call may add others, which can reallocate the list.
    auto call = std::move(delayedCalls_[next].call);
    if (delayedCalls_[next].secondsBetweenCalls <= 0) delayedCalls_[next].owner = nullptr;  // removed below
    TryOrLog(owner, "delayed call", call);
    delayedCalls_[next].call = std::move(call);
    // If several periods passed during a long frame, only one more call follows, in the next frame.
    delayedCalls_[next].dueAtGameTime =
        std::max(delayedCalls_[next].dueAtGameTime + delayedCalls_[next].secondsBetweenCalls, gameTime_);
  }
  std::erase_if(delayedCalls_, [](DelayedCall& call) { return !call.owner; });
}

// ---- routines -----------------------------------------------------------------------------------
void Stage::RunRoutineToNextWait(size_t index) {
  routines_[index].lastRunInFrame = frameNumber_;
  Component& starter = *routines_[index].starter;
  auto handle = routines_[index].routine.Get();  // stays valid if the routine starts others and the list is reallocated
  bool isUnfinished = false;
  TryOrLog(starter, "routine", [&] { isUnfinished = Routine::RunToNextWait(handle); });
  if (!isUnfinished && !routines_[index].stopped) StopRoutine(routines_[index]);
}

void Stage::StopRoutine(RoutineEntry& entry) {
  entry.stopped = true;
  // The coroutine is destroyed last, because destructors of its local variables may start routines. That can reallocate
  // the list that holds `entry`.
  Routine routine = std::move(entry.routine);
}

void Stage::StopRoutinesStartedBy(const Component* starter) {
  for (size_t i = 0; i < routines_.size(); ++i) {
    if (routines_[i].starter == starter && !routines_[i].stopped) StopRoutine(routines_[i]);
  }
}

void Stage::StopOrphanedRoutines() {
  for (size_t i = 0; i < routines_.size(); ++i) {
    if (routines_[i].stopped) continue;
    if (!routines_[i].starter || !routines_[i].routine.CanEverResume()) StopRoutine(routines_[i]);
  }
}

void Stage::RunRoutines() {
  for (size_t i = 0, count = routines_.size(); i < count && !hasQuit; ++i) {
    if (routines_[i].stopped || routines_[i].lastRunInFrame == frameNumber_) continue;
    if (!routines_[i].routine.IsWaiting()) RunRoutineToNextWait(i);
  }
  std::erase_if(routines_, [](RoutineEntry& entry) { return entry.stopped; });
}

void RunningRoutine::Stop() {
  for (auto& entry : Stage::current->routines_) {
    if (entry.id == id && !entry.stopped) return Stage::current->StopRoutine(entry);
  }
}

bool RunningRoutine::IsOver() {
  auto entry = std::ranges::find(Stage::current->routines_, id, &Stage::RoutineEntry::id);
  return entry == Stage::current->routines_.end() || entry->stopped;
}

// ---- destruction and scenes ---------------------------------------------------------------------
void Stage::DestroyDueObjects() {
  for (size_t i = 0; i < delayedDestroys_.size(); ++i) {
    Object* object = delayedDestroys_[i].object.Get();
    if (object && gameTime_ + clockTolerance < delayedDestroys_[i].dueAtGameTime) continue;
    delayedDestroys_[i].object = nullptr;
    if (object) object->DestroyNow();
  }
  std::erase_if(delayedDestroys_, [](DelayedDestroy& entry) { return !entry.object; });
}

void Stage::DeleteDestroyedObjects() {
  // Destructors may destroy more objects.
  while (!destroyedObjects_.empty() || !destroyedComponents_.empty()) {
    auto objects = std::exchange(destroyedObjects_, {});
    auto components = std::exchange(destroyedComponents_, {});  // freed before the objects that they refer to
  }
}

void Stage::LoadScene(std::string name) { nextSceneName_ = std::move(name); }

void Stage::ChangeScene() {
  auto next = std::make_unique<Object>();
  next->name = std::exchange(nextSceneName_, {});
  // The new scene is still inactive. If its file is broken, the player stays in the old one.
  if (buildScene && !TryOrLog(next->name, "scene", [&] { buildScene(next->name, *next); })) return;

  sceneRoot_->DestroyNow();  // before the new scene becomes active
  destroyedObjects_.push_back(std::exchange(sceneRoot_, std::move(next)));
  SetWorldUnitsPerDesignPixel(1);
  sceneRoot_->Activate([&] { TryOrLog(sceneRoot_->name, "onSceneLoaded", [&] { onSceneLoaded(sceneRoot_->name); }); });
  DestroyDueObjects();
  DeleteDestroyedObjects();
}

void Stage::SetWorldUnitsPerDesignPixel(float factor) {
  sceneRoot_->scale = persistentRoot_->scale = {factor, factor, 1};
}

void Stage::SetAppInBackground(bool isInBackground) {
  if (isAppInBackground_ == isInBackground) return;
  isAppInBackground_ = isInBackground;
  ForEach<Component>([&](Component& component) {
    if (component.active_) TryOrLog(component, "OnPause", [&] { component.OnPause(isInBackground); });
  });
}

void Stage::Quit() {
  if (hasQuit) return;
  hasQuit = true;
  ForEach<Component>([&](Component& component) {
    if (component.active_) TryOrLog(component, "OnQuit", [&] { component.OnQuit(); });
  });
}

Object* Stage::Find(std::string_view name) const {
  Object* found = sceneRoot_->FindDescendant(name);
  return found ? found : persistentRoot_->FindDescendant(name);
}

std::vector<Ref<Object>> Stage::FindActiveByTag(std::string_view tag) const {
  std::vector<Ref<Object>> found;
  auto search = [&](auto& self, Object& object) -> void {
    if (object.IsActive() && object.tag == tag) found.push_back(object);
    for (auto& child : object.Children()) self(self, *child);
  };
  search(search, *sceneRoot_);
  search(search, *persistentRoot_);
  return found;
}

}  // namespace engine
