/*
 * Korean texts for the task centre: running and queued work, the reasons why a task waits, and the
 * empty states.
 */
import type { Translated } from '../locale-module'

/**
 * The three `waitsFor` hints (file, disk space, model) each say that transcription goes on by
 * itself once the cause is gone. `confirmStopTask` says that the text so far stays and the task
 * can run again later.
 */
export const task: Translated<'task'> = {
  details: {
    fileName: '이름',
    status: '상태',
    progress: '진행률',
    modalTitle: '작업 센터',
    modalDescription: '진행 중이거나 대기 중인 작업을 확인합니다.',
    actions: '관리',
    removeFromQueueTooltip: '대기열에서 제거',
    confirmStopTask: {
      title: '이 작업을 중지할까요?',
      body: '이미 전사한 내용은 남습니다. 나중에 다시 실행할 수 있습니다.',
    },
  },
  title: '작업',
  runningTask: '진행 중인 작업',
  allTaskDone: '진행 중인 작업이 없습니다',
  saveFailed: '전사문을 저장하지 못했습니다. 디스크 여유 공간을 확인한 뒤 다시 시도해 주세요.',
  status: {
    running: '진행 중',
  },
  waitsFor: {
    file: {
      title: '파일을 기다리는 중',
      hint: '파일을 찾을 수 없습니다. 디스크나 카드가 연결되면 전사가 자동으로 계속됩니다.',
    },
    room: {
      title: '디스크 공간을 기다리는 중',
      hint: '디스크가 가득 찼습니다. 공간이 생기면 전사가 자동으로 계속됩니다.',
    },
    model: {
      title: '모델을 기다리는 중',
      hint: '필요한 음성 모델이 없거나 손상되었습니다. 다시 다운로드하면 전사가 자동으로 계속됩니다.',
    },
  },
  queue: {
    title: '모든 작업',
    empty: '해당하는 작업이 없습니다',
  },
  emptyState: {
    title: '진행 중인 작업이 없습니다',
    description: '전사 중이거나 차례를 기다리는 파일이 여기에 표시됩니다. 끝난 파일은 노트에 있습니다.',
  },
}
