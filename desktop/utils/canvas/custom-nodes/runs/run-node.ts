import type { CustomNodeRunEvent } from '#shared/graph/custom-nodes.js';
import { findMappedTool } from '#shared/graph/custom-nodes.js';
import { parseToolResult } from '#shared/graph/parse-tool-result.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { resolveArgTemplate } from './arg-template.js';
import { dispatchPoll } from './poll.js';
import type { NodeManifest } from './validate-manifest.js';

export type NodeRun = {
  inputArgs: JsonRecord;
  /** What argument templates can refer to by name. */
  bindings: JsonRecord;
  callTool: (name: string, args: unknown) => Promise<unknown>;
  write: (event: CustomNodeRunEvent) => void;
  signal: AbortSignal;
};

export class RunError extends Error {
  constructor(
    message: string,
    readonly code: string,
  ) {
    super(message);
  }
}

/** Calls the tools that the manifest names in their order, and tells what comes of it. */
export async function runCustomNode(manifest: NodeManifest, run: NodeRun): Promise<void> {
  const { execution } = manifest;
  if (execution?.pattern === 'progress') {
    throw new RunError(
      'The "progress" execution pattern is reserved for MCP standard progress notifications and is not yet implemented. ' +
        'Use "poll" for tools that take long, such as a render that is started and then asked for its state, and "blocking" for synchronous tools.',
      'PROGRESS_NOT_IMPLEMENTED',
    );
  }
  if (execution?.pattern === 'poll') await dispatchPoll(execution, run);
  else await dispatchBlocking(manifest, run);
}

async function dispatchBlocking(
  { toolMapping, execution }: NodeManifest,
  { inputArgs, bindings, callTool, write }: NodeRun,
): Promise<void> {
  const tool = findMappedTool(recordOf(toolMapping));
  if (!tool) throw new Error('No tool found in toolMapping');
  write({ type: 'start', pattern: 'blocking', timestamp: new Date().toISOString() });
  const template = execution?.pattern === 'blocking' ? execution.args : undefined;
  const args = isRecord(template) ? resolveArgTemplate(template, bindings, inputArgs) : inputArgs;
  write({ type: 'result', result: parseToolResult(await callTool(tool, args)) });
  write({ type: 'done' });
}
