import { vi } from 'vitest';
import { systemClock } from '#base/clock/clock.js';
import type { FakeProvider } from '../fake-provider.js';

type ProviderFailure = [
  what: string,
  answer: (provider: FakeProvider) => void,
  /** What the user is told of it, with the next step. */
  told: RegExp,
];

/** The ways in which a call to a model comes to nothing. */
export const PROVIDER_FAILURES: ProviderFailure[] = [
  [
    'refuses the key',
    (provider) => provider.fail(401, 'invalid x-api-key'),
    /invalid x-api-key \(Put in a working key/,
  ],
  [
    'has no credit left',
    (provider) => provider.fail(400, 'Your credit balance is too low'),
    /credit balance is too low \(Add credit/,
  ],
  ['is overloaded', (provider) => provider.fail(529), /Overloaded \(Wait a few minutes/],
  [
    'is out of reach behind its gateway',
    (provider) => provider.fail(502, '<html><body>502 Bad Gateway</body></html>'),
    /^[^<]*The provider is out of order \(Wait a few minutes[^<]*$/,
  ],
  ['hangs', (provider) => provider.reply('Late', { delayMs: 5000 }), /timed out/],
  [
    'breaks off',
    (provider) => provider.reply('{"half', { outOfTokens: true }),
    /broke off|is missing|cut short|did not tell/,
  ],
];

/** Until all mocks are restored, nobody waits between two tries, nor for minutes on a provider that hangs. */
export function hurryModels(what: string): void {
  const { after } = systemClock;
  vi.spyOn(systemClock, 'after').mockImplementation((delayMs, task) =>
    after([1000, 2000, 4000, 8000].includes(delayMs) ? 0 : delayMs, task),
  );
  if (what !== 'hangs') return;
  const timeout = AbortSignal.timeout.bind(AbortSignal);
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout(1500));
}
