import type { Agent } from 'undici';

const agents = new Map<number, Promise<Agent>>();

/**
 * For `fetch`, which gives up on a silent answer after five minutes, while a model may think for longer before its first
 * word and between two. It waits for so long each time, or without a limit.
 */
export function getPatientAgent(silenceMs = 0): Promise<Agent> {
  const agent = agents.get(silenceMs) ?? createPatientAgent(silenceMs);
  agents.set(silenceMs, agent);
  return agent;
}

async function createPatientAgent(silenceMs: number): Promise<Agent> {
  // The whole package would hold up everybody for a tenth of a second.
  const { default: OnlyAgent } = await import('undici/lib/dispatcher/agent.js');
  return new OnlyAgent({ headersTimeout: silenceMs, bodyTimeout: silenceMs });
}
