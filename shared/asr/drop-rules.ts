import { MlEngineAsrModelArch } from '@shared/models/ml-engine-models'
import { WhisperLanguage } from '@shared/types/enums'

/** "final" is a segment of a file; the others are live text, "commit_done" the last of a session. */
export type AsrStage = 'final' | 'preview' | 'commit' | 'commit_done'

/** A phrase that a model writes although nobody said it. A limit that is absent does not limit the rule. */
export interface AsrDropRule {
  id: string
  matchMode: 'prefix' | 'exact'
  languages?: ReadonlySet<WhisperLanguage>
  modelArchs?: ReadonlySet<MlEngineAsrModelArch>
  requireControlTokenLeak?: boolean
  stages?: readonly AsrStage[]
  /** In lower case, with nothing but letters and digits. */
  fingerprints: readonly string[]
}

const CHINESE_WHISPER_FILTER_LANGUAGES = new Set([WhisperLanguage.Chinese, WhisperLanguage.Yue])

function chineseRule(id: string, ...fingerprints: string[]): AsrDropRule {
  return { id: `whisper.zh.${id}`, matchMode: 'exact', languages: CHINESE_WHISPER_FILTER_LANGUAGES, fingerprints }
}

/** Whisper learnt from subtitles, and fills silence with their closing lines. A run may have either Chinese script. */
export const WHISPER_HALLUCINATION_RULES: readonly AsrDropRule[] = [
  chineseRule(
    'mingjing.call-to-action',
    '请不吝点赞订阅转发打赏支持明镜与点点栏目',
    '請不吝點贊訂閱轉發打賞支持明鏡與點點欄目',
  ),
  chineseRule(
    'subtitle-credit.florquin',
    '由amaraorg社群提供的字幕',
    '由amaraorg社区提供字幕',
    '由amaraorg社區提供字幕',
    '字幕由amaraorg社群提供',
    '字幕由amaraorg社区提供',
    '字幕由amaraorg社區提供',
  ),
  chineseRule(
    'subtitle-credit.dastrow',
    '中文字幕志愿者李宗盛',
    '中文字幕志愿者李宗盛校对',
    '中文字幕志愿者李宗盛听译',
    '中文字幕志願者李宗盛',
    '中文字幕志願者李宗盛校對',
    '中文字幕志願者李宗盛聽譯',
  ),
  chineseRule('subtitle-credit.zebbet', '中文字幕yk'),
]

export const QWEN_HALLUCINATION_RULES: readonly AsrDropRule[] = [
  {
    id: 'qwen.control-token.human-rights-watch',
    matchMode: 'prefix',
    modelArchs: new Set([MlEngineAsrModelArch.Qwen3Asr]),
    requireControlTokenLeak: true,
    fingerprints: ['humanrightswatch人权观察是全球最大的人权组织', 'humanrightswatch是全球最大的人权组织'],
  },
]
