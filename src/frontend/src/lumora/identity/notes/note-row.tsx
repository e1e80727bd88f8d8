import type { ReactNode } from 'react';
import { nameModel } from '#lib/words/model-names.js';

type NoteRowProps = {
  badges: ReactNode;
  authorModel?: string | null;
  /** Stands after the author. */
  tag?: ReactNode;
  date: string;
  actions?: ReactNode;
  children: ReactNode;
};

/** Something written by a model: of which kind and by whom, then the text itself. */
export function NoteRow({ badges, authorModel, tag, date, actions, children }: NoteRowProps) {
  return (
    <li className="px-5 py-3 [contain-intrinsic-size:auto_5rem] [content-visibility:auto]">
      <div className="mb-1 flex min-h-7 flex-wrap items-center gap-2 text-ink-faint text-xs">
        {badges}
        {authorModel && authorModel !== 'unknown' && (
          <span title={authorModel}>via {nameModel(authorModel)}</span>
        )}
        {tag}
        <span className="ml-auto tabular-nums">{date}</span>
        {actions && <div className="-mr-2 flex items-center">{actions}</div>}
      </div>
      <div className="max-w-4xl">{children}</div>
    </li>
  );
}
