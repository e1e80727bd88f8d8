/*
 * Tests the download and installation of the vision runtime without the network. One local HTTP
 * server plays all hosts: the injected get sends each request there with the intended host name,
 * and a table maps host and path to an answer. Each test gets a new runtime folder and the default
 * answers, a redirect followed by the archive, and replaces only what it needs. Besides results
 * and errors, the tests check which files remain on disk.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, get as httpGet, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import type { RuntimeDownloadProgress } from '../vision-sidecar-types.js';
import type { HttpsGet } from './fetch-archive.js';
import { createVisionRuntime } from './vision-runtime.js';

const LINUX = 'llama-b7-bin-ubuntu-vulkan-x64.tar.gz';
const WINDOWS = 'llama-b7-bin-win-vulkan-x64.zip';
const HOSTS = ['releases.test', 'files.test'];
const RELEASE_PATH = '/ggml-org/llama.cpp/releases/download/b7';

const root = await mkdtemp(join(tmpdir(), 'runtime-'));
/**
 * The program lies one folder down, so it has to be searched for after unpacking.
 */
const archive = await packRuntime('llama-b7/llama-server', 'llama-b7/libllama.so');

type Answer = (res: ServerResponse) => void;

/** What each address answers; the requests that came. */
let answers: Record<string, Answer> = {};
let requests: string[] = [];
/**
 * Host header and path together form the key, which lets a single server tell the hosts apart. An
 * address without an answer gets 404.
 */
const server = createServer((req, res) => {
  const address = `${req.headers.host}${req.url}`;
  requests.push(address);
  const answer = answers[address];
  if (answer) answer(res);
  else res.writeHead(404).end();
}).listen(0, '127.0.0.1');
await new Promise((resolve) => server.once('listening', resolve));

afterAll(async () => {
  server.close();
  await rm(root, { recursive: true });
});

/** Every host is this machine, and speaks without encryption. */
const get: HttpsGet = ({ pathname, host }, { headers, signal }, onResponse) => {
  const { port } = server.address() as AddressInfo;
  // The path goes to this machine while the host header keeps the name that was asked for. The
  // signal is passed on too, or stopping a download would have no effect.
  return httpGet({ port, path: pathname, headers: { ...headers, host }, signal }, onResponse);
};

let runtimeDir: string;
beforeEach(async () => {
  // Only the parent is created. It belongs to this test alone, so anything left beside the runtime
  // folder shows up in a listing.
  runtimeDir = join(await mkdtemp(join(root, 'case-')), 'llama-mtmd');
  requests = [];
  answers = {
    [`releases.test${RELEASE_PATH}/${LINUX}`]: redirect('https://files.test/archive'),
    'files.test/archive': send(archive),
  };
});

function redirect(location: string): Answer {
  return (res) => res.writeHead(302, { location }).end();
}

/** In pieces, so that no length is declared. */
function send(body: Buffer): Answer {
  return (res) => {
    // Writing first sends the headers before the length is known. A single end() with the whole
    // body would make Node declare it, as the case "another length" needs.
    res.write(body.subarray(0, 100));
    res.end(body.subarray(100));
  };
}

async function packRuntime(...paths: string[]): Promise<Buffer> {
  const folder = await mkdtemp(join(root, 'pack-'));
  for (const path of paths) {
    await mkdir(dirname(join(folder, 'in', path)), { recursive: true });
    await writeFile(join(folder, 'in', path), '#!/bin/sh\necho ready\n');
    await chmod(join(folder, 'in', path), 0o755);
  }
  // With -P, tar keeps a name such as ../outside as it is; otherwise it could strip the leading
  // part that the test is about.
  execFileSync('tar', ['-czPf', join(folder, 'out'), ...paths], { cwd: join(folder, 'in') });
  return readFile(join(folder, 'out'));
}

function createRuntime({ body = archive, asset = LINUX, platform = 'linux' as NodeJS.Platform } = {}) {
  // Hash and size are taken from the body given here, not from what the server sends, so a test
  // can make the two disagree.
  const sha256 = createHash('sha256').update(body).digest('hex');
  const release = { tag: 'b7', hosts: HOSTS, assets: { [asset]: { sha256, size: body.length } } };
  return createVisionRuntime(() => {}, { runtimeDir, release, platform, arch: 'x64', get });
}

test('the program is downloaded once, for all who ask, and runs', async () => {
  const runtime = createRuntime();
  expect(runtime.runtimeInfo()).toMatchObject({
    installed: false,
    asset: LINUX,
    downloadBytes: archive.length,
  });
  const progress: RuntimeDownloadProgress[] = [];
  // Both calls start before either has finished. They have to share one download, and neither
  // counts as already present.
  const [first, second] = await Promise.all([
    runtime.downloadRuntime((each) => progress.push(each)),
    runtime.downloadRuntime(),
  ]);
  const binary = join(runtimeDir, 'b7', 'llama-b7', 'llama-server');
  expect([first, second]).toEqual(Array(2).fill({ installed: true, binary, alreadyPresent: false }));
  expect(execFileSync(binary, { encoding: 'utf8' })).toBe('ready\n');
  expect(progress[0]).toEqual({ phase: 'download', percent: 0 });
  expect(progress.slice(-2)).toEqual([
    { phase: 'download', percent: 100, received: archive.length, total: archive.length },
    { phase: 'extract', percent: 100 },
  ]);
  // Two requests are the two steps of one download, the redirect and the file; two downloads would
  // make four.
  expect(requests).toEqual([`releases.test${RELEASE_PATH}/${LINUX}`, 'files.test/archive']);

  expect(await runtime.downloadRuntime()).toEqual({ installed: true, binary, alreadyPresent: true });
  expect(requests).toHaveLength(2);
  expect(await readdir(runtimeDir)).toEqual(['b7']);
  // No archive or half-unpacked folder may stay behind, neither within the runtime folder nor next
  // to it.
  expect(await readdir(dirname(runtimeDir))).toEqual(['llama-mtmd']);
});

test('on Windows the archive is a ZIP file', async () => {
  // Here the program lies at the top of the archive, unlike in the Linux one.
  const body = buildZip([{ name: 'llama-server.exe', content: 'program' }, { name: 'lib/ggml.dll' }]);
  answers[`releases.test${RELEASE_PATH}/${WINDOWS}`] = send(body);
  const runtime = createRuntime({ body, asset: WINDOWS, platform: 'win32' });
  expect(await runtime.downloadRuntime()).toMatchObject({
    binary: join(runtimeDir, 'b7', 'llama-server.exe'),
  });
});

/**
 * A copy with the ten bytes from 10 to 19 overwritten. Its length is unchanged, so it passes the
 * size checks and only the checksum can tell.
 */
const other = Buffer.from(archive).fill('x', 10, 20);

// Each row gives what the second host answers and a part of the expected message. In the circle,
// "/archive" leads back to itself until the redirects run out. For half of the file, the
// connection is cut 50 ms after the first bytes were written, so that the body has begun.
test.each<[string, Answer, string]>([
  [
    'another host',
    redirect('https://files.test.evil.test/a'),
    'refused: unexpected host files.test.evil.test.',
  ],
  ['no encryption', redirect('http://files.test/archive'), 'refused: http: is not https.'],
  ['a name and password', redirect('https://a:b@files.test/a'), 'refused: URL carries credentials.'],
  ['no address', redirect('https://'), 'URL is not a valid URL.'],
  ['a circle', redirect('/archive'), 'Too many redirects'],
  ['a failure', (res) => res.writeHead(503).end(), 'HTTP 503 for files.test'],
  ['another length', (res) => res.end(archive.subarray(1)), `declared ${archive.length - 1} bytes, expected`],
  ['too much', send(Buffer.concat([archive, Buffer.from('x')])), 'transfer exceeded the expected size.'],
  [
    'half of it',
    (res) => res.write(archive.subarray(0, 100), () => setTimeout(() => res.destroy(), 50)),
    'The connection broke off before all was there.',
  ],
  ['another archive', send(other), `checksum mismatch for ${LINUX}: got ${sha256Of(other)}, expected`],
])('a download that leads to %s leaves nothing behind', async (_, answer, error) => {
  // The first address still redirects here, so these failures occur at the second step.
  answers['files.test/archive'] = answer;
  await expect(createRuntime().downloadRuntime()).rejects.toThrow(error);
  // The folder itself may exist by now, but it has to be empty.
  expect(await readdir(runtimeDir)).toEqual([]);
});

test('a download can be stopped before anybody has answered', async () => {
  const stopping = new AbortController();
  // The handler aborts and never replies, so the request is stopped while it still waits for
  // headers.
  answers['files.test/archive'] = () => stopping.abort();
  await expect(createRuntime().downloadRuntime(() => {}, stopping.signal)).rejects.toThrow('aborted');
});

function sha256Of(bytes: Buffer): string {
  return createHash('sha256').update(bytes).digest('hex');
}

// Size and checksum are computed from these very bodies, so both checks pass and only the entry
// name can be the reason for refusal.
test.each([
  [LINUX, 'linux' as const, await packRuntime('llama-server', '../outside')],
  [WINDOWS, 'win32' as const, buildZip([{ name: 'llama-server.exe' }, { name: '../outside', content: 'x' }])],
])('%s may not write outside of its folder', async (asset, platform, body) => {
  answers[`releases.test${RELEASE_PATH}/${asset}`] = send(body);
  await expect(createRuntime({ body, asset, platform }).downloadRuntime()).rejects.toThrow(
    'contains an entry that escapes the runtime directory: ../outside',
  );
  expect(await readdir(dirname(runtimeDir))).toEqual(['llama-mtmd']);
  expect(await readdir(runtimeDir)).toEqual([]);
});

test.each([
  ['win32', 'x64'],
  ['darwin', 'arm64'],
  ['darwin', 'x64'],
  ['linux', 'x64'],
] as const)('there is a published archive for %s on %s', (platform, arch) => {
  // No release is passed, so the runtime uses the one it has built in. Nothing is downloaded; a
  // size above ten million bytes shows that an archive is listed for the system.
  const runtime = createVisionRuntime(() => {}, { runtimeDir, platform, arch, get });
  expect(runtime.runtimeInfo().downloadBytes).toBeGreaterThan(1e7);
});
