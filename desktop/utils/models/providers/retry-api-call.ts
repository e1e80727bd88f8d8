import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { classifyProviderFailure } from '../chat/provider-failure.js';

const OVERLOADED_STATUS = 529;
const RETRYABLE_MESSAGE = /overloaded|rate limit|429/;

/**
 * Makes a provider call again while the provider reports overload or a rate limit, waiting twice as long each time. The
 * last error reaches the caller as it came.
 */
export async function retryApiCall<T>(
  call: () => Promise<T>,
  maxRetries = 4,
  baseDelayMs = 1000,
  debugLog?: DebugLog,
  clock: Clock = systemClock,
): Promise<T> {
  for (let attempt = 0; ; attempt += 1) {
    try {
      return await call();
    } catch (error) {
      if (attempt >= maxRetries || !isRetryable(error)) throw error;
      const delayMs = baseDelayMs * 2 ** attempt;
      debugLog?.(`🔄 Rate limit hit (attempt ${attempt + 1}/${maxRetries + 1}). Retrying in ${delayMs}ms...`);
      await new Promise<void>((resolve) => clock.after(delayMs, resolve));
    }
  }
}

function isRetryable(error: unknown): boolean {
  const { status, message }: { status?: unknown; message?: unknown } = Object(error);
  const isLimited = status === OVERLOADED_STATUS || RETRYABLE_MESSAGE.test(String(message));
  // Some providers call an empty account a rate limit, which no waiting ends.
  return isLimited && classifyProviderFailure(error) !== 'no-credit';
}
