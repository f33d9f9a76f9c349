#!/bin/bash
# Compiles a precompiled header, and writes a sum of its text beside it: ccache then needn't read the header's 300 MB
# again for each source, and knows it again in another build folder.
set -eo pipefail
"$@"
text=()
while [ $# -gt 0 ]; do
    case $1 in
        -o) output=$2; shift ;;
        -MF | -MT) shift ;;
        -MD | -c | -fpch-preprocess) ;;
        *) text+=("$1") ;;
    esac
    shift
done
[[ $output != *.gch ]] || "${text[@]}" -E -P -dD | sha1sum > "$output.sum"
