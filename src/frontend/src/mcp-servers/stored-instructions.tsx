import { useState } from 'react';
import type { ServerInstructions } from '../../../shared/mcp-servers.js';
import { sendJson } from '../lib/api.js';
import { Button } from '../lib/ui/button.js';
import { TextArea } from '../lib/ui/field.js';
import { ErrorState, LoadingState } from '../lib/ui/states.js';
import { useAnswer } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';
import { ServerSection } from './server-section.js';

const TITLE = 'Stored LLM Instructions (Inactive)';

/** Notes for models that stand in the server's manifest. Nothing reads them yet. */
export function StoredInstructions({ serverId }: { serverId: string }) {
  const path = `/api/mcp-server-llm-instructions/${encodeURIComponent(serverId)}`;
  const { data, error, reload } = useAnswer<ServerInstructions>(path);
  const [draft, setDraft] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts();

  if (!data || error) {
    // An editor that opened empty would replace a text that could not be read.
    return (
      <ServerSection title={TITLE}>
        {error ? (
          <ErrorState title="The instructions could not be loaded" message={error} onRetry={reload} />
        ) : (
          <LoadingState />
        )}
      </ServerSection>
    );
  }

  const stored = data.llmInstructions;
  const save = () =>
    attempt('Failed to save LLM instructions', async () => {
      await sendJson('POST', path, { llmInstructions: draft });
      await reload();
      // Whatever was typed meanwhile is not saved yet.
      setDraft((current) => (current === draft ? null : current));
    });

  if (draft !== null) {
    return (
      <ServerSection title={TITLE}>
        <TextArea
          label={TITLE}
          isLabelHidden
          value={draft}
          onChange={(event) => setDraft(event.target.value)}
          className="[&_textarea]:min-h-[150px] [&_textarea]:resize-y [&_textarea]:font-mono [&_textarea]:text-xs"
        />
        <div className="flex gap-2">
          <Button isBusy={isRunning()} onClick={save}>
            Save Inactive Metadata
          </Button>
          <Button look="quiet" onClick={() => setDraft(null)}>
            Cancel
          </Button>
        </div>
      </ServerSection>
    );
  }
  return (
    <ServerSection
      title={TITLE}
      action={
        <Button size="small" onClick={() => setDraft(stored)}>
          {stored ? 'Edit Inactive Metadata' : '+ Add Inactive Instruction Metadata'}
        </Button>
      }
    >
      <p className="whitespace-pre-wrap break-words text-ink-faint text-sm">
        {stored ||
          'No inactive instruction metadata stored. This field is preserved for possible future enablement and is not used by V1.'}
      </p>
    </ServerSection>
  );
}
