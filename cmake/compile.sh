#!/bin/sh
# compile.sh ROOT compiler …   compiles with ccache, so that clones of the repository share their results.
# Precompiled headers contain paths, so each clone compiles its own. A file beside each header has the checksum of its
# sources, which is equal in all clones. ccache reads this file instead of 200 MB for each source.
root=$1
export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR="${CCACHE_BASEDIR:-$root}" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
shift
case "$*" in
  *-x\ c++-header\ *)
    "$@" || exit
    for word; do
      case $word in
        *.gch | *.pch) made=$word ;;
        *.gch.d | *.pch.d) read_=$word ;;
      esac
    done
    tr -d '\\\n' < "$read_" | sed 's/^[^:]*://' | xargs cat | sed "s|$root||g" | cksum > "$made.sum"
    ;;
  *)
    for word; do  # clang gets the header's absolute path, which ccache doesn't make relative
      shift
      set -- "$@" "${word#"$PWD/"}"
    done
    exec ccache "$@"
    ;;
esac
