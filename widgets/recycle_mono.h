// Objects that are used again instead of being made and destroyed: cards, chips, figures that fly.
#pragma once
#include "engine/engine.h"

namespace plazio {

class RecycleMono : public Component {
 public:
  class Manager;

  bool isUsed = false;
  int maxDepth = 0;  // the highest depth of its widgets while it is shown; it keeps this itself

  virtual void StartUse() { isUsed = true; }
  virtual void EndUse();  // the object goes inactive

  FIELDS(RecycleMono, Component)
};

// The pool of one kind, a field of its owner: <cards pref="card" MinDepth="20"/>. Destroyed members leave it.
class RecycleMono::Manager {
 public:
  int MinDepth = 0;
  Template pref;  // what the members are copies of

  using Choice = std::function<bool(const RecycleMono&)>;
  template <class T> T& GetFreeObject(Object& parent, const Choice& rather = {}) {  // one of these, if any is free
    return dynamic_cast<T&>(GetFree(parent, rather));
  }
  template <class T> T& CreateObject(Object& parent) { return dynamic_cast<T&>(Make(parent)); }  // not a member
  void AllEndUse();
  void Clear();
  // The highest depth in use; a new member shows above it.
  int GetUpperDepth(const RecycleMono* ignoreObject = nullptr) const;

 private:
  RecycleMono& GetFree(Object& parent, const Choice& rather);
  RecycleMono& Make(Object& parent) const;
  std::vector<Ref<RecycleMono>> list_;  // in the order in which they were made
  BOOST_DESCRIBE_CLASS(Manager, (), (MinDepth, pref), (), ())
};

}  // namespace plazio
