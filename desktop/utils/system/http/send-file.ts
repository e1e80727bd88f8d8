import { basename, dirname } from 'node:path';
import type { Response } from 'express';

/**
 * Headers for a file that anybody may have made: opened as a page of its own, it would run its scripts with the rights of this
 * API's origin.
 */
export const WITHOUT_SCRIPTS = { 'Content-Security-Policy': 'sandbox', 'X-Content-Type-Options': 'nosniff' };

/** Answers a file, whose type follows from its name unless it is set before. Rejects when it cannot be read. */
export function sendFile(res: Response, path: string): Promise<void> {
  return new Promise((resolve, reject) => {
    // Given whole, a path with a hidden folder on its way would be refused.
    res.sendFile(basename(path), { root: dirname(path), dotfiles: 'allow' }, (error) => {
      // A reader who leaves early needs no answer.
      if (error && !res.headersSent) reject(error);
      else resolve();
    });
  });
}
