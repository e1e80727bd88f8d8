/*
 * Checks that the application still saves when npm, the terminal or the session goes away. The
 * test starts a Node process in npm's role, which runs `start.mjs` through a shell, which in turn
 * starts `application.js` by `runApplication`. The innermost process reports through a state file,
 * which the test polls.
 */
import { spawn } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, expect, test, vi } from 'vitest';

const folder = await mkdtemp(join(tmpdir(), 'command-'));
afterAll(() => rm(folder, { recursive: true }));

// Like the application, it saves before it ends, whatever signals arrive meanwhile.
await writeFile(
  join(folder, 'application.js'),
  `const { writeFileSync } = require('node:fs');
  for (const signal of ['SIGHUP', 'SIGTERM']) process.on(signal, () => {});
  process.on('message', () => {
    writeFileSync(process.argv[2], 'saved');
    process.exit();
  });
  writeFileSync(process.argv[2], 'running');`,
);
// It lies in the temporary folder, so it imports the script by its full URL. That URL is resolved
// from the working directory, so the tests have to run from the repository's root.
await writeFile(
  join(folder, 'start.mjs'),
  `import { runApplication, whenToldToEnd } from ${JSON.stringify(pathToFileURL('scripts/application.js'))};
  const application = runApplication(process.argv.slice(2), { onEnd: (code) => process.exit(code) });
  whenToldToEnd(application.end);`,
);
/** Runs a script through a shell, as npm does. */
const NPM = `require('node:child_process').spawn(process.argv[1], { shell: true, stdio: 'inherit' }); process.stdin.resume()`;

test.skipIf(process.platform === 'win32').each([
  ['npm is killed', (npm: number) => process.kill(npm, 'SIGKILL')],
  ['the terminal closes', (npm: number) => process.kill(-npm, 'SIGHUP')],
  ['the session ends', (npm: number) => process.kill(-npm, 'SIGTERM')],
])('the application saves and ends when %s', async (name, end) => {
  const state = join(folder, name);
  const command = ['node', join(folder, 'start.mjs'), join(folder, 'application.js'), state];
  // `detached` makes this process the leader of a new group: `-npm` then signals the whole group,
  // without the test runner. The variable makes `whenToldToEnd` watch for npm's end.
  const npm = spawn(process.execPath, ['-e', NPM, command.map((part) => `"${part}"`).join(' ')], {
    detached: true,
    env: { ...process.env, npm_lifecycle_event: 'start' },
  });
  // By the time the file says `running`, the application's handlers are in place; an earlier
  // signal could end it unsaved.
  await vi.waitFor(async () => expect(await readFile(state, 'utf8')).toBe('running'));
  end(npm.pid!);
  await vi.waitFor(async () => expect(await readFile(state, 'utf8')).toBe('saved'));
});
