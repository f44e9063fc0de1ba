#!/bin/sh
# compile.sh ROOT compiler …   compiles through ccache, which finds what another clone has compiled, too.
# Beside a precompiled header lies its checksum: to look at that is quicker than to read 200 MB for every source.
export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR="$1" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
shift
ccache "$@" || exit
for word; do
  case $word in *.gch) cksum < "$word" > "$word.sum" ;; esac
done
