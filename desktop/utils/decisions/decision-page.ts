import { randomLetters } from '../lumora-tools/random-letters.js';

export type Decision = {
  topic: string;
  choice: string;
  rationale: string;
  alternatives?: string;
  context?: string;
  projectId?: string;
  /** Who logged it, such as `user` or `mcp-agent`. */
  source: string;
  /** For the note that an AI wrote this; missing where the user did. */
  recordedBy?: string;
};

/** Decisions are pages of this domain of the notebook. */
export const DECISIONS_DOMAIN = 'Decisions';

/** A decision as a page of the notebook. The log finds its entries again by the lines at the top. */
export function writeDecisionPage(decision: Decision, nowMs: number) {
  const { choice, rationale, alternatives, context, source, recordedBy } = decision;
  const topic = toLine(decision.topic);
  const projectId = toLine(decision.projectId ?? '');
  const decisionId = `dec_${nowMs.toString(36)}_${randomLetters(4)}`;
  const timestamp = new Date(nowMs).toISOString();
  const content = [
    '---',
    `decisionId: ${decisionId}`,
    `topic: ${topic}`,
    ...(projectId ? [`projectId: ${projectId}`] : []),
    `timestamp: ${timestamp}`,
    `source: ${source}`,
    '---',
    '',
    `# Decision: ${topic}`,
    '',
    ...(recordedBy
      ? [
          `> _**AI-logged decision** — recorded by an ${recordedBy}. The choice and rationale below reflect the AI's reasoning, not yours. Edit or delete freely if you disagree._`,
          '',
        ]
      : []),
    '## Choice',
    choice,
    '',
    '## Rationale',
    rationale,
    ...(alternatives ? ['', '## Alternatives Considered', alternatives] : []),
    ...(context ? ['', '## Context', context] : []),
  ].join('\n');
  const title = `Decision: ${topic} (${timestamp.slice(0, 'YYYY-MM-DD'.length)})`;
  return { decisionId, topic, timestamp, title, content };
}

/** A line break would let a value pass for a line of its own, such as another source. */
function toLine(value: string): string {
  return value.replaceAll(/\s+/g, ' ').trim();
}
