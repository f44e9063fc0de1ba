#include "toolkit/logger_data.h"

namespace plazio {

namespace {

constexpr Colour colors[] = {{50, 205, 50, 255}, {0, 255, 255, 255},   {255, 0, 255, 255}, {255, 191, 204, 255},
                             {0, 255, 0, 255},   {255, 105, 181, 255}, {255, 235, 4, 255}, {255, 102, 0, 255},
                             {255, 165, 0, 255}, {255, 20, 181, 255}};

}  // namespace

size_t LoggerData::Find(std::string_view category) const {
  return std::ranges::find(categories_, category, &Category::name) - categories_.begin();
}

void LoggerData::Log(LogMessage entry) {
  if (Find(entry.categoryName) == categories_.size()) {
    bool isPlain = entry.categoryName == LogCat::EngineConsole;
    categories_.push_back({entry.categoryName, isPlain ? Colour{} : colors[colorIndex_++ % std::size(colors)]});
  }
  entries_.push_back(std::move(entry));
}

void LoggerData::Clear() {
  entries_.clear();
  colorIndex_ = 0;
}

bool LoggerData::IsMasked(const LogMessage& entry) const {
  size_t category = Find(entry.categoryName);
  return category < categories_.size() && (currentCategoryMask >> category % 32 & 1);
}

std::vector<const LogMessage*> LoggerData::GetMaskedLogMessages() const {
  std::vector<const LogMessage*> shown;
  for (auto& entry : entries_) {
    if (IsMasked(entry)) shown.push_back(&entry);
  }
  return shown;
}

std::array<int, 5> LoggerData::GetLogCount() const {
  std::array<int, 5> count{};
  for (auto* entry : GetMaskedLogMessages()) ++count[static_cast<int>(entry->logType)];
  return count;
}

std::vector<std::string> LoggerData::GetCategoryNames() const {
  std::vector<std::string> names;
  for (auto& category : categories_) names.push_back(category.name);
  return names;
}

Colour LoggerData::GetCategoryColor(std::string_view category) const {
  size_t found = Find(category);
  return found < categories_.size() ? categories_[found].colour : Colour{0, 0, 0, 255};
}

void LoggerData::SetCategoryColor(std::string_view category, Colour colour) {
  size_t found = Find(category);
  if (found < categories_.size()) categories_[found].colour = colour;
}

}  // namespace plazio
