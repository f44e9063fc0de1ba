// Objects that are used again instead of being created and destroyed each time: cards, chips, flying pictures.
#pragma once
#include "engine/engine.h"

namespace plazio {

class RecycleMono : public Component {  // for an object that a pool can use again
 public:
  class Manager;

  bool isUsed = false;
  int maxDepth = 0;  // highest depth of the object's widgets; set by the subclass

  virtual void StartUse() { isUsed = true; }  // does not activate the object
  virtual void EndUse();                      // also deactivates the object

  FIELDS(RecycleMono, Component)
};

// A pool of RecycleMono objects, as a member of a component: <cards pref="card" MinDepth="20"/>. Destroyed objects
// leave the pool.
class RecycleMono::Manager {
 public:
  int MinDepth = 0;  // returned by GetUpperDepth if no object is in use
  TemplateRef pref;  // template of the objects

  using Predicate = std::function<bool(const RecycleMono&)>;
  // Returns an unused object, or a new one if all are in use. Prefers unused objects for which `isPreferred` returns
  // true. A reused object is still inactive and keeps its position on the screen.
  template <class T> T& GetFreeObject(Object& parent, const Predicate& isPreferred = {}) {
    return dynamic_cast<T&>(ReuseOrCreate(parent, isPreferred));
  }
  // Creates an object that does not belong to the pool.
  template <class T> T& CreateObject(Object& parent) { return dynamic_cast<T&>(Create(parent)); }
  void AllEndUse();
  void Clear();  // destroys all objects; not used by the app
  // Returns the highest depth in use, so that a new object can be shown above it.
  int GetUpperDepth(const RecycleMono* ignoreObject = nullptr) const;

 private:
  RecycleMono& ReuseOrCreate(Object& parent, const Predicate& isPreferred);
  RecycleMono& Create(Object& parent) const;
  std::vector<Ref<RecycleMono>> list_;  // used and unused objects
  BOOST_DESCRIBE_CLASS(Manager, (), (MinDepth, pref), (), ())
};

}  // namespace plazio
