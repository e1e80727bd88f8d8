/*
 * Draws the fields of a server that is started by a command, and keeps no state: each edit sends a
 * whole new `NewCommandServer` through `onChange`. Leaving the command field passes the server
 * through `takeCommandApart` and sends up the result, so a full command line typed there is
 * handled once typing is over, not at each key.
 */
import { TextArea, TextField } from '#lib/ui/field.js';
import type { NewCommandServer } from './new-server.js';
import { NewVariables } from './new-variables.js';
import { takeCommandApart } from './read-instructions.js';

type CommandFieldsProps = { server: NewCommandServer; onChange: (server: NewCommandServer) => void };

/**
 * The arguments stay one text while they are edited, blank lines included; `toCommandRequest` is
 * what splits them into a list.
 */
export function CommandFields({ server, onChange }: CommandFieldsProps) {
  // Merges into the `server` of this render. Two calls from the same render would both start from
  // that object, and the second would undo the first.
  const change = (fields: Partial<NewCommandServer>) => onChange({ ...server, ...fields });
  return (
    <>
      <TextField
        label="Server Name *"
        placeholder="my-mcp-server"
        value={server.name}
        onChange={(event) => change({ name: event.target.value })}
      />
      <TextField
        label="Command *"
        hint="The executable name to preserve in this server configuration: the first word of the command that you were given."
        placeholder="npx"
        spellCheck={false}
        value={server.command}
        onChange={(event) => change({ command: event.target.value })}
        onBlur={() => onChange(takeCommandApart(server))}
        className="[&_input]:font-mono [font-variant-ligatures:none]"
      />
      <TextArea
        label="Arguments (one per line)"
        hint="Each line is a separate argument. Blank lines ignored. These are the other words of the command."
        placeholder={'-y\npackage-name'}
        rows={4}
        spellCheck={false}
        value={server.argumentLines}
        onChange={(event) => change({ argumentLines: event.target.value })}
        className="[&_textarea]:font-mono [font-variant-ligatures:none]"
      />
      <NewVariables variables={server.variables} onChange={(variables) => change({ variables })} />
      <TextField
        label="Description (optional)"
        placeholder="What this server does"
        value={server.description}
        onChange={(event) => change({ description: event.target.value })}
      />
    </>
  );
}
