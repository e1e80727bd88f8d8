/*
 * Checks the sentence explainFailure makes of an error and of what was meant to happen. The first
 * rows try the shapes of the failure text (plain, with `{status}`, as `otherwise`) against errors
 * with words, without words and without a status. The later ones feed in technical wording and
 * expect what the user reads in its place. The three errors declared first serve several rows and
 * are only read.
 */
import { expect, test } from 'vitest';
import { ApiError } from './api.js';
import { explainFailure, REASON_ALONE } from './explain-failure.js';

const refused = new ApiError('The disk is full', 500);
/**
 * With an empty answer there is no reason to tell, so the status stands in: 'Save failed' becomes
 * 'Save failed: HTTP 500', and the message given here does not appear.
 */
const wordless = new ApiError('The request failed (500)', 500, {});
/**
 * A plain Error has no status to put in place of `{status}`, so such a text is dropped and this
 * message stands alone.
 */
const lost = new Error("Kestrelbay's server does not answer");

test.each([
  ['Save failed', refused, 'Save failed: The disk is full'],
  ['Save failed', new ApiError('Save failed: The disk is full', 500), 'Save failed: The disk is full'],
  ['Save failed', wordless, 'Save failed: HTTP 500'],
  ['Save failed ({status})', refused, 'Save failed (500): The disk is full'],
  ['Save failed ({status})', wordless, 'Save failed (500)'],
  ['Save failed ({status})', lost, lost.message],
  ['Save failed: {status}', refused, 'Save failed: 500 The disk is full'],
  [{ otherwise: 'Save failed ({status})' }, refused, 'The disk is full'],
  [{ otherwise: 'Save failed ({status})' }, wordless, 'Save failed (500)'],
  [
    'Refine failed',
    new ApiError('Refiner returned an unparseable response', 502),
    "Refine failed: The model's answer could not be used, and nothing was changed. Try again, or choose another model.",
  ],
  [
    REASON_ALONE,
    new ApiError('URL could not be fetched safely', 502),
    'This address could not be read. Check it and your internet connection. Pages of a private network are never read.',
  ],
  [
    { otherwise: 'Scan failed' },
    new ApiError('No configured LLM provider — set an API key in Settings', 500),
    'No model is connected yet. Add a key under Tools → API Providers.',
  ],
  [
    { otherwise: 'Failed to generate question' },
    new ApiError('OpenAI API key not configured', 500),
    'This needs a key for OpenAI, or another model. Add one under Tools → API Providers.',
  ],
  [
    { otherwise: 'Import failed' },
    new ApiError('Failed to import file: Not a ZIP archive: no end-of-central-directory record', 500),
    'This ZIP file is incomplete or damaged. If it was downloaded, download it again.',
  ],
  ...(
    [
      ['HTTP 402 on page 1: {"title":"CreditsDepleted"}', 'has used up what it may read'],
      ['Twitter API 429: {"title":"UsageCapExceeded"}', 'has used up what it may read'],
      ['Token refresh failed: HTTP 400 {"error":"invalid_request"}', 'no longer lets Kestrelbay in'],
      ['Feed pull failed: Twitter API 401: {} (HTTP 401). Enable', 'no longer lets Kestrelbay in'],
      ['HTTP 200 on page 1: {"errors":[{"detail":"No such user"}]}', 'X says: No such user'],
    ] as const
  ).map(([answer, text]): [string, Error, unknown] => [
    'Import failed',
    new ApiError(answer, 500),
    expect.stringContaining(text),
  ]),
  [
    'Download failed',
    new ApiError('The hub cannot be reached: fetch failed: getaddrinfo ENOTFOUND models.example', 502),
    'Download failed: The hub cannot be reached: models.example was not found. Check your internet connection.',
  ],
])('%j of "%s" is told as "%s"', (failure, error, text) => {
  // Some rows expect `expect.stringContaining`, which `toEqual` evaluates and `toBe` would compare
  // by identity.
  expect(explainFailure(error, failure)).toEqual(text);
});
