/*
 * Holds the Korean texts for the developer tools, which have four tabs: self-tests, system
 * permissions, runtime switches and the capture engine. Tests are described twice over, singly
 * under "entries" and bundled under "suites", while "groups" names the headings they belong to.
 * The keys of tests and suites, such as "cli_http_client", are identifiers and not wording, so
 * they stay untranslated. Engine names and state names that a developer would look up in the logs
 * or the code stay in English as well.
 */
import type { Translated } from '../locale-module'

/**
 * Placeholders here have single braces, unlike the double ones in the neighbouring Korean texts,
 * so keep the form when copying a line across: "{seconds}초..." with 3 reads "3초...". The
 * "standard" recognition mode names SileroVadTwoLine in its label and shares that mode's
 * description, so edit both together. Under "commands", most entries are plain strings, but
 * "capability" and "fallback" are objects with a label and a description; flattening them would
 * break their key paths. The runtime texts promise that switches revert on quitting.
 */
export const devTools: Translated<'devTools'> = {
  open: '개발자 도구(개발 모드)',
  title: '개발자 도구',
  description: '개발자를 위한 자체 테스트, 권한, 런타임 스위치입니다.',
  hint: '카운트다운이 있는 테스트는 그 시간(초)만큼 기다렸다가 실행됩니다. 자세한 로그는 개발자 콘솔에 있습니다.',
  run: '실행',
  copy: '복사',
  copied: '복사됨',
  tabs: {
    tests: '테스트',
    permissions: '권한',
    runtime: '런타임',
    captureEngine: '캡처 엔진',
  },
  tests: {
    results: '결과',
    secondsLeft: '{seconds}초...',
    passed: '통과',
    failed: '실패',
    mustPassFirst: '먼저 통과해야 함: {tests}',
    prerequisites: '필요: {prerequisites}',
    helperRunning: '도우미 프로그램',
    runSuite: '묶음 실행',
    suiteRunning: '실행 중...',
    suiteDone: '묶음 완료',
    groups: {
      cli: '도우미 프로그램',
      dictation: '받아쓰기',
      realtime: '실시간 창',
      watch: '감시 폴더',
      suites: '묶음',
    },
    suites: {
      cli_basic: { name: '도우미 기본', description: '도우미 프로그램의 기본 기능을 확인합니다' },
      dictation_basic: { name: '받아쓰기 기본', description: '받아쓰기의 기본 기능을 확인합니다' },
    },
    entries: {
      cli_http_client: { label: 'HTTP 클라이언트', description: '도우미 프로그램에 연결할 수 있는지 확인합니다' },
      cli_cursor_is_present: { label: '텍스트 커서', description: '커서가 입력란에 있는지 확인합니다' },
      cli_cursor_position: { label: '커서 위치', description: '커서가 어디에 있는지 읽습니다' },
      cli_focused_window: { label: '활성 창', description: '어느 창이 활성화되어 있는지 읽습니다' },
      cli_keyboard_input: { label: '키보드 입력', description: '활성 창에 테스트 텍스트를 붙여넣습니다' },
      cli_dictation_start: {
        label: '받아쓰기 시작 명령',
        description: '입력란, 활성 창, 커서 위치를 한 번에 요청합니다',
      },
      dictation_permission_check: {
        label: '권한',
        description: '도우미 프로그램과 받아쓰기에 필요한 권한을 확인합니다',
      },
      dictation_warmup_state: {
        label: '미리 불러오기',
        description: '엔진을 미리 불러왔는지 보여 줍니다(idle, warming, ready, in_use, error)',
      },
      dictation_system_state: { label: '받아쓰기 상태', description: '받아쓰기 시스템의 상태를 읽습니다' },
      dictation_start: { label: '받아쓰기 켜기', description: '받아쓰기를 준비만 하고 시작하지는 않습니다' },
      dictation_show_window: {
        label: '받아쓰기 창 표시',
        description: '엔진 없이 텍스트 커서 옆에 창을 표시합니다',
      },
      dictation_open_devtools: {
        label: '받아쓰기 창 콘솔 열기',
        description: '창의 개발자 도구를 엽니다. 먼저 창을 표시하세요',
      },
      dictation_close_window: {
        label: '받아쓰기 창 닫기',
        description: '받아쓰기가 끝났을 때처럼 창을 숨깁니다',
      },
      dictation_stop: { label: '받아쓰기 끄기', description: '정리한 뒤 받아쓰기를 끕니다' },
      dictation_exec_start: {
        label: '받아쓰기 시작',
        description: '받아쓰기를 시작할 때 요청하는 모든 정보를 읽습니다',
      },
      dictation_send_text: {
        label: '테스트 텍스트 입력',
        description: '받아쓰기처럼 활성 창에 한 글자씩 입력합니다',
      },
      realtime_open_global_window: {
        label: '시스템 전체 실시간 창 열기',
        description: '실시간 전사를 시작하지 않고 떠 있는 창만 엽니다',
      },
      watch_service_state: {
        label: '감시 서비스 상태',
        description: '감시 중인 폴더와 진행 중인 전사의 수를 셉니다',
      },
    },
  },
  reset: {
    welcome: '다음에 시작할 때 환영 화면과 새로운 기능을 다시 표시합니다.',
    all: '모두 재설정',
  },
  permissions: {
    title: '권한',
    description: '링크 전사, 녹음, 받아쓰기에 필요한 시스템 권한입니다.',
    browser: '브라우저',
    checkAgain: '다시 확인',
    openSettings: '시스템 설정 열기',
    status: {
      granted: '허용됨',
      denied: '허용 안 됨',
      unknown: '알 수 없음',
      notApplicable: '해당 없음',
    },
    cards: {
      browserSession: {
        title: '브라우저 세션',
        description: '시스템이 Quillmere에 브라우저의 세션 데이터를 읽도록 허용하는지 나타냅니다.',
      },
      microphone: { title: '마이크', description: '녹음과 실시간 전사에 필요합니다.' },
      screenRecording: { title: '화면 녹화', description: '화면 녹화와 시스템 소리에 필요합니다.' },
      accessibility: { title: '손쉬운 사용', description: '받아쓰기와 다른 창의 제어에 필요합니다.' },
    },
  },
  runtime: {
    title: '런타임 스위치',
    description: '앱을 종료하면 원래대로 돌아갑니다.',
    sessionOnly: '이번 실행에만 적용',
    sqlLogs: { title: 'SQL 쿼리 로그', description: '모든 데이터베이스 쿼리를 콘솔에 기록합니다.' },
    mainWindowDevTools: {
      title: '기본 창 개발자 도구',
      description: '기본 창의 개발자 도구를 열거나 닫습니다.',
    },
    asrMode: {
      title: '실시간 인식 방식',
      description:
        '지금부터 시작하는 실시간 전사의 방식을 바꿉니다. 이 스위치는 없어질 수 있으니 문장 나누기 설정을 쓰는 것이 좋습니다.',
      options: {
        standard: {
          label: '설정대로(SileroVadTwoLine)',
          description: 'Silero로 음성을 감지하고, 미리보기 줄과 확정 줄을 표시합니다',
        },
        fixedWindow: { label: 'FixedWindow', description: '일정한 시간 단위로 나누며 소음에 안정적입니다' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: '음량으로 음성을 감지하고, 미리보기 줄과 확정 줄을 표시합니다',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Silero로 음성을 감지하고, 미리보기 줄과 확정 줄을 표시합니다',
        },
      },
    },
    vadPerSegment: {
      title: '구간별 음성 감지',
      description: '파일 전사에만 적용됩니다. 이 스위치는 없어질 수 있으니 문장 나누기 설정을 쓰는 것이 좋습니다.',
    },
    capturePath: {
      title: '오디오 캡처 경로',
      description: '무엇으로 소리를 캡처할지 정합니다. 다음 실시간 전사나 녹음부터 적용됩니다.',
      options: {
        auto: {
          label: '자동',
          description: '시스템이 지원하면 캡처 엔진을, 아니면 창을 사용합니다. 기본값입니다.',
        },
        webview: { label: '창으로 고정', description: '항상 창에서 캡처합니다' },
        captureEngine: {
          label: '캡처 엔진으로 고정',
          description: '항상 캡처 엔진으로 캡처합니다. 문제 해결용입니다',
        },
      },
    },
  },
  captureEngine: {
    serve: '서비스 프로세스',
    serveDescription: '계속 실행되는 캡처 엔진의 프로세스입니다(stdin과 stdout을 통한 JSON-RPC).',
    runningWithPid: '실행 중(PID: {pid})',
    stopped: '중지됨',
    start: '시작',
    stop: '중지',
    refresh: '새로 고침',
    localChecks: '로컬 확인',
    serveCommands: '서비스 명령',
    startFirst: '먼저 서비스 프로세스를 시작하세요',
    commands: {
      ping: '상태 확인',
      capabilities: '이 플랫폼에서 캡처할 수 있는 대상',
      permissions: '화면 녹화와 마이크 권한 상태',
      sources: '캡처할 수 있는 화면과 앱',
      microphones: '마이크',
      capability: {
        label: '지원 여부 확인',
        description: '시스템 버전, 실행 파일, 화면 녹화 권한을 확인합니다',
      },
      fallback: {
        label: '캡처 경로',
        description: '고정한 설정까지 반영해 지금 무엇으로 소리를 캡처할지 보여 줍니다',
      },
    },
    totals: '종류별 대상 수',
    appPicture: '앱 화면',
    screenPicture: '디스플레이 화면',
    preview: '미리보기',
    logoOf: '{name} 로고',
    previewOf: '{name} 미리보기',
    thumbnailOf: '{name} 축소판',
    previewFailed: '미리보기에 실패했습니다',
    previewMalformed: '미리보기의 형식이 올바르지 않습니다',
  },
}
