// Keys and names that the configuration loader shares with the developers' configuration app.
#pragma once

namespace plazio {

struct Const {
  // Categories of log lines.
  static constexpr const char *LC_ACTION_QUEUE = "ActionQueue", *LC_CONFIG_APP = "ConfigApp",
                              *LC_CONFIG_LOADER = "ConfigLoader", *LC_CL_STEP = "CL_Step";

  // Keys of the app and the environment that were last selected in the configuration app, and all environments' names.
  static constexpr const char *REG_LASTEST_APP = "LASTEST_SELECTED_APP", *REG_LASTEST_ENV = "LASTEST_SELECTED_ENV",
                              *REG_ENV_DEV = "dev", *REG_ENV_ALPHA = "alpha", *REG_ENV_BETA = "beta",
                              *REG_ENV_REAL = "real";

  static constexpr const char *CURRENT_APP_ID = "TIENLEN", *CMD_FORMAT = "@@{0}@@";  // not used
};

struct Constants {  // keys of the data about a player that the app sends to other devices in the local network
  static constexpr const char *userID = "user_info/device_id", *playerID = "user_info/player_id";
};

}  // namespace plazio
