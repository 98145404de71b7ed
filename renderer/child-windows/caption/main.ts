import { startChildWindow } from '@renderer/services/start-window'

void startChildWindow({ entryFile: 'child-windows/caption/main.ts', title: '字幕窗口' })
