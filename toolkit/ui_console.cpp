#include "toolkit/ui_console.h"

#include <ctime>
#include <limits>

#include "engine/run/debug_gui.h"

namespace plazio {

COMPONENT(UIConsole)

namespace {

constexpr int fontSizeCount = 5;

int FontSize(int sizeIndex) { return 16 + 4 * sizeIndex; }

ConsoleMessage MakeConsoleMessage(std::string msg, std::string details, ConsoleMessageType type) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char text[16];
  std::strftime(text, sizeof text, "%H:%M:%S", &local);
  return {.msgType = type, .messageText = std::move(msg), .hiddenText = std::move(details), .timestamp = text};
}

}  // namespace

void UIConsole::OnActive() { ListenUntilInactive(LogLinePrinted(), &UIConsole::OnDebugLog); }

void UIConsole::OnDebugLog(const LogLine& line) {
  using enum ConsoleMessageType;
  ConsoleMessageType type = Error;
  if (line.type == LogType::Log) type = Log;
  if (line.type == LogType::Warning) type = Warning;
  if (isDirectDraw_) UIConsole::Log(line.text, line.stackTrace, type);
  if (category_) dicCategorized_[*category_].push_back(MakeConsoleMessage(line.text, line.stackTrace, type));
}

void UIConsole::Log(std::string msg, std::string details, ConsoleMessageType type) {
  Instance()->logEntries_.push_back(MakeConsoleMessage(std::move(msg), std::move(details), type));
  Instance()->scrollbar_ = std::numeric_limits<float>::max();  // scrolls to the newest line
}

void UIConsole::ShowCategoryData(int index) {
  isDirectDraw_ = false;
  logEntries_.clear();
  char number[16];
  std::snprintf(number, sizeof number, "%04d", index);
  Log("=========== State Index : " + std::string(number) + " =====");
  if (const auto found = dicCategorized_.find(index); found != dicCategorized_.end()) {
    logEntries_.insert(logEntries_.end(), found->second.begin(), found->second.end());
  } else {
    Log("Not Found Log Data");
  }
  Log("===============================");
  visible = true;
}

void UIConsole::OnDebugGui() {
  if (!visible) return;
  DebugGui::BringNextElementsToFront();
  // The lines are on the left. On the right is a column of four buttons, which is as high as the smallest list.
  // Sizes are in real pixels.
  constexpr float margin = 40, buttonWidth = 200, buttonHeight = 80, minListHeight = 4 * buttonHeight;
  const float buttonX = DebugGui::ScreenSize().x - margin - buttonWidth;
  auto drawButton = [&](int row, const std::string& caption) {  // returns whether it was clicked
    return DebugGui::Button({buttonX, buttonHeight * row, buttonWidth, buttonHeight}, caption, {.size = 24});
  };
  if (drawButton(0, "HIDE LOG")) {
    visible = false;
    return;
  }
  static constexpr const char* heights[] = {"1X", "1.5X", "2X", "2.5X"};  // multiples of minListHeight
  if (drawButton(1, heights[heightRatio_])) heightRatio_ = (heightRatio_ + 1) % 4;
  const std::string fontSize = std::to_string(FontSize(consoleFontSize_)) + "pt";
  if (drawButton(2, fontSize)) consoleFontSize_ = (consoleFontSize_ + 1) % fontSizeCount;
  if (drawButton(3, "CLEAR")) {
    logEntries_.clear();
    isDirectDraw_ = true;
  }

  const DebugGui::Rect area{margin, 0, buttonX - margin, minListHeight * (1 + 0.5f * heightRatio_)};
  DebugGui::TouchBlockingBackground(area);
  DebugGui::Scroll(area, scrollbar_, [&] {
    float y = 0;
    // Uses an index, because drawing can add entries: a missing picture or font is logged. Iterators would be invalid.
    for (size_t i = 0; i < logEntries_.size(); ++i) DrawEntry(logEntries_[i], area.w, y);
  });
}

void UIConsole::DrawEntry(ConsoleMessage& entry, float width, float& y) const {
  // By ConsoleMessageType. {} is white.
  static constexpr Colour colours[] = {{}, {255, 235, 4}, {255, 0, 0}, {0, 255, 255}, {}};
  const size_t type = static_cast<size_t>(entry.msgType);
  const DebugTextStyle look{
      .size = float(FontSize(consoleFontSize_)), .colour = colours[type], .align = TextAlign::Left};
  const float iconSize = look.size * 1.5f;

  std::string text = "[" + entry.timestamp + "]: " + entry.messageText;
  if (entry.expanded) text += "\n\n" + entry.hiddenText;
  const DebugGui::Rect bounds{iconSize, y, width - iconSize, DebugGui::TextHeight(text, width - iconSize, look)};
  if (entry.msgType == ConsoleMessageType::Log) {
    DebugGui::Text(bounds, text, look);
  } else if (DebugGui::Button(bounds, text, look)) {
    entry.expanded = !entry.expanded;
  }
  if (type < consoleIcons_.size()) DebugGui::Picture({0, y + 4, iconSize, iconSize}, consoleIcons_[type]);
  y += bounds.h;
}

}  // namespace plazio
