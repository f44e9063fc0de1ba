// Categories of log lines, and keys that the app shares with the developers' configuration app or with other devices.
#pragma once

namespace plazio {

struct Const {
  // Categories of log lines.
  static constexpr const char* LC_CONFIG_LOADER = "ConfigLoader";
  static constexpr const char* LC_CL_STEP = "CL_Step";  // the configuration after each step of loading it
  static constexpr const char *LC_ACTION_QUEUE = "ActionQueue", *LC_CONFIG_APP = "ConfigApp";  // not used

  // Keys of the app and the environment that were last selected in the configuration app.
  static constexpr const char *REG_LASTEST_APP = "LASTEST_SELECTED_APP", *REG_LASTEST_ENV = "LASTEST_SELECTED_ENV";
  // Names of the environments in the configuration app. Only REG_ENV_DEV is used.
  static constexpr const char *REG_ENV_DEV = "dev", *REG_ENV_ALPHA = "alpha";
  static constexpr const char *REG_ENV_BETA = "beta", *REG_ENV_REAL = "real";  // not used

  static constexpr const char *CURRENT_APP_ID = "TIENLEN", *CMD_FORMAT = "@@{0}@@";  // not used
};

struct Constants {  // keys of the data about a player that the app sends to other devices in the local network
  static constexpr const char* userID = "user_info/device_id";
  // Key of the player's id in the local network. The id is the player's name, followed by the device's id.
  static constexpr const char* playerID = "user_info/player_id";
};

}  // namespace plazio
