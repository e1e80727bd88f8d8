import { SendHorizontal, Square } from 'lucide-react';
import { type CSSProperties, useEffect, useMemo, useRef } from 'react';
import { IconButton } from '#lib/ui/button.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useChatActions } from '../../canvas/actions/chat-actions.js';
import { useCanvas } from '../../canvas/controller/canvas-context.js';
import { ChoiceList } from '../../canvas/nodes/chat/input/choice-list.js';
import { FailureLine } from '../../canvas/nodes/chat/input/failure-line.js';
import type { useLocalModelChoice } from '../../canvas/nodes/chat/input/use-local-model-choice.js';
import { PromptBox } from '../../canvas/nodes/kit/prompt/prompt-box.js';
import { PROVIDER_LOOK } from '../../canvas/nodes/kit/provider-look.js';
import { type Conversation, findChoices } from '../conversation.js';
import { changeProvider, sendMessage } from '../next-message.js';
import { AttachFilesButton } from './attach-files-button.js';
import { AttachedFiles } from './attached-files.js';
import { ModelChoice } from './model-choice.js';
import { NoModelNotice } from './no-model-notice.js';
import { useChatDraft } from './use-chat-draft.js';
import { useMessageFiles } from './use-message-files.js';
import { useNextInput } from './use-next-input.js';
import type { useNextProvider } from './use-next-provider.js';

type ChatComposerProps = {
  conversation: Conversation;
  graph: { nodes: CanvasNode[]; edges: CanvasEdge[] };
  isAnswering: boolean;
  next: ReturnType<typeof useNextProvider>;
  localModel: ReturnType<typeof useLocalModelChoice>;
};

/** Where the next message is written. It can be written while an answer arrives, and sent afterwards. */
export function ChatComposer(props: ChatComposerProps) {
  const { conversation, graph, isAnswering, next, localModel } = props;
  const { openInput, lastInput } = conversation;
  const canvas = useCanvas();
  const { cancelStream } = useChatActions();
  const frame = useRef<HTMLElement>(null);
  const input = isAnswering ? null : openInput;
  const { draft, setDraft, keepForNext } = useChatDraft({ input, lastInput });
  const { provider, providers, hasNone } = next;
  const ensureInput = useNextInput(conversation);
  const attachFiles = useMessageFiles(frame, () => ensureInput(provider));

  const look = PROVIDER_LOOK[provider];
  const isBlocked = isAnswering || (provider === 'local' && !localModel.model);
  const canSend = !isBlocked && draft.trim() !== '';
  const cancelHandleId = isAnswering && textOf(lastInput?.data.cancelHandleId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they stand in the last answers, which seldom change
  const choices = useMemo(() => findChoices(conversation, graph), [conversation.end, openInput?.id]);

  const focus = () => frame.current?.querySelector('textarea')?.focus();
  useEffect(focus, []);

  function write(text: string): void {
    // The canvas has the message from its first letter on.
    if (text && !isAnswering) ensureInput(provider);
    setDraft(text);
  }

  function choose(next: ChatProvider): void {
    changeProvider(canvas, ensureInput(next), next);
    focus();
  }

  function send(message: string): void {
    const inputNodeId = ensureInput(provider);
    keepForNext(inputNodeId, message === draft ? '' : draft);
    const model = provider === 'local' ? localModel.model : undefined;
    void sendMessage(canvas, { inputNodeId, message, model });
    focus();
  }

  /** The button is gone then, and the user goes on here. */
  function stop(handleId: string): void {
    cancelStream(handleId);
    focus();
  }

  return (
    <section
      ref={frame}
      aria-label="Next message"
      className="mx-auto flex w-full max-w-3xl shrink-0 flex-col gap-2 px-4 pb-4"
      style={{ '--node-hue': look.accent } as CSSProperties}
    >
      {hasNone && <NoModelNotice />}
      {!isBlocked && choices.length >= 2 && <ChoiceList choices={choices} onChoose={send} />}
      {input && <FailureLine data={input.data} />}
      <AttachedFiles input={openInput} graph={graph} />
      <div className="flex flex-col [&_textarea]:field-sizing-content [&_textarea]:max-h-60 [&_textarea]:min-h-16 [&_textarea]:flex-none">
        <PromptBox
          value={draft}
          onChange={write}
          onSend={() => canSend && send(draft)}
          placeholder={`Message ${look.label}...`}
        />
      </div>
      <div className="flex items-center gap-2">
        <AttachFilesButton
          onAttach={(files) => {
            attachFiles(files);
            focus();
          }}
        />
        <ModelChoice {...{ provider, providers, localModel }} onChange={choose} disabled={isAnswering} />
        <span className="flex-1" />
        {cancelHandleId ? (
          <IconButton label="Stop the answer" look="secondary" onClick={() => stop(cancelHandleId)}>
            <Square className="fill-current" />
          </IconButton>
        ) : (
          <IconButton label="Send (Enter)" look="primary" disabled={!canSend} onClick={() => send(draft)}>
            <SendHorizontal />
          </IconButton>
        )}
      </div>
    </section>
  );
}
