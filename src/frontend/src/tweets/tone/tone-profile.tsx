/*
 * Lays out a stored tone profile as a card: when and from how many tweets it was read, a summary,
 * three labelled facts and rows of chips. The inner `profile` is written by a model and may have
 * any form, so its fields pass through `textOf`, `recordOf` or `ChipRow` before they are shown.
 * What is missing becomes a dash or leaves no trace. The children become the card's actions, so
 * the buttons and their work stay with the parent.
 */
import type { ReactNode } from 'react';
import { Card } from '#lib/ui/card.js';
import { KeyValues } from '#lib/ui/key-values.js';
import { countOf } from '#lib/words/count-of.js';
import { formatAgo, formatShortMonth } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ToneProfileRecord } from '#shared/writing/tweet-drafts.js';

/**
 * The keys are also the values that `tone` of a `ChipRow` may take, so a new look needs only a new
 * entry here.
 */
const TONES = {
  accent: 'border-sun/40 bg-sun/10 text-ink',
  muted: 'border-line text-ink-faint line-through',
  plain: 'border-line-strong text-ink-soft',
};

/** How the user writes, as a model has read it from their tweets. */
export function ToneProfile({ record, children }: { record: ToneProfileRecord; children: ReactNode }) {
  const { profile, model, sampleSize, totalOriginalsAvailable } = record;
  // The model may give null here. The rows below can still read their fields and then find nothing
  // to show.
  const vocabulary = recordOf(profile.vocabulary);
  return (
    <Card
      title="How you write"
      description={
        <>
          Read {formatAgo(record.analyzedAt)} from {sampleSize} of{' '}
          {countOf(totalOriginalsAvailable ?? 0, 'tweet')}
          {describePeriod(record)}
          {model && ` · ${nameModel(model)}`}
        </>
      }
      actions={children}
    >
      <div className="flex flex-col gap-5">
        {textOf(profile.summary) && <p className="text-ink-soft">{textOf(profile.summary)}</p>}
        <KeyValues
          entries={[
            { label: 'Formality', value: textOf(profile.formality) || '—' },
            { label: 'Person', value: textOf(profile.person) || '—' },
            { label: 'Sentences', value: textOf(profile.sentence_style) || '—' },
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

type ChipRowProps = { label: string; chips: unknown; tone?: keyof typeof TONES };

/**
 * Takes a list, a single text or nothing: 'wry' becomes ['wry'], and ['dry', 'wry'] stays as it
 * is. The set drops repeated texts, which would otherwise clash as React keys.
 */
function ChipRow({ label, chips, tone = 'plain' }: ChipRowProps) {
  // Models write a single text where a list is expected.
  const texts = new Set([chips].flat().map(textOf).filter(Boolean));
  // Without this, a bare heading would stand for every field that the model left out.
  if (texts.size === 0) return null;
  return (
    <section aria-label={label}>
      <h3 className="mb-1.5 text-ink-faint text-xs">{label}</h3>
      <ul className="flex flex-wrap gap-1.5">
        {[...texts].map((chip) => (
          <li key={chip} className={`rounded-full border px-2.5 text-xs leading-6 ${TONES[tone]}`}>
            {chip}
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Brings its own comma, because the caller puts it straight behind the count of tweets. Without a
 * period the sentence simply ends there.
 */
function describePeriod({ samplePeriod }: ToneProfileRecord): string {
  if (!samplePeriod) return '';
  return `, ${formatShortMonth(samplePeriod.oldest)} – ${formatShortMonth(samplePeriod.newest)}`;
}
