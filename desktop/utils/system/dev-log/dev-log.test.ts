/*
 * Checks the developer log from the burst limit down to the file on disk. Most tests build a
 * logger with a test clock and a list in place of the terminal, so seconds pass only when a test
 * advances them. The last one goes through `createDeveloperLog` with real time, and so compares
 * timestamps by pattern only.
 */
import { existsSync, readFileSync } from 'node:fs';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createDeveloperLog } from './developer-log.js';
import { createPersistentSafeLogger } from './safe-logger.js';

const folder = await mkdtemp(join(tmpdir(), 'dev-log-'));
afterAll(() => rm(folder, { recursive: true }));

let files = 0;
function startLogger(options = {}) {
  // A file for each logger, so that no test reads the lines of another.
  files += 1;
  const filePath = join(folder, `${files}.log`);
  const clock = createTestClock(Date.UTC(2026, 0, 1));
  const printed: string[] = [];
  // The options come last and win over these defaults, but the returned `filePath` stays the
  // default one.
  const logger = createPersistentSafeLogger({
    filePath,
    isEnabled: () => true,
    clock,
    console: { error: (text) => printed.push(text) },
    ...options,
  });
  return { logger, filePath, clock, printed, lines: () => readFileSync(filePath, 'utf8').split('\n') };
}

function repeat(times: number, task: () => void): void {
  for (let count = 0; count < times; count += 1) task();
}

test('a storm of events costs 20 lines and one that counts the rest', async () => {
  const { logger, clock, lines } = startLogger();
  repeat(25, logger.debug);
  // Each kind of event has its own limit, so these two get through although the other kind has
  // used up its 20 lines.
  repeat(2, logger.always);
  expect(lines()[0]).toBe('[2026-01-01T00:00:00.000Z] [developer-event]');
  await clock.advance(1100);
  // Index 19 is the last of the 20 lines written at once. The empty text at the end comes from the
  // final line break.
  expect(lines().slice(19)).toEqual([
    '[2026-01-01T00:00:00.000Z] [developer-event]',
    '[2026-01-01T00:00:00.000Z] [operational-event]',
    '[2026-01-01T00:00:00.000Z] [operational-event]',
    '[2026-01-01T00:00:01.100Z] [developer-event] x5 coalesced',
    '',
  ]);
});

test('the next second reports what the last one left out', async () => {
  const { logger, clock, printed } = startLogger();
  repeat(23, logger.debug);
  // Too short for the delayed flush after 1100 ms, so it is the next event that reports the 3 left
  // out, ahead of its own marker.
  await clock.advance(1000);
  logger.debug();
  expect(printed.slice(20)).toEqual(['[developer-event] x3 coalesced', '[developer-event]']);
});

test('a full file keeps its end and starts anew', async () => {
  // The file holds 100 bytes and the marker line needs 47, which is more than 120 together. The 30
  // bytes kept are exactly the y's.
  const { logger, filePath, lines } = startLogger({ maxBytes: 120, tailBytes: 30 });
  await writeFile(filePath, `${'x'.repeat(70)}${'y'.repeat(30)}`);
  logger.always();
  expect(readFileSync(`${filePath}.1`, 'utf8')).toBe('y'.repeat(30));
  expect(lines()).toEqual(['[2026-01-01T00:00:00.000Z] [operational-event]', '']);
});

test('a log that cannot be written, to a terminal that is gone, breaks nobody', async () => {
  const closedTerminal = {
    error() {
      throw new Error('EPIPE');
    },
  };
  // A folder as the log path makes each append fail.
  expect(startLogger({ filePath: folder, console: closedTerminal }).logger.always).not.toThrow();
  const { logger, printed } = startLogger({ filePath: folder });
  logger.always();
  expect(printed).toEqual(['[operational-event]', 'Failed to write persistent developer event']);
});

test('follows the user’s switch and never records what it is given', async () => {
  const dataRoot = join(folder, 'data');
  // The folder has to exist before the log is created, which otherwise puts its file directly into
  // the data root.
  await mkdir(join(dataRoot, 'logs'), { recursive: true });
  const settings = { developerLogsEnabled: false };
  const log = createDeveloperLog({ dataRoot, settings: { getSettings: () => settings } });

  // The switch is read only here, which is why the test calls it again after changing the setting.
  log.refreshDevLogsFlag();
  log.debugLog('secret');
  expect(existsSync(log.debugLogPath)).toBe(false);
  settings.developerLogsEnabled = true;
  log.refreshDevLogsFlag();
  log.debugLog('secret', { key: 'secret' });
  log.debugLogAlways(new Error('secret'));
  expect(readFileSync(join(dataRoot, 'logs', 'kestrelbay-debug.log'), 'utf8')).toMatch(
    /^\[.{24}\] \[developer-event\]\n\[.{24}\] \[operational-event\]\n$/,
  );
  expect(process.env.KESTRELBAY_DEV_LOGS).toBe('true');
});
