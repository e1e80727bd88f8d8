/*
 * Offers a button that opens a small form for choosing the target of a new branch. The form keeps
 * only the choice and whether it is open; the caller supplies the possible targets and creates the
 * branch in onCreate.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Select } from '#lib/ui/select.js';

type AddBranchFormProps = {
  targets: { id: string; name: string }[];
  onCreate: (targetId: string) => void;
};

export function AddBranchForm({ targets, onCreate }: AddBranchFormProps) {
  const [isOpen, setIsOpen] = useState(false);
  // Empty while nothing is chosen, which keeps the create button disabled.
  const [targetId, setTargetId] = useState('');

  function create(): void {
    // The choice is cleared after it is handed over, so the form opens empty next time. Cancel
    // only closes the form and keeps the choice.
    onCreate(targetId);
    setTargetId('');
    setIsOpen(false);
  }

  return (
    <section className="flex flex-col items-start gap-3 border-line border-t pt-4">
      <div>
        <h3 className="font-medium">Add Additional Branch</h3>
        <p className="text-ink-faint text-sm">
          Create a new branch to another node with custom track filtering
        </p>
      </div>
      {isOpen ? (
        <div className="flex w-full gap-2">
          <Select
            label="Target node"
            isLabelHidden
            placeholder="Select target node..."
            value={targetId}
            options={targets.map(({ id, name }) => ({ value: id, label: name }))}
            onChange={setTargetId}
            className="min-w-0 flex-1"
          />
          <Button look="primary" disabled={!targetId} onClick={create}>
            Create Branch
          </Button>
          <Button onClick={() => setIsOpen(false)}>Cancel</Button>
        </div>
      ) : (
        <Button onClick={() => setIsOpen(true)}>+ Add New Branch</Button>
      )}
    </section>
  );
}
