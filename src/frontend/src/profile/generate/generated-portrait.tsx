import type { GeneratedSummary } from '../../../../shared/profile.js';
import { TextBox } from '../text-box.js';
import { SummaryActions } from './summary-actions.js';

type GeneratedPortraitProps = {
  generated: GeneratedSummary;
  isPromoted: boolean;
  onSaved: (isPromoted: boolean) => void;
};

export function GeneratedPortrait({ generated, isPromoted, onSaved }: GeneratedPortraitProps) {
  const { summary, extraSourcesUsed } = generated;
  const extras = (['keystones', 'timeline'] as const).filter((source) => extraSourcesUsed[source]);
  return (
    <div className="flex flex-col gap-3">
      <TextBox label="Generated profile" text={summary} />
      {extras.length > 0 && <p className="text-ink-faint text-sm">Extra sources used: {extras.join(', ')}</p>}
      <p className={isPromoted ? 'text-good text-sm' : 'text-sm text-sun'}>
        {isPromoted
          ? '✓ Saved — your identity and canonical profile are up to date. "Save as Identity" is only needed to re-save.'
          : '⚠ Automatic save failed — this generated profile is NOT saved yet. Press "Save as Identity" to save it.'}
      </p>
      <div className="flex gap-2">
        <SummaryActions summary={summary} onSaved={onSaved} />
      </div>
    </div>
  );
}
