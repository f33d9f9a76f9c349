#!/bin/bash
# Starts the client.
if [ -z "$DISPLAY$WAYLAND_DISPLAY$QT_QPA_PLATFORM" ]; then
    echo "There is no display to show the window on." >&2
    echo "Run this in a desktop session, or with a virtual screen: xvfb-run make run" >&2
    exit 1
fi
exec "$BUILD/telquin" "$@"
