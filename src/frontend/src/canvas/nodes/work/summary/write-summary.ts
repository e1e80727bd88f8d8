import type { MemoAnswer } from '#shared/memory/memos.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { readItems, readSections } from '../recap/read-recap.js';
import type { Recap } from '../recap/use-recap.js';
import { SUMMARY_LISTS } from './summary-data.js';

const TASK = `You write the recap of a working session between a user and AI models, for the user to return to later. Keep to what was really said and done, with names, numbers and paths as they stand there.

Answer in Markdown with exactly these headings, and leave out what there is nothing for:
## Summary
One short paragraph.
## Decisions
## Files Changed
Only paths, one in each line.
## Open Questions
## Next Steps
Below all but the first, a list with a dash before each item.`;

/** Sums up the session that a node belongs to. */
export const SUMMARY: Recap = { task: TASK, feature: 'session-summary', take: takeSummary };

function takeSummary(canvas: CanvasOps, nodeId: string, { memo, model }: MemoAnswer): void {
  const sections = readSections(memo);
  const lists = SUMMARY_LISTS.map(({ field, label }) => [
    field,
    readItems(sections.get(label.toLowerCase())),
  ]);
  canvas.updateNodeData(nodeId, {
    // Some models keep to no form. Their text is worth reading all the same.
    summary: (sections.get('summary') ?? memo).trim(),
    ...Object.fromEntries(lists),
    generatedAt: new Date().toISOString(),
    generatedBy: model,
  });
}
