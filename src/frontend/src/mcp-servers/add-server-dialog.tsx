/*
 * Creates MCP servers from a form that can also be filled from pasted instructions. Of several
 * pasted servers, the first goes into the form and the rest wait in `others`, to be created along
 * with it. The transport belongs to the caller, while the form holds the fields of both kinds, so
 * a switch between them keeps what was typed. Saving sends the waiting servers one after another
 * and the one in the form last, then reports all the names.
 */
import { useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import { CommandFields } from './command-fields.js';
import { focusFirstField } from './focus-first-field.js';
import {
  EMPTY_COMMAND_SERVER,
  EMPTY_REMOTE_SERVER,
  type NewCommandServer,
  type NewRemoteServer,
  toCommandRequest,
} from './new-server.js';
import { PastedInstructions } from './pasted-instructions.js';
import { type GivenServer, takeCommandApart } from './read-instructions.js';
import { RemoteFields } from './remote-fields.js';
import { type NewTransport, TransportChoice } from './transport-choice.js';

type AddServerDialogProps = {
  transport: NewTransport;
  onTransportChange: (transport: NewTransport) => void;
  onClose: () => void;
  /** The server is stored; `message` tells so. */
  onCreated: (message: string) => void;
};

/**
 * The remote fields are nested because both kinds have a `name`; side by side, one would overwrite
 * the other.
 */
type NewServer = NewCommandServer & { remote: NewRemoteServer };

const EMPTY: NewServer = { ...EMPTY_COMMAND_SERVER, remote: EMPTY_REMOTE_SERVER };

export function AddServerDialog({ transport, onTransportChange, onClose, onCreated }: AddServerDialogProps) {
  const form = useForm({ name: 'mcp-server', stored: EMPTY, secrets: ['variables'] });
  const { remote, ...command } = form.values;
  const isCommand = transport === 'command';
  const kind = isCommand ? 'Command' : 'Remote';

  // Servers that were pasted but not yet created, without the one in the form.
  const [others, setOthers] = useState<GivenServer[]>([]);

  const fill = ([given, ...more]: GivenServer[]) => {
    // Each reading replaces the waiting list. One that finds nothing empties it and leaves the
    // form as it is.
    setOthers(more);
    if (!given) return;
    onTransportChange(given.transport);
    // Fields that the instructions did not name keep the values that the form has.
    if (given.transport === 'command') form.change(given.fields);
    else form.change({ remote: { ...remote, ...given.fields } });
  };

  const create = async () => {
    // `others` is the list as it was when saving began, so the loop and the names below see all of
    // it while the state shrinks. Say A is in the form and B and C wait: if C fails after B is
    // stored, only C is left, and the next try sends C and then A.
    for (const other of others) {
      const { transport, fields } = other;
      // Pasted fields may be incomplete, so they are laid over the empty server of their kind.
      if (transport === 'command') await createCommandServer({ ...EMPTY_COMMAND_SERVER, ...fields });
      else await createRemoteServer({ ...EMPTY_REMOTE_SERVER, ...fields });
      // Where the next one fails, the user tries again, and this one is there already.
      setOthers((left) => left.filter((each) => each !== other));
    }
    // Last, so that the form still stands for a server to be created if one of the others fails.
    if (isCommand) await createCommandServer(takeCommandApart(command));
    else await createRemoteServer(remote);
    // The one in the form comes first, though it was created last. Alone, it is named in quotes
    // together with its kind.
    const names = [isCommand ? command.name : remote.name, ...others.map(({ fields }) => fields.name)];
    onCreated(
      others.length > 0
        ? `Servers saved for discovery: ${names.join(', ')}`
        : `${kind} server "${names[0]}" saved for discovery`,
    );
  };

  return (
    <FormDialog
      form={form}
      title="Add MCP Server"
      saveLabel={`Create ${kind} Server`}
      savingLabel="Creating..."
      canSave={Boolean(isCommand ? command.name && command.command : remote.name && remote.url)}
      failure={{ otherwise: `Failed to create ${kind.toLowerCase()} server` }}
      onSave={create}
      onClose={onClose}
    >
      <div ref={focusFirstField} className="flex flex-col gap-4">
        <PastedInstructions onRead={fill} />
        {others.length > 0 && (
          <p role="status" className="text-ink-soft text-sm">
            The first one stands below. These are created with it, as they were pasted:{' '}
            {others.map(({ fields }) => fields.name).join(', ')}.
          </p>
        )}
        <TransportChoice transport={transport} onChange={onTransportChange} />
        {isCommand ? (
          <CommandFields server={command} onChange={form.change} />
        ) : (
          <RemoteFields server={remote} onChange={(changed) => form.change({ remote: changed })} />
        )}
      </div>
    </FormDialog>
  );
}

function createCommandServer(server: NewCommandServer): Promise<unknown> {
  // The fields of the form are not the shape that is sent for a command, so they are converted
  // here, for the form and the waiting servers alike.
  return sendJson('POST', '/api/mcp-server-create-command', toCommandRequest(server));
}

function createRemoteServer(server: NewRemoteServer): Promise<unknown> {
  // Remote fields are sent as they stand.
  return sendJson('POST', '/api/mcp-server-create-remote', server);
}
