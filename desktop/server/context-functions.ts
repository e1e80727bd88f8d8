import {
  isPathWithinWorkspace,
  resolveSafePath,
  validatePathsInPatchSet,
} from '#base/paths/workspace-paths.js';
import {
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
} from '../utils/knowledge/ingested-documents/ingested-documents.js';
import {
  convertToolsToAnthropic,
  convertToolsToGemini,
  convertToolsToOpenAI,
} from '../utils/models/chat/tool-converters.js';
import {
  generateWithLocalModel,
  tryLocalGenerate,
  tryRoutedLocal,
} from '../utils/models/local-models/local-first.js';
import { redactPIIMessages, redactPIIText } from '../utils/models/redaction/redact-pii.js';

/** What the route context carries just as its module exports it. */
export const contextFunctions = {
  convertToolsToAnthropic,
  convertToolsToOpenAI,
  convertToolsToGemini,
  redactPIIText,
  redactPIIMessages,
  isPathWithinWorkspace,
  validatePathsInPatchSet,
  resolveSafePath,
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
  tryLocalGenerate,
  generateWithLocalModel,
  tryRoutedLocal,
};
