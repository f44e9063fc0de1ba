// Base classes for managers: components with only one instance, which other code finds by the class.
//
//   class ReconnectManager : public SingletonDontDestroy<ReconnectManager> { … };
//   if (auto reconnect = ReconnectManager::Instance()) reconnect->Restore();
//
// Override AwakeEx instead of OnCreated. If a second object of the class is created, it is destroyed immediately, and
// only its OnDestroyed is called. After the first object is destroyed, another one can be created.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Makes `self` the instance. If there is already another one, destroys the object of `self` and returns false.
template <class T> bool RegisterOrDestroy(Ref<T>& instance, T& self) {
  if (instance && instance != &self) {
    self.object.DestroyNow();
    return false;
  }
  instance = self;
  return true;
}

enum SingletonLifetime {
  CreatedByScene = 0,  // or by a template
  OnDemand = 1,        // created by the first call of Instance, from the template with the class's name if there is one
  Persistent = 2,      // stays when another scene opens
};

// `lifetime` is a sum of SingletonLifetime values.
template <class T, int lifetime> class SingletonBase : public Component {
 public:
  static Ref<T> Instance() {
    if constexpr (lifetime & OnDemand) {
      if (!instance_) CreateInstance();
    }
    return instance_;
  }
  // Unlike Instance, never creates one.
  static bool HasInstance() { return instance_.Get(); }

  void OnCreated() final {
    if (!RegisterOrDestroy(instance_, static_cast<T&>(*this))) return;
    if (lifetime & Persistent) object.KeepAcrossScenes();
    AwakeEx();
  }
  virtual void AwakeEx() {}

 private:
  // Creates nothing after the app quits.
  static void CreateInstance() {
    const std::string name(NameOf(T::Class()));
    if (Stage::current->hasQuit) {
      Print(LogType::Warning, "[Singleton] Instance '" + name +
                                  "' already destroyed on application quit. Won't create again - returning null.");
      return;
    }
    Object& parent = lifetime & Persistent ? Stage::current->PersistentRoot() : Stage::current->SceneRoot();
    if (Templates::current && Templates::current->FindOrLoad(name)) {
      CreateFromTemplate<T>(parent);
    } else {
      NewObject(parent, name).template Add<T>();
    }
    if (!instance_ || !(lifetime & Persistent)) return;
    Print(LogType::Log, "[Singleton] An instance of " + name + " is needed in the scene, so '" +
                            instance_->object.name + "' was created with DontDestroyOnLoad.");
  }
  static inline Ref<T> instance_;
};

// Created by a scene, and destroyed with it.
template <class T> using Singleton = SingletonBase<T, CreatedByScene>;
// Created by a scene, and stays when another scene opens.
template <class T> using SingletonDontDestroy = SingletonBase<T, Persistent>;
// Created by the first call of Instance, and destroyed with the scene.
template <class T> using SingletonLazyLoad = SingletonBase<T, OnDemand>;
// Created by the first call of Instance, and stays when another scene opens.
template <class T> using MonoSingleton = SingletonBase<T, OnDemand | Persistent>;

}  // namespace plazio
