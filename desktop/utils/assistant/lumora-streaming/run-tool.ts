import { cutText } from '../../../../src/shared/cut-text.js';
import type { ToolCallRecord } from '../../../../src/shared/lumora-turn.js';
import { errorMessage } from '../../../../src/shared/unknown-values.js';
import { contentToText } from '../../models/chat/chat-messages.js';
import { type ImageBlock, isImageBlock } from '../../models/chat/image-parts.js';
import { hasFailed } from '../../models/chat/tool-failure.js';
import { takeToolImages } from '../../models/chat/tool-image.js';
import type { TurnReport } from './turn-report.js';
import type { StreamTurnOptions } from './turn-types.js';

export type ToolRunners = Pick<StreamTurnOptions, 'executeTool' | 'onSpecialTool'>;

export type ToolOutcome = { text: string; images: ImageBlock[]; isError: boolean };

const MAX_RESULT_LENGTH = 60_000;
const RESULT_CUT = '\n\n[truncated by lumora-streaming: original payload exceeded 60 KB]';

/** The interface shows no more, and conversations keep no more. */
const MAX_SHOWN_LENGTH = 4000;
const SHOWN_CUT = '\n\n[wire-truncated; full result retained server-side]';

/** Runs a tool in front of the user's eyes. Never rejects: the model is told of a failure, and can react to it. */
export async function runTool(
  runners: ToolRunners,
  report: TurnReport,
  call: Pick<ToolCallRecord, 'id' | 'name' | 'args' | 'textPosAtCall'>,
): Promise<ToolOutcome> {
  await report.startTool(call);
  const outcome = await execute(runners, call);
  await report.finishTool({
    ...call,
    result: shorten(outcome.text, MAX_SHOWN_LENGTH, SHOWN_CUT),
    status: outcome.isError ? 'error' : 'success',
  });
  return outcome;
}

async function execute(
  { executeTool, onSpecialTool }: ToolRunners,
  { name, args }: Pick<ToolCallRecord, 'name' | 'args'>,
): Promise<ToolOutcome> {
  try {
    const special = await onSpecialTool?.(name, args);
    if (special) {
      const { resultText, isError = false, imageBlock } = special;
      return { text: resultText, images: imageBlock ? [imageBlock] : [], isError };
    }
    if (!executeTool) return fail(`Tool executor not available for ${name}.`);
    const { result, images } = takeToolImages(await executeTool(name, args));
    if (result === undefined || result === null) return fail('Tool error: the tool gave no result');
    return {
      text: shorten(contentToText(result), MAX_RESULT_LENGTH, RESULT_CUT),
      images: images.filter(isImageBlock),
      isError: hasFailed(result),
    };
  } catch (error) {
    return fail(`Tool error: ${errorMessage(error)}`);
  }
}

function fail(text: string): ToolOutcome {
  return { text, images: [], isError: true };
}

function shorten(text: string, length: number, mark: string): string {
  return text.length > length ? cutText(text, length) + mark : text;
}
