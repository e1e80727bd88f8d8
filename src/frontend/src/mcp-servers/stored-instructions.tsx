/*
 * Shows the text stored for a server and lets the user edit it in place. One path serves for
 * reading and saving: useAnswer loads the text, useForm holds the draft beside it, and saving
 * posts the draft, loads the text again and closes the editor. Until the text has been read, only
 * a loading or error state is drawn.
 */
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import type { ServerInstructions } from '#shared/agents/mcp-servers.js';
import { ServerSection } from './server-section.js';

const TITLE = 'Stored LLM Instructions (Inactive)';

/** Notes for models that stand in the server's manifest. Nothing reads them yet. */
export function StoredInstructions({ serverId }: { serverId: string }) {
  const path = `/api/mcp-server-llm-instructions/${encodeURIComponent(serverId)}`;
  const { data, error, reload } = useAnswer<ServerInstructions>(path);
  // Form and editor must share this name, and the id in it keeps the drafts of two servers apart.
  const name = `mcp-instructions/${serverId}`;
  // Hooks must run in the same order on each render, so the form is set up before the answer is
  // there, with an empty text for the time being.
  const form = useForm({ name, stored: { llmInstructions: data?.llmInstructions ?? '' } });
  const [isAsked, setIsAsked] = useState(false);
  // isAsked only records that the user wants to edit; what is drawn depends on editor.isOpen.
  const editor = useEditor({ name, isAsked, onClose: () => setIsAsked(false) });
  const { attempt, isRunning } = useAttempts();

  // An error wins over data that is still there, so a failed reload hides the text and the editor
  // too.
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
  const { llmInstructions } = form.values;
  const save = async () => {
    // A rejected request skips the reload, so the text is read again only after it was saved.
    const send = () => sendJson('POST', path, { llmInstructions }).then(reload);
    // The editor closes only on a truthy result; otherwise it stays open.
    if (await attempt('Failed to save LLM instructions', () => form.save(send))) editor.close();
  };

  // Cancel does not close the editor directly but hands closing to form.leave, so the form can
  // deal with the draft first.
  if (editor.isOpen) {
    return (
      <ServerSection title={TITLE}>
        <TextArea
          label={TITLE}
          isLabelHidden
          value={llmInstructions}
          onChange={({ target }) => form.change({ llmInstructions: target.value })}
          className="[&_textarea]:min-h-[150px] [&_textarea]:resize-y [&_textarea]:font-mono [&_textarea]:text-xs"
        />
        <div className="flex gap-2">
          <Button isBusy={isRunning()} onClick={save}>
            Save Inactive Metadata
          </Button>
          <Button look="quiet" onClick={() => form.leave(editor.close)}>
            Cancel
          </Button>
        </div>
      </ServerSection>
    );
  }
  // An empty text counts as none: the button then offers to add one, and the explanation takes the
  // place of the text. Line breaks in a stored text are kept by whitespace-pre-wrap.
  return (
    <ServerSection
      title={TITLE}
      action={
        <Button size="small" onClick={() => setIsAsked(true)}>
          {stored ? 'Edit Inactive Metadata' : '+ Add Inactive Instruction Metadata'}
        </Button>
      }
    >
      <p className="whitespace-pre-wrap break-words text-ink-faint text-sm">
        {stored ||
          'Notes for models, which nothing reads yet. No inactive instruction metadata stored. This field is preserved for possible future enablement and is not used by V1.'}
      </p>
    </ServerSection>
  );
}
