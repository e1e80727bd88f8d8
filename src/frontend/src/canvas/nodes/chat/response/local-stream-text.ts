import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

const RECORD_TYPES: ReadonlySet<unknown> = new Set([
  'assistantText',
  'tool-start',
  'tool-progress',
  'tool-result',
  'result_start',
  'result_end',
  'log',
  'done',
  'error',
]);

const TOOL_TYPES: ReadonlySet<unknown> = new Set(['tool-start', 'tool-progress', 'tool-result']);

/** The answer within `content`, which can also hold the raw records of a local model's stream. */
export function extractLocalDisplayText(content: string): string {
  const lines = content.split('\n').filter((line) => line.trim());
  if (!RECORD_TYPES.has(readRecord(lines[0] ?? '')?.type)) return content;
  const pieces: string[] = [];
  let isInResult = false;
  for (const line of lines) {
    const { type, text, data } = readRecord(line) ?? {};
    if (type === 'result_start') isInResult = true;
    if (type === 'result_end') isInResult = false;
    if (type === 'assistantText' && typeof text === 'string') pieces.push(text);
    if (type === 'log' && isInResult && typeof data === 'string') pieces.push(data);
  }
  return pieces.join('\n').trim() || content;
}

/** The raw records without those of tools, which have nodes of their own. */
export function filterLocalLogs(logs: string): string {
  return logs
    .split('\n')
    .filter((line) => line.trim() && !TOOL_TYPES.has(readRecord(line)?.type))
    .join('\n');
}

function readRecord(line: string): JsonRecord | null {
  if (!line.trimStart().startsWith('{')) return null;
  try {
    const record: unknown = JSON.parse(line);
    return isRecord(record) ? record : null;
  } catch {
    return null;
  }
}
