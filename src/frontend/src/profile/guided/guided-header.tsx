import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { ProgressBar } from '#lib/ui/progress-bar.js';
import type { GuidedMode } from './guided-profile-questionnaire.js';

type GuidedHeaderProps = {
  mode: GuidedMode;
  index: number;
  count: number;
  isPrefilled: boolean;
  onToggle: () => void;
};

export function GuidedHeader({ mode, index, count, isPrefilled, onToggle }: GuidedHeaderProps) {
  const percent = mode === 'review' ? 100 : count && Math.round(((index + 1) / count) * 100);
  return (
    <header className="sticky top-0 z-10 bg-ground">
      <ProgressBar label="Answered" percent={percent} />
      <div className="flex h-14 items-center gap-3 px-8">
        <p className="text-ink-soft text-sm tabular-nums">
          {mode === 'review' ? 'Review' : `${count && index + 1} of ${count}`}
        </p>
        {isPrefilled && mode === 'typeform' && <Badge tone="info">Pre-filled from profile</Badge>}
        <Button
          look="quiet"
          className="ml-auto"
          title={mode === 'grid' ? 'Back to guided' : 'View all fields'}
          onClick={onToggle}
        >
          {mode === 'grid' ? 'Guided' : 'View All'}
        </Button>
      </div>
    </header>
  );
}
