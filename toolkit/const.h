// Categories of log lines, and keys that the app shares with the developers' configuration app. Also keys of players'
// data in the local network.
#pragma once

namespace plazio {

struct Const {
  static constexpr const char* LC_CONFIG_LOADER = "ConfigLoader";  // log category of the configuration
  // Log category of the lines that show the configuration after each step of loading it.
  static constexpr const char* LC_CL_STEP = "CL_Step";

  // Preference keys of the configuration app: the app and environment that were selected last.
  static constexpr const char *REG_LASTEST_APP = "LASTEST_SELECTED_APP", *REG_LASTEST_ENV = "LASTEST_SELECTED_ENV";
  static constexpr const char* REG_ENV_DEV = "dev";  // name of the default environment in the configuration app

  // ---- not used by the app
  static constexpr const char *REG_ENV_ALPHA = "alpha", *REG_ENV_BETA = "beta", *REG_ENV_REAL = "real";
  static constexpr const char *LC_ACTION_QUEUE = "ActionQueue", *LC_CONFIG_APP = "ConfigApp";  // log categories
  static constexpr const char *CURRENT_APP_ID = "TIENLEN", *CMD_FORMAT = "@@{0}@@";
};

struct Constants {  // keys of the data about a player that devtools/lan sends to other devices; not used by the app
  static constexpr const char* userID = "user_info/device_id";  // key of the device's id, in spite of the name
  // Key of the player's id in the local network. The id is the player's name, followed by the device's id.
  static constexpr const char* playerID = "user_info/player_id";
};

}  // namespace plazio
