import { SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { ErrandProgress } from '#lib/ui/errand-progress.js';
import { NumberField } from '#lib/ui/number-field.js';
import { Select, type SelectOption } from '#lib/ui/select.js';
import type { ArchiveReviewRequest, AutoRestore } from '#shared/memory/dream-cycle.js';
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
  { value: 'off', label: 'Show it to me' },
  { value: 'score-gte-4', label: 'Restore what is surely good' },
  { value: 'score-gte-3', label: 'Restore whatever may be good' },
];

/** Asks a model again about a part of the archive, to find what should not be there. */
export function ArchiveReviewCard() {
  const { review, findings, ...changes } = useReview();
  const isScanning = review.isRunning;
  const [areOptionsShown, setAreOptionsShown] = useState(false);
  const [options, setOptions] = useState(DEFAULT_OPTIONS);
  const change = (changes: Partial<ArchiveReviewRequest>) => setOptions({ ...options, ...changes });

  return (
    <Card label="Find what was archived by mistake" className="flex flex-col gap-4">
      <div className="flex items-center gap-4">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold text-base">Is anything here that you would miss?</h2>
          <p className="mt-0.5 text-ink-faint text-sm">
            A model reads up to {options.limit} of them again and picks what it would keep.
          </p>
        </div>
        <IconButton
          label="What it looks at"
          size="small"
          aria-expanded={areOptionsShown}
          onClick={() => setAreOptionsShown(!areOptionsShown)}
        >
          <SlidersHorizontal />
        </IconButton>
        <Button look="primary" disabled={isScanning} onClick={() => void review.start(options)}>
          Look again
        </Button>
      </div>
      {areOptionsShown && (
        <div className="grid grid-cols-3 items-start gap-3">
          <Select
            label="Which ones"
            value={options.reason}
            options={REASONS}
            disabled={isScanning}
            onChange={(reason) => change({ reason })}
          />
          <NumberField
            label="How many"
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
      )}
      <ErrandProgress
        errand={review}
        title="A model is reading"
        detail="You can leave this screen; the result will be here."
      />
      {findings && !isScanning && <ReviewResult review={findings} {...changes} />}
    </Card>
  );
}
