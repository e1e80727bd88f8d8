/*
 * Asks for a folder and, if wanted, a subfolder, and moves the given page there. The choice starts
 * at the page's own breadcrumb, while the folders on offer come from the server's list for the
 * profile. The move runs through `attempt`, which reports a failure by `setError` into the dialog,
 * and `onClose` follows only a move that went through.
 */
import { useState } from 'react';
import { REASON_ALONE } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { Select } from '#lib/ui/select.js';
import type { NotebookDomain } from '#shared/notebook/notebook.js';
import { locationOf } from './locations.js';
import type { Notebook } from './notebook.js';
import { movePage } from './notebook-changes.js';
import { NOTEBOOK } from './notebook-requests.js';
import type { PageDocument } from './page-document.js';

type MovePageDialogProps = { notebook: Notebook; page: PageDocument; onClose: () => void };

/** Moves the open page, also into the journal, which the tree leaves out. */
export function MovePageDialog({ notebook, page, onClose }: MovePageDialogProps) {
  const { breadcrumb, id } = page.state(({ item }) => item);
  const [domain, setDomain] = useState(breadcrumb.domain);
  const [subdomain, setSubdomain] = useState(breadcrumb.subdomain ?? '');
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isMoving = isRunning();
  const path = `${NOTEBOOK}/domains?profileId=${encodeURIComponent(notebook.profileId)}`;
  // Until the list has arrived both selects have nothing from it to offer, though `domain` already
  // holds the page's own folder.
  const folders = useAnswer<NotebookDomain[]>(path).data ?? [];
  const subfolders = folders.find(({ name }) => name === domain)?.subdomains ?? [];
  const move = async () => {
    // The empty string is the "(None)" choice and must not become a name: Boats alone gives
    // ['Boats'], Boats with River gives ['Boats', 'River'].
    const place = locationOf(notebook.profileId, subdomain ? [domain, subdomain] : [domain]);
    if (await attempt(REASON_ALONE, () => movePage(notebook, id, place))) onClose();
  };
  return (
    <Dialog
      isOpen
      width="small"
      title="Move Page"
      description={`Current location: ${breadcrumb.domain}${breadcrumb.subdomain ? ` → ${breadcrumb.subdomain}` : ''}`}
      mustAnswer={isMoving}
      onClose={onClose}
      failure={error}
      footer={
        <>
          <Button disabled={isMoving} onClick={onClose}>
            Cancel
          </Button>
          <Button look="primary" disabled={!domain} isBusy={isMoving} onClick={move}>
            Move Page
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <Select
          label="New Folder *"
          placeholder="Select folder..."
          value={domain}
          options={folders.map(({ name }) => ({ value: name, label: name }))}
          onChange={(next) => {
            // Both change together, because a subfolder belongs to one folder. If River stayed
            // chosen while Boats gave way to Ships, the move would ask for River within Ships.
            setDomain(next);
            setSubdomain('');
          }}
        />
        {domain && (
          <Select
            label="New Subfolder (optional)"
            value={subdomain}
            options={[
              { value: '', label: '(None)' },
              ...subfolders.map((name) => ({ value: name, label: name })),
            ]}
            onChange={setSubdomain}
          />
        )}
      </div>
    </Dialog>
  );
}
