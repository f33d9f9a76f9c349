#!/bin/bash
# Starts the client of a build folder, and beside it the tax authority to practise with. "check" only looks for a
# display, so that nobody waits for a build that can't be shown.
if [ -z "$DISPLAY$WAYLAND_DISPLAY$QT_QPA_PLATFORM" ]; then
    echo "There is no display to show the window on." >&2
    echo "Run this in a desktop session, or on a virtual screen: apt install xvfb; xvfb-run make run" >&2
    exit 1
fi
[ "$1" = check ] && exit 0
"$1/PracticeAuthority" > /dev/null 2>&1 & # one that runs already keeps the port and serves both
authority=$!
trap 'kill $authority 2> /dev/null' EXIT
"$1/telquin"
