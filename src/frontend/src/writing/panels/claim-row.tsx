/*
 * Draws one checked claim with a badge for its verdict, its evidence and a suggested correction.
 * The raw status passes through readStatus, which gives the badge text and the key for the
 * colours. The same text then looks up a short explanation for the lane. Pressing the claim first
 * brings the draft into view and then shows the passage in the editor.
 */
import { flushSync } from 'react-dom';
import { Badge } from '#lib/ui/badge.js';
import type { FactCheckFinding } from '#shared/writing/writing-steps.js';
import { useWriting } from '../state/use-writing.js';
import { showPassage } from './show-passage.js';

type Lane = 'source' | 'web';

const LOOKS = {
  contradicted: { tone: 'bad', fix: 'text-bad' },
  doubtful: { tone: 'sun', fix: 'text-sun' },
  confirmed: { tone: 'good', fix: 'text-sun' },
} as const;

/**
 * Keyed by the labels readStatus returns. An empty string means that the badge needs no
 * explanation.
 */
const MEANINGS = {
  source: { CONTRADICTED: 'your sources say otherwise', SILENT: 'not in your sources', SUPPORTED: '' },
  web: {
    CONTRADICTED: 'the web says otherwise',
    INCONCLUSIVE: 'neither confirmed nor refuted',
    VERIFIED: '',
  },
} as const satisfies Record<Lane, Record<string, string>>;

type ClaimRowProps = { finding: FactCheckFinding; lane: Lane; onShowText: () => void };

/** One claim of the draft, checked against the sources or against the web. A press on it leads to its place. */
export function ClaimRow({ finding, lane, onShowText }: ClaimRowProps) {
  const { editor } = useWriting();
  const { claim, status, evidence, suggestedFix } = finding;
  const { label, look } = readStatus(status, lane);
  const { tone, fix } = LOOKS[look];
  const isNote = status === 'source-supported' || status === 'web-verified';
  // The cast is needed because a label may be free text from a model. Such a label finds no
  // meaning here, and the badge then stands alone.
  const meaning = (MEANINGS[lane] as Record<string, string>)[label];
  return (
    <li className="flex flex-col items-start gap-1.5 break-words border-line border-b py-3 text-sm last:border-b-0">
      <p className="flex flex-wrap items-center gap-x-2 text-ink-faint text-xs">
        <Badge tone={tone}>{label}</Badge> {meaning}
      </p>
      <button
        type="button"
        title="Show it in the text"
        className="rounded-sm text-left underline decoration-line-strong underline-offset-4 hover:decoration-ink"
        onClick={() => {
          // What is out of sight cannot be selected.
          flushSync(onShowText);
          // React would otherwise put off the update from onShowText until this handler has ended,
          // and the passage would be looked for while the text is still hidden. That is why this
          // call has to come after flushSync.
          showPassage(editor.getHandle()?.editor, claim);
        }}
      >
        "{claim}"
      </button>
      {evidence && (
        <p className="text-ink-soft">
          <span className="text-ink-faint">Evidence:</span> {evidence}
        </p>
      )}
      {suggestedFix && (
        <p className={fix}>
          <span className="font-medium">{isNote ? 'Suggested note:' : 'Suggested fix:'}</span> {suggestedFix}
        </p>
      )}
    </li>
  );
}

/**
 * The order runs from the exact statuses of the lane to the looser pattern, and whatever is left
 * becomes doubtful. An empty status ends up as "UNCLEAR".
 */
function readStatus(status: string, lane: Lane): { label: string; look: keyof typeof LOOKS } {
  if (status === `${lane}-contradicted`) return { label: 'CONTRADICTED', look: 'contradicted' };
  if (status === 'source-silent' && lane === 'source') return { label: 'SILENT', look: 'doubtful' };
  if (status === 'web-inconclusive' && lane === 'web') return { label: 'INCONCLUSIVE', look: 'doubtful' };
  // The anchors matter: without them "unsupported" would match "supported" and be shown as
  // confirmed. The prefix is optional and case is ignored, so "Verified" passes as well as
  // "web-verified". The label follows the lane, not the word that matched.
  if (/^(source-)?supported$|^(web-)?verified$/i.test(status))
    return { label: lane === 'web' ? 'VERIFIED' : 'SUPPORTED', look: 'confirmed' };
  // Models also answer in words of their own, such as "unsupported". Those confirm nothing.
  return { label: String(status || 'unclear').toUpperCase(), look: 'doubtful' };
}
