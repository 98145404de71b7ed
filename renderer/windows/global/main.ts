import { startChildWindow } from '@renderer/services/start-window'

void startChildWindow({ entryFile: 'windows/global/main.ts', title: '全局实时窗口' })
