/*
 * Runs the whole sidecar against real processes, with a fake server script in place of the
 * program. Each test gets its own temporary folder with a runtime and a models folder, and the
 * text inside a model file names how its server is to behave. The tests follow a server through
 * sharing, replacement, crash and failed start, and then cover the errors for missing files and
 * the choice of a projector.
 */
import { chmod, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createVisionSidecar } from './vision-sidecar.js';
import type { VisionSidecar, VisionStart } from './vision-sidecar-types.js';

const FAKE_SERVER = join(import.meta.dirname, 'fake-llama-server.cjs');

let root: string;
let runtimeDir: string;
let modelsDir: string;
let sidecar: VisionSidecar;
const makeRoom = vi.fn(async () => {});

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'vision-'));
  runtimeDir = join(root, 'runtime');
  modelsDir = join(root, 'models');
  // Only the folders exist at first. The runtime counts as missing until a test calls
  // `installServer`.
  await mkdir(join(runtimeDir, 'b1', 'build', 'bin'), { recursive: true });
  await mkdir(modelsDir);
  // The mock is shared by all tests, and its calls are counted in some of them, so earlier ones
  // must not carry over.
  makeRoom.mockReset();
  sidecar = createSidecar();
});

afterEach(async () => {
  // Waits for the process to end before its folder is removed.
  await sidecar.stop();
  await rm(root, { recursive: true });
});

/**
 * Left out, the timeout is undefined and the default of two minutes applies.
 */
const createSidecar = (startupTimeoutMs?: number) =>
  createVisionSidecar(() => {}, { runtimeDir, modelsDir, startupTimeoutMs, onBeforeStart: makeRoom });

async function installServer(): Promise<void> {
  const program = join(runtimeDir, 'b1', 'build', 'bin', 'llama-server');
  // The first line makes the script run under the same Node program as the tests.
  await writeFile(program, `#!${process.execPath}\n${await readFile(FAKE_SERVER, 'utf8')}`);
  await chmod(program, 0o755);
}

/** A model with its projector. */
async function addModel(name: string, behaviour = 'sound'): Promise<void> {
  await writeFile(join(modelsDir, name), behaviour);
  await writeFile(join(modelsDir, `${name}.mmproj.gguf`), '');
}

/**
 * The cast leaves out the result for a disabled capability, so these tests need `visionSidecar` to
 * be enabled.
 */
const start = async (filename: string) => (await sidecar.ensureStarted({ filename })) as VisionStart;

async function ask({ baseURL, apiKey }: VisionStart): Promise<{ pid: number; args: string[] }> {
  const response = await fetch(`${baseURL}/models`, { headers: { authorization: `Bearer ${apiKey}` } });
  expect(response.status).toBe(200);
  // The fake server answers nothing else.
  return (await response.json()) as { pid: number; args: string[] };
}

/**
 * Signal 0 only asks whether the process exists, and `kill` throws when it does not.
 */
const isAlive = (pid: number) => {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

test('callers share the server of their model, and one for another model waits for its turn', async () => {
  await installServer();
  await addModel('heron.gguf');
  await addModel('gull.gguf', 'stubborn');
  const [first, second, third] = await Promise.all(['heron.gguf', 'heron.gguf', 'gull.gguf'].map(start));
  // Both got the result of one start, so even `reused` is false in both.
  expect(second).toEqual(first);
  expect(third!.port).not.toBe(first!.port);
  // Once for each start, not for each of the three callers.
  expect(makeRoom).toHaveBeenCalledTimes(2);
  // The first server has made way for the last.
  await expect(fetch(`${first!.baseURL}/models`)).rejects.toThrow();
  // Without the key the server answers, but refuses.
  expect((await fetch(`${third!.baseURL}/models`)).status).toBe(401);

  const { pid, args } = await ask(third!);
  const model = join(modelsDir, 'gull.gguf');
  expect(args.join(' ')).toBe(
    `-m ${model} --mmproj ${model}.mmproj.gguf --port ${third!.port} -ngl 99 --jinja --no-warmup -c 24576 --parallel 1 --image-min-tokens 1024`,
  );
  // A later call finds the healthy server and differs from the first result only in `reused`.
  expect(await start('gull.gguf')).toEqual({ ...third, reused: true });
  expect(sidecar.getActive()?.filename).toBe('gull.gguf');

  await sidecar.stop();
  expect([isAlive(pid), sidecar.baseURL(), await sidecar.isHealthy()]).toEqual([false, null, false]);
});

test('a server that has crashed is started anew, and one that outlived the application ends', async () => {
  await installServer();
  await addModel('heron.gguf');
  const { pid: crashed } = await ask(await start('heron.gguf'));
  process.kill(crashed, 'SIGKILL');
  // The exit arrives as an event, a moment after the kill.
  await vi.waitFor(() => expect(sidecar.getActive()).toBeNull());
  const { pid: left } = await ask(await start('heron.gguf'));
  expect(left).not.toBe(crashed);

  // What a crash of the application leaves is on the disk alone.
  await vi.waitFor(async () =>
    expect(await readFile(join(runtimeDir, 'running.json'), 'utf8')).toContain(`"${left}"`),
  );
  // A second sidecar on the same folders plays the restarted application: creating it is enough to
  // end the servers noted on the disk. `sidecar` still holds the first one.
  createSidecar();
  await vi.waitFor(() => expect(isAlive(left)).toBe(false));
});

test('a model whose server fails is not tried again until its folder changes', async () => {
  await installServer();
  await addModel('heron.gguf', 'broken');
  await addModel('gull.gguf', 'endless');
  await expect(start('heron.gguf')).rejects.toThrow('Vision sidecar process exited during startup');
  expect(sidecar.isVisionModel('heron.gguf')).toBe(false);
  // With 10 ms, the first failed health check is followed by a wait of a second, after which the
  // deadline has passed. Failures are kept per sidecar, which is why `heron.gguf` counts as a
  // vision model again below.
  sidecar = createSidecar(10);
  await expect(start('gull.gguf')).rejects.toThrow('did not become healthy within the startup timeout');
  expect(['heron.gguf', 'gull.gguf'].map(sidecar.isVisionModel)).toEqual([true, false]);
  // Any new file changes the folder, and the noted failure no longer holds.
  await writeFile(join(modelsDir, 'new.gguf'), '');
  expect(sidecar.isVisionModel('gull.gguf')).toBe(true);
});

test('what is missing is named', async () => {
  // A model without a projector. The three errors come in the order of the checks: program, model,
  // projector.
  await writeFile(join(modelsDir, 'heron.gguf'), '');
  await expect(start('heron.gguf')).rejects.toThrow(
    /^Vision runtime not installed — .* Tools > Local Models\.$/,
  );
  await installServer();
  await expect(start('gone.gguf')).rejects.toThrow(`Vision model not found: ${join(modelsDir, 'gone.gguf')}`);
  await expect(start('heron.gguf')).rejects.toThrow('mmproj projector not found: ');
  // Room is made only after these checks, so a start that cannot succeed does not unload anything.
  expect(makeRoom).not.toHaveBeenCalled();
});

// A projector named after the model wins, with the full file name before the one without its
// ending. A single projector with a general name is accepted, but two of them leave the choice
// open, and the model then does not count as one that sees.
test.each([
  [['a.gguf.mmproj.gguf', 'a.mmproj.gguf'], 'a.gguf.mmproj.gguf'],
  [['a.mmproj.gguf', 'b.mmproj.gguf'], 'a.mmproj.gguf'],
  [['mmproj-F16.gguf'], 'mmproj-F16.gguf'],
  [['mmproj-F16.gguf', 'mmproj-Q8.gguf'], undefined],
  [[], undefined],
])('with the projectors %j, the model sees through %s', async (projectors, expected) => {
  for (const name of ['a.gguf', ...projectors]) await writeFile(join(modelsDir, name), '');
  // The steps upwards are dropped, so the paths stay inside the models folder.
  const paths = sidecar.resolveModelPaths('../../a.gguf');
  expect(paths?.mmprojPath).toBe(expected && join(modelsDir, expected));
  expect(sidecar.isVisionModel('a.gguf')).toBe(expected !== undefined);
});
