/*
 * Explains one of the two kinds of miner and leaves room for its controls below. The texts are
 * kept in a table by kind, and the component adds a switch between a shortened and a full version.
 * The controls come in as children, so starting a run is the caller's business.
 */
import { type ReactNode, useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { ProposalKind } from './use-miner.js';

/**
 * Typed as a record over all kinds, so a new kind does not compile until it has a title and a text
 * here.
 */
const TEXTS: Record<ProposalKind, { title: string; text: ReactNode }> = {
  history: {
    title: 'Mine ideas from your conversation history',
    text: (
      <>
        Looks <em>back</em> at your past conversations — imports and in-app chats — for things you once said
        you'd like to build, try, or explore. Surfaces forgotten threads. Skips the last 24 hours. Dismissed
        proposals don't come back.
      </>
    ),
  },
  seed: {
    title: 'Seed new ideas from your identity',
    text: (
      <>
        Looks <em>forward</em>. Synthesizes who you are — your keystones, profile, recent thinking, what
        you've built and dismissed — and proposes new project ideas grounded in that picture of you. Each
        proposal includes <em>reasoning</em>: why the model thinks this fits you. Routes through Lumora when
        set up; otherwise uses your processing model.{' '}
        <em>Quality is iterative — the prompt sharpens as we see what comes back.</em>
      </>
    ),
  },
};

/** What a miner does, above the button that starts it. */
export function MinerIntroduction({ kind, children }: { kind: ProposalKind; children: ReactNode }) {
  const { title, text } = TEXTS[kind];
  // Belongs to the mounted component, not to the kind: if `kind` changes in place, an opened text
  // stays open. Closed, the text is cut to three lines by style alone and remains whole in the
  // page.
  const [isWhole, setIsWhole] = useState(false);
  return (
    <div>
      <h2 className="font-semibold text-base">{title}</h2>
      <p className={classNames('mt-1 text-ink-faint text-sm', !isWhole && 'line-clamp-3')}>{text}</p>
      <button
        type="button"
        aria-expanded={isWhole}
        onClick={() => setIsWhole(!isWhole)}
        className="text-ink-soft text-sm underline decoration-line-strong underline-offset-4 hover:text-ink"
      >
        {isWhole ? 'Less' : 'More'}
      </button>
      <div className="mt-3 flex items-center gap-2">{children}</div>
    </div>
  );
}
