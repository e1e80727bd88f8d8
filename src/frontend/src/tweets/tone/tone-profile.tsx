import type { ReactNode } from 'react';
import type { ToneProfileRecord } from '../../../../shared/tweet-drafts.js';
import { formatAgo } from '../../lib/format-times.js';
import { Card } from '../../lib/ui/card.js';
import { KeyValues } from '../../lib/ui/key-values.js';

const TONES = {
  accent: 'border-sun/40 bg-sun/10 text-ink',
  muted: 'border-line text-ink-faint line-through',
  plain: 'border-line-strong text-ink-soft',
};

/** How the user writes, as a model has read it from their tweets. */
export function ToneProfile({ record, children }: { record: ToneProfileRecord; children: ReactNode }) {
  const { profile, model, sampleSize, totalOriginalsAvailable } = record;
  const { vocabulary = {} } = profile;
  return (
    <Card
      title="How you write"
      description={
        <>
          Read {formatAgo(record.analyzedAt)} from {sampleSize} of {totalOriginalsAvailable} tweets
          {describePeriod(record)}
          {model && ` · ${model}`}
        </>
      }
      actions={children}
    >
      <div className="flex flex-col gap-5">
        {profile.summary && <p className="text-ink-soft">{profile.summary}</p>}
        <KeyValues
          entries={[
            { label: 'Formality', value: profile.formality || '—' },
            { label: 'Person', value: profile.person || '—' },
            { label: 'Sentences', value: profile.sentence_style || '—' },
          ]}
        />
        <ChipRow label="Tone" chips={profile.tone_descriptors} tone="accent" />
        <ChipRow label="Phrases of yours" chips={vocabulary.distinctive_phrases} tone="accent" />
        <ChipRow label="Common words" chips={vocabulary.common_words} />
        <ChipRow label="You avoid" chips={vocabulary.avoid} tone="muted" />
        <ChipRow label="Structure" chips={profile.structural_patterns} />
        <ChipRow label="Notable" chips={profile.notable_characteristics} />
      </div>
    </Card>
  );
}

type ChipRowProps = { label: string; chips?: string[]; tone?: keyof typeof TONES };

function ChipRow({ label, chips = [], tone = 'plain' }: ChipRowProps) {
  if (chips.length === 0) return null;
  return (
    <section aria-label={label}>
      <h3 className="mb-1.5 text-ink-faint text-xs">{label}</h3>
      <ul className="flex flex-wrap gap-1.5">
        {[...new Set(chips)].map((chip) => (
          <li key={chip} className={`rounded-full border px-2.5 text-xs leading-6 ${TONES[tone]}`}>
            {chip}
          </li>
        ))}
      </ul>
    </section>
  );
}

function describePeriod({ samplePeriod }: ToneProfileRecord): string {
  if (!samplePeriod) return '';
  const monthOf = (time: string) =>
    new Date(time).toLocaleDateString(undefined, { month: 'short', year: 'numeric' });
  return `, ${monthOf(samplePeriod.oldest)} – ${monthOf(samplePeriod.newest)}`;
}
