#include "core/money.h"

#include <limits>

#include "core/game_mode.h"
#include "core/testing.h"
#include "core/text_markup.h"

namespace plazio {
namespace {

struct MoneyTest : SceneTest {};

TEST_F(MoneyTest, EachMoneyFormatShortensAndRoundsInItsOwnWay) {
  const struct {
    int64_t money;
    const char *allDigits, *truncated, *rounded;
  } cases[] = {
      {0, "0", "0", "0"},
      {100, "100", "100", "100"},
      {-1500, "-1,500", "-1,500", "-1,500"},
      {999'999, "999,999", "999,999", "999,999"},
      {1'000'000, "1,000,000", "1,000K", "1,000K"},
      {1'000'500, "1,000,500", "1,000K", "1,001K"},
      {-1'234'567, "-1,234,567", "-1,234K", "-1,235K"},
      {999'999'999, "999,999,999", "999,999K", "1,000,000K"},
      {1'500'000'000, "1,500,000,000", "1,500,000K", "1,500M"},
      {2'000'000'000'000, "2,000,000,000,000", "2,000,000,000K", "2,000G"},
      {std::numeric_limits<int64_t>::min(), "-9,223,372,036,854,775,808", "-9,223,372,036,854,775K", "-9,223,372,037G"},
      {std::numeric_limits<int64_t>::max(), "9,223,372,036,854,775,807", "9,223,372,036,854,775K", "9,223,372,037G"},
  };
  for (auto& c : cases) {
    EXPECT_EQ(ToCommaString(c.money), c.allDigits);
    EXPECT_EQ(ToMoneyString(c.money), c.truncated);
    EXPECT_EQ(MakeStringMoney(c.money), c.rounded);
  }
  EXPECT_EQ(MakeStringMoneyFull(1'234'567), "1,234,567");
  EXPECT_EQ(MakeStringMoneyFull(-1234), "-1234");  // the only format without commas in negative numbers
}

TEST_F(MoneyTest, AmountsAtMauBinhAreShortenedToKOrGButNotToM) {
  Show(R"(<GameModeManager currentGameType="Tuvo"/>)");  // players know Tuvo as Mau binh
  EXPECT_EQ(MakeStringMoney(1'000'000'000), "1,000,000K");
  EXPECT_EQ(MakeStringMoney(2'000'000'000'000), "2,000G");
}

TEST_SCENE(AmountsAreDrawnWithDigitPictures) {
  Label& gain = *Show(R"(<Label at="0 40" fontSize="48"/>)").Get<Label>();
  Label& loss = *Show(R"(<Label at="0 -40" fontSize="48"/>)").Get<Label>();
  const std::string gainText = "+1,235K", lossText = "-500";
  SetTextSprite(gain, gainText, /*isWin=*/true);
  SetTextSprite(loss, lossText, /*isWin=*/false);
  screen.DrawToBackBufferIfChanged();
  EXPECT_EQ(screen.painter.QuadCount(), gainText.size() + lossText.size()) << "not every character is a picture";
}

}  // namespace
}  // namespace plazio
