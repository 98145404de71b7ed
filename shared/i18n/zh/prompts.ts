/*
 * Chinese prompts for the AI, grouped by use: common, meeting, learning, entertainment and
 * dictation. In each of these entries the name is a short label and the content is the instruction
 * to the model, so rewording the content changes the answers and not just the display.
 * aiTasks.autoSummary has no name, only an instruction to summarize a transcript.
 */
import type { Translated } from '../locale-module'

/**
 * Both translation prompts ask for English, or for Chinese if the text is English already. The
 * dictation one also asks for the translation alone, since any remark of the model would otherwise
 * end up in the result. {{MAX_OUTPUT_LENGTH}} has to be replaced before the prompt is sent: 200
 * gives "最多 200 个字符". That limit is only a request to the model, so a longer answer remains
 * possible.
 */
export const prompts: Translated<'prompts'> = {
  common: {
    title: '常用',
    summarize: {
      name: '总结',
      content: '请总结以下内容。先用一句话说明主题，再按出现的先后顺序列出要点。人名、数字和日期须与原文完全一致。',
    },
    textPolishing: {
      name: '润色文字',
      content:
        '请把以下内容整理成清晰的书面语。删去口头语和重复，改正明显听错的地方，并划分段落。保留原意、顺序和语气，不要遗漏任何内容。',
    },
    keywordsExtraction: {
      name: '关键词',
      content: '请列出以下内容中最重要的十个关键词和名称，按重要程度从高到低排列，并各用几个字说明它为何重要。',
    },
    sentimentAnalysis: {
      name: '情绪',
      content: '请描述以下内容的情绪：是积极、中性还是消极，在哪里发生变化？每个判断都引用一小段原文作为依据。',
    },
    translation: {
      name: '翻译',
      content:
        '请把以下内容翻译成英文；如果原文已是英文，则翻译成中文。译文要像母语者写的一样自然，保留人名和专业术语。',
    },
  },
  meeting: {
    title: '会议',
    meetingSummary: {
      name: '会议纪要',
      content:
        '请撰写这次会议的纪要，使用以下标题：会议目的、议题、决定、待解决的问题、后续步骤。用简短的要点书写，只写会上确实说过的内容。',
    },
    actionItemExtraction: {
      name: '待办事项',
      content: '请用表格列出会上商定的所有任务，各列为：任务、负责人、截止时间。未提及的内容填写“待定”。',
    },
    topicAnalysis: {
      name: '议题',
      content: '会上讨论了哪些议题？请逐一说明各方的论点、一致或分歧之处，以及最后的结论。',
    },
    participantPerspective: {
      name: '各方观点',
      content: '每位与会者想要什么，为什么？请用两三句话公正地描述每个人的观点，并指出彼此冲突的地方。',
    },
  },
  learning: {
    title: '学习',
    courseSummary: {
      name: '课堂笔记',
      content: '请把这堂课整理成便于学习的笔记：先写简短的概述，再分节列出内容并加上标题，包含所有定义、公式和例子。',
    },
    keyKnowledgePoint: {
      name: '核心知识点',
      content: '请讲解以下内容中最重要的知识点，每个都用简单的语言并举一个例子，让初学者也能听懂。',
    },
    generateReviewMaterial: {
      name: '复习题',
      content: '请出十道题，检验我是否理解了以下内容，由易到难排列。答案放在最后，单独列在一个标题下。',
    },
  },
  entertainment: {
    title: '娱乐',
    plotSummary: {
      name: '剧情',
      content: '请用几段话从头到尾讲述以下内容的故事，包括其中的转折点。',
    },
    characterAnalysis: {
      name: '人物',
      content: '请描述以下内容中的主要人物：他们的动机、彼此的关系，以及各自的变化。',
    },
    sceneAnalysis: {
      name: '场景',
      content: '请把以下内容按场景划分。逐一说明地点、在场人物、发生的事情，以及它对故事的意义。',
    },
  },
  dictation: {
    simple: {
      name: '按原话',
      content: '只改正标点、大小写和明显听错的地方，其他一律不改。',
    },
    aiRevise: {
      name: '整理',
      content: '请把我口述的内容整理成清晰的书面语：删去口头语和重复，并落实我在口述中作出的更正。保留我的原意和语气。',
    },
    aiEmail: {
      name: '邮件',
      content: '请把我口述的内容写成一封友好、简洁的邮件，包含称呼、简短的段落和结尾。不要添加任何事实。',
    },
    aiQuestion: {
      name: '回答',
      content: '请简短而准确地回答我口述的问题。如果不确定，请说明。',
    },
    aiTranslate: {
      name: '翻译',
      content: '请把我口述的内容翻译成英文；如果原文已是英文，则翻译成中文。只输出译文。',
    },
  },
  aiTasks: {
    autoSummary: '请用转录文本本身的语言总结以下转录文本，最多 {{MAX_OUTPUT_LENGTH}} 个字符。只输出总结。',
  },
}
