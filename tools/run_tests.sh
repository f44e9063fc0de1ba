#!/usr/bin/env bash
# run_tests.sh FOLDER JOBS [ROOM]   runs every test program of a build, or that of one room, each in a few parts side by
# side, and adds them up.
set -u
folder=$1 jobs=$2 parts=6
logs=$folder/test-logs
rm -rf "$logs"
mkdir -p "$logs"

run_part() {  # program part [test…]   without tests: its share of all
  local log=$logs/$(basename "$1").$2 shards=$parts only='*'
  [ $# = 2 ] || { shards=1 only=$(IFS=:; echo "${*:3}"); }
  cd "$folder"
  export GTEST_TOTAL_SHARDS=$shards GTEST_SHARD_INDEX=$((shards > 1 ? $2 : 0))
  timeout -k 5 300 "$1" --gtest_brief=1 "--gtest_filter=$only" > "$log" 2>&1 || echo $? > "$log.failed"
}
export -f run_part
export folder logs parts
for ((part = 0; part < parts; ++part)); do sed -n "s|/${3:-.*}_test$|& $part|p" "$folder/tests.txt"; done |
  xargs -P "$jobs" -L 1 bash -c 'run_part "$@"' run_part

# Tests of lines and clocks may fail on a machine that is too busy: what has failed runs once more, by itself, and is
# named all the same.
for part in "$logs"/*.failed; do
  [ -f "$part" ] || continue
  log=${part%.failed} name=$(basename "${part%.*.failed}")
  mv "$log" "$log-first"
  rm "$part"
  tests=$(sed -nE 's/^\[  FAILED  \] ([^ ,]+).* \([0-9]+ ms\)$/\1/p' "$log-first")
  [ -n "$tests" ] || sed -i 's/^\[  PASSED  \]/[ PASSED ]/' "$log-first"  # it ended in the middle: all of them again
  run_part "$(grep "/$name$" "$folder/tests.txt")" "${log##*.}" $tests
  echo "${log##*/} failed at first:" $tests
done

passed=$(cat "$logs"/* | awk '/^\[  PASSED  \] [0-9]+ tests?\.$/ { sum += $4 } END { print sum + 0 }')
failed=0
for part in "$logs"/*.failed; do
  [ -f "$part" ] || continue
  log=${part%.failed}
  echo "---- ${log##*/}, which ended with $(cat "$part"):"
  grep -vE '^\[ +(OK|RUN) +\]' "$log" | tail -n 60
  several=$(grep -cE '^\[  FAILED  \] .* \([0-9]+ ms\)$' "$log")
  failed=$((failed + (several > 0 ? several : 1)))  # a program that ends in the middle names none
done
echo "$passed passed, $failed failed"
[ "$failed" = 0 ]
