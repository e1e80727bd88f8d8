import { SendHorizontal } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { Badge } from '#lib/ui/badge.js';
import { raise } from '#lib/window/window-events.js';
import { readAuthor, USER } from '#shared/graph/message-author.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { FailureLine } from '../../chat/input/failure-line.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatInputData } from '../../kit/node-data.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import { PromptBox } from '../../kit/prompt/prompt-box.js';
import { useDraft } from '../../kit/prompt/use-draft.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { ProviderChips } from './provider-chips.js';

type OrchestratorInputData = ChatInputData & { selectedProviders?: unknown };

const ASSISTANT = 'lumora-orchestrator';

/** A message to several models. What an AI has written there must not be taken for the user's own, nor theirs for an AI's. */
export function OrchestratorInputNode({ id, data, selected }: CanvasNodeProps<OrchestratorInputData>) {
  const canvas = useCanvas();
  const availability = useProviderAvailability();
  const { interactionState: state = 'ready', userMessage = '', isLocked } = data;
  const source = readAuthor({ id, type: 'orchestratorInput', data });
  const providers = Array.isArray(data.selectedProviders) ? data.selectedProviders : ['claude'];

  // The message stays in the box whatever becomes of it.
  const [draft, setDraft] = useDraft(id, { userMessage });
  const [shownMessage, setShownMessage] = useState(userMessage);
  if (userMessage !== shownMessage) {
    setShownMessage(userMessage);
    if (userMessage) setDraft(userMessage);
  }

  const isOwn = source === USER || (draft !== '' && draft !== userMessage);
  const canSend = state === 'ready' && !isLocked && draft.trim() !== '' && providers.length > 0;

  function send(): void {
    if (!canSend) return;
    const { threadId } = data;
    raise('kestrelbay:orchestrator-input-submit', {
      nodeId: id,
      content: draft,
      providers,
      source,
      threadId,
    });
  }

  return (
    <NodeShell {...{ id, data, selected }} look={PROVIDER_LOOK.lumora} minWidth={320} minHeight={220}>
      <div className="pointer-events-none absolute inset-[3px] rounded-md border-(--node-hue) border-2 border-dotted" />
      <NodeHeader
        icon={PROVIDER_LOOK.lumora.icon}
        title={data.label || 'Orchestrator Input'}
        isBypassed={data.bypassed}
      >
        {isOwn ? (
          <Badge>You</Badge>
        ) : (
          <span
            className="uppercase"
            title={`AI-authored input (source: ${source}). Downstream identity systems should treat this content as AI voice, not user voice.`}
          >
            <Badge tone="sun">AI · {source === ASSISTANT ? 'Lumora' : 'Agent'}</Badge>
          </span>
        )}
      </NodeHeader>
      <div className="flex flex-1 flex-col gap-2 p-2.5">
        <ProviderChips
          selected={providers}
          onChange={(selectedProviders) => canvas.updateNodeData(id, { selectedProviders })}
          availability={availability}
          isLocked={isLocked}
        />
        <FailureLine data={data} />
        <div className="flex flex-1" onKeyDownCapture={keepPlainEnter}>
          <PromptBox
            value={draft}
            onChange={setDraft}
            onSend={send}
            placeholder={
              isOwn ? 'Your message to several models…' : 'Message authored by Lumora as orchestrator…'
            }
            isDisabled={state !== 'ready' || isLocked}
          />
        </div>
        <div className="flex items-center justify-end gap-2">
          {state === 'processing' && (
            <span role="status" className="text-ink-soft text-xs italic">
              Processing…
            </span>
          )}
          <NodeButton look="filled" disabled={!canSend} onClick={send}>
            <SendHorizontal aria-hidden />
            Send
          </NodeButton>
        </div>
      </div>
    </NodeShell>
  );
}

/** Somebody edits a longer text here: Enter breaks the line, and only together with Ctrl or Cmd it sends. */
function keepPlainEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && !event.ctrlKey && !event.metaKey) event.stopPropagation();
}
