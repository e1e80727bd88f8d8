import { Router } from 'express';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { createChatGptImportRoutes } from './chatgpt.js';
import { createClaudeImportRoutes } from './claude.js';
import { createConverterRoutes } from './converter.js';
import { createCursorLogRoutes } from './cursor-log.js';
import { createCustomSummaryRoute } from './custom-summary.js';
import { createDocumentLibraryRoutes } from './document-library.js';
import { createDocumentIngestionRoutes } from './documents.js';
import { createFolderStructureRoute } from './folder-structure.js';
import { createGeminiImportRoutes } from './gemini.js';
import { createGrokImportRoutes } from './grok.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import { createMemoryLineRoutes } from './memory-lines.js';
import { createOneNoteRoutes } from './onenote.js';
import { createTranscriptRoutes } from './transcripts.js';

/** What brings conversations and documents into the memory store, and conversations from there onto the canvas. */
export function createImportIngestionRoutes(context: ImportRoutesContext) {
  // The converter works on whole files, whatever project they tell of.
  return Router()
    .use(['/converter', '/convert-file'], forUserOnly)
    .use(
      createTranscriptRoutes(context),
      createChatGptImportRoutes(context),
      createDocumentIngestionRoutes(context),
      createDocumentLibraryRoutes(context),
      createClaudeImportRoutes(context),
      createGeminiImportRoutes(context),
      createGrokImportRoutes(context),
      createOneNoteRoutes(context),
      createConverterRoutes(context),
      createMemoryLineRoutes(context),
      createCustomSummaryRoute(),
      createCursorLogRoutes(context),
      createFolderStructureRoute(context),
    );
}
