import {
  isPathWithinWorkspace,
  resolveSafePath,
  validatePathsInPatchSet,
} from '../../src/backend/base/paths/workspace-paths.js';
import {
  convertToolsToAnthropic,
  convertToolsToGemini,
  convertToolsToOpenAI,
} from '../utils/chat/tool-converters.js';
import {
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
} from '../utils/ingested-docs/ingested-docs.js';
import {
  generateWithLocalModel,
  tryLocalGenerate,
  tryRoutedLocal,
} from '../utils/local-models/local-first.js';
import { redactPIIMessages, redactPIIText } from '../utils/redaction/redact-pii.js';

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
