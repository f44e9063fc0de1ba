// An older chat bubble without a sound. The game shows Bubble_TalkMessage instead. Show and Hide switch the bubble's
// children on and off, not the object itself.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TalkMessage : public Component {
 public:
  void Show(const std::string& message);  // for three seconds
  void Hide();
  void OnCreated() override { Hide(); }
  void OnActive() override;  // a tap also hides the bubble

 protected:
  virtual void SetUI(const std::string& message);  // shows the text and fits the bubble to it
  Ref<Sprite> bubbleBG_;
  Ref<Label> text_;
  FIELDS(TalkMessage, Component, bubbleBG_, text_)
};

class TalkMessage_RemainTime : public TalkMessage {  // shows a time next to a fixed text
 protected:
  void SetUI(const std::string& time) override { textTime_->text = time; }
  Ref<Label> textTime_;
  FIELDS(TalkMessage_RemainTime, TalkMessage, textTime_)
};

}  // namespace plazio
