# What the commands of this folder share. Source it; it leaves the shell in the root of the tree.
set -uo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1
ROOT=$PWD
BUILD=${BUILD:-$ROOT/build}
JOBS=${JOBS:-$(nproc)}
trap 'exit 130' INT # or what ends in an orderly way on Ctrl+C would seem to have failed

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

# Keeps one line of the terminal, if there is one, that says how far the command is whose output this
# reads: ninja, or apt with its status.
show_progress() {
  trap '' INT
  [ -t 1 ] && [ "${TERM:-dumb}" != dumb ] || exec cat >/dev/null
  local line step width
  while read -r line; do
    if [[ $line =~ ^\[([0-9]+)/([0-9]+)\]\ (.*) ]]; then
      step="$((100 * BASH_REMATCH[1] / BASH_REMATCH[2])) %  ${BASH_REMATCH[3]##*/}"
    elif [[ $line =~ ^(dl|pm)status:[^:]*:([0-9]+)[^:]*:(.*) ]]; then
      step="${BASH_REMATCH[2]} %  ${BASH_REMATCH[3]}"
    else
      continue
    fi
    read -r _ width < <(stty size 2>/dev/null </dev/tty)
    printf '\r\e[K%s' "${step:0:width > 0 ? width - 1 : 79}"
  done
  printf '\r\e[K'
}

# quietly LOG COMMAND...: the output goes to the log, and its errors to the screen when it fails.
quietly() {
  local log=$1 ended full='No space left on device|enough free space'
  shift
  mkdir -p "$(dirname "$log")"
  "$@" 2>&1 | tee -i "$log" | show_progress
  ended=("${PIPESTATUS[@]}")
  [ "${ended[0]}" = 0 ] && return 0
  grep -E "error:|Error|FAILED|^E: |$full" "$log" | head -n 20 >&2
  # The log itself may have had no more room.
  if grep -qE "$full" "$log" || { [ "${ended[1]}" != 0 ] && [ -w "$log" ]; }; then
    fail "the disk is full" "Make room there and start again."
  fi
  return 1
}

# build [TARGET...]: dev/build without its lines, unless something fails.
build() {
  quietly "$BUILD.log" dev/build "$@" || fail "building" "The whole output is in $BUILD.log."
}
