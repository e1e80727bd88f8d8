/*
 * Shows one source as a list row: its name, its word count, the host of its address if it has one,
 * and a button to take it out. A press on the name flips a local open state, which lifts the
 * truncation of the name and puts the whole content in a scrolling block below. The row changes no
 * data itself; removal is handed to the caller through `onRemove`, and the address opens through
 * `openExternalLink`.
 */
import { Globe, TextQuote, X } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import { countOf } from '#lib/words/count-of.js';
import { countWords } from '#shared/texts/count-words.js';
import type { SourceItem } from '#shared/writing/writing.js';

/** A press on its name shows what it says. */
export function SourceRow({ source, onRemove }: { source: SourceItem; onRemove: () => void }) {
  const { type, label, content, sourceUrl } = source;
  const [isOpen, setIsOpen] = useState(false);
  // Every type but 'text' gets the globe, so a new type of source would show it too.
  const Icon = type === 'text' ? TextQuote : Globe;
  const words = countWords(content);
  return (
    <li className="border-line border-b py-2 last:border-b-0">
      <div className="flex items-start gap-2.5">
        <Icon aria-hidden className="mt-1 size-4 shrink-0 text-ink-faint" />
        <div className="min-w-0 flex-1 text-sm">
          <button
            type="button"
            aria-expanded={isOpen}
            title={isOpen ? undefined : 'Read it'}
            className={classNames('max-w-full text-left hover:underline', !isOpen && 'truncate')}
            onClick={() => setIsOpen(!isOpen)}
          >
            {label || 'Untitled source'}
          </button>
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
      </div>
      {isOpen && (
        <p className="mt-2 max-h-72 overflow-y-auto whitespace-pre-wrap break-words pl-6.5 text-ink-soft text-sm">
          {content}
        </p>
      )}
    </li>
  );
}

function hostOf(address: string): string {
  return URL.canParse(address) ? new URL(address).host.replace(/^www\./, '') : address;
}
