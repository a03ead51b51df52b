# What the commands of this folder share. Source it; it leaves the shell in the root of the tree.
set -uo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1
ROOT=$PWD
BUILD=${BUILD:-$ROOT/build}
JOBS=${JOBS:-$(nproc)}

# What is started after this gets large blocks of memory in huge pages, where the machine has them: a
# fresh picture of 12 megapixels then costs a tenth.
use_huge_pages() {
  export GLIBC_TUNABLES=${GLIBC_TUNABLES:+$GLIBC_TUNABLES:}glibc.malloc.hugetlb=1
}

say() { printf '%s\n' "$*"; }

# fail WHAT ADVICE
fail() {
  printf 'Failed: %s\n%s\n' "$1" "$2" >&2
  exit 1
}

# quietly LOG COMMAND...: the output goes to the log, and its end to the screen when it fails.
quietly() {
  local log=$1
  shift
  mkdir -p "$(dirname "$log")"
  "$@" >"$log" 2>&1 && return 0
  grep -E 'error:|Error|FAILED|^E: ' "$log" | head -n 20 >&2 || true
  return 1
}

# build [TARGET...]: dev/build without its lines, unless something fails.
build() {
  quietly "$BUILD.log" dev/build "$@" || fail "building" "The whole output is in $BUILD.log."
}
