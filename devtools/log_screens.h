// Developers' components that write to the log, show it on the screen, and test the log service.
#pragma once
#include "engine/engine.h"
#include "platform/analytics.h"
#include "toolkit/singleton.h"

namespace plazio {

class LoggerDemo : public Component {  // logs something every few seconds
 public:
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  float msgInterval_ = 5, timer_ = 0;
  FIELDS(LoggerDemo, Component, msgInterval_)
};

class GUILogger : public MonoSingleton<GUILogger> {  // shows the last lines of the log, the newest one first
 public:
  void Log(const std::string& msg);
  void LogSingle(const std::string& msg);  // shows the text in a label of its own, in place of the last one

 private:
  std::vector<Ref<Label>> labels_;
  Ref<Label> single_;
  FIELDS(GUILogger, Component, labels_, single_)
};

class DebugHanlder : public Component {  // forwards what the app prints to the service's crash reports
 public:
  void OnActive() override;
  FIELDS(DebugHanlder, Component)
};

class VelkstromSample : public Component {  // a screen with buttons for all functions of the log service
 public:
  const std::string& DebugText() const { return debugText_; }
  void OnCreated() override;

 private:
  void OnDebugGui() override;
  void ShowServiceButtons();
  void ShowCrashButtons();
  void ShowSendButtons();
  void Send(Velkstrom::Level level, const std::string& message, const std::string& cause = "");
  void SendRepeat();
  void AddDebugLog(const std::string& text) { debugText_ += text + '\n'; }
  void StartService(bool sendsHost, bool waits);  // `waits`: sends nothing until StartSendThread
  std::string outputMessage_, debugText_;         // the service's replies; what the buttons have done
  bool deduplicates_ = true, isSaveMode_ = true, isRepeating_ = false;
  FIELDS(VelkstromSample, Component)
};

}  // namespace plazio
