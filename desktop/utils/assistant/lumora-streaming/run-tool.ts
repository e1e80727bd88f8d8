import type { ToolCallRecord } from '#shared/lumora/lumora-turn.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { contentToText } from '../../models/chat/chat-messages.js';
import { type ImageBlock, isImageBlock } from '../../models/chat/image-parts.js';
import { hasFailed } from '../../models/chat/tool-failure.js';
import { takeToolImages } from '../../models/chat/tool-image.js';
import type { ProposedToolCall } from '../../models/model-rounds/model-round.js';
import type { CallHandling } from '../../models/tool-loop/call-runner.js';
import type { TurnReport } from './turn-report.js';
import type { StreamTurnOptions } from './turn-types.js';

type ToolRunners = Pick<StreamTurnOptions, 'executeTool' | 'onSpecialTool'>;

type ToolOutcome = { text: string; images: ImageBlock[]; isError: boolean };

const MAX_RESULT_LENGTH = 60_000;
const RESULT_CUT = '\n\n[truncated by lumora-streaming: original payload exceeded 60 KB]';

/**
 * What they do is lost when something else follows: a canvas that has got more nodes is to be arranged once more. Where
 * nothing followed, once more does no harm.
 */
const REPEATABLE_TOOLS = new Set(['auto_layout_graph', 'clear_canvas', 'move_node', 'select_project']);

/** The interface shows no more, and conversations keep no more. */
const MAX_SHOWN_LENGTH = 4000;
const SHOWN_CUT = '\n\n[wire-truncated; full result retained server-side]';

/**
 * Runs the assistant's tools in front of the user's eyes. A call stands at its place in the text: where it is not known,
 * at the end.
 */
export function handleCalls(
  runners: ToolRunners,
  report: TurnReport,
  findPlace?: (call: ProposedToolCall) => number | undefined,
): CallHandling {
  return {
    async runCall(call, id) {
      const textPosAtCall = findPlace?.(call) ?? report.textLength();
      const shown = { id, name: call.name, args: call.arguments, textPosAtCall };
      await report.startTool(shown);
      const { text, images, isError } = await execute(runners, shown);
      await report.finishTool({
        ...shown,
        result: shortenText(text, MAX_SHOWN_LENGTH, SHOWN_CUT),
        status: isError ? 'error' : 'success',
      });
      return { call, result: text, images, isError };
    },
    readsAgain: true,
    mayRepeat: (name) => REPEATABLE_TOOLS.has(name),
  };
}

/** Never rejects: the model is told of a failure, and can react to it. */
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
      text: shortenText(contentToText(result), MAX_RESULT_LENGTH, RESULT_CUT),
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
