// The app's folders on an Android phone.
#pragma once
#include "engine/stage/per_run.h"
#include "platform/android.h"

namespace plazio {

struct AndroidPath {
  static inline engine::PerRun<Android::Folders> folders;  // not read by the app; empty on other devices
  static void GetSystemInfo() {                            // fills `folders`; called once, when the app starts
    if (Android::current) folders = Android::current->GetFolders();
  }
};

}  // namespace plazio
