/*
 * Renders the application's own player components in a layer that covers the page, and hangs the
 * handles that drive them on window.players. React gets its root once, while the module loads. A
 * call of show then waits for the configuration and renders the whole list into that root, so a
 * later call replaces what an earlier one showed instead of adding to it.
 */
import { PageActivityProvider } from '@renderer/components/layout/page-activity'
import { QmPlayer } from '@renderer/components/player/qm-player'
import { usePlaybackHost } from '@renderer/components/player/use-playback-host'
import { initConfig } from '@renderer/config/config'
import { changeAppLanguage } from '@renderer/services/i18n/i18n'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { buildQmPlayerOptions } from '@renderer/services/playback/player-options'
import { usePlayStore } from '@renderer/store/play.store'
import { inferLocalMediaSourceFromPath, localServer, toPlayableLocalMediaUrl } from '@renderer/utils/media-url'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'

// Put into the running application's page by its journey: players as a screen would show them.

export interface ShownPlayer {
  file: string
  mediaId?: number
  captionsOfRun?: number
  /** Stands on a page that is not the current one. */
  isInactive?: boolean
  width?: number
}

/**
 * Without captionsOfRun the list of tracks is empty; a run of 0 counts as left out.
 */
function playerProps({ file, captionsOfRun }: ShownPlayer) {
  const { mediaType, mimeType } = inferLocalMediaSourceFromPath(file)
  const track = (run: number) => ({
    kind: 'captions' as const,
    label: 'Original',
    srcLang: 'fi',
    src: localServer.getCaptionsUrl(run),
  })
  return {
    options: buildQmPlayerOptions(mediaType),
    source: {
      type: mediaType,
      sources: [{ src: toPlayableLocalMediaUrl(file), type: mimeType }],
      tracks: captionsOfRun ? [track(captionsOfRun)] : [],
    },
  }
}

/**
 * A component of its own because usePlaybackHost is a hook: React forbids calling it under a
 * condition, and show decides for each entry whether there is a media id.
 */
function ControlledPlayer({ mediaId, ...shown }: ShownPlayer & { mediaId: number }) {
  return <QmPlayer {...usePlaybackHost(mediaId)} {...playerProps(shown)} />
}

const stage = document.body.appendChild(document.createElement('div'))
stage.style.cssText = 'position:fixed;inset:0;overflow:auto;padding:40px;background:var(--background)'
const root = createRoot(stage)

async function show(shown: ShownPlayer[]): Promise<void> {
  await initConfig()
  // The index in the list becomes both key and test id: the first player is player-0.
  root.render(
    <StrictMode>
      {Object.entries(shown).map(([place, { mediaId, ...player }]) => (
        <section
          key={place}
          data-testid={`player-${place}`}
          style={{ maxWidth: player.width ?? 640, marginBottom: 12 }}
        >
          <PageActivityProvider active={!player.isInactive}>
            {mediaId ? <ControlledPlayer mediaId={mediaId} {...player} /> : <QmPlayer {...playerProps(player)} />}
          </PageActivityProvider>
        </section>
      ))}
    </StrictMode>,
  )
}

/**
 * Here state is the store's getter and not a snapshot, so it has to be called for the present
 * values.
 */
const players = { show, changeAppLanguage, controller: playbackController, state: usePlayStore.getState }

declare global {
  interface Window {
    players: typeof players
  }
}

window.players = players
