/*
 * The small building blocks from which a voice is displayed: a captioned card, a titled section,
 * chips and bullets. They hold no state and expect values already turned into text. Chips and
 * bullets take each item as its own key, so callers must pass lists without duplicates.
 */
import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';

const CAPTION = 'mb-1.5 font-medium text-ink-faint text-xs uppercase tracking-wide';

/**
 * An empty value shows a dash, so the card keeps its place.
 */
export function ProfileFieldCard({ label, value }: { label: string; value: string }) {
  return (
    <div className="min-w-0 rounded-md border border-line px-3 py-2">
      <p className={CAPTION}>{label}</p>
      <p className="break-words text-sm">{value || <em className="text-ink-faint">—</em>}</p>
    </div>
  );
}

export function ViewerSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className={CAPTION}>{title}</h3>
      {children}
    </section>
  );
}

/**
 * The tone is required here, while Chips alone falls back to neutral.
 */
type ChipListProps = { label: string; items: string[]; tone: 'neutral' | 'muted' };

/** Muted ones are what the voice avoids. */
export function ChipList({ label, items, tone }: ChipListProps) {
  return (
    <div>
      <p className="mb-1 text-ink-faint text-xs">{label}</p>
      <Chips items={items} tone={tone} />
    </div>
  );
}

/**
 * Muted chips are struck through as well as paler, so the difference does not rest on colour
 * alone.
 */
export function Chips({
  items,
  tone = 'neutral',
}: Pick<ChipListProps, 'items'> & { tone?: 'neutral' | 'muted' }) {
  return (
    <ul className="flex flex-wrap gap-1.5">
      {items.map((item) => (
        <li
          key={item}
          className={classNames(
            'rounded-md border px-2 py-0.5 text-sm',
            tone === 'muted' ? 'border-line text-ink-faint line-through' : 'border-line-strong text-ink-soft',
          )}
        >
          {item}
        </li>
      ))}
    </ul>
  );
}

/**
 * An empty list would still give an empty ul, so callers check the length first.
 */
export function Bullets({ items }: { items: string[] }) {
  return (
    <ul className="list-disc space-y-1 pl-5 text-ink-soft text-sm">
      {items.map((item) => (
        <li key={item}>{item}</li>
      ))}
    </ul>
  );
}
