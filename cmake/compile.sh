#!/bin/sh
# compile.sh ROOT compiler argument…   runs the compiler with ccache, so that all clones of the repository share its cache.
# A precompiled header contains paths, so each clone compiles its own. The checksum of its sources is the same in all
# clones, and is saved in a file beside it. For each source, ccache compares this file in place of the 200 MB header.
root=$1
export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR="${CCACHE_BASEDIR:-$root}" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
shift
case "$*" in
  *-x\ c++-header\ *)
    "$@" || exit
    for argument; do
      case $argument in
        *.gch | *.pch) header=$argument ;;
        *.gch.d | *.pch.d) dependencies=$argument ;;
      esac
    done
    tr -d '\\\n' < "$dependencies" | sed 's/^[^:]*://' | xargs cat | sed "s|$root||g" | cksum > "$header.sum"
    ;;
  *)
    for argument; do  # makes the paths of precompiled headers relative, which ccache doesn't do
      shift
      set -- "$@" "${argument#"$PWD/"}"
    done
    exec ccache "$@"
    ;;
esac
