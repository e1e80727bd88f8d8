import { isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';
import { hasImageBlock, toOpenAIContent } from '../../../utils/chat/image-parts.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { LocalTurn } from './local-turn.js';

/** The vision server asks for no key, but its clients do not go without one. */
const PLACEHOLDER_KEY = 'local';

/** Answers a turn with pictures through a model that sees them. False when another way must be found. */
export async function answerWithVision(chat: ChatToolkit, turn: LocalTurn): Promise<boolean> {
  const { visionSidecar, streamOpenAI, debugLog } = chat;
  const { filename, system, messages, tools, executeTool, writeEvent, write, signal } = turn;
  if (!visionSidecar || !streamOpenAI || !isV1CapabilityEnabled('visionSidecar')) return false;
  const canSee = visionSidecar.isVisionModel(filename) && visionSidecar.isInstalled();
  if (!canSee || !messages.some(({ content }) => hasImageBlock(content))) return false;
  try {
    const { baseURL } = await visionSidecar.ensureStarted({ filename });
    write({ type: 'vision-status', engine: 'sidecar', model: filename, seeing: true });
    await streamOpenAI({
      apiKey: PLACEHOLDER_KEY,
      baseURL,
      model: filename,
      systemPrompt: system,
      messages: messages.map(({ role, content }) => ({ role, content: toOpenAIContent(content) })),
      tools,
      executeTool,
      writeEvent,
      isAbortedRef: {
        get current() {
          return signal.aborted;
        },
      },
      debugLog,
    });
    return true;
  } catch (error) {
    write({ type: 'vision-status', engine: 'fallback', error: chat.describeFailure(error) });
    // Nobody is left to answer in another way.
    return signal.aborted;
  }
}
