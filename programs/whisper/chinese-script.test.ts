/*
 * Feeds rows to one ChineseScript in turn, learning each before writing it, and checks the script
 * that comes out. The first row has 20 characters, enough to settle the run by itself. In reverse,
 * the run starts with 1 traditional character among 7, not more than a sixth, and turns out
 * simplified.
 */
import { expect, test } from 'vitest'
import { ChineseScript } from './chinese-script'

const TRADITIONAL = [
  '請大家記得帶書。外面冷，我給你倒杯熱水。',
  '首先下在安装包，然后双機運行。',
  '范先生在台灣。',
  '老闆，这个多少钱？',
]
const SIMPLIFIED = [
  '请大家记得带书。外面冷，我给你倒杯热水。',
  '首先下在安装包，然后双机运行。',
  '范先生在台湾。',
  '老板，这个多少钱？',
]

test.each([
  [
    'that of its first rows',
    {},
    'zh',
    TRADITIONAL,
    [TRADITIONAL[0], '首先下在安裝包，然後雙機運行。', TRADITIONAL[2], '老闆，這個多少錢？'],
  ],
  ['that of its first rows', {}, 'yue', TRADITIONAL.toReversed(), SIMPLIFIED.toReversed()],
  ['simplified, when asked', { simplified: true }, 'zh', TRADITIONAL, SIMPLIFIED],
  ['that of a system in Beijing', { locale: 'zh-CN' }, 'zh', TRADITIONAL, SIMPLIFIED],
  ['that of a system in Taipei', { locale: 'zh-TW' }, 'zh', ['这个'], ['這個']],
  ['that of the prompt', { prompt: '會議' }, 'zh', ['这个'], ['這個']],
  ['and Japanese as it is', { simplified: true }, 'ja', ['東京駅', '会議'], ['東京駅', '会議']],
  ['also when it is taken for Chinese', { simplified: true }, 'zh', ['東京の駅'], ['東京の駅']],
])('a run keeps to one Chinese script: %s', async (_rule, wish, language, rows, expected) => {
  // A fixed locale keeps the machine's own from deciding.
  const script = new ChineseScript({ locale: 'en-US', ...wish })
  const written = []
  for (const row of rows) {
    // Has to be awaited: it loads the converters, without which write returns its parts unchanged.
    await script.learn(row, language)
    written.push(script.write([...row], language).join(''))
  }
  expect(written).toEqual(expected)
})
