/*
 * Shows a card for each branch of a node and a form for adding another. The dialog holds no state
 * of its own: branches and nodes come in as props, and each edit goes out at once through a
 * callback with the id of the edge or target. The button at the bottom therefore only closes it.
 */
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import type { BranchConfig } from '#shared/graph/graph-records.js';
import { AddBranchForm } from './add-branch-form.js';
import { BranchCard } from './branch-card.js';
import { ALL_TRACKS, type ManagedBranch } from './managed-branches.js';

type ManageBranchesModalProps = {
  sourceNodeId: string;
  /**
   * The id of a branch is the key of its card. The card holds typed text in its state, so a
   * changing id would discard that state.
   */
  branches: ManagedBranch[];
  /** All nodes of the graph. */
  availableTargets: { id: string; label: string; type: string }[];
  onUpdateBranch: (edgeId: string, config: BranchConfig) => void;
  onDeleteBranch: (edgeId: string) => void;
  /**
   * A new branch starts enabled, with all tracks and a label made from the name of its target.
   */
  onCreateBranch: (targetId: string, config: BranchConfig) => void;
  onClose: () => void;
};

/** What may flow from one node to each of those that it leads to. */
export function ManageBranchesModal({
  sourceNodeId,
  branches,
  availableTargets,
  onUpdateBranch,
  onDeleteBranch,
  onCreateBranch,
  onClose,
}: ManageBranchesModalProps) {
  const targets = new Map(availableTargets.map((target) => [target.id, target]));
  // Neither the node itself nor a node that a branch already leads to is offered again. If Me
  // leads to Display, the form lists just the others, such as Other and Old.
  const taken = new Set([sourceNodeId, ...branches.map(({ target }) => target)]);

  function nameTarget(id: string): string {
    // An edge may name a node that is not in the list; its card then reads 'Unknown Node
    // (unknown)', and the branch can still be deleted.
    const { label, type } = targets.get(id) ?? { label: 'Unknown Node', type: 'unknown' };
    return `${label} (${type})`;
  }

  return (
    <Dialog
      title="Manage Branches"
      description="Configure which context tracks flow through each branch from this node. Each branch can filter different types of context data."
      isOpen
      onClose={onClose}
      footer={
        <>
          <p className="mr-auto self-center text-ink-faint text-sm">Changes auto-saved</p>
          <Button look="primary" title="Done - Changes are automatically saved" onClick={onClose}>
            Done
          </Button>
        </>
      }
    >
      <ul className="mb-4 flex flex-col gap-3">
        {branches.map((branch) => (
          <BranchCard
            key={branch.id}
            branch={branch}
            targetName={nameTarget(branch.target)}
            onUpdate={(config) => onUpdateBranch(branch.id, config)}
            onDelete={() => onDeleteBranch(branch.id)}
          />
        ))}
      </ul>
      <AddBranchForm
        targets={availableTargets
          .filter(({ id }) => !taken.has(id))
          .map(({ id }) => ({ id, name: nameTarget(id) }))}
        onCreate={(id) =>
          onCreateBranch(id, {
            enabled: true,
            tracks: ALL_TRACKS,
            label: `Branch to ${targets.get(id)?.label ?? 'Unknown'}`,
          })
        }
      />
    </Dialog>
  );
}
