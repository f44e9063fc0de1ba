# Sourced by ./play, ./test and the words of ./dev: installs what is missing, and builds.
# PLAZIO_OUT puts the build elsewhere, PLAZIO_JOBS says how many compilers run at once.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
out=${PLAZIO_OUT:-$PWD/out}
jobs=${PLAZIO_JOBS:-$(nproc)}

install_missing() {  # package… ; quick when all are there
  local missing
  missing=$(comm -23 <(printf '%s\n' "$@" | sort -u) <(dpkg-query -W -f '${Package} ${db:Status-Status}\n' 2>/dev/null | sed -n 's/ installed$//p' | sort -u))
  [ -z "$missing" ] && return
  echo "installing:" $missing
  local root=
  [ "$(id -u)" = 0 ] || root=sudo
  $root apt-get update -qq
  DEBIAN_FRONTEND=noninteractive $root apt-get install -y -qq --no-install-recommends $missing > /dev/null
}

build() {  # preset target…
  local preset=$1
  shift
  install_missing $(cat tools/packages.txt)
  local folder=$out/$preset
  [ -f "$folder/build.ninja" ] || cmake --preset "$preset" -B "$folder" > /dev/null
  cmake --build "$folder" -j "$jobs" --target "$@"
}
