/*
 * Draws one input node and picks its body by state: the sent prompt while a message is being
 * processed or has been sent, otherwise a composer, local or cloud by the provider of the kind.
 * The draft is held here and not in the composer, so it does not depend on the composer staying in
 * place.
 */
import type { ChatInputData } from '../../kit/node-data.js';
import { NodeShell } from '../../kit/node-shell.js';
import { useDraft } from '../../kit/prompt/use-draft.js';
import { useResetHeightOnSend } from '../../kit/prompt/use-reset-height-on-send.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CloudComposer } from './cloud-composer.js';
import { InputHeader } from './input-header.js';
import { INPUT_KINDS } from './input-kinds.js';
import { LocalComposer } from './local-composer.js';
import { SentPrompt } from './sent-prompt.js';

/** Where the user writes to one model, and afterwards what they wrote. */
export function ChatInputNode({ id, type, data, selected }: CanvasNodeProps<ChatInputData>) {
  // `CHAT_NODES` registers this component under the keys of `INPUT_KINDS`, so a kind is found.
  const kind = INPUT_KINDS[type]!;
  const { interactionState: state = 'ready' } = data;
  // What the button sent was never a draft, so it must not become one when it fails.
  const isTyped = data.userMessage !== kind.continuation?.prompt;
  // The empty message is only for the draft; the shell and the composer still get the full data.
  const [draft, setDraft] = useDraft(id, isTyped ? data : { ...data, userMessage: '' });
  useResetHeightOnSend(id, state);
  const isSent = state === 'processing' || state === 'sent';
  const Composer = kind.provider === 'local' ? LocalComposer : CloudComposer;
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={PROVIDER_LOOK[kind.provider]}
      minWidth={300}
      isTalk
      minHeight={isSent ? 60 : 150}
      isStreaming={state === 'processing'}
    >
      <InputHeader {...{ id, kind, data }} />
      {isSent ? (
        <SentPrompt kind={kind} data={data} />
      ) : (
        <Composer {...{ id, type, kind, data, draft, setDraft }} />
      )}
    </NodeShell>
  );
}
