/*
 * Shows the interests that a model has proposed, as a grid of cards with a button to adopt and one
 * to dismiss. The panel holds no state: it draws what `mined` contains and hands every click to
 * the functions in `interests`, so a card goes away only when the caller passes a shorter list.
 * Where the list is empty, a sentence gives the likeliest reason instead.
 */
import { X } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { countOf } from '#lib/words/count-of.js';
import type { InterestCandidate, MinedInterests } from '#shared/news/interests.js';
import { OriginBadge } from './interest-origin.js';
import type { Interests } from './use-interests.js';

const CANDIDATE_COLOR = '#FBBF24';

type CandidatePanelProps = {
  /**
   * The title of a candidate is its React key in the list, so no two candidates may share one.
   */
  mined: MinedInterests;
  /**
   * Narrowed to the four members used here, so a caller need not supply the rest.
   */
  interests: Pick<Interests, 'adopt' | 'dropCandidate' | 'forgetMined' | 'isAdopting'>;
};

/** What a model proposes as interests, until the user has adopted or dismissed each. */
export function CandidatePanel({ mined, interests }: CandidatePanelProps) {
  const { candidates, totalScanned, alreadyKept } = mined;
  // With 3 this reads “ · 3 already in your interests”. With 0 it is `false`, which React renders
  // as nothing.
  const kept = alreadyKept > 0 && ` · ${alreadyKept} already in your interests`;
  return (
    <Card
      title="Candidates from your profile + keystones"
      description={
        <>
          Scanned {countOf(totalScanned, 'source')}
          {kept} · Adopt the ones you care about, dismiss the rest.
        </>
      }
      actions={
        <IconButton label="Close" size="small" onClick={interests.forgetMined}>
          <X />
        </IconButton>
      }
    >
      {candidates.length === 0 && <p className="text-ink-soft text-sm">{explainNone(mined)}</p>}
      <ul className="grid max-h-96 grid-cols-[repeat(auto-fill,minmax(18rem,1fr))] gap-3 overflow-y-auto">
        {candidates.map((candidate) => (
          <Candidate
            key={candidate.title}
            candidate={candidate}
            isBusy={interests.isAdopting(candidate)}
            onAdopt={() => interests.adopt(candidate)}
            onDismiss={() => interests.dropCandidate(candidate)}
          />
        ))}
      </ul>
    </Card>
  );
}

type CandidateProps = {
  candidate: InterestCandidate;
  /**
   * Holds for this candidate alone and marks only the Adopt button. Dismissing stays possible
   * meanwhile.
   */
  isBusy: boolean;
  onAdopt: () => void;
  onDismiss: () => void;
};

function Candidate({ candidate, isBusy, onAdopt, onDismiss }: CandidateProps) {
  const { title, description } = candidate;
  return (
    <SubjectItem className="flex flex-col gap-2 rounded-md bg-ground p-4">
      <p className="font-medium text-sm">
        <SubjectName>{title}</SubjectName>
      </p>
      <p className="line-clamp-3 flex-1 text-ink-soft text-sm" title={description}>
        {description}
      </p>
      <div className="flex items-center gap-1">
        <span className="flex-1">
          <OriginBadge {...candidate} color={CANDIDATE_COLOR} />
        </span>
        <Button size="small" isBusy={isBusy} onClick={onAdopt}>
          Adopt
        </Button>
        <IconButton
          size="small"
          label="Dismiss this candidate (won't be added; can re-mine later)"
          onClick={onDismiss}
        >
          <X />
        </IconButton>
      </div>
    </SubjectItem>
  );
}

/**
 * The order of the checks decides, as several can hold at once. A note from the synthesis says
 * most and goes first. Interests already kept come next, so 5 sources with 2 kept give “Everything
 * we could mine…”, not the advice to run it again. That advice is left for sources that were
 * scanned without a note or a kept interest.
 */
function explainNone({ note, alreadyKept, totalScanned }: MinedInterests): string {
  if (note) return `No interest was found this time. Synthesis note: ${note}`;
  if (alreadyKept > 0) return 'Everything we could mine is already in your interests. Nice work.';
  if (totalScanned === 0) {
    return 'No keystones in interest-bearing categories yet — add some via the Keystones view, or add interests manually.';
  }
  return `The synthesis model returned no candidates from ${countOf(totalScanned, 'source')}. Try running again, or switch your preferred model — different models curate differently.`;
}
