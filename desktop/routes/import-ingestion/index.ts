import { Router } from 'express';
import type { ImportRoutesContext } from './import-routes-context.js';
import { createTranscriptRoutes } from './transcripts.js';

/** What brings conversations and documents into the memory store. */
export function createImportIngestionRoutes(context: ImportRoutesContext) {
  return Router().use(createTranscriptRoutes(context));
}
