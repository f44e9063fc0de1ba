#include "engine/content/animator.h"

#include "engine/content/fields.h"
#include "engine/content/templates.h"
#include "engine/stage/stage.h"

namespace engine {

COMPONENT(Animator)

constexpr float timeTolerance = 1e-5f;  // seconds; the sum of the frame times can be a little too small

// ---- finding the fields of the tracks ---------------------------------------------------------------
bool Animator::BindClip() {
  tracks_.clear();
  boundClip_ = Templates::current->clips.FindOrLoad(clip);
  if (!boundClip_) {
    if (!clip.empty()) {
      Print(LogType::Error,
            DebugName() + ": no clip " + clip + ".xml; add it to the clips/ of a package that is mounted");
    }
    return false;
  }
  for (auto& track : boundClip_->tracks) {  // a broken track is logged and left out
    TryOrLog(*this, "clip", [&] { tracks_.push_back(BindTrack(track)); });
  }
  return true;
}

namespace {

// Reads the numbers of each key and the ease that leads to it. Returns how many numbers a key has, which must be the
// same for all keys. A function template, because Animator::NumberKey is private.
template <class NumberKey>
size_t ReadNumbersAndEases(const Clip::Track& track, std::vector<NumberKey>& numberKeys, const ReadContext& context) {
  size_t numbersPerKey = 0;
  for (auto& key : track.keys) {
    auto words = SplitAtSpacesAndCommas(key.text);
    NumberKey& numberKey = numberKeys.emplace_back(NumberKey{{}, Linear});
    const bool hasEase = words.size() > 1 && std::isalpha(words.back()[0]);
    if (hasEase) {
      Read(words.back(), numberKey.ease, context);
      words.pop_back();
    }
    if (&key == &track.keys.front()) numbersPerKey = words.size();
    if (words.empty() || words.size() != numbersPerKey || numbersPerKey > std::size(numberKey.numbers)) {
      throw BadValue("\"" + key.text + "\" does not have as many numbers as it should");
    }
    std::ranges::transform(words, numberKey.numbers, ReadNumber);
  }
  return numbersPerKey;
}

}  // namespace

Animator::BoundTrack Animator::BindTrack(const Clip::Track& track) {
  bool isSelf = track.objectName == "self" || track.objectName == object.name;
  Object* target = isSelf ? &object : object.FindDescendant(track.objectName);
  if (!target) throw BadFile(track.errorPrefix + "no object \"" + track.objectName + "\"");

  BoundTrack bound{.track = &track,
                   .object = target,
                   .component = nullptr,
                   .fieldOwner = target,
                   .field = nullptr,
                   .fieldNumbers = {},
                   .numberKeys = {},
                   .appliedKeyIndex = {}};
  if (track.fieldName == "at") {
    bound.fieldNumbers = AnimatableNumbers(target->position);
  } else if (track.fieldName == "turn") {
    bound.fieldNumbers = AnimatableNumbers(target->rotation);
  } else if (track.fieldName == "scale") {
    bound.fieldNumbers = AnimatableNumbers(target->scale);
  } else if (track.fieldName != "active") {
    for (auto& component : target->Components()) {
      bound.field = component->Info().FindField(track.fieldName);
      if (!bound.field) continue;
      bound.component = component.get();
      bound.fieldOwner = *component;
      bound.fieldNumbers = bound.field->type->animatableNumbers(bound.field->addressIn(*component));
      break;
    }
    if (!bound.field) throw BadFile(track.errorPrefix + "no field \"" + track.fieldName + "\"");
  }
  if (!bound.fieldNumbers.empty()) ReadKeysAsNumbers(bound);
  return bound;
}

void Animator::ReadKeysAsNumbers(BoundTrack& bound) {
  const Clip::Track& track = *bound.track;
  Object& target = *bound.object;
  size_t numbersPerKey = 0;
  try {
    numbersPerKey = ReadNumbersAndEases(track, bound.numberKeys,
                                        {.searchRoot = target, .holder = target, .findOrLoadTemplate = {}});
    if (numbersPerKey > bound.fieldNumbers.size()) throw BadValue("too many numbers for \"" + track.fieldName + "\"");
  } catch (const BadValue& error) {
    throw BadFile(track.errorPrefix + error.what());
  }
  // As in templates, a single number rotates the object on the screen, or scales its width and height.
  if (track.fieldName == "turn" && numbersPerKey == 1) {
    bound.fieldNumbers = AnimatableNumbers(target.rotation.z);
  } else if (track.fieldName == "scale" && numbersPerKey == 1) {
    for (auto& value : bound.numberKeys) value.numbers[1] = value.numbers[0];
    bound.fieldNumbers = bound.fieldNumbers.first(2);
  } else {
    bound.fieldNumbers = bound.fieldNumbers.first(numbersPerKey);
  }
}

// ---- playing ------------------------------------------------------------------------------------------
void Animator::ApplyTracks() {
  uint32_t playNumber = playNumber_;
  // ApplySteppedKey may activate components, which may play another clip. Then this loop ends.
  for (size_t i = 0; i < tracks_.size() && playNumber == playNumber_; ++i) {
    BoundTrack& bound = tracks_[i];
    if (!bound.fieldOwner) continue;
    auto& keys = bound.track->keys;
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time + timeTolerance) ++next;
    size_t previous = next ? next - 1 : 0;
    if (bound.fieldNumbers.empty()) {
      if (bound.appliedKeyIndex != previous) ApplySteppedKey(bound, previous);
      continue;
    }
    next = std::min(next, keys.size() - 1);
    const NumberKey& from = bound.numberKeys[previous];
    const NumberKey& to = bound.numberKeys[next];
    float seconds = keys[next].time - keys[previous].time;  // 0 before the first key and after the last one
    float progress = seconds > 0 ? to.ease((time - keys[previous].time) / seconds) : 0;
    for (size_t k = 0; k < bound.fieldNumbers.size(); ++k) {
      bound.fieldNumbers[k] = from.numbers[k] + (to.numbers[k] - from.numbers[k]) * progress;
    }
  }
}

void Animator::ApplySteppedKey(BoundTrack& bound, size_t keyIndex) {
  bound.appliedKeyIndex = keyIndex;
  auto playingClip = boundClip_;  // keeps the clip alive if a component that becomes active plays another one
  const Clip::Track& track = *bound.track;
  const auto findOrLoadTemplate = [](std::string_view name) { return Templates::current->FindOrLoad(name); };
  ReadContext context{.searchRoot = object, .holder = *bound.object, .findOrLoadTemplate = findOrLoadTemplate};
  TryOrLog(*this, "clip", [&] {
    try {
      if (bound.field)
        return bound.field->type->read(bound.field->addressIn(*bound.component), track.keys[keyIndex].text, context);
      bool isActive = true;  // without a field, the track can only be "active"
      Read(track.keys[keyIndex].text, isActive, context);
      bound.object->SetActive(isActive);
    } catch (const BadValue& error) {
      throw BadFile(track.errorPrefix + error.what());
    }
  });
}

Animator::PlayingClip Animator::Play(std::string_view name) {
  clip = name;
  PlayingClip handle;
  handle.animator = *this;
  handle.playNumber = ++playNumber_;
  playing = BindClip();
  Rewind();
  return handle;
}

void Animator::Rewind() {
  time = 0;
  callsRaisedUntil_ = -1;
  lastStepGameTime_ = GameTime();
  ApplyTracks();
}

bool Animator::PlayingClip::IsOver() { return !animator || !animator->playing || animator->playNumber_ != playNumber; }

Seconds Animator::ClipDuration(std::string_view name) {
  auto found = Templates::current->clips.FindOrLoad(name);
  return Seconds(found ? found->seconds : 0);
}

void Animator::OnActive() {
  lastStepGameTime_ = GameTime();  // the clip does not advance while the animator is inactive
  if (!playing || boundClip_) return;
  const float startTime = time;  // the template's start time; Play begins at 0
  Play();
  time = startTime;
}

void Animator::OnFrame() {
  float step = static_cast<float>(GameTime() - lastStepGameTime_);
  lastStepGameTime_ = GameTime();
  if (!playing || step <= 0) return;
  const float timeAfterLastFrame = std::max(callsRaisedUntil_, 0.f);  // 0 at the clip's start
  const bool hasOtherCodeChangedTime = time != timeAfterLastFrame;
  if (hasOtherCodeChangedTime) callsRaisedUntil_ = time;  // skips the calls before the new time
  auto playingClip = boundClip_;  // keeps the clip alive if a handler of callReached plays another one
  uint32_t playNumber = playNumber_;
  auto isStillPlaying = [&] { return playNumber == playNumber_ && playing && IsActive(); };
  float to = time + step;
  while (true) {  // more than once if a looping clip starts again in this frame
    bool isOver = to + timeTolerance >= playingClip->seconds;
    time = isOver ? playingClip->seconds : to;
    ApplyTracks();
    for (auto& marker : playingClip->eventMarkers) {
      if (isStillPlaying() && marker.time > callsRaisedUntil_ + timeTolerance && marker.time <= time + timeTolerance)
        callReached(marker.name);
    }
    if (!isStillPlaying()) return;
    callsRaisedUntil_ = time;
    if (!isOver) return;
    if (!playingClip->loop || playingClip->seconds <= 0) return Stop();
    to -= playingClip->seconds;
    callsRaisedUntil_ = -1;
  }
}

}  // namespace engine
