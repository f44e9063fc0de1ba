// For tests and demonstrations: a finger that plays at the table as a bot would, whatever the game, and the table in
// words. Each game has its own in games/…/finger.cpp, which is a room of its own: room(xito_finger FILES finger.cpp …).
#pragma once
#include <map>

#include "core/game_ids.h"
#include "engine/run/test_finger.h"
#include "table/player_manager.h"

namespace plazio {

class TableAutoPlayer {
 public:
  using Wait = std::function<void(double seconds)>;
  TableAutoPlayer(TestFinger& finger, Wait wait) : finger_(finger), wait_(std::move(wait)) {}
  virtual ~TableAutoPlayer() = default;

  virtual bool HasToAct() const = 0;  // there is something to decide
  virtual void PlayTurn() = 0;
  // Who sits there, in the order of the seats, with all that is written and marked there: equal tables have equal
  // words, however they came about. Games add what stands elsewhere.
  virtual std::string ClientSnapshot() const;

  static Object* Find(const char* name) { return Stage::current->SceneRoot().FindDescendant(name); }
  bool CanPress(const char* name) const;
  void Tap(const char* name) { finger_.Tap(*Find(name)); }
  void StartHandOrPlayTurn() {  // what he can do just now: start a hand, or take his turn
    if (CanPress("start")) return Tap("start");
    if (HasToAct()) PlayTurn();
  }

  // In the game's finger.cpp: static const bool isKnown = TableFinger::Register<XitoFinger>(GameType::Xito);
  template <class Finger> static bool Register(GameType game) {
    FactoriesByGame()[game] = [](TestFinger& finger, Wait wait) {
      return std::make_unique<Finger>(finger, std::move(wait));
    };
    return true;
  }
  using Maker = std::function<std::unique_ptr<TableAutoPlayer>(TestFinger&, Wait)>;
  static std::map<GameType, Maker>& FactoriesByGame();  // that have a table

 protected:
  TestFinger& finger_;
  Wait wait_;
};

class AnyGameAutoPlayer : public TableAutoPlayer {  // of the one that is played at the moment
 public:
  using TableAutoPlayer::TableAutoPlayer;
  bool HasToAct() const override;
  void PlayTurn() override;
  std::string ClientSnapshot() const override;

 private:
  TableAutoPlayer* CurrentAutoPlayer() const;  // none: this game has no table yet
  mutable std::map<GameType, std::unique_ptr<TableAutoPlayer>> autoPlayers_;
};

}  // namespace plazio
