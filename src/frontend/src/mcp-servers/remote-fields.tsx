/*
 * Draws the fields of a remote server as controlled inputs. It keeps no state: each change hands a
 * whole new server to the owner through onChange, and a field shows the new text only once the
 * owner passes that server back. The stars in the labels are only text, as nothing is checked
 * here.
 */
import { TextField } from '#lib/ui/field.js';
import type { NewRemoteServer } from './new-server.js';

type RemoteFieldsProps = { server: NewRemoteServer; onChange: (server: NewRemoteServer) => void };

export function RemoteFields({ server, onChange }: RemoteFieldsProps) {
  // Copies the server of this render, so the other fields keep their values and the owner's object
  // is not mutated.
  const change = (fields: Partial<NewRemoteServer>) => onChange({ ...server, ...fields });
  return (
    <>
      <TextField
        label="Server Name *"
        placeholder="my-remote-server"
        value={server.name}
        onChange={(event) => change({ name: event.target.value })}
      />
      <TextField
        label="Server URL (SSE endpoint) *"
        hint="The SSE endpoint URL to preserve in this server configuration."
        placeholder="https://mcp.example.com/sse"
        spellCheck={false}
        value={server.url}
        onChange={(event) => change({ url: event.target.value })}
        className="[&_input]:font-mono [font-variant-ligatures:none]"
      />
      <TextField
        label="Description (optional)"
        placeholder="Brief description of what this server provides"
        value={server.description}
        onChange={(event) => change({ description: event.target.value })}
      />
      <TextField
        label="Version (optional)"
        placeholder="1.0.0"
        value={server.version}
        onChange={(event) => change({ version: event.target.value })}
      />
    </>
  );
}
