import type { CanvasNode, NodeData, StreamStatus } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/graph/random-id.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { listIn, textIn } from '../graph/node-fields.js';
import { addNotice } from './add-notice.js';
import type { StreamProvider } from './stream-providers.js';
import type { TurnChain } from './turn-chain.js';

type Options = {
  canvas: CanvasOps;
  provider: StreamProvider;
  inputNode: CanvasNode;
  chain: TurnChain;
};

/** What the model says during one turn: a node for each text, or one that grows. */
export function createAnswerNodes({ canvas, provider, inputNode, chain }: Options) {
  const nodeIds: string[] = [];
  const thoughts: string[] = [];
  let textCount = 0;
  let spokenText = '';
  let model = '';

  /** True when the text got a node of its own. */
  async function say(text: string): Promise<boolean> {
    textCount++;
    spokenText += text;
    const current = getCurrent();
    if (provider.isLocal && current) {
      canvas.updateNodeData(current.id, { content: spokenText });
      return false;
    }
    await addNode(text, String(textCount));
    return true;
  }

  /** For the user alone: below what the model has said, or in its place. True when it got a node of its own. */
  async function note(notice: string): Promise<boolean> {
    const isFirst = !getCurrent();
    if (isFirst) await addNode('', 'n');
    const current = getCurrent();
    if (!current) return false;
    addNotice(canvas, current.id, notice);
    return isFirst;
  }

  /** The user learns from each answer which model it is from. */
  function noteModel(modelId: string): void {
    model = modelId;
  }

  /** Belongs to the text that comes next. */
  function think(text: string): void {
    if (text) thoughts.push(text);
  }

  async function addNode(text: string, number: string): Promise<void> {
    // The node goes below others, whose heights are known only once they have been drawn.
    await canvas.settle();
    const thought = thoughts.splice(0).join('\n\n');
    const suffix = provider.isLocal ? '' : `_t${number}`;
    const node = {
      id: `turn_${inputNode.id}_${provider.answerTag}_${randomId(4)}${suffix}`,
      type: provider.answerType,
      style: { width: TALK_WIDTH },
      data: {
        label: `${provider.name}:`,
        content: text,
        segments: [
          ...(thought ? [{ type: 'thought', content: thought }] : []),
          { type: 'assistantText', content: text },
        ],
        timestamp: new Date().toISOString(),
        streamStatus: 'streaming' as const,
        ...(model && { model }),
      },
    };
    chain.add(node);
    nodeIds.push(node.id);
    canvas.followNode(node.id, `assistantText-${provider.name}`);
  }

  function getCurrent(): CanvasNode | undefined {
    return canvas.getNode(nodeIds.at(-1) ?? '');
  }

  /** Makes up for what the stream has told only at its end. */
  async function ensureAnswer(finalText: string): Promise<void> {
    if (nodeIds.length === 0 && (finalText || provider.showsEmptyAnswer)) await addNode(finalText, 'f');
    const current = getCurrent();
    if (current && !current.data.content && finalText) rewrite(finalText);
  }

  /** Gives the newest answer its final text; the thoughts before it stay. */
  function rewrite(text: string): void {
    const current = getCurrent();
    if (!current) return;
    const kept = listIn(current.data.segments).filter(
      (segment) => isRecord(segment) && segment.type === 'thought',
    );
    const segments = [...kept, { type: 'assistantText', content: text }];
    canvas.setNodes((nodes) =>
      nodes.map((node) =>
        node.id === current.id ? { ...node, data: { ...node.data, content: text, segments } } : node,
      ),
    );
  }

  /** Keeps something with the newest answer. */
  function annotate(fields: NodeData): void {
    const current = getCurrent();
    if (current) canvas.updateNodeData(current.id, fields);
  }

  /** Ends all answers of this turn; those of other turns go on. */
  function end(streamStatus: StreamStatus, error?: string): void {
    const fields = error ? { streamStatus, error } : { streamStatus };
    canvas.setNodes((nodes) =>
      nodes.map((node) =>
        nodeIds.includes(node.id) && node.data.streamStatus === 'streaming'
          ? { ...node, data: { ...node.data, ...fields } }
          : node,
      ),
    );
  }

  return {
    say,
    note,
    noteModel,
    think,
    ensureAnswer,
    rewrite,
    annotate,
    end,
    getCurrent,
    getText: () => textIn(getCurrent()?.data.content),
    getSpokenText: () => spokenText,
  };
}
