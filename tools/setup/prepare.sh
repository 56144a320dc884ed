# Read by "play" and "test": installs what is missing and builds. Both are quick when nothing has changed.

top=$(cd "$(dirname "${BASH_SOURCE[0]}")/../.." && pwd)
cd "$top"

# Before version 1.13, ninja misreads these signs in the compiler's lists.
[[ ! $top =~ [\&\'\`*?^\<] ]] ||
    echo "Better rename this folder: with $BASH_REMATCH in its name, each start may build everything anew." >&2

as_root() {
    if [ "$(id -u)" = 0 ]; then
        "$@"
    elif command -v sudo >/dev/null; then
        sudo "$@"
    else
        echo "Packages are missing. Run as root, or install sudo: $*" >&2
        return 1
    fi
}

# install_packages SECTION: those of packages.txt, down to the end of that section.
install_packages() {
    local wanted missing
    wanted=$(awk -v last="# $1" '/^#/ { if (reached) exit; reached = $0 == last; next } 1' tools/setup/packages.txt)
    # An interrupted installation leaves packages that are there but not "installed": they count as missing.
    missing=$(comm -23 <(sort <<<"$wanted") \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ -n "$missing" ] || return 0
    echo "Installing:" $missing
    local apt=(env DEBIAN_FRONTEND=noninteractive apt-get -q -y -o DPkg::Lock::Timeout=300)
    as_root dpkg --configure -a &&
        as_root "${apt[@]}" update &&
        as_root "${apt[@]}" --fix-broken --no-install-recommends install $missing
}

# build PRESET FOLDER [TARGET...]
build() {
    local preset=$1 folder=$2 log
    local -x HOME="${HOME:-$top/build}" # ccache needs one
    shift 2
    log=$(mktemp)
    # A configuration that was cut short may not be usable: the second try starts afresh.
    if ! cmake --preset "$preset" >"$log" 2>&1 && ! cmake --preset "$preset" --fresh >"$log" 2>&1; then
        cat "$log" >&2
        rm -f "$log"
        return 1
    fi
    rm -f "$log"
    ninja -C "$folder" "$@"
}
