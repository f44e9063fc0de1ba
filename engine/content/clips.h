// Clips: keys for the fields of objects, and names that are called on the way. An Animator plays them.
//
//   <Clip seconds="0.5">
//     <card turn="0: 0 -180; 0.5: 0 0 OutQuad"/>            the object below the animator, or itself; or <self .../>
//     <face picture="0: card-back; 0.25: card-front"/>      numbers slide, with an ease if one is named; all else jumps
//     <Call at="0.25" name="half"/>
//   </Clip>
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
    float time;
    std::string text;
  };
  struct Track {
    std::string object, field;
    std::vector<Key> keys;
    std::string errorPrefix;  // "CardFlip.xml:3: "
  };
  struct Call {
    float time;
    std::string name;
  };
  Clip(std::string_view file, std::string_view text);
  float seconds = 0;  // to the last key, unless the file says more
  bool loop = false;
  std::vector<Track> tracks;
  std::vector<Call> calls;
};

class Clips {  // each file is read once
 public:
  std::function<std::string(std::string_view name)> load;  // the text of a file, empty when there is none

  std::shared_ptr<const Clip> FindOrLoad(std::string_view name);  // without .xml; nothing when there is no such file
  std::shared_ptr<const Clip> Add(std::string_view name, std::string_view text);
  void Forget(std::string_view name) { loaded_.erase(std::string(name)); }  // whoever plays it plays on

 private:
  std::map<std::string, std::shared_ptr<const Clip>, std::less<>> loaded_;
};

}  // namespace engine
