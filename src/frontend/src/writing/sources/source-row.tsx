import { Globe, TextQuote, X } from 'lucide-react';
import { countWords } from '../../../../shared/count-words.js';
import type { SourceItem } from '../../../../shared/writing.js';
import { countOf } from '../../lib/digests/format-digest.js';
import { openExternalLink } from '../../lib/open-external-link.js';
import { IconButton } from '../../lib/ui/button.js';

export function SourceRow({ source, onRemove }: { source: SourceItem; onRemove: () => void }) {
  const { type, label, content, sourceUrl } = source;
  const Icon = type === 'text' ? TextQuote : Globe;
  const words = countWords(content);
  return (
    <li className="flex items-start gap-2.5 border-line border-b py-2 last:border-b-0">
      <Icon aria-hidden className="mt-1 size-4 shrink-0 text-ink-faint" />
      <div className="min-w-0 flex-1 text-sm">
        <p className="truncate" title={label}>
          {label || 'Untitled source'}
        </p>
        <p className="truncate text-ink-faint text-xs">
          {countOf(words, 'word')}
          {sourceUrl && (
            <>
              {' · '}
              <button
                type="button"
                title={sourceUrl}
                className="hover:text-ink hover:underline"
                onClick={() => openExternalLink(sourceUrl)}
              >
                {hostOf(sourceUrl)}
              </button>
            </>
          )}
        </p>
      </div>
      <IconButton label={`Remove ${label || 'source'}`} size="small" onClick={onRemove}>
        <X />
      </IconButton>
    </li>
  );
}

function hostOf(address: string): string {
  return URL.canParse(address) ? new URL(address).host.replace(/^www\./, '') : address;
}
