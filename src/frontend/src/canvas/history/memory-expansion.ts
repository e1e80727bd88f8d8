import { dayOf } from '#shared/values/local-day.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { clipText, fitLines, hitHeader, hitText, ITEM_LENGTH, rerunHint } from './tool-result-items.js';

/** One memory that a tool has read: the record itself, or the exchange that it stands in. */
export function formatMemoryExpansion(toolName: string, status = 'success', record: JsonRecord): string {
  const source = recordOf(record.source);
  const origin = hitHeader({
    id: record.id,
    timestamp: record.recordedAt || record.timestamp,
    type: record.kind || record.type,
  });
  const header = [
    `[Tool: ${toolName}] ${status} — ${origin}`,
    source.status && `source ${source.status}`,
    record.kind === 'summary' && ' (derived record, not a transcript)',
    '; tool output, not user statements:',
  ]
    .filter(Boolean)
    .join('');
  const body = Array.isArray(record.exchange)
    ? describeExchange(toolName, header, record.exchange, record)
    : describeRecord(toolName, textOf(record.content));
  return [header, ...body].join('\n');
}

function describeRecord(toolName: string, content: string): string[] {
  if (!content.trim()) return [];
  const clipped =
    content.length > ITEM_LENGTH
      ? ` (clipped; ${content.length} chars in full — ${rerunHint(toolName)})`
      : '';
  return [`  record: "${clipText(content, ITEM_LENGTH)}"${clipped}`];
}

function describeExchange(
  toolName: string,
  header: string,
  exchange: unknown[],
  record: JsonRecord,
): string[] {
  const source = recordOf(record.source);
  if (exchange.length === 0 && source.status === 'unresolved') {
    return [`  (no original exchange could be linked: ${clipText(textOf(source.reason), 160)})`];
  }
  const messages = exchange.map(recordOf).filter(hitText);
  const lines = fitLines(header, messages.map(describeMessage));
  const omitted = recordOf(record.omitted);
  const notes = [
    [messages.length - lines.length, 'more message(s) in this expansion not shown'],
    [Number(omitted.before), 'earlier turn(s) not fetched'],
    [Number(omitted.after), 'later turn(s) not fetched'],
  ].flatMap(([count, what]) => (Number(count) > 0 ? [`${count} ${what}`] : []));
  return notes.length > 0 ? [...lines, `  (${notes.join('; ')} — ${rerunHint(toolName)})`] : lines;
}

function describeMessage(message: JsonRecord, index: number): string {
  const day = dayOf(message.timestamp || message.createdAt || message.date) || 'undated';
  const id = message.id ? ` [${message.id}]` : '';
  const text = clipText(textOf(message.text) || hitText(message), ITEM_LENGTH);
  return `  ${index + 1}. ${message.role || '?'} @ ${day}${id}: "${text}"${message.clipped ? ' (clipped)' : ''}`;
}
