/*
 * Shows on how many pieces of evidence an entry rests, as a small chip whose tooltip lists them
 * one to a line. Without evidence it renders nothing.
 */
import type { IkigaiEvidence } from '../../../shared/ikigai.js';
import { ownValue } from '../../../shared/unknown-values.js';
import { Tooltip } from '../lib/ui/tooltip.js';

const EVIDENCE_KIND_LABELS: Record<string, string> = {
  keystone: 'Keystone',
  timeline: 'Timeline',
  notebook: 'Note',
};

/** How many of the user's own words an entry rests on, and which. */
export function ReceiptsChip({ evidence }: { evidence: IkigaiEvidence[] }) {
  if (evidence.length === 0) return null;
  // A keystone labelled "Repairs old boats" becomes "Keystone: Repairs old boats"; a kind without
  // a label here is called "Source".
  const receipts = evidence.map(
    ({ kind, label }) => `${ownValue(EVIDENCE_KIND_LABELS, kind) ?? 'Source'}: ${label}`,
  );
  return (
    <Tooltip text={receipts.join('\n')}>
      <button
        type="button"
        className="inline-flex shrink-0 cursor-help items-center rounded-full border border-line-strong px-1.5 text-ink-faint text-xs leading-4"
      >
        ⚲ {evidence.length}
      </button>
    </Tooltip>
  );
}
