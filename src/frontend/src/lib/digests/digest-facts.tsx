import type { ReactNode } from 'react';
import { shortenText } from '../../../../shared/cut-text.js';
import { nameModel } from '../model-names.js';
import { countOf } from './format-digest.js';

const DIRECTIVE_SHOWN = 60;

type DigestFactsProps = {
  model: string | null;
  /** What the user had asked the curator for. */
  directive: string;
  /** Counts, in words. */
  children: ReactNode;
};

/** How a digest came about, in one small line. */
export function DigestFacts({ model, directive, children }: DigestFactsProps) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-1 text-ink-faint text-xs">
      {model && <span title={model}>via {nameModel(model)}</span>}
      {children}
      {directive && <em title={directive}>directive: "{shortenText(directive, DIRECTIVE_SHOWN)}"</em>}
    </div>
  );
}

type FoundItemsProps = { noun: string; found: number; fresh: number; known: number };

/** How much a scan has found, and what was left of it. */
export function FoundItems({ noun, found, fresh, known }: FoundItemsProps) {
  return (
    <span title={`${countOf(found, noun)} found, ${fresh} of them new, ${known} known from earlier digests`}>
      {found} raw / {fresh} fresh{known > 0 && ` / ${known} deduped`}
    </span>
  );
}

export function RelatedInterests({ titles = [] }: { titles?: readonly string[] }) {
  if (titles.length === 0) return null;
  return (
    <ul className="flex flex-wrap gap-1.5">
      {titles.map((title) => (
        <li
          key={title}
          title="Related interest"
          className="rounded-full bg-raised px-2 text-ink-soft text-xs leading-5"
        >
          {title}
        </li>
      ))}
    </ul>
  );
}
