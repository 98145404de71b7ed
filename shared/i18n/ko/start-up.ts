/*
 * Korean messages for a start that fails or falls back to default settings.
 */
import type { StartUpTexts } from '../en/start-up'

/**
 * `\n` puts the advice on its own line below the `{{path}}`. `settingsKept` continues
 * `settingsDamaged`: it tells where the damaged file was kept.
 */
export const startUp: StartUpTexts = {
  failed: 'Quillmere를 시작할 수 없습니다',
  noRoom: '디스크에 남은 공간이 없습니다: {{path}}\n공간을 확보한 뒤 Quillmere를 다시 시작해 주세요.',
  foreignData:
    '데이터 폴더가 다른 계정의 소유이므로 그 계정에서 노트를 읽을 수 있습니다: {{path}}\n본인이 소유한 폴더를 지정해 주세요.',
  libraryDamaged:
    '라이브러리 파일이 손상되었습니다: {{path}}\n파일은 변경되지 않았습니다. 백업으로 바꾸거나, 다른 곳으로 옮기고 빈 라이브러리로 시작해 주세요.',
  libraryTooNew:
    '이 라이브러리는 더 최신 버전의 Quillmere에서 사용되었습니다: {{path}}\n파일은 변경되지 않았습니다. Quillmere를 업데이트해 주세요.',
  settingsDamaged: '설정 파일이 손상되어 Quillmere가 기본 설정으로 시작되었습니다.',
  settingsKept: '노트에는 영향이 없습니다. 손상된 파일은 보관되어 있습니다: {{path}}',
}
