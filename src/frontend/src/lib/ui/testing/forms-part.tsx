import { useState } from 'react';
import { create } from 'zustand';
import { useForm } from '../../forms/use-form.js';
import { wait } from '../../work/wait.js';
import { Button } from '../button.js';
import { Card } from '../card.js';
import { ConfirmDialog } from '../confirm-dialog.js';
import { TextArea, TextField } from '../field.js';
import { FormDialog } from '../form-dialog.js';
import { Screen } from '../screen.js';
import { TagInput } from '../tag-input.js';

type Voyage = { port: string; log: string; crew: string[]; password: string };

/** Stands for the server. */
const useVoyage = create<{ voyage: Voyage; received: Partial<Voyage>[] }>(() => ({
  voyage: { port: 'Alba', log: 'Left at dawn.\nCalm sea.', crew: ['Ines'], password: '' },
  received: [],
}));

/** Forms keep what was entered, wherever the user looks, until it is saved or given up. */
export function FormsPart() {
  const { voyage, received } = useVoyage();
  const [isOpen, setIsOpen] = useState(false);
  const saveElsewhere = (changes: Partial<Voyage>) =>
    useVoyage.setState((known) => ({ voyage: { ...known.voyage, ...changes } }));
  return (
    <Screen
      title="Voyage"
      description={`Received: ${JSON.stringify(received)}`}
      actions={
        <>
          <Button onClick={() => saveElsewhere({ port: 'Corran', crew: [...voyage.crew, 'Otto'] })}>
            Another window adds Otto
          </Button>
          <Button onClick={() => saveElsewhere({ log: 'Left at noon.\nCalm sea.' })}>
            Another window writes the log
          </Button>
          <Button look="primary" onClick={() => setIsOpen(true)}>
            Edit the voyage
          </Button>
        </>
      }
    >
      <Card title={voyage.port}>
        <p className="whitespace-pre-wrap">{voyage.log}</p>
        <p className="text-ink-soft">{voyage.crew.join(', ')}</p>
      </Card>
      {isOpen && <VoyageDialog onClose={() => setIsOpen(false)} />}
      <ConfirmDialog />
    </Screen>
  );
}

function VoyageDialog({ onClose }: { onClose: () => void }) {
  const stored = useVoyage(({ voyage }) => voyage);
  const form = useForm({ name: 'voyage', stored, secrets: ['password'] });
  const { port, log, crew, password } = form.values;
  return (
    <FormDialog
      form={form}
      title="Edit the voyage"
      saveLabel="Save"
      savingLabel="Saving…"
      canSave={port.trim() !== ''}
      failure="The voyage was not saved"
      onSave={sendVoyage}
      onClose={onClose}
    >
      <TextField
        autoFocus
        label="Port"
        value={port}
        onChange={({ target }) => form.change({ port: target.value })}
      />
      <TextArea
        label="Log"
        rows={3}
        value={log}
        onChange={({ target }) => form.change({ log: target.value })}
      />
      <TagInput label="Crew" tags={crew} onChange={(crew) => form.change({ crew })} />
      <TextField
        type="password"
        label="Password of the harbour"
        value={password}
        onChange={({ target }) => form.change({ password: target.value })}
      />
    </FormDialog>
  );
}

async function sendVoyage(changes: Partial<Voyage>): Promise<void> {
  await wait(200);
  if (changes.port === 'Nowhere') throw new Error('No ferry goes there');
  useVoyage.setState(({ voyage, received }) => ({
    voyage: { ...voyage, ...changes },
    received: [...received, changes],
  }));
}
