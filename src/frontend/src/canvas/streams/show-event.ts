import { showToast } from '#lib/window/toast.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { createCapturePreviewNodes, createSvgDisplayNodes } from '../results/side-nodes.js';
import { describeEvent } from './stream-notices.js';
import type { Turn } from './turn.js';
import { readUsageFields } from './usage-fields.js';

/** Puts on the canvas what happens while an answer arrives. */
export async function showEvent(turn: Turn, event: ChatStreamEvent): Promise<void> {
  const { provider, answers, tools } = turn;
  if (provider.ignoredEvents.includes(event.type)) return;
  const notice = describeEvent(event);
  if (notice) showToast(notice.text, notice.durationMs);

  switch (event.type) {
    case 'start':
      answers.noteSpeaker({ model: event.model });
      break;
    case 'tool-start':
      tools.start(event.tool);
      break;
    case 'tool-progress':
      tools.tell(event);
      break;
    case 'tool-result':
      showToolResult(turn, event);
      break;
    case 'thinking':
      answers.think(event.text);
      break;
    case 'assistantText':
      if (await (event.notice ? answers.note(event.text) : answers.say(event.text))) tools.closeGroup();
      break;
    case 'text-piece':
      if (await answers.write(event.text)) tools.closeGroup();
      break;
    case 'usage':
      showUsage(turn, event);
      break;
  }
}

function showToolResult(turn: Turn, event: Extract<ChatStreamEvent, { type: 'tool-result' }>): void {
  const { canvas, provider, tools, chain } = turn;
  const node = tools.finish(event);
  if (node && (node.isGroup || provider.followsToolResults)) {
    const reason = node.isGroup ? 'tool-group-result' : 'tool-result';
    canvas.followNode(node.id, `${reason}-${provider.name}`);
  }
  const outcome = { toolName: event.tool.name, result: event.result, projectId: canvas.projectId };
  const pictures = [...createCapturePreviewNodes(outcome), ...createSvgDisplayNodes(outcome)];
  for (const picture of pictures) chain.add(picture);
}

function showUsage(
  { canvas, answers, chain, inputNode }: Turn,
  event: Extract<ChatStreamEvent, { type: 'usage' }>,
): void {
  if (typeof event.inputTokens !== 'number') return;
  const fields = readUsageFields(event);
  const newest = answers.getCurrent()?.id ?? chain.getEnd()?.id ?? inputNode.id;
  for (const id of new Set([newest, inputNode.id])) canvas.updateNodeData(id, fields);
}
