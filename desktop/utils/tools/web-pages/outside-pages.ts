import type { Request, RequestHandler, Response } from 'express';
import { Refusal } from '../../system/http/refusal.js';
import { type SafeFetch, SafeFetchError } from '../../system/http/safe-fetch.js';
import { decodePage } from './decode-page.js';
import { readPage } from './read-page.js';

type OutsidePage = {
  accept: string;
  maxBytes: number;
  timeoutMs: number;
  /** What to say of an answer with this status. */
  describeStatus: (status: number) => string;
  isReadable: (contentType: string) => boolean;
  unreadable: string;
};

const USER_AGENT = 'Mozilla/5.0 (compatible; Kestrelbay/1.0; +https://kestrelbay.example)';

const WEB_PAGE: OutsidePage = {
  accept: 'text/html,application/xhtml+xml,text/plain',
  maxBytes: 5 * 2 ** 20,
  timeoutMs: 15_000,
  describeStatus: (status) => `Fetch failed (HTTP ${status}) — site may block scrapers or require login`,
  isReadable: (contentType) => /text\/html|application\/xhtml\+xml|text\/plain/.test(contentType),
  unreadable: 'URL did not return supported text or HTML content',
};

type FailureAnswers = Record<string, { status: number; error?: string }>;

const FAILURE_ANSWERS: FailureAnswers = {
  BODY_TOO_LARGE: { status: 413 },
  DEADLINE_EXCEEDED: { status: 504 },
  DESTINATION_BLOCKED: { status: 400 },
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
  const source = await decodePage({ headers, body }).catch(() => {
    throw new Refusal(415, unreadable);
  });
  return { source, contentType };
}

/** The article of a web page or a plain text. The title is empty where there is none. */
export async function readWebPage(
  safeFetch: SafeFetch,
  url: string,
): Promise<{ title: string; text: string }> {
  const { source, contentType } = await readOutsidePage(safeFetch, url, WEB_PAGE);
  return contentType.includes('text/plain') ? { title: '', text: source.trim() } : readPage(source);
}

/**
 * Answers what such a route did not expect, with the code by which the interface tells failures apart. `answers` are those
 * of the codes that the route has a word of its own for.
 */
export function answerFetchFailures<Params>(
  message: string,
  handle: (req: Request<Params>, res: Response) => Promise<void>,
  answers: FailureAnswers = {},
): RequestHandler<Params> {
  return async (req, res) => {
    try {
      await handle(req, res);
    } catch (error) {
      if (error instanceof Refusal) throw error;
      const code = error instanceof SafeFetchError ? error.code : 'FETCH_FAILED';
      const { status, error: text = message } = answers[code] ?? FAILURE_ANSWERS[code] ?? { status: 502 };
      res.status(status).json({ error: text, code });
    }
  };
}
