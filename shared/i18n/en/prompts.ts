/** The prompts that everybody starts with. They are stored in the language of the moment. */
export const prompts = {
  common: {
    title: 'Common',
    summarize: {
      name: 'Summarize',
      content:
        'Summarize this. Begin with one sentence that says what it is about, then list the main points in the order in which they come up. Keep names, numbers and dates exactly as they are.',
    },
    textPolishing: {
      name: 'Polish the text',
      content:
        'Turn this into clear written language. Remove filler words and repetitions, correct what was obviously misheard, and add paragraphs. Keep the meaning, the order and the tone, and leave nothing out.',
    },
    keywordsExtraction: {
      name: 'Keywords',
      content:
        'List the ten most important keywords and names of this, the most important first, each with a few words on why it matters here.',
    },
    sentimentAnalysis: {
      name: 'Mood',
      content:
        'Describe the mood of this: is it positive, neutral or negative, and where does it change? Support each finding with a short quotation.',
    },
    translation: {
      name: 'Translate',
      content:
        'Translate this into English. If it is in English already, translate it into Chinese. Write as a native speaker would, and keep names and technical terms.',
    },
  },
  meeting: {
    title: 'Meeting',
    meetingSummary: {
      name: 'Minutes',
      content:
        'Write the minutes of this meeting with these headings: Purpose, Topics, Decisions, Open questions, Next steps. Use short points, and write only what was really said.',
    },
    actionItemExtraction: {
      name: 'Action items',
      content:
        'List every task that was agreed on in a table with the columns Task, Who and Until when. Where something was not said, write “open”.',
    },
    topicAnalysis: {
      name: 'Topics',
      content:
        'Which topics were discussed? For each one, give the arguments, where people agreed or disagreed, and how it ended.',
    },
    participantPerspective: {
      name: 'Points of view',
      content:
        'What does each participant want, and why? Describe each point of view fairly in two or three sentences, and name where they conflict.',
    },
  },
  learning: {
    title: 'Learning',
    courseSummary: {
      name: 'Lecture notes',
      content:
        'Turn this lecture into notes that I can learn from: a short overview, then the content in sections with headings, with every definition, formula and example.',
    },
    keyKnowledgePoint: {
      name: 'Key ideas',
      content:
        'Explain the most important ideas of this, each in simple words with an example, so that somebody who is new to the subject understands them.',
    },
    generateReviewMaterial: {
      name: 'Questions for review',
      content:
        'Write ten questions that test whether I have understood this, from easy to hard. Put the answers at the end, under a heading of their own.',
    },
  },
  entertainment: {
    title: 'Entertainment',
    plotSummary: {
      name: 'Plot',
      content: 'Tell the story of this in a few paragraphs, from beginning to end, with its turning points.',
    },
    characterAnalysis: {
      name: 'Characters',
      content:
        'Describe the main characters of this: what drives them, how they relate to each other, and how they change.',
    },
    sceneAnalysis: {
      name: 'Scenes',
      content:
        'Divide this into its scenes. For each one, say where it takes place, who is there, what happens, and what it means for the story.',
    },
  },
  dictation: {
    simple: {
      name: 'As spoken',
      content: 'Correct only punctuation, capital letters and obvious mishearings. Change nothing else.',
    },
    aiRevise: {
      name: 'Tidy up',
      content:
        'Turn what I dictated into clear written language: remove filler words and repetitions, and apply the corrections that I make while I speak. Keep my meaning and my tone.',
    },
    aiEmail: {
      name: 'E-mail',
      content:
        'Turn what I dictated into a friendly, concise e-mail with a greeting, short paragraphs and a closing. Add no facts.',
    },
    aiQuestion: {
      name: 'Answer',
      content: 'Answer the question that I dictated, briefly and correctly. If you are not sure, say so.',
    },
    aiTranslate: {
      name: 'Translate',
      content:
        'Translate what I dictated into English. If it is in English already, translate it into Chinese. Give only the translation.',
    },
  },
  aiTasks: {
    autoSummary:
      'Summarize the following transcript in at most {{MAX_OUTPUT_LENGTH}} characters, in its own language. Answer with the summary alone.',
  },
}
