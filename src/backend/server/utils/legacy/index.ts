/**
 * Older tools for one's own scripts, built to `legacy-utilities.js`. The server loads none of them: each has a successor
 * among its services.
 */
export { analyzeConversations } from './conversations/conversation-analyzer.js';
export { convertConversationsToProjects } from './conversations/conversation-converter.js';
export { convertSingleFileToProject } from './conversations/single-file-converter.js';
export { importCursorLogs } from './cursor/cursor-logs.js';
export { importCursorMarkdown } from './cursor/cursor-markdown.js';
export { handleDocumentIngestion } from './documents/document-ingestion.js';
export {
  getDocumentById,
  getDocumentsIndexForAPI,
  handleLayeredDocumentIngestion,
  searchDocuments,
} from './documents/layered-ingestion.js';
export * as fileSystemUtils from './file-tools/file-system-utils.js';
export { runMemorySummarizer } from './jobs/memory-summarizer.js';
export { scanProjects } from './jobs/project-detector.js';
export { runProjectRoadmap } from './jobs/project-roadmap.js';
export { runPromptBuilder } from './jobs/prompt-builder.js';
export { runQuoteExtractor } from './jobs/quote-extractor.js';
export * as notebookManager from './notebook/notebook-manager.js';
