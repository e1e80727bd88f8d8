import { cutText } from '#shared/texts/cut-text.js';
import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../graph/to-text.js';
import { formatMemoryExpansion } from './memory-expansion.js';
import { clipText, fitLines, hitHeader, hitText, ITEM_LENGTH, rerunHint } from './tool-result-items.js';

export type ToolCallRecord = {
  toolName?: string;
  toolArgs?: unknown;
  toolResult?: unknown;
  status?: string;
};

const RESULT_LIST_KEYS = ['results', 'matches', 'items', 'entries', 'memories', 'hits', 'pages', 'documents'];

/** What a tool call of an earlier turn comes to, in a few lines that later turns can afford. */
export function formatToolCallForHistory(call: ToolCallRecord): string {
  const { toolName: name = 'unknown', status } = call;
  const head = `[Tool: ${name}]`;
  const result = parseJsonLike(call.toolResult);
  const args = recordOf(parseJsonLike(call.toolArgs));
  const outcome = recordOf(result);
  const path = args.filePath || args.path;

  if (status === 'blocked') {
    const twin = outcome.matchedToolId ? ` (same as call ${outcome.matchedToolId})` : '';
    return `${head} not executed — ${outcome.reason || 'duplicate of an earlier call this turn'}${twin}`;
  }
  if (status === 'unknown') {
    return `${head} result not captured (status unknown — do not assume it succeeded)`;
  }
  // What was not done must not be told as done.
  const isDone = status !== 'error' && status !== 'pending' && !outcome.error;
  if (path && isDone) {
    if (name === 'write_file_content') {
      const size = outcome.size ? ` (${Math.round(Number(outcome.size) / 1024)}KB)` : '';
      return `${head} Wrote "${path}"${size}`;
    }
    if (name === 'find_and_replace') {
      return `${head} ${outcome.replacements || 0} replacement(s) in "${path}"`;
    }
    if (name === 'read_file_content') return `${head} Read "${path}"`;
    if (name.startsWith('fs-')) return `${head} ${name} "${path}"`;
  }
  if (isRecord(result)) {
    if (result.error) return `${head} Error: ${cutText(toText(result.error), 80)}`;
    const list = findResultList(result);
    if (Array.isArray(result.exchange) || (!list && result.id && textOf(result.content))) {
      return formatMemoryExpansion(name, status, result);
    }
    if (list) return formatResultList({ name, status, args, result, list });
  }
  return `${head} ${status || 'completed'}${path ? ` on "${path}"` : ''}`;
}

/** How many of how many results there are, and where they come from. */
function summarizeSearchTotals(result: JsonRecord, list: unknown[]): string {
  const returned = numberIn(result.returned) ?? list.length;
  const total = numberIn(result.totalMatches) ?? numberIn(result.total);
  const totals = recordOf(result.totals);
  const parts = [
    ['working', totals.workingMemory],
    ['archive', totals.archive],
    ['asides', totals.asides],
  ].flatMap(([label, count]) => (typeof count === 'number' ? [`${label} ${count}`] : []));
  const archive = recordOf(result.archive);
  return [
    `returned ${returned}`,
    total !== undefined && total !== returned && ` of ${total}`,
    parts.length > 0 && ` (${parts.join(', ')})`,
    archive.error
      ? `; archive: ${clipText(toText(archive.error), 80)}`
      : archive.searched === false && '; archive not searched',
  ]
    .filter(Boolean)
    .join('');
}

type ListedResults = { name: string; status?: string; args: JsonRecord; result: JsonRecord; list: unknown[] };

function formatResultList({ name, status, args, result, list }: ListedResults): string {
  const query = toText(result.query || args.query || args.q || '');
  const header = `[Tool: ${name}] ${status || 'success'}${query && ` — query "${clipText(query, 120)}"`}; ${summarizeSearchTotals(result, list)}; tool output, not user statements:`;
  const lines = fitLines(
    header,
    list.filter(hitText).map((item, index) => {
      return `  ${index + 1}. ${hitHeader(recordOf(item))}"${clipText(hitText(item), ITEM_LENGTH)}"`;
    }),
  );
  const total = numberIn(result.totalMatches) ?? numberIn(result.total) ?? list.length;
  const rest = total - lines.length;
  return [header, ...lines, ...(rest > 0 ? [`  (+${rest} more not shown — ${rerunHint(name)})`] : [])].join(
    '\n',
  );
}

function findResultList(result: JsonRecord): unknown[] | undefined {
  const lists = RESULT_LIST_KEYS.map((key) => result[key]);
  return lists.find((list): list is unknown[] => Array.isArray(list) && list.some(hitText));
}

/** Some routes hand on results and arguments as JSON text. */
function parseJsonLike(value: unknown): unknown {
  return typeof value === 'string' && !/^\s*[{[]/.test(value) ? value : parseMaybeJson(value);
}

function numberIn(value: unknown): number | undefined {
  return typeof value === 'number' ? value : undefined;
}
