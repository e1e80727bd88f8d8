import { Settings } from 'lucide-react';
import { useState } from 'react';
import { useSettings } from '#lib/settings/settings.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { nameAuthor, readAuthor } from '#shared/graph/message-author.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { sendRoundtable } from '../../../arrivals/send-roundtable.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { FailureLine } from '../../chat/input/failure-line.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatInputData } from '../../kit/node-data.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import { DraftFacts } from '../../kit/prompt/draft-facts.js';
import { PromptBox } from '../../kit/prompt/prompt-box.js';
import { SentMessage } from '../../kit/prompt/sent-message.js';
import { useDraft } from '../../kit/prompt/use-draft.js';
import { useResetHeightOnSend } from '../../kit/prompt/use-reset-height-on-send.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { ConfigPanel } from './config-panel.js';
import { findThreshold, PARTICIPANTS } from './participants.js';
import { useRoundtableConfig } from './use-roundtable-config.js';

type RoundtableInputData = ChatInputData & { roundtableConfig?: unknown };

/** Asks several models the same question, and says who they are and how their answers are brought together. */
export function RoundtableInputNode({ id, data, selected }: CanvasNodeProps<RoundtableInputData>) {
  const canvas = useCanvas();
  const actions = useChatActions();
  const availability = useProviderAvailability();
  const { data: settings } = useSettings();
  const [config, changeConfig] = useRoundtableConfig(id, data.roundtableConfig, availability);
  const [isConfigOpen, setIsConfigOpen] = useState(true);
  const { interactionState: state = 'ready', userMessage } = data;
  const author = nameAuthor(readAuthor({ data }));
  const [draft, setDraft] = useDraft(id, data);
  useResetHeightOnSend(id, state);
  const { icon: Icon } = PROVIDER_LOOK.lumora;
  const hasParticipants = PARTICIPANTS.some((participant) => config[participant]);
  const canSend = hasParticipants && draft.trim() !== '';

  function send(): void {
    const node = canvas.getNode(id);
    if (node && canSend) sendRoundtable(actions, node, draft);
  }

  return (
    <NodeShell
      {...{ id, data, selected }}
      look={PROVIDER_LOOK.lumora}
      minWidth={400}
      minHeight={200}
      isStreaming={state === 'processing'}
    >
      <NodeHeader icon={Icon} title="Orchestrator Roundtable" isBypassed={data.bypassed} />
      {state === 'ready' && (
        <div className="flex min-h-35 flex-1 flex-col gap-1.5 p-2.5">
          <FailureLine data={data} />
          {!hasParticipants && (
            <p role="status" className="text-sun text-xs">
              Choose the models that take part.
            </p>
          )}
          <PromptBox
            value={draft}
            onChange={setDraft}
            onSend={send}
            placeholder="Enter your prompt for the Orchestrator Roundtable..."
          />
          <div className="flex items-center gap-1.5">
            <div className="flex-1">
              <DraftFacts nodeId={id} draft={draft} threshold={findThreshold(config, settings?.models)} />
            </div>
            <NodeButton
              look="filled"
              title="Send and stream per-model updates"
              disabled={!canSend}
              onClick={send}
            >
              <Icon aria-hidden />
              Send to Roundtable
            </NodeButton>
            <NodeButton aria-expanded={isConfigOpen} onClick={() => setIsConfigOpen(!isConfigOpen)}>
              <Settings aria-hidden />
              Config
            </NodeButton>
          </div>
        </div>
      )}
      {state !== 'ready' && userMessage && (
        <div className="flex flex-1 flex-col gap-1.5 pb-2">
          {author && <p className="px-3 pt-2 text-ink-faint text-xs">{author}</p>}
          <SentMessage text={userMessage} isByModel={author !== undefined} />
          {state === 'processing' && (
            <p role="status" className="text-center text-ink-soft text-sm italic">
              <InlineSpinner />{' '}
              {data.isWaiting ? 'Waiting for another answer…' : 'Orchestrating the roundtable...'}
            </p>
          )}
        </div>
      )}
      {isConfigOpen && <ConfigPanel config={config} onChange={changeConfig} availability={availability} />}
    </NodeShell>
  );
}
