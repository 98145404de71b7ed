/*
 * Reads and patches the benchmark run's store from outside React, without subscribing to it.
 */
import { type BenchmarkRunState, useBenchmarkRunStore } from '@renderer/store/benchmark-run.store'

export const getRun = (): BenchmarkRunState => useBenchmarkRunStore.getState()
export const setRun = (change: Partial<BenchmarkRunState>): void => useBenchmarkRunStore.setState(change)
