import { detectUserIntendsToolUse } from './tool-intent.js';
import { wordPattern } from './word-pattern.js';

/**
 * What the user wants: something done or looked up in the application, a text to use elsewhere, or neither. "I updated the
 * schedule" tells of the model in an answer to the first, and of the user in a mail.
 */
export type RequestKind = 'action' | 'text' | 'talk';

const TEXTS =
  'e-?mails?|mails?|letters?|messages?|reply|replies|posts?|tweets?|texts?|captions?|speech|story|stories|poems?|songs?|' +
  'lyrics|essays?|articles?|paragraphs?|sentences?|announcement|invitation|application|dialogue|changelog|cv|resume';
const WRITING =
  'write|draft|compose|word|phrase|rephrase|rewrite|reword|translate|shorten|polish|correct|answer|reply to';
const THINGS =
  'canvas|graph|board|nodes?|orchestrators?|orchestrations?|roundtables?|notebooks?|notes?|pages?|memos?|tasks?|' +
  'schedules?|keystones?|decisions?|projects?|pieces?|drafts?|timeline|memory|memories|screen|screenshot';

const ORDERS_TEXT = wordPattern(`(?:${WRITING})\\b[^.?!\\n]{0,60}?\\b(?:${TEXTS})\\b`);
const MENTIONS_TEXT = wordPattern(`(?:${WRITING}|${TEXTS}|say|tell|sing|apologi[sz]e)\\b`);
const NAMES_THING = wordPattern(`(?:${THINGS})\\b`);
/** "Now put it on the page", said of a mail that was asked for before. */
const PUTS_INTO_THING = wordPattern(
  '(?:in|into|to|on|from) (?:my|the|our|this) (?:notebook|notes|canvas|board|page|memory|timeline|keystones)\\b',
);
const ASKS_HOW = wordPattern('(?:explain|how (?:do|does|can|to)|what can you|(?:what|which) tools)\\b');

/** "Make it shorter" still speaks of the mail that was asked for before. */
const MESSAGES_ABOUT_TEXT = 3;

/** Tells it of the newest of the user's messages. */
export function readRequestKind(userMessages: readonly string[]): RequestKind {
  const newest = userMessages.at(-1) ?? '';
  if (detectUserIntendsToolUse(newest)) return 'action';
  if (ORDERS_TEXT.test(newest)) return 'text';
  if (PUTS_INTO_THING.test(newest)) return 'action';
  if (userMessages.slice(-MESSAGES_ABOUT_TEXT).some((message) => ORDERS_TEXT.test(message))) return 'text';
  if (ASKS_HOW.test(newest)) return 'talk';
  // "Yes, do it" is about what was said before.
  if (userMessages.slice(-2).some((message) => NAMES_THING.test(message))) return 'action';
  return MENTIONS_TEXT.test(newest) ? 'text' : 'talk';
}
