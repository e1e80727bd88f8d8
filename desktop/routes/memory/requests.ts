import type { Request, RequestHandler, Response } from 'express';
import { errorMessage } from '../../../src/shared/unknown-values.js';

/** Answers what goes wrong in a handler with a text for the screen, and the reason beside it. */
export function failingWith(
  error: string,
  handler: (req: Request, res: Response) => Promise<unknown>,
): RequestHandler {
  return async (req, res) => {
    try {
      await handler(req, res);
    } catch (cause) {
      res.status(500).json({ error, details: errorMessage(cause) });
    }
  };
}

/** Undefined for everything that is no number; in a query, numbers are texts. */
export function readNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

export function clamp(value: number, lowest: number, highest: number): number {
  return Math.min(highest, Math.max(lowest, value));
}
