import { type FormEvent, useState } from 'react';
import { sendJson } from '../lib/api.js';
import { Button } from '../lib/ui/button.js';
import { Dialog } from '../lib/ui/dialog.js';
import { useAttempts } from '../lib/use-attempts.js';
import { CommandFields } from './command-fields.js';
import { focusFirstField } from './focus-first-field.js';
import { EMPTY_COMMAND_SERVER, EMPTY_REMOTE_SERVER, toCommandRequest } from './new-server.js';
import { RemoteFields } from './remote-fields.js';
import { type NewTransport, TransportChoice } from './transport-choice.js';

type AddServerDialogProps = {
  transport: NewTransport;
  onTransportChange: (transport: NewTransport) => void;
  onClose: () => void;
  /** The server is stored; `message` tells so. */
  onCreated: (message: string) => void;
};

export function AddServerDialog({ transport, onTransportChange, onClose, onCreated }: AddServerDialogProps) {
  const [command, setCommand] = useState(EMPTY_COMMAND_SERVER);
  const [remote, setRemote] = useState(EMPTY_REMOTE_SERVER);
  const { attempt, isRunning } = useAttempts();
  const isCreating = isRunning();
  const isCommand = transport === 'command';
  const kind = isCommand ? 'Command' : 'Remote';
  const isComplete = isCommand ? command.name && command.command : remote.name && remote.url;

  const create = async (event: FormEvent) => {
    event.preventDefault();
    await attempt({ otherwise: `Failed to create ${kind.toLowerCase()} server` }, async () => {
      if (isCommand) await sendJson('POST', '/api/mcp-server-create-command', toCommandRequest(command));
      else await sendJson('POST', '/api/mcp-server-create-remote', remote);
      onCreated(`${kind} server "${isCommand ? command.name : remote.name}" saved for discovery`);
    });
  };

  return (
    <Dialog
      isOpen
      title="Add MCP Server"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" type="submit" form="add-mcp-server" disabled={isCreating || !isComplete}>
            {isCreating ? 'Creating...' : `Create ${kind} Server`}
          </Button>
        </>
      }
    >
      <form id="add-mcp-server" ref={focusFirstField} onSubmit={create} className="flex flex-col gap-4 py-1">
        <TransportChoice transport={transport} onChange={onTransportChange} />
        {isCommand ? (
          <CommandFields server={command} onChange={setCommand} />
        ) : (
          <RemoteFields server={remote} onChange={setRemote} />
        )}
      </form>
    </Dialog>
  );
}
