# Installs what is missing. Sourced by ./start and ./test.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() { printf '%s\n' "→ $*"; }
fail() { printf '%s\n' "✗ $*" >&2; exit 1; }

command -v node >/dev/null && command -v npm >/dev/null || fail "Node.js 20.19 or later with npm is needed: install it first."
printf '%s\n' 20.19 "$(node -p process.versions.node)" | sort -VC ||
  fail "Node.js 20.19 or later is needed, this is $(node --version)."

if [ ! -d node_modules ] || [ package-lock.json -nt node_modules/.package-lock.json ]; then
  say "Installing packages"
  npm ci --no-fund --no-audit || fail "npm ci failed: are the package registry and package-lock.json all right?"
  touch node_modules/.package-lock.json
fi

# Chromium without a window of its own: the tests take less than half the processor's time with it.
has_shell() {
  command -v chromium-headless-shell >/dev/null ||
    [ -d "$(node -p 'require("playwright-core").chromium.executablePath().replace(/chromium-(\d+).*/, "chromium_headless_shell-$1")')" ]
}

need_chromium() {
  if [ -n "${CHROMIUM:-}" ]; then
    [ -x "$CHROMIUM" ] || fail "CHROMIUM names $CHROMIUM, which can't be run."
    return
  fi
  has_shell && return
  if grep -qs '^ID=debian' /etc/os-release; then
    say "Installing Chromium's headless shell with apt-get"
    local root=""
    if [ "$(id -u)" != 0 ]; then root=sudo; fi
    $root apt-get update -qq && $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium-headless-shell >/dev/null || true
  fi
  if ! has_shell; then
    say "Installing Chromium's headless shell with Playwright's installer"
    npx playwright-core install --with-deps --only-shell chromium || true
  fi
  has_shell && return
  command -v chromium chromium-browser google-chrome >/dev/null ||
    fail "Chromium can't be installed here: install it yourself and put it on the PATH or in CHROMIUM."
  say "The headless shell can't be installed here: the tests take their time with this Chromium. CHROMIUM may name it."
}
