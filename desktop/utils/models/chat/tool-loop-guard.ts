import { isRecord, type JsonRecord } from '../../../../src/shared/unknown-values.js';
import { DEFAULT_READ_TOOLS } from './read-tools.js';

export type ProposedToolCall = {
  name: string;
  arguments: JsonRecord;
  /** Set when the provider's argument text did not parse; such a call never runs. */
  argsError?: string;
  providerToolId?: string | null;
};

type ExecutedCall = {
  toolId: string | null;
  name: string;
  args: unknown;
  result: unknown;
  round: number;
  isRead: boolean;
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

export type ToolLoopGuard = ReturnType<typeof createToolLoopGuard>;

type ToolLoopGuardOptions = { readTools?: ReadonlySet<string>; maxStagnantRounds?: number };

const DEFAULT_MAX_STAGNANT_ROUNDS = 2;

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
  const readTools = options.readTools ?? DEFAULT_READ_TOOLS;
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
    const matched = executed.get(sig) ?? pending.get(sig);
    if (!matched) {
      pending.set(sig, { pending: true, name, args });
      return { call, action: 'execute', sig, matched: null, reason: null };
    }
    return isReadCall(name, args)
      ? { call, action: 'replay', sig, matched, reason: REPLAY_REASON }
      : { call, action: 'block', sig, matched, reason: BLOCK_REASON };
  }

  /** Reports a call that was planned "execute" and has run. */
  function recordExecuted(
    sig: string | null,
    { toolId, name, args, result }: { toolId?: string | null; name: string; args: unknown; result: unknown },
  ): void {
    if (!sig) return;
    const isRead = isReadCall(name, args);
    executed.set(sig, { toolId: toolId ?? null, name, args, result, round, isRead });
    if (isRead) return;
    writesExecuted += 1;
    // The write may have changed what a read returns, so every read may run once more.
    for (const [key, call] of executed) if (call.isRead) executed.delete(key);
  }

  const state = () => ({ round, stagnantRounds, cached: executed.size, writesExecuted });

  return { beginRound, recordExecuted, isReadCall, state, toolSignature };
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
