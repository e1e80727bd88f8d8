import { countOf } from '#lib/words/count-of.js';
import type { MemoryInspection, RequestInspection } from '#shared/chat/payload-inspection.js';
import { fitText } from '#shared/texts/cut-text.js';

const LONGEST_MODEL = 28;

type Halves = { memory: Partial<MemoryInspection> | null; request: Partial<RequestInspection> | null };

export function payloadSummaryLine(inspection: Halves | null): string {
  const { memory, request } = inspection ?? {};
  if (!memory && !request) return 'No payload captured yet';
  const { model, toolCount, messagesCount, streaming } = request ?? {};
  const tokens = memory?.totalTokenEstimate ?? 0;
  const parts = [
    model && fitText(model, LONGEST_MODEL, '...'),
    tokens > 0 && `~${tokens.toLocaleString()} ctx tokens`,
    toolCount !== undefined && countOf(toolCount, 'tool'),
    messagesCount !== undefined && countOf(messagesCount, 'message'),
    streaming && 'streaming',
  ];
  return parts.filter(Boolean).join('  |  ') || 'Payload captured';
}
