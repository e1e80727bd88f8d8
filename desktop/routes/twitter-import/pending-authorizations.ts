import { createHash, randomBytes } from 'node:crypto';

type PendingAuthorization = { codeVerifier: string; clientId: string; createdAt: number };

const STATE_TTL_MS = 10 * 60_000;

/** Of the whole process: the browser may come back to another router than the one that sent it off. */
const oauthStates = new Map<string, PendingAuthorization>();

/** Answers what the address for the user's browser must carry. The other half of the proof stays here. */
export function beginAuthorization(clientId: string): { state: string; codeChallenge: string } {
  const nowMs = Date.now();
  for (const [state, { createdAt }] of oauthStates) {
    if (nowMs - createdAt > STATE_TTL_MS) oauthStates.delete(state);
  }
  const state = randomBytes(24).toString('base64url');
  const codeVerifier = randomBytes(48).toString('base64url');
  oauthStates.set(state, { codeVerifier, clientId, createdAt: nowMs });
  return { state, codeChallenge: createHash('sha256').update(codeVerifier).digest('base64url') };
}

/** Each state serves one return of the browser, whatever comes of it. */
export function takeAuthorization(state: string): PendingAuthorization | undefined {
  const pending = oauthStates.get(state);
  oauthStates.delete(state);
  return pending;
}
