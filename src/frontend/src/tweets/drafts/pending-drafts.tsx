import { PenLine } from 'lucide-react';
import { useState } from 'react';
import type { TweetDraft } from '../../../../shared/tweet-drafts.js';
import { Button } from '../../lib/ui/button.js';
import { EmptyState } from '../../lib/ui/states.js';
import { TweetDraftCard } from './tweet-draft-card.js';

type PendingDraftsProps = {
  drafts: TweetDraft[] | null;
  /** The user has told once for whom the drafts are. */
  isSetUp: boolean;
  onSetUp: () => void;
};

export function PendingDrafts({ drafts, isSetUp, onSetUp }: PendingDraftsProps) {
  const [editedId, setEditedId] = useState<string | null>(null);
  if (!drafts) return null;
  if (drafts.length === 0) {
    return isSetUp ? (
      <EmptyState
        icon={<PenLine />}
        title="No drafts are waiting."
        hint="They come on your schedule, or when you ask for one."
      />
    ) : (
      <EmptyState
        icon={<PenLine />}
        title="Tell how you write first."
        hint="Lumora then drafts tweets in your voice, on your schedule. Nothing is ever posted by itself."
        action={
          <Button look="primary" onClick={onSetUp}>
            Set up your voice
          </Button>
        }
      />
    );
  }
  return (
    <div className="flex flex-col gap-4">
      {drafts.map((draft) => (
        <TweetDraftCard
          key={draft.id}
          draft={draft}
          isEdited={draft.id === editedId}
          onEdit={() => setEditedId(draft.id)}
          onEditEnd={() => setEditedId(null)}
        />
      ))}
    </div>
  );
}
