// Plays Xi to automatically, for tests and demonstrations. Decides like a bot, from what is on the screen.
#include "table/auto_player.h"
#include "core/money.h"
#include "games/xito/procedures.h"
#include "games/xito/rules_bot.h"

namespace plazio {

class XitoAutoPlayer : public TableAutoPlayer {
 public:
  using TableAutoPlayer::TableAutoPlayer;

  bool HasToAct() const override {
    if (!ProcedureManager::Instance<XitoProcedureManager>()) return false;  // the client left the table
    return Own().ForUserUI().SelectionPopup() || !PressableBets().empty();
  }

  void PlayOneStep() override {
    if (PopupSelectCard* popup = Own().ForUserUI().SelectionPopup()) return SelectCard(*popup);
    if (!Own().Cards().empty() && Own().Cards().back().IsDefaultCard()) {
      finger_.Tap(Own().CardList().back()->object);  // turns over the last card
      wait_(0.5s);
    }
    if (PressableBets().empty()) return;  // the turn timed out
    constexpr int balancedStyle = 3;
    const XitoBet bet = ChooseXitoBet(MakeView(), XitoBotStyle::FromPreset(balancedStyle), random_);
    for (auto& [button, offer] : PressableBets()) {
      if (offer.bet == bet) return finger_.Tap(button->object);
    }
  }

  std::string ClientSnapshot() const override {
    std::string text = TableAutoPlayer::ClientSnapshot();
    // A reconnect must not change the snapshot. Until the opponents have face-up cards, a reconnect can turn the local
    // player's cards over, so the snapshot names no cards.
    bool areOpponentsCardsShown = false;
    Players().ForEachPlayer([&](XitoPlayerUI& seat) {
      const auto cards = seat.Cards();
      const bool hasFaceUpCard = !std::ranges::all_of(cards, &CardData::IsDefaultCard);
      areOpponentsCardsShown |= !seat.IsUser() && hasFaceUpCard;
    });
    Players().ForEachPlayer([&](XitoPlayerUI& seat) {
      const auto cards = seat.Cards();
      // After a reconnect, the local player's last card is face-up even if they had not turned it over.
      const bool isLastCardLeftOut = seat.IsUser() && std::ssize(cards) == Players().mode.HandSize();
      text += std::to_string(seat.serverIndex) + " holds " + std::to_string(cards.size());
      const size_t namedCards = areOpponentsCardsShown ? cards.size() - isLastCardLeftOut : 0;
      for (size_t i = 0; i < namedCards; ++i) text += ' ' + CardPictureName(cards[i]);
      text += '\n';
    });
    for (auto& [button, offer] : PressableBets())
      text += std::to_string(int(offer.bet)) + " for " + ToCommaString(offer.cost) + ", ";
    return text + "pot " + Find("moneyTableTotal")->Get<Label>()->text + ", to call " +
           Find("moneyTableCall")->Get<Label>()->text + ", chips " +
           ToCommaString(ChipManager::Instance()->TotalMoney());
  }

 private:
  static const XitoPlayerManager& Players() { return ProcedureManager::Instance<XitoProcedureManager>()->Players(); }
  static XitoPlayerUI& Own() { return Players().User(); }

  // Taps the card that the popup asks for: the discard or the card to show.
  void SelectCard(PopupSelectCard& popup) {
    std::vector<CardUI*> cardObjects;
    std::vector<CardData> cards;
    popup.object.ForEachInTree<CardUI>([&](CardUI& card) {
      cardObjects.push_back(&card);
      cards.push_back(card.Get());
    });
    if (cards.empty()) return;
    const XitoCardSelection choice = ChooseXitoCards(cards, Players().mode);
    const bool isDiscard = popup.Phase() == PopupSelectCard::SelectPhase::Discard;
    const auto index = std::ranges::find(cards, isDiscard ? choice.discarded : choice.shown) - cards.begin();
    finger_.Tap(cardObjects[static_cast<size_t>(index)]->object);
    wait_(0.5s);
  }

  static std::vector<std::pair<XitoBettingButton*, XitoBetCost>> PressableBets() {
    std::vector<std::pair<XitoBettingButton*, XitoBetCost>> offers;
    Stage::current->ForEach<XitoBettingButton>([&](XitoBettingButton& button) {
      const bool isEnabled = button.KeyPressAble();
      if (!isEnabled || !button.IsTouchable()) return;
      offers.push_back({&button, {XitoBet(ParseToInt(button.GetBettType())), button.Money()}});
    });
    return offers;
  }

  static XitoBotView MakeView() {
    XitoBotView view{.mode = Players().mode, .ownCards = Own().Cards()};
    Players().ForEachPlayer([&](XitoPlayerUI& seat) {
      if (seat.IsUser() || !seat.IsPlaying()) return;
      view.opponentsOpenCards.push_back(seat.Cards());
      std::erase_if(view.opponentsOpenCards.back(), [](auto& card) { return card.IsDefaultCard(); });
    });
    for (auto& [button, offer] : PressableBets()) view.betCosts.push_back(offer);
    view.winnablePot = ChipManager::Instance()->TotalMoney();
    // The stake is read from its label, such as "50,000".
    for (char digit : Find("seedMoney")->Get<Label>()->text) {
      if (std::isdigit(digit)) view.stake = view.stake * 10 + digit - '0';
    }
    return view;
  }
  std::mt19937 random_{1};
};

[[maybe_unused]] static const bool isRegistered = TableAutoPlayer::Register<XitoAutoPlayer>(GameType::Xito);

}  // namespace plazio
