import { FAMILY_KEYS } from '#shared/models/catalog.js';
import { wordPattern } from './word-pattern.js';

// What replies say that tell of tool use. Each pattern was tried on thousands of real answers.

/** Also finds some hyphenated words, such as "decision-making". */
export const NODE_ID_PATTERN = new RegExp(
  `\\b(?:orch|${Object.values(FAMILY_KEYS).join('|')}|note|decision|rt|mid|input|response|tool|toolgroup|turn)-\\w{4,12}\\b`,
  'i',
);

/** Ids mix letters with digits. Words have none, and "note-2024" is a year. */
export const MINTED_ID_PATTERN = /-(?!\d+(?:s|st|nd|rd|th)?$)\w*\d\w*$/i;

const COUNT = '(?:\\d+|one|two|three|four|five|six|seven|eight|nine|ten)';

export const PERCEPTION_PATTERNS: readonly RegExp[] = [
  `there (?:are|is) (?:${COUNT}|several|many|multiple|a few|a couple) (?:nodes?|placeholders?|orchestrators?)\\b`,
  `I (?:can )?see (?:the canvas|(?:${COUNT}|several|many) (?:nodes?|placeholders?|orchestrators?))\\b`,
  'looking at (?:the )?canvas\\b',
  'the canvas (?:has|shows|contains|currently has)\\b',
  `canvas (?:has|shows|contains) ${COUNT}\\b`,
].map(wordPattern);

const NOUNS =
  'task|memo|notes?|decision|page|piece|graph|node|project|orchestrator|code|schedule|keystones?|self-note';
const describeObject = (nouns: string) => `(?:it|(?:the|an?|this|that|my) (?:[a-z-]+ )?(?:${nouns}))\\b`;
const OBJECT = describeObject(`${NOUNS}|run`);

const DOING =
  '(?:patching|creating|updating|running|firing|saving|adding|deleting|removing|logging|posting|editing|proposing|filing|drafting|jotting)';

/** What the model says of itself. */
export const OWN_ACTION_CLAIM_PATTERNS: readonly RegExp[] = [
  `(?:I|I've|I have) (?:just )?(?:patched|created|updated|ran|fired|wrote|saved|added|deleted|removed|logged|posted|edited|proposed|filed|drafted|jotted|submitted) ${OBJECT}`,
  // "Creating a page" alone is how many headings and pieces of advice begin.
  `(?:(?<=\\bI(?:'m| am) )${DOING} ${describeObject(NOUNS)}(?: now\\b)?|${DOING} ${describeObject(NOUNS)} now\\b)`,
  // Stands above earlier replies that did call tools, and some models imitate it.
  'For the record, I executed\\b',
].map(wordPattern);

/** What tells of tools only where the application is spoken of. */
export const TOOL_ACTION_CLAIM_PATTERNS: readonly RegExp[] = [
  // Of somebody else, whoever it was stands before it.
  `(?<=(?:^|[.!?:;–—\\n]|\\bdone,|\\bI\\b[^.!?\\n]{0,60}\\band)\\s*(?:then |also )?)(?:patched|updated|ran|fired|wrote|saved|deleted|removed|logged|posted|proposed|filed) ${OBJECT}`,
  'the (?:task|run|tool|update|call|fetch|request) (?:produced|returned|generated|completed|finished|reported)\\b',
  '(?:output|result|response) (?:was|is)\\s*(?:[:.]\\s*)?[`"\']',
].map(wordPattern);

/** Looked for outside code, where programs print it. */
export const SUCCESS_CLAIM_PATTERN = /\b(?:has|have)\s+been\s+successfully\s+[a-z]+ed\b/i;

export const RETRIEVAL_INTENT_PATTERN = wordPattern(
  "(?:I'?m going to|I'?ll|I will|I need to|I'?m about to|let me) (?:(?:quickly|first|just|go|go and) )?" +
    '(?:re-read|reread|read|check|search|fetch|retrieve|scan|review|verify|consult|query|look up|look through|pull up)' +
    '(?! (?:my|our|your) (?:understanding|assumption|logic|reasoning|thinking|premise))\\b',
);

/** Two sentences run together, where a pause of the model has swallowed the blank. */
export const PERIOD_GLUE_PATTERN = /[a-z][.!?:][A-Z][a-z]/;

export function stripCodeSpans(text: string): string {
  return text.replaceAll(/```[\s\S]*?```/g, ' ').replaceAll(/`[^`\n]*`/g, ' ');
}

const GREETING = '(?:dear|hi|hello|hey|good (?:morning|afternoon|evening)|to whom)\\b[^\\n]{0,60}';
const FAREWELL =
  '(?:best|kind|warm|regards|yours|sincerely|cheers|thanks|thank you|love|all the best|see you)\\b[^\\n]{0,40}';

/** What others have said or will say: quotations, and letters from their greeting to their farewell. */
const WORDS_OF_OTHERS: readonly RegExp[] = [
  /^[ \t]*>.*$/gm,
  /"[^"\n]*"/g,
  /[“„][^”“„]*[”“]/g,
  /[«»][^«»]*[«»]/g,
  new RegExp(`^${GREETING}\\n[\\s\\S]{0,5000}?\\n${FAREWELL}$`, 'gim'),
  // Nobody calls the user so.
  /^dear .*$/gim,
];

/** Leaves empty quotation marks: that there was a quotation can tell something. */
export function stripQuotations(text: string): string {
  return WORDS_OF_OTHERS.reduce((rest, pattern) => rest.replaceAll(pattern, '""'), text);
}
