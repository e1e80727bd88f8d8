/*
 * Lets the user edit the environment variables of one server and save them as a set. The stored
 * values come from the server by `useAnswer` and are the base of a form that holds the edits; the
 * rows are drawn from the form, not from the answer. Adding, changing and removing alter only the
 * form, and `save` sends all of it to the same path that it was read from.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { useRemoval } from '#lib/forms/use-removal.js';
import { sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { showToast } from '#lib/window/toast.js';
import type { ServerEnvironment } from '#shared/agents/mcp-servers.js';
import { AddVariable } from './add-variable.js';
import { focusFirstField } from './focus-first-field.js';
import { ServerSection } from './server-section.js';

export function EnvironmentVariables({ serverId, isRunning }: { serverId: string; isRunning: boolean }) {
  const path = `/api/mcp-server-env/${encodeURIComponent(serverId)}`;
  const { data, error, reload } = useAnswer<ServerEnvironment>(path);
  // Until the answer has come, the form starts from an empty set. The hooks must all run before
  // the early return below, which keeps that empty set off the screen.
  const form = useForm({
    name: `mcp-environment/${serverId}`,
    stored: { variables: data?.envVars ?? {} },
    secrets: ['variables'],
  });
  const { variables } = form.values;
  const [isAdding, setIsAdding] = useState(false);
  // Names the row that was added last, so that only this one takes the focus when it appears.
  const [newName, setNewName] = useState('');
  const { attempt, isRunning: isBusy } = useAttempts();
  const remove = useRemoval({
    entries: Object.entries(variables),
    // `remove` is called with an index into these entries. The rows below are counted by
    // `Object.keys` of the same object, which has the same order.
    onChange: (entries) => form.change({ variables: Object.fromEntries(entries) }),
    // Gives the name and never the value, which may be a password. A variable that has no value
    // yet gives an empty name.
    nameOf: ([name, value]) => (value ? name : ''),
  });

  // An error wins even if `data` is there as well, so the fields are hidden then too.
  if (error || !data) {
    // Saving replaces the whole set, so nobody may start a new one over values that could not be read.
    return (
      <ServerSection title="Environment Variables">
        {error ? (
          <ErrorState title="The variables could not be loaded" message={error} onRetry={reload} />
        ) : (
          <LoadingState />
        )}
      </ServerSection>
    );
  }

  // With no names left Save is disabled, so an empty set is never sent from here. If `data` still
  // holds some, the text below says that those stay stored.
  const names = Object.keys(variables);
  const change = (name: string, value: string) => form.change({ variables: { ...variables, [name]: value } });
  const add = (name: string) => {
    change(name, '');
    // The new row mounts with `focusFirstField` as its `ref`, so typing goes on in its value
    // field. The function is the same at each render, so React does not call it again at each key
    // and the focus is not pulled back.
    setNewName(name);
  };
  const save = () =>
    attempt({ otherwise: 'Failed to save environment variables' }, () =>
      form.save(async () => {
        // Sends all variables, not only the changed ones, because what is stored is replaced as a
        // whole. If this fails, neither the message nor the reload below is reached.
        await sendJson('POST', path, { envVars: variables });
        showToast('Environment variable metadata saved.', 3500, 'success');
        // Awaited inside `form.save`, so the save is not over until the stored set, which the form
        // compares with, has been asked for again.
        await reload();
      }),
    );

  return (
    <ServerSection
      title="Environment Variables"
      action={
        !isAdding && (
          <Button size="small" onClick={() => setIsAdding(true)}>
            + Add Variable
          </Button>
        )
      }
    >
      {isAdding && <AddVariable onAdd={add} onClose={() => setIsAdding(false)} />}
      {names.length === 0 && !isAdding && (
        <p className="text-ink-faint text-sm">
          {Object.keys(data.envVars).length > 0
            ? 'The saved variables stay as they are until you save at least one.'
            : 'No environment variables configured'}
        </p>
      )}
      {names.map((name, index) => (
        <div
          key={name}
          ref={name === newName ? focusFirstField : undefined}
          className="flex items-center gap-2"
        >
          <code className="w-2/5 min-w-0 break-words font-mono text-ink-soft text-xs">{name}</code>
          <TextField
            label={`Value of ${name}`}
            isLabelHidden
            type="password"
            autoComplete="new-password"
            placeholder="value"
            value={String(variables[name] ?? '')}
            onChange={(event) => change(name, event.target.value)}
            className="flex-1"
          />
          <IconButton label={`Remove ${name}`} className="text-bad" onClick={() => remove(index)}>
            <X />
          </IconButton>
        </div>
      ))}
      <Button className="self-start" disabled={names.length === 0} isBusy={isBusy()} onClick={save}>
        Save Environment Variables
      </Button>
      {isRunning && names.length > 0 && (
        <p className="text-ink-faint text-sm">
          The running server gets what you change when it starts again: press Rescan & Restart.
        </p>
      )}
    </ServerSection>
  );
}
