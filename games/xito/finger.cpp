// For tests and demonstrations: a finger that plays Xi to as a bot would, by what the screen shows.
#include "table/finger.h"
#include "core/money.h"
#include "games/xito/procedures.h"
#include "games/xito/rules_bot.h"

namespace plazio {

class XitoFinger : public TableFinger {
 public:
  using TableFinger::TableFinger;

  bool IsOnTurn() const override {
    if (!ProcedureManager::Instance<XitoProcedureManager>()) return false;  // he has left the table
    return Own().ForUserUI().SelectCardPopup() || !Offers().empty();
  }

  void PlayTurn() override {
    if (PopupSelectCard* popup = Own().ForUserUI().SelectCardPopup()) return Choose(*popup);
    if (!Own().Cards().empty() && Own().Cards().back().IsDefaultCard()) {
      finger_.Tap(Own().CardList().back()->object);
      wait_(0.5);
    }
    if (Offers().empty()) return;  // his time was over
    const XitoBet bet = ChooseXitoBet(Look(), XitoBot::OfTemper(3), chance_);
    for (auto& [button, offer] : Offers()) {
      if (offer.bet == bet) return finger_.Tap(button->object);
    }
  }

  std::string Shown() const override {
    std::string text = TableFinger::Shown();
    bool haveOpened = false;  // until then he sees his own cards where he chooses, or after a return
    Players().Each([&](XitoPlayerUI& seat) {
      const auto cards = seat.Cards();
      haveOpened |= !seat.IsUser() && std::ranges::count(cards, CardData::DefaultCard) < std::ssize(cards);
    });
    Players().Each([&](XitoPlayerUI& seat) {
      const auto cards = seat.Cards();
      const bool mayBeClosed = seat.IsUser() && std::ssize(cards) == Players().mode.HandSize();
      text += std::to_string(seat.serverIndex) + " holds " + std::to_string(cards.size());
      for (size_t i = 0; haveOpened && i + mayBeClosed < cards.size(); ++i) text += ' ' + FacePicture(cards[i]);
      text += '\n';
    });
    for (auto& [button, offer] : Offers())
      text += std::to_string(int(offer.bet)) + " for " + ToCommaString(offer.cost) + ", ";
    return text + "pot " + Find("moneyTableTotal")->Get<Label>()->text + ", to call " +
           Find("moneyTableCall")->Get<Label>()->text + ", chips " +
           ToCommaString(ChipManager::Instance()->TotalMoney());
  }

 private:
  static const XitoPlayerManager& Players() { return ProcedureManager::Instance<XitoProcedureManager>()->Players(); }
  static XitoPlayerUI& Own() { return Players().User(); }

  void Choose(PopupSelectCard& popup) {
    std::vector<CardUI*> shown;
    std::vector<CardData> cards;
    popup.object.EachBelow<CardUI>([&](CardUI& card) {
      shown.push_back(&card);
      cards.push_back(card.Get());
    });
    if (cards.empty()) return;
    const XitoChoice choice = ChooseXitoCard(cards, Players().mode);
    const bool isDiscard = popup.Phase() == PopupSelectCard::SelectPhase::Discard;
    const auto wanted = std::ranges::find(cards, isDiscard ? choice.discarded : choice.shown) - cards.begin();
    finger_.Tap(shown[static_cast<size_t>(wanted)]->object);
    wait_(0.5);
  }

  static std::vector<std::pair<XitoBettingButton*, XitoOffer>> Offers() {  // that can be pressed
    std::vector<std::pair<XitoBettingButton*, XitoOffer>> offers;
    Stage::current->Each<XitoBettingButton>([&](XitoBettingButton& button) {
      if (!button.IsUsable() || !button.KeyPressAble()) return;
      offers.push_back({&button, {XitoBet(ParseToInt(button.GetBettType())), button.Money()}});
    });
    return offers;
  }

  static XitoSight Look() {
    XitoSight sight{.mode = Players().mode, .own = Own().Cards()};
    Players().Each([&](XitoPlayerUI& seat) {
      if (seat.IsUser() || !seat.IsPlaying()) return;
      sight.rivals.push_back(seat.Cards());
      std::erase(sight.rivals.back(), CardData::DefaultCard);
    });
    for (auto& [button, offer] : Offers()) sight.offers.push_back(offer);
    sight.pot = ChipManager::Instance()->TotalMoney();
    for (char figure : Find("seedMoney")->Get<Label>()->text) {
      if (std::isdigit(figure)) sight.stake = sight.stake * 10 + figure - '0';
    }
    return sight;
  }
  std::mt19937 chance_{1};
};

[[maybe_unused]] static const bool isKnown = TableFinger::Register<XitoFinger>(GameType::Xito);

}  // namespace plazio
