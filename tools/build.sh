# Functions for ./play, ./test and the scripts in tools/dev/. PLAZIO_OUT is the build folder, and PLAZIO_JOBS the number
# of parallel compilers.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
out=${PLAZIO_OUT:-$PWD/out}
jobs=${PLAZIO_JOBS:-$(nproc)}

quietly() {  # command…   prints the last lines of its output if it fails
  local lines
  lines=$("$@" 2>&1) || { tail -n 20 <<< "$lines"; return 1; }
}

install_missing() {  # package…   installs system packages that are missing; a|b means either of the two
  local installed package missing= as_root=env  # `env COMMAND` just runs COMMAND, which is enough for root
  installed=" $(dpkg-query -W -f '${Package} ${db:Status-Status}\n' 2> /dev/null | sed -n 's/ installed$//p' | tr '\n' ' ' || true)"
  for package; do
    [[ $installed =~ \ ($package)\  ]] || missing+="${missing:+, }$package"
  done
  [ -n "$missing" ] || return 0
  [ "$(id -u)" = 0 ] || as_root=sudo
  if command -v apt-get > /dev/null && command -v $as_root > /dev/null; then
    echo "installing: $missing"
    quietly $as_root apt-get update &&
      quietly $as_root env DEBIAN_FRONTEND=noninteractive apt-get satisfy -y --no-remove --no-install-recommends "$missing" &&
      return
  fi
  echo "Packages are missing. Install them and try again. On Debian, run as root: apt-get satisfy '$missing'"
  exit 1
}

require_numbers() {  # argument…   prints the script's usage and exits if an argument is not a positive whole number
  local argument
  for argument; do [[ $argument =~ ^[1-9][0-9]*$ ]] || { sed -n '2s/^# //p' "$0"; exit 2; }; done
}

run_matching_tests() {  # program filter [option…]   fails if no test matches
  local program=$1 filter=--gtest_filter=$2
  "$program" "$filter" --gtest_list_tests 2> /dev/null | grep '^  ' > /dev/null || { echo "No test matches $2."; exit 1; }
  "$program" "$filter" "${@:3}"
}

build() {  # preset target…
  local preset=$1 folder=$out/$1
  shift
  install_missing $(cat tools/packages.txt)
  export CXX=${CXX:-$(command -v clang++-16 clang++-19 | head -n 1)}  # compiles in a third of g++'s time
  if [ ! -f "$folder/build.ninja" ]; then
    echo "The first build takes about $((25 / jobs + 1)) minutes on this machine, later ones a few seconds."
    quietly cmake --preset "$preset" -B "$folder"
  fi
  cmake --build "$folder" -j "$jobs" --target "$@" || {
    echo "The build has failed; see the errors above. If memory was low, try PLAZIO_JOBS=1. If system packages have changed, delete $folder and try again."
    exit 1
  }
}
