import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { observeProcess } from './process-observers.js';

test('faults nobody caught leave a trace, and a closed terminal is no fault', () => {
  const observed = Object.assign(new EventEmitter(), {
    stdout: new EventEmitter(),
    stderr: new EventEmitter(),
  });
  const log = { debugLog: vi.fn(), debugLogAlways: vi.fn() };
  observeProcess({ log, isDev: false, observed });

  observed.emit('uncaughtException', new Error('broken'));
  observed.emit('unhandledRejection', new Error('broken'));
  expect(log.debugLogAlways).toHaveBeenCalledTimes(2);
  // An `error` event without a listener would throw here, as it would end the process.
  observed.stdout.emit('error', new Error('EPIPE'));
  observed.stderr.emit('error', new Error('EPIPE'));
});
