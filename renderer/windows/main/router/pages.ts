import { ROUTER_PATH } from '@renderer/config/router-path'
import { type CachedLoader, createCachedLoader } from '@renderer/utils/cached-loader'
import { I18nKey } from '@shared/i18n/keys'
import { FolderSync, House, Link, type LucideIcon, NotebookText, Sparkles } from 'lucide-react'
import { type ComponentType, lazy } from 'react'

export interface MainPage {
  path: string
  title: string
  icon: LucideIcon
  load: CachedLoader<{ default: ComponentType }>
  Component: ComponentType
}

const loadHomePage = createCachedLoader(async () => ({
  default: (await import('@renderer/features/home/home-page')).HomePage,
}))
const loadNotePage = createCachedLoader(async () => ({
  default: (await import('@renderer/features/notes/notes-page')).NotePage,
}))
const loadWatchPage = createCachedLoader(async () => ({
  default: (await import('@renderer/features/watch/watch-page')).WatchPage,
}))

const loadLinkPage = createCachedLoader(async () => ({
  default: (await import('@renderer/features/link/link-page')).LinkTranscriptionPage,
}))

const loadAiChatPage = createCachedLoader(async () => ({
  default: (await import('@renderer/features/ai/page/ai-chat-page')).AiChatPage,
}))

/** In the order of the rail. A new page is a row here, and its path a member of the two lists below. */
export const MAIN_PAGES: MainPage[] = [
  { path: ROUTER_PATH.Home, title: I18nKey.app.homeNav, icon: House, load: loadHomePage },
  { path: ROUTER_PATH.Media, title: I18nKey.app.mediaNav, icon: NotebookText, load: loadNotePage },
  { path: ROUTER_PATH.Watch, title: I18nKey.app.watchNav, icon: FolderSync, load: loadWatchPage },
  { path: ROUTER_PATH.LinkTranscription, title: I18nKey.app.linkNav, icon: Link, load: loadLinkPage },
  { path: ROUTER_PATH.AiChat, title: I18nKey.app.aiChatNav, icon: Sparkles, load: loadAiChatPage },
].map((page) => ({ ...page, Component: lazy(page.load) }))

export const KEEP_ALIVE_ROUTES = MAIN_PAGES.map(({ path }) => path)

/** The order in which pages are created ahead of their first visit. */
export const PRECREATE_ROUTE_PRIORITY = [
  ROUTER_PATH.Media,
  ROUTER_PATH.Watch,
  ROUTER_PATH.AiChat,
  ROUTER_PATH.LinkTranscription,
  ROUTER_PATH.Home,
]

/** The pages whose code is fetched right after the start. */
export const PREFETCH_ROUTES = [ROUTER_PATH.Media, ROUTER_PATH.Watch, ROUTER_PATH.AiChat]

/** Those whose code may come a little later. */
export const LATER_PREFETCH_ROUTES = [ROUTER_PATH.LinkTranscription]

export const findPage = (path: string) => MAIN_PAGES.find((candidate) => candidate.path === path)
