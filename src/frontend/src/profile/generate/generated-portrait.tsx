import { Copy } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import type { GeneratedSummary } from '#shared/profile/profile.js';
import { copySummary } from '../copy-with-notice.js';
import { TextBox } from '../text-box.js';
import { SaveIdentityButton } from './save-identity-button.js';

type GeneratedPortraitProps = {
  generated: GeneratedSummary;
  onSaved: (isPromoted: boolean) => void;
};

/** What a model has written, and whether the profile has taken it up. */
export function GeneratedPortrait({ generated, onSaved }: GeneratedPortraitProps) {
  const { summary, extraSourcesUsed, canonicalPromotion } = generated;
  const extras = (['keystones', 'timeline'] as const).filter((source) => extraSourcesUsed[source]);
  const { promoted } = canonicalPromotion;
  return (
    <section aria-label="Generated Context Profile" className="flex w-full flex-col gap-3">
      <TextBox label="Generated profile" text={summary} />
      {extras.length > 0 && <p className="text-ink-faint text-sm">Extra sources used: {extras.join(', ')}</p>}
      <p className={promoted ? 'text-good text-sm' : 'text-sm text-sun'}>
        {promoted
          ? '✓ Saved — your identity and canonical profile are up to date. "Save as Identity" is only needed to re-save.'
          : '⚠ Automatic save failed — this generated profile is NOT saved yet. Press "Save as Identity" to save it.'}
      </p>
      <div className="flex flex-wrap gap-2">
        <Button size="small" onClick={() => void copySummary(summary)}>
          <Copy /> Copy to Clipboard
        </Button>
        {/* Where the profile has taken it up already, nobody needs to press it. */}
        <SaveIdentityButton
          look={promoted ? 'quiet' : 'primary'}
          size="small"
          summary={summary}
          onSaved={onSaved}
        />
      </div>
    </section>
  );
}
