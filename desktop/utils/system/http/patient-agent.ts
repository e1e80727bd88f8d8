import type { Agent } from 'undici';

let agent: Promise<Agent> | undefined;

/**
 * For `fetch`, which gives up on a silent answer after five minutes, while a model may think for longer before its first
 * word and between two.
 */
export function getPatientAgent(): Promise<Agent> {
  agent ??= createPatientAgent();
  return agent;
}

async function createPatientAgent(): Promise<Agent> {
  // The whole package would hold up everybody for a tenth of a second.
  const { default: OnlyAgent } = await import('undici/lib/dispatcher/agent.js');
  return new OnlyAgent({ headersTimeout: 0, bodyTimeout: 0 });
}
