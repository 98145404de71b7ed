import { ROUTER_PATH } from '@renderer/router-path'
import { I18nKey } from '@shared/i18n/keys'
import { House, type LucideIcon, NotebookText } from 'lucide-react'
import { type ComponentType, lazy } from 'react'
import { type CachedLoader, createCachedLoader } from './cached-loader'

export interface MainPage {
  path: string
  title: string
  icon: LucideIcon
  load: CachedLoader<{ default: ComponentType }>
  Component: ComponentType
}

const loadHomePage = createCachedLoader(async () => ({
  default: (await import('@renderer/windows/home/home-page')).HomePage,
}))
const loadNotePage = createCachedLoader(async () => ({
  default: (await import('@renderer/windows/notes/notes-page')).NotePage,
}))

/** In the order of the rail. A new page is a row here, and its path a member of the two lists below. */
export const MAIN_PAGES: MainPage[] = [
  { path: ROUTER_PATH.Home, title: I18nKey.app.homeNav, icon: House, load: loadHomePage },
  { path: ROUTER_PATH.Media, title: I18nKey.app.mediaNav, icon: NotebookText, load: loadNotePage },
].map((page) => ({ ...page, Component: lazy(page.load) }))

export const KEEP_ALIVE_ROUTES = MAIN_PAGES.map(({ path }) => path)

/** The order in which pages are created ahead of their first visit. */
export const PRECREATE_ROUTE_PRIORITY = [ROUTER_PATH.Media, ROUTER_PATH.Home]

/** The pages whose code is fetched right after the start. */
export const PREFETCH_ROUTES = [ROUTER_PATH.Media]

export const findPage = (path: string) => MAIN_PAGES.find((candidate) => candidate.path === path)
