/*
 * Lists the proposals, each as a card or an editor, and offers to accept the surest ones at once.
 * Every decision goes through one shared set of decision functions, so a running batch also locks
 * the single proposals. The list comes from the caller and shrinks as decided proposals are taken
 * out of it; the only state here is which one the user wants to edit.
 */
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Button } from '#lib/ui/button.js';
import { SidePanel } from '#lib/ui/side-panel.js';
import type { TimelineProposal } from '#shared/profile/timeline.js';
import { countProposals } from './count-proposals.js';
import { ProposalCard } from './proposal-card.js';
import { ProposalEditor } from './proposal-editor.js';
import { useProposalDecisions } from './use-proposal-decisions.js';

/**
 * Used both to count the sure proposals and as the limit sent to the server. The "≥70%" on the
 * button and the dot's limit on the card are written out separately and must change along with it.
 */
const HIGH_CONFIDENCE = 0.7;

/** Where the user decides which of the events that were found belong on the timeline. */
export function TimelineProposalsPanel({
  proposals,
  onClose,
}: {
  proposals: readonly TimelineProposal[];
  onClose: () => void;
}) {
  const { isDeciding, accept, reject, isAcceptingAll, acceptAll } = useProposalDecisions();
  // Holds a single id, so asking to edit another proposal withdraws the request for the one
  // before.
  const [editingId, setEditingId] = useState<string | null>(null);
  // Includes the limit itself: 0.7 counts, 0.69 does not. The number is for the button only, as
  // the batch request carries the limit and no ids.
  const sureCount = proposals.filter(({ eventConfidence }) => eventConfidence >= HIGH_CONFIDENCE).length;

  const acceptSure = async () => {
    // The panel closes only on success; after a failure it stays open with the proposals still
    // there.
    if (await acceptAll(HIGH_CONFIDENCE)) onClose();
  };

  return (
    <SidePanel title={`Review ${countProposals(proposals.length)}`} onClose={onClose}>
      <div className="flex flex-col gap-3">
        {sureCount > 0 && (
          <Button isBusy={isAcceptingAll} onClick={acceptSure}>
            Accept {sureCount} high-confidence (≥70%)
          </Button>
        )}
        {proposals.length === 0 && (
          <p className="py-8 text-center text-ink-faint text-sm">No pending proposals.</p>
        )}
        {proposals.map((proposal) => (
          <Proposal
            key={proposal.id}
            proposal={proposal}
            isBusy={isAcceptingAll || isDeciding(proposal.id)}
            isEdited={proposal.id === editingId}
            onEdit={setEditingId}
            onAccept={accept}
            onReject={reject}
          />
        ))}
      </div>
    </SidePanel>
  );
}

/**
 * The types of the two decisions are taken from the hook, so a change there shows up here at
 * compile time.
 */
type ProposalProps = {
  proposal: TimelineProposal;
  isBusy: boolean;
  isEdited: boolean;
  onEdit: (id: string | null) => void;
  onAccept: ReturnType<typeof useProposalDecisions>['accept'];
  onReject: ReturnType<typeof useProposalDecisions>['reject'];
};

/**
 * A component of its own because each proposal needs its own `useEditor`, and a hook may not be
 * called inside the panel's loop.
 */
function Proposal({ proposal, isBusy, isEdited, onEdit, onAccept, onReject }: ProposalProps) {
  const { id } = proposal;
  // Built from the id, so each draft belongs to one proposal. The same name goes to `useEditor`
  // and to the form, which ties the two together.
  const name = `timeline-proposal/${id}`;
  // `isEdited` only asks for the editor; whether it shows is read from `isOpen`. Closing clears
  // the panel's id, otherwise the request would still stand.
  const editor = useEditor({ name, isAsked: isEdited, onClose: () => onEdit(null) });
  return editor.isOpen ? (
    <ProposalEditor
      name={name}
      proposal={proposal}
      isBusy={isBusy}
      onCancel={editor.close}
      onSave={(edits) => onAccept(id, edits)}
    />
  ) : (
    <ProposalCard
      proposal={proposal}
      isBusy={isBusy}
      onAccept={() => onAccept(id)}
      onEdit={() => onEdit(id)}
      onReject={() => onReject(id)}
    />
  );
}
