import type { ImporterOptions } from './importer-contract.js';

/**
 * What runs in the import worker, by name. The input and the answer pass between threads, so they hold plain data; files
 * are told by their paths.
 */
export const IMPORTERS = {
  importChatGptFile: async () => (await import('./chatgpt/import-chatgpt-file.js')).importChatGptFile,
  importOpenAiExport: async () => (await import('./chatgpt/import-openai-export.js')).importOpenAiExport,
  analyzeOpenAiExport: async () => (await import('./chatgpt/analyze-openai-export.js')).analyzeOpenAiExport,
  importClaudeFiles: async () => (await import('./claude/import-claude-files.js')).importClaudeFiles,
  importGeminiHtml: async () => (await import('./gemini/import-gemini-html.js')).importGeminiHtml,
  importGrokFile: async () => (await import('./grok/import-grok-file.js')).importGrokFile,
  importTwitterArchive: async () =>
    (await import('./twitter/import-twitter-archive.js')).importTwitterArchive,
} satisfies Record<string, () => Promise<Importer>>;

export type Importers = { [Name in keyof typeof IMPORTERS]: Awaited<ReturnType<(typeof IMPORTERS)[Name]>> };

type Importer = (input: never, options: ImporterOptions) => Promise<object>;
