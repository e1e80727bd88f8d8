import { setTimeout as pause } from 'node:timers/promises';
import { parseToolResult } from '#shared/graph/parse-tool-result.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { resolveArgTemplate } from './arg-template.js';
import { type NodeRun, RunError } from './run-node.js';
import { evaluateUntil, extractJsonPath } from './tool-data.js';
import type { PollExecution, ToolStep } from './validate-manifest.js';

const DEFAULT_INTERVAL_MS = 500;
const DEFAULT_DURATION_MS = 600_000;

/** Starts work, asks for its state until it is done, and fetches what came of it. */
export async function dispatchPoll(execution: PollExecution, run: NodeRun): Promise<void> {
  const { start, poll, until, result, cancel } = execution;
  const { inputArgs, callTool, write, signal } = run;
  const startedAtMs = performance.now();
  const intervalMs = Number(poll.intervalMs) || DEFAULT_INTERVAL_MS;
  const maxDurationMs = Number(poll.maxDurationMs) || DEFAULT_DURATION_MS;
  let { bindings } = run;

  const resolve = (template: unknown) => resolveArgTemplate(template, bindings, inputArgs);
  const call = async ({ tool, args }: ToolStep) => parseToolResult(await callTool(tool, resolve(args)));

  const ownArgs = resolve(start.args);
  const startArgs = start.argsFrom === 'input' ? { ...inputArgs, ...recordOf(ownArgs) } : ownArgs;
  const started = parseToolResult(await callTool(start.tool, startArgs));
  bindings = { ...bindings, ...captureValues(start.capture, started) };
  write({
    type: 'start',
    pattern: 'poll',
    runId: bindings.runId ?? null,
    bindings,
    timestamp: new Date().toISOString(),
  });

  const listNews = createNewsReader(execution.emitEvents);
  for (;;) {
    if (signal.aborted) {
      const { tool, args } = recordOf(cancel);
      if (textOf(tool)) await callTool(textOf(tool), resolve(args));
      return;
    }
    if (performance.now() - startedAtMs > maxDurationMs) {
      throw new RunError(`Poll loop exceeded maxDurationMs (${maxDurationMs}ms)`, 'POLL_TIMEOUT');
    }
    const state = await call(poll);
    for (const data of listNews(state)) write({ type: 'progress', data });
    if (evaluateUntil(until, state)) break;
    // Who has left shall not keep the work running for another pause.
    await pause(intervalMs, undefined, { signal }).catch(() => {});
  }
  write({ type: 'result', result: await call(result) });
  write({ type: 'done' });
}

function captureValues(capture: unknown, started: unknown): JsonRecord {
  const found = Object.entries(recordOf(capture)).map(([name, path]) => [
    name,
    extractJsonPath(started, path),
  ]);
  return Object.fromEntries(found.filter(([, value]) => value !== undefined));
}

/** Picks what is worth telling out of each state: the items that were added, or all of them each time. */
function createNewsReader(emitEvents: unknown): (state: unknown) => unknown[] {
  const { path, mode = 'append' } = recordOf(emitEvents);
  let known = 0;
  return (state) => {
    const items = extractJsonPath(state, path);
    if (!Array.isArray(items) || mode === 'replace') return listOf(items);
    if (mode !== 'append') return [];
    const news = items.slice(known);
    known = items.length;
    return news;
  };
}
