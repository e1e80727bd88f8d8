import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import { findBuiltInTool } from '../catalogue/built-in-tools.js';

/** The arguments of the builders' tools that write a file. An empty file is one, too. */
export function readNewFile({ filename, content }: JsonRecord): { filename: string; content: string } {
  if (typeof filename !== 'string' || !filename) throw new Error('filename is required and must be a string');
  if (typeof content !== 'string') throw new Error('content is required and must be a string');
  return { filename, content };
}

export function offerBuiltInTools(...names: string[]): ToolDefinition[] {
  return names.flatMap((name) => {
    const tool = findBuiltInTool(name);
    return tool ? [{ name, description: tool.description, parameters: tool.parameters }] : [];
  });
}
