import type { FactCheckFinding } from '../../../../shared/writing-steps.js';
import { classNames } from '../../lib/class-names.js';
import { Badge } from '../../lib/ui/badge.js';

const LOOKS = {
  contradicted: { tone: 'bad', fix: 'text-bad' },
  doubtful: { tone: 'sun', fix: 'text-sun' },
  confirmed: { tone: 'good', fix: 'text-sun' },
} as const;

/** One claim of the draft, checked against the sources or against the web. */
export function ClaimRow({ finding, lane }: { finding: FactCheckFinding; lane: 'source' | 'web' }) {
  const { claim, status, evidence, suggestedFix } = finding;
  const { label, look } = readStatus(status, lane);
  const { tone, fix } = LOOKS[look];
  const isNote = status === 'source-supported' || status === 'web-verified';
  return (
    <li className="flex flex-col gap-1 border-line border-b py-2.5 text-sm last:border-b-0">
      <div className="flex items-start gap-2.5">
        <Badge tone={tone}>{label}</Badge>
        <p className="min-w-0 break-words">"{claim}"</p>
      </div>
      {evidence && (
        <p className="break-words text-ink-soft">
          <span className="text-ink-faint">Evidence:</span> {evidence}
        </p>
      )}
      {suggestedFix && (
        <p className={classNames('break-words', fix)}>
          <span className="font-medium">{isNote ? 'Suggested note:' : 'Suggested fix:'}</span> {suggestedFix}
        </p>
      )}
    </li>
  );
}

function readStatus(status: string, lane: 'source' | 'web'): { label: string; look: keyof typeof LOOKS } {
  if (status === `${lane}-contradicted`) return { label: 'CONTRADICTED', look: 'contradicted' };
  if (status === 'source-silent' && lane === 'source') return { label: 'SILENT', look: 'doubtful' };
  if (status === 'web-inconclusive' && lane === 'web') return { label: 'INCONCLUSIVE', look: 'doubtful' };
  if (/^(source-)?supported$|^(web-)?verified$/i.test(status))
    return { label: lane === 'web' ? 'VERIFIED' : 'SUPPORTED', look: 'confirmed' };
  // Models also answer in words of their own, such as "unsupported". Those confirm nothing.
  return { label: String(status || 'unclear').toUpperCase(), look: 'doubtful' };
}
