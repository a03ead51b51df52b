#include "hv_utils/hvu_rights.h"

#include <QDir>
#include <QFile>

#include <cerrno>
#include <cstddef>
#include <fcntl.h>
#include <linux/audit.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <linux/sockios.h>
#include <sys/ioctl.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <vector>

constexpr quint32 REFUSED_CALLS[] = {
    // Start programs.
    SYS_execve, SYS_execveat,
    // Reach the network and other processes.
    SYS_socket, SYS_socketpair, SYS_shmat, SYS_kill, SYS_tkill, SYS_rt_sigqueueinfo,
    SYS_rt_tgsigqueueinfo, SYS_pidfd_send_signal, SYS_pidfd_getfd, SYS_ptrace, SYS_process_vm_readv,
    SYS_process_vm_writev,
    // Change files, and who may use them.
    SYS_truncate, SYS_openat2, SYS_fchmod, SYS_fchmodat, SYS_fchown, SYS_fchownat, SYS_utimensat,
    SYS_setxattr, SYS_lsetxattr, SYS_fsetxattr, SYS_removexattr, SYS_lremovexattr, SYS_fremovexattr,
#ifdef SYS_open // newer machines lack the old forms
    SYS_chmod, SYS_chown, SYS_lchown, SYS_utimes, SYS_futimesat,
#endif
#ifdef SYS_utime // 32-bit ARM lacks the oldest
    SYS_utime,
#endif
    // Does any of it for others.
    SYS_io_uring_setup};

/// Files can be read, but of all changes only those are left that make and remove temporary folders
/// and links.
static void protectFiles()
{
    constexpr quint64 TRUNCATE = 1 << 14; // since Linux 6.2
    constexpr quint64 READ = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
    constexpr quint64 ALL = 2 * LANDLOCK_ACCESS_FS_MAKE_SYM - 1;
    const long version =
        syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
    landlock_ruleset_attr changes{};
    changes.handled_access_fs = (ALL & ~READ) | (version < 3 ? 0 : TRUNCATE);
    const int rules = int(syscall(SYS_landlock_create_ruleset, &changes, sizeof(changes), 0));
    if (rules < 0) return;
    landlock_path_beneath_attr temporary{};
    temporary.allowed_access = LANDLOCK_ACCESS_FS_MAKE_DIR | LANDLOCK_ACCESS_FS_MAKE_SYM |
                               LANDLOCK_ACCESS_FS_REMOVE_DIR | LANDLOCK_ACCESS_FS_REMOVE_FILE;
    temporary.parent_fd = open(QFile::encodeName(QDir::tempPath()), O_PATH | O_CLOEXEC);
    syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &temporary, 0);
    syscall(SYS_landlock_restrict_self, rules, 0);
    close(temporary.parent_fd);
    close(rules);
}

/// Refuses calls to the system that change files, start programs or reach others.
static void refuseCalls()
{
#if defined(__x86_64__)
    constexpr quint32 MACHINE = AUDIT_ARCH_X86_64;
#elif defined(__aarch64__)
    constexpr quint32 MACHINE = AUDIT_ARCH_AARCH64;
#else
    return; // would refuse all
    constexpr quint32 MACHINE = 0;
#endif
    constexpr quint32 REFUSE = SECCOMP_RET_ERRNO | EPERM;
    const auto load = [](size_t place) {
        return sock_filter BPF_STMT(BPF_LD | BPF_W | BPF_ABS, quint32(place));
    };
    // Calls have other numbers for programs of another kind. Those that came after Linux 6.1 may do
    // anything: here they don't exist, as on an older system.
    constexpr quint32 LATER_CALLS = 451;
    std::vector<sock_filter> filter{load(offsetof(seccomp_data, arch)),
                                    BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, MACHINE, 1, 0),
                                    BPF_STMT(BPF_RET | BPF_K, REFUSE),
                                    load(offsetof(seccomp_data, nr)),
                                    BPF_JUMP(BPF_JMP | BPF_JGE | BPF_K, LATER_CALLS, 0, 1),
                                    BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENOSYS)};
    for (const quint32 call : REFUSED_CALLS) {
        filter.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1));
        filter.push_back(BPF_STMT(BPF_RET | BPF_K, REFUSE));
    }
    // abort() sends a signal to its own process, and getrlimit() asks about process 0.
    const auto refuseForOthers = [&](quint32 call, quint32 self) {
        filter.insert(filter.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 4),
                                     load(offsetof(seccomp_data, args)),
                                     BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, self, 1, 0),
                                     BPF_STMT(BPF_RET | BPF_K, REFUSE),
                                     BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)});
    };
    refuseForOthers(SYS_tgkill, quint32(getpid()));
    refuseForOthers(SYS_prlimit64, 0);
    // The system looks at an order's lower half alone.
    const auto refuseOrders = [&](quint32 call, std::initializer_list<quint32> orders) {
        const auto count = quint8(orders.size());
        filter.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, quint8(2 * count + 2)));
        filter.push_back(load(offsetof(seccomp_data, args) + sizeof(quint64)));
        for (const quint32 order : orders) {
            filter.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, order, 0, 1));
            filter.push_back(BPF_STMT(BPF_RET | BPF_K, REFUSE));
        }
        filter.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
    };
    // They type into the terminal that the program was started from, or have the system signal
    // others when a file has news.
    refuseOrders(SYS_ioctl, {TIOCSTI, TIOCLINUX, FIOSETOWN, SIOCSPGRP});
    refuseOrders(SYS_fcntl, {F_SETOWN, F_SETOWN_EX});
    // Before Linux 6.2, who may only read a file can still open it so that it is emptied.
    const auto refuseEmptying = [&](quint32 call, size_t flags) {
        const size_t place = offsetof(seccomp_data, args) + flags * sizeof(quint64);
        filter.insert(filter.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 6), load(place),
                                     BPF_STMT(BPF_ALU | BPF_AND | BPF_K, O_ACCMODE | O_TRUNC),
                                     BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, O_TRUNC, 1, 0),
                                     BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, O_ACCMODE | O_TRUNC, 0, 1),
                                     BPF_STMT(BPF_RET | BPF_K, REFUSE),
                                     BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)});
    };
    refuseEmptying(SYS_openat, 2);
#ifdef SYS_open
    refuseEmptying(SYS_open, 1);
#endif
    filter.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
    const sock_fprog program{quint16(filter.size()), filter.data()};
    prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program);
}

void HVUtils::giveUpRights()
{
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    protectFiles();
    refuseCalls();
}
