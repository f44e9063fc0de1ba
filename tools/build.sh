# Sourced by ./play, ./test and the words of ./dev: installs what is missing, and builds.
# PLAZIO_OUT puts the build elsewhere, PLAZIO_JOBS says how many compilers run at once.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
out=${PLAZIO_OUT:-$PWD/out}
jobs=${PLAZIO_JOBS:-$(nproc)}

quietly() {  # command…   only its last lines show, and only when it fails
  local lines
  lines=$("$@" 2>&1) || { tail -n 20 <<< "$lines"; return 1; }
}

install_missing() {  # package…   a|b is whichever the system has. Quick when all are there
  local installed package missing= root=env
  installed=" $(dpkg-query -W -f '${Package} ${db:Status-Status}\n' 2> /dev/null | sed -n 's/ installed$//p' | tr '\n' ' ' || true)"
  for package; do
    [[ $installed =~ \ ($package)\  ]] || missing+="${missing:+, }$package"
  done
  [ -n "$missing" ] || return 0
  [ "$(id -u)" = 0 ] || root=sudo
  if command -v apt-get > /dev/null && command -v $root > /dev/null; then
    echo "installing: $missing"
    quietly $root apt-get update &&
      quietly $root env DEBIAN_FRONTEND=noninteractive apt-get satisfy -y --no-remove --no-install-recommends "$missing" &&
      return
  fi
  echo "Packages are missing. Please install them, then start this again; on Debian, as root: apt-get satisfy '$missing'"
  exit 1
}

check_numbers() {  # word…   where one is none, the script says what it takes
  local word
  for word; do [[ $word =~ ^[1-9][0-9]*$ ]] || { sed -n '2s/^# //p' "$0"; exit 2; }; done
}

play_tests() {  # program filter [option…]   a filter that finds no test is an error
  local program=$1 filter=--gtest_filter=$2
  "$program" "$filter" --gtest_list_tests 2> /dev/null | grep '^  ' > /dev/null || { echo "There is no test $2."; exit 1; }
  "$program" "$filter" "${@:3}"
}

build() {  # preset target…
  local preset=$1 folder=$out/$1
  shift
  install_missing $(cat tools/packages.txt)
  export CXX=${CXX:-$(command -v clang++-16 clang++-19 | head -n 1)}  # needs a third of the time of g++
  if [ ! -f "$folder/build.ninja" ]; then
    echo "building for the first time, which takes some $((25 / jobs + 1)) minutes here; later it is a matter of seconds"
    quietly cmake --preset "$preset" -B "$folder"
  fi
  cmake --build "$folder" -j "$jobs" --target "$@" || {
    echo "The build has failed, and what it said stands above. If memory ran short, PLAZIO_JOBS=1 helps; if the system has changed since, delete $folder and start again."
    exit 1
  }
}
