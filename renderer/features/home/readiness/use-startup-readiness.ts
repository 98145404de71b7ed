/*
 * Works out what still has to be set up by combining a read of the permissions with the question
 * whether a benchmark report exists. An effect starts the read, the result lands in local state,
 * and the recommendation is derived from it at each render. The returned actions read again, open
 * the permission guide or open the benchmark window.
 */
import { type HomePermission, readMissingPermissions } from '@renderer/services/permissions'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { useHomePermissionGuideActions } from '@renderer/store/permission-guide.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { useCallback, useEffect, useState } from 'react'

const REQUIRED_PERMISSIONS: HomePermission[] = ['microphone', 'screenRecording']

interface ReadinessOptions {
  source: string
  enabled?: boolean
  autoOpenPermissionGuide?: boolean
}

/** Reads the permissions once, and again only when asked to. A read that fails counts as nothing missing. */
export function useStartupReadiness({ source, enabled = true, autoOpenPermissionGuide = false }: ReadinessOptions) {
  const { openGuide } = useHomePermissionGuideActions()
  // Starts as true when enabled: the list is still empty then, and would otherwise recommend the
  // benchmark before the first read has ended.
  const [loading, setLoading] = useState(enabled)
  const [missingPermissions, setMissingPermissions] = useState<HomePermission[]>([])

  // Returns the list as well as storing it, since a caller that awaits this would still see the
  // old state in its own closure. When disabled it reads nothing and ends with an empty list.
  const refresh = useCallback(async () => {
    setLoading(enabled)
    const missing = enabled ? await readMissingPermissions(REQUIRED_PERMISSIONS, source).catch(() => []) : []
    setMissingPermissions(missing)
    setLoading(false)
    return missing
  }, [enabled, source])

  const openPermissionGuide = useCallback(async () => {
    const missing = await refresh()
    if (missing.length > 0) openGuide(missing)
  }, [refresh, openGuide])

  // Runs one or the other, because openPermissionGuide already refreshes and both together would
  // read twice. A change of source or enabled makes new callbacks and so a new read. This relies
  // on openGuide keeping its identity between renders.
  useEffect(() => {
    void (autoOpenPermissionGuide ? openPermissionGuide() : refresh())
  }, [autoOpenPermissionGuide, openPermissionGuide, refresh])

  const hasReport = usePerformanceStore((store) => store.latestReport !== null)
  const { setPerformanceBenchmarkModal } = useWindowActionsSelector()
  const openPerformanceBenchmark = () => setPerformanceBenchmarkModal(true, 'onboarding')
  // Permissions come before the benchmark: with the microphone missing and no report it is
  // 'permissions', with nothing missing and no report 'benchmark', and with nothing missing and a
  // report 'ready'.
  const recommendedEntry = missingPermissions.length > 0 ? 'permissions' : hasReport ? 'ready' : 'benchmark'
  const shouldShowHomeBanner = !loading && recommendedEntry !== 'ready'
  return {
    ...{ loading, missingPermissions, recommendedEntry, shouldShowHomeBanner },
    ...{ refresh, openPermissionGuide, openPerformanceBenchmark },
  }
}
