import { errorMessage, type JsonRecord } from '../../../../src/shared/unknown-values.js';
import { type ImageBlock, isImageBlock } from '../../../utils/models/chat/image-parts.js';
import { isSafeToolName, type ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import { hasFailed } from '../../../utils/models/chat/tool-failure.js';
import { takeToolImages } from '../../../utils/models/chat/tool-image.js';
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

export type ToolOutcome = {
  result: unknown;
  /** For the model to see; no event, record or text may carry it. */
  images: ImageBlock[];
  status: 'success' | 'error';
};

/** The tools that make sense in the request's project, and that any provider takes by their names. */
export async function listRequestTools(
  chat: ChatToolkit,
  { toolMode, account: { projectId } }: ProviderRequest,
): Promise<ToolDefinition[]> {
  if (toolMode === 'none') return [];
  const { filterContextualTools, projectIndexUtils } = chat;
  const tools = (await chat.listTools()).filter(({ name }) => isSafeToolName(name));
  return filterContextualTools(tools, { projectId, projectIndexUtils });
}

/** A model may call tools that it was never offered, so leaving them out of the list is not enough. */
export function refuseTools(
  executeTool: ExecuteRequestTool,
  isRefused: (name: string) => boolean,
): ExecuteRequestTool {
  return async (name, args) =>
    isRefused(name) ? { error: `${name} may not be used here` } : executeTool(name, args);
}

/** With arguments that were cut short, a tool could write half a file. */
export function guardArguments(
  executeTool: ExecuteRequestTool,
  argsError: string | undefined,
): ExecuteRequestTool {
  return argsError ? async () => ({ error: `Malformed JSON arguments: ${argsError}` }) : executeTool;
}

/** Never rejects: the model is told of a failure, and can react to it. */
export async function runTool(
  executeTool: ExecuteRequestTool,
  name: string,
  args: JsonRecord,
): Promise<ToolOutcome> {
  try {
    const { result = null, images } = takeToolImages(await executeTool(name, args));
    return {
      result,
      images: images.filter(isImageBlock),
      status: hasFailed(result) ? 'error' : 'success',
    };
  } catch (error) {
    return { result: { error: errorMessage(error) }, images: [], status: 'error' };
  }
}
