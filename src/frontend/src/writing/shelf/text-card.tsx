import { Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { useLasting } from '#lib/work/use-lasting.js';
import { toPreview } from '#shared/markdown/plain-text.js';

type TextCardProps = {
  /** Small above the title: what kind of text it is. */
  kind?: ReactNode;
  title: string;
  /** How the text begins, in Markdown. */
  beginning: string;
  /** For texts that are short enough to be read here. */
  isWhole?: boolean;
  /** What stands there is no text of the user's yet. */
  isNote?: boolean;
  facts: ReactNode;
  /** It is on its way. Until it is there, another one can be chosen. */
  isOpening: boolean;
  /** Lies over the card, which else opens the text wherever it is pressed. */
  action?: ReactNode;
  onOpen: () => void;
  onDelete: () => void;
};

/** Between sentences, they would read like one. */
const HEADINGS = /^#+\s.*$/gm;

/** A text among others, with its first lines. */
export function TextCard({
  kind,
  title,
  beginning,
  isWhole,
  isNote,
  facts,
  isOpening,
  action,
  onOpen,
  onDelete,
}: TextCardProps) {
  const isOpeningSlowly = useLasting(isOpening);
  return (
    <li className="group relative flex min-h-44 flex-col rounded-lg border border-line bg-panel p-5 hover:border-line-strong hover:bg-raised">
      {kind && (
        <p className="mb-1.5 flex items-center gap-2 pr-6 text-ink-faint text-xs [&_svg]:size-3.5">{kind}</p>
      )}
      <h2 className="pr-6 font-semibold text-base leading-snug">
        <button
          type="button"
          className="break-words text-left outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:outline-sun"
          onClick={onOpen}
        >
          {title}
        </button>
      </h2>
      <p
        className={classNames(
          'mt-2 text-ink-soft text-sm',
          isWhole ? 'line-clamp-12' : 'line-clamp-4',
          isNote && 'italic',
        )}
      >
        {toPreview(beginning.replace(HEADINGS, '')) || 'Nothing written yet'}
      </p>
      <div className="mt-auto flex flex-wrap items-center gap-x-2 gap-y-1 pt-4 text-ink-faint text-xs">
        {isOpeningSlowly ? <span role="status">Opening…</span> : facts}
        {action && <span className="relative ml-auto">{action}</span>}
      </div>
      <IconButton
        label={`Delete ${title}`}
        title="Delete"
        size="small"
        className="absolute top-3 right-3 opacity-0 hover:text-bad focus-visible:opacity-100 group-hover:opacity-100"
        onClick={onDelete}
      >
        <Trash2 />
      </IconButton>
    </li>
  );
}

/** Several of them. */
export function TextCards({ children }: { children: ReactNode }) {
  return <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(19rem,100%),1fr))] gap-4">{children}</ul>;
}
