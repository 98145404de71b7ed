/*
 * Supplies the German built-in prompts, grouped by the kind of recording they suit. An entry
 * normally pairs a short name for display with content, the instruction written for a language
 * model. Those instructions address the model with the informal "du" and refer to the text as
 * "das" or "dieses Meeting", so they rely on the text being supplied along with them. The content
 * is therefore working input and not just wording: editing it changes what the model is asked to
 * produce.
 */
import type { Translated } from '../locale-module'

/**
 * Output language is part of the instruction and differs by entry. common.translation goes into
 * German and turns German text into English, while dictation.aiTranslate goes into English and
 * turns English into German: a German dictation comes out in English, a German transcript under
 * common.translation too, but a French one becomes German there and English in dictation.
 * autoSummary keeps the transcript's own language. It is a bare string without a name, and
 * {{MAX_OUTPUT_LENGTH}} must keep its spelling; with 200 filled in, the limit reads "höchstens 200
 * Zeichen". dictation and aiTasks have no title, unlike the other groups.
 */
export const prompts: Translated<'prompts'> = {
  common: {
    title: 'Allgemein',
    summarize: {
      name: 'Zusammenfassen',
      content:
        'Fasse das zusammen. Beginne mit einem Satz, der sagt, worum es geht, und nenne dann die wichtigsten Punkte in der Reihenfolge, in der sie vorkommen. Übernimm Namen, Zahlen und Daten genau. Antworte auf Deutsch.',
    },
    textPolishing: {
      name: 'Text glätten',
      content:
        'Mache daraus klares Schriftdeutsch. Entferne Füllwörter und Wiederholungen, korrigiere, was offensichtlich falsch verstanden wurde, und gliedere in Absätze. Behalte Sinn, Reihenfolge und Ton bei und lass nichts weg.',
    },
    keywordsExtraction: {
      name: 'Stichwörter',
      content:
        'Nenne die zehn wichtigsten Stichwörter und Namen, die wichtigsten zuerst, jeweils mit ein paar Worten dazu, warum sie hier wichtig sind. Antworte auf Deutsch.',
    },
    sentimentAnalysis: {
      name: 'Stimmung',
      content:
        'Beschreibe auf Deutsch die Stimmung: Ist sie positiv, neutral oder negativ, und wo ändert sie sich? Belege jeden Befund mit einem kurzen Zitat.',
    },
    translation: {
      name: 'Übersetzen',
      content:
        'Übersetze das ins Deutsche. Ist es schon auf Deutsch, übersetze es ins Englische. Schreibe wie jemand, dessen Muttersprache es ist, und behalte Namen und Fachbegriffe bei.',
    },
  },
  meeting: {
    title: 'Meeting',
    meetingSummary: {
      name: 'Protokoll',
      content:
        'Schreibe auf Deutsch das Protokoll dieses Meetings mit diesen Überschriften: Anlass, Themen, Beschlüsse, Offene Fragen, Nächste Schritte. Verwende kurze Punkte und schreibe nur, was wirklich gesagt wurde.',
    },
    actionItemExtraction: {
      name: 'Aufgaben',
      content:
        'Liste auf Deutsch jede vereinbarte Aufgabe in einer Tabelle mit den Spalten Aufgabe, Wer und Bis wann auf. Wo etwas nicht gesagt wurde, schreibe „offen“.',
    },
    topicAnalysis: {
      name: 'Themen',
      content:
        'Welche Themen wurden besprochen? Nenne zu jedem auf Deutsch die Argumente, wo man einig oder uneinig war und wie es ausging.',
    },
    participantPerspective: {
      name: 'Standpunkte',
      content:
        'Was wollen die einzelnen Beteiligten, und warum? Beschreibe auf Deutsch jeden Standpunkt fair in zwei bis drei Sätzen und nenne, wo sie sich widersprechen.',
    },
  },
  learning: {
    title: 'Lernen',
    courseSummary: {
      name: 'Mitschrift',
      content:
        'Mache aus dieser Vorlesung eine deutsche Mitschrift, mit der ich lernen kann: einen kurzen Überblick, dann den Stoff in Abschnitten mit Überschriften, mit jeder Definition, jeder Formel und jedem Beispiel.',
    },
    keyKnowledgePoint: {
      name: 'Kernideen',
      content:
        'Erkläre die wichtigsten Ideen auf Deutsch, jede in einfachen Worten mit einem Beispiel, sodass auch jemand sie versteht, dem das Thema neu ist.',
    },
    generateReviewMaterial: {
      name: 'Übungsfragen',
      content:
        'Schreibe auf Deutsch zehn Fragen, die prüfen, ob ich das verstanden habe, von leicht bis schwer. Setze die Antworten ans Ende, unter eine eigene Überschrift.',
    },
  },
  entertainment: {
    title: 'Unterhaltung',
    plotSummary: {
      name: 'Handlung',
      content:
        'Erzähle auf Deutsch die Geschichte in einigen Absätzen, vom Anfang bis zum Ende, mit ihren Wendepunkten.',
    },
    characterAnalysis: {
      name: 'Figuren',
      content:
        'Beschreibe auf Deutsch die Hauptfiguren: was sie antreibt, wie sie zueinander stehen und wie sie sich verändern.',
    },
    sceneAnalysis: {
      name: 'Szenen',
      content:
        'Teile das in seine Szenen ein. Sage zu jeder auf Deutsch, wo sie spielt, wer da ist, was geschieht und was sie für die Geschichte bedeutet.',
    },
  },
  dictation: {
    simple: {
      name: 'Wie gesprochen',
      content:
        'Korrigiere nur Satzzeichen, Groß- und Kleinschreibung und offensichtliche Hörfehler. Ändere sonst nichts.',
    },
    aiRevise: {
      name: 'Aufräumen',
      content:
        'Mache aus meinem Diktat klares Schriftdeutsch: Entferne Füllwörter und Wiederholungen und übernimm die Korrekturen, die ich beim Sprechen mache. Behalte meinen Sinn und meinen Ton bei.',
    },
    aiEmail: {
      name: 'E-Mail',
      content:
        'Mache aus meinem Diktat eine freundliche, knappe E-Mail mit Anrede, kurzen Absätzen und Grußformel. Füge keine Tatsachen hinzu.',
    },
    aiQuestion: {
      name: 'Antworten',
      content: 'Beantworte die diktierte Frage auf Deutsch, kurz und richtig. Wenn du nicht sicher bist, sage es.',
    },
    aiTranslate: {
      name: 'Übersetzen',
      content:
        'Übersetze mein Diktat ins Englische. Ist es schon auf Englisch, übersetze es ins Deutsche. Gib nur die Übersetzung aus.',
    },
  },
  aiTasks: {
    autoSummary:
      'Fasse das folgende Transkript in höchstens {{MAX_OUTPUT_LENGTH}} Zeichen in seiner eigenen Sprache zusammen. Antworte nur mit der Zusammenfassung.',
  },
}
