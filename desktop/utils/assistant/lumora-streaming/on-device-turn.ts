import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { findDownloadedModel } from '../../models/local-models/find-downloaded-model.js';
import type { LocalChatEvent, LocalInference } from '../../models/local-models/local-inference-types.js';
import { createGuardedExecutor } from '../../models/tool-loop/guarded-executor.js';
import { describeImage, type ImageReader } from './image-note.js';
import { handleCalls } from './run-tool.js';
import { composeMessages } from './turn-messages.js';
import type { TurnReport } from './turn-report.js';
import type { StreamTurnOptions, TurnEnding } from './turn-types.js';

export type LocalEngine = Pick<LocalInference, 'getStatus' | 'listModels' | 'loadModel' | 'chatStream'>;

const NO_TOKENS = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheCreationTokens: 0 };

/** The engine works through the whole turn itself, and only has the tools run for it. */
export async function playOnDeviceTurn(
  engine: LocalEngine,
  ocr: ImageReader | null | undefined,
  turn: StreamTurnOptions,
  report: TurnReport,
): Promise<TurnEnding> {
  const { filename = null, fault } = await loadModel(engine, turn.model);
  if (fault) return { error: fault };

  const system = turn.systemPrompt + (await describeImage(ocr, turn));
  const messages = await composeMessages({ messages: turn.messages });
  const execute = createGuardedExecutor(handleCalls(turn, report));
  let isNewPiece = true;
  const ending: TurnEnding = {};

  async function executeTool(name: string, args: JsonRecord): Promise<string> {
    const { result, isError } = await execute(name, args);
    isNewPiece = true;
    const text = String(result);
    // Thrown, the engine tells the model that the tool has failed.
    if (isError) throw new Error(text);
    return text;
  }

  function onEvent(event: LocalChatEvent): void {
    if (event.type === 'error') ending.error = event.error;
    if (event.type === 'done' && event.result?.truncated) ending.stopReason = 'truncated';
    if (event.type !== 'assistantText') return;
    report.addText({ text: event.text, isNewPiece });
    isNewPiece = false;
  }

  report.addUsage(NO_TOKENS);
  const prompt = system ? [{ role: 'system', content: system }, ...messages] : messages;
  await engine.chatStream(prompt, turn.tools, executeTool, onEvent, turn.signal, filename);
  return ending;
}

/** Answers the file of the model, or why there is none. */
async function loadModel(
  engine: LocalEngine,
  wanted: string,
): Promise<{ filename?: string; fault?: string }> {
  try {
    const { loaded, modelName } = await engine.getStatus();
    if (loaded && modelName === wanted) return { filename: wanted };
    const found = findDownloadedModel(await engine.listModels(), wanted);
    if (!found) {
      return { fault: `Local model "${wanted}" isn't downloaded. Get it from Tools > Local Models.` };
    }
    const { filename } = found;
    if (!(loaded && modelName === filename)) await engine.loadModel(filename);
    return { filename };
  } catch (error) {
    return { fault: `Local model load failed: ${errorMessage(error)}` };
  }
}
