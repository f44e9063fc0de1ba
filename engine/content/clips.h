// Clips: animations that an Animator plays.
//
//   <Clip seconds="0.5">
//     <card turn="0: 0 -180; 0.5: 0 0 OutQuad"/>
//     <face picture="0: card-back; 0.25: card-front"/>
//     <Call at="0.25" name="half"/>
//   </Clip>
//
// An element is named after the object that it changes: the animator's own object, for which <self> also works, or one
// of its descendants. Each attribute lists the keys of a field, as "seconds: value". Numbers change gradually from key
// to key, and a key can name the ease that leads to it. Other values change at their key. A <Call> raises
// Animator::callReached.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Clip {
  struct Key {
    float time;        // seconds
    std::string text;  // the value at this time, perhaps with an ease: "0 -180 OutQuad"
  };
  struct Track {
    std::string objectName, fieldName;
    std::vector<Key> keys;
    std::string errorPrefix;  // "CardFlip.xml:3: "
  };
  struct EventMarker {  // a <Call>, which raises Animator::callReached
    float time;         // seconds
    std::string name;
  };
  Clip(std::string_view name, std::string_view xml);  // name without .xml; throws BadFile if `xml` is invalid
  float seconds = 0;  // the clip's duration, at least up to its last key or event marker
  bool loop = false;  // begins again at its end
  std::vector<Track> tracks;
  std::vector<EventMarker> eventMarkers;  // in order of time
};

class Clips {  // each file is read once
 public:
  std::function<std::string(std::string_view name)> readXmlFile;  // returns "" if there is no such file

  std::shared_ptr<const Clip> FindOrLoad(std::string_view name);  // name without .xml; null if there is no such file
  // Reads the clip from this text and replaces an earlier clip with the same name.
  std::shared_ptr<const Clip> Add(std::string_view name, std::string_view xml);
  void Unload(std::string_view name) { loaded_.erase(std::string(name)); }  // an Animator can still finish the clip

 private:
  std::map<std::string, std::shared_ptr<const Clip>, std::less<>> loaded_;
};

}  // namespace engine
