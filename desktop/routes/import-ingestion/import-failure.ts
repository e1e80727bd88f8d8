import type { Response } from 'express';
import { errorMessage } from '../../../src/shared/unknown-values.js';

/** Says why an import of an upload ended, and where in the program, for those who report it. */
export function answerImportFailure(res: Response, error: unknown, fallback: string): void {
  const details = error instanceof Error ? error.stack : undefined;
  res.status(500).json({ error: errorMessage(error) || fallback, details });
}
