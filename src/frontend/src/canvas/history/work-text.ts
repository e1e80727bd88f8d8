import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { listOf, ownValue, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../graph/to-text.js';
import { readOptions } from '../nodes/work/decision/decision-data.js';
import { readInstructions } from '../nodes/work/handoff/handoff-data.js';
import { SUMMARY_LISTS } from '../nodes/work/summary/summary-data.js';

const WORK_TEXTS: Record<string, (data: NodeData) => string> = {
  decisionPoint(data) {
    if (data.status !== 'resolved') return '';
    const chosen = readOptions(data).find(({ id }) => id === data.selectedOption);
    const details = chosen?.description && ` (${chosen.description})`;
    const answer = chosen ? `${chosen.label}${details}` : textOf(data.customResponse);
    return answer && `### Decision: ${textOf(data.question)}\n\nThe user has decided: ${answer}`;
  },

  handoff(data) {
    const { title, status, notes, blockedReason } = data;
    const steps = readInstructions(data).map((step, index) => `${index + 1}. ${step}`);
    if (steps.length === 0) return '';
    const state = [
      status === 'completed' && 'All of this is done.',
      status === 'blocked' && `Something is in the way: ${textOf(blockedReason)}`,
      textOf(notes),
    ];
    return [`### Handoff: ${textOf(title)}`, steps.join('\n'), ...state].filter(Boolean).join('\n\n');
  },

  sessionSummary(data) {
    const lists = SUMMARY_LISTS.map(({ field, label }) => {
      const items = listOf(data[field]).map((item) => `- ${toText(item)}`);
      return items.length > 0 && [`**${label}:**`, ...items].join('\n');
    });
    const told = [textOf(data.summary).trim(), ...lists].filter(Boolean);
    return told.length > 0 ? [`### ${textOf(data.title) || 'Session Summary'}`, ...told].join('\n\n') : '';
  },
};

/** What has been decided, handed over and summed up on the way to a message. Empty for all other nodes, and until then. */
export function describeWork({ type = '', data }: CanvasNode): string {
  return ownValue(WORK_TEXTS, type)?.(data) ?? '';
}
