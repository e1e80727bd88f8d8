import { systemClock } from '#base/clock/clock.js';
import type { DownEnvelope } from '../../utils/sync/phone/down/build-down-envelope.js';
import { SyncError } from '../../utils/sync/phone/sync-error.js';

/** A signature is good for five minutes before and after its own time. */
const SIGNATURE_LIFE_MS = 10 * 60 * 1000;
/** Phones repeat a request that got no answer within seconds. */
const ANSWER_LIFE_MS = 60 * 1000;

/**
 * Whoever has recorded a pull could play it back and keep the desktop building snapshots. The newest pull of a phone
 * gets the very same bytes again, and any earlier one is refused.
 */
export function createPullMemory() {
  const answered = new Set<string>();
  const latest = new Map<string, { signature: string; answer: Promise<DownEnvelope> }>();

  return function answerOnce(
    deviceId: string,
    signature: string,
    build: () => Promise<DownEnvelope>,
  ): Promise<DownEnvelope> {
    const known = latest.get(deviceId);
    if (known?.signature === signature) return known.answer;
    if (answered.has(signature)) {
      throw new SyncError(401, 'Invalid or expired request signature.', { reason: 'signature' });
    }
    const answer = build();
    answered.add(signature);
    latest.set(deviceId, { signature, answer });
    const forgetAnswer = () => {
      if (latest.get(deviceId)?.signature === signature) latest.delete(deviceId);
    };
    const forget = () => {
      forgetAnswer();
      answered.delete(signature);
    };
    systemClock.after(ANSWER_LIFE_MS, forgetAnswer);
    systemClock.after(SIGNATURE_LIFE_MS, forget);
    // What has failed may be tried again.
    answer.catch(forget);
    return answer;
  };
}
