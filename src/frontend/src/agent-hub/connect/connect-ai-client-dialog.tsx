import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { ChoiceCards } from '#lib/ui/choice-cards.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextField } from '#lib/ui/field.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { AI_CLIENTS, type AiClient } from './ai-clients.js';
import { ClientSetup } from './client-setup.js';
import type { SnippetMode } from './config-snippet.js';
import { useClientConfig } from './use-client-config.js';

type ConnectAiClientDialogProps = { isOpen: boolean; onClose: () => void };

/** Writes what an outside AI client needs to reach this Kestrelbay. What was chosen last is there again. */
export function ConnectAiClientDialog({ isOpen, onClose }: ConnectAiClientDialogProps) {
  const [client, setClient] = useState<AiClient>('claude-desktop');
  const [name, setName] = useState(suggestName('claude-desktop'));
  const [mode, setMode] = useState<SnippetMode>('full');
  const { config, error, reload } = useClientConfig({ isOpen, client, name });
  // Where the whole file must not be replaced, the entry stays the choice for the next client, too.
  if (config?.allowFullFile === false && mode === 'full') setMode('entry');

  function choose(next: AiClient): void {
    setClient(next);
    // Else the activity log would name another client. A name of the user's own stays.
    if (name === suggestName(client)) setName(suggestName(next));
  }

  return (
    <Dialog
      title="Connect an AI Client"
      description="Generate an MCP config snippet to connect Claude Code, Claude Desktop, or any MCP client to this Kestrelbay."
      width="large"
      isOpen={isOpen}
      onClose={onClose}
      footer={
        // What one comes for is the snippet.
        <Button onClick={onClose}>Done</Button>
      }
    >
      <div className="flex flex-col gap-5 pb-1">
        <ChoiceCards label="AI client" options={AI_CLIENTS} value={client} onChange={choose} />
        <TextField
          label="Client name (shows up in the audit log)"
          placeholder="e.g. claude-desktop-laptop"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        {error && <ErrorState message={error} onRetry={reload} />}
        {!config && !error && <LoadingState label="Generating config…" />}
        {config && <ClientSetup config={config} mode={mode} onModeChange={setMode} />}
      </div>
    </Dialog>
  );
}

function suggestName(client: AiClient): string {
  return client === 'generic' ? 'my-client' : `${client}-laptop`;
}
