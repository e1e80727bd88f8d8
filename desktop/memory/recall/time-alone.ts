import { foldText, WORD } from '#shared/texts/fold-text.js';
import { readQueryWords } from '#store/words/query-words.js';
import { listTimeWords } from './asked-time.js';

/** How people ask what a time was about: here, these words tell nothing of it. In lower case without accents. */
const TALKING = new Set(
  (
    'chat chats chatted conversation conversations topic topics subject subjects discuss discussed speak spoke spoken talking ' +
    'happen happened busy mind working summarize summarise summary overview month months week weeks weekend day days year years ' +
    'woruber worum letzte letzten letzter letztes gesprochen geredet unterhalten besprochen beschaftigt gemacht getan passiert geschehen ging los thema ' +
    'themen gesprache gesprach monat woche wochenende tag jahr ' +
    'quoi parle parlions parlait discute fait passe sujet sujets mois semaine jour annee ' +
    'hable hablamos hablado hice hicimos paso tema temas conversaciones mes semana dia ano ' +
    'cosa parlato fatto successo argomenti conversazioni mese settimana giorno anno ' +
    'falei falamos fiz fizemos aconteceu assuntos conversas waar heb gehad gesproken gepraat gedaan gebeurd onderwerpen gesprekken'
  ).split(' '),
);

const NUMBER = /^\d+(?:st|nd|rd|th)?$/i;
/** In English, the second word is a topic. */
const WHAT_WAS = /\bwas war(?:en)?\b/gi;

/** What was spoken of before is asked for once more. */
const GOES_ON = /^\W*(?:and|und|et|y|e|en|what about|how about|was ist mit)\b/i;

let timeWords: Set<string> | undefined;

/** Whether a question that asks about a time says nothing else: "What did I talk about in October 2018?" */
export function asksForTimeAlone(question: string): boolean {
  if (GOES_ON.test(question)) return false;
  timeWords ??= new Set([...listTimeWords(), ...TALKING]);
  const others = question.replace(WHAT_WAS, '').replaceAll(WORD, (word) => {
    return NUMBER.test(word) || timeWords!.has(foldText(word)) ? ' ' : word;
  });
  return readQueryWords(others).length === 0;
}
