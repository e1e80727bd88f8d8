import { isRecord } from '#shared/values/unknown-values.js';
import type { ProposedToolCall } from '../model-rounds/model-round.js';
import { DEFAULT_READ_TOOLS } from './read-tools.js';

type ExecutedCall = {
  toolId: string | null;
  name: string;
  args: unknown;
  result: unknown;
  round: number;
  isRead: boolean;
  /** How often it has failed since it last succeeded. */
  failures: number;
};

/** Stands for an earlier call of the same batch, which has no result yet. */
type PendingCall = {
  pending: true;
  name: string;
  args: unknown;
  toolId?: undefined;
  result?: undefined;
};

export type PlannedCall = {
  call: ProposedToolCall;
  action: 'execute' | 'replay' | 'block' | 'argsError';
  sig: string | null;
  matched: ExecutedCall | PendingCall | null;
  reason: string | null;
};

export type RoundPlan = {
  plan: PlannedCall[];
  /** From 1. */
  round: number;
  /** True when nothing new runs in this round. */
  stagnant: boolean;
  stagnantRounds: number;
  /** True when the caller shall run no more tools and let the model answer. */
  synthesize: boolean;
};

export type ToolLoopGuardOptions = {
  readTools?: ReadonlySet<string>;
  maxStagnantRounds?: number;
  /** Tools of which a repeated call is no repetition, such as a look at a page that has changed. */
  mayRepeat?: (name: string) => boolean;
};

type FinishedCall = {
  toolId?: string | null;
  name: string;
  args: unknown;
  result: unknown;
  hasFailed?: boolean;
};

const DEFAULT_MAX_STAGNANT_ROUNDS = 2;

/** What fails may work a moment later, but not for ever. */
const MAX_TRIES = 3;

const REPLAY_REASON = 'identical read already executed this turn; result replayed';
const BLOCK_REASON = 'identical call already executed this turn; not re-run to avoid a duplicate side effect';

/** Tools that read or write, depending on an argument. */
const ACTION_READ_TOOLS = new Map([
  [
    'lumora-keystone-review',
    (args: unknown) => isRecord(args) && String(args.action).toLowerCase() === 'list',
  ],
]);

/** Keeps the tool calls of one chat request from going round in circles. Make one for each request. */
export function createToolLoopGuard(options: ToolLoopGuardOptions = {}) {
  const { readTools = DEFAULT_READ_TOOLS, mayRepeat = () => false } = options;
  const maxStagnantRounds = Number.isFinite(options.maxStagnantRounds)
    ? Number(options.maxStagnantRounds)
    : DEFAULT_MAX_STAGNANT_ROUNDS;
  const executed = new Map<string, ExecutedCall>();
  let round = 0;
  let stagnantRounds = 0;
  let writesExecuted = 0;

  function isReadCall(name: string, args?: unknown): boolean {
    const readsWhen = ACTION_READ_TOOLS.get(name);
    return readsWhen ? readsWhen(args) : readTools.has(name);
  }

  /** Judges all calls that the model proposed in one reply, before any of them runs. */
  function beginRound(toolCalls: ProposedToolCall[]): RoundPlan {
    round += 1;
    const pending = new Map<string, PendingCall>();
    const plan = (Array.isArray(toolCalls) ? toolCalls : []).map((call) => planCall(call, pending));
    const stagnant = plan.length > 0 && plan.every(({ action }) => action !== 'execute');
    stagnantRounds = stagnant ? stagnantRounds + 1 : 0;
    return { plan, round, stagnant, stagnantRounds, synthesize: stagnantRounds >= maxStagnantRounds };
  }

  function planCall(call: ProposedToolCall, pending: Map<string, PendingCall>): PlannedCall {
    if (call.argsError) {
      return { call, action: 'argsError', sig: null, matched: null, reason: String(call.argsError) };
    }
    const { name, arguments: args } = call;
    const sig = toolSignature(name, args);
    const matched = pending.get(sig) ?? executed.get(sig);
    if (!matched || mayRepeat(name) || mayTryAgain(matched)) {
      pending.set(sig, { pending: true, name, args });
      return { call, action: 'execute', sig, matched: null, reason: null };
    }
    return isReadCall(name, args)
      ? { call, action: 'replay', sig, matched, reason: REPLAY_REASON }
      : { call, action: 'block', sig, matched, reason: BLOCK_REASON };
  }

  /** Reports a call that was planned "execute" and has run. */
  function recordExecuted(sig: string | null, { toolId = null, hasFailed, ...call }: FinishedCall): void {
    if (!sig) return;
    const isRead = isReadCall(call.name, call.args);
    const failures = hasFailed ? (executed.get(sig)?.failures ?? 0) + 1 : 0;
    executed.set(sig, { ...call, toolId, round, isRead, failures });
    if (isRead) return;
    writesExecuted += 1;
    // The write may have changed what a read returns, so every read may run once more.
    for (const [key, call] of executed) if (call.isRead) executed.delete(key);
  }

  const state = () => ({ round, stagnantRounds, cached: executed.size, writesExecuted });

  return { beginRound, recordExecuted, isReadCall, state, toolSignature };
}

function mayTryAgain(matched: ExecutedCall | PendingCall): boolean {
  return 'failures' in matched && matched.failures > 0 && matched.failures < MAX_TRIES;
}

/** Equal exactly when two calls name the same tool with the same arguments, in whatever key order. */
export function toolSignature(name: string, args: unknown): string {
  return `${name ?? ''}:${stableStringify(typeof args === 'object' && args !== null ? args : {})}`;
}

/** JSON text with sorted keys. */
export function stableStringify(value: unknown): string {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null';
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(',')}]`;
  const fields = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
  return `{${fields.map(([key, field]) => `${JSON.stringify(key)}:${stableStringify(field)}`).join(',')}}`;
}
