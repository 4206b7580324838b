# Installs what is missing. Sourced by ./start and ./test.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() { printf '%s\n' "→ $*"; }
fail() { printf '%s\n' "✗ $*" >&2; exit 1; }

command -v node >/dev/null && command -v npm >/dev/null || fail "Node.js 20 or later with npm is needed: install it first."
[ "$(node -p 'parseInt(process.versions.node)')" -ge 20 ] || fail "Node.js 20 or later is needed, this is $(node --version)."

if [ ! -d node_modules ] || [ package-lock.json -nt node_modules/.package-lock.json ]; then
  say "Installing packages"
  npm ci --no-fund --no-audit || fail "npm ci failed: are the package registry and package-lock.json all right?"
  touch node_modules/.package-lock.json
fi

find_chromium() {
  if [ -n "${CHROMIUM:-}" ]; then [ -x "$CHROMIUM" ] && return; fail "CHROMIUM names $CHROMIUM, which can't be run."; fi
  command -v chromium-headless-shell || command -v chromium || command -v chromium-browser || command -v google-chrome ||
    [ -x "$(node -p 'require("playwright-core").chromium.executablePath()')" ]
}

need_chromium() {
  find_chromium >/dev/null && return
  local root=""
  if [ "$(id -u)" != 0 ]; then root=sudo; fi
  if command -v apt-get >/dev/null && { [ -z "$root" ] || command -v sudo >/dev/null; }; then
    say "Installing Chromium with apt-get"
    $root apt-get update -qq && for package in chromium-headless-shell chromium; do
      $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq $package >/dev/null 2>&1 && break
    done || true
  fi
  if ! find_chromium >/dev/null; then
    say "Installing Chromium with Playwright's installer"
    npx playwright-core install --with-deps chromium || true
    find_chromium >/dev/null || fail "Chromium can't be installed here: install it yourself and put it on the PATH or in CHROMIUM."
  fi
}
