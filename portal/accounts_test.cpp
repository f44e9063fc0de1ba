#include "portal/accounts.h"

#include "portal/gambler_testing.h"

namespace plazio {
namespace {

struct AccountsTest : testing::Test {
  Database database{":memory:"};
  Accounts accounts{database};
  int64_t minh = accounts.FindOrCreate("guest", "1").id, lan = accounts.FindOrCreate("guest", "2").id;
  // Returns lines such as "gift 5 -> 100005": reason, amount and new balance.
  std::string LedgerText(int64_t account) {
    auto row = database.Query("SELECT reason, amount, balance FROM ledger WHERE account = ? ORDER BY id", account);
    std::string text;
    while (row.executeStep()) {
      text += row.getColumn(0).getString() + ' ' + row.getColumn(1).getString() + " -> " +
              row.getColumn(2).getString() + '\n';
    }
    return text;
  }
};

TEST_F(AccountsTest, TheLedgerRecordsEachTransfer) {
  EXPECT_TRUE(accounts.TransferFunds("hand", {{minh, -300}, {lan, 200}, {houseAccount, 100}}));
  EXPECT_TRUE(accounts.TransferFunds("safe", {{minh, -5000}, {minh, 5000, BalanceKind::SafeGold}}));
  EXPECT_EQ(LedgerText(minh), "welcome 100000 -> 100000\nhand -300 -> 99700\nsafe -5000 -> 94700\nsafe 5000 -> 5000\n");
  EXPECT_EQ(LedgerText(lan), "welcome 100000 -> 100000\nhand 200 -> 100200\n");
}

TEST_F(AccountsTest, ARefusedTransferChangesNothing) {
  EXPECT_TRUE(accounts.TransferFunds("safe", {{minh, -1}, {minh, 1, BalanceKind::SafeGold}}));
  EXPECT_FALSE(accounts.TransferFunds("hand", {{lan, welcomeGold}, {minh, -welcomeGold}}))
      << "the player paid with the gold in their safe";
  EXPECT_FALSE(accounts.TransferFunds("gift", {{lan, INT64_MAX}, {houseAccount, -INT64_MAX}}))
      << "the balance is too large for the database";
  EXPECT_FALSE(accounts.TransferFunds("gift", {{lan, 1}, {99, 1}, {houseAccount, -2}}))
      << "an account that does not exist received gold";
  EXPECT_EQ(LedgerText(lan), "welcome 100000 -> 100000\n");
  EXPECT_EQ(accounts.Find(lan)->gold, welcomeGold);
}

TEST_F(AccountsTest, TheAmountsOfGoldAndOfZirbelMustEachSumToZero) {
  EXPECT_THROW((void)accounts.TransferFunds("hand", {{minh, -300}, {lan, 301}}), std::logic_error);
  EXPECT_THROW((void)accounts.TransferFunds("trade", {{minh, -1}, {minh, 1, BalanceKind::Zirbel}}), std::logic_error);
}

TEST_F(AccountsTest, SavingAnAccountKeepsItsCurrentBalance) {
  const Account readBeforeGift = accounts.Find(lan).value();
  EXPECT_TRUE(accounts.TransferFunds("gift", {{lan, 1}, {houseAccount, -1}}));
  accounts.SaveExceptBalances(readBeforeGift);
  EXPECT_EQ(accounts.Find(lan)->gold, welcomeGold + 1);
}

TEST_F(AccountsTest, AFailedTransactionChangesNothing) {
  database.EnsureTable("gifts", "account INTEGER");
  EXPECT_THROW(database.InTransaction([&] {
    database.Run("INSERT INTO gifts VALUES(?)", minh);
    database.Run("INSERT INTO nowhere VALUES(1)");
  }),
               std::runtime_error);
  EXPECT_EQ(database.QueryNumberOrZero("SELECT count(*) FROM gifts"), 0);
}

TEST_F(AccountsTest, ARefusedTransferDoesNotUndoTheTransactionAroundIt) {
  database.EnsureTable("gifts", "account INTEGER");
  database.InTransaction([&] {
    database.Run("INSERT INTO gifts VALUES(?)", lan);
    constexpr int64_t tooMuch = 2 * welcomeGold;
    EXPECT_FALSE(accounts.TransferFunds("gift", {{lan, 5}, {minh, -tooMuch}, {houseAccount, tooMuch - 5}}));
  });
  EXPECT_EQ(database.QueryNumberOrZero("SELECT account FROM gifts"), lan);
  EXPECT_EQ(accounts.Find(lan)->gold, welcomeGold);
}

TEST_F(AccountsTest, ManyTokensOfAThiefsLoginDoNotEndTheOwnersLogin) {
  const std::string ownLoginToken = accounts.IssueToken(minh, Accounts::TokenKind::Login),
                    bearer = accounts.IssueToken(minh, Accounts::TokenKind::WebApi, ownLoginToken);
  std::string thiefsLoginToken = accounts.IssueToken(minh, Accounts::TokenKind::Login);
  constexpr int moreThanAreKept = 300;  // The database keeps only the newest tokens of each login and kind.
  for (int i = 0; i < moreThanAreKept; ++i) {
    thiefsLoginToken = accounts.IssueToken(minh, Accounts::TokenKind::Login, thiefsLoginToken);
    EXPECT_EQ(accounts.Authenticate(thiefsLoginToken, Accounts::TokenKind::Login), minh);
  }
  for (int i = 0; i < moreThanAreKept; ++i) accounts.IssueToken(minh, Accounts::TokenKind::WebApi, thiefsLoginToken);
  // The thief saw the owner's bearer token in a URL.
  for (int i = 0; i < moreThanAreKept; ++i) accounts.IssueProfilePageToken(bearer);
  EXPECT_EQ(accounts.Authenticate(ownLoginToken, Accounts::TokenKind::Login), minh);
  EXPECT_EQ(accounts.Authenticate(bearer, Accounts::TokenKind::WebApi), minh);
}

TEST_F(AccountsTest, SigningOutAlsoEndsTheLoginOfAThiefWhoCopiedTheToken) {
  const std::string ownLoginToken = accounts.IssueToken(minh, Accounts::TokenKind::Login),
                    otherDevice = accounts.IssueToken(minh, Accounts::TokenKind::Login),
                    thiefsLoginToken = accounts.IssueToken(minh, Accounts::TokenKind::Login, ownLoginToken),
                    bearer = accounts.IssueToken(minh, Accounts::TokenKind::WebApi, thiefsLoginToken);
  ASSERT_EQ(accounts.Authenticate(thiefsLoginToken, Accounts::TokenKind::Login), minh);
  EXPECT_FALSE(accounts.EndLogin(bearer)) << "a bearer token signed the player out";
  EXPECT_EQ(accounts.EndLogin(ownLoginToken), minh);
  for (const std::string& ended : {thiefsLoginToken, bearer})
    EXPECT_FALSE(accounts.IsTokenDigestValid(Blake2bHexDigest(ended)));
  EXPECT_TRUE(accounts.IsTokenDigestValid(Blake2bHexDigest(otherDevice))) << "the player's other device was signed out";
}

TEST_F(AccountsTest, TheNumberOfTokensPerAccountIsLimited) {
  const std::string lansToken = accounts.IssueToken(lan, Accounts::TokenKind::Login);
  std::string newestBearer;
  for (int i = 0; i < 1000; ++i) newestBearer = accounts.IssueToken(minh, Accounts::TokenKind::WebApi);
  for (int i = 0; i < 100; ++i) accounts.IssueProfilePageToken(newestBearer);
  const std::string loginToken = accounts.IssueToken(minh, Accounts::TokenKind::Login);
  for (int i = 0; i < 1000; ++i) {  // The responses are lost, so the app signs in again and again.
    accounts.IssueToken(minh, Accounts::TokenKind::WebApi,
                        accounts.IssueToken(minh, Accounts::TokenKind::Login, loginToken));
  }
  constexpr int maxTokens = 200;  // far fewer than the test has issued
  EXPECT_LE(database.QueryNumberOrZero("SELECT count(*) FROM tokens WHERE account = ?", minh), maxTokens);
  EXPECT_EQ(accounts.Authenticate(newestBearer, Accounts::TokenKind::WebApi), minh);
  EXPECT_EQ(accounts.Authenticate(lansToken, Accounts::TokenKind::Login), lan);
}

TEST(DatabaseFileTest, ADatabaseOfAnEarlierBuildCanStillBeUsed) {
  const TemporaryDatabaseFile file;
  Database(file.path).Run(
      "CREATE TABLE accounts(id INTEGER PRIMARY KEY, provider TEXT, who TEXT, password TEXT, "
      "plazio_id TEXT, nickname TEXT, folded TEXT, sex INTEGER, gold INTEGER, zirbel INTEGER, "
      "safe_gold INTEGER, level REAL, previous_login TEXT, last_login TEXT, last_channel TEXT, "
      "ban_reason TEXT, UNIQUE(provider, who))");
  Database(file.path).Run(
      "INSERT INTO accounts VALUES(100001, 'guest', 'x', '', 'G100001', 'Minh', 'minh', 1, 777, 0, 0, 1.5, "
      "'', '', '', ''), "
      "(100002, 'guest', 'z', '', 'G100002', '\uff21nna', '\uff41nna', 1, 777, 0, 0, 1.5, '', '', '', '')");
  for (int start = 0; start < 2; ++start) {  // The first start changes the tables. The second finds them changed.
    Database database(file.path);
    Accounts accounts(database);
    const Account minh = accounts.FindOrCreate("guest", "x");
    EXPECT_EQ(minh.nickname, "Minh");
    EXPECT_EQ(minh.gold, 777);
    EXPECT_TRUE(minh.allowsFriendRequests);
    EXPECT_EQ(minh.selfDescription, "");
    EXPECT_EQ(accounts.FindOrCreate("guest", "y").id, 100003) << "the new account did not get the next free id";
    EXPECT_TRUE(accounts.IsNicknameTaken("M\u0456nh")) << "a name with a Cyrillic letter that looks like Minh was free";
    EXPECT_EQ(database.QueryNumberOrZero("SELECT id FROM accounts WHERE folded = 'anna'"), 100002)
        << "a full-width letter was not stored as the ordinary one";
  }
}

}  // namespace
}  // namespace plazio
