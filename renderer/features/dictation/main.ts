/*
 * Starts the dictation window as a child window with its title.
 */
import { startChildWindow } from '@renderer/services/start-window'

void startChildWindow({ entryFile: 'features/dictation/main.ts', title: '听写窗口' })
