import { Command } from '@main/core/command'
import { appLanguage } from '@main/core/language'
import { Bus, variant } from '@platform/linux/bus'
import { ANSWER, introduceTo, Portal, type PortalSession } from '@platform/linux/portal'
import { findQuestionParent } from '@platform/linux/question-parent'
import { APP_ID } from '@shared/constants/app-id'
import { I18nKey } from '@shared/i18n/keys'
import { getI18nTexts } from '@shared/i18n/shell-texts'
import type { DesktopSource } from '@shared/types/recording'
import { captureEngineManager } from '../engine/capture-engine-manager'
import { drawnProgram, drawnScreen } from './drawn-sources'

const SCREENS_AND_WINDOWS = 3
const WITH_POINTER = 2

/**
 * A Wayland desktop shows no program its windows. Its user chooses there what to film, each time anew, and here whose
 * sound goes with it.
 */
class DesktopChoice {
  private readonly bus = new Bus('session')
  private readonly portal = new Portal(this.bus, 'ScreenCast')
  private asking?: Promise<boolean>
  /** By their streams. The desktop goes on showing what was chosen for as long as these are open. */
  private readonly sessions = new Map<number, PortalSession>()

  /** False also on a Wayland desktop that lets nobody film: what runs through its X server can still be recorded. */
  isNeeded(): Promise<boolean> {
    this.asking ??= process.env.WAYLAND_DISPLAY ? this.find() : Promise.resolve(false)
    return this.asking
  }

  async listSources(): Promise<DesktopSource[]> {
    const common = { appIcon: '', isImgEmpty: false, isAppIconEmpty: true, isFilmedByDesktop: true }
    const name = getI18nTexts(appLanguage.current).backend.capture.entireScreen
    const all = { id: 'screen:0:0', name, captureEngineSourceId: 'screen:0', isScreen: true, isApp: false }
    const programs = await captureEngineManager.listSources({ 'only-playing': true })
    return [
      { ...common, ...all, img: drawnScreen },
      ...programs.map(({ uiSourceId, displayName }) => ({
        ...common,
        id: `${uiSourceId}:0`,
        name: displayName,
        captureEngineSourceId: uiSourceId,
        isScreen: false,
        isApp: true,
        img: drawnProgram,
      })),
    ]
  }

  /** Answers the stream that shows it, which the capture gives back at its end; nothing where windows can be filmed. */
  async choosePicture(): Promise<number | undefined> {
    if (!(await this.isNeeded())) return undefined
    await assertCanFilm()
    const session = await this.portal.openSession()
    try {
      const wish = { types: variant('u', SCREENS_AND_WINDOWS), cursor_mode: variant('u', WITH_POINTER) }
      await this.portal.ask('SelectSources', 'o', [session.path], wish)
      const start = this.portal.ask<{ streams: [number, object][] }>('Start', 'os', [
        session.path,
        await findQuestionParent(),
      ])
      const [code, { streams: [[stream] = []] = [] }] = await start
      if (code !== ANSWER.granted || stream === undefined) throw new Error(I18nKey.recordingApp.nothingChosen)
      this.sessions.set(stream, session)
      return stream
    } catch (error) {
      await session.close()
      throw error
    }
  }

  /** The window was closed, or its user has stopped showing it in the desktop's own menu. */
  onGone(stream: number, listener: () => void): void {
    void this.sessions.get(stream)?.onClosed(listener)
  }

  giveBack(stream: number): void {
    void this.sessions.get(stream)?.close()
    this.sessions.delete(stream)
  }

  private async find(): Promise<boolean> {
    await introduceTo(this.bus, APP_ID).catch(() => {})
    return (await this.portal.readVersion()) > 0
  }
}

/** Nothing else reads what the desktop shows. */
async function assertCanFilm(): Promise<void> {
  const run = await Command.shared.getProcessRunner('GSTREAMER', { ignoreErrorFn: () => true })
  await run('gst-inspect-1.0', ['pipewiresrc']).catch(() => {
    throw new Error(I18nKey.recordingApp.gstreamerMissing)
  })
}

export const desktopChoice = new DesktopChoice()
