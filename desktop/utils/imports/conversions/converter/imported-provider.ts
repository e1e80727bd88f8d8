/*
 * Decides which provider's node types and label an imported message gets, first by the service it
 * came from, then by the model's name, and last by a default.
 */
import type { ChatProvider } from '#shared/graph/node-families.js';

/** How the nodes of an imported message are typed and labelled. */
export type ImportedProvider = {
  key: ChatProvider;
  inputType: string;
  responseType: string;
  label: string;
};

const PROVIDERS = {
  gpt: describeProvider('gpt', 'GPT'),
  claude: describeProvider('claude', 'Claude'),
  gemini: describeProvider('gemini', 'Gemini'),
  grok: describeProvider('grok', 'Grok'),
  lumora: describeProvider('lumora', 'Lumora'),
};

/**
 * Keys must be in lower case, as the source is lowered before the lookup.
 */
const BY_SOURCE = new Map([
  ['chatgpt', PROVIDERS.gpt],
  ['claude', PROVIDERS.claude],
  ['gemini', PROVIDERS.gemini],
  ['grok', PROVIDERS.grok],
  ['xai', PROVIDERS.grok],
  ['lumora', PROVIDERS.lumora],
  ['kestrelbay', PROVIDERS.lumora],
]);

/**
 * Matched at the start of the name only, in any case.
 */
const BY_MODEL: [RegExp, ImportedProvider][] = [
  [/^claude/i, PROVIDERS.claude],
  [/^(gpt|o1|o3|o4)/i, PROVIDERS.gpt],
  [/^gemini/i, PROVIDERS.gemini],
  [/^grok/i, PROVIDERS.grok],
];

/** Coding assistants that work with the models of several providers, mostly Claude's. */
const CODING_SOURCES = new Set(['cursor', 'claude code', 'claude-code']);

export function resolveImportedProvider(source: string, model: string): ImportedProvider {
  const name = source.toLowerCase();
  // "Cursor" with "gpt-5" is no known service, so the model makes it GPT. "Cursor" with "unknown"
  // falls to Claude, and any other unknown source to Lumora.
  return (
    BY_SOURCE.get(name) ??
    BY_MODEL.find(([pattern]) => pattern.test(model))?.[1] ??
    (CODING_SOURCES.has(name) ? PROVIDERS.claude : PROVIDERS.lumora)
  );
}

function describeProvider(key: ChatProvider, label: string): ImportedProvider {
  return { key, inputType: `${key}Input`, responseType: `${key}Response`, label };
}
