#!/usr/bin/env bash
# Runs a program on a display of its own, so that programs that open windows can run side by side.
set -u
exec {answer}<> <(:)
Xvfb -displayfd "$answer" -screen 0 1280x1024x24 -nolisten tcp >/dev/null 2>&1 &
server=$!
trap 'kill $server 2>/dev/null; wait $server 2>/dev/null' EXIT
if ! read -r -t 30 number <&"$answer"; then
    echo "No virtual display could be started." >&2
    exit 1
fi
export DISPLAY=":$number" QT_QPA_PLATFORM=xcb LIBGL_ALWAYS_SOFTWARE=1
# Nor does it belong to the user's session. Without an address, a bus would be started, which writes into its folders.
unset WAYLAND_DISPLAY SESSION_MANAGER
export DBUS_SESSION_BUS_ADDRESS=disabled:
"$@"
