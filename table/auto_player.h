// Automatic players for tests and demonstrations. They play at a table by tapping on the screen. Each game's automatic
// player is in games/…/auto_player.cpp, a CMake target of its own, such as xito_auto_player.
#pragma once
#include <map>

#include "core/game_ids.h"
#include "engine/run/test_finger.h"
#include "table/player_manager.h"

namespace plazio {

class TableAutoPlayer {
 public:
  using WaitFunction = std::function<void(Seconds seconds)>;  // lets this much time pass
  TableAutoPlayer(TestFinger& finger, WaitFunction wait) : finger_(finger), wait_(std::move(wait)) {}
  virtual ~TableAutoPlayer() = default;

  virtual bool HasToAct() const = 0;  // whether the table is waiting for the local player
  // Makes the next move, such as playing cards or passing. Only call it if HasToAct() is true.
  virtual void PlayOneStep() = 0;
  // Returns the table as text: each seat with its visible texts and marks. Two clients that show the same table return
  // the same text. Games add what they show outside the seats.
  virtual std::string ClientSnapshot() const;

  // Also finds inactive objects. Returns null if no object has this name.
  static Object* Find(const char* name) { return Stage::current->SceneRoot().FindDescendant(name); }
  bool CanPress(const char* name) const;  // whether there is a button of this name that is visible and enabled
  void Tap(const char* name) { finger_.Tap(*Find(name)); }  // the object has to exist
  // Starts the next hand or makes the next move. Does nothing while the table is waiting for somebody else.
  void StartHandOrPlay() {
    if (CanPress("start")) return Tap("start");
    if (HasToAct()) PlayOneStep();
  }

  // Adds a game's automatic player, before main() runs:
  //   static const bool isRegistered = TableAutoPlayer::Register<XitoAutoPlayer>(GameType::Xito);
  template <class AutoPlayer> static bool Register(GameType game) {
    FactoriesByGame()[game] = [](TestFinger& finger, WaitFunction wait) {
      return std::make_unique<AutoPlayer>(finger, std::move(wait));
    };
    return true;
  }
  using Factory = std::function<std::unique_ptr<TableAutoPlayer>(TestFinger&, WaitFunction)>;
  static std::map<GameType, Factory>& FactoriesByGame();  // only games that have an automatic player

 protected:
  TestFinger& finger_;
  WaitFunction wait_;
};

// Plays the current game, whichever it is.
class AnyGameAutoPlayer : public TableAutoPlayer {
 public:
  using TableAutoPlayer::TableAutoPlayer;
  bool HasToAct() const override;
  void PlayOneStep() override;
  std::string ClientSnapshot() const override;

 private:
  TableAutoPlayer* CurrentAutoPlayer() const;  // null if the game has no automatic player
  mutable std::map<GameType, std::unique_ptr<TableAutoPlayer>> autoPlayers_;
};

}  // namespace plazio
