import { hasFailed } from '../../../utils/models/chat/tool-failure.js';
import { type FinishedToolCall, takeToolImages } from '../../../utils/models/chat/tool-image.js';
import type { ProposedToolCall } from '../../../utils/models/chat/tool-loop-guard.js';
import type { ExecuteRequestTool } from '../local-services.js';
import type { TurnRecord } from './turn-record.js';

/** Runs a tool and records the call. A tool that fails gives a result like any other, which the model can react to. */
export async function runTool(
  executeTool: ExecuteRequestTool,
  record: TurnRecord,
  { name, arguments: args }: ProposedToolCall,
): Promise<FinishedToolCall> {
  const { result, images } = takeToolImages(await executeTool(name, args));
  if (result === undefined || result === null) throw new Error(`The tool ${name} gave no result`);
  const status = hasFailed(result) ? 'error' : 'success';
  record.add({ type: 'toolCall', name, arguments: args, result, status });
  return { name, args, result, images };
}
