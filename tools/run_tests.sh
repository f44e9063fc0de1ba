#!/usr/bin/env bash
# run_tests.sh FOLDER JOBS [MODULE]   runs all test programs of a build, or that of one module, and prints the totals.
# Each program is split into a few parts that run in parallel.
set -u
folder=$(realpath "$1") jobs=$2 parts=6
logs=$folder/test-logs
rm -rf "$logs"
mkdir -p "$logs"

# STATUS LOG   prints the tests with this status
tests_with_status() { grep -aoE "\[ +($1) +\] [^ ]+\.[^ ]+" "$2" | sed 's/.* //'; }
# LOG   prints the tests that started but neither passed nor were skipped. Their names occur only once, for RUN. All
# other names occur a second time, for OK or SKIPPED.
not_passed() { tests_with_status 'RUN|OK|SKIPPED' "$1" | sort | uniq -u; }

# program log test…   runs these tests. After a crash or a timeout, the running test counts as failed, and the
# program starts again with the remaining ones.
run() {
  local program=$1 log=$2 before
  shift 2
  while true; do
    { timeout -v -k 5 300 "$program" "--gtest_filter=$(IFS=:; echo "$*")"; } >> "$log" 2>&1 || echo $? > "$log.failed"
    before=$#
    set -- $(printf '%s\n' "$@" | grep -vxFf <(tests_with_status RUN "$log"))  # the remaining tests
    [ $# -gt 0 ] || return 0
    [ $# -lt "$before" ] || return 0  # No further test started.
  done
}
run_part() {  # program part   runs every sixth test, beginning with the one that has the part's number
  cd "$folder"
  run "$1" "$logs/$(basename "$1").$2" $("$1" --gtest_list_tests |
    awk -v "part=$2" -v "parts=$parts" '!/^  / { suite = $1 } /^  / && n++ % parts == part { print suite $1 }')
}
export -f tests_with_status run run_part
export folder logs parts
# Each line of tests.txt is the path of a test program. sed prints "PROGRAM PART" for each one that is to run.
for ((part = 0; part < parts; ++part)); do sed -n "s|/${3:-.*}_test$|& $part|p" "$folder/tests.txt"; done |
  xargs -P "$jobs" -L 1 bash -c 'run_part "$@"' run_part

# Tests of connections and clocks may fail on a busy machine. Failed tests run once more, without others in parallel.
# Their names are printed in any case.
cd "$folder"
for exit_code_file in "$logs"/*.failed; do
  [ -f "$exit_code_file" ] || continue
  log=${exit_code_file%.failed} program=$(basename "${exit_code_file%.*.failed}")
  tests=$(not_passed "$log")
  [ -n "$tests" ] || continue  # All tests passed, but the program failed at its end, for example because of a leak.
  echo "${log##*/} failed at first:" $tests
  mv "$log" "$log-first"
  rm "$exit_code_file"
  run "$(grep "/$program$" tests.txt)" "$log" $tests
done

passed=$(cat "$logs"/* | grep -acE '\[ +OK +\] ')
failed=0
for exit_code_file in "$logs"/*.failed; do
  [ -f "$exit_code_file" ] || continue
  log=${exit_code_file%.failed}
  tests=$(not_passed "$log")
  echo "---- ${log##*/} ended with exit code $(cat "$exit_code_file"):" $tests
  grep -avE '^(\[ +(OK|RUN) |\[-|Note: )' "$log" | tail -n 60
  failed=$((failed + $(wc -w <<< "${tests:-one}")))  # a program that fails without a failed test counts as one
done
echo "$passed passed, $failed failed"
[ "$failed" = 0 ]
