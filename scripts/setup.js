import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

// Plain JavaScript on built-in modules only: this runs before anything is installed.

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

const STAMPS = join(ROOT, 'node_modules', '.kestrelbay');
const BUILD_INPUTS = ['desktop', 'src', 'package-lock.json', 'vite.config.ts', 'vite.server.config.ts'];

/** Installs what the lock file names, unless that has been done already. */
export function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(ROOT, 'package-lock.json')))
    .digest('hex');
  if (readStamp('installed') === lock) return;
  console.log('Installing packages…');
  // The local models run on the CPU build, which ships in the package; its installer would fetch GPU files.
  run('npm', ['ci', '--no-fund', '--no-audit'], { ONNXRUNTIME_NODE_INSTALL: 'skip' });
  writeStamp('installed', lock);
}

/** Builds the application, unless nothing that goes into it has changed since the last build. */
export function buildApplication() {
  const state = String(newestChange(BUILD_INPUTS.map((input) => join(ROOT, input))));
  if (readStamp('built') === state && existsSync(join(ROOT, 'dist', 'desktop', 'main.js'))) return;
  console.log('Building…');
  runBin('vite', ['build', '--logLevel', 'warn']);
  runBin('vite', ['build', '--config', 'vite.server.config.ts', '--logLevel', 'warn']);
  writeStamp('built', state);
}

/** Runs a command of an installed package. */
export function runBin(name, args, env) {
  run(join(ROOT, 'node_modules', '.bin', name), args, env);
}

/** Runs a command in the project's folder and ends this process when it fails. */
export function run(command, args, env = {}) {
  const { status, error } = spawnSync(command, args, {
    cwd: ROOT,
    stdio: 'inherit',
    env: { ...process.env, ...env },
    // npm and the installed commands are .cmd files on Windows, which only a shell can start.
    shell: process.platform === 'win32',
  });
  if (error) console.error(`${command}: ${error.message}`);
  if (status !== 0) process.exit(status ?? 1);
}

/** @param {string[]} paths */
function newestChange(paths) {
  let newest = 0;
  for (const path of paths) {
    const stats = statSync(path);
    newest = Math.max(newest, stats.mtimeMs);
    if (stats.isDirectory()) {
      newest = Math.max(newest, newestChange(readdirSync(path).map((name) => join(path, name))));
    }
  }
  return newest;
}

function readStamp(name) {
  const path = join(STAMPS, name);
  return existsSync(path) ? readFileSync(path, 'utf8') : null;
}

function writeStamp(name, value) {
  mkdirSync(STAMPS, { recursive: true });
  writeFileSync(join(STAMPS, name), value);
}
