/*
 * Fetches a web page that the user named and gives back its text, or a refusal that says why not.
 * The caller sets the limits, the content types it can read and the words for a failure. A route
 * wrapped in answerFetchFailures lets refusals through and turns other errors into a JSON answer
 * with a code.
 */
import type { Request, RequestHandler, Response } from 'express';
import { Refusal } from '../../../utils/http/refusal.js';
import { type SafeFetch, SafeFetchError } from '../../../utils/http/safe-fetch.js';
import { decodePage } from '../../../utils/web-pages/decode-page.js';

type OutsidePage = {
  accept: string;
  maxBytes: number;
  timeoutMs: number;
  /** What to say of an answer with this status. */
  describeStatus: (status: number) => string;
  /**
   * Gets the content type in lower case, or an empty string if the answer names none.
   */
  isReadable: (contentType: string) => boolean;
  unreadable: string;
};

const USER_AGENT = 'Mozilla/5.0 (compatible; Kestrelbay/1.0; +https://kestrelbay.example)';

/**
 * Codes that are not listed here are answered with 502.
 */
const STATUSES: Record<string, number> = {
  BODY_TOO_LARGE: 413,
  DEADLINE_EXCEEDED: 504,
  DESTINATION_BLOCKED: 400,
};

export function isWebAddress(address: string): boolean {
  return /^https?:\/\//i.test(address);
}

/** The text behind an address that the user gave. */
export async function readOutsidePage(
  safeFetch: SafeFetch,
  url: string,
  { accept, maxBytes, timeoutMs, describeStatus, isReadable, unreadable }: OutsidePage,
): Promise<{ source: string; contentType: string }> {
  const { statusCode, headers, body } = await safeFetch(url, {
    maxBytes,
    timeoutMs,
    headers: { 'User-Agent': USER_AGENT, Accept: accept },
  });
  if (statusCode < 200 || statusCode > 299) throw new Refusal(502, describeStatus(statusCode));
  const contentType = headers['content-type']?.toLowerCase() ?? '';
  if (!isReadable(contentType)) throw new Refusal(415, unreadable);
  // A body that cannot be decoded is answered like one of the wrong type.
  const source = await decodePage({ headers, body }).catch(() => {
    throw new Refusal(415, unreadable);
  });
  return { source, contentType };
}

/** Answers what such a route did not expect, with the code by which the interface tells failures apart. */
export function answerFetchFailures<Params>(
  message: string,
  handle: (req: Request<Params>, res: Response) => Promise<void>,
): RequestHandler<Params> {
  return async (req, res) => {
    try {
      await handle(req, res);
    } catch (error) {
      // A refusal already carries its own status and message, which the general message below
      // would replace.
      if (error instanceof Refusal) throw error;
      // An error that did not come from safeFetch has no code of its own and gets FETCH_FAILED,
      // which ends as a 502.
      const code = error instanceof SafeFetchError ? error.code : 'FETCH_FAILED';
      res.status(STATUSES[code] ?? 502).json({ error: message, code });
    }
  };
}
