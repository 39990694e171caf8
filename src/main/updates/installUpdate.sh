#!/bin/bash
# Installs an update once the application has exited, and opens it again if that was asked for.
# It must run on the bash 3.2 of every Mac. All paths come in through the environment.

app=$QOVA_UPD_APP
staged=$QOVA_UPD_STAGED
previous=$app.previous

trap 'rm -f "$0"' EXIT

now() { date '+%Y-%m-%d %H:%M:%S'; }
is_running() { kill -0 "$QOVA_UPD_PID" 2>/dev/null; }
reopen() { if [ "$QOVA_UPD_RELAUNCH" = 1 ]; then open "$app"; fi; }

echo "$(now) Corvane update: waiting for the app (pid $QOVA_UPD_PID) to close"
for _ in {1..480}; do
  is_running || break
  sleep 0.25
done
if is_running; then
  echo 'Corvane is still running after 2 minutes; update left for next time'
  exit 1
fi

if [ ! -d "$staged" ]; then
  echo "staged update missing: $staged"
  reopen # an engineer who chose "Restart" waits for the application, perhaps in a show
  exit 1
fi

# Each step only after the one before: moved onto a folder that is still there, the application would end up inside it.
if rm -rf "$previous" && mv "$app" "$previous" && mv "$staged" "$app"; then
  xattr -dr com.apple.quarantine "$app" 2>/dev/null
  rm -rf "$previous"
  echo "$(now) Corvane update installed"
else
  echo 'swap failed; putting the previous version back'
  if [ ! -e "$app" ] && [ -e "$previous" ]; then mv "$previous" "$app"; fi
fi
reopen
