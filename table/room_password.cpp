#include "table/room_password.h"

namespace plazio {

Routine SpellPassword(Ref<Label> label, std::string password, std::string name) {
  std::string shown;
  label->text.clear();
  for (std::string_view letter : Letters(password)) {
    co_await 0.05s;
    label->text = PlayerText(shown += letter).Shown();
  }
  co_await 3s;
  label->text = name;
}

}  // namespace plazio
