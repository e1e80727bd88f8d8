import { explainXRefusal } from '#shared/news/explain-x-refusal.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage, textOf } from '#shared/values/unknown-values.js';
import { ApiError } from './api.js';

/**
 * What was meant to happen. The reason comes after it: 'Save failed' is told as "Save failed: The disk is full". The status of
 * the answer may belong to it, as in 'Load failed ({status})'. Where the server's words say all by themselves, the text is for
 * answers without any: `{ otherwise: 'Add failed ({status})' }`. Who has left the screen by then needs more to know what it was
 * about: `elsewhere` tells it, as in 'No news were read'.
 */
export type Failure = string | { otherwise: string; elsewhere?: string };

/**
 * Tells the reason only. For places that show by themselves what was meant to happen, such as a question or the line
 * below a field.
 */
export const REASON_ALONE: Failure = { otherwise: 'The request failed ({status})' };

/** The one way to put into words why something has failed. */
export function explainFailure(error: unknown, failure: Failure): string {
  const reason = readReason(error);
  if (typeof failure === 'object') return reason || withStatus(failure.otherwise, error);
  // Some routes say in the same words what was meant to happen.
  if (reason.startsWith(`${failure}:`)) return reason;
  if (!failure.includes('{status}')) return `${failure}: ${reason || withStatus('HTTP {status}', error)}`;
  // A lost connection speaks for itself, and has no status.
  if (!(error instanceof ApiError)) return reason;
  const attempted = withStatus(failure, error);
  return reason ? attempted + (attempted.includes(':') ? ' ' : ': ') + reason : attempted;
}

/** For `catch`: rejects with an explanation in words for the user, which the caller shows. */
export function failWith(failure: Failure): (error: unknown) => never {
  return (error) => {
    throw isStopped(error) ? error : new Error(explainFailure(error, failure), { cause: error });
  };
}

export const NO_MODEL_YET = 'No model is connected yet. Add a key under Tools → API Providers.';

/** What the server says in words for those who have built it, and what the user reads in its place. */
const EXPLANATIONS: [said: RegExp, text: string][] = [
  [/No configured LLM provider/, NO_MODEL_YET],
  [
    /returned an unparseable|produced no usable|Failed to parse LLM response|No content in proposal/,
    "The model's answer could not be used, and nothing was changed. Try again, or choose another model.",
  ],
  [
    /Not a ZIP archive|Malformed central directory|Unexpected end of archive|Damaged archive entry/,
    'This ZIP file is incomplete or damaged. If it was downloaded, download it again.',
  ],
  [
    /^(?:URL|Sitemap) could not be fetched safely$/,
    'This address could not be read. Check it and your internet connection. Pages of a private network are never read.',
  ],
  [
    /Vision runtime (?:checksum mismatch|size mismatch|download refused)/,
    'What came is not the published program, so nothing was installed. Try again later, or in another network.',
  ],
  [
    /Embedding (?:acquisition|cache|model (?:response|aggregate))/,
    'The model that finds memories by what they mean could not be downloaded. Check your internet connection. Until it is there, memories are found by their words.',
  ],
];

/** What the server says of a provider's model that has no key, also where nobody has chosen that model. */
const NO_KEY = /^(\w+) API key not configured\.?$/;

/** The same in the words of a chat, which stands behind much of what the program does by itself. */
const NO_MODEL_KEY = /No API key configured for model: \S+/;

/** What the system says while the computer is offline: it names a function and a code. */
const UNKNOWN_HOST = /(?:fetch failed: )?getaddrinfo (?:ENOTFOUND|EAI_AGAIN) ([^\s,;]+)/;

/** Why something has failed, in words for the user. Empty where the server has answered without a word. */
function readReason(error: unknown): string {
  return explainReason(readWords(error));
}

/** What the server has written down of a failure, such as that of a job, in words for the user. */
export function explainReason(words: string): string {
  const text = explainXRefusal(words) ?? EXPLANATIONS.find(([said]) => said.test(words))?.[1];
  if (text) return text;
  return words
    .replace(UNKNOWN_HOST, '$1 was not found. Check your internet connection.')
    .replace(NO_KEY, 'This needs a key for $1, or another model. Add one under Tools → API Providers.')
    .replace(NO_MODEL_KEY, 'This needs a key, or another model. Add one under Tools → API Providers.');
}

function readWords(error: unknown): string {
  if (!(error instanceof ApiError)) return errorMessage(error) || 'Unknown error';
  const { message, error: told } = error.answer;
  return textOf(message) || textOf(told);
}

function withStatus(text: string, error: unknown): string {
  return error instanceof ApiError ? text.replace('{status}', String(error.status)) : text;
}
