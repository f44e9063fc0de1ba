#include "engine/stage/stage.h"

#include <algorithm>

namespace engine {

double Now() { return Stage::current->now_; }
double RealTime() { return Stage::current->realNow_; }
float FrameTime() { return Stage::current->frameTime_; }
uint64_t FrameNumber() { return Stage::current->frame_; }

Stage::Stage() : scene_(std::make_unique<Object>()), kept_(std::make_unique<Object>()) {
  if (current) throw std::logic_error("there is a stage already");
  current = this;
  scene_->active_ = kept_->active_ = true;
  kept_->name = "kept";
}

Stage::~Stage() {
  scene_->DestroyNow();
  kept_->DestroyNow();
  buried_.push_back(std::move(scene_));
  buried_.push_back(std::move(kept_));
  calls_.clear();
  motions = {};
  BuryTheDead();
  current = nullptr;
}

void Stage::Step(Seconds time) {
  if (stepping_) throw std::logic_error("a frame cannot run inside a frame; co_await what you wait for");
  stepping_ = true;
  ++frame_;
  realNow_ += time.count();
  now_ += time.count() * timeScale;
  frameTime_ = static_cast<float>(time.count() * timeScale);

  Guard("stage", "frameBegan", [&] { frameBegan(); });
  RunFrames();
  RunCalls();
  RunRoutines();
  motions.Step(now_);
  BuryTheDead();
  if (!nextScene_.empty() && !hasQuit) ChangeScene();
  Guard("stage", "frameEnds", [&] { frameEnds(); });
  stepping_ = false;
}

void Stage::Advance(Seconds time) {
  for (double end = realNow_ + time.count(); realNow_ + 1e-6 < end;) Step();
}

void Stage::RunFrames() {
  for (size_t i = 0, count = frames_.size(); i < count && !hasQuit; ++i) {
    Component* component = frames_[i].Get();
    if (!component || !component->active_ || component->started_) continue;
    component->started_ = true;
    Guard(*component, "OnFirstFrame", [&] { component->OnFirstFrame(); });
  }
  for (size_t i = 0, count = frames_.size(); i < count && !hasQuit; ++i) {
    Component* component = frames_[i].Get();
    if (!component || !component->active_ || !component->started_) continue;
    Guard(*component, "OnFrame", [&] { component->OnFrame(); });
  }
  std::erase_if(frames_, [](Ref<Component>& component) {
    if (component && component->active_ && (component->needsFrames_ || !component->started_)) return false;
    if (component) component->listed_ = false;
    return true;
  });
}

void Stage::RunCalls() {
  while (!hasQuit) {  // the earliest first, also in a frame that took long
    size_t next = calls_.size();
    for (size_t i = 0; i < calls_.size(); ++i) {
      const Call& call = calls_[i];
      if (!call.owner || call.since == frame_ || now_ + 1e-6 < call.due) continue;
      if (next == calls_.size() || call.due < calls_[next].due) next = i;
    }
    if (next == calls_.size()) break;
    calls_[next].since = frame_;
    Component& owner = *calls_[next].owner;
    auto call = std::move(calls_[next].call);  // the list may grow meanwhile
    if (calls_[next].period <= 0) calls_[next].owner = nullptr;
    Guard(owner, "delayed call", call);
    calls_[next].call = std::move(call);
    calls_[next].due =
        std::max(calls_[next].due + calls_[next].period, now_);  // turns that were missed are not made up
  }
  std::erase_if(calls_, [](Call& call) { return !call.owner; });
}

// ---- routines -----------------------------------------------------------------------------------
void Stage::StepRoutine(size_t index) {
  jobs_[index].since = frame_;
  Component& host = *jobs_[index].host;
  auto handle = jobs_[index].routine.Get();  // the list may grow meanwhile, the routine stays where it is
  bool goesOn = false;
  Guard(host, "routine", [&] { goesOn = Routine::Advance(handle); });
  if (!goesOn && !jobs_[index].stopped) Stop(jobs_[index]);
}

void Stage::Stop(Job& job) {
  job.stopped = true;
  Routine gone = std::move(job.routine);  // its locals go last: they may begin something new, and so move the list
}

void Stage::StopRoutinesOf(const Component* host) {
  for (size_t i = 0; i < jobs_.size(); ++i) {
    if (jobs_[i].host == host && !jobs_[i].stopped) Stop(jobs_[i]);
  }
}

void Stage::StopBrokenRoutines() {
  for (size_t i = 0; i < jobs_.size(); ++i) {
    if (!jobs_[i].stopped && (!jobs_[i].host || !jobs_[i].routine.MayGoOn())) Stop(jobs_[i]);
  }
}

void Stage::RunRoutines() {
  for (size_t i = 0, count = jobs_.size(); i < count && !hasQuit; ++i) {
    if (jobs_[i].stopped || jobs_[i].since == frame_) continue;
    if (!jobs_[i].routine.IsWaiting()) StepRoutine(i);
  }
  std::erase_if(jobs_, [](Job& job) { return job.stopped; });
}

void Running::Stop() {
  for (auto& job : Stage::current->jobs_) {
    if (job.id == id && !job.stopped) return Stage::current->Stop(job);
  }
}

bool Running::IsOver() {
  auto job = std::ranges::find(Stage::current->jobs_, id, &Stage::Job::id);
  return job == Stage::current->jobs_.end() || job->stopped;
}

// ---- endings and scenes -------------------------------------------------------------------------
void Stage::BuryTheDead() {
  for (size_t i = 0; i < dying_.size(); ++i) {
    Object* object = dying_[i].object.Get();
    if (object && now_ + 1e-6 < dying_[i].due) continue;
    dying_[i].object = nullptr;
    if (object) object->DestroyNow();
  }
  std::erase_if(dying_, [](Dying& dying) { return !dying.object; });
  while (!buried_.empty() || !buriedComponents_.empty()) {  // what their fields hold may end further objects
    auto objects = std::exchange(buried_, {});
    auto components = std::exchange(buriedComponents_, {});  // these go first: they know their object
  }
}

void Stage::LoadScene(std::string name) { nextScene_ = std::move(name); }

void Stage::ChangeScene() {
  auto next = std::make_unique<Object>();
  next->name = std::exchange(nextScene_, {});
  // Built while it sleeps, so that a broken file leaves the player where he is.
  if (buildScene && !Guard(next->name, "scene", [&] { buildScene(next->name, *next); })) return;

  scene_->DestroyNow();
  buried_.push_back(std::exchange(scene_, std::move(next)));  // gone before the new one wakes
  SetUnit(1);
  scene_->Wake([&] { Guard(scene_->name, "onSceneLoaded", [&] { onSceneLoaded(scene_->name); }); });
  BuryTheDead();
}

void Stage::SetUnit(float unit) { scene_->scale = kept_->scale = {unit, unit, 1}; }

void Stage::SetPaused(bool paused) {
  if (std::exchange(paused_, paused) == paused) return;
  Each<Component>([&](Component& component) {
    if (component.active_) Guard(component, "OnPause", [&] { component.OnPause(paused); });
  });
}

void Stage::Quit() {
  if (std::exchange(hasQuit, true)) return;
  Each<Component>([&](Component& component) {
    if (component.active_) Guard(component, "OnQuit", [&] { component.OnQuit(); });
  });
}

Object* Stage::Find(std::string_view name) const {
  Object* found = scene_->FindBelow(name);
  return found ? found : kept_->FindBelow(name);
}

std::vector<Ref<Object>> Stage::Tagged(std::string_view tag) const {
  std::vector<Ref<Object>> found;
  auto search = [&](auto& self, Object& object) -> void {
    if (object.IsActive() && object.tag == tag) found.push_back(object);
    for (auto& child : object.Children()) self(self, *child);
  };
  search(search, *scene_);
  search(search, *kept_);
  return found;
}

}  // namespace engine
