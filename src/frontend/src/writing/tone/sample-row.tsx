/*
 * One entry in the numbered list of gathered samples: its source, label, length, page address if
 * it has one, and the beginning of its text. It keeps no state; removal is left to the caller.
 */
import { X } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { IconButton } from '#lib/ui/button.js';
import { shortenText } from '#shared/texts/cut-text.js';
import type { ToneSample } from './use-tone-editor.js';

/**
 * In characters. Only the preview is cut: the count in the row is that of the whole content, and
 * the styling further limits the preview to three lines.
 */
const PREVIEW_LENGTH = 200;

/**
 * The number is the place in the list, counted from one by the caller, so later rows move up after
 * a removal.
 */
type SampleRowProps = { sample: ToneSample; number: number; onRemove: () => void };

export function SampleRow({ sample, number, onRemove }: SampleRowProps) {
  const { source, label, content, sourceUrl } = sample;
  return (
    <li className="flex items-start gap-3 border-line border-b py-2.5 text-sm last:border-b-0">
      <span className="w-5 shrink-0 text-right text-ink-faint tabular-nums">{number}</span>
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2">
          <Badge>{source.toUpperCase()}</Badge>
          <span className="min-w-0 flex-1 truncate font-medium">{label}</span>
          <span className="shrink-0 text-ink-faint text-xs">{content.length.toLocaleString()} chars</span>
        </p>
        {sourceUrl && <p className="truncate text-ink-faint text-xs">{sourceUrl}</p>}
        <p className="mt-1 line-clamp-3 break-words text-ink-faint text-xs">
          {shortenText(content, PREVIEW_LENGTH)}
        </p>
      </div>
      <IconButton label={`Remove ${label}`} title="Remove" size="small" onClick={onRemove}>
        <X />
      </IconButton>
    </li>
  );
}
