import type { ReactNode } from 'react';
import { shortenText } from '#shared/texts/cut-text.js';
import { openView } from '../window/navigation.js';
import { countOf } from '../words/count-of.js';
import { nameModel } from '../words/model-names.js';

const DIRECTIVE_SHOWN = 60;

type DigestFactsProps = {
  digest: {
    model: string | null;
    /** What the user had asked the curator for. */
    directive: string;
    interestsSnapshot?: readonly unknown[];
    skippedDuplicates: number;
  };
  /** What a scan looks for, as in "article". */
  noun: string;
  found: number;
  /** How many of those found were in no earlier digest. */
  fresh: number;
  /** Further facts for the same line. */
  children?: ReactNode;
};

/** How a digest came about, in one small line at its end. */
export function DigestFacts({ digest, noun, found, fresh, children }: DigestFactsProps) {
  const { model, directive, interestsSnapshot = [], skippedDuplicates: known } = digest;
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-1 border-line border-t pt-3 text-ink-faint text-xs">
      {model && <span title={model}>via {nameModel(model)}</span>}
      <span
        title={`${countOf(found, noun)} found, ${fresh} of them new, ${known} known from earlier digests`}
      >
        {found} raw / {fresh} fresh{known > 0 && ` / ${known} deduped`}
      </span>
      {children}
      <span>{countOf(interestsSnapshot.length, 'interest')}</span>
      {directive && <em title={directive}>directive: "{shortenText(directive, DIRECTIVE_SHOWN)}"</em>}
    </div>
  );
}

type RelatedInterestsProps = {
  titles?: readonly string[];
  /** The interests as they were when the digest was made: their ids still lead to those that have another title now. */
  known?: readonly { id: string; title: string }[];
};

/**
 * The interests that a story belongs to, above its headline like the section of a newspaper. Each leads to its
 * interest.
 */
export function RelatedInterests({ titles = [], known = [] }: RelatedInterestsProps) {
  if (titles.length === 0) return null;
  return (
    <p className="flex flex-wrap gap-x-3 text-info text-xs">
      {titles.map((title) => (
        <button
          key={title}
          type="button"
          title="Related interest"
          className="hover:underline"
          onClick={() => openView('interests', known.find((interest) => interest.title === title)?.id)}
        >
          {title}
        </button>
      ))}
    </p>
  );
}
