/*
 * Runs the real start scripts on a tiny project in a temporary folder, to check when a start
 * installs and builds. Small scripts take the place of npm and vite and leave one mark per install
 * or build in a text file, which the tests count. Both tests share the folder, so stamps, builds
 * and counts carry over from one start to the next.
 */
import { spawnSync } from 'node:child_process';
import { appendFile, chmod, cp, mkdir, mkdtemp, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';

/**
 * The blank in the folder's name puts paths with blanks through the scripts as well.
 */
const root = await mkdtemp(join(tmpdir(), 'start '));
afterAll(() => rm(root, { recursive: true }));

const SOURCE = 'src/boat.ts';
/** Notes in place of the real one that it was asked to build. */
const BUILDER = `const { appendFileSync, mkdirSync, writeFileSync } = require('node:fs');
const outDir = process.argv[process.argv.indexOf('--outDir') + 1];
mkdirSync(outDir, { recursive: true });
writeFileSync(outDir + '/main.js', 'console.log("runs")');
if (outDir.endsWith('desktop')) appendFileSync('builds.txt', 'x');`;

const files: Record<string, string> = {
  'package.json': '{ "type": "module" }',
  'package-lock.json': '',
  'scripts/gpu/package-lock.json': '',
  'vite.config.ts': '',
  'vite.server.config.ts': '',
  'desktop/main.ts': '',
  [SOURCE]: 'A boat',
  'node_modules/vite/package.json': '{}',
  'node_modules/vite/bin/vite.js': BUILDER,
  // Of two empty lock files.
  'node_modules/.kestrelbay/installed': 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855',
  'node_modules/onnxruntime-node/bin/napi-v6/darwin/x64/engine': '',
  'builds.txt': '',
  'installs.txt': '',
  'bin/npm': '#!/bin/sh\necho "$1" >> installs.txt',
};
for (const [name, content] of Object.entries(files)) {
  await mkdir(dirname(join(root, name)), { recursive: true });
  await writeFile(join(root, name), content);
}
for (const name of ['application.js', 'setup.js', 'start.js'])
  await cp(join(import.meta.dirname, name), join(root, 'scripts', name));

await chmod(join(root, 'bin', 'npm'), 0o755);

async function start() {
  // The folder with the substitute npm comes first in PATH, so it is found before the real one.
  const { stdout } = spawnSync(process.execPath, [join(root, 'scripts', 'start.js')], {
    encoding: 'utf8',
    env: { ...process.env, PATH: join(root, 'bin') + delimiter + process.env.PATH },
  });
  return { text: stdout, builds: (await readFile(join(root, 'builds.txt'), 'utf8')).length };
}

const change = () => appendFile(join(root, SOURCE), '!');

test('a start builds after each change, though a clock ran ahead once, and never while the last build is in use', async () => {
  const ahead = new Date(2090, 0);
  // This build input stays the newest throughout, so later changes cannot show in the newest time.
  await utimes(join(root, 'vite.config.ts'), ahead, ahead);
  expect((await start()).builds).toBe(1);
  expect(await start()).toEqual({ text: 'runs\n', builds: 1 });
  await change();
  expect((await start()).builds).toBe(2);

  // Its exit code answers: an empty script ends with 0, which means in use, and 1 means not.
  const asksWhetherInUse = join(root, 'dist', 'desktop', 'show-running.js');
  await writeFile(asksWhetherInUse, '');
  await change();
  // The refused start writes no stamp, so the same change is still built by the next one.
  expect(await start()).toMatchObject({ text: expect.not.stringContaining('runs'), builds: 2 });
  await writeFile(asksWhetherInUse, 'process.exit(1)');
  expect((await start()).builds).toBe(3);
});

test.skipIf(process.platform === 'win32')('packages of another computer are installed anew', async () => {
  const readInstalls = () => readFile(join(root, 'installs.txt'), 'utf8');
  // The stamp of the lock files still matches, so the machine alone causes the install. The first
  // start notes this machine, and the second installs nothing.
  await writeFile(join(root, 'node_modules', '.kestrelbay', 'machine'), 'darwin x64 of old');
  await start();
  await start();
  expect(await readInstalls()).toBe('ci\n');
});
