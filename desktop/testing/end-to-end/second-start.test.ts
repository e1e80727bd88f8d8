import { spawnSync } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { moveInto, startBuiltApplication } from './built-application.js';

const folder = await mkdtemp(join(tmpdir(), 'second-'));
afterAll(() => rm(folder, { recursive: true }));

test('`npm start` learns from the last build whether that is still in use, and where its window is', async () => {
  const home = await moveInto(folder);
  const script = join(process.env.BUILT_APPLICATION!, 'dist', 'desktop', 'show-running.js');
  const ask = () => spawnSync(process.execPath, [script], { encoding: 'utf8' });
  expect(ask().status).toBe(1);
  const application = startBuiltApplication(home);
  const address = await application.findWindow();
  expect(ask()).toMatchObject({ status: 0, stderr: expect.stringContaining(new URL(address).origin) });
  await application.quit();
  expect(ask().status).toBe(1);
});
