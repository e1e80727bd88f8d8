import { MessagesSquare } from 'lucide-react';
import { useRef } from 'react';
import { Main } from '#lib/ui/main.js';
import { EmptyState } from '#lib/ui/states.js';
import { useHeldFocus } from '#lib/ui/use-held-focus.js';
import { useNavigation } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { listOf, ownValue, textOf } from '#shared/values/unknown-values.js';
import { addBranch } from '../canvas/actions/branches.js';
import { useCanvas, useCanvasState } from '../canvas/controller/canvas-context.js';
import { GraphScope } from '../canvas/controller/graph-scope.js';
import { deleteNodes } from '../canvas/controller/user-changes.js';
import { readTextBox } from '../canvas/graph/kept-drafts.js';
import { useLocalModelChoice } from '../canvas/nodes/chat/input/use-local-model-choice.js';
import { findOrigin } from '../canvas/streams/message-author.js';
import { GraphLoading } from '../canvas/surface/graph-loading.js';
import { LoadFailure } from '../canvas/surface/load-failure.js';
import { SaveProblem } from '../canvas/surface/save-problem.js';
import { useTakeBackKey } from '../canvas/surface/use-canvas-keys.js';
import { ChatHeader } from './chat-header.js';
import { ChatComposer } from './composer/chat-composer.js';
import { useNextProvider } from './composer/use-next-provider.js';
import { listExchange, listTalk } from './list-talk.js';
import { ForkSwitch } from './messages/fork-switch.js';
import { MessageList } from './messages/message-list.js';
import { TurnState } from './messages/turn-state.js';
import { changeProvider, sendMessage, startConversation } from './next-message.js';
import { useConversations } from './use-conversations.js';

type ChatViewProps = {
  graphId: string;
  projectId: string;
  onSwitchProject: (projectId: string) => void;
  onSwitchToFlows: () => void;
};

/** A graph as conversations from top to bottom. Another graph needs a component of its own: give its id as the key. */
export function ChatView(props: ChatViewProps) {
  return (
    <GraphScope graphId={props.graphId} projectId={props.projectId}>
      <OpenChat {...props} />
    </GraphScope>
  );
}

function OpenChat(props: ChatViewProps) {
  const canvas = useCanvas();
  const frame = useRef<HTMLElement>(null);
  useHeldFocus(frame);
  useTakeBackKey();
  const phase = useCanvasState((state) => state.phase);
  const {
    graph,
    chains,
    chain,
    beginning,
    listNodeIds,
    conversation,
    asked,
    openConversation,
    followBranch,
  } = useConversations();
  const { lastInput } = conversation;
  const isAnswering = lastInput?.data.interactionState === 'processing';
  const next = useNextProvider(conversation);
  const { provider } = next;
  const localModel = useLocalModelChoice(textOf(conversation.openInput?.data.model));

  /** Whoever is chosen now answers, and what another model has said to the question stays with it. */
  function askAgain(question: CanvasNode): void {
    const message = textOf(question.data.userMessage);
    const isAnswered = canvas.getEdges().some(({ source }) => source === question.id);
    if (question.type === 'orchestratorInput') askSeveral(question, message);
    else if (isAnswered && isForOther(question)) askBeside(question, message);
    else {
      followBranch(question.id);
      send(question.id, message);
    }
  }

  /** Those that were asked before, as far as they have not answered. */
  function askSeveral({ id, data }: CanvasNode, content: string): void {
    const chosen = listOf(data.selectedProviders).map(textOf);
    const providers = chosen.length > 0 ? chosen : ['claude'];
    raise('kestrelbay:orchestrator-input-submit', { nodeId: id, content, providers });
  }

  function rewrite(question: CanvasNode, message: string): void {
    askBeside(question, message);
    write();
  }

  /** Nothing was said before the first question, so another one in its place begins a conversation. */
  function askBeside(question: CanvasNode, message: string): void {
    const id = addBranch(canvas, question, { message, ...findOrigin(question, message) });
    const first = conversation.messages.find(({ role }) => role === 'user' || role === 'assistant');
    if (first?.id === question.id) openConversation(id);
    else followBranch(id);
    send(id, message);
  }

  function send(inputNodeId: string, message: string): void {
    const node = canvas.getNode(inputNodeId);
    if (node && isForOther(node)) changeProvider(canvas, inputNodeId, provider);
    const model = provider === 'local' ? localModel.model : undefined;
    void sendMessage(canvas, { inputNodeId, message, model });
  }

  function isForOther({ type = '' }: CanvasNode): boolean {
    return ownValue(NODE_TYPE_PROVIDER, type) !== provider;
  }

  function start(): void {
    openConversation(startConversation(canvas, conversation));
    write();
  }

  function deleteConversation(): void {
    deleteNodes(canvas, listTalk(graph, listNodeIds()), {
      deletion: 'The conversation is deleted.',
      onReturn: () => chain && openConversation(chain.id),
    });
  }

  /** The canvas shows the conversation that was read here; instead of an empty one, what it has shown before. */
  function switchToFlows(): void {
    const { openInput, end } = conversation;
    const isBegun = end || (openInput && readTextBox(canvas.graphId, openInput));
    const place = openInput ?? end;
    if (place && isBegun) useNavigation.setState({ initialNodeIds: [place.id] });
    props.onSwitchToFlows();
  }

  const write = () =>
    frame.current?.querySelector<HTMLElement>('[aria-label="Next message"] textarea')?.focus();
  const actions = {
    onAskAgain: askAgain,
    onRewrite: rewrite,
    onDelete: ({ id }: CanvasNode) =>
      deleteNodes(canvas, listExchange(graph, id), { deletion: 'The question is deleted with its answer.' }),
  };

  return (
    <Main ref={frame} className="flex h-full flex-col overflow-y-auto">
      <ChatHeader
        {...props}
        {...{ chains, chain }}
        onSwitchToFlows={switchToFlows}
        onOpen={openConversation}
        onStart={start}
        onRename={(chatName) => chain && canvas.updateNodeData(chain.rootNodeId, { chatName })}
        onDelete={deleteConversation}
      />
      {phase === 'loading' && <GraphLoading />}
      {phase === 'failed' && <LoadFailure />}
      {phase === 'ready' && (
        <>
          <div className="fills-rest relative">
            <MessageList
              key={chain?.id}
              conversation={conversation}
              graph={graph}
              actions={isAnswering ? undefined : actions}
              asked={asked}
              onFollowBranch={followBranch}
              start={beginning && <ForkSwitch fork={beginning} onFollow={openConversation} />}
            >
              {lastInput ? (
                <TurnState lastInput={lastInput} onRetry={askAgain} />
              ) : (
                <EmptyState
                  icon={<MessagesSquare />}
                  title="What would you like to talk about?"
                  hint="Files that you drop or paste here go along. All of it is on the canvas as well, where it can branch and meet other models."
                />
              )}
            </MessageList>
            <SaveProblem />
          </div>
          <ChatComposer {...{ conversation, graph, isAnswering, next, localModel }} />
        </>
      )}
    </Main>
  );
}
