/*
 * Reduces a chat request and the report of its memory pipeline to a small summary, and writes that
 * to the logs folder as JSON. Free text passes through helpers that turn it into a length, a count
 * or a label from the lists below, so that its wording stays out. The helpers accept values of
 * unknown shape and answer odd ones with 0, an empty list or `other`. Building and writing are
 * separate steps, and the writer stores what it is given without checking the content again.
 */
import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord, type JsonRecord, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { DIAGNOSTIC_SUMMARY_BASENAMES, requireAbsoluteLogsDir } from './exact-cleanup.js';

/** What the memory pipeline added to a chat request. */
export type MemoryReport = {
  skipped?: boolean;
  reason?: string | null;
  piecesCount?: number;
  injectedTokens?: number;
  layers?: { name?: string; tokenEstimate?: number }[];
};

/**
 * Follows the builder's result, so a field added there is part of this type at once. The rule
 * about what may get in has to be kept in the builder.
 */
export type StructuralDiagnosticSummary = ReturnType<typeof buildStructuralDiagnosticSummary>;

/** Chat route below `/api`, then the labels for the route and its provider. */
const DIAGNOSTIC_ROUTE_CATEGORIES: Record<string, { route: string; provider: string }> = {
  '/chat': { route: 'chat', provider: 'lumora' },
  '/gpt-chat': { route: 'gpt-chat', provider: 'openai' },
  '/gpt-chat/stream': { route: 'gpt-chat-stream', provider: 'openai' },
  '/claude-chat': { route: 'claude-chat', provider: 'anthropic' },
  '/claude-chat/stream': { route: 'claude-chat-stream', provider: 'anthropic' },
  '/gemini-chat': { route: 'gemini-chat', provider: 'google' },
  '/gemini-chat/stream': { route: 'gemini-chat-stream', provider: 'google' },
  '/local-chat/stream': { route: 'local-chat-stream', provider: 'local' },
};

const DIAGNOSTIC_ROLE_CATEGORIES = ['system', 'user', 'assistant', 'tool', 'model'];

/**
 * A new layer shows up as `other` until its name stands here, in the hyphenated form that
 * `toKebabCase` produces.
 */
const DIAGNOSTIC_LAYER_CATEGORIES = [
  'environment',
  'self-note',
  'guiding-star',
  'keystones',
  'partner-keystones',
  'timeline-hint',
  'thread-brief',
  'category-context',
  'cross-project-hint',
  'open-todos',
  'relevant-memories',
];

const MAX_COUNT = 1_000_000_000;

/**
 * Describes a chat request by counts, lengths and labels of fixed lists. Nothing that the user, a model or a file
 * named may get in here, since the user shares this file when asking for help.
 */
export function buildStructuralDiagnosticSummary(options: {
  req: { path?: unknown; body?: unknown };
  memory: MemoryReport;
  nowMs?: number;
}) {
  const { req, memory, nowMs = Date.now() } = options;
  const body = recordOf(req.body);
  const messages = readRecords(body.messages);
  const tools = readRecords(body.tools);
  // The name of the model can be anything that the user typed, so just its presence and length go
  // into the summary.
  const model = textOf(body.model);

  // `roles` and `contentLengths` have one entry for each message in the same order, so equal
  // positions belong to the same message.
  return {
    schemaVersion: 2,
    capturedAt: new Date(nowMs).toISOString(),
    ...diagnosticRouteCategory(req.path),
    model: { present: model !== '', identifierLength: model.length },
    request: {
      messageCount: messages.length,
      roles: messages.map(({ role }) => categoryOf(role, DIAGNOSTIC_ROLE_CATEGORIES)),
      contentLengths: messages.map(({ content }) => contentLength(content)),
      toolCount: tools.length,
      namedToolCount: tools.filter(hasName).length,
    },
    memory: {
      skipped: memory.skipped === true,
      reason: memoryReasonCategory(memory.reason),
      piecesCount: boundedCount(memory.piecesCount),
      injectedTokens: boundedCount(memory.injectedTokens),
      layers: readRecords(memory.layers).map(({ name, tokenEstimate }) => ({
        category: categoryOf(toKebabCase(name), DIAGNOSTIC_LAYER_CATEGORIES),
        tokenEstimate: boundedCount(tokenEstimate),
      })),
    },
  };
}

/** Replaces the summary of the request before; resolves with the path of the file. */
export async function writeStructuralDiagnosticSummary(options: {
  logsDir: string;
  summary: StructuralDiagnosticSummary;
}): Promise<string> {
  const { logsDir, summary } = options;
  // Comes before the path is built, so that a folder that fails the check is not written to.
  requireAbsoluteLogsDir(logsDir);
  const path = join(logsDir, DIAGNOSTIC_SUMMARY_BASENAMES[0]!);
  await writeFileAtomic(path, JSON.stringify(summary, null, 2));
  return path;
}

function diagnosticRouteCategory(path: unknown): { route: string; provider: string } {
  // `/API/Chat` becomes `/chat`. The beginning `/api` is cut only before another slash, so
  // `/apiary` stays whole. After that the match is exact: `/chat/` ends up as `other`.
  const route = typeof path === 'string' ? path.toLowerCase().replace(/^\/api(?=\/)/, '') : '';
  return ownValue(DIAGNOSTIC_ROUTE_CATEGORIES, route) ?? { route: 'other', provider: 'other' };
}

function memoryReasonCategory(reason: unknown): string {
  // A reason that was not given stays distinct from one that is not known: the first is `none`,
  // the second `other`, without its text.
  if (reason === undefined || reason === null) return 'none';
  return reason === 'skipMemoryBundle' ? 'skip-memory-bundle' : 'other';
}

function categoryOf(name: unknown, categories: string[]): string {
  // Returns the entry of the list or `other`, never the name that came in. The comparison is
  // exact, so `User` is `other`.
  return categories.find((category) => category === name) ?? 'other';
}

/** The memory pipeline writes some of its layers' names in camel case. */
function toKebabCase(name: unknown): unknown {
  // `guidingStar` becomes `guiding-star`. A capital at the beginning gets a hyphen as well:
  // `Keystones` turns into `-keystones`, which matches no category.
  return typeof name === 'string' ? name.replaceAll(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`) : name;
}

/** Entries that are no objects still count, as empty ones. */
function readRecords(value: unknown): JsonRecord[] {
  // Keeps length and order, which the counts and the paired lists of the summary rely on. Anything
  // but an array gives an empty list.
  return Array.isArray(value) ? value.map(recordOf) : [];
}

function hasName(tool: JsonRecord): boolean {
  // The name may stand on the tool itself or inside its `function` object; one that is not empty
  // is enough.
  const names = [tool.name, isRecord(tool.function) ? tool.function.name : undefined];
  return names.some((name) => typeof name === 'string' && name !== '');
}

/**
 * Counts the UTF-16 units of a string, or the sum over the parts of an array: `[{ text: 'abc' }, {
 * content: 'de' }]` gives 5. Parts without either text, such as images, add 0, and so does content
 * nested in a further array.
 */
function contentLength(content: unknown): number {
  if (typeof content === 'string') return content.length;
  let length = 0;
  for (const { text, content: inner } of readRecords(content)) {
    // A part with both fields counts by its `text` alone.
    if (typeof text === 'string') length += text.length;
    else if (typeof inner === 'string') length += inner.length;
  }
  return length;
}

function boundedCount(value: unknown): number {
  // 2.7 becomes 2, while negative numbers, `NaN` and values that are no numbers become 0.
  // `Infinity` ends at `MAX_COUNT`, whereas JSON would have turned it into `null`.
  return typeof value === 'number' && value > 0 ? Math.min(Math.floor(value), MAX_COUNT) : 0;
}
