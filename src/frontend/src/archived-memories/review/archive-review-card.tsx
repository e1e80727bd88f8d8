import { useState } from 'react';
import type { ArchiveReviewRequest, AutoRestore } from '../../../../shared/dream-cycle.js';
import { Button } from '../../lib/ui/button.js';
import { Disclosure } from '../../lib/ui/disclosure.js';
import { JobProgress } from '../../lib/ui/job-progress.js';
import { NumberField } from '../../lib/ui/number-field.js';
import { Select, type SelectOption } from '../../lib/ui/select.js';
import { describeReason } from '../archive-reasons.js';
import { ReviewResult } from './review-result.js';
import { useReview } from './use-review.js';

const DEFAULT_OPTIONS: ArchiveReviewRequest = {
  limit: 50,
  reason: 'llm_scored',
  batchSize: 20,
  autoRestore: 'off',
};

const REASONS: SelectOption[] = ['llm_scored', 'too_short', 'single_word', 'duplicate'].map((value) => ({
  value,
  label: describeReason(value).label,
}));

const AUTO_RESTORE: { value: AutoRestore; label: string }[] = [
  { value: 'off', label: 'Only show them' },
  { value: 'score-gte-4', label: 'Restore scores of 4 and 5' },
  { value: 'score-gte-3', label: 'Restore scores of 3 and more' },
];

/** Asks a model again about a part of the archive, to find what should not be there. */
export function ArchiveReviewCard() {
  const { review, findings, dropCandidates } = useReview();
  const isScanning = review.isRunning;
  const [wasToggled, setWasToggled] = useState<boolean | null>(null);
  const [options, setOptions] = useState(DEFAULT_OPTIONS);
  const change = (changes: Partial<ArchiveReviewRequest>) => setOptions({ ...options, ...changes });

  return (
    <Disclosure
      title="Find what was archived by mistake"
      description="A model looks at a sample again."
      isOpen={wasToggled ?? (isScanning || findings !== null)}
      onToggle={setWasToggled}
    >
      <div className="flex flex-col gap-4">
        <div className="grid grid-cols-3 items-start gap-3">
          <Select
            label="Archived as"
            value={options.reason}
            options={REASONS}
            disabled={isScanning}
            onChange={(reason) => change({ reason })}
          />
          <NumberField
            label="Sample size"
            range={{ min: 1, max: 2500 }}
            value={options.limit}
            disabled={isScanning}
            onCommit={(limit) => change({ limit })}
          />
          <Select
            label="What it would keep"
            value={options.autoRestore}
            options={AUTO_RESTORE}
            disabled={isScanning}
            onChange={(value) => change({ autoRestore: value as AutoRestore })}
          />
        </div>
        {isScanning ? (
          <JobProgress
            title="Looking through the sample"
            detail="You can leave this screen; the result will be here."
            onStop={() => void review.stop()}
            isStopping={review.isStopping}
          />
        ) : (
          <div className="flex items-center gap-3">
            <Button look="primary" onClick={() => void review.start(options)}>
              Scan
            </Button>
            <p className="text-ink-faint text-sm">
              Uses the model for background work, which may cost money. The sample is drawn by chance.
            </p>
          </div>
        )}
        {findings && <ReviewResult review={findings} dropCandidates={dropCandidates} />}
      </div>
    </Disclosure>
  );
}
