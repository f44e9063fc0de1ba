#!/bin/sh
# compile.sh ROOT compiler …   compiles through ccache, which finds what another clone has compiled, too.
# Precompiled headers know their own clone, so each makes them itself. Beside one lies a checksum of all that it was
# made from: the same in every clone, and quicker to look at than 200 MB for each source.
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
    for word; do  # clang gets the way to the precompiled header unseen by ccache
      shift
      set -- "$@" "${word#"$PWD/"}"
    done
    exec ccache "$@"
    ;;
esac
