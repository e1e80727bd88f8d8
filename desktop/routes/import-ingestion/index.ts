import { Router } from 'express';
import { createChatGptImportRoutes } from './chatgpt.js';
import { createDocumentLibraryRoutes } from './document-library.js';
import { createDocumentIngestionRoutes } from './documents.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import { createOneNoteRoutes } from './onenote.js';
import { createTranscriptRoutes } from './transcripts.js';

/**
 * What brings conversations and documents into the memory store. Those still to come are noted in their places, each to
 * be replaced by its line.
 */
export function createImportIngestionRoutes(context: ImportRoutesContext) {
  return Router().use(
    createTranscriptRoutes(context),
    createChatGptImportRoutes(context),
    createDocumentIngestionRoutes(context),
    createDocumentLibraryRoutes(context),
    // claude: import-claude-files
    // gemini: import-gemini-files, import-gemini-directory
    // grok: import-grok-file
    createOneNoteRoutes(context),
    // converter: converter/sources, converter/batch-convert, convert-file
    // memory lines: analyze-conversations, convert-to-projects, generate-custom-summary
    // cursor log: import-cursor-log
    // folder structure: migrate-folder-structure
  );
}
