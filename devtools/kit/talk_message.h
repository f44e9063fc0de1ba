// An older bubble for what a player says: silent, and only what stands below it comes and goes.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TalkMessage : public Component {
 public:
  void Show(const std::string& message);
  void Hide();
  void OnCreated() override { Hide(); }
  void OnActive() override;

 protected:
  virtual void SetUI(const std::string& message);
  Ref<Sprite> bubbleBG_;
  Ref<Label> text_;
  FIELDS(TalkMessage, Component, bubbleBG_, text_)
};

class TalkMessage_RemainTime : public TalkMessage {  // its words stand in the template, and a time beside them
 protected:
  void SetUI(const std::string& time) override { textTime_->text = time; }
  Ref<Label> textTime_;
  FIELDS(TalkMessage_RemainTime, TalkMessage, textTime_)
};

}  // namespace plazio
