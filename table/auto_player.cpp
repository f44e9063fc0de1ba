#include "table/auto_player.h"

#include "core/game_mode.h"
#include "core/state_button.h"
#include "table/procedure_manager.h"

namespace plazio {

std::map<GameType, TableAutoPlayer::Factory>& TableAutoPlayer::FactoriesByGame() {
  static std::map<GameType, Factory> factories;
  return factories;
}

bool TableAutoPlayer::CanPress(const char* name) const {
  Object* object = Find(name);
  Button* button = object && object->IsActive() ? object->Get<Button>() : nullptr;
  if (!button || !button->IsTouchable()) return false;
  auto* stateButton = dynamic_cast<StateButton*>(button);
  return !stateButton || stateButton->GetState() == StateButton::State::Normal;
}

static void AppendNamesAndTexts(const Object& object, std::string& text) {
  if (!object.IsActive()) return;
  if (!object.name.empty()) text += ' ' + object.name;
  if (auto* label = object.Get<Label>()) text += " \"" + label->text + '"';
  for (auto& child : object.Children()) AppendNamesAndTexts(*child, text);
}

std::string TableAutoPlayer::ClientSnapshot() const {
  std::map<int, std::string> seats;
  ProcedureManager::Instance()->PlayerManagerInst->ForEachPlayer([&](PlayerCanvasUI& seat) {
    std::string& text = seats[seat.serverIndex];
    for (auto& part : seat.object.Children()) AppendNamesAndTexts(*part, text);
    if (!seat.IsPlaying()) text += ", does not play";
  });
  std::string text;
  for (auto& [index, seat] : seats) text += std::to_string(index) + ':' + seat + '\n';
  return text;
}

// ---- any game -----------------------------------------------------------------------------------
TableAutoPlayer* AnyGameAutoPlayer::CurrentAutoPlayer() const {
  const GameType game = GameModeManager::GetCurrentGameMode();
  auto& autoPlayer = autoPlayers_[game];
  if (!autoPlayer && FactoriesByGame().contains(game)) autoPlayer = FactoriesByGame()[game](finger_, wait_);
  return autoPlayer.get();
}

bool AnyGameAutoPlayer::HasToAct() const { return CurrentAutoPlayer() && CurrentAutoPlayer()->HasToAct(); }
void AnyGameAutoPlayer::PlayOneStep() { CurrentAutoPlayer()->PlayOneStep(); }
std::string AnyGameAutoPlayer::ClientSnapshot() const { return CurrentAutoPlayer()->ClientSnapshot(); }

}  // namespace plazio
