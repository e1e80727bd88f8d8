/*
 * Shows the waiting drafts as cards, or a hint when there are none. The hint depends on the setup:
 * without it the user is led to describe their voice, with it they are told how to get drafts.
 */
import { PenLine } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { EmptyState } from '#lib/ui/states.js';
import type { TweetDraft } from '#shared/writing/tweet-drafts.js';
import { TweetDraftCard } from './tweet-draft-card.js';

type PendingDraftsProps = {
  drafts: TweetDraft[];
  /** The user has told once for whom the drafts are. */
  isSetUp: boolean;
  onSetUp: () => void;
};

export function PendingDrafts({ drafts, isSetUp, onSetUp }: PendingDraftsProps) {
  // One id for the whole list, so at most one draft is edited at a time: editing a second closes
  // the editor of the first. Once the edited draft leaves the list, the id matches no card.
  const [editedId, setEditedId] = useState<string | null>(null);
  if (drafts.length === 0) {
    return isSetUp ? (
      <EmptyState
        icon={<PenLine />}
        title="No drafts are waiting."
        hint="Ask for one above. Under Profile & schedule you see whether they come by themselves, too."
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
    <div className="grid @4xl:grid-cols-2 items-start gap-4">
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
