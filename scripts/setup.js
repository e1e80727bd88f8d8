import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

// Plain JavaScript on built-in modules only: this runs before anything is installed.

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

const STAMPS = join(ROOT, 'node_modules', '.kestrelbay');
const GPU_BUILDS = join(ROOT, 'scripts', 'gpu');
const BUILD_INPUTS = ['desktop', 'src', 'package-lock.json', 'vite.config.ts', 'vite.server.config.ts'];
const BUILT = join(ROOT, 'dist', 'desktop');
const MACHINE = `${process.platform} ${process.arch}`;

/**
 * Installs and builds what has changed since the last start. Answers false where the last build still runs, which then shows
 * itself: it would miss all that it has not loaded yet.
 */
export function prepareApplication() {
  if (isInstalled(describePackages()) && isBuilt(describeSources())) return true;
  if (isRunning()) return false;
  installPackages();
  buildApplication();
  return true;
}

function isRunning() {
  const script = join(BUILT, 'show-running.js');
  return existsSync(script) && spawnSync(process.execPath, [script], { stdio: 'inherit' }).status === 0;
}

/** Installs what the lock files name, unless that has been done already. */
export function installPackages() {
  const state = describePackages();
  if (isInstalled(state)) return;
  console.log('Installing, about a minute…');
  // The search model runs on the CPU build, which ships in its package; the installer would fetch GPU files.
  runQuietly('npm', ['ci', '--no-fund', '--no-audit'], { env: { ONNXRUNTIME_NODE_INSTALL: 'skip' } });
  removeForeignRuntimes();
  if (hasGraphicsCard()) installGpuBuilds();
  writeStamp('machine', MACHINE);
  writeStamp('installed', state);
}

/**
 * Some packages are compiled programs: those that came along from another computer do not run here. Early versions have not
 * noted where they were installed.
 */
const isInstalled = (state) =>
  readStamp('installed') === state && (readStamp('machine') ?? MACHINE) === MACHINE;

function describePackages() {
  const lock = createHash('sha256');
  for (const folder of [ROOT, GPU_BUILDS]) lock.update(readFileSync(join(folder, 'package-lock.json')));
  return lock.digest('hex');
}

/** The search model's engine comes for all systems at once. */
function removeForeignRuntimes() {
  const runtimes = join(ROOT, 'node_modules', 'onnxruntime-node', 'bin', 'napi-v6');
  for (const platform of readdirSync(runtimes)) {
    for (const arch of readdirSync(join(runtimes, platform))) {
      if (platform === process.platform && arch === process.arch) continue;
      removeWhenFree(join(runtimes, platform, arch));
    }
  }
}

/** Asks the local models' own engine what it could use here. */
function hasGraphicsCard() {
  const question =
    "import('node-llama-cpp').then(async (engine) => console.log(await engine.getLlamaGpuTypes('supported')))";
  const { stdout } = spawnSync(process.execPath, ['--eval', question], { cwd: ROOT, encoding: 'utf8' });
  return /cuda|vulkan/.test(stdout);
}

/** They are six times as large as all else of the engine, so they have a package list of their own. */
function installGpuBuilds() {
  const folder = join(STAMPS, 'gpu');
  mkdirSync(folder, { recursive: true });
  for (const name of ['package.json', 'package-lock.json']) {
    copyFileSync(join(GPU_BUILDS, name), join(folder, name));
  }
  console.log('Installing what uses your graphics card, about a minute…');
  runQuietly('npm', ['ci', '--no-fund', '--no-audit'], { cwd: folder });
  const builds = join(folder, 'node_modules', '@node-llama-cpp');
  const engine = join(ROOT, 'node_modules', 'node-llama-cpp', 'node_modules', '@node-llama-cpp');
  for (const name of readdirSync(builds)) {
    removeWhenFree(join(engine, name));
    moveWhenFree(join(builds, name), join(engine, name));
  }
}

function removeWhenFree(path) {
  // On Windows, a virus scanner reads for a while what has just been installed. Each pause is longer than the one before.
  rmSync(path, { recursive: true, force: true, maxRetries: 14, retryDelay: 100 });
}

/** The same for a new name. Like `base/files`, which isn't built yet. */
function moveWhenFree(from, to) {
  for (let left = 100; ; left--) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (left === 0 || !['EPERM', 'EACCES', 'EBUSY'].includes(error.code)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100);
    }
  }
}

/** Builds the application, unless nothing that goes into it has changed since the last build. */
export function buildApplication() {
  const state = describeSources();
  if (isBuilt(state)) return;
  buildInto(join(ROOT, 'dist'));
  writeStamp('built', state);
}

const isBuilt = (state) => readStamp('built') === state && existsSync(join(BUILT, 'main.js'));

/** Builds the application, whatever has been built before. */
export function buildInto(folder) {
  console.log('Building, some seconds…');
  for (const [config, part] of [
    ['vite.config.ts', 'frontend'],
    ['vite.server.config.ts', 'desktop'],
  ]) {
    const vite = join(ROOT, 'node_modules', 'vite', 'bin', 'vite.js');
    const options = ['--config', config, '--outDir', join(folder, part), '--logLevel', 'warn'];
    // Each build has a folder of its own, so tests may build while another one does.
    options.push('--bypass-lock');
    // Tests run in an environment of their own, which would yield another build than the user's.
    runQuietly(process.execPath, [vite, 'build', ...options], { env: { NODE_ENV: 'production' } });
  }
}

/** Runs a command of an installed package. */
export function runBin(name, args, env) {
  run(join(ROOT, 'node_modules', '.bin', name), args, env);
}

/** Runs a command in the project's folder and ends this process when it fails. */
export function run(command, args, env) {
  endUnlessDone(command, start(command, args, { env, stdio: 'inherit' }));
}

/** For what a person who wants to write need not read: its output is shown when it fails. */
function runQuietly(command, args, options) {
  const result = start(command, args, { ...options, stdio: ['ignore', 'pipe', 'pipe'], maxBuffer: Infinity });
  if (result.status !== 0) console.error(`${result.stdout ?? ''}${result.stderr ?? ''}`);
  endUnlessDone(command, result);
}

function start(command, args, { env, ...options }) {
  // npm and the installed commands are .cmd files on Windows, which only a shell can start.
  const shell = process.platform === 'win32' && command !== process.execPath;
  const [program, ...parts] = shell ? [command, ...args].map(quoteForWindows) : [command, ...args];
  return spawnSync(program, parts, { cwd: ROOT, env: { ...process.env, ...env }, shell, ...options });
}

/** The shell would take a folder with a blank in its name for two. A plain name in quotation marks confuses .cmd files. */
function quoteForWindows(part) {
  return /[^\w:\\/.=-]/.test(part) ? `"${part}"` : part;
}

function endUnlessDone(command, { status, error }) {
  if (error) console.error(`${command}: ${error.message}`);
  if (status !== 0) process.exit(status ?? 1);
}

/**
 * Another text after each change. The newest time alone would miss an older file that is put back, and all that is changed
 * after a clock has run ahead.
 */
function describeSources() {
  const files = [];
  const add = (name) => {
    const stats = statSync(ROOT + name);
    if (stats.isDirectory()) for (const inner of readdirSync(ROOT + name)) add(`${name}/${inner}`);
    else files.push(name, stats.size, stats.mtimeMs);
  };
  BUILD_INPUTS.forEach(add);
  return createHash('sha256').update(files.join()).digest('hex');
}

function readStamp(name) {
  const path = join(STAMPS, name);
  return existsSync(path) ? readFileSync(path, 'utf8') : null;
}

function writeStamp(name, value) {
  mkdirSync(STAMPS, { recursive: true });
  writeFileSync(join(STAMPS, name), value);
}
