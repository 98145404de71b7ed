/*
 * Gathers what the caption window draws and does. The listeners fill the store, the hook reads it
 * back, and layout values are derived from it during render. Effects send the pin and the opacity
 * over IPC and keep the window size in the store up to date.
 */
import { useCaptionStoreActions, useCaptionStoreData } from '@renderer/features/live/captions/caption.store'
import { normalizeCaptionConfig } from '@renderer/features/live/captions/caption-config'
import { buildCaptionStageState, getCaptionContentViewportSize } from '@renderer/features/live/captions/stage-layout'
import { ipcAction } from '@renderer/ipc/action'
import { Windows } from '@shared/types/windows'
import { useEffect, useMemo } from 'react'
import { useCaptionListeners } from './use-caption-listeners'

const ID = Windows.CaptionWindow
const nobodyToTell = () => {}

/** Between 260 and 360 pixels, and never wider than the window. */
export function getCaptionSettingsPanelWidth(windowWidth: number): number {
  // NaN would otherwise pass through both Math.min and Math.max and end up as the panel's width.
  const width = Number.isFinite(windowWidth) ? windowWidth : 0
  // A width of 800 gives min(360, 776, 320), so 320; at 270 the 24 pixels kept free decide, and it
  // is 246.
  return Math.min(360, Math.max(180, width - 24), Math.max(260, width * 0.4))
}

export function useCaptionViewModel() {
  useCaptionListeners()
  const data = useCaptionStoreData()
  const { setWindowSize } = useCaptionStoreActions()
  const { finalLines, previewLine, sessionStatus, activeSessionScope, windowSize } = data
  const config = useMemo(() => normalizeCaptionConfig(data.config), [data.config])
  const { alwaysOnTop, windowOpacity } = config

  // The void keeps the promise from React, which expects an effect to return a cleanup function or
  // nothing.
  useEffect(() => void ipcAction.windows.setAlwaysOnTop(alwaysOnTop, ID).catch(nobodyToTell), [alwaysOnTop])
  useEffect(() => void ipcAction.windows.setOpacity(ID, windowOpacity).catch(nobodyToTell), [windowOpacity])
  useEffect(() => {
    const measure = () => setWindowSize(window.innerWidth, window.innerHeight)
    // The resize event tells of later changes only, so the first size is measured by hand.
    measure()
    window.addEventListener('resize', measure)
    return () => window.removeEventListener('resize', measure)
  }, [setWindowSize])

  /** The button follows the session, not the press. */
  function onTogglePause(): void {
    if (!activeSessionScope || (sessionStatus !== 'running' && sessionStatus !== 'paused')) return
    // Taken from the last known status: a second press before the status changes repeats the same
    // command and does not undo it.
    const command = sessionStatus === 'paused' ? 'resume' : 'pause'
    void ipcAction.realtimeSessionControl.dispatchCommand({ scope: activeSessionScope, command }).catch(nobodyToTell)
  }

  return {
    ...data,
    config,
    stage: useMemo(() => buildCaptionStageState(finalLines, previewLine), [finalLines, previewLine]),
    viewportSize: getCaptionContentViewportSize(windowSize),
    settingsPanelWidth: getCaptionSettingsPanelWidth(windowSize.width),
    onTogglePause,
    onClose: () => void ipcAction.windows.closeWindow(ID).catch(nobodyToTell),
  }
}

export type CaptionViewModel = ReturnType<typeof useCaptionViewModel>
