import { ipcAction } from '@renderer/ipc/action'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

interface UserData {
  isLogin: boolean
  /** Empty until the server has told it. */
  email: string
}

const signedOut: UserData = { isLogin: false, email: '' }

/** Only the answer to the newest question counts. */
let newestRefresh = 0

async function readUserData(isCurrent: () => boolean, set: (data: UserData) => void): Promise<void> {
  const { userInfo } = await ipcAction.user.getUserData()
  if (isCurrent()) set(userInfo ? { isLogin: true, email: userInfo.email } : signedOut)
}

export const useUserStore = create<UserData & { actions: ReturnType<typeof userActions> }>()((set) => ({
  ...signedOut,
  actions: userActions(set),
}))

function userActions(set: (data: UserData) => void) {
  return {
    /** Shows what is known at once, and again when the server has answered. */
    async refresh(): Promise<void> {
      const turn = ++newestRefresh
      const isCurrent = () => turn === newestRefresh
      await readUserData(isCurrent, set)
      if (!isCurrent() || !useUserStore.getState().isLogin) return
      await ipcAction.user.refreshUserData()
      await readUserData(isCurrent, set)
    },
    clear(): void {
      newestRefresh++
      set(signedOut)
    },
  }
}

export const useUserInfoSelector = () => useUserStore(useShallow(({ isLogin, email }) => ({ isLogin, email })))
export const useUserActionsSelector = () => useUserStore((store) => store.actions)

/** For a refusal by the server: it has ended the sign-in, and nothing else tells the window so. */
export function refreshAccount(): void {
  const { refresh } = useUserStore.getState().actions
  void refresh().catch(() => {})
}
