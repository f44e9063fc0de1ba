// The build of all games: its lobby offers each of them, and their scenes are downloaded when they are wanted.
#pragma once

namespace plazio {

struct AllinOneAssetBundleManager {
  static inline bool UseAssetBundle = false;  // true in that build
};

}  // namespace plazio
