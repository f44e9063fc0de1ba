// Lines below each other that follow the newest one, unless the reader has gone back to older ones. Stands beside a
// Scroll whose content is Rows.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TextList : public Component {
 public:
  int maxLines = 200;  // lines; the oldest ones go

  template <class T> T& Add(const auto& info) {  // a copy of its template, which Set fills
    const bool follows = IsAtNewest();
    T& line = Create<T>(Content().object);
    line.Set(info);
    TrimAndScroll(follows);
    return line;
  }
  void Clear();

 private:
  Widget& Content() const { return *object.Get<Scroll>()->content; }
  bool IsAtNewest() const;
  void TrimAndScroll(bool follows);
  FIELDS(TextList, Component, maxLines)
};

}  // namespace plazio
