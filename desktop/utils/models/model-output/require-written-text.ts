import { shortenText } from '#shared/texts/cut-text.js';
import { NoTextError } from '../model-policy/no-text-error.js';
import { parseWholeJson } from './parse-model-json.js';
import { readWrittenText } from './read-written-text.js';

/** No refusal is longer, and a text of this length that begins like one is worth more than a guess. */
const LONGEST_REFUSAL = 400;
const TOLD_LENGTH = 100;

const REFUSALS = [
  /^(?:i['’]?m (?:so |very )?sorry|i am sorry|sorry|unfortunately|i apologi[sz]e|as an ai)\b[^\n]{0,80}\b(?:can(?:no|['’]?)t|unable|not able|do(?:n['’]?t| not) have|won['’]?t)\b/i,
  /^i (?:can(?:no|['’]?)t|can not|won['’]?t|am unable to|am not able to) (?:do (?:that|this)|(?:help(?: you)?|assist)(?: you)? with|fulfil|comply|(?:write|create|generate|provide|produce|complete|summari[sz]e) (?:\w+ ){0,3}(?:that|this|bio|text|article|summary|portrait|profile|release|post|draft|memo|content|request)\b)/i,
  /^(?:(?:es )?tut mir leid|leider|entschuldigung)\b[^\n]{0,80}\b(?:nicht|keine?n?)\b|^(?:das kann ich|ich kann (?:das|dies|dir|ihnen|dabei))\b[^.\n]{0,60}\bnicht\b/i,
  /^(?:(?:je suis )?désolée?|je ne (?:peux|puis) pas|lo siento|no puedo (?:ayudar|hacer|escribir|crear))(?![\p{L}])/iu,
  /^(?:申し訳(?:ありません|ございません)|很?抱歉|对不起|對不起|我(?:无法|無法|不能))/,
];

/**
 * What every text by a model passes before it is stored or takes the place of another. Throws with a message for the user
 * where the answer is a refusal, or data such as "{}". Empty where nothing was written.
 */
export function requireWrittenText(answer: string): string {
  const text = readWrittenText(answer).trim();
  const value = parseWholeJson(text);
  const isData = value !== undefined && typeof value !== 'string';
  const isRefusal = text.length <= LONGEST_REFUSAL && REFUSALS.some((pattern) => pattern.test(text));
  if (!isData && !isRefusal) return text;
  throw new NoTextError(
    'refused',
    `The model did not write the text. It answered: “${shortenText(text, TOLD_LENGTH)}”`,
  );
}
