// A list of lines that scrolls to each new one, unless the player has scrolled back. Needs a Scroll on the same object,
// whose content is a Rows.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TextList : public Component {
 public:
  int maxLines = 200;  // when there are more, the oldest one is removed

  // Adds a copy of T's template, and calls its Set.
  template <class T> T& Add(const auto& info) {
    const bool isAtNewest = IsAtNewest();
    T& line = CreateFromTemplate<T>(Content().object);
    line.Set(info);
    TrimAndScroll(isAtNewest);
    return line;
  }
  void Clear();

 private:
  Widget& Content() const { return *object.Get<Scroll>()->content; }
  bool IsAtNewest() const;
  void TrimAndScroll(bool scrollsToEnd);  // also removes the oldest line if there are too many
  FIELDS(TextList, Component, maxLines)
};

}  // namespace plazio
