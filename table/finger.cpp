#include "table/finger.h"

#include "core/game_mode.h"
#include "core/state_button.h"
#include "table/procedure_manager.h"

namespace plazio {

std::map<GameType, TableFinger::Maker>& TableFinger::Games() {
  static std::map<GameType, Maker> games;
  return games;
}

bool TableFinger::CanPress(const char* name) const {
  Object* object = Find(name);
  Button* button = object && object->IsActive() ? object->Get<Button>() : nullptr;
  if (!button || !button->IsUsable()) return false;
  auto* withState = dynamic_cast<StateButton*>(button);
  return !withState || withState->GetState() == StateButton::State::Normal;
}

static void Tell(const Object& object, std::string& text) {
  if (!object.IsActive()) return;
  if (!object.name.empty()) text += ' ' + object.name;
  if (auto* label = object.Get<Label>()) text += " \"" + label->text + '"';
  for (auto& child : object.Children()) Tell(*child, text);
}

std::string TableFinger::Shown() const {
  std::map<int, std::string> seats;
  ProcedureManager::Instance()->PlayerManagerInst->Each([&](PlayerCanvasUI& seat) {
    std::string& text = seats[seat.serverIndex];
    for (auto& part : seat.object.Children()) Tell(*part, text);
    if (!seat.IsPlaying()) text += ", does not play";
  });
  std::string text;
  for (auto& [index, seat] : seats) text += std::to_string(index) + ':' + seat + '\n';
  return text;
}

// ---- whatever is played -------------------------------------------------------------------------
TableFinger* FingerOfAnyGame::Own() const {
  const GameType game = GameModeManager::GetCurrentGameMode();
  auto& own = own_[game];
  if (!own && Games().contains(game)) own = Games()[game](finger_, wait_);
  return own.get();
}

bool FingerOfAnyGame::IsOnTurn() const { return Own() && Own()->IsOnTurn(); }
void FingerOfAnyGame::PlayTurn() { Own()->PlayTurn(); }
std::string FingerOfAnyGame::Shown() const { return Own()->Shown(); }

}  // namespace plazio
