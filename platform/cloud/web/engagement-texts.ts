/** The texts of the engagement app, in the languages of the cloud's other pages. */
const english = {
  guest: 'Guest',
  help: 'Help',
  ask: 'Ask your class',
  question: 'Question',
  example: 'Did you understand today’s lesson?',
  answers: ['Yes', 'Partly', 'Not yet'],
  // A function rather than a text with a gap, since the quotation marks and the word order depend
  // on the language. “Yes” gives “Share of “Yes””, the label that a screen reader gets for the
  // meter.
  shareOf: (answer: string) => `Share of “${answer}”`,
  startAgain: 'Start again',
  offline: 'Offline',
};

/**
 * Taken from the English texts, so a key added there must be added to each translation before the
 * code compiles. `answers` is just a list of texts in this type, so a different number of answers
 * would not be reported.
 */
type EngagementTexts = typeof english;

/**
 * The keys are language codes. English isn't among them, because it is the fallback.
 */
const translations: Readonly<Record<string, EngagementTexts>> = {
  es: {
    guest: 'Invitado',
    help: 'Ayuda',
    ask: 'Pregunte a su clase',
    question: 'Pregunta',
    example: '¿Habéis entendido la clase de hoy?',
    answers: ['Sí', 'En parte', 'Todavía no'],
    shareOf: (answer) => `Proporción de «${answer}»`,
    startAgain: 'Empezar de nuevo',
    offline: 'Sin conexión',
  },
  fr: {
    guest: 'Invité',
    help: 'Aide',
    ask: 'Interrogez votre classe',
    question: 'Question',
    example: 'Avez-vous compris la leçon d’aujourd’hui ?',
    answers: ['Oui', 'En partie', 'Pas encore'],
    // French sets spaces inside its quotation marks, which is why they belong to the text and
    // aren't added by the page.
    shareOf: (answer) => `Part de « ${answer} »`,
    startAgain: 'Recommencer',
    offline: 'Hors ligne',
  },
  de: {
    guest: 'Gast',
    help: 'Hilfe',
    ask: 'Fragen Sie Ihre Klasse',
    question: 'Frage',
    example: 'Habt ihr die heutige Stunde verstanden?',
    answers: ['Ja', 'Teilweise', 'Noch nicht'],
    shareOf: (answer) => `Anteil von „${answer}“`,
    startAgain: 'Neu beginnen',
    offline: 'Offline',
  },
  it: {
    guest: 'Ospite',
    help: 'Aiuto',
    ask: 'Chiedi alla tua classe',
    question: 'Domanda',
    example: 'Avete capito la lezione di oggi?',
    answers: ['Sì', 'In parte', 'Non ancora'],
    shareOf: (answer) => `Quota di “${answer}”`,
    startAgain: 'Ricomincia',
    offline: 'Non in linea',
  },
  pt: {
    guest: 'Convidado',
    help: 'Ajuda',
    ask: 'Pergunte à sua turma',
    question: 'Pergunta',
    example: 'Perceberam a aula de hoje?',
    answers: ['Sim', 'Em parte', 'Ainda não'],
    shareOf: (answer) => `Percentagem de “${answer}”`,
    startAgain: 'Recomeçar',
    offline: 'Sem ligação',
  },
  ar: {
    guest: 'ضيف',
    help: 'مساعدة',
    ask: 'اسأل صفك',
    question: 'السؤال',
    example: 'هل فهمتم درس اليوم؟',
    answers: ['نعم', 'جزئيًا', 'ليس بعد'],
    shareOf: (answer) => `نسبة «${answer}»`,
    startAgain: 'البدء من جديد',
    offline: 'غير متصل',
  },
};

/**
 * Falls back for the whole set, not for single texts: `fr` gives the French object, while `en` or
 * a language without an entry gives the English one.
 */
export function engagementTexts(language: string): EngagementTexts {
  return translations[language] ?? english;
}
