/*
 * Shows what finalizing a draft has produced. The finalized text can be swapped into the editor or
 * viewed as a comparison, both through the shared steps object. The other results, such as the
 * summary, the questions and the schemas, stay in the panel as blocks with a copy button. Each
 * block is drawn only if its part is there, so a partial output still gives a usable panel.
 */
import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { Notice } from '#lib/ui/notice.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { FinalizeOutput } from '#shared/writing/writing-steps.js';
import { proposeFinalDraft } from '../compare/proposals.js';
import { usePiece } from '../state/use-writing.js';
import type { Steps } from '../steps/use-steps.js';
import { ResultPanel } from './result-panel.js';

type FinalizePanelProps = {
  output: FinalizeOutput;
  steps: Steps;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

/**
 * The open state belongs to the parent and passes through to ResultPanel in the rest props.
 */
export function FinalizePanel({ output, steps, ...folding }: FinalizePanelProps) {
  const { bulletSummary, faqs, metaDescription, schema, faqSchema } = output;
  // The proposal is built from the piece and not from the output prop. If there is none, the
  // button that shows the final draft in the text is left out.
  const proposal = proposeFinalDraft(usePiece());
  // Compares with the one mark all steps share, so another action that sets the mark makes the
  // button available again.
  const isApplied = steps.mark === 'final';
  // The optional chaining lets the lists be missing: undefined > 0 is false, just as for an empty
  // list. The result decides whether the assessment is preceded by the line that points to the
  // blocks below.
  const hasMore = bulletSummary?.length > 0 || faqs?.length > 0 || metaDescription || schema || faqSchema;
  // The time of finalizing is preferred, with the time of the run as the fallback. If both are
  // missing, the panel shows no time.
  const time = output.finalizedAt ?? output.ranAt;
  return (
    <ResultPanel
      title="Finalize Output"
      outdatedBy={steps.outdated.has('finalize') && 'Finalize'}
      facts={time && formatMoment(time)}
      actions={
        <>
          <Button
            size="small"
            disabled={isApplied}
            title="Swap the finalized draft into the editor (with meta description + schemas remaining in this panel for copy)."
            onClick={() => void steps.applyFinalDraft()}
          >
            {isApplied ? 'Applied ✓' : 'Apply Final Draft'}
          </Button>
          {proposal && (
            <Button size="small" onClick={() => steps.comparison.show(proposal)}>
              See it in the text
            </Button>
          )}
        </>
      }
      {...folding}
    >
      {output.finalDraftFallback && (
        <Notice tone="warning">
          The model didn't return a finalized body — falling back to your current draft. The bullet summary
          and FAQ section below were composed deterministically and can be applied. Re-run Finalize to try
          again if you want a model-cleaned body.
        </Notice>
      )}
      {output.note && <Notice tone="warning">{output.note}</Notice>}
      {output.assessment && (
        <div className="text-sm">
          {hasMore && <p className="text-ink-soft">What a publication needs beside the text is below.</p>}
          <p className="text-ink-faint text-xs">{output.assessment}</p>
        </div>
      )}
      {bulletSummary?.length > 0 && (
        <Block
          title={`Bullet Summary (${bulletSummary.length})`}
          copy={bulletSummary.map((bullet) => `• ${bullet}`).join('\n')}
        >
          <ul className="list-disc space-y-1 pl-5">
            {bulletSummary.map((bullet) => (
              <li key={bullet}>{bullet}</li>
            ))}
          </ul>
        </Block>
      )}
      {faqs?.length > 0 && (
        <Block
          title={`FAQs (${faqs.length})`}
          copy={faqs.map(({ question, answer }) => `**${question}**\n${answer}`).join('\n\n')}
        >
          <dl className="space-y-3">
            {faqs.map(({ question, answer }) => (
              <div key={question}>
                <dt className="font-medium text-ink">{question}</dt>
                <dd>{answer}</dd>
              </div>
            ))}
          </dl>
        </Block>
      )}
      {metaDescription && (
        <Block title={`Meta Description (${metaDescription.length} chars)`} copy={metaDescription}>
          <p>{metaDescription}</p>
        </Block>
      )}
      {schema && <JsonBlock title="Article Schema (JSON-LD)" json={schema} />}
      {faqSchema && <JsonBlock title="FAQ Schema (JSON-LD)" json={faqSchema} />}
      <p className="text-ink-faint text-xs">
        Click Apply Final Draft to swap the finalized version into the editor. Until you do, the editor still
        shows the pre-finalize draft.
      </p>
    </ResultPanel>
  );
}

/**
 * A titled section with a copy button. The copied text is passed apart from the children because
 * the two may differ: the questions are copied with ** around them but drawn as a definition list.
 */
function Block({
  title,
  copy,
  copyLabel = 'Copy',
  children,
}: {
  title: string;
  copy: string;
  copyLabel?: string;
  /**
   * Purely for display. A change here does not alter what is copied, so both have to be kept in
   * step by the caller.
   */
  children: ReactNode;
}) {
  return (
    <Captioned title={title} actions={<CopyButton text={copy} label={copyLabel} copiedLabel="Copied!" />}>
      <div className="break-words text-ink-soft text-sm">{children}</div>
    </Captioned>
  );
}

function JsonBlock({ title, json }: { title: string; json: Record<string, unknown> }) {
  // One string serves both the view and the copy button, so what is copied is exactly what is
  // seen. The indent of two spaces keeps it readable in the scrolling box.
  const text = JSON.stringify(json, null, 2);
  return (
    <Block title={title} copy={text} copyLabel="Copy JSON">
      <pre className="max-h-48 overflow-auto rounded-md border border-line bg-ground p-3 font-mono text-xs">
        {text}
      </pre>
    </Block>
  );
}
