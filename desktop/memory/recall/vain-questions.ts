import { readTurn } from '#shared/memory/turn-text.js';
import { readWords, withoutQuestions } from './versions.js';

/** How models begin when they cannot tell. In other languages such an answer is taken for any other. */
const KNOWS_NOTHING = [
  /\bI (?:\w+ )?(?:do|can|could)(?: not|n['’]t|not) (?:\w+ )?(?:know|find|recall|remember|have (?!to\b))/i,
  /\bI (?:\w+ )?(?:have|found|see) (?:nothing|no (?:\w+ )?(?:record|memory|memories|information|details|notes?|mention))\b/i,
  /\byou (?:have(?: not|n['’]t)|never|did(?: not|n['’]t)) (?:yet )?(?:tell|told|mention|share)|\bnot (?:yet )?come up\b/i,
  /\b(?:ich (?:weiß|kenne|finde|habe)|(?:weiß|kenne|finde|habe) ich) (?:.{0,40} )?(?:nicht|nichts|keine[rn]?)\b/i,
  /\bje n(?:e |['’])(?:\w+ )?(?:sais|connais|trouve|souviens|ai) (?:pas|rien|aucun)/i,
  /\bno (?:lo |me )?(?:sé|tengo|encuentro|recuerdo)(?!\p{L})|\bnon (?:lo |mi )?(?:so|ho|trovo|ricordo)\b/iu,
  /我不知道|我不清楚|没有(?:找到|记录|提到)/,
];
const BEGINNING = 150;
/** It may answer nevertheless: by a number, "but it hung beside the door", or "let me look". */
const TELLS_SOMETHING = /\p{N}|\b(?:but|aber|mais|pero|ma) (?!(?:if|wenn|falls|si|se)\b)|\blet me (?!know)/iu;
/** What is longer tells something: the question of its reasons, the answer by its advice. */
const MAX_VAIN_LENGTH = 600;
/** A question that shares so many of its words with another asks for the same. */
const SAME_QUESTION = 0.6;

/**
 * Tells the memories in which the same was asked in vain: nobody has answered, or the answer is that nothing is known. They
 * are the most alike of all, and would take the places of those that help.
 */
export function createVainTest(question: string): (content: string) => boolean {
  const asked = readWords(question);
  return (content) => {
    const { user, assistant } = readTurn(content) ?? { user: content, assistant: '' };
    if (!isShortQuestion(user) || (assistant.trim() && !saysNothing(assistant))) return false;
    const words = [...readWords(user)];
    const isSame = words.filter((word) => asked.has(word)).length >= SAME_QUESTION * words.length;
    // "Ida is allergic to nuts" tells something, whatever the answer was.
    return isSame && readWords(withoutQuestions(user)).size === 0;
  };
}

function isShortQuestion(text: string): boolean {
  return text.length <= MAX_VAIN_LENGTH && /[?？؟]/.test(text);
}

function saysNothing(answer: string): boolean {
  if (answer.length > MAX_VAIN_LENGTH || TELLS_SOMETHING.test(answer)) return false;
  return KNOWS_NOTHING.some((pattern) => pattern.test(answer.slice(0, BEGINNING)));
}
