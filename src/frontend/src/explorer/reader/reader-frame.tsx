import { X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { ContentFindBar } from '../find/content-find-bar.js';

type ReaderFrameProps = {
  title: ReactNode;
  facts?: ReactNode;
  /** The text as it is shown: the find bar searches it. */
  content: string;
  initialQuery?: string;
  /** Which of its places is shown first. */
  initialMatch?: number;
  /** Beside the button that closes it. */
  actions?: ReactNode;
  onClose?: () => void;
  children: (findTerm: string, currentMatch: number) => ReactNode;
};

/** One text to read, with a bar that finds words in it. */
export function ReaderFrame({
  title,
  facts,
  content,
  initialQuery,
  initialMatch,
  actions,
  onClose,
  children,
}: ReaderFrameProps) {
  const [find, setFind] = useState({ term: '', current: 0 });
  return (
    <article className="flex h-full min-h-0 flex-col">
      <header className="border-line border-b px-4 pt-3 pb-2.5">
        <div className="flex items-start gap-1">
          <h2 className="min-w-0 flex-1 break-words font-semibold text-base">{title}</h2>
          {actions}
          {onClose && (
            <IconButton label="Close" size="small" onClick={onClose}>
              <X />
            </IconButton>
          )}
        </div>
        <div className="mt-1 flex flex-wrap items-center gap-x-3 gap-y-2">
          <div className="flex min-w-40 flex-1 flex-wrap items-center gap-x-2 gap-y-1 text-ink-faint text-xs">
            {facts}
          </div>
          <ContentFindBar
            content={content}
            initialQuery={initialQuery}
            initialMatch={initialMatch}
            onFind={(term, current) => setFind({ term, current })}
          />
        </div>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long texts are scrolled with the keyboard too */}
      <div tabIndex={0} className="fades-below min-h-0 flex-1 overflow-y-auto px-4 py-4 -outline-offset-2">
        {children(find.term, find.current)}
      </div>
    </article>
  );
}
