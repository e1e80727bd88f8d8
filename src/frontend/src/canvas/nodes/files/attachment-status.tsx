import { ownValue } from '#shared/values/unknown-values.js';

const TONES: Record<string, string> = { attached: 'text-good', loading: 'text-sun', error: 'text-bad' };

type AttachmentStatusProps = {
  status?: string;
  /** What the states mean for this kind of node; the others are told by their colour alone. */
  texts: Readonly<Record<string, string>>;
};

/** Whether models can get what a node holds. */
export function AttachmentStatus({ status = '', texts }: AttachmentStatusProps) {
  return (
    <p className="flex items-center gap-1.5 text-ink-soft text-xs">
      <span
        aria-hidden
        className={`size-2 shrink-0 rounded-full bg-current ${ownValue(TONES, status) ?? 'text-ink-faint'}`}
      />
      {ownValue(texts, status)}
    </p>
  );
}
