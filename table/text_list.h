// A list of lines that scrolls to each new line, unless the player scrolled back. Needs a Scroll on the same object,
// whose content is a Rows.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TextList : public Component {
 public:
  int maxLines = 200;  // in a full list, a new line replaces the oldest one

  // Creates a T from its template and calls Set(info).
  template <class T> T& Add(const auto& info) {
    const bool isAtNewest = IsAtNewest();
    T& line = CreateFromTemplate<T>(Content().object);
    line.Set(info);
    RemoveExcessLine();
    if (isAtNewest) ScrollToNewest();
    return line;
  }
  void Clear();

 private:
  Widget& Content() const { return *object.Get<Scroll>()->content; }
  bool IsAtNewest() const;
  void RemoveExcessLine();
  void ScrollToNewest();
  FIELDS(TextList, Component, maxLines)
};

}  // namespace plazio
