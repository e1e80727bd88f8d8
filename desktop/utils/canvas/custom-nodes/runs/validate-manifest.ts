import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

export type NodeManifest = JsonRecord & {
  toolMapping?: JsonRecord;
  /** Without it the node's tool is called once. */
  execution?: Execution;
};

export type Execution = {
  includeContext?: 'off' | 'auto';
} & ({ pattern: 'blocking'; args?: JsonRecord } | { pattern: 'progress'; tool: string } | PollExecution);

export type PollExecution = {
  pattern: 'poll';
  includeContext?: 'off' | 'auto';
  /** Starts the work. */
  start: ToolStep & { argsFrom?: unknown; capture?: unknown };
  /** Is repeated until the condition holds. */
  poll: ToolStep & { intervalMs?: unknown; maxDurationMs?: unknown };
  until: JsonRecord;
  /** Fetches the outcome. */
  result: ToolStep;
  /** Is called when the user has left before. */
  cancel?: { tool?: unknown; args?: unknown };
  emitEvents?: unknown;
};

export type ToolStep = { tool: string; args?: unknown };

type Validation = { valid: true; manifest: NodeManifest } | { valid: false; error: string };

const PATTERNS = ['blocking', 'poll', 'progress'];
const CONTEXTS = ['off', 'auto'];
const POLL_SECTIONS = ['start', 'poll', 'until', 'result'];

/** Whether the node can be run. All that is not checked here may be missing or odd. */
export function validateCustomNodeManifest(manifest: unknown): Validation {
  const error = findFault(manifest);
  return error === undefined ? { valid: true, manifest: manifest as NodeManifest } : { valid: false, error };
}

function findFault(manifest: unknown): string | undefined {
  if (!isRecord(manifest)) return 'Manifest must be an object';
  const { execution } = manifest;
  if (execution === undefined) return undefined;
  if (!isRecord(execution)) return 'execution must be an object';
  const { pattern, includeContext } = execution;
  if (!PATTERNS.includes(pattern as string)) {
    return `execution.pattern must be one of: ${PATTERNS.join(', ')}`;
  }
  if (includeContext !== undefined && !CONTEXTS.includes(includeContext as string)) {
    return `execution.includeContext must be one of: ${CONTEXTS.join(', ')}`;
  }
  if (pattern === 'poll') return findPollFault(execution);
  if (pattern === 'progress' && typeof execution.tool !== 'string') {
    return 'execution.tool must be a string for progress pattern';
  }
  return undefined;
}

function findPollFault(execution: JsonRecord): string | undefined {
  const missing = POLL_SECTIONS.find((name) => !isRecord(execution[name]));
  if (missing) return `execution.${missing} is required for poll pattern`;
  const section = (name: string) => execution[name] as JsonRecord;
  const withoutTool = ['start', 'poll', 'result'].find((name) => typeof section(name).tool !== 'string');
  if (withoutTool) return `execution.${withoutTool}.tool must be a string`;
  const { path, equals, in: values } = section('until');
  if (typeof path !== 'string' || !path) return 'execution.until.path must be a JSONPath string';
  if (equals === undefined && !Array.isArray(values)) {
    return 'execution.until must have either "equals" or "in"';
  }
  return undefined;
}
