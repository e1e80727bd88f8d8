import { endGrowingText, showGrowingText } from '#lib/markdown/growing-texts.js';
import type { CanvasNode, NodeData, StreamStatus } from '#shared/graph/graph-records.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import type { ChatSegment } from '../nodes/kit/node-data.js';
import { addNotice } from './add-notice.js';
import { markOf } from './next-input.js';
import type { StreamProvider } from './stream-providers.js';
import type { TurnChain } from './turn-chain.js';

type Options = {
  canvas: CanvasOps;
  provider: StreamProvider;
  inputNode: CanvasNode;
  threadId: string;
  chain: TurnChain;
  /** By which the user can stop the turn. */
  turnId: string;
};

/** So often the graph gets what has come of a text, for other windows and for one that breaks off. */
const KEEP_EVERY_MS = 2500;

type Speaker = { model?: string; provider?: string };

/** What the model says during one turn: a node for each text, or one that grows. */
export function createAnswerNodes({ canvas, provider, inputNode, threadId, chain, turnId }: Options) {
  const nodeIds: string[] = [];
  const thoughts: string[] = [];
  let textCount = 0;
  let spokenText = '';
  let speaker: Speaker = {};
  /** What has come of a text that is being written; null between texts. */
  let growing: string | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** True when the text got a node of its own. */
  async function say(text: string): Promise<boolean> {
    // All that a local model says makes one answer.
    if (provider.isLocal) {
      spokenText += text;
      return write(text);
    }
    // The assistant says something whole each time.
    spokenText += provider.assistant && spokenText ? `\n\n${text}` : text;
    if (growing === null) {
      await addNode(text, String(++textCount));
      return true;
    }
    growing = text;
    finishWriting();
    // What comes next goes below it.
    await canvas.settle();
    return false;
  }

  /** The next words of a text, which `say` gives as a whole in the end. True when it got a node of its own. */
  async function write(words: string): Promise<boolean> {
    if (growing === null) {
      growing = words;
      await addNode(words, String(++textCount), { isGrowing: true });
      return true;
    }
    growing += words;
    const current = getCurrent();
    if (current) showGrowingText(current.id, growing, keepGrown);
    timer ??= setTimeout(keepGrown, KEEP_EVERY_MS);
    return false;
  }

  function keepGrown(): void {
    clearTimeout(timer);
    timer = undefined;
    showText(growing ?? '', { isGrowing: true });
  }

  /** Shows all that has come of a text that is being written. */
  function finishWriting(): void {
    clearTimeout(timer);
    timer = undefined;
    if (growing === null) return;
    showText(growing);
    endGrowingText(getCurrent()?.id ?? '');
    growing = null;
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

  /** The user learns from each answer which model it is from, which may turn out only while it is written. */
  function noteSpeaker(newSpeaker: Speaker): void {
    speaker = newSpeaker;
    for (const id of nodeIds) canvas.updateNodeData(id, speaker);
  }

  /** Belongs to the text that comes next. */
  function think(text: string): void {
    if (text) thoughts.push(text);
  }

  /** Says in the place of an answer why there is none. What was said before belongs to it, and is not sent on either. */
  async function addFailure(reason: string): Promise<void> {
    end('error');
    await addNode(`⚠️ ${reason}`, 'e', { streamStatus: 'error' });
  }

  async function addNode(
    text: string,
    number: string,
    { isGrowing, streamStatus = 'streaming' }: { isGrowing?: true; streamStatus?: StreamStatus } = {},
  ): Promise<void> {
    // The node goes below others, whose heights are known only once they have been drawn.
    await canvas.settle();
    const suffix = provider.isLocal || provider.assistant ? '' : `_t${number}`;
    const id = `turn_${inputNode.id}_${provider.answerTag}_${markOf(turnId)}${suffix}`;
    const node = {
      id: nodeIds.includes(id) ? `${id}_${nodeIds.length}` : id,
      type: provider.answerType,
      style: { width: TALK_WIDTH },
      data: {
        label: `${provider.name}:`,
        content: text,
        segments: [
          ...takeThoughts(),
          { type: 'assistantText', content: text, ...(isGrowing && { isGrowing }) },
        ],
        timestamp: new Date().toISOString(),
        streamStatus,
        cancelHandleId: turnId,
        ...(provider.assistant && { threadId }),
        ...speaker,
      },
    };
    chain.add(node);
    nodeIds.push(node.id);
    // After a failure the user stays with the message, which can be sent again.
    if (streamStatus !== 'error') canvas.followNode(node.id, `assistantText-${provider.name}`);
  }

  function takeThoughts() {
    const content = thoughts.splice(0).join('\n\n');
    return content ? [{ type: 'thought', content }] : [];
  }

  /** The user may have deleted it, and gets all of it when they take that back. */
  function getCurrent(): CanvasNode | undefined {
    return canvas.getEvenDeleted(nodeIds.at(-1) ?? '');
  }

  function isShown(): boolean {
    return canvas.getNode(nodeIds.at(-1) ?? '') !== undefined;
  }

  /** Makes up for what the stream has told only at its end. */
  async function ensureAnswer(finalText: string): Promise<void> {
    finishWriting();
    if (nodeIds.length === 0 && (finalText || provider.showsEmptyAnswer)) await addNode(finalText, 'f');
    const current = getCurrent();
    if (current && !current.data.content && finalText) rewrite(finalText);
  }

  /** Gives the newest answer its final text; the thoughts before it stay. */
  function rewrite(text: string): void {
    finishWriting();
    showText(text);
  }

  function showText(text: string, piece: Partial<ChatSegment> = {}): void {
    const current = getCurrent();
    if (!current) return;
    const kept = listOf(current.data.segments).filter(
      (segment) => isRecord(segment) && segment.type === 'thought',
    );
    const segments = [...kept, ...takeThoughts(), { type: 'assistantText', content: text, ...piece }];
    canvas.updateNodeData(current.id, { content: text, segments });
  }

  /** Keeps something with the newest answer. */
  function annotate(fields: NodeData): void {
    const current = getCurrent();
    if (current) canvas.updateNodeData(current.id, fields);
  }

  /** Ends all answers of this turn; those of other turns go on. Only the newest can be half, and tells the error. */
  function end(streamStatus: StreamStatus, error?: string): void {
    finishWriting();
    const fields = { streamStatus, cancelHandleId: undefined };
    const earlier = streamStatus !== 'complete' && { isWhole: true };
    const newest = error && { error };
    for (const id of nodeIds) {
      if (canvas.getEvenDeleted(id)?.data.streamStatus !== 'streaming') continue;
      canvas.updateNodeData(id, { ...fields, ...(id === nodeIds.at(-1) ? newest : earlier) });
    }
  }

  return {
    say,
    write,
    note,
    noteSpeaker,
    think,
    addFailure,
    ensureAnswer,
    rewrite,
    annotate,
    end,
    getCurrent,
    isShown,
    getText: () => textOf(getCurrent()?.data.content),
    getSpokenText: () => spokenText,
  };
}
