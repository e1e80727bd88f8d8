import { errorMessage } from '#shared/values/unknown-values.js';
import type { FittedTools } from '../../../utils/models/chat/fit-tool-count.js';
import { type ImageBlock, isImageBlock } from '../../../utils/models/chat/image-parts.js';
import { toToolResult } from '../../../utils/models/chat/tool-image.js';
import type { ProposedToolCall, ToolResult } from '../../../utils/models/model-rounds/model-round.js';
import type { CallHandling } from '../../../utils/models/tool-loop/call-runner.js';
import { findBuiltInTool } from '../../../utils/tools/catalogue/built-in-tools.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ExecuteRequestTool } from '../local-services.js';
import type { ProviderRequest } from './provider-request.js';

/** What they do to the user's files cannot be taken back. */
export const WRITE_TOOLS: ReadonlySet<string> = new Set([
  'write_file_content',
  // The same tool answers to these names too.
  'fs-write',
  'fs_write',
  'create_directory',
  'move_file',
  'copy_file',
  'delete_file',
  'edit_file_section',
  'insert_lines',
  'find_and_replace',
  'apply_patch_set',
]);

/**
 * What a model may repeat in one turn. A tool of the user's own servers may act on what changes under it: each click on
 * "Next" shows another page.
 */
export const REPETITION: Pick<CallHandling, 'readsAgain' | 'mayRepeat'> = {
  readsAgain: true,
  mayRepeat: (name) => !findBuiltInTool(name),
};

/** The tools that make sense in the request's project. */
export function listRequestTools(
  chat: ChatToolkit,
  { provider, messages, toolMode, account: { projectId } }: ProviderRequest,
): Promise<FittedTools> {
  const { filterContextualTools, projectIndexUtils } = chat;
  return chat.offerTools({ toolMode, provider, messages, projectId }, (tools) =>
    filterContextualTools(tools, { projectId, projectIndexUtils }),
  );
}

/** A model may call tools that it was never offered, so leaving them out of the list is not enough. */
export function refuseTools(
  executeTool: ExecuteRequestTool,
  isRefused: (name: string) => boolean,
): ExecuteRequestTool {
  return async (name, args) =>
    isRefused(name) ? { error: `${name} may not be used here` } : executeTool(name, args);
}

/** Never rejects: the model is told of a failure, and can react to it. */
export async function runTool(
  executeTool: ExecuteRequestTool,
  call: ProposedToolCall,
): Promise<ToolResult & { images: ImageBlock[] }> {
  try {
    const outcome = toToolResult(call, await executeTool(call.name, call.arguments));
    return { ...outcome, result: outcome.result ?? null, images: outcome.images.filter(isImageBlock) };
  } catch (error) {
    return { call, result: { error: errorMessage(error) }, images: [], isError: true };
  }
}
