import type { Patch } from './patches'

/**
 * A decode's threads meet thousands of times a second. One that spins until the others come is fastest where each has a
 * core to itself. Where other work wants the cores, it keeps away the very thread that it waits for, and a decode takes
 * up to ten times as long; so it must sleep soon. Which of the two it is can change at any moment of a long run.
 * OpenMP decides once, before the program starts: on Linux, ggml's own meeting point takes its place.
 */
const WAITING = `#if defined(__linux__)
#include <fcntl.h>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

// All times are in microseconds.
#define SPIN_WHEN_FREE    2000
#define SPIN_WHEN_CROWDED 10
#define LOOK_EVERY        50000
#define REMEMBER_CROWD    1000000

static _Atomic int64_t crowded_until;
static atomic_int n_sleeping;

// How long this thread has waited for a core until now, or -1 where the system does not say.
static int64_t time_in_queue(void) {
    char text[96] = "";
    long long ran = 0;
    long long queued = 0;
    const int file = open("/proc/thread-self/schedstat", O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        return -1;
    }
    const bool is_read = read(file, text, sizeof(text) - 1) > 0;
    close(file);
    return is_read && sscanf(text, "%lld %lld", &ran, &queued) == 2 && ran > 0 ? queued/1000 : -1;
}

// Any thread that lost a twentieth of its time makes all of them leave their cores soon.
static void look_for_crowd(int64_t now) {
    static _Thread_local int64_t looked_at;
    static _Thread_local int64_t queued_then;
    if (now - looked_at < LOOK_EVERY) {
        return;
    }
    const int64_t queued = time_in_queue();
    if (queued < 0 || (looked_at > 0 && queued - queued_then > (now - looked_at)/20)) {
        atomic_store_explicit(&crowded_until, now + REMEMBER_CROWD, memory_order_relaxed);
    }
    looked_at = now;
    queued_then = queued;
}

static void wait_while_equal(atomic_int * value, int old) {
    const int64_t start = ggml_time_us();
    look_for_crowd(start);
    const bool is_crowded = start < atomic_load_explicit(&crowded_until, memory_order_relaxed);
    const int64_t end = start + (is_crowded ? SPIN_WHEN_CROWDED : SPIN_WHEN_FREE);
    do {
        for (int i = 0; i < 16; ++i) {
            if (atomic_load_explicit(value, memory_order_relaxed) != old) {
                return;
            }
            ggml_thread_cpu_relax();
        }
    } while (ggml_time_us() < end);

    atomic_fetch_add(&n_sleeping, 1);
    while (atomic_load(value) == old) {
        syscall(SYS_futex, value, FUTEX_WAIT_PRIVATE, old, NULL, NULL, 0);
    }
    atomic_fetch_sub(&n_sleeping, 1);
}

static void wake_waiting(atomic_int * value) {
    if (atomic_load(&n_sleeping) > 0) {
        syscall(SYS_futex, value, FUTEX_WAKE_PRIVATE, INT_MAX, NULL, NULL, 0);
    }
    look_for_crowd(ggml_time_us());
}
#else
static void wait_while_equal(atomic_int * value, int old) {
    while (atomic_load_explicit(value, memory_order_relaxed) == old) {
        ggml_thread_cpu_relax();
    }
}

static void wake_waiting(atomic_int * value) {
    GGML_UNUSED(value);
}
#endif

`

const BARRIER = 'void ggml_barrier(struct ggml_threadpool * tp) {\n'

export const WAIT_BY_THE_LOAD: Patch[] = [
  [BARRIER, WAITING + BARRIER],
  [
    '#ifdef GGML_USE_OPENMP\n    #pragma omp barrier\n',
    '#if defined(GGML_USE_OPENMP) && !defined(__linux__)\n    #pragma omp barrier\n',
  ],
  [
    '        atomic_fetch_add_explicit(&tp->n_barrier_passed, 1, memory_order_seq_cst);\n        return;\n',
    `        atomic_fetch_add_explicit(&tp->n_barrier_passed, 1, memory_order_seq_cst);
        wake_waiting(&tp->n_barrier_passed);
        return;
`,
  ],
  [
    `    while (atomic_load_explicit(&tp->n_barrier_passed, memory_order_relaxed) == n_passed) {
        ggml_thread_cpu_relax();
    }
`,
    '    wait_while_equal(&tp->n_barrier_passed, n_passed);\n',
  ],
]
