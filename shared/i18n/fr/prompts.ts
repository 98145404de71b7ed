/*
 * Provides the French names and instruction texts of ready-made AI prompts, grouped by use. In the
 * entries that have both, `name` is the short label and `content` is the instruction itself, so
 * editing `content` changes what the model is asked to do and not just what a reader sees. The
 * four themed groups carry a `title`; `dictation` and `aiTasks` have none. The instructions
 * address the model as "tu", while "je" in them is the user.
 */
import type { Translated } from '../locale-module'

/**
 * The output language is part of each instruction's meaning. Most themed prompts ask for French
 * outright, while `textPolishing` and the `simple`, `aiRevise` and `aiEmail` dictation prompts
 * name no language. The two translation prompts run in opposite directions: `common.translation`
 * goes to French, or to English if the text is already French; `dictation.aiTranslate` goes to
 * English, or to French if it is already English. `autoSummary` keeps the transcript's own
 * language, and with `{{MAX_OUTPUT_LENGTH}}` filled in as 200 it asks for "200 caractères au
 * plus".
 */
export const prompts: Translated<'prompts'> = {
  common: {
    title: 'Courants',
    summarize: {
      name: 'Résumer',
      content:
        'Résume ceci en français. Commence par une phrase qui dit de quoi il s’agit, puis énumère les points principaux dans leur ordre d’apparition. Garde exactement les noms, les nombres et les dates.',
    },
    textPolishing: {
      name: 'Polir le texte',
      content:
        'Transforme ceci en une langue écrite claire. Retire les mots de remplissage et les répétitions, corrige ce qui a manifestement été mal entendu et ajoute des paragraphes. Garde le sens, l’ordre et le ton, et n’omets rien.',
    },
    keywordsExtraction: {
      name: 'Mots-clés',
      content:
        'Énumère en français les dix mots-clés et noms les plus importants, les plus importants d’abord, chacun avec quelques mots sur son importance ici.',
    },
    sentimentAnalysis: {
      name: 'Ambiance',
      content:
        'Décris en français l’ambiance : est-elle positive, neutre ou négative, et où change-t-elle ? Appuie chaque constat sur une courte citation.',
    },
    translation: {
      name: 'Traduire',
      content:
        'Traduis ceci en français. Si c’est déjà en français, traduis-le en anglais. Écris comme quelqu’un dont c’est la langue maternelle, et garde les noms et les termes techniques.',
    },
  },
  meeting: {
    title: 'Réunion',
    meetingSummary: {
      name: 'Compte rendu',
      content:
        'Rédige en français le compte rendu de cette réunion avec ces titres : Objet, Sujets, Décisions, Questions ouvertes, Prochaines étapes. Utilise des points courts et n’écris que ce qui a vraiment été dit.',
    },
    actionItemExtraction: {
      name: 'Actions à mener',
      content:
        'Énumère en français toutes les tâches convenues dans un tableau aux colonnes Tâche, Qui et Pour quand. Là où rien n’a été dit, écris « à préciser ».',
    },
    topicAnalysis: {
      name: 'Sujets',
      content:
        'Quels sujets ont été abordés ? Pour chacun, donne en français les arguments, les points d’accord et de désaccord, et la conclusion.',
    },
    participantPerspective: {
      name: 'Points de vue',
      content:
        'Que veut chaque participant, et pourquoi ? Décris en français chaque point de vue avec équité, en deux ou trois phrases, et indique où ils s’opposent.',
    },
  },
  learning: {
    title: 'Apprentissage',
    courseSummary: {
      name: 'Notes de cours',
      content:
        'Transforme ce cours en notes en français avec lesquelles je puisse apprendre : un bref aperçu, puis le contenu en sections titrées, avec chaque définition, formule et exemple.',
    },
    keyKnowledgePoint: {
      name: 'Idées clés',
      content:
        'Explique en français les idées les plus importantes, chacune en mots simples et avec un exemple, pour que quelqu’un qui découvre le sujet les comprenne.',
    },
    generateReviewMaterial: {
      name: 'Questions de révision',
      content:
        'Rédige en français dix questions qui vérifient si j’ai compris, de la plus facile à la plus difficile. Mets les réponses à la fin, sous un titre à part.',
    },
  },
  entertainment: {
    title: 'Divertissement',
    plotSummary: {
      name: 'Intrigue',
      content: 'Raconte en français cette histoire en quelques paragraphes, du début à la fin, avec ses tournants.',
    },
    characterAnalysis: {
      name: 'Personnages',
      content:
        'Décris en français les personnages principaux : ce qui les anime, leurs relations et la façon dont ils changent.',
    },
    sceneAnalysis: {
      name: 'Scènes',
      content:
        'Découpe ceci en scènes. Pour chacune, dis en français où elle se passe, qui est là, ce qui arrive et ce qu’elle apporte à l’histoire.',
    },
  },
  dictation: {
    simple: {
      name: 'Tel que dit',
      content:
        'Corrige seulement la ponctuation, les majuscules et les mots manifestement mal entendus. Ne change rien d’autre.',
    },
    aiRevise: {
      name: 'Mettre au propre',
      content:
        'Transforme ce que j’ai dicté en une langue écrite claire : retire les mots de remplissage et les répétitions, et applique les corrections que je fais en parlant. Garde mon sens et mon ton.',
    },
    aiEmail: {
      name: 'E-mail',
      content:
        'Transforme ce que j’ai dicté en un e-mail aimable et concis, avec une formule d’appel, de courts paragraphes et une formule de politesse. N’ajoute aucun fait.',
    },
    aiQuestion: {
      name: 'Répondre',
      content:
        'Réponds en français à la question que j’ai dictée, brièvement et correctement. Si tu n’es pas sûr, dis-le.',
    },
    aiTranslate: {
      name: 'Traduire',
      content:
        'Traduis en anglais ce que j’ai dicté. Si c’est déjà en anglais, traduis-le en français. Donne seulement la traduction.',
    },
  },
  aiTasks: {
    autoSummary:
      'Résume la transcription suivante en {{MAX_OUTPUT_LENGTH}} caractères au plus, dans sa propre langue. Réponds par le résumé seul.',
  },
}
