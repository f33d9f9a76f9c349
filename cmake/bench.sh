#!/bin/bash
# Runs every benchmark of a build folder and keeps the lines in build/bench.txt.
set -o pipefail
export QT_QPA_PLATFORM=offscreen
: > build/bench.txt
failed=0
for program in "$1"/benchmarks/bench_*; do
    [ -x "$program" ] && [ -f "$program" ] || continue
    "$program" 2> >(grep -v 'This plugin does not support' >&2) | tee -a build/bench.txt || { echo "$(basename "$program") failed" >&2; failed=1; }
done
exit $failed
