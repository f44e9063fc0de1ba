#include "table/table_notice.h"

#include "core/localizing.h"
#include "table/last_seconds_ticker.h"

namespace plazio {

COMPONENT(TableNotice)

static constexpr float totalHorizontalPadding = 46;  // on both sides of the text together

void TableNotice::ShowPlate(const std::string& text, const std::string& seconds, const char* picture, Vec2 position,
                            Vec2 size) {
  words_->text = text;
  words_->size.x = size.x - totalHorizontalPadding;
  constexpr float textShiftBesideSeconds = -26;
  words_->object.position.x = seconds.empty() ? 0 : textShiftBesideSeconds;
  seconds_->text = seconds;
  plate_->picture = picture;
  plate_->size = size;
  group_->position = position;
  Panel& panel = *object.Get<Panel>();
  if (object.IsActiveSelf() && isShown_) return;
  isShown_ = true;
  panel.StopObjectTweens();
  if (!object.IsActiveSelf()) panel.alpha = 0;
  object.SetActive(true);
  panel.FadeTo(1, 0.16s);
}

void TableNotice::ShowStatus(const std::string& text) {
  if (text.empty()) {
    const bool showsTurn = !seconds_->text.empty();  // only ShowTurn shows seconds
    if (!showsTurn) Hide();
    return;
  }
  constexpr float minWidth = 300, maxWidth = 560;
  words_->text = text;
  words_->size.x = maxWidth - totalHorizontalPadding;
  const float textWidth = std::ceil(words_->MeasureText().x) + 1;  // rounded up, so that the text fits
  const float width = std::max(minWidth, textWidth + totalHorizontalPadding);
  object.Get<AtEdge>()->MoveWithScreenEdges();             // while inactive, the object didn't follow the edge
  const Vec2 position = status_ - object.position.Flat();  // status_ is relative to the table's centre
  ShowPlate(text, /*seconds=*/"", "turn-plate", position, {width, 44});
}

void TableNotice::ShowTurn(int remainingSeconds) {
  constexpr Vec2 size{330, 60};
  const char* picture = remainingSeconds > LastSecondsTicker::tickingSeconds ? "turn-plate" : "turn-plate-late";
  ShowPlate(Translate("@Ui_YourTurn"), std::to_string(remainingSeconds), picture, /*position=*/{}, size);
}

void TableNotice::Hide(bool isAnimation) {
  const bool wasShown = std::exchange(isShown_, false);
  if (!isAnimation) return object.SetActive(false);
  if (wasShown) object.Get<Panel>()->FadeTo(0, 0.12s).Then([this] { object.SetActive(false); });
}

}  // namespace plazio
