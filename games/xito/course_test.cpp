// The course of a game as the table shows it, told by messages that no server has to send.
#include "games/xito/testing.h"

namespace plazio {
namespace {

TEST_F(XitoCourse, AFullTable) {
  Run(Table().Proc_SetRoomInfo(Room(0)), 0.5s);
  Picture("waiting");
  Run(Table().Proc_SetGameStart(Start()), 2s);
  Picture("dealt");
  Run(Table().Proc_StartOpenCard(Open("Kh Kc")), 1s);
  Picture("choose");
  Xito::OpenCardResultToC open;
  open.set_boss_seat_index(1);
  int seat = 0;
  for (const CardData& card : Cards("3c Qh Kc As 10c")) {
    open.add_open_card_infos()->set_seat_index(seat);
    open.mutable_open_card_infos(seat++)->set_card_num(card.GetServerData());
  }
  *open.mutable_handstrength_info() = Hand(JocboType::Onepair, "Kh Kc");
  Run(Table().Proc_ShowOpenCardResult(open), 1.5s);
  Picture("opened");
  Xito::DealCardToC deal = Deal(101, "5c 7h 9d Qs 10d");
  *deal.mutable_handstrength_info() = Hand(JocboType::Onepair, "Kh Kc 9d");
  Run(Table().Proc_DealCard(deal), 2.5s);
  Run(Table().Proc_BettingResult(Bet(0, XitoBet::Die, 0, 0, 250'000, 4'842'000)), 0.5s);
  deal = Deal(102, "2c Ah 9s Js 8h");
  deal.mutable_deal_card_infos()->DeleteSubrange(0, 1);
  *deal.mutable_handstrength_info() = Hand(JocboType::Twopair, "Kh Kc 9d 9s");
  Run(Table().Proc_DealCard(deal), 2.5s);
  Xito::DealHiddenCardToC last;
  last.set_room_state(103);
  for (int index : {1, 2, 3, 4}) last.add_seat_index_list(index);
  last.set_card_number(Cards("Kd")[0].GetServerData());
  *last.mutable_handstrength_info() = Hand(JocboType::Fullhouse, "Kh Kc Kd 9d 9s");
  Run(Table().Proc_DealHiddenCard(last), 2.5s);
  finger.Tap((*Seat(2).CardList().back()).object.position.Flat());
  stage.Advance(0.8s);
  Picture("turned");
  stage.Advance(1s);
  Run(Table().Proc_BettingResult(Bet(1, XitoBet::Call, 300'000, 0, 1'265'000, 2'310'000)), 0.4s);
  Run(Table().Proc_BettingResult(Bet(3, XitoBet::Half, 300'000, 500'000, 2'065'000, 5'120'000)), 0.4s);
  Xito::BettingResultToC call = Bet(4, XitoBet::Call, 300'000, 0, 2'365'000, 3'960'000);
  call.set_next_call_money(300'000);
  Run(Table().Proc_BettingResult(call), 1s);
  Run(Table().Proc_BettingStart(
          Turn(2, {{1, 0}, {2, -1}, {8, 300'000}, {32, 966'250}, {64, 1'632'500}, {128, 2'965'000}, {256, 8'420'000}})),
      4s);
  Picture("table");
  Run(Table().Proc_BettingResult(Bet(2, XitoBet::Call, 300'000, 0, 2'665'000, 6'112'000)), 0.5s);
  Xito::GameResultToC result = Result(2, {{0, -50'000, JocboType::None, "", "", true},
                                          {1, -640'000, JocboType::Flush, "2h Qh 7h Ah 9h", "Ah Qh 9h 7h 2h"},
                                          {2, 1'632'500, JocboType::Fullhouse, "Kh Kc 9d 9s Kd", "Kh Kc Kd 9d 9s"},
                                          {3, -640'000, JocboType::Top, "3d As Qs Js 4c", "As"},
                                          {4, -302'500, JocboType::Triple, "10h 10c 10d 8h 5s", "10h 10d 10c"}});
  Run(Table().Proc_ShowGameResult(result), 1.7s);
  Picture("special");
  stage.Advance(1.6s);
  Picture("won");
  stage.Advance(1s);
  Picture("result");
}

TEST_F(XitoCourse, SevenCardsAndOneToThrowAway) {
  Run(Table().Proc_SetRoomInfo(Room(3)), 0.5s);
  Run(Table().Proc_SetGameStart(Start()), 3s);
  Run(Table().Proc_StartOpenCard(Open("Kh Kc 3d 9s")), 0.5s);
  Picture("discard");
  stage.Advance(10s);
}

}  // namespace
}  // namespace plazio
